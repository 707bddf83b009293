// Writing messages.
#pragma once

#include "tg_session.hpp"

// A line of display text to any chat, whichever is open.
[[nodiscard]] tg_outcome tg_gui_session_send_to(tg_session& session, const tg_peer& chat, std::string_view text);
