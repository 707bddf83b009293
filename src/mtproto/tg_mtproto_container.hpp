// The messages inside of a container, and what a received message holds for whom it may
// concern: the message's own object and those inside of a container are looked at alike.
// Containers inside of containers aren't opened.
#pragma once

#include <cstdint>
#include <optional>

#include "tg_mtproto_answer.hpp"
#include "tg_mtproto_tl.hpp"

struct tg_mtproto_inner_message {
    std::uint64_t msg_id = 0;
    std::uint32_t seq_no = 0;
    tg_bytes_in body;
};

class tg_mtproto_container {
public:
    // Any other object holds no messages.
    explicit tg_mtproto_container(tg_bytes_in object);
    // False behind the last message, and at one that is longer than the rest.
    [[nodiscard]] bool next(tg_mtproto_inner_message& message);

private:
    tg_mtproto_tl_reader in_;
    std::uint32_t left_ = 0;
};

std::optional<tg_mtproto_rpc_result> tg_mtproto_find_rpc_result(tg_bytes_in body, std::uint64_t req_msg_id);
// About this message, or about any.
std::optional<tg_mtproto_bad_msg> tg_mtproto_find_bad_msg(tg_bytes_in body,
                                                          std::optional<std::uint64_t> bad_msg_id = std::nullopt);
bool tg_mtproto_body_is_expected_pong(tg_bytes_in body, std::uint64_t ping_id);
