// Ends the account's login on this computer: first at the service, then in the files.
#pragma once

#include <cstdio>
#include <functional>

#include "tg_mtproto_context.hpp"

// True also when the service had ended it already. Otherwise everything stays as it is.
[[nodiscard]] bool tg_mtproto_log_out_on_context(const tg_mtproto_request_target& target, std::FILE* log);

// Removes what the program keeps of the account, once the session is closed. What it keeps of the
// computer stays: its API credentials, the tokens for the next login, settings and downloads.
void tg_mtproto_logout_remove_files(const char* auth_file, const char* peer_cache_file);
// The same without the logins: another person is logged in here now.
void tg_mtproto_remove_account_lists(const char* peer_cache_file);
// Both then let the chat session, which sets this, forget what it holds of the account: it would write
// it back into the files.
extern std::function<void()> tg_session_forget_account;
