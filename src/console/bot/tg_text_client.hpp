// Two ways to talk through a bot from a Shell. Both give an exit status: 0, or 2 for a failure.
#pragma once

#include "tg_bot_files.hpp"

// A prompt with commands: chats can be listed, opened and answered. New messages are read on demand,
// or every so many seconds.
int tg_text_client_run(const tg_bot_files& files, const char* poll_seconds);

// One chat, where all that is typed is sent.
int tg_text_client_run_human(const tg_bot_files& files, const char* poll_seconds);
