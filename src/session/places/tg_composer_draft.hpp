// The open chat's draft is in the composer.
#pragma once

#include "tg_session.hpp"

// Puts it there: the user came, or went on writing on another device.
void tg_gui_draft_enter(tg_session& session);
// Keeps what the composer holds, here and at Telegram: before another place is opened, and before the session ends.
void tg_gui_draft_leave(tg_session& session);

// Reads all drafts that Telegram has.
[[nodiscard]] tg_outcome tg_gui_session_fetch_drafts(tg_session& session);
// Keeps a text that was typed in a chat without a composer: a console's.
[[nodiscard]] tg_outcome tg_gui_session_save_draft(tg_session& session, std::string_view text);
