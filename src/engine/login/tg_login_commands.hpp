// What a Shell can ask of a saved login, one command at a time. Each prints plain English lines
// and gives an exit status: 0, 2 for a failure, or a `tg_login_result`.
#pragma once

#include <cstdio>

#include "tg_login_exchanges.hpp"

// Whether somebody is logged in with the authorization file.
int tg_mtproto_auth_status(const tg_mtproto_request_target& target, std::FILE* out);
// How the service wants the cloud password to be proved.
int tg_mtproto_auth_get_password(const tg_mtproto_request_target& target, std::FILE* out);
// Proves the password in a file.
tg_login_result tg_mtproto_auth_check_password(const tg_mtproto_request_target& target, const char* password_file,
                                               std::FILE* out);

// Without asking the service. No secret is printed, and a file that isn't named may be null.
int tg_mtproto_auth_inspect(const char* auth_file, std::FILE* out);
int tg_mtproto_auth_check_local_files(const char* api_file, const char* auth_file, const char* password_file,
                                      const char* code_hash_file, std::FILE* out);
// Removes the files, unless one of them is something else. It's a failure when one is still there afterwards.
int tg_mtproto_auth_forget(const char* auth_file, const char* code_hash_file, std::FILE* out);
