// Questions and notices that need no typing: the system's requesters, over a window of the program. Texts
// stand there as they are; only "|" between buttons means something. A requester that can't be shown is one
// that the user cancelled.
#pragma once

#include <string_view>

#include "intuition.hpp"
#include "tg_locale.hpp"
#include "tg_text.hpp"

// Gives the button: 0 for the rightmost, the others from 1 at the left.
std::int32_t tg_gui_amiga_easyreq_args(Window* window, const EasyStruct& question);
// Any key that is not for its buttons closes it, too, with 0.
std::int32_t tg_gui_amiga_easyreq_cancel_args(Window* window, const EasyStruct& question);

// Of a long text, so many: a requester that is higher than its screen wouldn't open.
std::int32_t tg_gui_requester_lines(const Screen& screen);
// And so many letters in a line that is as wide as the screen.
std::size_t tg_gui_requester_columns(Screen& screen);

// --- what has to be confirmed ---

// Names are display text.
[[nodiscard]] bool tg_gui_amiga_confirm_remove(Window* window, std::string_view chat);
[[nodiscard]] bool tg_gui_amiga_confirm_block(Window* window, std::string_view person, bool is_blocked);

enum class tg_gui_sides { cancelled, mine, both };
tg_gui_sides tg_gui_amiga_ask_both_sides(Window* window, const char* title, const char* text, std::string_view person);
tg_gui_sides tg_gui_amiga_confirm_delete(Window* window, std::string_view person);
// Whether an address, in UTF-8, shall be opened. It is shown as the browser gets it: in no letters that only look like
// others, and with no line of its writer's own.
[[nodiscard]] bool tg_gui_amiga_confirm_link(Window* window, const tg_wording& question, std::string_view utf8);

enum class tg_gui_leaving { basic_group, group_or_channel };
[[nodiscard]] bool tg_gui_amiga_confirm_leave(Window* window, std::string_view chat, tg_gui_leaving what);

// --- texts with something in them ---

// A translation that leaves no room for what belongs into it gives way to the English text, and that to
// nothing.
tg_plain_text<700> tg_gui_window_format3(std::string_view translation, std::string_view english, std::string_view first,
                                         std::string_view second, std::string_view third);
