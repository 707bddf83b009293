// Finding the peer behind a username, and the name of the account itself.
#pragma once

#include <cstdio>

#include "tg_mtproto_query.hpp"
#include "tg_op_context.hpp"
#include "tg_peer_cache_file.hpp"

// From what a user types: "@name", a short link, a link with more behind it. May be empty.
tg_plain_text<128> tg_mtproto_normalize_username(std::string_view text);

// The command; gives its exit status.
int tg_mtproto_auth_resolve_username(const tg_mtproto_request_target& target, std::string_view username,
                                     const char* peer_cache_file, std::FILE* out);

enum class tg_resolve_status { found = 0, refused = 1, failed = 2, not_found = 3 };
// A public channel. Anybody else is `not_found`.
[[nodiscard]] tg_resolve_status tg_mtproto_channel_peer(const tg_mtproto_request_target& target,
                                                        std::string_view username, tg_input_peer& channel,
                                                        std::FILE* log);

// Writes the account's own names to the file of chats, as the service has them now. False when they
// didn't get there.
bool tg_mtproto_auth_refresh_self_cache_on_context(const tg_mtproto_request_target& target, const char* peer_cache_file,
                                                   std::FILE* log);
// What to call the account itself; never empty. The path may be null.
tg_peer_label tg_mtproto_chat_load_own_label(const tg_mtproto_request_target& target, const char* peer_cache_file);
