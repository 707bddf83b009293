#include "tg_mtproto_send.hpp"

#include "tg_mtproto_container.hpp"
#include "tg_mtproto_report.hpp"
#include "tg_mtproto_transport.hpp"

namespace {

// Enough for a part of a file with everything around it.
constexpr std::size_t largest_message = 73728;
constexpr std::size_t packet_header = 4;
std::array<std::uint8_t, packet_header + largest_message> packet;

constexpr std::size_t most_acknowledged = 8192;

tg_mtproto_tl_status write_packet(tg_mtproto_tl_writer& out, const tg_mtproto_auth_context& context,
                                  const tg_mtproto_message_header& header, tg_bytes_in body)
{
    std::array<std::uint8_t, tg_mtproto_longest_padding> random;
    const tg_bytes_out padding = tg_bytes_out(random).first(tg_mtproto_padding_length(body.size()));
    tg_mtproto_probe_random(padding);
    const tg_mtproto_tl_status status =
        tg_mtproto_write_abridged_header(out, tg_mtproto_sealed_length(body.size(), padding.size()));
    return status == tg_mtproto_tl_status::ok
               ? tg_mtproto_write_encrypted_message(out, context.auth_key, context.session.auth_key_id, header, body,
                                                    padding)
               : status;
}

}  // namespace

tg_mtproto_sending tg_mtproto_send_message(tg_mtproto_auth_context& context, tg_bytes_in body,
                                           tg_mtproto_purpose purpose)
{
    using result = tg_mtproto_sending::result;
    tg_mtproto_session& session = context.session;
    const bool is_request = purpose == tg_mtproto_purpose::request;

    tg_mtproto_sending sending;
    sending.msg_id = tg_mtproto_next_message_id(context, purpose);
    const tg_mtproto_message_header header{session.server_salt, session.session_id, sending.msg_id,
                                           is_request ? session.seq_no : session.seq_no - 1};
    tg_mtproto_tl_writer out{packet};
    if (write_packet(out, context, header, body) != tg_mtproto_tl_status::ok) {
        sending.outcome = result::too_large;
        return sending;
    }
    tg_net_reason reason;
    sending.status = tg_mtproto_send_all(context.connection, out.written(), reason);
    if (sending.status != tg_net_status::ok)
        sending.outcome = result::failed;
    else if (is_request)
        session.seq_no += 2;
    return sending;
}

tg_mtproto_tl_status tg_mtproto_build_msgs_ack(tg_mtproto_tl_writer& out, std::span<const std::uint64_t> msg_ids)
{
    if (msg_ids.empty() || msg_ids.size() > most_acknowledged)
        return tg_mtproto_tl_status::invalid_argument;
    return tg_mtproto_tl_write(out, tg_id::msgs_ack, tg_tl_list<std::uint64_t>{msg_ids});
}

void tg_mtproto_ack_encrypted_message(tg_mtproto_auth_context& context, const tg_mtproto_decrypted_message& message,
                                      const tg_mtproto_report& report)
{
    std::array<std::uint64_t, 16> ids{message.header.msg_id};
    std::size_t count = 1;
    tg_mtproto_container container(message.body());
    tg_mtproto_inner_message inner;
    while (count < ids.size() && container.next(inner))
        ids[count++] = inner.msg_id;

    std::array<std::uint8_t, 256> body;
    tg_mtproto_tl_writer out{body};
    if (!context.connected || tg_mtproto_build_msgs_ack(out, std::span(ids).first(count)) != tg_mtproto_tl_status::ok)
        return;
    const tg_mtproto_sending sending =
        tg_mtproto_send_message(context, out.written(), tg_mtproto_purpose::acknowledgement);
    if (sending.outcome == tg_mtproto_sending::result::failed)
        report.line("service-send-failed (%s)", tg_net_status_name(sending.status));
}
