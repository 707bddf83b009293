#include "tg_chat_pins.hpp"

#include <algorithm>

#include "tg_chat_list.hpp"
#include "tg_chat_room.hpp"
#include "tg_dialog_requests.hpp"
#include "tg_dialogs.hpp"
#include "tg_log.hpp"

namespace {

constexpr std::uint32_t main_list = 0;

// Pinned chats are in the list, however long ago somebody wrote there.
void join_list(tg_session& session, tg_peer_cache& page)
{
    session.chats.archived.load();
    session.chats.hidden.load();
    tg_chat_placing placing;
    tg_peer_cache_change change(session.files.peer_cache, {session.log, "chat cache"});
    if (!change)
        return;
    tg_place_chats(session, change.cache, page, placing);
    (void)tg_mtproto_merge_peer_cache(change.cache, page);
    if (change.save())
        tg_gui_log("pins: pinned chats joined the list");
}

}  // namespace

tg_outcome tg_gui_session_fetch_pins(tg_session& session)
{
    constexpr std::size_t most_pins = 16;
    static tg_dialog_list pinned;
    static tg_peer_cache page;
    const std::uint32_t archive_told = tg_mtproto_archive_unread().serial;
    tg_mtproto_rpc_result answer;
    tg_outcome outcome =
        session.ask(answer, "messages.getPinnedDialogs", tg_mtproto_build_messages_get_pinned_dialogs, main_list);
    if (outcome == tg_outcome::answered &&
        tg_mtproto_parse_dialog_peer_list(answer, pinned) != tg_mtproto_tl_status::ok)
        outcome = tg_outcome::no_answer;
    if (outcome != tg_outcome::answered) {
        tg_gui_log("pins: fetch failed");
        return outcome;
    }
    session.chats.archive_is_listed = tg_mtproto_archive_unread().serial != archive_told;
    session.chats.pins.change([&](std::vector<tg_pinned_chat>& pins) {
        std::vector<tg_pinned_chat> fresh;
        for (const tg_dialog_row& chat : pinned.rows().first(std::min<std::size_t>(pinned.count, most_pins)))
            if (chat.peer)
                fresh.push_back({session.chat_with(chat.peer)});
        return std::exchange(pins, fresh) != pins;
    });
    if (tg_mtproto_parse_dialog_peer_cache(answer, page) == tg_mtproto_tl_status::ok)
        join_list(session, page);
    return outcome;
}

tg_outcome tg_gui_session_set_pinned(tg_session& session, const tg_peer& chat, bool is_pinned)
{
    const tg_outcome outcome = session.tell("messages.toggleDialogPin", tg_mtproto_build_messages_toggle_dialog_pin,
                                            is_pinned, tg_gui_session_peer(session, chat));
    if (outcome != tg_outcome::answered)
        return outcome;
    (void)tg_gui_session_fetch_pins(session);
    tg_gui_session_reload_chats(session);
    return outcome;
}

bool tg_gui_session_move_pin(tg_session& session, const tg_peer& chat, const tg_peer& to)
{
    const std::vector<tg_pinned_chat> before(session.chats.pins.entries().begin(), session.chats.pins.entries().end());
    bool has_moved = false;
    session.chats.pins.change([&](std::vector<tg_pinned_chat>& pins) {
        const auto from = std::ranges::find(pins, chat, &tg_pinned_chat::peer);
        const auto place = std::ranges::find(pins, to, &tg_pinned_chat::peer);
        has_moved = from != pins.end() && place != pins.end() && from != place;
        if (has_moved && from < place)
            std::rotate(from, from + 1, place + 1);
        else if (has_moved)
            std::rotate(place, from, from + 1);
        return has_moved;
    });
    if (!has_moved)
        return false;
    session.chats.pins_before_move = before;
    tg_gui_session_reload_chats(session);
    return true;
}

tg_outcome tg_gui_session_send_pins(tg_session& session)
{
    std::vector<tg_input_peer> order;
    for (const tg_pinned_chat& pin : session.chats.pins.entries())
        order.push_back(tg_gui_session_peer(session, pin.peer));
    const tg_outcome outcome = session.tell("messages.reorderPinnedDialogs",
                                            tg_mtproto_build_messages_reorder_pinned_dialogs, main_list, order);
    if (outcome == tg_outcome::answered) {
        tg_gui_log("pins: reordered");
        return outcome;
    }
    tg_gui_log("pins: reorder refused or failed");
    session.chats.pins.change(
        [&](std::vector<tg_pinned_chat>& pins) { return std::exchange(pins, session.chats.pins_before_move) != pins; });
    tg_gui_session_reload_chats(session);
    return outcome;
}
