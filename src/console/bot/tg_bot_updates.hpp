// Reading what is waiting for the bot, and answering it. An update counts as read when the number of
// the next one is in the offset file; five are handled at a time. All of these give an exit status:
// 0, or 2 for a failure, which is told on standard output.
#pragma once

#include "tg_bot_files.hpp"

// Shows five updates, and leaves all of them waiting. The offset may be null.
int tg_run_telegram_get_updates_paths(const char* token_file, const char* offset);

// How each update is shown: in the words of the Bot API, as an item of an inbox, or as a line of a
// chat; the last one also says less about the reading itself. All but the first keep the message in
// the inbox log and in the list of chats.
enum class tg_bot_reading { plain, inbox, chat, human };
int tg_run_telegram_read_once_state_paths(const tg_bot_files& files, tg_bot_reading reading);
// Whether a reading would tell anything new, be it a failure. It says nothing itself, since the user may
// be typing.
bool tg_bot_has_news(const tg_bot_files& files);

// Sends back what the first update says, and leaves it waiting.
int tg_run_telegram_echo_once_paths(const char* token_file, const char* offset);
// Sends back what each update says. One whose answer didn't go out is met again. One that can never be answered counts
// as read, and the status is 2.
int tg_run_telegram_echo_once_state_paths(const tg_bot_files& files);

// The same again and again: as often as the last word says, with so many seconds between.
int tg_run_telegram_read_loop_paths(const tg_bot_files& files, tg_bot_reading reading, std::string_view poll_seconds,
                                    std::string_view most);
int tg_run_telegram_echo_loop_paths(const tg_bot_files& files, std::string_view poll_seconds, std::string_view most);
