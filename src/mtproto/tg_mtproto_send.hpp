// One encrypted message to the server.
#pragma once

#include <cstdint>
#include <span>

#include "tg_mtproto_context.hpp"
#include "tg_mtproto_message.hpp"

struct tg_mtproto_sending {
    enum class result { sent, too_large, failed };

    result outcome = result::sent;
    tg_net_status status = tg_net_status::ok;  // why it failed
    std::uint64_t msg_id = 0;
};

// Seals the body for the context's session and sends it. Only requests count in the sequence.
[[nodiscard]] tg_mtproto_sending tg_mtproto_send_message(tg_mtproto_auth_context& context, tg_bytes_in body,
                                                         tg_mtproto_purpose purpose);

// Up to 8,192 ids.
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_msgs_ack(tg_mtproto_tl_writer& out,
                                                             std::span<const std::uint64_t> msg_ids);
// Tells the server that a message and those inside of it arrived. When that fails, the log has
// a line and the server sends the message again.
void tg_mtproto_ack_encrypted_message(tg_mtproto_auth_context& context, const tg_mtproto_decrypted_message& message,
                                      const tg_mtproto_report& report);
