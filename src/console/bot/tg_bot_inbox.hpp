// What is kept of the messages that a bot gets: a log that only grows, and the list of chats. A
// message or a chat is one line there, without characters that would drive a terminal.
#pragma once

#include <string>

#include "tg_bot_files.hpp"

// What a message says or is.
std::string tg_inbox_content_text(const tg_bot_update_summary& update);
// In UTC.
tg_plain_text<64> tg_format_inbox_date(const tg_bot_number& date);
// The line of the log, without its end.
std::string tg_build_inbox_line(const tg_bot_update_summary& update);

// `is_told` confirms it on standard output, where failures are told in any case.
[[nodiscard]] bool tg_append_inbox_log_line_mode(const char* path, const tg_bot_update_summary& update, bool is_told);
// What of the log fits into the room, without its beginning.
[[nodiscard]] tg_file_status tg_inbox_log_end(const char* path, std::span<char> room, std::string_view& end);
// For an update with a message.
[[nodiscard]] bool tg_update_chat_state_file_mode(const char* path, const tg_bot_update_summary& update, bool is_told);

// The whole message on one line, with its sender's name or the chat's number before it.
void tg_bot_say_message(const tg_bot_update_summary& update);
