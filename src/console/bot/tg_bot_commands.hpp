// The single commands of a bot's owner. All of them print on standard output and give an exit
// status: 0, or 2 for a failure.
#pragma once

#include "tg_bot_files.hpp"

// Whether a token and a method make a path. The path itself is never shown.
int tg_run_telegram_token_file_path_test(const char* token_file, std::string_view method);
int tg_run_telegram_get_me_path(const char* token_file);

int tg_run_telegram_send_message_path(const char* token_file, std::string_view chat_id, std::string_view text);
// To a chat of the list, by its number.
int tg_run_telegram_send_chat_path(const tg_bot_files& files, std::string_view index, std::string_view text);

// The list of chats: in a file that the user names, or in the default one, which may be missing.
int tg_run_telegram_chats(const char* chat_state_file);
int tg_run_telegram_chats_default(const char* chat_state_file);

// Read what is waiting, without answering, and say what is kept where.
int tg_run_telegram_session_paths(const tg_bot_files& files);
int tg_run_telegram_session_loop_paths(const tg_bot_files& files, std::string_view poll_seconds, std::string_view most);
// The same, then the list of chats and how to answer them.
int tg_run_telegram_manual_client_paths(const tg_bot_files& files, std::string_view poll_seconds,
                                        std::string_view most);
// The same with the files that nobody had to name. Null stands for a few short rounds.
int tg_run_telegram_client_paths(const tg_bot_files& files, const char* poll_seconds, const char* most);
