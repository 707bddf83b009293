// Going to a chat, and about in its history.
#pragma once

#include "tg_session.hpp"

// Shows the chat's newest messages. They may be none; what is open is the chat all the same.
void tg_gui_session_open_chat(tg_session& session, const tg_peer& chat);
