/*
 * Runs the search for messages, from opening the search box to jumping to a hit. `state.search`
 * holds the text and tells whether the box looks for messages at all, and whether in one chat or
 * in all. What is found takes over the rows of the sidebar, and `sidebar.shows` then tells hits
 * from chats. The meaning of ENTER depends on that: with a hit selected it opens the hit,
 * otherwise it goes to a day or starts a search. A change of the text puts the chats back, so that
 * the next ENTER searches again.
 */
#include "tg_gui_message_search.hpp"

#include <algorithm>

#include "tg_gui_chat_search.hpp"
#include "tg_gui_commands.hpp"
#include "tg_gui_selection.hpp"
#include "tg_gui_settings.hpp"
#include "tg_platform.hpp"
#include "tg_search.hpp"

namespace {

constexpr tg_wording search_failed{196, "Search failed (network?)"};

bool shows_hits(const tg_gui_chat_window& window)
{
    return window.state.sidebar.shows == tg_gui_list::hits;
}

void say_prompt(tg_gui_chat_window& window)
{
    if (window.state.search.all_chats)
        window.say(456, "All chats: type, ENTER searches (ESC ends)");
    else
        window.say(457, "Find in chat: words or a date, ENTER (ESC ends)");
}

// Refuses before it changes anything. Past the checks it ends whatever else was using the keys or
// the sidebar, and only then hands the keys to the search box.
void begin(tg_gui_chat_window& window, bool all_chats)
{
    tg_gui_state& state = window.state;
    // The sidebar is listing where to forward a message to, and hits would take the place of that
    // list.
    const bool is_forwarding = state.sidebar.shows == tg_gui_list::forward_targets;
    if (!window.shows_chats() || !window.session.is_open || is_forwarding ||
        (!all_chats && !window.session.open.chat)) {
        window.say(all_chats ? tg_wording{203, "Not connected: no search yet"}
                             : tg_wording{204, "Open a chat first, then Find in chat"});
        return;
    }
    // Whoever had the keys until now.
    if (state.settings.shown)
        tg_gui_settings_show(state, false);
    if (state.menu.open)
        tg_gui_close_menu(window.state);
    if (state.picking.active)
        tg_gui_pick_end(state);
    if (state.sidebar.lists_found())
        tg_gui_window_list_chats(window);
    tg_gui_give_keys(state, tg_gui_keys::search_box);
    // Members not named here go back to their defaults, so the words of an earlier search are gone
    // too.
    state.search = {.messages = true, .all_chats = all_chats};
    state.chats.cursor.reset();
    state.composer.caret_shown = true;
    say_prompt(window);
}

void go_to_day(tg_gui_chat_window& window, const tg_civil_date& day)
{
    window.state.touched = true;
    window.announce({525, "Going to that day..."});
    const tg_jump end = tg_gui_session_jump_to_date(window.session, day);
    if (end == tg_jump::found) {
        // The box gives up the keys only when the day was found. Otherwise they stay there, and
        // the date can be corrected.
        tg_gui_give_keys(window.state, tg_gui_keys::nobody);
        window.say(526, "The chat from that day on");
    } else if (end == tg_jump::not_there) {
        window.say(527, "No message from that day on");
    } else {
        window.say(tg_gui_not_loaded);
    }
}

void look_for_words(tg_gui_chat_window& window)
{
    const tg_gui_state& state = window.state;
    const bool in_all = state.search.all_chats;
    window.announce(in_all ? tg_wording{206, "Searching all chats..."} : tg_wording{207, "Searching this chat..."});
    const tg_search_page page = in_all ? tg_gui_session_search_global(window.session, state.search.text)
                                       : tg_gui_session_search_messages(window.session, state.search.text);
    if (page.hits > 0) {
        if (!window.has_typing())
            window.drop_typed_ahead();
        // A last row that fetches older messages is in the list but not among the hits: 20 hits in
        // 21 rows mean that there is more, 20 in 20 that there is not.
        const bool has_more = static_cast<std::size_t>(state.chats.count) > page.hits;
        window.say_with(has_more ? tg_wording{406, "%d found, more below - click or ENTER"}
                                 : tg_wording{405, "%d found - click one or ENTER (ESC ends)"},
                        page.hits);
        return;
    }
    // Reached both when nothing matched and when the search failed. Either way there are no hits
    // to show, so the chats come back.
    tg_gui_window_list_chats(window);
    window.say(page.end == tg_search_end::done ? tg_wording{208, "No message found - edit and ENTER"} : search_failed);
}

// `row` is the row that asked for older messages, below the hits found so far.
void search_further_back(tg_gui_chat_window& window, std::int32_t row)
{
    tg_gui_chat_list& rows = window.state.chats;
    window.announce({209, "Searching further back..."});
    const tg_search_page page = window.state.search.all_chats ? tg_gui_session_search_global_more(window.session)
                                                              : tg_gui_session_search_messages_more(window.session);
    if (page.end == tg_search_end::outdated)
        window.say(213, "Search again (ENTER)");
    else if (page.end == tg_search_end::failed)
        window.say(search_failed);
    else if (page.hits == 0)
        window.say(363, "No older message matches");
    else
        window.say_with({407, "%d more found - click one or ENTER"}, page.hits);
    // Keeps the selection where the user clicked, unless the list now ends above it: row 20 stays
    // 20 among 41 rows, but becomes 19 when only 20 are left.
    rows.selected = std::min(row, rows.count - 1);
    rows.cursor.reset();
    rows.bring_into_view = true;
}

}  // namespace

void tg_gui_window_find_in_chat(tg_gui_chat_window& window)
{
    begin(window, false);
}

void tg_gui_window_find_in_all(tg_gui_chat_window& window)
{
    begin(window, true);
}

void tg_gui_window_search_messages(tg_gui_chat_window& window)
{
    const tg_gui_state& state = window.state;
    // A date is looked for in one chat only. In a search of all chats, text that looks like a date
    // is searched for as words.
    const std::optional<tg_civil_date> date =
        state.search.all_chats ? std::nullopt : tg_gui_parse_date(state.search.text);
    // Comes first because the words, or a date, still stand in the box while their hits are shown,
    // and would only be looked for again.
    if (shows_hits(window) && state.chats.selected != tg_gui_none)
        tg_gui_window_open_msg_hit(window, state.chats.selected);
    else if (date)
        go_to_day(window, *date);
    else if (state.search.text.empty())
        window.say(205, "Type the words to find, then ENTER");
    else
        look_for_words(window);
    // The session's own requests wait for a moment, as after each key.
    window.last.key = tg_platform_milliseconds();
}

// The same box also filters the list of chats, which happens when `search.messages` is not set.
void tg_gui_window_follow_search_text(tg_gui_chat_window& window)
{
    if (!window.state.search.messages) {
        tg_gui_window_filter_chats(window);
    } else if (shows_hits(window)) {
        tg_gui_window_list_chats(window);
        // Takes the place of the line that counted the hits, which are no longer there.
        say_prompt(window);
    } else {
        // Nothing but the box has changed.
        tg_gui_window_paint_caret(window.state, window.backend);
    }
}

void tg_gui_window_open_msg_hit(tg_gui_chat_window& window, std::int32_t row)
{
    tg_gui_chat_list& rows = window.state.chats;
    if (!shows_hits(window) || rows.at(row) == nullptr)
        return;
    // A copy, since it is still needed after requests that may change the rows.
    const tg_row_id hit = *rows.at(row);
    if (hit.kind == tg_row_kind::more_messages) {
        search_further_back(window, row);
        return;
    }
    // A script may have opened another chat since.
    if (!window.state.search.all_chats && !window.session.is_open_chat(hit.peer)) {
        window.say(213, "Search again (ENTER)");
        return;
    }
    rows.selected = row;
    rows.cursor.reset();
    window.state.touched = true;
    window.announce({210, "Loading the message..."});
    const tg_jump end = tg_gui_session_search_global_open(window.session, hit);
    // Keys typed during the wait were meant for the hit's chat, and must not end up in the one
    // that is still open.
    if (!window.session.is_open_chat(hit.peer))
        window.drop_typed_ahead();
    if (end == tg_jump::found)
        window.say(211, "Found - another hit, or ESC ends the search");
    else if (end == tg_jump::not_there)
        window.say(212, "That message is no longer there");
    else
        window.say(tg_gui_not_loaded);
}
