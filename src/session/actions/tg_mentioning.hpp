// People who are offered while the user types "@" in a group.
#pragma once

#include "tg_session.hpp"

// Those whose name or username begins like this, a line for each. Gives how many.
std::size_t tg_gui_session_mention_candidates(tg_session& session, std::string_view typed,
                                              std::span<tg_display_text<56>> lines);
// What stands for one of them in the text; empty where nobody was offered.
tg_display_text<56> tg_gui_session_mention_pick(tg_session& session, std::size_t place);
// The text that they were picked for is gone.
void tg_gui_session_mentions_forget(tg_session& session);

// Asks who is in the open group. Once is enough for each opening: `are_members_read`.
void tg_gui_session_ensure_members(tg_session& session);
