// The composer's text under the user's hands: what he types, the caret and what he selects with it, and the lines that
// he sent before. And the search box's, where there is less to do.
#pragma once

#include "tg_gui_state.hpp"

// --- the text ---

// The caret as a place in the text, wherever it was left.
std::size_t tg_gui_composer_caret(const tg_gui_composer& composer);
// Puts a piece into the place of another one, unless it doesn't fit. The caret stays.
bool tg_gui_composer_replace(tg_gui_composer& composer, std::size_t at, std::size_t length, std::string_view piece);
// In the place of the selection, or at the caret. Gives how much of it fits.
std::size_t tg_gui_composer_insert(tg_gui_composer& composer, std::string_view text);
// The selection, or else what stands before the caret or behind it. This and what follows is false when nothing has
// changed.
enum class tg_gui_side { before, behind };
bool tg_gui_composer_erase(tg_gui_composer& composer, tg_gui_side side);
// Another text, with the caret at its end.
void tg_gui_composer_set(tg_gui_state& state, std::string_view text);
// An edit has ended by itself, and what stands there now is another message. The keys from before the user sees it
// aren't for that one, and what he types on stands there, but doesn't go out.
void tg_gui_hold_other_message(tg_gui_state& state);

// --- the selection ---

std::string_view tg_gui_composer_selected(const tg_gui_composer& composer);
// Up to a place that the mouse or the caret has reached: from where the selection began, or else from the caret.
void tg_gui_composer_select_to(tg_gui_composer& composer, std::size_t place);
void tg_gui_window_input_delete_sel(tg_gui_composer& composer);
bool tg_gui_composer_move(tg_gui_composer& composer, tg_gui_side side, bool selects);

// --- lines that were sent ---

// One is shown as it was sent.
bool tg_gui_is_recalling(const tg_gui_state& state);
// What the user typed, whether it is shown now or waits behind such a line.
std::string_view tg_gui_typed(const tg_gui_state& state);
// A line that was changed is a text of its own, and what waited behind it becomes a line.
void tg_gui_history_settle(tg_gui_state& state);
// The text has gone out, and what waited behind an old line is back.
void tg_gui_composer_sent(tg_gui_state& state);

void tg_gui_history_add(tg_gui_history& history, std::string_view text);
// The line before or behind the one that is shown; behind the latest one is what was typed.
bool tg_gui_history_recall(tg_gui_state& state, tg_gui_side side);

// --- the search box: false when nothing has changed ---

bool tg_gui_search_type(tg_gui_search& search, char letter);
bool tg_gui_search_erase(tg_gui_search& search, tg_gui_side side);
bool tg_gui_search_move(tg_gui_search& search, tg_gui_side side);
