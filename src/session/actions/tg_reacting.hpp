// Reactions to messages of the open chat.
#pragma once

#include "tg_locale.hpp"
#include "tg_reactions.hpp"
#include "tg_session.hpp"

// One that the user has chosen already is taken back, as is any with 0. The window's status line says how it ended.
[[nodiscard]] tg_outcome tg_gui_session_react(tg_session& session, std::uint32_t message_id, char32_t reaction);
// Why it wasn't changed, for the user.
tg_wording tg_mtproto_reaction_failure_text(std::string_view refusal);

// What the open chat allows. All, as long as it isn't known.
[[nodiscard]] tg_outcome tg_gui_session_allowed_reactions(tg_session& session, tg_allowed_reactions& allowed);

// Asks now and then how the messages on the screen stand.
void tg_gui_session_refresh_reactions(tg_session& session);
