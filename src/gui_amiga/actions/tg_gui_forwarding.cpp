/*
 * Forwards messages to a chat that the user picks from the sidebar's list. Starting a pick stores
 * the message ids in window.forwarded and turns the list into one of targets;
 * tg_gui_window_forward_to takes them out again, puts the usual list back and sends the request.
 */
#include "tg_gui_forwarding.hpp"

#include "tg_gui_chat_search.hpp"
#include "tg_gui_selection.hpp"
#include "tg_known_chats.hpp"
#include "tg_message_changes.hpp"
#include "tg_search.hpp"

void tg_gui_window_begin_forward_pick(tg_gui_chat_window& window, std::vector<std::uint32_t> message_ids)
{
    if (!window.session.open.chat || message_ids.empty()) {
        window.say(186, "Could not start forwarding");
        return;
    }
    window.forwarded = std::move(message_ids);
    tg_gui_give_keys(window.state, tg_gui_keys::search_box);
    // The old search text has to go before the filter runs, or the targets would be narrowed by
    // it.
    window.state.search = {};
    tg_gui_show_list(window.state, tg_gui_list::forward_targets);
    tg_gui_window_filter_chats(window);
}

void tg_gui_window_forward_picked(tg_gui_chat_window& window)
{
    if (const std::vector ids = tg_gui_pick_ids(window.state, tg_gui_pick_filter::all); !ids.empty())
        tg_gui_window_begin_forward_pick(window, ids);
}

void tg_gui_window_forward_to(tg_gui_chat_window& window, std::int32_t row)
{
    tg_gui_state& state = window.state;
    const tg_gui_chat_row& chat = *state.chats.at(row);
    // Other rows are no destination; the click is ignored and the pick goes on.
    if (chat.kind != tg_row_kind::chat && chat.kind != tg_row_kind::saved_messages)
        return;
    // Peer and title are copied, since the row is part of the list that is replaced before the
    // request.
    const tg_peer peer = chat.peer;
    const tg_display_text<48> name = chat.title;
    // Telegram may have found somebody whom the user never wrote to.
    if (!tg_gui_session_peer(window.session, peer) && !tg_gui_session_search_keep_result(window.session, peer)) {
        window.say(185, "Could not use that destination");
        return;
    }
    // Taken out once the destination is known to be usable. Until then the ids stay, so another
    // row can be chosen.
    const std::vector<std::uint32_t> ids = std::exchange(window.forwarded, {});
    tg_gui_give_keys(state, tg_gui_keys::nobody);
    // Before the request: his next click is for one of them.
    tg_gui_window_put_back_chats(window);
    window.announce({2874, "Forwarding..."});
    const tg_outcome outcome = tg_gui_session_forward_list(window.session, ids, peer);
    // After a failure the picked messages stay picked, and can be forwarded again.
    if (outcome != tg_outcome::answered) {
        tg_gui_window_say_not_forwarded(window, outcome);
    } else if (state.picking.active) {
        tg_gui_pick_end(state);
        window.say_with({400, "Forwarded %d to %.32s"}, ids.size(), name);
    } else {
        window.say_with({401, "Forwarded to %.32s"}, name);
    }
}

void tg_gui_window_say_not_forwarded(tg_gui_chat_window& window, tg_outcome outcome)
{
    // A refusal is dealt with here, so the other call needs just the wording for what couldn't be
    // sent.
    if (outcome == tg_outcome::refused)
        window.say_refusal({402, "Forward failed: %.48s"}, tg_refusal_reason(window.session.refusal()));
    else
        window.say_sending_end(outcome, {{}, {184, "Could not forward message"}, {}});
    window.say_again_behind_next();
}
