// What the service itself says about a request: its result, an error, or that the message with
// the request was refused. Each reader takes the whole object and gives nothing for another one.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "tg_bytes.hpp"
#include "tg_mtproto_ids.hpp"
#include "tg_text.hpp"

// An answer, an error too. The body is the result behind its constructor; it points into the
// buffer that the answer was read from.
struct tg_mtproto_rpc_result {
    std::uint64_t req_msg_id = 0;
    std::uint32_t result_constructor = 0;
    tg_bytes_in body;

    bool is_error() const { return result_constructor == tg_id::rpc_error; }
};
std::optional<tg_mtproto_rpc_result> tg_mtproto_parse_rpc_result(tg_bytes_in object);

// The text ends up on terminals, so that control characters in it become question marks.
struct tg_mtproto_rpc_error {
    std::int32_t code = 0;
    tg_plain_text<128> text;
};
std::optional<tg_mtproto_rpc_error> tg_mtproto_parse_rpc_error(const tg_mtproto_rpc_result& answer);
// Whether the service will answer nothing else with this authorization any more.
bool tg_mtproto_rpc_error_ends_session(std::string_view text);

struct tg_mtproto_bad_msg {
    std::uint64_t bad_msg_id = 0;
    std::uint32_t bad_msg_seqno = 0;
    std::uint32_t error_code = 0;
    std::optional<std::uint64_t> new_server_salt;  // in a bad_server_salt
};
std::optional<tg_mtproto_bad_msg> tg_mtproto_parse_bad_msg_notification(tg_bytes_in object);
