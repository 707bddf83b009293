/*
 * Turns button, pointer and wheel events into actions on the chat window. A left press is offered
 * in turn to an open menu, the messages, the jump button, the scroll bars and then a table of
 * places, and the first taker ends it. A press on a listed chat or a scroll thumb just records
 * what was grabbed; pointer events drag it, and the release opens the chat, drops it or lets go of
 * the thumb. The right button aims and opens the context menu, from which the next left press
 * picks.
 */
#include "tg_gui_window_mouse.hpp"

// The pointer over the chat window: what lies under it was noted by the last paint.
#include <algorithm>
#include <array>

#include "tg_gui_attach_actions.hpp"
#include "tg_gui_chat_actions.hpp"
#include "tg_gui_chat_search.hpp"
#include "tg_gui_composer_actions.hpp"
#include "tg_gui_forwarding.hpp"
#include "tg_gui_hit.hpp"
#include "tg_gui_list_actions.hpp"
#include "tg_gui_menu.hpp"
#include "tg_gui_message_actions.hpp"
#include "tg_gui_message_mouse.hpp"
#include "tg_gui_pick_actions.hpp"
#include "tg_gui_sidebar.hpp"
#include "tg_gui_topic_actions.hpp"
#include "tg_gui_typing.hpp"
#include "tg_platform.hpp"

namespace {

using place = tg_gui_hit::place;

constexpr std::int32_t rows_per_notch = 3;  // of the chat list, and lines of the messages

// --- scroll bars ---

// Above and below the thumb it goes by pages, on it the thumb follows the pointer.
bool press_scrollbar(tg_gui_chat_window& window, const tg_gui_event& event)
{
    tg_gui_state& state = window.state;
    // Serves both bars. `up` is the sign that moves towards the top: the messages count their
    // offset from the bottom, the chat list counts its top row from the start. A press on the
    // thumb scrolls nothing yet, but notes the bar and how far below the thumb's top edge it was
    // grabbed.
    const auto press = [&](tg_gui_scrollbar& bar, std::int32_t shown, std::int32_t page, std::int32_t up) {
        if (bar.largest < 1 || !bar.track.contains(event.x, event.y))
            return false;
        if (event.y < bar.thumb_y)
            tg_gui_window_scroll_to(window, bar, shown + up * std::max<std::int32_t>(page, 1));
        else if (event.y >= bar.thumb_y + bar.thumb_height)
            tg_gui_window_scroll_to(window, bar, shown - up * std::max<std::int32_t>(page, 1));
        else
            window.mouse.scrolling = {&bar, event.y - bar.thumb_y};
        // True also where nothing moved, so that the press doesn't reach what lies beneath the
        // bar.
        return true;
    };
    tg_gui_scrollbar& messages = state.layout.scrollbar;
    tg_gui_scrollbar& chats = state.chats.scrollbar;
    // A page of messages is the track's height. For chats it is the count less the largest top
    // row: 50 chats with a largest top of 38 make a page of 12 rows.
    return press(messages, state.messages.scroll_offset, messages.track.height, 1) ||
           press(chats, state.chats.top, state.chats.count - chats.largest, -1);
}

// Places the thumb under the pointer and scales its way along the track to the scroll range. With
// a track at 20 that is 100 high, a thumb of 20, a grip of 5 and the pointer at 45, the thumb is
// 20 of 80 down. With a largest value of 1000 that is 250 from the top: the chat list goes to 250,
// the messages, which count from the bottom, to 750.
void drag_scrollbar(tg_gui_chat_window& window, const tg_gui_event& event)
{
    const tg_gui_scrollbar& bar = *window.mouse.scrolling.bar;
    const std::int32_t range = bar.track.height - bar.thumb_height;
    // A thumb as high as its track has no way to go, and the range is a divisor below.
    if (range < 1)
        return;
    const std::int32_t thumb = std::clamp<std::int32_t>(event.y - window.mouse.scrolling.grip - bar.track.y, 0, range);
    // A long history is millions of pixels high.
    const auto from_top = static_cast<std::int32_t>(std::int64_t{thumb} * bar.largest / range);
    tg_gui_window_scroll_to(window, bar, &bar == &window.state.layout.scrollbar ? bar.largest - from_top : from_top);
}

// --- chats ---

void drag_chat(tg_gui_chat_window& window, const tg_gui_event& event)
{
    tg_gui_chat_list& chats = window.state.chats;
    chats.drag_y = event.y;
    const std::int32_t far_enough = tg_gui_navigation_line_height(window.backend) + 6;
    // A folder's order isn't the list's.
    if (std::abs(event.y - window.mouse.chat_press_y) >= far_enough && window.state.sidebar.folder.empty())
        chats.dragging = true;
    window.state.unpainted.all |= chats.dragging;
}

// A chat opens at the release and not at the press, because until then the press can still turn
// into a drag.
void release_chat(tg_gui_chat_window& window)
{
    tg_gui_state& state = window.state;
    if (state.chats.dragging) {
        tg_gui_window_drop_chat(window);
        return;
    }
    // It may have moved since.
    const std::int32_t row = state.chats.place_of(std::exchange(state.chats.pressed, std::nullopt));
    window.state.unpainted.all = true;
    tg_gui_give_keys(state, tg_gui_keys::nobody);
    tg_gui_window_open_row(window, row);
}

// --- the left button ---

void press_chat(tg_gui_chat_window& window, const tg_gui_event& event, std::int32_t row)
{
    tg_gui_chat_list& chats = window.state.chats;
    // Search results are chosen at the press. Nothing is noted as pressed, so they can't be
    // dragged and the release does nothing more to them.
    if (window.state.sidebar.lists_found()) {
        tg_gui_window_choose_found(window, row);
        return;
    }
    // Keeps the chat itself and not its row number, since the list can change before the release.
    // The row must exist, as the result of at() is used unchecked.
    chats.pressed = *chats.at(row);
    chats.drag_y = window.mouse.chat_press_y = event.y;
}

void press_archive_band(tg_gui_chat_window& window, const tg_gui_event&, std::int32_t)
{
    tg_gui_window_show_archive(window, !window.state.sidebar.is_in_archive());
}

void press_emoji(tg_gui_chat_window& window, const tg_gui_event&, std::int32_t cell)
{
    // The cell has to be set first, because the pick gets no cell of its own and works from the
    // state.
    window.state.emoji.selected = cell;
    tg_gui_emoji_pick(window.state, window.backend);
    // That is typing, too.
    window.last.key = tg_platform_milliseconds();
    window.state.unpainted.all = true;
}

void press_reply_close(tg_gui_chat_window& window, const tg_gui_event&, std::int32_t)
{
    window.state.reply = {};
    window.state.unpainted.all = true;
}

void press_attach_button(tg_gui_chat_window& window, const tg_gui_event& event, std::int32_t)
{
    tg_gui_window_open_attach_menu(window, event);
}

// Wherever exactly it was.
template <void (*action)(tg_gui_chat_window& window)>
void press(tg_gui_chat_window& window, const tg_gui_event&, std::int32_t)
{
    // The action is a template argument, so each instance is a plain function that fits the
    // pointer in press_row.
    action(window);
}

// Ties a place of the hit test to its handler. What the index means depends on the place: a row
// for a chat, a cell for an emoji; several handlers ignore it.
struct press_row {
    place where;
    void (*press)(tg_gui_chat_window& window, const tg_gui_event& event, std::int32_t index);
    bool may_go_on = false;  // with the next click there, however soon it comes
};
// Nothing happens at the places without a row.
constexpr std::array press_rows{
    press_row{place::chat, press_chat},
    press_row{place::search_box, tg_gui_window_press_search_box},
    press_row{place::archive_band, press_archive_band},
    press_row{place::folder_band, press<tg_gui_window_open_folder_menu>},
    press_row{place::emoji, press_emoji, true},
    press_row{place::emoji_button, press<tg_gui_window_toggle_emoji>},
    press_row{place::reply_close, press_reply_close},
    press_row{place::composer, tg_gui_window_press_composer, true},
    press_row{place::send_button, tg_gui_window_press_send, true},
    press_row{place::message, tg_gui_window_press_message, true},
    press_row{place::photo, tg_gui_window_press_picture},
    press_row{place::attach_button, press_attach_button},
    press_row{place::pick_forward, press<tg_gui_window_forward_picked>},
    press_row{place::pick_delete, press<tg_gui_window_delete_picked>},
    press_row{place::pick_cancel, press<tg_gui_window_end_picking>},
};

void pick_item(tg_gui_chat_window& window, const tg_gui_context_item& item)
{
    // The order decides, as the tests overlap: a topic's menu has a row like a chat's, so topics
    // and folders are asked about before the general case of a row. The item can have the action
    // none, if the click hit no entry, and goes the same way.
    if (window.state.menu.from_composer)
        tg_gui_window_run_attach_action(window, item);
    else if (window.state.menu.row && window.state.menu.row->kind == tg_row_kind::topic)
        tg_gui_window_run_topic_action(window, item.action);
    else if (window.state.menu.kind == tg_gui_menu_kind::folders)
        tg_gui_window_pick_in_folder_menu(window, item);
    else if (window.state.menu.row)
        tg_gui_window_run_chat_action(window, item.action);
    else if (window.state.menu.message != tg_gui_none)
        tg_gui_window_run_message_action(window, item);
    else
        tg_gui_close_menu(window.state);
}

void press_left(tg_gui_chat_window& window, const tg_gui_event& event)
{
    tg_gui_state& state = window.state;
    state.press.pending = false;
    // An open menu takes the whole click, wherever it falls, so nothing beneath it reacts.
    if (state.menu.open) {
        const tg_gui_context_item item = tg_gui_context_menu_hit(state, window.backend, event.x, event.y);
        if (item.action != tg_gui_action::none)
            window.hands.done();
        pick_item(window, item);
        return;
    }
    if (tg_gui_window_press_over_messages(window, event))
        return;
    const tg_gui_hit hit = tg_gui_hit_test(state, window.backend, event.x, event.y);
    const bool is_forwarding = state.sidebar.shows == tg_gui_list::forward_targets;
    // Turning to the chat list ends the picking of messages, except while that list offers the
    // targets for forwarding them. The click then goes on to its place as usual.
    if (state.picking.active && !is_forwarding && (hit.what == place::chat || hit.what == place::search_box))
        tg_gui_window_end_picking(window);
    // The emoji panel and other pop-ups lie above the jump button and the scroll bars, which must
    // not take clicks meant for what covers them.
    const bool is_in_popup = hit.what == place::emoji || hit.what == place::popup;
    if (!is_in_popup && tg_gui_aimed_layout(state).to_bottom_button.contains(event.x, event.y)) {
        tg_gui_window_jump_to_bottom(window);
        return;
    }
    if (!is_in_popup && press_scrollbar(window, event))
        return;
    // A click elsewhere closes the panel and still does its own work. The emoji button is left out
    // because its toggle would open the panel again, and the composer because one can write there
    // with the panel open.
    if (state.emoji.open && !is_in_popup && hit.what != place::emoji_button && hit.what != place::composer) {
        tg_gui_emoji_close(state);
        window.state.unpainted.all = true;
    }
    const auto* const row = std::ranges::find(press_rows, hit.what, &press_row::where);
    if (row == press_rows.end())
        return;
    if (!row->may_go_on)
        window.hands.done();
    row->press(window, event, hit.index);
}

void release_left(tg_gui_chat_window& window, const tg_gui_event& event)
{
    tg_gui_window_release_text(window, event);
    // Lets go of the thumb wherever the pointer is by now; otherwise later pointer events would go
    // on scrolling.
    window.mouse.scrolling = {};
    if (window.state.chats.pressed)
        release_chat(window);
}

// --- the right button ---

// Whom the menu is about.
void aim_menu(tg_gui_chat_window& window, const tg_gui_hit& hit)
{
    tg_gui_state& state = window.state;
    // Clears what the last menu was about, since pick_item judges by these fields and would follow
    // a leftover row or message.
    state.menu = {};
    if (hit.what == place::chat)
        tg_gui_window_aim_chat_menu(window, *state.chats.at(hit.index));
    else
        tg_gui_window_aim_message_menu(window, hit.index);
    state.reactions.open = false;
}

void press_right(tg_gui_chat_window& window, const tg_gui_event& event)
{
    tg_gui_state& state = window.state;
    // The old menu may have covered another part of the window, so moving it takes a full paint.
    state.unpainted.all |= state.menu.open;
    const tg_gui_hit hit = tg_gui_hit_test(state, window.backend, event.x, event.y);
    const bool is_choosing = state.picking.active || state.sidebar.shows == tg_gui_list::forward_targets;
    if (is_choosing || !tg_gui_has_menu(state, hit))
        return;
    aim_menu(window, hit);
    if (state.menu.message != tg_gui_none)
        tg_gui_context_sender_label(state);
    state.menu.open = true;
    state.menu.x = event.x;
    state.menu.y = event.y;
    tg_gui_context_menu_fill(state, window.backend);
    // Takes the request for a full paint and does it at once. If there was none, painting the
    // menu's own area is enough, and what is seen is noted separately.
    if (std::exchange(state.unpainted.all, false)) {
        window.paint();
        return;
    }
    tg_gui_window_paint_area(state, window.backend, tg_gui_paint_context_menu_area);
    tg_gui_window_note_seen(state, window.backend);
}

void follow_menu(tg_gui_chat_window& window, const tg_gui_event& event)
{
    tg_gui_state& state = window.state;
    const std::int32_t item = tg_gui_context_menu_index(state, window.backend, event.x, event.y);
    // Pointer events come in quick succession, so the menu is painted again only when another item
    // is under the pointer.
    if (std::exchange(state.menu.hovered, item) != item)
        tg_gui_window_paint_area(state, window.backend, tg_gui_paint_context_menu_area);
}

// A pop-up under the pointer counts only while the emoji panel is open, as the place alone doesn't
// tell which pop-up it is.
bool is_over_emoji(tg_gui_chat_window& window, const tg_gui_event& event)
{
    const place under = tg_gui_hit_test(window.state, window.backend, event.x, event.y).what;
    return window.state.emoji.open && (under == place::emoji || under == place::popup);
}

void scroll_emoji(tg_gui_chat_window& window, std::int32_t rows)
{
    tg_gui_emoji_scroll(window.state, window.backend, rows);
    tg_gui_window_paint_caret(window.state, window.backend);
}

void move_mention(tg_gui_chat_window& window, std::int32_t names)
{
    if (tg_gui_mention_move(window.state, names, false))
        tg_gui_window_paint_caret(window.state, window.backend);
}

}  // namespace

// Other button codes are ignored, and so is every button while the window shows something other
// than chats.
void tg_gui_window_button(tg_gui_chat_window& window, const tg_gui_event& event)
{
    if (!window.shows_chats())
        return;
    if (event.code == SELECTDOWN)
        press_left(window, event);
    else if (event.code == SELECTUP)
        release_left(window, event);
    else if (event.code == MENUDOWN)
        press_right(window, event);
}

void tg_gui_window_pointer(tg_gui_chat_window& window, const tg_gui_event& event)
{
    if (!window.shows_chats())
        return;
    // Intuition reports the right button as MENUDOWN only while RMBTRAP is set, and otherwise
    // opens the menu strip. The flag therefore has to fit the place under the pointer before the
    // button goes down.
    tg_gui_window_track_rmbtrap(window.state, window.backend, event.x, event.y);
    tg_gui_window_drag_over_text(window, event);
    if (window.state.menu.open)
        follow_menu(window, event);
    // The thumb stays grabbed even if the pointer leaves the track; drag_scrollbar clamps the
    // position.
    if (window.mouse.scrolling.bar != nullptr)
        drag_scrollbar(window, event);
    if (window.state.chats.pressed)
        drag_chat(window, event);
}

void tg_gui_window_wheel(tg_gui_chat_window& window, const tg_gui_event& event)
{
    if (event.wheel == 0 || !window.shows_chats())
        return;
    // What lies on top gets the wheel first. An open menu just closes, and that turn scrolls
    // nothing. Below that the pointer's column decides between chats and messages, whose signs
    // differ because they count from opposite ends: a wheel of 2 gives 6 rows for the chats and -6
    // for the messages.
    if (window.state.menu.open)
        tg_gui_close_menu(window.state);
    else if (window.state.mentions.open)
        move_mention(window, event.wheel);
    else if (is_over_emoji(window, event))
        scroll_emoji(window, event.wheel);
    else if (event.x < tg_gui_sidebar_w(window.backend))
        tg_gui_window_scroll_chats(window, rows_per_notch * event.wheel);
    else
        tg_gui_window_scroll_messages(window, -rows_per_notch * event.wheel);
}
