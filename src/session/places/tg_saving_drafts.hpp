// Drafts between here and Telegram, which has them for all devices of the user.
#pragma once

#include "tg_session.hpp"

// Reads all drafts that Telegram has, and those that other programs keep in the drawer.
[[nodiscard]] tg_outcome tg_gui_session_fetch_drafts(tg_session& session);

// Before a text joins what other devices have written: takes in what was pushed, and reads all only after a gap.
void tg_gui_session_catch_up_with_drafts(tg_session& session);

// Gives Telegram what it doesn't have yet, as far as the link carries it, but nothing that may have become a message.
// The open place's goes when it is left, or emptied.
void tg_gui_session_save_drafts(tg_session& session);
// The same from time to time, and less and less often for what Telegram refuses.
void tg_gui_session_drafts_tick(tg_session& session);
// With the open place's, and without a rest after a refusal: the user goes. When the account leaves the drawer, nothing
// else keeps them, and all are given.
void tg_gui_session_save_all_drafts(tg_session& session, bool leaves_drawer = false);
