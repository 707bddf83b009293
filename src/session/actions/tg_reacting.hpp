// Reactions to messages of the open chat.
#pragma once

#include "tg_reactions.hpp"
#include "tg_session.hpp"

// One that the user has chosen already is taken back, as is any with 0. The window's status line says how it ended.
[[nodiscard]] tg_outcome tg_gui_session_react(tg_session& session, std::uint32_t message_id, char32_t reaction);
// What the user is told of the last one that failed; display text.
const char* tg_mtproto_reaction_failure_text(const tg_session& session);

// What the open chat allows. All, as long as it isn't known.
[[nodiscard]] tg_outcome tg_gui_session_allowed_reactions(tg_session& session, tg_allowed_reactions& allowed);

// Asks how messages on the screen stand. What changed is noted.
[[nodiscard]] tg_outcome tg_gui_session_poll_reactions(tg_session& session, std::span<const std::uint32_t> message_ids);
