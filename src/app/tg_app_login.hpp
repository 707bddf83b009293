// Logging in on the console, one program at a time.
#pragma once

#include <cstdio>
#include <string_view>

#include "tg_mtproto_context.hpp"

// Talks to the user, and gives an exit status.
using tg_app_login_dialogue = int (*)(std::string_view host, std::string_view port, std::string_view dc_id,
                                      const char* api_file, const char* auth_file, const char* code_hash_file,
                                      std::FILE* out);
// Leaves the target's authorization file alone until the dialogue has succeeded.
int tg_app_log_in(tg_app_login_dialogue talk, const tg_mtproto_request_target& target, const char* api_file,
                  const char* code_hash_file, const char* peer_cache_file, std::FILE* out);

// The dialogue of the same name in `engine/login/`, with a file of the user's own.
int tg_app_login_wizard_file(std::string_view host, std::string_view port, std::string_view dc_id, const char* api_file,
                             const char* auth_file, const char* code_hash_file, std::FILE* out);

// To be called after a login that succeeded. When the authorization file can't be replaced it
// stays as it was, and the user is told what to do.
[[nodiscard]] bool tg_app_login_key_to_auth(const char* auth_file, const char* peer_cache_file);
