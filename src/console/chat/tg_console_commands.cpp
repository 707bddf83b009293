#include "tg_console_commands.hpp"

#include <algorithm>
#include <array>

#include "tg_console_account_commands.hpp"
#include "tg_console_chat_commands.hpp"
#include "tg_console_message_commands.hpp"
#include "tg_console_program_commands.hpp"
#include "tg_console_topic_commands.hpp"
#include "tg_display.hpp"
#include "tg_scan.hpp"

namespace {

enum class may_follow { nothing, words, on_or_off };

struct command {
    std::string_view names;  // with blanks between them
    may_follow argument;
    void (*run)(tg_console_chat& chat, std::string_view argument);
    // What is said when no chat is open; null where none is needed.
    tg_wording without_chat = {0, nullptr};
};

// The first that matches counts. Words without a slash are commands, too, as they always were; what no command takes
// is a message.
constexpr auto commands = std::to_array<command>({
    {"/language", may_follow::words, tg_console_language},
    {"/update", may_follow::words, tg_console_update},
    {"/logout", may_follow::words, tg_console_logout},
    {"/quit quit", may_follow::nothing, tg_console_quit},
    {"/reactions", may_follow::nothing, tg_console_reactions},
    {"/help help", may_follow::nothing, tg_console_help},
    {"/color color", may_follow::words, tg_console_color},
    {"/bell bell", may_follow::words, tg_console_bell},
    {"/ring", may_follow::words, tg_console_ring, {2126, "Choose a chat before /ring."}},
    {"/ids", may_follow::words, tg_console_ids},
    {"/swap swap", may_follow::nothing, tg_console_swap},
    {"/peers /list /chats", may_follow::nothing, tg_console_list},
    {"/folders", may_follow::nothing, tg_console_folders},
    {"/folder", may_follow::words, tg_console_folder},
    {"/sticker", may_follow::words, tg_console_sticker},
    {"/gif", may_follow::words, tg_console_gif},
    {"/location", may_follow::words, tg_console_location, tg_choose_first},
    {"/find", may_follow::words, tg_console_find, tg_choose_first},
    {"/topics", may_follow::nothing, tg_console_topics, tg_choose_first},
    {"/topic", may_follow::words, tg_console_topic, tg_choose_first},
    {"/history", may_follow::nothing, tg_console_history, tg_choose_first},
    {"/getfile", may_follow::words, tg_console_getfile, tg_choose_first},
    {"/sendfile", may_follow::words, tg_console_sendfile, tg_choose_first},
    {"/photo", may_follow::words, tg_console_photo, tg_choose_first},
    {"/saved 0", may_follow::nothing, tg_console_saved},
    {"/diff", may_follow::on_or_off, tg_console_diff},
    {"/difftest", may_follow::nothing, tg_console_difftest},
    {"/resize", may_follow::nothing, tg_console_resize},
    {"/search search find", may_follow::words, tg_console_search},
    {"/move", may_follow::words, tg_console_move},
    {"/remove remove /delete delete", may_follow::words, tg_console_remove},
    {"/contacts", may_follow::nothing, tg_console_contacts},
    {"/add add", may_follow::words, tg_console_add},
    {"/peer peer", may_follow::words, tg_console_peer},
    {"/read", may_follow::nothing, tg_console_read, tg_choose_first},
    {"/forwardto", may_follow::words, tg_console_forwardto, {2248, "Choose a chat before forwarding a message."}},
    {"/mute", may_follow::words, tg_console_mute, tg_choose_first},
    {"/unmute", may_follow::nothing, tg_console_unmute, tg_choose_first},
    {"/markread", may_follow::nothing, tg_console_markread, tg_choose_first},
    {"/markunread", may_follow::nothing, tg_console_markunread, tg_choose_first},
    {"/translate", may_follow::nothing, tg_console_translate, tg_choose_first},
    {"/profile", may_follow::words, tg_console_profile},
    {"/devices", may_follow::words, tg_console_devices},
    {"/press", may_follow::words, tg_console_press, tg_choose_first},
    {"/block", may_follow::nothing, tg_console_block, tg_choose_first},
    {"/unblock", may_follow::nothing, tg_console_unblock, tg_choose_first},
    {"/addcontact", may_follow::words, tg_console_addcontact, tg_choose_first},
    {"/delcontact", may_follow::nothing, tg_console_delcontact, tg_choose_first},
    {"/voters", may_follow::words, tg_console_voters, tg_choose_first},
    {"/vote", may_follow::words, tg_console_vote, tg_choose_first},
    {"/react", may_follow::words, tg_console_react, {2272, "Choose a chat before reacting to a message."}},
    {"/hide", may_follow::words, tg_console_hide, {2275, "Choose a chat before hiding a message."}},
    {"/unhide", may_follow::nothing, tg_console_unhide, {2278, "Choose a chat first."}},
    {"/forward", may_follow::words, tg_console_forward, {2248, "Choose a chat before forwarding a message."}},
    {"/watch watch", may_follow::words, tg_console_watch},
    {"/later", may_follow::words, tg_console_later, tg_choose_first},
    {"/silent", may_follow::words, tg_console_silent, tg_choose_first},
});

bool is_among(std::string_view names, std::string_view word)
{
    while (!names.empty())
        if (tg_take_word(names) == word)
            return true;
    return false;
}

bool may_have(const command& row, std::string_view argument)
{
    switch (row.argument) {
        case may_follow::nothing:
            return argument.empty();
        case may_follow::on_or_off:
            return argument.empty() || argument == "on" || argument == "off";
        case may_follow::words:
            break;
    }
    return true;
}

bool is_number(std::string_view line)
{
    return line.find_first_not_of("0123456789") == line.npos;
}

}  // namespace

void tg_console_run_line(tg_console_chat& chat, std::string_view line)
{
    const std::string_view word = line.substr(0, line.find_first_of(tg_blanks));
    std::string_view argument = line.substr(word.size());
    tg_skip_blanks(argument);
    const auto* const row = std::ranges::find_if(commands, [&](const command& each) {
        return !word.empty() && is_among(each.names, word) && may_have(each, argument);
    });
    if (row != commands.end() && (chat.session.open.chat || row->without_chat.english == nullptr))
        row->run(chat, argument);
    else if (row != commands.end())
        chat.console.say(row->without_chat);
    else if (is_number(line))
        tg_console_peer(chat, line);
    else if (!chat.session.open.chat)
        chat.console.say(tg_choose_first);
    else
        chat.send(line, false);
}

std::string tg_console_utf8(std::string_view typed)
{
    return tg_console_ui_charset() == tg_console_charset::utf8 ? std::string(typed) : tg_mtproto_latin1_to_utf8(typed);
}

void tg_console_say_about(tg_console_chat& chat, const tg_wording& before, std::string_view received,
                          const tg_wording& after)
{
    tg_console_page page;
    page.colour(tg_console_role::meta);
    page.say(before);
    page.received(received);
    page.say(after);
    page.finish();
    chat.console.print(page);
}

bool tg_console_say_end(tg_console_chat& chat, tg_outcome outcome, const tg_wording& done, const tg_wording& failed)
{
    const bool is_done = outcome == tg_outcome::answered;
    chat.console.say(is_done ? done : failed);
    return is_done;
}

std::uint32_t tg_console_number(std::string_view word)
{
    return tg_parse_decimal_ulong(word).value_or(0);
}

bool tg_console_switch(std::string_view word, bool is_on)
{
    return word == "on" || (word != "off" && !is_on);
}
