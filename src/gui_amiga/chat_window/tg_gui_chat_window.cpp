/*
 * Paints the chat window, reads ahead in its message port and opens what the user chooses: chats,
 * topics and links. Opening shows the new place first and loads its messages afterwards, then
 * fetches older pages until the view can scroll. Meanwhile the user's input gathers in the port,
 * and the methods that look ahead judge it without taking it out, so that the main handling still
 * gets every event. Scrolling and painting meet in the shared state: actions change it and mark it
 * unpainted, and painting works out the layout that later actions read.
 */
#include "tg_gui_chat_window.hpp"
#include "tg_gui_links.hpp"

#include <algorithm>

#include "tg_chat_list.hpp"
#include "tg_found_chat.hpp"
#include "tg_guard.hpp"
#include "tg_gui_clipboard.hpp"
#include "tg_gui_hit.hpp"
#include "tg_gui_requesters.hpp"
#include "tg_gui_shown_path.hpp"
#include "tg_gui_sidebar.hpp"
#include "tg_log.hpp"
#include "tg_platform.hpp"
#include "tg_topics.hpp"
#include "tg_transfers.hpp"

void tg_gui_chat_window::paint()
{
    const std::int64_t start = tg_platform_milliseconds();
    if (has_news) {
        // News may move things under the pointer, so the layout the user has been looking at is
        // kept before painting replaces it.
        forget_former(tg_gui_press_time::now());
        state.former.push_back({state.layout, state.sidebar.layout});
    }
    tg_gui_window_paint(state, backend);
    // Stamped after the painting, since until then the old layout was still on the screen.
    if (has_news && !state.former.empty())
        state.former.back().moved_at = tg_gui_press_time::now().microseconds();
    paint_time = tg_platform_milliseconds() - start;
    has_news = false;
    // Other photos may go now.
    photo_files.look_at_limit();
}

void tg_gui_chat_window::forget_former(const tg_gui_press_time& now) const
{
    // A former layout is of use only while a press may still have been aimed at it.
    std::erase_if(state.former, [&now](const auto& each) { return !now.is_too_soon_after(each.moved_at); });
}

void tg_gui_chat_window::say_waiting()
{
    constexpr std::int64_t patience = 3000;
    const bool has_progress = transfer_request.is_waited_for || tg_gui_session_transfer_busy(session);
    // Speaks up only after three seconds of work, and not where a transfer shows its own progress.
    if (!busy_since || tg_platform_milliseconds() - *busy_since < patience || polls || has_progress || !shows_chats())
        return;
    // The text is exchanged just for this painting of the status bar; the former status is back in
    // the state afterwards, ready for the next paint.
    const tg_restore_at_scope_end status(state.status, decltype(state.status)(tg_str(2870, "Waiting for Telegram...")));
    tg_gui_window_paint_area(state, backend, tg_gui_paint_status_bar);
    says_waiting = true;
}

void tg_gui_program::say_with_path(const tg_wording& text, std::string_view path)
{
    say_with(text, tg_gui_shown_path(path));
}

void tg_gui_chat_window::say_with_path(const tg_wording& text, std::string_view path)
{
    constexpr std::int32_t margin = 12;
    const tg_display_text<256> whole = tg_gui_shown_path(path);
    std::string_view rest = whole;
    tg_plain_text<256> shown(rest);
    // Two things can go wrong: the filled text has no room for the whole path, or the line is
    // wider than the window. Either one asks for a shorter path.
    const auto is_all_seen = [&] {
        const tg_plain_text<256> line = filled(text, shown);
        return line.view().find(shown.view()) != std::string_view::npos &&
               backend.text_width(line) <= backend.width() - margin;
    };
    // Drops leading folders one at a time: "Work:a/b/c.txt" becomes ".../b/c.txt" and then
    // ".../c.txt". The search starts at 1 because `rest` begins with a slash after the first cut,
    // and finding that one again would never end. A last name that is still too long is shown as
    // it is.
    while (!is_all_seen() && rest.find('/', 1) != rest.npos) {
        rest.remove_prefix(rest.find('/', 1));
        shown = "...";
        shown.append(rest);
    }
    say_with(text, shown);
}

void tg_gui_chat_window::note_input()
{
    pass.input = true;
    last.input = tg_platform_milliseconds();
}

std::vector<tg_gui_event> tg_gui_chat_window::waiting() const
{
    std::vector<tg_gui_event> events;
    // Whatever the user did until now is in the port behind this.
    SetSignal(0, 0);
    // Intuition adds messages from another task, so task switching is off while the list is
    // walked. The events are copies; the messages stay queued for the normal handling.
    Forbid();
    const tg_at_scope_end permit(Permit);
    for (const Message* const each : window->UserPort->mp_MsgList)
        events.emplace_back(*static_cast<const IntuiMessage*>(each));
    return events;
}

std::ptrdiff_t tg_gui_chat_window::escapes() const
{
    return std::ranges::count_if(waiting(), &tg_gui_event::is_escape);
}

namespace {

// Whether the event is meant for the chat or topic that is open, rather than for the list, the
// search box or a command. Raw keys go by where the pointer is, unless the composer has the keys.
bool is_for_open_place(tg_gui_chat_window& window, const tg_gui_event& event)
{
    if (event.kind == IDCMP_VANILLAKEY)
        return !event.is_command() && window.state.keys != tg_gui_keys::search_box;
    const bool is_right_of_rows = event.x >= tg_gui_sidebar_w(window.backend);
    return event.kind == IDCMP_MOUSEBUTTONS
               ? is_right_of_rows
               : event.kind == IDCMP_RAWKEY && (is_right_of_rows || window.state.keys == tg_gui_keys::composer);
}

}  // namespace

// Whether the user stopped waiting for the row he chose and turned back to the open place. Further
// tries at a row or function keys restart the patience of four seconds. A row pressed at 10 s and
// again at 13 s is still wanted when he types at 16 s, but no longer when he first types at 18 s.
bool tg_gui_chat_window::is_given_up(const tg_gui_event& opening, std::span<const tg_gui_event> behind)
{
    constexpr std::int64_t patience = 4'000'000;
    tg_gui_press_time last_try = opening.time;
    for (const tg_gui_event& next : behind) {
        if (!next.is_key_or_press() || next.is_escape())
            continue;
        const bool is_on_row =
            next.is_press() && tg_gui_hit_test(state, backend, next.x, next.y).what == tg_gui_hit::place::chat;
        // The first input that is no further try settles it, whichever way; nothing behind it is
        // looked at.
        if (!next.is_function_key() && !is_on_row)
            return is_for_open_place(*this, next) && next.time.microseconds() - last_try.microseconds() > patience;
        last_try = next.time;
    }
    return false;
}

// Whether letters wait that belong in the open chat. The events are gone through in order while
// two flags follow where the keys would go by then: with row 2 selected, a click on row 5 followed
// by letters doesn't count, but a click back on row 2 before the letters does.
bool tg_gui_chat_window::has_typing()
{
    bool is_here = true;
    bool is_searching = state.keys == tg_gui_keys::search_box;
    const std::vector<tg_gui_event> events = waiting();
    std::span<const tg_gui_event> behind(events);
    for (const tg_gui_event& event : events) {
        // Leaves the events after this one, which is_given_up() needs to judge a click.
        behind = behind.subspan(1);
        if (is_here && !is_searching && event.is_letter())
            return true;
        // That opens the chat that he has found.
        if (is_searching && event.is_return())
            is_here = false;
        if (event.is_escape())
            is_searching = false;
        // A row opens where the button comes up: it may be dragged elsewhere.
        if (event.kind != IDCMP_MOUSEBUTTONS || event.code != SELECTUP)
            continue;
        const tg_gui_hit hit = tg_gui_hit_test(state, backend, event.x, event.y);
        is_searching = hit.what == tg_gui_hit::place::search_box;
        if (hit.what == tg_gui_hit::place::chat && state.chats.at(hit.index)->opens_place() &&
            !is_given_up(event, behind))
            is_here = hit.index == state.chats.selected;
    }
    return false;
}

bool tg_gui_chat_window::has_orders() const
{
    // Letters for the composer can wait; any other key or press is something the user wants done.
    return std::ranges::any_of(waiting(), [this](const tg_gui_event& event) {
        return event.is_key_or_press() && !(event.is_letter() && state.keys == tg_gui_keys::composer);
    });
}

tg_gui_transfer_request::~tg_gui_transfer_request()
{
    // The request starts afresh with the number of escapes already in the port, so that later ones
    // can be told from them.
    window_.transfer_request = {.escapes = window_.escapes()};
    window_.transfer.status = window_.state.status;
}

tg_gui_window_geometry tg_gui_chat_window::geometry()
{
    // The backend may have let go of the window already.
    return {.width = window->Width - window->BorderLeft - window->BorderRight,
            .height = window->Height - window->BorderTop - window->BorderBottom,
            .at = tg_gui_window_geometry::place{window->LeftEdge, window->TopEdge},
            .own_screen = state.options.own_screen};
}

void tg_gui_window_scroll_to(tg_gui_chat_window& window, const tg_gui_scrollbar& bar, std::int32_t position)
{
    // The bar is recognised by its address, so callers have to pass the one in the state: a copy
    // of the message bar would scroll the chats.
    std::int32_t& shown =
        &bar == &window.state.layout.scrollbar ? window.state.messages.scroll_offset : window.state.chats.top;
    // Compared before the clamping, so that pushing on at the very end counts too, though nothing
    // moves.
    if (&bar == &window.state.layout.scrollbar && position > shown)
        window.pass.looks_back = true;
    // With a largest value of 120 a wish for 150 gives 120; a negative largest value, where there
    // is nothing to scroll, gives 0.
    const std::int32_t wanted = std::clamp<std::int32_t>(position, 0, std::max<std::int32_t>(bar.largest, 0));
    window.state.unpainted.all |= wanted != shown;
    shown = wanted;
}

void tg_gui_window_list_chats(tg_gui_chat_window& window)
{
    tg_gui_state& state = window.state;
    // Whichever row was selected, it was none of these.
    state.chats.selected = tg_gui_none;
    tg_gui_session_reload_chats(window.session);
    tg_gui_topics_project(window.session);
    state.chats.bring_into_view = window.state.unpainted.all = true;
}

void tg_gui_window_put_back_chats(tg_gui_chat_window& window)
{
    // Found rows stay while the search box has the keys, so a caller that wants the chats back has
    // to leave the search first.
    if (window.state.sidebar.lists_found() && window.state.keys != tg_gui_keys::search_box)
        tg_gui_window_list_chats(window);
}

void tg_gui_window_leave_search(tg_gui_chat_window& window)
{
    if (window.state.keys == tg_gui_keys::search_box)
        tg_gui_give_keys(window.state, tg_gui_keys::nobody);
}

namespace {

// The first messages may be too few for a large window.
void fill_view(tg_gui_chat_window& window)
{
    constexpr int most_pages = 3;
    tg_gui_transcript& messages = window.state.messages;
    // Each has a line at least.
    const auto is_full = [&] { return messages.count * window.backend.line_height() >= window.backend.height(); };
    for (int pages = 0; pages < most_pages && messages.more_older && !is_full(); ++pages) {
        // The length of the scrollbar is known only after the new messages have been laid out.
        window.paint();
        // By a line it always scrolls, so that the user can ask for more.
        if (window.state.layout.scrollbar.largest > window.backend.line_height())
            return;
        const std::optional added = tg_gui_session_load_older(window.session, tg_when_full::drop_older);
        if (added.value_or(0) == 0) {
            // No value means that loading failed, so older messages may still be asked for later;
            // a zero means that there are none left.
            messages.more_older = messages.more_older && !added;
            return;
        }
    }
}

void leave_topics(tg_gui_chat_window& window)
{
    tg_gui_session_topics_leave(window.session);
    window.state.chats.bring_into_view = true;
    window.say_ready();
}

}  // namespace

void tg_gui_window_open_topic(tg_gui_chat_window& window, std::uint32_t topic)
{
    tg_gui_state& state = window.state;
    if (topic == state.open_topic)
        return;
    tg_gui_window_leave_search(window);
    state.touched = true;
    state.chats.cursor.reset();
    // The row is selected and painted before the request, so the click is answered at once even
    // when the network is slow.
    state.chats.selected = state.chats.place_of(tg_row_id{tg_row_kind::topic, window.session.open.chat, topic});
    state.chats.bring_into_view = true;
    tg_gui_session_set_out(window.session, window.session.chat_with(window.session.open.chat), {.topic = topic});
    window.paint();
    // After a failure the status is left alone, so that whatever was said about it stays readable.
    if (tg_gui_session_topic_open(window.session, topic) && window.session.open.failure.empty()) {
        if (state.composer.is_closed())
            window.say_ready();
        else
            window.say(102, "Topic open - ENTER writes in it");
    }
    fill_view(window);
}

void tg_gui_window_open_chat(tg_gui_chat_window& window, const tg_peer& chat)
{
    tg_gui_state& state = window.state;
    state.unpainted.all = true;
    // A thread takes the place of its chat, so the same chat has to be loaded again to get back
    // from it. Without one, choosing the open chat loads nothing.
    if (window.session.open.is_thread) {
        window.say_ready();
    } else if (chat == tg_gui_open_chat_peer(state)) {
        // Open since the start: now he reads it.
        state.touched = true;
        // Its topics may have given way to the chat list.
        tg_gui_session_topics_show(window.session);
        return;
    }
    if (window.session.is_open) {
        // The user sees that he is there while the messages are on their way.
        tg_gui_session_begin_visit(window.session, chat);
        window.paint();
    }
    tg_gui_log("open_selection: open_chat begin");
    tg_gui_session_visit(window.session, chat);
    fill_view(window);
}

void tg_gui_window_open_selection(tg_gui_chat_window& window, std::int32_t row)
{
    const tg_gui_state& state = window.state;
    // Rows that a search found aren't opened from here.
    if (state.chats.at(row) == nullptr || state.sidebar.lists_found())
        return;
    // A copy, as the calls below may rebuild the list that the row is in.
    const tg_row_id chosen = *state.chats.at(row);
    window.state.unpainted.all = true;
    if (chosen.kind == tg_row_kind::back_to_chats)
        leave_topics(window);
    else if (chosen.kind == tg_row_kind::topic)
        tg_gui_window_open_topic(window, chosen.item_id);
    else if (chosen.peer)
        tg_gui_window_open_chat(window, chosen.peer);
}

void tg_gui_window_scroll_chats(tg_gui_chat_window& window, std::int32_t rows)
{
    tg_gui_window_scroll_to(window, window.state.chats.scrollbar, window.state.chats.top + rows);
}

void tg_gui_window_scroll_messages(tg_gui_chat_window& window, std::int32_t lines)
{
    // Messages scroll by pixels and chats by rows, hence the line height here and none above.
    tg_gui_window_scroll_to(window, window.state.layout.scrollbar,
                            window.state.messages.scroll_offset + lines * window.backend.line_height());
}

void tg_gui_window_open_url(tg_gui_chat_window& window, std::string_view url)
{
    // A misleading address is shown in full first, and refusing it ends everything, the copying
    // too.
    if (tg_gui_looks_like_another(url) &&
        !tg_gui_amiga_confirm_link(window.window, {2690, "This address reads like another one. It is:\n\n"}, url))
        return;
    const std::optional<std::string> address = tg_gui_address_to_open(url);
    // An address that can't be opened is copied instead, and so is a link of a kind that isn't
    // opened at all; the status tells these two apart.
    if (address && tg_platform_open_url(*address) == 0)
        window.say(128, "Opening URL in the browser...");
    else if (tg_gui_clip_write_text(tg_gui_percent_encoded(url)))
        window.say(address ? tg_wording{129, "URL copied (no OpenURL command)"}
                           : tg_wording{2701, "Copied: links open only web and mail"});
    else
        window.say(130, "Could not open the URL");
}
