#include "tg_mtproto_query.hpp"

#include "tg_format.hpp"
#include "tg_mtproto_container.hpp"
#include "tg_mtproto_notice.hpp"
#include "tg_mtproto_receive.hpp"
#include "tg_mtproto_send.hpp"
#include "tg_mtproto_transport.hpp"
#include "tg_platform.hpp"

tg_plain_text<64> tg_mtproto_query_fail;

namespace {

constexpr std::uint32_t most_sends = 6;

// Nothing while the request goes on.
using ending = std::optional<tg_outcome>;

// One request on its way. It ends with its answer, a failure, a limit or the user's break; a
// notice that the server refused it sends it once more.
struct query {
    tg_mtproto_auth_context& context;
    const tg_bytes_in request;
    tg_mtproto_rpc_result& answer;
    const tg_mtproto_report report;
    const std::uint32_t packet_limit;
    const std::uint32_t idle_limit;

    std::uint64_t msg_id = 0;  // of the last send
    std::uint32_t sends = 0;
    // Since the last send.
    std::uint32_t packets = 0;
    std::int64_t sent_at = 0;  // in milliseconds

    tg_outcome run()
    {
        ending end = send();
        while (!end)
            end = receive();
        return *end;
    }

    ending send()
    {
        const std::optional<std::uint64_t> sent =
            tg_mtproto_send_request(context, request, report, {"encrypted-query-build-failed", "send-failed (%s)"});
        // An earlier send that was refused did arrive.
        if (!sent)
            return sends == 0 ? tg_outcome::failed : tg_outcome::no_answer;
        msg_id = *sent;
        packets = 0;
        sent_at = tg_platform_milliseconds();
        ++sends;
        // Nobody had to answer before.
        context.connection.silence = 0;
        return stop_when_asked();
    }

    ending receive()
    {
        const tg_mtproto_arrival arrival = tg_mtproto_receive_message(context);
        switch (arrival.what) {
            case tg_mtproto_arrival::kind::message:
                return read();
            case tg_mtproto_arrival::kind::foreign:
                return count_packet();
            case tg_mtproto_arrival::kind::silence:
                if (!tg_net_break_requested())
                    return context.connection.silence >= idle_limit ? fall_silent() : count_packet();
                tg_mtproto_query_fail = "stopped while waiting";
                return fail("user-break");
            case tg_mtproto_arrival::kind::unreadable:
                if (context.transport_error != 0)
                    tg_format(tg_mtproto_query_fail, "transport error %ld", context.transport_error);
                else
                    tg_format(tg_mtproto_query_fail, "decrypt %lu bytes", arrival.packet_length);
                return fail("encrypted-response-decrypt-failed");
            case tg_mtproto_arrival::kind::unknown_key:
                return lose_key();
            case tg_mtproto_arrival::kind::broken:
                break;
        }
        const char* const reason = tg_net_status_name(arrival.status);
        if (tg_mtproto_reply_too_big != 0)
            tg_format(tg_mtproto_query_fail, "reply %lu bytes", tg_mtproto_reply_too_big);
        else
            tg_format(tg_mtproto_query_fail, "transport %s", reason);
        return fail("transport-failed (%s)", reason);
    }

    // The service has no key to encrypt an answer with.
    ending lose_key()
    {
        static std::array<std::uint8_t, 32> error;
        constexpr std::uint32_t unauthorized = 401;
        tg_mtproto_tl_writer out{error};
        (void)tg_mtproto_tl_write(out, unauthorized, tg_mtproto_unknown_key_error);
        answer = {msg_id, tg_id::rpc_error, out.written()};
        tg_mtproto_close_auth_context(context);
        return tg_outcome::answered;
    }

    ending read()
    {
        const bool was_packed = tg_mtproto_unpack_message();
        const tg_bytes_in body = tg_mtproto_q_decrypted.body();
        if (const std::optional<tg_mtproto_bad_msg> notice = tg_mtproto_find_bad_msg(body, msg_id))
            return heed(*notice);
        if (const ending stopped = stop_when_asked())
            return stopped;
        if (!tg_mtproto_accept_message(context, report))
            return count_packet();
        const std::optional<tg_mtproto_rpc_result> result = tg_mtproto_find_rpc_result(body, msg_id);
        if (!result)
            return pass_by(tg_mtproto_constructor_of(body), was_packed);
        answer = *result;
        return tg_outcome::answered;
    }

    ending heed(const tg_mtproto_bad_msg& notice)
    {
        if (!tg_mtproto_heed_bad_msg(context, notice))
            return fail("bad-msg error-code %lu", notice.error_code);
        if (sends < most_sends)
            return send();
        report.line("bad-msg-retry-failed");
        return tg_outcome::no_answer;
    }

    // A message without the answer.
    ending pass_by(std::uint32_t constructor, bool was_packed)
    {
        switch (tg_mtproto_kind_of(constructor)) {
            case tg_mtproto_message_kind::result:
                tg_mtproto_query_fail = was_packed ? "gzipped rpc result" : "stale rpc result";
                return give_up();
            case tg_mtproto_message_kind::packed:
            case tg_mtproto_message_kind::news:
            case tg_mtproto_message_kind::note:
                return wait_on();
            case tg_mtproto_message_kind::unknown:
                break;
        }
        return was_packed ? count_packet() : fail("encrypted-response-unexpected constructor 0x%08lx", constructor);
    }

    // Others may write for ever, while the answer was lost.
    ending wait_on()
    {
        constexpr std::int64_t longest = 60'000;
        return tg_platform_milliseconds() - sent_at < longest ? std::nullopt : give_up();
    }

    ending count_packet()
    {
        ++packets;
        return packets < packet_limit ? std::nullopt : give_up();
    }

    ending fall_silent()
    {
        tg_format(tg_mtproto_query_fail, "no data for %lus", idle_limit);
        return give_up();
    }

    ending give_up()
    {
        if (tg_mtproto_query_fail.empty())
            tg_format(tg_mtproto_query_fail, "no rpc result in %u tries", sends);
        report.line("rpc-response-not-received");
        return tg_outcome::no_answer;
    }

    ending stop_when_asked() { return tg_platform_break_pending() ? fail("user-break") : std::nullopt; }

    template <class... values>
    ending fail(std::string_view format, const values&... arguments)
    {
        report.line(format, arguments...);
        return tg_outcome::no_answer;
    }
};

}  // namespace

std::optional<std::uint64_t> tg_mtproto_send_request(tg_mtproto_auth_context& context, tg_bytes_in request,
                                                     const tg_mtproto_report& report,
                                                     const tg_mtproto_send_complaints& complaints)
{
    const tg_mtproto_sending sending = tg_mtproto_send_message(context, request, tg_mtproto_purpose::request);
    switch (sending.outcome) {
        case tg_mtproto_sending::result::sent:
            return sending.msg_id;
        case tg_mtproto_sending::result::too_large:
            report.line(complaints.too_large);
            break;
        case tg_mtproto_sending::result::failed:
            tg_format(tg_mtproto_query_fail, "send %s", tg_net_status_name(sending.status));
            report.line(complaints.failed, tg_net_status_name(sending.status));
            break;
    }
    return std::nullopt;
}

tg_outcome tg_mtproto_send_encrypted_query_limited(tg_mtproto_auth_context& context, tg_bytes_in request,
                                                   tg_mtproto_rpc_result& answer, const tg_mtproto_report& report,
                                                   std::uint32_t packet_limit, std::uint32_t idle_limit)
{
    if (!context.connected || request.empty())
        return tg_outcome::failed;
    tg_mtproto_query_fail.clear();
    tg_mtproto_reply_too_big = 0;
    return query{context, request, answer, report, packet_limit, idle_limit}.run();
}
