#include "tg_mtproto_probe.hpp"

#include "tg_guard.hpp"
#include "tg_mtproto_container.hpp"
#include "tg_mtproto_exchange.hpp"
#include "tg_mtproto_notice.hpp"
#include "tg_mtproto_pq.hpp"
#include "tg_mtproto_receive.hpp"
#include "tg_mtproto_send.hpp"

namespace {

using stage = tg_mtproto_exchange_stage;

constexpr int done = 0;
constexpr int failed = 2;

bool random(tg_bytes_out buffer)
{
    tg_mtproto_probe_random(buffer);
    return true;
}

// --- the first answer ---

int tell_res_pq(const tg_mtproto_exchange& exchange, const tg_mtproto_report& report)
{
    report.line("received %lu bytes, constructor 0x%08lx", exchange.answer.length, exchange.answer_constructor());
    if (exchange.answer_constructor() != tg_id::resPQ)
        return failed;
    const auto answer = tg_mtproto_parse_res_pq(exchange.answer.bytes());
    if (!answer || answer->nonce != exchange.nonces.nonce) {
        report.line("resPQ-parse-failed");
        return failed;
    }
    report.line("pq-bytes %lu, fingerprints %u", answer->pq.size(), answer->fingerprint_count);
    for (std::uint32_t i = 0; i < answer->fingerprint_count; ++i) {
        const std::uint64_t fingerprint = answer->fingerprint_list[i];
        report.line("fingerprint[%u] 0x%08lx%08lx", i, fingerprint >> 32, fingerprint & 0xFFFFFFFF);
    }
    const auto factors = tg_mtproto_pq_factor(answer->pq);
    if (!factors) {
        report.line("pq-factor-failed");
        return failed;
    }
    report.line("p %lu q %lu", factors->p, factors->q);
    return done;
}

// --- the whole exchange, and a ping ---

void tell_stage(const tg_mtproto_exchange& exchange, stage reached, const tg_mtproto_report& report)
{
    const tg_mtproto_server_dh_inner& server = exchange.server_dh;
    if (reached == stage::dh_answered)
        report.line("received %lu bytes, constructor 0x%08lx", exchange.answer.length, exchange.answer_constructor());
    else if (reached == stage::dh_read)
        report.line("g %lu, dh_prime %lu bytes, g_a %lu bytes, server_time %lu", server.g, server.dh_prime_length,
                    server.g_a_length, server.server_time);
    else if (reached == stage::last_answered)
        report.line("final received %lu bytes, constructor 0x%08lx", exchange.answer.length,
                    exchange.answer_constructor());
}

bool send_ping(tg_mtproto_auth_context& context, std::uint64_t ping_id, const tg_mtproto_report& report)
{
    std::array<std::uint8_t, 12> body;
    tg_mtproto_tl_writer out{body};
    if (tg_mtproto_tl_write(out, tg_id::ping, ping_id) != tg_mtproto_tl_status::ok) {
        report.line("ping-build-failed");
        return false;
    }
    const tg_mtproto_sending sending = tg_mtproto_send_message(context, out.written(), tg_mtproto_purpose::request);
    if (sending.outcome == tg_mtproto_sending::result::too_large)
        report.line("encrypted-ping-build-failed");
    else if (sending.outcome == tg_mtproto_sending::result::failed)
        report.line("encrypted-ping-failed (%s)", tg_net_status_name(sending.status));
    return sending.outcome == tg_mtproto_sending::result::sent;
}

int receive_pong(tg_mtproto_auth_context& context, std::uint64_t ping_id, const tg_mtproto_report& report)
{
    using kind = tg_mtproto_arrival::kind;
    const tg_mtproto_arrival arrival = tg_mtproto_receive_message(context);
    if (arrival.what == kind::silence || arrival.what == kind::broken) {
        report.line("encrypted-ping-failed (%s)", tg_net_status_name(arrival.status));
        return failed;
    }
    if (arrival.what == kind::unreadable || arrival.what == kind::unknown_key) {
        report.line("encrypted-response-decrypt-failed");
        return failed;
    }
    const tg_bytes_in body = tg_mtproto_q_decrypted.body();
    const std::uint32_t constructor = tg_mtproto_constructor_of(body);
    report.line("encrypted response %lu bytes, constructor 0x%08lx", body.size(), constructor);
    if (arrival.what == kind::message && tg_mtproto_body_is_expected_pong(body, ping_id)) {
        report.line("encrypted ping pong ok");
        return done;
    }
    report.line(constructor == tg_id::bad_server_salt ? "bad_server_salt received"
                                                      : "encrypted-ping-unexpected-response");
    return failed;
}

}  // namespace

int tg_mtproto_req_pq_probe(std::string_view host, std::string_view port, std::FILE* out)
{
    static constexpr tg_mtproto_exchange_manner manner{tg_mtproto_exchange_user::pq_probe, random, 256, 1024,
                                                       tell_stage};
    const tg_mtproto_report report{out, "mtproto req_pq probe"};
    tg_mtproto_auth_context context;
    tg_mtproto_exchange exchange{manner, context, host, port, 0};
    if (!tg_mtproto_run_exchange(exchange, report))
        return failed;
    tg_mtproto_close_auth_context(context);
    return tell_res_pq(exchange, report);
}

int tg_mtproto_req_dh_probe(std::string_view host, std::string_view port, std::string_view dc_id, std::FILE* out)
{
    static constexpr tg_mtproto_exchange_manner manner{tg_mtproto_exchange_user::dh_probe, random, 256, 1200,
                                                       tell_stage};
    const tg_mtproto_report report{out, "mtproto req_DH_params probe"};
    const std::optional<std::int32_t> dc = tg_mtproto_parse_dc_id(dc_id);
    if (!dc) {
        report.line("invalid-arguments");
        return failed;
    }
    tg_mtproto_auth_context context;
    const tg_at_scope_end close([&context] { tg_mtproto_close_auth_context(context); });
    tg_mtproto_exchange exchange{manner, context, host, port, *dc};
    if (!tg_mtproto_run_exchange(exchange, report))
        return failed;
    report.line("dh_gen_ok, auth_key derived in memory only");

    std::array<std::uint8_t, 8> ping_id;
    tg_mtproto_probe_random(ping_id);
    const auto id = tg_load_little<std::uint64_t>(ping_id.data());
    return send_ping(context, id, report) ? receive_pong(context, id, report) : failed;
}
