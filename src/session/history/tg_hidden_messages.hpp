// Messages of groups and channels that the user doesn't want to see. Only here: at Telegram they stay as they are.
#pragma once

#include "tg_session.hpp"

// In the open chat. `refused` in a private one.
[[nodiscard]] tg_outcome tg_gui_session_hide(tg_session& session, std::uint32_t message_id);

std::size_t tg_gui_session_hidden_count(tg_session& session, const tg_peer& chat);
// They are there again when the chat is read anew. Gives how many.
std::size_t tg_gui_session_show_hidden(tg_session& session, const tg_peer& chat);
