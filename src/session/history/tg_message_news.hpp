// News of messages that are there already. Each step takes its part of them, and tells the front end.
#pragma once

#include "tg_session.hpp"

// Those that were changed or deleted may have come just now. New ones in the open place are shown before them.
void tg_apply_edits(tg_session& session);
void tg_apply_deletions(tg_session& session);
// So few messages are left on the screen that older ones take their place.
bool tg_wants_older(const tg_session& session);
void tg_apply_pins(tg_session& session);
void tg_gui_session_apply_poll_updates(tg_session& session);
// Previews of links that Telegram had still to make.
void tg_apply_web_pages(tg_session& session);
// One of them, below the row that waits for it.
void tg_apply_web_page(tg_session& session, const tg_web_page& page);
// New file references for photos that couldn't be fetched any more with the old ones.
void tg_renew_photos(tg_session& session);
void tg_chat_reactions_apply(tg_session& session);
void tg_apply_read_by_others(tg_session& session);
