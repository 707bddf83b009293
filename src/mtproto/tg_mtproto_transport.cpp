/*
 * Frames payloads for a TCP stream and carries the bytes. The writers append to the caller's
 * writer and touch no connection; what they build goes out separately through
 * `tg_mtproto_send_all`. Incoming packets take the other way: `tg_mtproto_recv_abridged_packet`
 * reads the head and then the payload through `tg_mtproto_recv_exact`, which joins short reads. A
 * stream keeps its framing only while whole packets are taken off it, so a failure in the middle
 * of one ends its use.
 */
#include "tg_mtproto_transport.hpp"

// Success doesn't clear it, so it says something only right after a packet was refused for its
// length.
std::uint32_t tg_mtproto_reply_too_big = 0;

namespace {

constexpr std::uint8_t abridged_marker = 0xEF;
constexpr std::uint32_t intermediate_marker = 0xEEEEEEEE;

// Packets are counted in words of four bytes.
constexpr std::uint32_t longest_short_packet = 126;
// As a first byte it announces a count in the three bytes that follow, which is why the short form
// ends at 126.
constexpr std::uint8_t long_packet = 0x7F;
// The most that three bytes hold: 16777215 words, or 67108860 bytes.
constexpr std::uint32_t longest_packet = 0xFFFFFF;

// Once a packet has begun, silence is no longer a time-out: the next byte to arrive would be
// taken for the wrong one.
tg_net_status within_packet(tg_net_status status)
{
    return status == tg_net_status::timeout ? tg_net_status::recv_failed : status;
}

}  // namespace

tg_mtproto_tl_status tg_mtproto_write_abridged_init(tg_mtproto_tl_writer& out)
{
    return tg_mtproto_tl_write_u8(out, abridged_marker);
}

tg_mtproto_tl_status tg_mtproto_write_abridged_header(tg_mtproto_tl_writer& out, std::uint32_t payload_length)
{
    if (payload_length % 4 != 0)
        return tg_mtproto_tl_status::invalid_argument;
    const std::uint32_t words = payload_length / 4;
    if (words > longest_packet)
        return tg_mtproto_tl_status::invalid_data;
    if (words <= longest_short_packet)
        return tg_mtproto_tl_write_u8(out, static_cast<std::uint8_t>(words));
    // Written in little-endian order, the marker comes first and the count follows, low byte
    // first. 1024 bytes are 256 words, which gives 0x1007F and the bytes 7F 00 01 00.
    return tg_mtproto_tl_write_u32(out, words << 8 | long_packet);
}

tg_mtproto_tl_status tg_mtproto_write_abridged_packet(tg_mtproto_tl_writer& out, tg_bytes_in payload)
{
    // A head without its payload would make the receiver take the next packet for the missing
    // bytes, so a failure puts the writer back to this length.
    const std::uint32_t before = out.length;
    tg_mtproto_tl_status status = tg_mtproto_write_abridged_header(out, static_cast<std::uint32_t>(payload.size()));
    if (status == tg_mtproto_tl_status::ok)
        status = tg_mtproto_tl_write_raw(out, payload);
    if (status != tg_mtproto_tl_status::ok)
        out.length = before;
    return status;
}

tg_mtproto_tl_status tg_mtproto_write_intermediate_init(tg_mtproto_tl_writer& out)
{
    return tg_mtproto_tl_write_u32(out, intermediate_marker);
}

// Here the head is four bytes long and counts bytes, not words.
tg_mtproto_tl_status tg_mtproto_write_intermediate_packet(tg_mtproto_tl_writer& out, tg_bytes_in payload)
{
    if (payload.size() % 4 != 0)
        return tg_mtproto_tl_status::invalid_argument;
    return tg_mtproto_tl_write(out, static_cast<std::uint32_t>(payload.size()), tg_tl_raw{payload});
}

tg_mtproto_tl_status tg_mtproto_write_plain_message(tg_mtproto_tl_writer& out, std::uint64_t message_id,
                                                    tg_bytes_in body)
{
    constexpr std::uint64_t no_key = 0;
    // A key number of zero marks a message as unencrypted. With the message number and the length,
    // 20 bytes stand before the body.
    return tg_mtproto_tl_write(out, no_key, message_id, static_cast<std::uint32_t>(body.size()), tg_tl_raw{body});
}

tg_net_status tg_mtproto_send_all(tg_net_connection& connection, tg_bytes_in bytes, tg_net_reason& reason)
{
    while (!bytes.empty()) {
        std::uint32_t sent = 0;
        const tg_net_status status = tg_net_send(connection, bytes, sent, reason);
        if (status != tg_net_status::ok)
            return status;
        // Success without progress would keep this loop running for ever.
        if (sent == 0)
            return tg_net_status::send_failed;
        bytes = bytes.subspan(sent);
    }
    return tg_net_status::ok;
}

tg_net_status tg_mtproto_recv_exact(tg_net_connection& connection, tg_bytes_out buffer, tg_net_reason& reason)
{
    bool begun = false;
    while (!buffer.empty()) {
        std::uint32_t received = 0;
        const tg_net_status status = tg_net_recv(connection, buffer, received, reason);
        // A time-out before the first byte leaves the stream as it was, so the caller may simply
        // wait again. After that byte it becomes `recv_failed`.
        if (status != tg_net_status::ok)
            return begun ? within_packet(status) : status;
        if (received == 0)
            return tg_net_status::closed;
        begun = true;
        buffer = buffer.subspan(received);
    }
    return tg_net_status::ok;
}

tg_net_status tg_mtproto_recv_abridged_packet(tg_net_connection& connection, tg_bytes_out buffer, std::uint32_t& length,
                                              tg_net_reason& reason)
{
    std::array<std::uint8_t, 4> head{};
    tg_net_status status = tg_mtproto_recv_exact(connection, tg_bytes_out(head).first(1), reason);
    if (status != tg_net_status::ok)
        return status;
    std::uint32_t words = head[0];
    if (words > longest_short_packet) {
        status = tg_mtproto_recv_exact(connection, tg_bytes_out(head).subspan(1), reason);
        // The call above starts its own count of what has begun, but the head's first byte is gone
        // already, so its time-out has to be turned into a failure here.
        if (status != tg_net_status::ok)
            return within_packet(status);
        // The marker is in the lowest byte, and the shift drops it: 7F 00 01 00 gives 256 again.
        words = tg_load_little<std::uint32_t>(head.data()) >> 8;
    }
    length = 4 * words;
    if (length > buffer.size()) {
        // The payload stays unread on the stream, so the next read would take it for a head.
        tg_mtproto_reply_too_big = length;
        return tg_net_status::recv_failed;
    }
    return within_packet(tg_mtproto_recv_exact(connection, buffer.first(length), reason));
}
