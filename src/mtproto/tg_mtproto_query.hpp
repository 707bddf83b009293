// One request on an open connection, and the wait for its answer. The connection stays open
// whatever comes of it; after anything but an answer its owner had better close it.
//
// An answer stays readable until the next request on any connection.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "tg_mtproto_answer.hpp"
#include "tg_mtproto_context.hpp"
#include "tg_mtproto_report.hpp"
#include "tg_outcome.hpp"
#include "tg_text.hpp"

// Why the last request failed, in a few words for the user; empty when there are none.
extern tg_plain_text<64> tg_mtproto_query_fail;
// An answer that nobody has encrypted: the other end doesn't know the key (`tg_mtproto_unknown_key`).
inline constexpr std::string_view tg_mtproto_unknown_key_error = "AUTH_KEY_UNKNOWN";

// Gives up after so many packets that brought nothing new, after so many seconds without a byte, or when for a minute
// only news came. An error is an answer here.
[[nodiscard]] tg_outcome tg_mtproto_send_encrypted_query_limited(tg_mtproto_auth_context& context, tg_bytes_in request,
                                                                 tg_mtproto_rpc_result& answer,
                                                                 const tg_mtproto_report& report,
                                                                 std::uint32_t packet_limit, std::uint32_t idle_limit);

// The first half of it: sends a request without waiting, and gives its message id. What the log
// is told of a failure is the caller's wording.
struct tg_mtproto_send_complaints {
    std::string_view too_large;
    std::string_view failed;  // with the reason
};
std::optional<std::uint64_t> tg_mtproto_send_request(tg_mtproto_auth_context& context, tg_bytes_in request,
                                                     const tg_mtproto_report& report,
                                                     const tg_mtproto_send_complaints& complaints);
