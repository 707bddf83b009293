// Ends the account's login at the service. Its files are another matter (`tg_account_files.hpp`).
#pragma once

#include <cstdio>

#include "tg_mtproto_context.hpp"

// True also when the service had ended it already. Otherwise everything stays as it is.
[[nodiscard]] bool tg_mtproto_log_out_on_context(const tg_mtproto_request_target& target, std::FILE* log);
