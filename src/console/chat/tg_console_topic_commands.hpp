// Commands for the topics of an open forum.
#pragma once

#include "tg_console_chat.hpp"

void tg_console_topics(tg_console_chat& chat, std::string_view);
// One of them by its number, all of them, or a change.
void tg_console_topic(tg_console_chat& chat, std::string_view wish);
