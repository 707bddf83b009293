// News that change the chat list: what other devices did with its chats, and what has to be read again. Each step takes
// its part of them.
#pragma once

#include "tg_session.hpp"

// Pins, marks, drafts and folders, read again where they changed.
void tg_apply_lists(tg_session& session);
void tg_apply_archive_moves(tg_session& session);
// The archive as it is, after the start and on each new connection.
void tg_reread_archive(tg_session& session);
void tg_apply_read_elsewhere(tg_session& session);
void tg_apply_channels(tg_session& session);
void tg_apply_previews(tg_session& session);
// Those that something has made old, as soon as they may move.
void tg_renew_rows(tg_session& session);
// The user's choice. Without them none is kept on the disk.
void tg_gui_session_set_previews(tg_session& session, bool on);

// --- what a session begins with ---

// Saved Messages are known by it among the chats. Nothing is asked where it is known.
void tg_learn_own_id(tg_session& session);
// All that Telegram keeps, since other devices may have changed it. After the first request without an answer the rest
// waits for the polls.
void tg_read_all_lists(tg_session& session);

// --- whether the list may change, or waits for the user: a console shows it only when he asks for it ---

// The rows stay under the pointer until the user has picked something in the menu of one, or dropped it.
bool tg_is_list_held(const tg_session& session);
// It shows chats or topics, and not something that was looked for.
bool tg_is_list_free(const tg_session& session);
// And isn't held.
bool tg_is_list_idle(const tg_session& session);
