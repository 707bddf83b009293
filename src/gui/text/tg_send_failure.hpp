// What to say of a message or a file that wasn't sent, in display text.
#pragma once

#include <string_view>

#include "tg_text.hpp"

// Of what the service has refused, in words: "Not sent: this topic is closed". Empty where it has only its own word.
tg_display_text<80> tg_refusal_line(std::string_view refusal);
// For what was to go into another chat than the open one: "this topic is closed", or the service's own word.
tg_display_text<80> tg_refusal_reason(std::string_view refusal);

enum class tg_gui_send_end { failed, unconfirmed };
// For the status line. `error` is the service's own word, or empty when there was no answer.
tg_display_text<80> tg_gui_send_failure_line(tg_gui_send_end end, std::string_view error);
