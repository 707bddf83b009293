/*
 * Reads the file of known chats into the session, turns chats into the peers that requests need,
 * and carries unread numbers to the screen and the file. The session's unread table keeps two
 * separate sets of chats: tg_show_unread empties the one for the screen, and tg_save_unread the
 * one for the file, so neither waits for the other.
 */
#include "tg_known_chats.hpp"

#include "tg_chat_folders.hpp"
#include "tg_file.hpp"
#include "tg_mtproto_saved_query.hpp"

// Each call may read the file again into the same object, so pointers to its entries shouldn't be
// kept across calls.
tg_peer_cache& tg_gui_session_load_known(tg_session& session)
{
    // Nobody sees the chats of whoever has logged in since.
    if (tg_mtproto_keeps_login()) {
        (void)tg_mtproto_load_peer_cache_file(session.files.peer_cache, session.known);
        session.chats.unread.learn(session.known);
        // Who has a place may lose it, and is new then.
        std::erase_if(session.schedule.new_chats.asked,
                      [&session](const tg_peer& chat) { return session.known.find(chat) != nullptr; });
    }
    return session.known;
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

void tg_show_unread(tg_session& session)
{
    tg_unread_chats& unread = session.chats.unread;
    const tg_gui_state* const state = session.state();
    for (const tg_peer& chat : unread.changed.take()) {
        const tg_row_id row = tg_row_of_chat(session.chat_with(chat));
        session.front.on_unread(row, unread.in(chat));
        const bool is_listed = state != nullptr && state->chats.place_of(row) != tg_gui_none;
        // In a folder of unread chats, a row that is listed with 0 unread has to go, and one that
        // isn't listed but has 3 has to come. In both cases the two sides are equal. The open chat
        // is left where it is.
        if (tg_gui_folder_shows_unread(session) && !session.is_open_chat(chat) &&
            is_listed == (unread.in(chat) == 0))
            session.chats.rows_are_old = true;
        if (session.chats.archived.contains(tg_archived_chat(chat)))
            session.read_again(tg_reading::archive_numbers);
        if (session.open.is_forum && session.is_open_chat(chat))
            for (const tg_forum_topic& topic : session.topics.list.topics())
                session.front.on_unread({tg_row_kind::topic, chat, topic.id}, topic.unread);
    }
}

void tg_save_unread(tg_session& session)
{
    tg_unread_chats& unread = session.chats.unread;
    if (unread.unsaved.items().empty())
        return;
    // It's tried again by itself, and the system would ask the user each time.
    const tg_quiet_disks quiet;
    tg_known_chats_change change(session);
    // The change works on the file's own entries and sets nothing but the number, so what other
    // programs wrote there stays.
    for (const tg_peer& chat : unread.unsaved.items())
        if (tg_peer_cache_entry* const known = change.cache.find(chat))
            known->unread = unread.in(chat);
    // After a failed save the chats stay noted for the next attempt.
    if (change.save())
        unread.unsaved.clear();
}
