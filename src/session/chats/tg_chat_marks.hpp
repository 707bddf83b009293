// What the user does with a chat as a whole, and which ones Telegram knows as marked.
#pragma once

#include "tg_session.hpp"

[[nodiscard]] tg_outcome tg_gui_session_fetch_marks(tg_session& session);
void tg_gui_mark_set(tg_session& session, const tg_peer& chat, bool is_unread);

// Marks a chat as unread; or as read, with all that is in it.
[[nodiscard]] tg_outcome tg_gui_session_mark_unread(tg_session& session, const tg_peer& chat, bool is_unread);
