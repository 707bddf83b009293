// What Telegram is told of the user while he reads and writes, and how far the others have read. The steps and
// `tg_gui_session_presence` may be called often: they only ask when there is something to tell.
#pragma once

#include "tg_open_chat.hpp"

// The open chat is read, up to its newest message that is shown.
void tg_gui_session_read_step(tg_session& session);
// How far the others have read, and how many mentions wait.
tg_outcome tg_gui_session_fetch_read_marks(tg_session& session);

// Shows the oldest message that mentions the user and that he hasn't seen. `not_there` when there is none.
tg_jump tg_gui_session_next_mention(tg_session& session);

// `answered` also when there was nothing to tell.
tg_outcome tg_gui_session_presence(tg_session& session, bool is_online);
bool tg_gui_session_presence_online(const tg_session& session);

// "is typing", for as long as the composer's text changes.
bool tg_gui_session_typing_step(tg_session& session);
