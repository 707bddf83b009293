// A message of the open chat in the user's language.
#pragma once

#include "tg_session.hpp"

// In UTF-8.
[[nodiscard]] tg_outcome tg_gui_session_translate(tg_session& session, std::uint32_t message_id, tg_message_text& text);
