/*
 * Removes a chat from the user's list, or leaves a group and deletes the conversation with a
 * person. Both entry points test may_leave first, then ask the user and go on after a yes. They
 * note the chat's row in an open_row before the session call, because its place can't be looked up
 * once the chat is gone. After a success open_next uses that note to show a neighbouring chat if
 * the removed one was open; after a failure the open chat stays.
 */
#include "tg_gui_leaving_actions.hpp"

#include <algorithm>
#include <ranges>

#include "tg_chat_leaving.hpp"
#include "tg_gui_requesters.hpp"
#include "tg_known_chats.hpp"
#include "tg_log.hpp"
#include "tg_open_chat.hpp"

namespace {

// The place of a chat that is about to leave the list, where the user is looking at it.
class open_row {
public:
    open_row(tg_gui_chat_window& window, const tg_gui_chat_row& chat)
        : window_(window),
          is_open_(chat.peer == tg_gui_open_chat_peer(window.state)),
          place_(window.state.chats.place_of(chat))
    {
    }

    // He goes on with the chat that is there now, or with the last one.
    void open_next() const
    {
        if (!is_open_)
            return;
        const std::span<const tg_gui_chat_row> rows = window_.state.chats.rows();
        // The removed chat is gone from the rows by now, so its old place holds the chat that
        // followed it. With place 2 the search runs over rows 2, 1 and 0; if the last of five rows
        // was removed, four are left and it starts at row 3. Rows without a peer are skipped, and
        // if no chat is found the session leaves the open place.
        const auto count = std::min(rows.size(), static_cast<std::size_t>(place_) + 1);
        const auto upwards = std::views::reverse(rows.first(count));
        const auto next = std::ranges::find_if(upwards, [](const tg_gui_chat_row& row) { return bool{row.peer}; });
        if (next != upwards.end())
            tg_gui_window_open_chat(window_, tg_peer(next->peer));
        else
            tg_gui_session_leave_place(window_.session);
    }

private:
    tg_gui_chat_window& window_;
    bool is_open_;
    std::int32_t place_;
};

bool may_leave(const tg_gui_chat_window& window)
{
    return window.shows_chats() && window.session.is_open && window.state.sidebar.lists_chats();
}

// For whom its messages are deleted; nobody when the user thinks better of it. Groups keep theirs.
tg_gui_sides ask(tg_gui_chat_window& window, const tg_gui_chat_row& chat)
{
    if (chat.peer.kind == tg_peer_kind::user)
        return tg_gui_amiga_confirm_delete(window.window, chat.title);
    const tg_gui_leaving what =
        chat.peer.kind == tg_peer_kind::chat ? tg_gui_leaving::basic_group : tg_gui_leaving::group_or_channel;
    return tg_gui_amiga_confirm_leave(window.window, chat.title, what) ? tg_gui_sides::mine : tg_gui_sides::cancelled;
}

struct leaving_texts {
    tg_wording progress;
    tg_wording done;
    tg_wording done_for_both;
    tg_wording failed;
};
constexpr leaving_texts person_texts{.progress = {156, "Deleting the chat..."},
                                     .done = {161, "Chat deleted, for you only"},
                                     .done_for_both = {160, "Chat deleted for both"},
                                     .failed = {158, "Could not delete it (network?)"}};
// The text for both sides stays empty, since ask gives nothing but mine or cancelled for a group.
constexpr leaving_texts group_texts{.progress = {157, "Leaving..."},
                                    .done = {162, "Left"},
                                    .done_for_both = {},
                                    .failed = {159, "Could not leave (network?)"}};

}  // namespace

void tg_gui_window_remove_chat(tg_gui_chat_window& window, const tg_gui_chat_row& chat)
{
    if (!may_leave(window))
        return;
    window.state.unpainted.all = true;
    if (chat.kind == tg_row_kind::saved_messages) {
        window.say(145, "Saved Messages is always available");
        return;
    }
    if (chat.kind != tg_row_kind::chat)
        return;
    tg_gui_log("remove: begin (showing confirm)");
    window.paint();
    if (!tg_gui_amiga_confirm_remove(window.window, chat.title))
        return;
    const open_row place(window, chat);
    if (tg_gui_session_remove_chat(window.session, chat.peer))
        place.open_next();
    else
        window.say(146, "Could not remove this chat");
}

void tg_gui_window_leave_chat(tg_gui_chat_window& window, const tg_gui_chat_row& chat)
{
    if (!may_leave(window) || chat.kind != tg_row_kind::chat)
        return;
    // Tested before the requester opens, so that the user isn't asked to confirm something that
    // can't be done.
    if (!tg_gui_session_other_chat(window.session, chat.peer)) {
        window.say(155, "Could not read this chat");
        return;
    }
    window.paint();
    const tg_gui_sides sides = ask(window, chat);
    if (sides == tg_gui_sides::cancelled)
        return;
    const leaving_texts& texts = chat.peer.kind == tg_peer_kind::user ? person_texts : group_texts;
    const bool for_both = sides == tg_gui_sides::both;
    const open_row place(window, chat);
    window.announce(texts.progress);
    const tg_outcome outcome = tg_gui_session_leave_chat(window.session, chat.peer, for_both);
    // Without an answer it is open whether Telegram has done it, so that case gets a text of its
    // own and not the one for a failure.
    if (outcome != tg_outcome::answered) {
        window.say(outcome == tg_outcome::no_answer ? tg_not_confirmed : texts.failed);
        return;
    }
    window.say(for_both ? texts.done_for_both : texts.done);
    place.open_next();
}
