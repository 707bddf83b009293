// Packets over one TCP connection: the abridged transport, and the envelope of messages that
// are sent before a key exists.
#pragma once

#include <cstdint>

#include "tg_mtproto_tl.hpp"
#include "tg_net.hpp"

// The announced length of the last packet that was longer than its receiver allowed.
extern std::uint32_t tg_mtproto_reply_too_big;

// The marker that begins the stream, once for each connection.
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_write_abridged_init(tg_mtproto_tl_writer& out);
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_write_abridged_packet(tg_mtproto_tl_writer& out, tg_bytes_in payload);
// The packet's head alone, for a payload that is written behind it.
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_write_abridged_header(tg_mtproto_tl_writer& out,
                                                                    std::uint32_t payload_length);

[[nodiscard]] tg_mtproto_tl_status tg_mtproto_write_intermediate_init(tg_mtproto_tl_writer& out);
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_write_intermediate_packet(tg_mtproto_tl_writer& out, tg_bytes_in payload);

[[nodiscard]] tg_mtproto_tl_status tg_mtproto_write_plain_message(tg_mtproto_tl_writer& out, std::uint64_t message_id,
                                                                  tg_bytes_in body);

[[nodiscard]] tg_net_status tg_mtproto_send_all(tg_net_connection& connection, tg_bytes_in bytes,
                                                tg_net_reason& reason);
[[nodiscard]] tg_net_status tg_mtproto_recv_exact(tg_net_connection& connection, tg_bytes_out buffer,
                                                  tg_net_reason& reason);
// One packet's payload. Only silence before its first byte is a `timeout`; after any other
// failure the connection can't be used again.
[[nodiscard]] tg_net_status tg_mtproto_recv_abridged_packet(tg_net_connection& connection, tg_bytes_out buffer,
                                                            std::uint32_t& length, tg_net_reason& reason);
