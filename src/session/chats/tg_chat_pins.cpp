/*
 * Keeps the list of pinned chats the same here and at Telegram. A fetch asks for the pinned
 * dialogs, replaces the kept list and takes the chats into the file of known chats. Pinning a
 * single chat goes to Telegram first and is followed by such a fetch. A drag works the other way
 * round: the move changes the kept list at once and notes the earlier order, and sending it either
 * confirms the new order or brings the earlier one back.
 */
#include "tg_chat_pins.hpp"

#include <algorithm>

#include "tg_chat_list.hpp"
#include "tg_chat_reader.hpp"
#include "tg_chat_room.hpp"
#include "tg_chat_rows.hpp"
#include "tg_log.hpp"

namespace {

void take_pins(tg_session& session, const tg_peer_cache& page)
{
    constexpr std::size_t most_pins = 16;
    std::vector<tg_pinned_chat> fresh;
    for (const tg_peer_cache_entry& chat : page.entries())
        if (chat.listed && fresh.size() < most_pins)
            fresh.push_back({chat.self ? tg_peer{tg_peer_kind::self} : chat.peer});
    // std::exchange returns the old list while pins already holds the new one, so the callback
    // tells whether anything differs, the order included.
    session.chats.pins.change(
        [fresh](std::vector<tg_pinned_chat>& pins) { return std::exchange(pins, fresh) != pins; });
}

// Those that aren't known here can't be named. At Telegram they stay pinned, behind the others.
std::vector<tg_input_peer> pins_for_request(tg_session& session)
{
    const tg_peer_cache& known = tg_gui_session_load_known(session);
    std::vector<tg_input_peer> order;
    for (const tg_pinned_chat& pin : session.chats.pins.entries()) {
        const tg_peer_cache_entry* const chat = known.find(pin.peer);
        const tg_input_peer peer = chat != nullptr ? chat->input_peer() : tg_input_peer{pin.peer};
        if (peer.is_reachable())
            order.push_back(peer);
    }
    return order;
}

}  // namespace

tg_outcome tg_gui_session_fetch_pins(tg_session& session)
{
    // This page is shared with the other readers of chat lists, so what is in it lasts until the
    // next of them fills it.
    tg_peer_cache& page = tg_chat_cursor::page;
    tg_mtproto_rpc_result answer;
    tg_outcome outcome =
        session.ask(answer, "messages.getPinnedDialogs", tg_mtproto_build_messages_get_pinned_dialogs, tg_main_list);
    if (outcome == tg_outcome::answered && !tg_take_dialogs(session, answer, page))
        outcome = tg_outcome::no_answer;
    if (outcome != tg_outcome::answered) {
        tg_gui_log("pins: fetch failed");
        return outcome;
    }
    session.chats.archive_is_pinned = tg_mtproto_archive_unread(answer).has_value();
    // An incomplete answer may lack chats, and taking it would drop their pins. This has to come
    // before tg_store_chats, which asks the pins who must not give way and removes chats without a
    // place from the page.
    if (tg_is_whole(answer))
        take_pins(session, page);
    // Pinned chats are in the list, however long ago somebody wrote there.
    tg_chat_placing placing;
    if (page.count > 0 && tg_store_chats(session, page, placing) && placing.joined > 0)
        tg_gui_log("pins: pinned chats joined the list");
    return outcome;
}

tg_outcome tg_gui_session_set_pinned(tg_session& session, const tg_peer& chat, bool is_pinned)
{
    const tg_outcome outcome = session.set("messages.toggleDialogPin", tg_mtproto_build_messages_toggle_dialog_pin,
                                           is_pinned, tg_gui_session_peer(session, chat));
    if (outcome != tg_outcome::answered)
        return outcome;
    // The new order comes from Telegram. The caller still gets the outcome of the toggle, even
    // when this fetch fails.
    session.read_now(tg_reading::pins, tg_gui_session_fetch_pins);
    tg_gui_session_reload_chats(session);
    return outcome;
}

bool tg_gui_session_move_pin(tg_session& session, const tg_peer& chat, const tg_peer& to)
{
    tg_kept_list<tg_pinned_chat>& pins = session.chats.pins;
    pins.load();
    // A copy, because change works on the list itself and the two are compared afterwards.
    const std::vector<tg_pinned_chat> before(pins.entries().begin(), pins.entries().end());
    pins.change(
        [chat, to](std::vector<tg_pinned_chat>& all) { return tg_take_place(all, chat, to, &tg_pinned_chat::peer); });
    if (std::ranges::equal(before, pins.entries()))
        return false;
    session.chats.pins_before_move = before;
    tg_gui_session_reload_chats(session);
    return true;
}

tg_outcome tg_gui_session_send_pins(tg_session& session)
{
    const tg_outcome outcome =
        session.set("messages.reorderPinnedDialogs", tg_mtproto_build_messages_reorder_pinned_dialogs, tg_main_list,
                    pins_for_request(session));
    if (outcome == tg_outcome::answered) {
        tg_gui_log("pins: reordered");
        return outcome;
    }
    tg_gui_log("pins: reorder refused or failed");
    session.chats.pins.change([before = session.chats.pins_before_move](std::vector<tg_pinned_chat>& pins) {
        return std::exchange(pins, before) != pins;
    });
    tg_gui_session_reload_chats(session);
    return outcome;
}
