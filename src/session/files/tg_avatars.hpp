// Pictures of people and chats, fetched into the drawer "avatars". Each is tried once.
//
// They lie at any data centre, and the first contact with one takes seconds. Nobody should wait for that who only
// opens a chat, so it is left to a moment in which the window has nothing else to do.
#pragma once

#include "tg_photo_files.hpp"
#include "tg_session.hpp"

void tg_gui_session_set_avatars(tg_session& session, bool on);

enum class tg_first_contact { never, deferred };
// True when it asked, whatever came of it.
bool tg_gui_session_fetch_avatar(tg_session& session, const tg_peer& peer, tg_first_contact first_contact);
// The next one of the chats that the sidebar lists, each call one at most. A first contact happens once for each
// data centre.
bool tg_gui_session_prefetch_list_avatar(tg_session& session, bool may_meet);

// A data centre waits for its first contact, because of the open chat's picture.
bool tg_gui_session_deferred_contact(const tg_session& session);
void tg_gui_session_run_deferred_contact(tg_session& session);
// Whether a key has to be made first.
bool tg_gui_session_needs_first_contact(std::uint32_t dc);
