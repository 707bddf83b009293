// A chat session by hand: a line is a call, and behind it stands what the window would show. "help" lists them.
//
//   cd build/play && ../tests/session [WIDTH HEIGHT]
//
// It talks to the data centres of docs/rehearsal.md, with the login in the current drawer, or as Nora. With "log_in" in
// the place of the size, nobody is logged in.
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iostream>

#include "control_client.hpp"
#include "events.hpp"
#include "page.hpp"
#include "shown_window.hpp"
#include "tg_album.hpp"
#include "tg_avatars.hpp"
#include "tg_chat_archive.hpp"
#include "tg_chat_folders.hpp"
#include "tg_chat_leaving.hpp"
#include "tg_chat_list.hpp"
#include "tg_chat_marks.hpp"
#include "tg_chat_mutes.hpp"
#include "tg_chat_pins.hpp"
#include "tg_comments.hpp"
#include "tg_display.hpp"
#include "tg_gui_text.hpp"
#include "tg_hidden_messages.hpp"
#include "tg_log.hpp"
#include "tg_login_pages.hpp"
#include "tg_message_changes.hpp"
#include "tg_message_pins.hpp"
#include "tg_open_chat.hpp"
#include "tg_own_account.hpp"
#include "tg_people.hpp"
#include "tg_photos.hpp"
#include "tg_presence.hpp"
#include "tg_reacting.hpp"
#include "tg_saving_drafts.hpp"
#include "tg_scan.hpp"
#include "tg_scheduled.hpp"
#include "tg_search.hpp"
#include "tg_send.hpp"
#include "tg_session_life.hpp"
#include "tg_topics.hpp"
#include "tg_transfers.hpp"
#include "tg_voting.hpp"

namespace {

std::string shown(std::string_view display_text)
{
    static std::array<char, 32768> utf8;
    return tg_mtproto_latin1_to_utf8(display_text, utf8) ? utf8.data() : "?";
}

// As the window would have it.
std::string typed(std::string_view utf8)
{
    tg_display_text<8192> text;
    tg_gui_driver_text_from_utf8(text, utf8);
    return text.c_str();
}

void tell(tg_outcome outcome)
{
    std::puts(outcome == tg_outcome::answered  ? "answered"
              : outcome == tg_outcome::refused ? "refused"
              : outcome == tg_outcome::failed  ? "failed"
                                               : "no answer");
}

class hands_on {
public:
    hands_on(int width, int height) : window_("24", width, height)
    {
        // The window's own clock stands still until a script lets it go on.
        host::set_clock(clock_);
        window_.open();
        state.messages.selected = tg_gui_none;
        state.options.inline_photos.value = state.options.avatars.value = 1;
        state.options.markdown = true;
        session->files = {"data/telegram-api.txt", "telegram-auth.bin", "data/telegram-peers.txt"};
        session->log = stderr;
    }
    ~hands_on() { tg_gui_session_close(*session); }

    // By the beginning of its title.
    tg_peer chat(std::string_view title) const
    {
        for (const tg_gui_chat_row& row : state.chats.rows())
            if (shown(row.title).starts_with(title))
                return row.peer;
        std::puts("no such chat");
        return {};
    }

    void go_to(const tg_peer& chat)
    {
        state.chats.selected = state.chats.place_of(tg_row_of_chat(chat));
        tg_gui_note_open_chat(state);
        state.header.title = state.open_chat.row.title;
        tg_gui_session_open_chat(*session, chat);
    }

    void say(const tg_sending& how, std::string_view text)
    {
        tg_sent sent;
        tell(tg_gui_session_send(*session, typed(text), how, sent));
    }

    void print(std::size_t messages) const
    {
        for (const tg_gui_chat_row& row : state.chats.rows())
            std::printf("%c %-24s %3d %s%s%s%s %s\n", session->is_open_chat(row.peer) ? '>' : ' ',
                        shown(row.title).c_str(), row.unread, row.pinned ? "pinned " : "", row.muted ? "muted " : "",
                        row.marked_unread ? "marked " : "", row.draft_shown ? "draft:" : "",
                        shown(row.preview).c_str());
        const tg_gui_header& header = state.header;
        std::printf("--- %s | %s\n", shown(header.subtitle).c_str(), shown(header.activity).c_str());
        const std::span rows = state.messages.rows();
        for (const tg_gui_message_row& row : rows.last(std::min(rows.size(), messages)))
            std::printf("%lu %s: %s  [%s]\n", static_cast<unsigned long>(row.id), shown(row.sender).c_str(),
                        shown(row.text).c_str(), shown(row.time_line).c_str());
        std::printf("> %s\n", shown(state.composer.text).c_str());
    }

    void paint(const std::string& path)
    {
        window_.paint();
        std::ofstream(path, std::ios::binary) << png_of(window_.bitmap());
    }

private:
    host::clock clock_;
    shown_window window_;

public:
    tg_gui_state& state = *window_.state;
    tg_gui_chat_driver driver{state};
    std::unique_ptr<tg_session> session = std::make_unique<tg_session>(driver, &driver);
};

std::uint32_t number_in(std::string_view words)
{
    return tg_parse_decimal_ulong(words).value_or(0);
}

// What the window does between its events.
void finish_transfer(hands_on& user, bool has_begun)
{
    while (has_begun && tg_gui_session_transfer_step(*user.session) == tg_transfer_step::more)
        ;
    const tg_ended_transfer end = tg_gui_session_transfer_end(*user.session);
    const bool is_done = end.upload == tg_upload_result::sent || end.download == tg_download_result::complete;
    std::printf("%s %s\n", is_done ? "done" : "failed", shown(end.text).c_str());
}

void tell_next_page(const hands_on& user, tg_login_next next)
{
    static constexpr std::array pages{"failure",    "code",     "link",           "password",        "signed in",
                                      "wrong code", "old code", "wrong password", "no recovery mail"};
    std::puts(pages[static_cast<std::size_t>(next)]);
    if (user.session->login)
        std::printf("%s %s %s\n", shown(user.session->login->error).c_str(), shown(user.session->login->hint).c_str(),
                    user.session->login->qr_link.c_str());
}

struct call {
    std::string_view name;
    const char* arguments;
    void (*run)(hands_on& user, std::string_view words);
};

// Those that change one message.
template <auto change, auto... values>
void with_message(hands_on& user, std::string_view words)
{
    tell(change(*user.session, number_in(words), values...));
}

// Those that change one chat of the list.
template <auto change, auto... values>
void with_chat(hands_on& user, std::string_view words)
{
    if (const tg_peer chat = user.chat(words))
        tell(change(*user.session, chat, values...));
}

const call calls[] = {
    {"tick", "[TIMES]",
     [](hands_on& user, std::string_view words) {
         for (std::uint32_t left = std::max(number_in(words), 1U); left > 0; --left)
             tg_gui_session_tick(*user.session);
     }},
    {"receive", "", [](hands_on& user, std::string_view) { tg_gui_session_receive_pending(*user.session); }},
    {"read", "", [](hands_on& user, std::string_view) { tg_gui_session_read_step(*user.session); }},
    {"go", "CHAT",
     [](hands_on& user, std::string_view words) {
         if (const tg_peer chat = user.chat(words))
             user.go_to(chat);
     }},
    {"topic", "ID",
     [](hands_on& user, std::string_view words) { tg_gui_session_topic_open(*user.session, number_in(words)); }},
    {"topics", "", [](hands_on& user, std::string_view) { tg_gui_session_topics_show(*user.session); }},
    {"back", "", [](hands_on& user, std::string_view) { tg_gui_session_topics_leave(*user.session); }},
    {"older", "",
     [](hands_on& user, std::string_view) {
         (void)tg_gui_session_load_older(*user.session, tg_when_full::drop_newest);
     }},
    {"jump", "ID",
     [](hands_on& user, std::string_view words) { tg_gui_session_jump_to_message(*user.session, number_in(words)); }},
    {"day", "YEAR MONTH DAY",
     [](hands_on& user, std::string_view words) {
         const std::uint32_t year = number_in(tg_take_word(words));
         const std::uint32_t month = number_in(tg_take_word(words));
         tg_gui_session_jump_to_date(*user.session, {static_cast<std::int32_t>(year), month, number_in(words)});
     }},
    {"say", "TEXT", [](hands_on& user, std::string_view words) { user.say({}, words); }},
    {"answer", "ID TEXT",
     [](hands_on& user, std::string_view words) {
         const std::uint32_t id = number_in(tg_take_word(words));
         user.say({.reply_to = id}, tg_trimmed(words));
     }},
    {"quote", "ID QUOTE|TEXT",
     [](hands_on& user, std::string_view words) {
         const std::uint32_t id = number_in(tg_take_word(words));
         const std::size_t end = std::min(words.find('|'), words.size());
         const std::string quote = typed(tg_trimmed(words.substr(0, end)));
         user.say({.reply_to = id, .quote = quote}, tg_trimmed(words.substr(std::min(end + 1, words.size()))));
     }},
    {"later", "TIME TEXT",
     [](hands_on& user, std::string_view words) {
         tg_later_moment moment;
         if (tg_gui_session_later_when(*user.session, tg_take_word(words), moment) == tg_later_check::ok)
             user.say({.schedule_date = moment.date}, tg_trimmed(words));
     }},
    {"scheduled", "",
     [](hands_on& user, std::string_view) {
         tell(tg_gui_session_later_list(*user.session));
         for (const tg_scheduled_message& each : user.session->lists.scheduled)
             std::printf("%lu %s\n", static_cast<unsigned long>(each.id),
                         tg_gui_session_later_line(*user.session, each).c_str());
     }},
    {"edit", "ID TEXT",
     [](hands_on& user, std::string_view words) {
         const std::uint32_t id = number_in(tg_take_word(words));
         tell(tg_gui_session_edit(*user.session, id, typed(tg_trimmed(words))));
     }},
    {"delete", "ID", with_message<tg_gui_session_delete>},
    {"forward", "ID CHAT",
     [](hands_on& user, std::string_view words) {
         const std::uint32_t id = number_in(tg_take_word(words));
         tell(tg_gui_session_forward(*user.session, id, user.chat(tg_trimmed(words))));
     }},
    {"like", "ID", with_message<tg_gui_session_react, U'\U0001F44D'>},
    {"vote", "ID ANSWER",
     [](hands_on& user, std::string_view words) {
         const std::uint32_t id = number_in(tg_take_word(words));
         const tg_poll_choice chosen(1ULL << number_in(tg_trimmed(words)) >> 1);
         for (const tg_gui_message_row& row : user.state.messages.rows())
             if (row.id == id)
                 tell(tg_gui_session_poll_vote(*user.session, id, row.extras.poll_id, chosen));
     }},
    {"pin_message", "ID", with_message<tg_gui_session_pin_message_as, true, tg_pin_reach::quiet>},
    {"hide_message", "ID", with_message<tg_gui_session_hide>},
    {"comments", "ID",
     [](hands_on& user, std::string_view words) {
         (void)tg_gui_session_open_comments(*user.session, number_in(words));
     }},
    {"post", "", [](hands_on& user, std::string_view) { tg_gui_session_comments_back(*user.session); }},
    {"visit", "USERNAME",
     [](hands_on& user, std::string_view words) { (void)tg_gui_session_open_username(*user.session, words); }},
    {"find", "WORDS",
     [](hands_on& user, std::string_view words) { tg_gui_session_search_messages(*user.session, typed(words)); }},
    {"find_everywhere", "WORDS",
     [](hands_on& user, std::string_view words) { tg_gui_session_search_global(*user.session, typed(words)); }},
    {"find_chat", "NAME",
     [](hands_on& user, std::string_view words) {
         tg_gui_session_search_run(*user.session, typed(words));
         tg_gui_session_show_found_chats(*user.session, tg_gui_list::found_chats, false);
     }},
    {"type", "TEXT", [](hands_on& user, std::string_view words) { user.state.composer.text = typed(words); }},
    {"folder", "TAB",
     [](hands_on& user, std::string_view words) { tg_gui_session_folder_select(*user.session, number_in(words)); }},
    {"archive", "", [](hands_on& user, std::string_view) { tg_gui_session_set_archive_view(*user.session, true); }},
    {"more", "",
     [](hands_on& user, std::string_view) {
         (void)tg_gui_session_archive_more(*user.session, tg_archive_from::last_page);
     }},
    {"chats", "", [](hands_on& user, std::string_view) { tg_gui_session_set_archive_view(*user.session, false); }},
    {"put_away", "CHAT", with_chat<tg_gui_session_set_archived, true>},
    {"bring_back", "CHAT", with_chat<tg_gui_session_set_archived, false>},
    {"pin", "CHAT", with_chat<tg_gui_session_set_pinned, true>},
    {"unpin", "CHAT", with_chat<tg_gui_session_set_pinned, false>},
    {"mark", "CHAT", with_chat<tg_gui_session_mark_unread, true>},
    {"unmark", "CHAT", with_chat<tg_gui_session_mark_unread, false>},
    {"mute", "CHAT", with_chat<tg_gui_session_mute_until, tg_muted_for_ever>},
    {"unmute", "CHAT", with_chat<tg_gui_session_mute_until, 0U>},
    {"hide", "CHAT",
     [](hands_on& user, std::string_view words) { tg_gui_session_remove_chat(*user.session, user.chat(words)); }},
    {"leave", "CHAT", with_chat<tg_gui_session_leave_chat, false>},
    {"reload", "", [](hands_on& user, std::string_view) { tg_gui_session_reload_chat_list(*user.session); }},
    {"log_out", "",
     [](hands_on& user, std::string_view) { std::puts(tg_gui_session_log_out(*user.session) ? "done" : "not taken"); }},
    {"send", "FILE",
     [](hands_on& user, std::string_view words) {
         const std::string path(words);
         finish_transfer(
             user, tg_gui_session_transfer_start_upload(*user.session, path.c_str(), "") == tg_upload_begun::started);
     }},
    {"album", "PICTURE PICTURE...",
     [](hands_on& user, std::string_view words) {
         std::puts(tg_gui_session_batch_begin(*user.session) ? "begun" : "not begun");
         while (!words.empty()) {
             const std::string path(tg_take_word(words));
             const tg_upload_begun begun = tg_gui_session_transfer_start_batch_photo(*user.session, path.c_str());
             finish_transfer(user, begun == tg_upload_begun::started);
         }
         finish_transfer(user, tg_gui_session_batch_send_album(*user.session, "") == tg_upload_begun::started);
         tg_gui_session_batch_end(*user.session);
     }},
    {"open", "ID",
     [](hands_on& user, std::string_view words) {
         const std::uint32_t id = number_in(words);
         for (const tg_gui_message_row& row : user.state.messages.rows())
             if (row.id == id)
                 std::puts(tg_gui_session_saved_path(*user.session, id, row.extras.document_id).c_str());
     }},
    {"save", "ID",
     [](hands_on& user, std::string_view words) {
         finish_transfer(user, tg_gui_session_transfer_start_download(*user.session, number_in(words)) ==
                                   tg_download_begun::started);
     }},
    {"photos", "",
     [](hands_on& user, std::string_view) {
         for (const tg_gui_message_row& row : user.state.messages.rows())
             if (row.extras.picture)
                 tg_gui_session_request_inline_photo(*user.session, row.extras.picture->id);
         while (tg_gui_session_photo_pending(*user.session))
             tg_gui_session_photo_step(*user.session);
         tg_gui_session_run_deferred_contact(*user.session);
     }},
    {"avatars", "",
     [](hands_on& user, std::string_view) {
         while (tg_gui_session_prefetch_list_avatar(*user.session, true))
             ;
     }},
    {"contacts", "", [](hands_on& user, std::string_view) { tg_gui_session_contacts_run(*user.session); }},
    {"block", "CHAT", with_chat<tg_gui_session_block_user, true>},
    {"unblock", "CHAT", with_chat<tg_gui_session_block_user, false>},
    {"devices", "",
     [](hands_on& user, std::string_view) {
         tg_utf8_text<2400> list;
         (void)tg_gui_session_devices(*user.session, list, tg_device_lines::one_each);
         std::puts(list.c_str());
     }},
    {"end_others", "",
     [](hands_on& user, std::string_view) { tell(tg_gui_session_devices_end_others(*user.session)); }},
    {"log_in", "",
     [](hands_on& user, std::string_view) {
         tg_gui_session_close(*user.session);
         std::puts(tg_gui_session_login_begin(*user.session) ? "scan, or type a number" : "can't log in");
     }},
    {"scan", "",
     [](hands_on& user, std::string_view) { tell_next_page(user, tg_gui_session_login_qr_step(*user.session)); }},
    {"number", "PHONE",
     [](hands_on& user, std::string_view words) {
         tell_next_page(user, tg_gui_session_login_send_code(*user.session, words));
     }},
    {"code", "CODE",
     [](hands_on& user, std::string_view words) {
         tell_next_page(user, tg_gui_session_login_sign_in(*user.session, words));
     }},
    {"password", "TEXT",
     [](hands_on& user, std::string_view words) {
         tell_next_page(user, tg_gui_session_login_check_password(*user.session, words));
     }},
    {"enter", "",
     [](hands_on& user, std::string_view) {
         tg_display_text<96> reason;
         (void)tg_gui_session_login_activate(*user.session, reason);
         std::puts(shown(reason).c_str());
     }},
    {"log", "", [](hands_on&, std::string_view) { tg_gui_log_enable(); }},
    {"all", "", [](hands_on& user, std::string_view) { user.print(user.state.messages.rows().size()); }},
    {"paint", "FILE.png", [](hands_on& user, std::string_view words) { user.paint(std::string(words)); }},
};

void run(hands_on& user, std::string_view line)
{
    const std::string_view name = tg_take_word(line);
    const auto* const found = std::ranges::find(calls, name, &call::name);
    if (found != std::end(calls)) {
        found->run(user, tg_trimmed(line));
        user.print(8);
        return;
    }
    for (const call& each : calls)
        std::printf("%.*s %s\n", static_cast<int>(each.name.size()), each.name.data(), each.arguments);
}

// As the file would be after a login.
void log_nora_in()
{
    const char* const port = std::getenv("SORVANE_DC_CONTROL_PORT");
    control_client datacentre(control_client::connect(port != nullptr ? port : "4431"));
    std::ofstream file("telegram-auth.bin");
    for (const std::string& line : datacentre.command("authorize 2 nora"))
        file << line << '\n';
}

void name_program()
{
    std::filesystem::create_directory("data");
    std::ofstream("data/telegram-api.txt") << "12345\n0123456789abcdef0123456789abcdef\n";
}

}  // namespace

int main(int argc, char** argv)
{
    const bool logs_in = argc == 2 && std::string_view(argv[1]) == "log_in";
    if (!std::filesystem::exists("data/telegram-api.txt"))
        name_program();
    if (!logs_in && !std::filesystem::exists("telegram-auth.bin"))
        log_nora_in();
    hands_on user(argc == 3 ? std::atoi(argv[1]) : 820, argc == 3 ? std::atoi(argv[2]) : 560);
    if (logs_in) {
        run(user, "log_in");
    } else if (const tg_session_open_error reason = tg_gui_session_open(*user.session); !reason.empty()) {
        std::puts(reason.c_str());
        return EXIT_FAILURE;
    }
    user.print(0);
    for (std::string line; std::getline(std::cin, line) && line != "quit";)
        run(user, line);
    return EXIT_SUCCESS;
}
