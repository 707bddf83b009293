// What the user types in the console's chat: commands, and messages.
#pragma once

#include "tg_console_chat.hpp"

// A line without blanks at its end.
void tg_console_run_line(tg_console_chat& chat, std::string_view line);
// The commands' names.
std::string_view tg_console_overview();

// Typed text as Telegram gets it.
std::string tg_console_utf8(std::string_view typed);

// --- for the commands ---

// A line with something that was received in it, between two texts of our own.
void tg_console_say_about(tg_console_chat& chat, const tg_wording& before, std::string_view received,
                          const tg_wording& after = {0, "."});
// How a change ended. `failed` is for one that was refused or never went out.
inline constexpr tg_wording tg_not_taken{2259, "Telegram did not take it. Try again."};
inline constexpr tg_wording tg_choose_first{2194, "Choose a chat first with /list or /add name."};
bool tg_console_say_end(tg_console_chat& chat, tg_outcome outcome, const tg_wording& done,
                        const tg_wording& failed = tg_not_taken);
// A whole number from 1 on, and nothing else; 0 for all other words.
std::uint32_t tg_console_number(std::string_view word);
// "on", "off", or the other way round than it was.
bool tg_console_switch(std::string_view word, bool is_on);
