// Pinned messages of the open chat.
#pragma once

#include "tg_session.hpp"

// Reads them where something changed, or the chat was just opened.
void tg_gui_session_pinned_step(tg_session& session);
// The bar follows the list.
void tg_show_pinned(tg_session& session);
// Shows the next one.
void tg_gui_session_pinned_next(tg_session& session);

bool tg_gui_session_message_pinned(const tg_session& session, std::uint32_t message_id);

// In a private chat for the user or for both; in a group silently, or with a notice to its members.
enum class tg_pin_reach { quiet, all };
[[nodiscard]] tg_outcome tg_gui_session_pin_message_as(tg_session& session, std::uint32_t message_id, bool is_pinned,
                                                       tg_pin_reach reach);
