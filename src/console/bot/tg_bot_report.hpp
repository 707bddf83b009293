// How the calls and the updates are told on standard output.
#pragma once

#include <string>

#include "tg_bot.hpp"

// A line with the chain of what failed, after whoever made the call: "telegram getMe: failed: ...".
void tg_print_bot_error(std::string_view caller, const tg_bot_call_result& call);

// Tells all that a call brought, or why it brought nothing. Gives whether Telegram did it.
[[nodiscard]] bool tg_bot_tell(std::string_view caller, const tg_bot_call_result& call);
// The same, but says nothing about a call that went well.
[[nodiscard]] bool tg_bot_tell_failure(std::string_view caller, const tg_bot_call_result& call);

// What a message says, in UTF-8. There is room for the longest one that Telegram takes.
using tg_bot_message_text = tg_utf8_text<16384>;
[[nodiscard]] tg_json_status tg_bot_message_text_of(const tg_bot_update_summary& update, tg_bot_message_text& text);

// What somebody wrote or is called, so that no line end of his begins a line that looks like one of ours.
std::string tg_bot_in_one_line(std::string_view text);

void tg_print_update_summary(const tg_bot_update_summary& update);
