// What a Shell can do with a saved login: one request a command, and a report in lines that a script can read. Each
// gives an exit status: 0, 2 for a failure, or 15 for a message that may have arrived. Peers are called by their
// numbers in the file of known chats, or "self".
#pragma once

#include <cstdio>

#include "tg_mtproto_context.hpp"

int tg_mtproto_auth_get_config(const tg_mtproto_request_target& target, std::FILE* out);
int tg_mtproto_auth_get_self(const tg_mtproto_request_target& target, std::FILE* out);

// Limits go from 1 to 100.
int tg_mtproto_auth_get_dialogs(const tg_mtproto_request_target& target, const char* limit, std::FILE* out);
// Also keeps them in the file of known chats.
int tg_mtproto_auth_list_peers(const tg_mtproto_request_target& target, const char* limit, const char* peer_cache_file,
                               std::FILE* out);
int tg_mtproto_auth_get_history_self(const tg_mtproto_request_target& target, const char* limit, std::FILE* out);
int tg_mtproto_auth_get_history_peer(const tg_mtproto_request_target& target, const char* peer_cache_file,
                                     const char* peer, const char* limit, std::FILE* out);

// The text is UTF-8.
int tg_mtproto_auth_send_self(const tg_mtproto_request_target& target, const char* text, std::FILE* out);
int tg_mtproto_auth_send_peer(const tg_mtproto_request_target& target, const char* peer_cache_file, const char* peer,
                              const char* text, std::FILE* out);
