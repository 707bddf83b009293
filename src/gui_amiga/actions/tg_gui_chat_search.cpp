/*
 * Serves the search box above the chat list: it filters the known chats while the user types, asks
 * Telegram on request, and opens or forwards to what is picked. The filter rebuilds state.chats
 * and adds a search_telegram row, which leads on to the online search. sidebar.shows tells which
 * list is on the screen, and so whether a pick opens a chat or receives forwarded messages. Ending
 * a search gives the keys back and changes the list, so whatever depends on the old list has to be
 * read before.
 */
#include "tg_gui_chat_search.hpp"

#include <algorithm>

#include "tg_chat_leaving.hpp"
#include "tg_chat_list.hpp"
#include "tg_display.hpp"
#include "tg_guard.hpp"
#include "tg_gui_forwarding.hpp"
#include "tg_gui_hit.hpp"
#include "tg_gui_list_actions.hpp"
#include "tg_gui_message_search.hpp"
#include "tg_known_chats.hpp"
#include "tg_search.hpp"

namespace {

// Forwarding has no flag of its own here; it lasts while its list of targets is shown. Code that
// fills the list anew has to show it as forward_targets again, or the next pick would open a chat
// instead.
bool is_forwarding(const tg_gui_chat_window& window)
{
    return window.state.sidebar.shows == tg_gui_list::forward_targets;
}

// --- the filter ---

// False when there is no room for it.
bool add_search_row(tg_gui_chat_list& list, const char* title)
{
    // Goes to the end of the list, or gives null when the list is full.
    tg_gui_chat_row* const row = list.add({tg_row_kind::search_telegram});
    if (row == nullptr)
        return false;
    row->title = title;
    row->initials = ">";
    return true;
}

void drop_last_chat(tg_gui_chat_list& list)
{
    const std::span rows = list.rows();
    // Searched from the end. base() of a reverse iterator points one behind the row it found, so
    // behind - 1 is the last chat. The list has to hold at least one.
    const auto behind = std::ranges::find(rows.rbegin(), rows.rend(), tg_row_kind::chat, &tg_gui_chat_row::kind).base();
    // With the rows A, B and Saved Messages, behind is the third. The rotation gives A, Saved
    // Messages, B, and the lower count then drops B.
    std::rotate(behind - 1, behind, rows.end());
    --list.count;
}

// The list as it is, below the row that leads on.
void list_all(tg_gui_chat_window& window, tg_gui_list which)
{
    tg_gui_chat_list& list = window.state.chats;
    {
        // A forum's topics come back behind the search.
        const tg_restore_at_scope_end without_topics(window.session.chats.shows_topics, false);
        // Has to stay inside this block: with shows_topics set, the reload would list the topics
        // of a forum instead of the chats. The old value comes back at the closing brace.
        tg_gui_session_reload_chats(window.session);
    }
    const std::int32_t count = list.count;
    // The count is carried over the change of list, so that the rows just loaded stay listed.
    tg_gui_show_list(window.state, which).count = count;
    const char* const browse = tg_str(935, "Browse all chats...");
    // In a full list one chat gives way, and the second try finds its room.
    if (!add_search_row(list, browse)) {
        // Saved Messages may be the last row, and stay.
        drop_last_chat(list);
        add_search_row(list, browse);
    }
    const std::span rows = list.rows();
    // Brings the new row from the end to the front: A, B, Browse becomes Browse, A, B.
    std::rotate(rows.begin(), rows.end() - 1, rows.end());
}

// Gives how many chats have such a name.
std::int32_t list_matching(tg_gui_chat_window& window, tg_gui_list which)
{
    tg_gui_chat_list& list = window.state.chats;
    // Typed text and row titles are Latin-1. Both are turned into UTF-8 before they are compared,
    // so that letters with accents match.
    const std::string name = tg_mtproto_latin1_to_utf8(window.state.search.text);
    tg_gui_session_show_filterable_chats(window.session, which);
    // Moves the rows that match to the front, in their old order, and gives the rest. With 10 rows
    // and 3 matches the rest is 7, and the count becomes 3.
    const auto others = std::ranges::remove_if(list.rows(), [&name](const tg_gui_chat_row& row) {
        return !tg_name_contains(tg_mtproto_latin1_to_utf8(row.title), name);
    });
    list.count -= static_cast<std::int32_t>(others.size());
    // Taken before the search row is added, which is no match and must not be counted.
    const std::int32_t matching = list.count;
    add_search_row(list, tg_str(936, "Search Telegram..."));
    return matching;
}

}  // namespace

void tg_gui_window_press_search_box(tg_gui_chat_window& window, const tg_gui_event& event, std::int32_t)
{
    tg_gui_state& state = window.state;
    if (!window.session.is_open)
        return;
    tg_gui_give_keys(state, tg_gui_keys::search_box);
    const std::int32_t caret = tg_gui_search_click_caret(state, window.backend, event.x, event.y);
    // A negative caret is taken as the start of the text.
    state.search.caret = std::max<std::int32_t>(caret, 0);
    state.composer.caret_shown = true;
    state.chats.cursor.reset();
    window.state.unpainted.all = true;
    // While the box searches messages, a click leaves the chat list as it is.
    if (!state.search.messages)
        tg_gui_window_filter_chats(window);
}

void tg_gui_window_filter_chats(tg_gui_chat_window& window)
{
    // Read before the list is changed and handed on in which, so that forwarding outlasts every
    // key the user types.
    const bool picks_target = is_forwarding(window);
    const tg_gui_list which = picks_target ? tg_gui_list::forward_targets : tg_gui_list::filter;
    if (window.state.search.text.empty()) {
        list_all(window, which);
        window.say(picks_target ? tg_wording{182, "Choose a chat - type or ENTER to browse"}
                                : tg_wording{183, "ENTER lists ALL your chats - or type a name"});
    } else {
        const std::int32_t matching = list_matching(window, which);
        window.say_with(picks_target ? tg_wording{398, "%d local - ENTER forwards (last: online)"}
                                     : tg_wording{399, "%d local - arrows + ENTER (last row: online)"},
                        matching);
    }
    // One of these can still be chosen when somebody new has taken its place among the known chats.
    const std::span known = window.session.known.entries();
    window.session.chats.found.assign(known.begin(), known.end());
    tg_gui_chat_list& list = window.state.chats;
    // The rows are new, so the choice starts at the top. That is the browse row for an empty box,
    // otherwise the first match, or the search row when nothing matches.
    list.selected = list.top = 0;
    list.cursor.reset();
}

void tg_gui_window_run_search(tg_gui_chat_window& window)
{
    // A copy, so the text that was searched for is also the one that the messages below are chosen
    // by.
    const tg_display_text<64> name = window.state.search.text;
    const bool picks_target = is_forwarding(window);
    if (picks_target)
        window.announce(name.empty() ? tg_wording{190, "Listing destinations..."}
                                     : tg_wording{191, "Searching destinations..."});
    else
        window.announce(name.empty() ? tg_wording{192, "Listing your chats..."}
                                     : tg_wording{193, "Searching Telegram..."});
    // No value means that the search failed. Whether there is something to show depends on the
    // size of chats.found instead, so chats that are there after a failure are still listed.
    const std::optional found = tg_gui_session_search_run(window.session, name);
    const std::size_t listed = window.session.chats.found.size();
    // Only a single chat opens at once, and only where there can't be another one.
    if (found != 1)
        window.drop_typed_ahead();
    if (listed == 0) {
        // This brings the local list back but also says a text of its own, so the result of the
        // search has to be told after it.
        tg_gui_window_filter_chats(window);
        window.say(!found         ? tg_wording{196, "Search failed (network?)"}
                   : name.empty() ? tg_wording{197, "No chats found"}
                                  : tg_wording{198, "No match - try a name or @username"});
        return;
    }
    // Shown as forward_targets again when forwarding, so that the pick still forwards.
    tg_gui_session_show_found_chats(window.session,
                                    picks_target ? tg_gui_list::forward_targets : tg_gui_list::found_chats, false);
    window.state.chats.top = 0;
    // A single result is chosen as if it had been clicked: it opens, or receives the forwarded
    // messages. When more were found than the list has rows, say 200 for 128, the user is told to
    // type a name.
    if (found == 1)
        tg_gui_window_choose_found(window, 0);
    else if (listed > window.state.chats.rows().size())
        window.say(2920, "Newest 128 chats - type a name for the others");
    else
        window.say(picks_target ? tg_wording{194, "Choose destination (ESC cancels)"}
                                : tg_wording{195, "Pick a result - click it (ESC cancels)"});
}

void tg_gui_window_end_search(tg_gui_chat_window& window)
{
    tg_gui_state& state = window.state;
    // Both are saved before the keys are given away, since the messages below depend on what was
    // shown until now. is_in_archive() is asked afterwards, of the list that is shown then.
    const tg_gui_list shown = state.sidebar.shows;
    const bool was_for_messages = state.search.messages;
    tg_gui_give_keys(state, tg_gui_keys::nobody);
    window.forwarded.clear();
    if (shown == tg_gui_list::forward_targets)
        window.say(235, "Forward cancelled");
    else if (shown == tg_gui_list::archive_pages)
        tg_gui_window_show_archive(window, false);
    else if (state.sidebar.is_in_archive() && !was_for_messages)
        window.say(236, "Archive - ESC goes back");
}

void tg_gui_window_open_row(tg_gui_chat_window& window, std::int32_t row)
{
    const tg_gui_state& state = window.state;
    const tg_gui_chat_row* const chosen = state.chats.at(row);
    // A forwarding pick belongs to tg_gui_window_choose_found; here it is ignored, so that no chat
    // opens in the middle of it.
    if (chosen == nullptr || is_forwarding(window))
        return;
    const bool is_chat = chosen->kind == tg_row_kind::chat || chosen->kind == tg_row_kind::saved_messages;
    // A row of the usual list opens by its place. One of a found list opens by its peer, and only
    // if it is a chat or Saved Messages.
    if (chosen->kind == tg_row_kind::more_archived)
        tg_gui_window_show_more_archived(window);
    else if (!state.sidebar.lists_found())
        tg_gui_window_open_selection(window, row);
    else if (is_chat)
        tg_gui_window_open_found(window, *chosen);
}

void tg_gui_window_choose_found(tg_gui_chat_window& window, std::int32_t row)
{
    const tg_gui_state& state = window.state;
    const tg_gui_chat_row* const chosen = state.chats.at(row);
    if (chosen == nullptr)
        return;
    // Tested before the forwarding, because this row stands in the list of targets too and would
    // be taken for one.
    if (chosen->kind == tg_row_kind::search_telegram)
        tg_gui_window_run_search(window);
    else if (state.sidebar.shows == tg_gui_list::hits)
        tg_gui_window_open_msg_hit(window, row);
    else if (is_forwarding(window))
        tg_gui_window_forward_to(window, row);
    else if (chosen->kind == tg_row_kind::person)
        tg_gui_window_open_found(window, *chosen);
    else
        tg_gui_window_open_row(window, row);
}

void tg_gui_window_open_found(tg_gui_chat_window& window, const tg_gui_chat_row& found)
{
    tg_session& session = window.session;
    // Only a row of the filter whose peer the session knows can be opened as it is. Any other one
    // is first handed to the session to keep.
    const bool is_known = window.state.sidebar.shows == tg_gui_list::filter && tg_gui_session_peer(session, found.peer);
    // The list changes below.
    tg_peer chat = found.peer;
    // is_known depends on the list that is shown, so it is worked out before this. found may be a
    // row of that list and is not read any more from here on.
    tg_gui_give_keys(window.state, tg_gui_keys::nobody);
    if (!is_known)
        chat = tg_gui_session_search_keep_result(session, chat);
    if (!chat) {
        // Keys typed ahead were meant for the chat that didn't open, so they are dropped.
        window.drop_typed_ahead();
        window.say(155, "Could not read this chat");
        return;
    }
    // A hidden chat that somebody has looked for comes back into the list before it opens.
    tg_gui_session_unhide_chat(session, chat);
    tg_gui_window_open_chat(window, chat);
}
