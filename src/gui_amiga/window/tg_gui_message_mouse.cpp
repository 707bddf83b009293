/*
 * Decides what a mouse press, drag and release mean above and on the messages, on pictures, in the
 * composer and on Send. A press on a message only records its id, the place and a link under it.
 * Dragging far enough turns that into a text selection; without one, the release becomes a click
 * that shows a spoiler, follows the link, replies on a double-click or selects the message. These
 * steps share `window.mouse` and `state.press`, which keeps the message by id, as rows may shift
 * in between.
 */
#include "tg_gui_message_mouse.hpp"

#include <cstdlib>

#include "tg_gui_composer_actions.hpp"
#include "tg_gui_editing.hpp"
#include "tg_gui_hit.hpp"
#include "tg_gui_links.hpp"
#include "tg_gui_message_actions.hpp"
#include "tg_gui_requesters.hpp"
#include "tg_gui_selection.hpp"
#include "tg_gui_text.hpp"
#include "tg_gui_typing.hpp"
#include "tg_message_pins.hpp"
#include "tg_platform.hpp"
#include "tg_presence.hpp"
#include "tg_scan.hpp"
#include "tg_web_page.hpp"

namespace {

// --- above the messages ---

void go_to_mention(tg_gui_chat_window& window)
{
    window.announce({317, "Loading the mention..."});
    // The count read below is the one after the jump, so 0 means that this was the last one.
    const tg_jump end = tg_gui_session_next_mention(window.session);
    if (end == tg_jump::failed)
        window.say(tg_gui_not_loaded);
    else if (end == tg_jump::not_there)
        window.say(320, "No unread mentions left");
    else if (window.state.messages.unread_mentions > 0)
        window.say(318, "A mention - click @ for the next");
    else
        window.say(319, "The last unread mention");
}

void go_to_pinned(tg_gui_chat_window& window)
{
    constexpr std::size_t most_numbered = 99;
    tg_session_pinned& pinned = window.session.pinned;
    // What was painted is what the user clicked, even if the session has moved on to another pin
    // since.
    const std::uint32_t id = window.state.pinned.painted_id;
    const std::size_t place = pinned.place_of(id);
    const std::size_t count = pinned.count();
    // An id that isn't in the list has a place past its end; it is still jumped to, but `shown`
    // stays and no number is given.
    const bool is_listed = place < pinned.messages.size();
    if (is_listed)
        pinned.shown = place;
    window.announce({321, "Loading the pinned message..."});
    const tg_jump end = tg_gui_session_jump_to_message(window.session, id);
    if (end == tg_jump::failed)
        window.say(tg_gui_not_loaded);
    else if (end == tg_jump::not_there)
        window.say(212, "That message is no longer there");
    else if (count > 1 && count <= most_numbered && is_listed)
        window.say_with({413, "Pinned %d of %d - click the bar for the next"}, place + 1, count);
    else
        window.say(322, "The pinned message");
    // Goes on to the next pin however the jump ended, so that one that is gone doesn't hold up the
    // bar.
    tg_gui_session_pinned_next(window.session);
}

// --- a click on a message ---

// Its row, wherever it is by now.
std::int32_t pressed_message(const tg_gui_state& state)
{
    // Gives `tg_gui_none` when the message has left the list.
    return tg_gui_driver_index_of(state, state.press.message_id);
}

bool is_double_click(const tg_gui_chat_window& window, const tg_gui_event& event, std::uint32_t message_id)
{
    const auto& last = window.mouse.last_click;
    // Both clicks have to be on the same message; a quick click on the next one starts over.
    return last.message_id == message_id && last.time.is_double_click(event.time);
}

std::optional<tg_gui_link> link_at(const tg_gui_message_row& message, std::int32_t character)
{
    // The character counts from the start of the whole text, a link from the body's: with the body
    // at 12, character 15 is place 3, and 5 lies before it, where no link is.
    const std::int32_t place = character - static_cast<std::int32_t>(message.body_offset);
    return place >= 0 ? tg_gui_url_at(message.sent, message.body(), static_cast<std::size_t>(place)) : std::nullopt;
}

// False when there is none.
bool follow_link(tg_gui_chat_window& window)
{
    const std::optional<tg_gui_link> link = window.mouse.message_press.link;
    if (!link)
        return false;
    window.hands.done();
    // A no also returns true: the click is used up and mustn't go on to select the message.
    if (link->is_doubtful && !tg_gui_amiga_confirm_link(window.window, {2760, "These words open:\n\n"}, link->address))
        return true;
    // As it was shown then, it isn't asked about again.
    const std::string address = link->is_doubtful ? tg_gui_percent_encoded(link->address) : link->address;
    if (!tg_gui_window_open_tme(window, address))
        tg_gui_window_open_url(window, address);
    return true;
}

// Not where a spoiler hides it, or the text is cut.
bool shows_address(const tg_gui_message_row& message, std::string_view address)
{
    // `sent` is UTF-8 and may be longer than the body that is shown, so it is cut at the matching
    // place before the address is looked for.
    const std::string shown = message.sent.substr(0, tg_gui_place_in_utf8(message.sent, message.body().size()));
    return tg_mtproto_shows_link(message.spoilers_revealed ? shown : tg_without_spoilers(shown), address) &&
           !tg_gui_looks_like_another(address);
}

void click_message(tg_gui_chat_window& window, const tg_gui_event& event)
{
    tg_gui_state& state = window.state;
    const std::int32_t row = pressed_message(state);
    tg_gui_message_row& message = *state.messages.at(row);
    const std::uint32_t id = message.id;
    // Asked before `last_click` is cleared. Clearing it means that a third quick click is a new
    // first one, as is the click after one that showed a spoiler or opened a link.
    const bool is_second = is_double_click(window, event, id);
    window.mouse.last_click = {};
    if (tg_gui_message_reveal_spoiler(message)) {
        window.say(312, "Spoiler shown");
    } else if (follow_link(window)) {
        return;
    } else if (is_second) {
        tg_gui_window_reply_to(window, row);
        state.messages.selected = row;
    } else {
        state.messages.selected = row;
        window.mouse.last_click = {id, event.time};
        window.say(state.composer.is_read_only() ? tg_wording{314, "Selected - A+C copies"}
                                                 : tg_wording{313, "Selected - double-click to reply, A+C copies"});
    }
}

void select_in_message(tg_gui_chat_window& window, const tg_gui_event& event)
{
    constexpr std::int32_t slack = 2;
    tg_gui_state& state = window.state;
    const auto& press = window.mouse.message_press;
    tg_gui_text_selection& selection = state.selection;
    // The slack of 2 pixels applies until something is selected: a press at 100 starts selecting
    // at 103, and after that the end may come back as near as it likes.
    const bool is_far = std::abs(event.x - press.x) > slack || std::abs(event.y - press.y) > slack;
    const std::int32_t row = pressed_message(state);
    if (press.character == tg_gui_none || row == tg_gui_none || (!selection.active && !is_far))
        return;
    const std::int32_t character = tg_gui_transcript_char_at(state, window.backend, row, event.x, event.y);
    if (character == tg_gui_none || (selection.active && selection.end == character))
        return;
    const tg_gui_message_row& message = *state.messages.at(row);
    const bool was_active = selection.active;
    // Set active first, since `tg_gui_selection_get` is asked for the text right after; one of
    // blanks alone is switched off again.
    selection = {true, message.id, message.text, press.character, character};
    // Beside a line there is at most its last blank.
    selection.active = !tg_trimmed(tg_gui_selection_get(state)).empty();
    // Also when a selection has just vanished, as its marks have to go.
    window.state.unpainted.all |= was_active || selection.active;
}

}  // namespace

bool tg_gui_window_press_over_messages(tg_gui_chat_window& window, const tg_gui_event& event)
{
    tg_gui_state& state = window.state;
    // A click on a name in the mention list counts before everything else, also without an open
    // session.
    if (const std::int32_t name = tg_gui_mention_click(state, window.backend, event.x, event.y); name != tg_gui_none) {
        state.mentions.selected = name;
        window.hands.done();
        tg_gui_window_mention_complete(window);
        return true;
    }
    // Under an open menu or emoji panel nothing here may react; false tells the caller that the
    // press is still unused.
    if (!window.session.is_open || state.menu.open || state.emoji.open)
        return false;
    const tg_gui_transcript_layout& aimed = tg_gui_aimed_layout(state);
    if (aimed.mentions_button.contains(event.x, event.y))
        go_to_mention(window);
    else if (event.y < aimed.top && state.pinned.present && state.pinned.area.contains(event.x, event.y))
        go_to_pinned(window);
    else
        return false;
    return true;
}

void tg_gui_window_press_message(tg_gui_chat_window& window, const tg_gui_event& event, std::int32_t row)
{
    tg_gui_state& state = window.state;
    const tg_gui_message_row& message = *state.messages.at(row);
    const tg_gui_list listed = state.sidebar.shows;
    // Without an id the release couldn't find the message again, so such a row takes no press.
    if (!window.session.is_open || listed == tg_gui_list::forward_targets || message.service || message.id == 0)
        return;
    if (state.picking.active) {
        window.state.unpainted.all = true;
        if (tg_gui_pick_toggle(state, row, event.has(IEQUALIFIER_SHIFT)) == 0)
            window.say_ready();
        return;
    }
    const bool is_beside = tg_gui_pick_gutter(state, row, event.x);
    // To select messages would end the search.
    if (is_beside && state.sidebar.lists_found() && listed != tg_gui_list::filter)
        return;
    // A new press drops the old selection, and repaints for it only if there was one.
    window.state.unpainted.all |= std::exchange(state.selection.active, false);
    if (is_beside) {
        tg_gui_pick_begin(state, row);
        window.say(290, "Click to select, Shift+click a range, ESC ends");
        return;
    }
    state.press = {true, message.id};
    const std::int32_t character = tg_gui_transcript_char_at(state, window.backend, row, event.x, event.y);
    // Under a pointer that may have been on its way elsewhere, no link opens.
    const bool has_moved = tg_gui_has_just_moved(state, message.id);
    // The link is the one seen at the press; by the release other text may be there.
    window.mouse.message_press = {event.x, event.y, character, has_moved ? std::nullopt : link_at(message, character)};
}

void tg_gui_window_press_picture(tg_gui_chat_window& window, const tg_gui_event& event, std::int32_t row)
{
    const tg_gui_message_row& message = *window.state.messages.at(row);
    if (window.state.picking.active) {
        tg_gui_window_press_message(window, event, row);
        return;
    }
    // Until it is painted, nobody has seen which one it is now.
    const bool is_painted = message.layout_key != 0;
    if (!is_painted || tg_gui_message_is_sticker_still(message) || !message.extras.picture)
        return;
    // On the way to a chat, other rows may come.
    const tg_message_picture photo = *message.extras.picture;
    const tg_display_text<48> sender = message.sender;
    const std::optional<std::string> address = tg_gui_address_to_open(photo.page);
    // An address that can't be read in the text isn't opened from the picture; the click shows the
    // photo instead.
    const bool is_link = address && shows_address(message, photo.page);
    if (is_link && tg_gui_has_just_moved(window.state, message.id)) {
        // Goes the way of a plain press, which drops links for the same reason.
        tg_gui_window_press_message(window, event, row);
        return;
    }
    if (is_link && tg_gui_window_open_tme(window, *address))
        return;
    if (is_link && tg_platform_open_url(*address) == 0)
        window.say(128, "Opening URL in the browser...");
    else if (window.viewer.show(photo, sender))
        window.say(tg_gui_viewer_is_open);
    else
        window.say(324, "Could not open that photo");
}

void tg_gui_window_press_composer(tg_gui_chat_window& window, const tg_gui_event& event, std::int32_t)
{
    tg_gui_state& state = window.state;
    // Before the lines move: whoever begins to write is led to the text's end.
    const std::int32_t caret = tg_gui_input_click_caret(state, window.backend, event.x, event.y);
    if (state.keys != tg_gui_keys::composer && window.session.is_open)
        tg_gui_window_write(window);
    if (state.keys != tg_gui_keys::composer)
        return;
    window.state.unpainted.all |= state.messages.selected != tg_gui_none;
    state.messages.selected = tg_gui_none;
    if (caret == tg_gui_none)
        return;
    state.composer.caret = caret;
    state.composer.selecting = false;
    // Drags from here on extend the selection in the typed text, until the release.
    window.mouse.selects_typed = true;
    tg_gui_window_mention_refresh(window);
    window.state.unpainted.all = true;
}

void tg_gui_window_press_send(tg_gui_chat_window& window, const tg_gui_event& event, std::int32_t)
{
    const tg_gui_state& state = window.state;
    // For a bot to start, an empty composer is enough, and the first click sends.
    const bool starts_bot = state.header.bot_to_start && state.composer.text.empty();
    if (!window.session.is_open)
        return;
    if (state.keys == tg_gui_keys::composer || starts_bot) {
        window.hands.done();
        tg_gui_window_send_input(window, event.has(IEQUALIFIER_SHIFT));
    } else {
        // The next click sends what stands there, however soon it comes.
        tg_gui_window_write(window);
    }
}

void tg_gui_window_drag_over_text(tg_gui_chat_window& window, const tg_gui_event& event)
{
    tg_gui_state& state = window.state;
    // A drag that began in the composer stays there, even over the messages.
    if (window.mouse.selects_typed) {
        const std::int32_t caret = tg_gui_input_click_caret(state, window.backend, event.x, event.y);
        if (caret == tg_gui_none || caret == state.composer.caret)
            return;
        tg_gui_composer_select_to(state.composer, static_cast<std::size_t>(caret));
        window.state.unpainted.all = true;
    } else if (state.press.pending) {
        select_in_message(window, event);
    }
}

void tg_gui_window_release_text(tg_gui_chat_window& window, const tg_gui_event& event)
{
    tg_gui_state& state = window.state;
    window.mouse.selects_typed = false;
    // Taken and cleared at once, so a release without a press on a message does nothing more.
    if (!std::exchange(state.press.pending, false))
        return;
    window.state.unpainted.all = true;
    if (state.selection.active) {
        // The end of a drag mustn't count as the first half of a double-click.
        window.mouse.last_click = {};
        window.say(314, "Selected - A+C copies");
    } else if (pressed_message(state) != tg_gui_none) {
        click_message(window, event);
    }
}
