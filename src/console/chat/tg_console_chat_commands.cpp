#include "tg_console_commands.hpp"

#include <algorithm>

#include "tg_chat_folders.hpp"
#include "tg_chat_leaving.hpp"
#include "tg_comments.hpp"
#include "tg_display.hpp"
#include "tg_found_chat.hpp"
#include "tg_people.hpp"
#include "tg_resolve.hpp"
#include "tg_scan.hpp"
#include "tg_search.hpp"

namespace {

constexpr tg_wording choose{2192, "\nChoose a chat:\n\n"};

// --- names ---

// What to call a chat in a list of found ones.
void print_name(tg_console_page& page, const tg_peer_cache_entry& chat)
{
    page.received(chat.title);
    if (!chat.title.empty() && !chat.username.empty()) {
        page.put(" (@");
        page.received(chat.username);
        page.put(")");
    } else if (!chat.username.empty()) {
        page.put("@");
        page.received(chat.username);
    } else if (chat.title.empty()) {
        page.put(tg_mtproto_peer_constructor_name(chat.peer.kind));
    }
}

// By its title, or by its username as the list shows it.
bool is_called(const tg_peer_cache_entry& chat, std::string_view name)
{
    return tg_name_contains(chat.title, name) ||
           (!chat.username.empty() && tg_name_contains("@" + std::string(chat.username), name));
}

// A chat without a name is "the chat".
void say_done(tg_console_chat& chat, const tg_wording& done, std::string_view label, std::string_view rest)
{
    tg_console_page page;
    page.colour(tg_console_role::meta);
    page.say(done);
    if (label.empty())
        page.say({2238, "the chat"});
    page.received(label);
    page.put(rest);
    page.finish();
    chat.console.print(page);
}

// Where the folder is now that was listed under a number; behind the last one when it is gone.
std::size_t place_of_folder(const tg_console_chat& chat, std::uint32_t number)
{
    const std::uint32_t* const shown = chat.folders.find(number);
    if (shown == nullptr)
        return number - std::size_t{1};
    std::size_t place = 0;
    while (place < tg_gui_session_folder_count(chat.session) && tg_gui_session_folder_id(chat.session, place) != *shown)
        ++place;
    return place;
}

std::string label_of(const tg_console_chat& chat, const tg_peer& peer)
{
    const tg_peer_cache_entry* const known = chat.session.known.find(peer);
    return std::string(known != nullptr ? known->label() : std::string_view());
}

// --- what Telegram finds ---

using search_words = tg_utf8_text<128>;

search_words one_line(std::string_view typed)
{
    search_words words(tg_console_utf8(typed));
    words.replace_if(tg_is_tab_or_line_end, ' ');
    return search_words(tg_mtproto_trim_line(words));
}

const char* kind_of(const tg_peer_cache_entry& chat)
{
    if (chat.peer.kind == tg_peer_kind::user)
        return chat.bot ? "bot" : "user";
    return chat.peer.kind == tg_peer_kind::chat ? "group" : "group/channel";
}

void print_found(tg_console_page& page, const tg_wording& title, std::span<const tg_peer_cache_entry> found)
{
    std::uint32_t number = 0;
    if (!found.empty())
        page.say(title);
    for (const tg_peer_cache_entry& each : found) {
        page.print("%lu. ", ++number);
        print_name(page, each);
        page.print(" [%s]\n", kind_of(each));
    }
}

void say_added(tg_console_chat& chat, std::string_view label)
{
    tg_console_say_about(chat, {0, "Chat added: "}, label.empty() ? "chat" : label);
}

// One of those whom Telegram found. Nobody when none was picked, or there is no room for it; both are said.
tg_peer add_picked(tg_console_chat& chat)
{
    const std::vector<tg_peer_cache_entry>& found = chat.session.chats.found;
    const std::optional<std::string> answer = chat.console.ask({0, "Choose result number (empty to cancel): "});
    const std::uint32_t number = tg_console_number(answer.value_or(""));
    if (!answer || answer->empty()) {
        chat.console.say({0, "Search cancelled."});
        return {};
    }
    if (number == 0 || number > found.size()) {
        chat.console.say({0, "Result number not found."});
        return {};
    }
    const tg_peer added = tg_gui_session_search_keep_result(chat.session, found[number - 1].peer);
    if (added)
        say_added(chat, found[number - 1].label());
    else
        chat.console.say({0, "Could not add that chat."});
    return added;
}

constexpr tg_wording not_added{2245, "Could not add that chat. Use /add @username or a t.me link."};

enum class search_end { added, not_picked, nothing_shown };

search_end search_telegram(tg_console_chat& chat, const search_words& words, tg_peer& added)
{
    if (words.empty()) {
        chat.console.say({0, "Type a name, username, or group to add."});
        return search_end::nothing_shown;
    }
    const tg_outcome outcome = tg_gui_session_search_anywhere(chat.session, words);
    const std::vector<tg_peer_cache_entry>& found = chat.session.chats.found;
    if (outcome == tg_outcome::refused)
        chat.console.say({0, "No Telegram results for that search."});
    // Where the connection still stands, an answer came.
    else if (outcome == tg_outcome::no_answer && chat.session.context.connected)
        chat.console.say({0, "Could not read Telegram search results."});
    else if (outcome != tg_outcome::answered)
        chat.console.say({0, "Could not search Telegram now."});
    else if (found.empty())
        chat.console.say({0, "No openable results. Use /add @username or a t.me link."});
    if (found.empty())
        return search_end::nothing_shown;
    tg_console_page page;
    print_found(page, {0, "Search results:\n"}, found);
    chat.console.print(page);
    added = add_picked(chat);
    return added ? search_end::added : search_end::not_picked;
}

// Nobody when there is no such username, or no room for the chat; that is said.
tg_peer resolve(tg_console_chat& chat, std::string_view name)
{
    tg_peer_cache_entry found;
    tg_peer added;
    if (tg_gui_session_find_username(chat.session, tg_mtproto_normalize_username(name), found) == tg_way_end::opened)
        added = tg_gui_search_keep_entry(chat.session, found);
    if (!added)
        chat.console.say(not_added);
    return added;
}

bool is_username_or_link(std::string_view text)
{
    for (const std::string_view scheme : {"https://", "http://"})
        if (tg_take_piece(text, scheme))
            break;
    return text.starts_with('@') || text.starts_with("t.me/");
}

bool could_be_username(std::string_view text)
{
    constexpr std::string_view allowed = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789_";
    return !text.empty() && text.find_first_not_of(allowed) == text.npos;
}

}  // namespace

// --- the open chat ---

void tg_console_peer(tg_console_chat& chat, std::string_view number)
{
    std::string wanted(number);
    if (number.empty()) {
        chat.print_chats(choose);
        const std::optional<std::string> answer = chat.ask_chat_number();
        if (!answer)
            return;
        wanted = *answer;
    }
    if (wanted.empty() || wanted.find_first_not_of("0123456789") != wanted.npos) {
        chat.console.say({2300, "%.64s: use /peer <number>"}, "chat");
    } else if (const tg_peer peer = chat.chat_of(wanted)) {
        chat.switch_to(peer);
    } else {
        chat.console.say({0, "%.64s: peer-not-found"}, "chat");
        // The next lines were written for that one.
        if (!chat.console.has_terminal())
            chat.leave();
    }
}

void tg_console_swap(tg_console_chat& chat, std::string_view)
{
    if (!chat.switch_back())
        chat.console.say({2190, "No previous chat yet."});
}

void tg_console_saved(tg_console_chat& chat, std::string_view)
{
    chat.switch_to({tg_peer_kind::self});
}

// --- the list ---

void tg_console_list(tg_console_chat& chat, std::string_view)
{
    chat.console.forget_news_elsewhere();
    chat.print_chats(choose);
    chat.console.say({2193, "Type a number, /search text, or /add name.\n"});
}

void tg_console_folders(tg_console_chat& chat, std::string_view)
{
    tg_session& session = chat.session;
    if (tg_gui_session_fetch_folders(session) != tg_outcome::answered) {
        chat.console.say({2423, "Could not read the chat folders now"});
        return;
    }
    const std::size_t count = tg_gui_session_folder_count(session);
    if (count == 0) {
        chat.console.say({2424, "This account has no chat folders.\n"});
        return;
    }
    tg_console_page page;
    page.say({2425, "Chat folders:"});
    page.end_line();
    chat.folders = {};
    for (std::size_t tab = 0; tab < count; ++tab) {
        chat.folders.show(static_cast<std::uint32_t>(tab + 1), tg_gui_session_folder_id(session, tab));
        const bool is_chosen = tab == tg_gui_session_folder_current(session);
        const std::string_view title = tg_gui_session_folder_title(session, tab);
        if (is_chosen)
            page.colour(tg_console_role::prompt);
        page.print("%lu. ", tab + 1);
        if (title.empty())
            page.say({1472, "All chats"});
        page.received(title);
        page.put(is_chosen ? " *" : "");
        page.finish();
    }
    page.say({2426, "/folder n shows only its chats in /list.\n"});
    chat.console.print(page);
}

void tg_console_folder(tg_console_chat& chat, std::string_view number)
{
    constexpr tg_wording usage{2422, "Use /folder n, with n as /folders numbers them"};
    tg_session& session = chat.session;
    const std::uint32_t wanted = tg_console_number(number);
    if (wanted == 0) {
        chat.console.say(usage);
    } else if (tg_gui_session_folder_count(session) == 0 &&
               tg_gui_session_fetch_folders(session) != tg_outcome::answered) {
        chat.console.say({2423, "Could not read the chat folders now"});
    } else if (!tg_gui_session_folder_select(session, place_of_folder(chat, wanted))) {
        chat.console.say(usage);
    } else {
        chat.print_chats({0, ""});
    }
}

void tg_console_search(tg_console_chat& chat, std::string_view words)
{
    const std::optional<std::string> typed = words.empty() ? chat.ask({2234, "Search: "}) : std::string(words);
    if (!typed)
        return;
    const search_words wanted = one_line(*typed);
    if (wanted.empty()) {
        chat.console.say({2105, "Type something to search for.\n"});
        return;
    }
    if (!chat.has_chats()) {
        chat.console.say({2106, "No cached chats yet. Add one with /add @username.\n"});
        return;
    }
    tg_console_page page;
    std::uint32_t number = 0;
    for (const tg_peer_cache_entry& each : chat.session.known.entries()) {
        if (each.self)
            continue;
        ++number;
        if (!is_called(each, wanted))
            continue;
        if (page.empty())
            page.say({2107, "Matches:\n"});
        page.print("%lu. ", number);
        print_name(page, each);
        page.end_line();
        chat.console.numbers().show(number, each.peer);
    }
    page.say(page.empty() ? tg_wording{2108, "No cached chat matches that name.\n"}
                          : tg_wording{2109, "Type the number to switch chat.\n"});
    chat.console.print(page);
}

void tg_console_move(tg_console_chat& chat, std::string_view numbers)
{
    constexpr std::uint32_t last_tab = 10;
    std::uint32_t from = 0;
    std::uint32_t to = 0;
    if (tg_take_fields(numbers, from, to) != 2 || !numbers.empty() || from == 0 || to == 0) {
        chat.console.say({2235, "Usage: /move 5 1 makes chat 5 number 1, on F1."});
        return;
    }
    // The number of the place is the list's own, whoever is there now.
    const tg_peer moved = chat.chat_of(std::to_string(from));
    const std::uint32_t place = chat.number_of(moved);
    const tg_mtproto_quiet_stream reason(nullptr);
    const bool is_moved = place != 0 && (place == to || tg_mtproto_peer_cache_reorder_public_index(
                                                            chat.session.files.peer_cache, place, to, reason));
    if (!is_moved && reason.capture_error().empty()) {
        chat.console.say({2236, "No such chat number: /list shows them."});
        return;
    }
    if (!is_moved) {
        chat.console.print(reason);
        return;
    }
    std::erase(chat.session.schedule.to_lift, moved);
    chat.show_tabs();
    chat.console.numbers().show(to, moved);
    tg_console_page rest;
    rest.say({2239, " to number %lu"}, to);
    if (to <= last_tab)
        rest.print(", on F%lu", to);
    rest.put(".");
    say_done(chat, {2237, "Moved "}, label_of(chat, moved), rest.open_line());
}

void tg_console_remove(tg_console_chat& chat, std::string_view number)
{
    const std::optional<std::string> typed =
        number.empty() ? chat.ask({2240, "Remove chat number: "}) : std::string(number);
    if (!typed)
        return;
    if (tg_console_number(*typed) == 0) {
        chat.console.say({2110, "Use /remove <number>.\n"});
        return;
    }
    if (!chat.has_chats()) {
        chat.console.say({2111, "No cached chats to remove.\n"});
        return;
    }
    const tg_peer removed = chat.chat_of(*typed);
    if (!removed) {
        chat.console.say({2112, "Chat number not found.\n"});
        return;
    }
    const std::string label = label_of(chat, removed);
    // Otherwise the next look at Telegram's list would bring it back.
    (void)tg_gui_session_remove_chat(chat.session, removed);
    {
        tg_peer_cache_change change(chat.session.files.peer_cache, {nullptr, "chat cache"});
        tg_peer_cache& cache = change.cache;
        const auto rest = std::ranges::remove(cache.entries(), removed, &tg_peer_cache_entry::peer);
        cache.count -= static_cast<std::uint32_t>(rest.size());
        cache.recount();
        if (!change || !change.save()) {
            chat.console.say({2113, "Could not update cached chats.\n"});
            return;
        }
    }
    chat.show_tabs();
    say_done(chat, {2241, "Removed "}, label, ".");
    if (!chat.has_chats()) {
        chat.leave();
        chat.console.say({2242, "No cached chats. Add one with /add name."});
        return;
    }
    chat.print_chats(choose);
    const std::optional<std::string> next = chat.ask_chat_number();
    if (const tg_peer peer = next && !next->empty() ? chat.chat_of(*next) : tg_peer())
        chat.switch_to(peer);
}

// --- new chats ---

void tg_console_add(tg_console_chat& chat, std::string_view name)
{
    const std::optional<std::string> typed =
        name.empty() ? chat.ask({2244, "Name, @username or t.me link: "}) : std::string(name);
    if (!typed)
        return;
    const search_words wanted = one_line(*typed);
    tg_peer added;
    if (is_username_or_link(wanted)) {
        added = resolve(chat, wanted);
    } else {
        const search_end end = search_telegram(chat, wanted, added);
        if (end != search_end::added && could_be_username(wanted)) {
            const tg_peer found = resolve(chat, wanted);
            // The user has seen whom he could pick, and picked nobody: the next line isn't for a stranger.
            if (found && end == search_end::not_picked) {
                chat.show_tabs();
                say_added(chat, label_of(chat, found));
                return;
            }
            added = found;
        } else if (end != search_end::added) {
            chat.console.say(not_added);
        }
    }
    if (added)
        chat.switch_to(added);
}

void tg_console_contacts(tg_console_chat& chat, std::string_view)
{
    const std::optional<std::uint32_t> total = tg_gui_session_contacts_run(chat.session);
    const std::vector<tg_peer_cache_entry>& found = chat.session.chats.found;
    if (!total) {
        chat.console.say({0, "Could not search Telegram now."});
        return;
    }
    if (found.empty()) {
        chat.console.say({2381, "This account has no contacts.\n"});
        return;
    }
    tg_console_page page;
    print_found(page, {2380, "Your contacts:\n"}, found);
    if (found.size() < *total)
        page.say({2382, "(The first %lu of %lu by name: /add name finds the others.)\n"}, found.size(), *total);
    chat.console.print(page);
    if (const tg_peer picked = add_picked(chat))
        chat.switch_to(picked);
}

// --- messages of the open chat ---

void tg_console_history(tg_console_chat& chat, std::string_view)
{
    constexpr std::uint32_t page = 10;
    std::uint32_t count = 0;
    if (chat.show_page(page, count) != tg_outcome::answered)
        chat.console.say({2204, "Could not read message history now.\n"});
}

void tg_console_read(tg_console_chat& chat, std::string_view)
{
    chat.begin_anew();
    chat.read_now();
}

void tg_console_find(tg_console_chat& chat, std::string_view words)
{
    constexpr std::uint32_t page = 10;
    std::uint32_t count = 0;
    if (words.empty())
        chat.console.say({2195, "Use /find words: it searches this chat's messages."});
    else if (chat.show_page(page, count, tg_console_utf8(words)) != tg_outcome::answered)
        chat.console.say({2196, "Could not search now.\n"});
    else if (count == 0)
        chat.console.say({2197, "No message found.\n"});
}
