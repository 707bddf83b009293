// Requests to Telegram with a saved authorization: wrapped, sent on the right connection, and
// with the authorization kept up to date. What a request has to say goes to the log, in lines
// that begin with the label.
#pragma once

#include <cstdint>
#include <string_view>

#include "tg_mtproto_query.hpp"

// The service closes connections on which nobody asks for anything. Requests look for that by
// themselves; this is for whoever sends some in another way. It takes what was pushed meanwhile,
// since only behind it the end shows.
void tg_mtproto_close_when_ended(tg_mtproto_auth_context& context, const tg_mtproto_report& report);

// An error is an answer too. After anything else the connection is closed.
[[nodiscard]] tg_outcome tg_mtproto_send_saved_query_on_context(const tg_mtproto_request_target& target,
                                                                tg_bytes_in request, tg_mtproto_rpc_result& answer,
                                                                const tg_mtproto_report& report,
                                                                std::uint32_t packet_limit);

// The same on a connection of its own, for single commands. The target's context isn't used.
[[nodiscard]] tg_outcome tg_mtproto_send_saved_query_limited(const tg_mtproto_request_target& target,
                                                             tg_bytes_in request, tg_mtproto_rpc_result& answer,
                                                             const tg_mtproto_report& report,
                                                             std::uint32_t packet_limit);

// Makes an answer ready for its reader, unpacked when it came packed. False for one that can't
// be unpacked and for an error; the log is told of either.
[[nodiscard]] bool tg_mtproto_open_answer(tg_mtproto_rpc_result& answer, const tg_mtproto_report& report);
// Tells the log about an answer that is an error, and keeps its text in
// `tg_mtproto_query_fail`. False for any other answer.
bool tg_mtproto_print_rpc_error(const tg_mtproto_rpc_result& answer, const tg_mtproto_report& report);

// The authorization file whose end is watched for, and the error with which the service closed that authorization for
// good: from then on no request with it goes out. `tg_login_end_of` says what they mean.
extern tg_plain_text<96> tg_gui_closed_auth_file;
extern tg_plain_text<32> tg_gui_closed_reason;
// The reason when another program has ended the login.
inline constexpr std::string_view tg_mtproto_login_removed = "LOGIN_REMOVED";
// The program uses the login in this file from now on; "" for none.
void tg_mtproto_use_login(const char* auth_file);

// What has become of that file: another program may have logged out, or logged somebody in.
enum class tg_login_in_file { none, own, anothers };
tg_login_in_file tg_mtproto_login_in_file();
// False while the login isn't there: nothing is asked or written then. Another's in its place is its end, since nobody
// goes on as somebody else. It is looked for before each new connection, and by whoever calls this.
bool tg_mtproto_keeps_login();
// For those who look with each tick. A file may be gone or locked for a moment, but one that was so at the last tick,
// too, is the end.
bool tg_mtproto_still_keeps_login();
