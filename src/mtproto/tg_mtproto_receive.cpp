#include "tg_mtproto_receive.hpp"

#include <cstring>

#include "tg_mtproto_container.hpp"
#include "tg_mtproto_gzip.hpp"
#include "tg_mtproto_notice.hpp"
#include "tg_mtproto_send.hpp"
#include "tg_mtproto_transport.hpp"

tg_mtproto_decrypted_message tg_mtproto_q_decrypted;

namespace {

std::array<std::uint8_t, tg_mtproto_largest_message> response;

// No message is as short.
std::int32_t transport_error_in(tg_bytes_in packet)
{
    return packet.size() == 4 ? static_cast<std::int32_t>(tg_load_little<std::uint32_t>(packet.data())) : 0;
}

// Takes out of a message's container what came before. False when nothing new is left in it; a
// message without a container stays as it is.
bool keep_new_messages(tg_mtproto_decrypted_message& message, tg_mtproto_seen_messages& seen)
{
    constexpr std::size_t container_head = 8;
    constexpr std::size_t inner_head = 16;
    const tg_bytes_out body =
        tg_bytes_out(message.plaintext).subspan(tg_mtproto_decrypted_message::body_begin, message.body_length);
    std::size_t end = container_head;
    std::uint32_t count = 0;
    std::uint32_t kept = 0;
    tg_mtproto_container container(body);
    for (tg_mtproto_inner_message inner; container.next(inner); ++count) {
        if (!seen.take(inner.msg_id))
            continue;
        std::memmove(body.data() + end, inner.body.data() - inner_head, inner_head + inner.body.size());
        end += inner_head + inner.body.size();
        ++kept;
    }
    if (kept < count) {
        tg_store_little(body.data() + 4, kept);
        message.body_length = static_cast<std::uint32_t>(end);
    }
    return count == 0 || kept > 0;
}

// Without its pong the service may take the connection for dead.
void answer_ping(tg_mtproto_auth_context& context, std::uint64_t msg_id, tg_bytes_in object)
{
    std::array<std::uint8_t, 32> pong;
    std::uint64_t ping_id = 0;
    tg_mtproto_tl_reader in{object};
    tg_mtproto_tl_writer out{pong};
    if (tg_mtproto_tl_read(in, tg_tl_is{tg_id::ping}, ping_id) == tg_mtproto_tl_status::ok &&
        tg_mtproto_tl_write(out, tg_id::pong, msg_id, ping_id) == tg_mtproto_tl_status::ok)
        (void)tg_mtproto_send_message(context, out.written(), tg_mtproto_purpose::acknowledgement);
}

void answer_pings(tg_mtproto_auth_context& context, const tg_mtproto_decrypted_message& message)
{
    answer_ping(context, message.header.msg_id, message.body());
    tg_mtproto_container container(message.body());
    for (tg_mtproto_inner_message inner; container.next(inner);)
        answer_ping(context, inner.msg_id, inner.body);
}

}  // namespace

tg_mtproto_arrival tg_mtproto_receive_message(tg_mtproto_auth_context& context)
{
    using kind = tg_mtproto_arrival::kind;
    tg_mtproto_arrival arrival;
    tg_net_reason reason;
    arrival.status = tg_mtproto_recv_abridged_packet(context.connection, response, arrival.packet_length, reason);
    if (arrival.status != tg_net_status::ok) {
        arrival.what = arrival.status == tg_net_status::timeout ? kind::silence : kind::broken;
        return arrival;
    }
    const tg_bytes_in packet = tg_bytes_in(response).first(arrival.packet_length);
    const tg_mtproto_message_header& header = tg_mtproto_q_decrypted.header;
    context.transport_error = transport_error_in(packet);
    if (context.transport_error == tg_mtproto_unknown_key)
        arrival.what = kind::unknown_key;
    else if (tg_mtproto_decrypt_encrypted_message(packet, context.auth_key, context.session.auth_key_id,
                                                  tg_mtproto_q_decrypted) != tg_mtproto_tl_status::ok)
        arrival.what = kind::unreadable;
    else if (header.session_id != context.session.session_id)
        arrival.what = kind::foreign;
    else
        tg_mtproto_sync_time_from_server(context, header.msg_id);
    return arrival;
}

bool tg_mtproto_unpack_message()
{
    const std::optional<tg_bytes_in> object = tg_chat_notify_gunzip(tg_mtproto_q_decrypted.body());
    return object && tg_mtproto_q_decrypted.replace_body(*object);
}

bool tg_mtproto_accept_message(tg_mtproto_auth_context& context, const tg_mtproto_report& report)
{
    tg_mtproto_decrypted_message& message = tg_mtproto_q_decrypted;
    tg_mtproto_ack_encrypted_message(context, message, report);
    if (!context.seen.take(message.header.msg_id) || !keep_new_messages(message, context.seen))
        return false;
    tg_mtproto_heed_refused_ack(context, message.body());
    answer_pings(context, message);
    if (context.listener != nullptr)
        context.listener->hear(message.body());
    return true;
}
