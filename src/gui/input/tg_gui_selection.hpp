// Marking things in the transcript: a part of a message's text, to copy or to quote it; and whole
// messages, to forward or delete them together.
#pragma once

#include "tg_gui_primitives.hpp"

// --- a part of a text ---

// The character of a row's text under a point, as its first byte; `tg_gui_none` where there is none.
std::int32_t tg_gui_transcript_char_at(const tg_gui_state& state, tg_gui_draw_ops& ops, std::int32_t row,
                                       std::int32_t x, std::int32_t y);
// What is selected, with its markers.
std::string_view tg_gui_selection_get(const tg_gui_state& state);
// What copying takes of a message: its selected part, or all of it. No address in there leads to somebody else.
std::string tg_gui_copied_text(const tg_gui_state& state, const tg_gui_message_row& message);
// Keeps the selection for the reply to this row. False when there is none.
bool tg_gui_reply_quote_take(tg_gui_state& state, std::int32_t row);
// The quote for the message that is answered now; empty without one.
std::string_view tg_gui_reply_quote_for_send(const tg_gui_state& state);
bool tg_gui_message_reveal_spoiler(tg_gui_message_row& row);

// --- several messages ---

void tg_gui_pick_begin(tg_gui_state& state, std::int32_t row);
// Up to this row from the one that was picked last, or this one alone. Gives how many are picked; the last
// one to go ends it all.
std::int32_t tg_gui_pick_toggle(tg_gui_state& state, std::int32_t row, bool range);
void tg_gui_pick_end(tg_gui_state& state);
// Whether a click there, left of a message, picks it.
bool tg_gui_pick_gutter(const tg_gui_state& state, std::int32_t row, std::int32_t x);

enum class tg_gui_pick_filter { all, own, others };
// The ids in ascending order. In Saved Messages all are the user's own.
std::vector<std::uint32_t> tg_gui_pick_ids(const tg_gui_state& state, tg_gui_pick_filter filter);
