#include "tg_known_chats.hpp"

#include <algorithm>

tg_peer_cache& tg_gui_session_load_known(tg_session& session)
{
    (void)tg_mtproto_load_peer_cache_file(session.files.peer_cache, session.known);
    return session.known;
}

tg_input_peer tg_gui_session_peer(tg_session& session, const tg_peer& chat)
{
    if (chat.kind == tg_peer_kind::self)
        return {{tg_peer_kind::self}};
    const tg_peer_cache_entry* const known = tg_gui_session_load_known(session).find(chat);
    return known != nullptr ? known->input_peer() : tg_input_peer();
}

tg_input_peer tg_gui_session_other_chat(tg_session& session, const tg_peer& chat)
{
    return chat.kind != tg_peer_kind::self ? tg_gui_session_peer(session, chat) : tg_input_peer();
}

void tg_gui_session_set_unread(tg_session& session, const tg_peer& chat, std::uint32_t unread)
{
    tg_peer_cache_change change(session.files.peer_cache, {session.log, "chat cache"});
    tg_peer_cache_entry* const known = change.cache.find(chat);
    if (known == nullptr || std::exchange(known->unread, unread) == unread)
        return;
    (void)change.save();
}

void tg_show_unread(tg_session& session, const tg_peer& chat, std::uint32_t unread)
{
    session.front.on_unread(session.chat_with(chat), std::min(unread, tg_most_unread));
    tg_gui_session_set_unread(session, chat, unread);
}

void tg_gui_session_persist_unread(tg_session& session)
{
    const tg_gui_state* const state = session.state();
    if (state == nullptr || !state->sidebar.lists_chats())
        return;
    tg_peer_cache_change change(session.files.peer_cache, {session.log, "chat cache"});
    bool has_changed = false;
    for (const tg_gui_chat_row& row : state->chats.rows()) {
        const auto unread = static_cast<std::uint32_t>(std::max<std::int32_t>(row.unread, 0));
        tg_peer_cache_entry* const known = row.kind == tg_row_kind::chat ? change.cache.find(row.peer) : nullptr;
        has_changed = (known != nullptr && std::exchange(known->unread, unread) != unread) || has_changed;
    }
    if (has_changed)
        (void)change.save();
}
