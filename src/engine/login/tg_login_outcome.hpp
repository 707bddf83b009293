// What the service's answers mean for a login. For those who ask for them.
#pragma once

#include <initializer_list>

#include "tg_login_exchanges.hpp"

// Whether the answer that should be the last one logs somebody in. When it does, the token for the
// next login is kept. `unregistered` is what the log is told of a number without an account.
tg_login_result tg_login_conclude(const tg_mtproto_rpc_result& answer, const tg_mtproto_report& report,
                                  std::string_view unregistered = "signup-required");
// Whether an earlier step has let the user in, and its answer was lost: the code that he types again doesn't count any
// more then. Otherwise the last error stays what it was.
bool tg_login_had_concluded(const tg_mtproto_request_target& target, std::FILE* out);
// The same where it has taken the code, and the password comes next.
bool tg_login_had_taken_code(const tg_mtproto_request_target& target, std::FILE* out);
// For an answer of another kind than the service should give; it counts as a failure.
tg_login_result tg_login_unexpected(const tg_mtproto_rpc_result& answer, const tg_mtproto_report& report);
// An authorization that comes inside of another answer.
tg_mtproto_rpc_result tg_login_inner_answer(const tg_mtproto_rpc_result& answer);

// Whether the last error was one of these.
bool tg_login_refused_with(std::initializer_list<std::string_view> errors);
bool tg_login_needs_password();
