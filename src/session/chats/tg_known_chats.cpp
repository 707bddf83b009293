#include "tg_known_chats.hpp"

#include <algorithm>

#include "tg_mtproto_saved_query.hpp"

tg_peer_cache& tg_gui_session_load_known(tg_session& session)
{
    // Nobody sees the chats of whoever has logged in since.
    if (tg_mtproto_keeps_login())
        (void)tg_mtproto_load_peer_cache_file(session.files.peer_cache, session.known);
    session.chats.unsaved_unread.lay_over(session.known);
    return session.known;
}

tg_known_chats_change::tg_known_chats_change(tg_session& session)
    : tg_peer_cache_change(session.files.peer_cache, {session.log, "chat cache"}),
      numbers_(session.chats.unsaved_unread)
{
    numbers_.lay_over(cache);
}

bool tg_known_chats_change::save()
{
    if (!tg_peer_cache_change::save())
        return false;
    numbers_.clear();
    return true;
}

tg_input_peer tg_gui_session_peer(tg_session& session, const tg_peer& chat)
{
    if (chat.kind == tg_peer_kind::self)
        return {{tg_peer_kind::self}};
    if (const tg_peer_cache_entry* const known = tg_gui_session_load_known(session).find(chat))
        return known->input_peer();
    // Another program may have taken the open chat off the list.
    return session.is_open_chat(chat) ? session.open.chat : tg_input_peer();
}

tg_input_peer tg_gui_session_other_chat(tg_session& session, const tg_peer& chat)
{
    return chat.kind != tg_peer_kind::self ? tg_gui_session_peer(session, chat) : tg_input_peer();
}

void tg_gui_session_set_unread(tg_session& session, const tg_peer& chat, std::uint32_t unread)
{
    tg_peer_cache_entry* const known = session.known.find(chat);
    if (known != nullptr && std::exchange(known->unread, unread) != unread)
        session.chats.unsaved_unread.note(chat, unread);
}

void tg_show_unread(tg_session& session, const tg_peer& chat, std::uint32_t unread)
{
    session.front.on_unread(session.chat_with(chat), std::min(unread, tg_most_unread));
    tg_gui_session_set_unread(session, chat, unread);
}

void tg_show_unread(tg_session& session, const tg_dialog_row& told)
{
    session.news.heed_numbers(told.peer, told.top_message, told.unread);
    tg_show_unread(session, session.chat_with(told.peer), told.unread);
}

void tg_gui_session_persist_unread(tg_session& session)
{
    const tg_gui_state* const state = session.state();
    if (state == nullptr || !state->sidebar.lists_chats())
        return;
    for (const tg_gui_chat_row& row : state->chats.rows())
        if (row.kind == tg_row_kind::chat)
            tg_gui_session_set_unread(session, row.peer, static_cast<std::uint32_t>(std::max(row.unread, 0)));
}

void tg_save_unread(tg_session& session)
{
    if (!session.chats.unsaved_unread.is_empty())
        (void)tg_known_chats_change(session).save();
}
