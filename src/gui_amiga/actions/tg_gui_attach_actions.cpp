/*
 * Opens the composer's attach menu and runs what is picked in it: stickers, GIFs, a location, a
 * poll, files, or a message that goes later. A pick is looked up in a table of functions, some of
 * which fill menu.list and open a second menu in place of the first. A pick from that second menu
 * comes through the same entry as list_item, and the kind of the menu tells which list it belongs
 * to. Such a pick is just a place, so menu.list and the session's list must keep the same order.
 */
#include "tg_gui_attach_actions.hpp"

#include <algorithm>

#include "tg_ask.hpp"
#include "tg_gui_box_dialog.hpp"
#include "tg_gui_composer_actions.hpp"
#include "tg_gui_new_poll.hpp"
#include "tg_gui_requesters.hpp"
#include "tg_gui_sending_files.hpp"
#include "tg_gui_text.hpp"
#include "tg_gui_typing.hpp"
#include "tg_scheduled.hpp"
#include "tg_sticker_list.hpp"

namespace {

// --- stickers and GIFs ---

void offer_media(tg_gui_chat_window& window, tg_media_kind kind)
{
    tg_gui_menu& menu = window.state.menu;
    const bool is_stickers = kind == tg_media_kind::stickers;
    if (!window.session.open.chat) {
        window.say(141, "Open a chat first");
        return;
    }
    window.announce(is_stickers ? tg_wording{567, "Reading your stickers..."}
                                : tg_wording{568, "Reading your GIFs..."});
    const tg_outcome outcome = tg_gui_session_media_list(window.session, kind);
    // GIFs give up one of the twelve lines for the file item: 12 stickers at most, or 11 GIFs and
    // the file.
    constexpr std::size_t most_items = 12;
    // The last item of the GIFs is a file.
    const std::size_t room = is_stickers ? most_items : most_items - 1;
    // After a failed request the count is 0, whatever lists.media holds.
    const std::size_t count =
        outcome == tg_outcome::answered ? std::min<std::size_t>(window.session.lists.media.count, room) : 0;
    for (std::size_t i = 0; i < count; ++i) {
        tg_display_text<112> label;
        // The label takes two steps, from UTF-8 to display text and then to plain text with its
        // emoji pairs expanded. Item i of the menu stays item i of the media list, which
        // send_media needs.
        tg_gui_driver_text_from_utf8(label, tg_gui_session_media_label(window.session, i, kind));
        tg_plain_text<112> plain;
        tg_gui_emoji_expand_pairs(plain, label);
        menu.list[i] = plain.view();
    }
    menu.list_count = static_cast<std::int32_t>(count);
    // This is added after a failed request too. The count is then 0, the file item gets place 0,
    // and the GIF menu still opens with this one line.
    if (!is_stickers)
        menu.list[static_cast<std::size_t>(menu.list_count++)] = tg_str(1480, "From a file...");
    if (tg_is_answer_too_large(outcome))
        window.say(2442, "The list is too big for this machine");
    else if (outcome != tg_outcome::answered)
        window.say(tg_gui_no_link);
    else if (is_stickers && count == 0)
        window.say(569, "This account has no recent stickers");
    else
        window.end_announcement();
    // Only stickers can end here, since the GIF list has at least its file item.
    if (menu.list_count == 0)
        return;
    tg_gui_media_menu_open(window.state, window.backend,
                           is_stickers ? tg_gui_menu_kind::stickers : tg_gui_menu_kind::gifs);
    window.state.unpainted.all = true;
}

// The table of actions takes functions of the window alone, so this one and offer_gifs each fix
// the kind of media.
void offer_stickers(tg_gui_chat_window& window)
{
    offer_media(window, tg_media_kind::stickers);
}

void offer_gifs(tg_gui_chat_window& window)
{
    offer_media(window, tg_media_kind::gifs);
}

// The place counts in the session's media list, which offer_media has shown from its start and
// without gaps.
void send_media(tg_gui_chat_window& window, std::size_t place, bool is_sticker)
{
    tg_gui_window_end_sending(window, tg_gui_session_media_send(window.session, place),
                              is_sticker ? tg_wording{570, "Sticker sent"} : tg_wording{571, "GIF sent"});
}

// --- messages that go later ---

void offer_scheduled(tg_gui_chat_window& window)
{
    tg_gui_menu& menu = window.state.menu;
    window.announce({542, "Reading the scheduled messages..."});
    // The stickers and GIFs use the same list, and the loop below appends to it, so it has to
    // start empty.
    menu.list_count = 0;
    if (tg_gui_session_later_list(window.session) != tg_outcome::answered) {
        window.say(tg_gui_no_link);
        return;
    }
    // Messages that find no room in the menu are left out. The others keep their place in
    // lists.scheduled, by which act_on_scheduled finds them again.
    for (const tg_scheduled_message& message : window.session.lists.scheduled)
        if (static_cast<std::size_t>(menu.list_count) < menu.list.size())
            tg_gui_driver_line_from_utf8(menu.list[static_cast<std::size_t>(menu.list_count++)],
                                         tg_gui_session_later_line(window.session, message));
    if (menu.list_count == 0) {
        window.say(543, "No scheduled messages in this chat");
        return;
    }
    window.end_announcement();
    tg_gui_scheduled_menu_open(window.state, window.backend);
    window.state.unpainted.all = true;
}

void act_on_scheduled(tg_gui_chat_window& window, std::size_t place)
{
    constexpr std::int32_t most_lines = 4;
    if (place >= window.session.lists.scheduled.size())
        return;
    // From here on the message goes by its id, so the request doesn't depend on its place in a
    // list.
    const std::uint32_t id = window.session.lists.scheduled[place].id;
    // The menu was closed just before. Painting takes it off the window before the requester waits
    // for an answer.
    window.paint();
    // Closing the menu leaves its lines in menu.list, and this reads the picked one from there.
    const auto text = tg_gui_requester_text(window.state.menu.list[place], most_lines);
    const std::int32_t button = tg_gui_amiga_easyreq_args(
        window.window, {tg_str(662, "Scheduled message"), text.c_str(), tg_str(663, "Send now|Delete|Cancel")});
    // The rightmost button, Cancel, gives 0; Send now gives 1 and Delete 2.
    if (button == 0)
        return;
    const bool is_sent = button == 1;
    const tg_outcome outcome =
        tg_gui_session_later_act(window.session, id, is_sent ? tg_later_act::send_now : tg_later_act::discard);
    // Asked before the outcome is looked at. A message can go while the requester is open, for
    // instance because its time has come, and then the same text fits both buttons.
    if (tg_gui_session_later_had_gone(window.session))
        window.say(212, "That message is no longer there");
    else if (is_sent)
        tg_gui_window_end_sending(window, outcome, {544, "Sent now"});
    else
        window.say(outcome == tg_outcome::answered ? tg_wording{545, "Scheduled message deleted"} : tg_gui_no_link);
}

void send_later(tg_gui_chat_window& window)
{
    tg_gui_state& state = window.state;
    window.paint();
    if (state.composer.text.empty()) {
        window.say(538, "Write the message, then Send later...");
        return;
    }
    // The dialog opens with a suggested time and leaves the user's own in the same text.
    tg_display_text<32> typed(tg_gui_session_later_suggest(window.session).view());
    if (!tg_gui_window_text_dialog(window, {961, "Send later"},
                                   {962, "When it goes: 21:30, 28/11 21:30 or 28/11/2026 21:30"}, {963, "Time"},
                                   {1416, "Send"}, typed))
        return;
    tg_later_moment moment;
    // Fills moment with the date to send by and with the text that names it. Both are used only
    // after the two failing checks: a text that can't be read as a time, and a time outside the
    // allowed range.
    const tg_later_check check = tg_gui_session_later_when(window.session, typed, moment);
    if (check == tg_later_check::no_time) {
        window.say(539, "Write the time as 21:30 or 28/11 21:30");
    } else if (check == tg_later_check::out_of_range) {
        window.say(540, "That time has passed, or is a year away");
    } else if (tg_gui_window_send_parts(window, {.schedule_date = moment.date}) != tg_gui_send_result::failed) {
        // Said after any result but failed, with the time as it was understood rather than as it
        // was typed.
        window.say_with({541, "Scheduled for %s"}, moment.shown);
    }
}

// --- places ---

void send_location(tg_gui_chat_window& window)
{
    window.paint();
    if (!window.session.open.chat) {
        window.say(141, "Open a chat first");
        return;
    }
    tg_display_text<48> typed;
    if (!tg_gui_window_text_dialog(window, {978, "Send a location"},
                                   {979, "Latitude, longitude in degrees (south and west below zero):"}, {980, "Place"},
                                   {1416, "Send"}, typed))
        return;
    // Gives no value when the text can't be read as two coordinates. "45.46, 9.19" is 45.46
    // degrees north and 9.19 east; south and west are negative.
    const std::optional<tg_location> location = tg_mtproto_parse_coordinates(typed);
    if (!location) {
        window.say(574, "Write it as latitude, longitude: 45.46, 9.19");
        return;
    }
    tg_gui_window_end_sending(window, tg_gui_session_send_location(window.session, *location), {572, "Location sent"});
}

// --- the menu itself ---

struct attach_action {
    tg_gui_action item;
    void (*run)(tg_gui_chat_window& window);
};
// For actions that need nothing but the window. A list_item also needs its place and is handled
// apart. A menu item without an entry here only closes the menu.
constexpr std::array actions{
    attach_action{tg_gui_action::sticker, offer_stickers},
    attach_action{tg_gui_action::gif, offer_gifs},
    attach_action{tg_gui_action::location, send_location},
    attach_action{tg_gui_action::send_later, send_later},
    attach_action{tg_gui_action::scheduled, offer_scheduled},
    attach_action{tg_gui_action::poll, tg_gui_window_create_poll},
    attach_action{tg_gui_action::attach_photo, tg_gui_window_send_photos},
    attach_action{tg_gui_action::attach_file, tg_gui_window_send_files},
};

void pick_listed(tg_gui_chat_window& window, tg_gui_menu_kind list, std::int32_t place)
{
    // The last line of the GIF menu is the file item that offer_media added. With 5 GIFs
    // list_count is 6, so places 0 to 4 are GIFs and place 5 is the file.
    const bool is_file = list == tg_gui_menu_kind::gifs && place + 1 == window.state.menu.list_count;
    if (is_file)
        tg_gui_window_send_files(window);
    else if (list == tg_gui_menu_kind::scheduled)
        act_on_scheduled(window, static_cast<std::size_t>(place));
    else
        send_media(window, static_cast<std::size_t>(place), list == tg_gui_menu_kind::stickers);
}

}  // namespace

void tg_gui_window_open_attach_menu(tg_gui_chat_window& window, const tg_gui_event& event)
{
    tg_gui_state& state = window.state;
    // The emoji and the mentions close, and the window is painted, even when the test below keeps
    // the menu from opening.
    tg_gui_emoji_close(state);
    state.mentions.open = false;
    window.state.unpainted.all = true;
    if (!window.session.is_open || state.chats.count == 0 || tg_gui_window_cannot_write(window))
        return;
    tg_gui_attach_menu_open(state, window.backend, event.x, event.y);
}

void tg_gui_window_run_attach_action(tg_gui_chat_window& window, const tg_gui_context_item& item)
{
    // Saved before the menu closes: the place alone can't tell a sticker from a GIF or a scheduled
    // message.
    const tg_gui_menu_kind list = window.state.menu.kind;
    // An action may open another menu in place of this one. Closing after the action would take
    // that one away again.
    tg_gui_close_menu(window.state);
    const auto* const action = std::ranges::find(actions, item.action, &attach_action::item);
    if (item.action == tg_gui_action::list_item)
        pick_listed(window, list, item.place);
    else if (action != actions.end())
        action->run(window);
}
