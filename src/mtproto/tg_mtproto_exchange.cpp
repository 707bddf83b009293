#include "tg_mtproto_exchange.hpp"

#include <ctime>

#include "tg_mtproto_message.hpp"
#include "tg_mtproto_pq.hpp"
#include "tg_mtproto_rsa.hpp"
#include "tg_mtproto_transport.hpp"
#include "tg_platform.hpp"

namespace {

using exchange = tg_mtproto_exchange;
using stage = tg_mtproto_exchange_stage;
constexpr auto ok = tg_mtproto_tl_status::ok;

bool draw(exchange& e, tg_bytes_out bytes)
{
    e.has_random = e.has_random && e.manner.random(bytes);
    return e.has_random;
}

bool draw_secrets(exchange& e)
{
    const tg_bytes_out secret = tg_bytes_out(e.secret).last(e.manner.secret_length);
    for (const tg_bytes_out bytes :
         {tg_bytes_out(e.nonces.nonce), tg_bytes_out(e.nonces.new_nonce), tg_bytes_out(e.rsa_padding),
          tg_bytes_out(e.temp_key), secret, tg_bytes_out(e.dh_padding), tg_bytes_out(e.session_id)})
        if (!draw(e, bytes))
            return false;
    // A short exponent is to have all of its bits.
    if (secret.size() < e.secret.size())
        secret[0] |= 0x80;
    return true;
}

// --- sending ---

template <std::size_t room, class function>
bool fill(tg_mtproto_exchange_buffer<room>& buffer, function write)
{
    tg_mtproto_tl_writer out{buffer.buffer};
    const bool done = write(out) == ok;
    buffer.length = out.length;
    return done;
}

template <class... values>
bool write_object(exchange& e, const values&... value)
{
    return fill(e.object, [&](tg_mtproto_tl_writer& out) { return tg_mtproto_tl_write(out, value...); });
}

// Messages before there is a session have ids with low words of their own.
template <std::uint32_t low_word>
bool write_message(exchange& e)
{
    tg_mtproto_auth_context& context = e.context;
    context.msg_id_floor =
        tg_mtproto_client_message_id(tg_mtproto_context_time(context), low_word, context.msg_id_floor);
    return fill(e.message, [&](tg_mtproto_tl_writer& out) {
        return tg_mtproto_write_plain_message(out, context.msg_id_floor, e.object.bytes());
    });
}

bool write_packet(exchange& e)
{
    return fill(e.packet,
                [&](tg_mtproto_tl_writer& out) { return tg_mtproto_write_abridged_packet(out, e.message.bytes()); });
}

bool write_first_packet(exchange& e)
{
    return fill(e.packet, [&](tg_mtproto_tl_writer& out) {
        const tg_mtproto_tl_status status = tg_mtproto_write_abridged_init(out);
        return status == ok ? tg_mtproto_write_abridged_packet(out, e.message.bytes()) : status;
    });
}

bool connect(exchange& e)
{
    tg_net_reason reason;
    const tg_net_status status = tg_net_connect(e.context.connection, e.host, e.port, reason);
    e.context.connected = status == tg_net_status::ok;
    e.detail = tg_net_status_name(status);
    return e.context.connected;
}

bool ask(exchange& e)
{
    tg_net_reason reason;
    std::uint32_t received = 0;
    tg_net_status status = tg_mtproto_send_all(e.context.connection, e.packet.bytes(), reason);
    if (status == tg_net_status::ok)
        status = tg_mtproto_recv_abridged_packet(
            e.context.connection, tg_bytes_out(e.answer.buffer).first(e.manner.longest_answer), received, reason);
    e.detail = tg_net_status_name(status);
    e.answer.length = status == tg_net_status::ok ? received : 0;
    return status == tg_net_status::ok;
}

// --- the exchange's steps ---

bool write_req_pq(exchange& e)
{
    return write_object(e, tg_id::req_pq_multi, e.nonces.nonce) && write_message<4>(e);
}

bool read_res_pq(exchange& e)
{
    const auto answer = tg_mtproto_parse_res_pq(e.answer.bytes());
    if (!answer || answer->nonce != e.nonces.nonce)
        return false;
    const auto factors = tg_mtproto_pq_factor(answer->pq);
    if (!factors)
        return false;
    e.res_pq = *answer;
    e.nonces.server_nonce = answer->server_nonce;
    tg_store_big(e.p.data(), factors->p);
    tg_store_big(e.q.data(), factors->q);
    return true;
}

bool choose_server_key(exchange& e)
{
    e.server_key = tg_mtproto_select_public_key(e.res_pq.fingerprints());
    return e.server_key != nullptr;
}

bool write_inner_data(exchange& e)
{
    tg_mtproto_tl_writer out{e.inner_data};
    const tg_mtproto_tl_status status =
        tg_mtproto_tl_write(out, tg_id::p_q_inner_data_dc, e.res_pq.pq, tg_bytes_in(e.p), tg_bytes_in(e.q),
                            e.nonces.nonce, e.nonces.server_nonce, e.nonces.new_nonce, e.dc_id);
    e.inner_data_length = out.length;
    return status == ok;
}

bool encrypt_inner_data(exchange& e)
{
    constexpr int tries = 32;
    const tg_bytes_in data = tg_bytes_in(e.inner_data).first(e.inner_data_length);
    for (int i = 0; i < tries; ++i) {
        if (tg_mtproto_rsa_pad(data, e.rsa_padding, e.temp_key, *e.server_key, e.encrypted_inner_data) == ok)
            return true;
        if (!draw(e, e.temp_key))
            return false;
    }
    return false;
}

bool write_req_dh(exchange& e)
{
    return write_object(e, tg_id::req_DH_params, e.nonces.nonce, e.nonces.server_nonce, tg_bytes_in(e.p),
                        tg_bytes_in(e.q), e.server_key->fingerprint, tg_bytes_in(e.encrypted_inner_data));
}

bool read_server_dh(exchange& e)
{
    tg_format(e.detail, "response-bytes %lu first-word 0x%08lx constructor 0x%08lx", e.answer.length, e.answer_word(0),
              e.answer_constructor());
    const auto answer = tg_mtproto_parse_server_dh_params_ok(e.answer.bytes());
    return answer && answer->nonce == e.nonces.nonce && answer->server_nonce == e.nonces.server_nonce &&
           tg_mtproto_decrypt_server_dh_inner_data(answer->encrypted_answer, e.nonces, e.server_dh);
}

bool check_server_dh(exchange& e)
{
    return tg_mtproto_check_dh_params(e.server_dh);
}

bool make_key(exchange& e)
{
    return tg_mtproto_build_client_dh_request(e.server_dh, e.nonces, e.secret, e.dh_padding, e.client_dh,
                                              e.context.auth_key);
}

bool write_client_dh(exchange& e)
{
    return write_object(e, tg_id::set_client_DH_params, e.nonces.nonce, e.nonces.server_nonce, e.client_dh.bytes());
}

bool read_last_answer(exchange& e)
{
    const auto answer = tg_mtproto_parse_set_client_dh_answer(e.answer.bytes());
    if (answer)
        e.last_answer = *answer;
    return answer.has_value();
}

bool begin_session(exchange& e)
{
    tg_mtproto_auth_context& context = e.context;
    tg_format(e.detail, "constructor 0x%08lx", e.last_answer.constructor);
    if (!tg_mtproto_verify_dh_gen_ok(e.last_answer, e.nonces, context.auth_key))
        return false;
    context.session = tg_mtproto_session_from_auth_key(static_cast<std::uint32_t>(e.dc_id), context.auth_key,
                                                       e.nonces.new_nonce, e.nonces.server_nonce, e.session_id);
    context.session.last_msg_id = context.msg_id_floor;
    context.time_offset =
        static_cast<std::int32_t>(std::int64_t{e.server_dh.server_time} - std::int64_t{std::time(nullptr)});
    return true;
}

constexpr std::string_view no_random = "secure-rng-unavailable";

// How each step fails in the words of each user, in the order of tg_mtproto_exchange_user. The
// detail of the failure takes the place of %s. A user's exchange ends where its words do.
struct step {
    bool (*take)(exchange&);
    std::array<std::string_view, 3> failure;
    stage reached = stage::untold;
};

constexpr step steps[] = {
    {draw_secrets, {no_random, no_random, no_random}, stage::progress},
    {write_req_pq, {"req-pq-build-failed", "req_pq-build-failed", "packet-build-failed"}},
    {write_first_packet,
     {"req-pq-transport-build-failed", "req_pq-transport-build-failed", "transport-build-failed"},
     stage::progress},
    {connect, {"connect-failed (%s)", "connect-failed (%s)", "connect-failed (%s)"}, stage::progress},
    {ask, {"req-pq-failed (%s)", "req_pq-failed (%s)", "transport-failed (%s)"}},
    {read_res_pq, {"res-pq-parse-failed", "resPQ-parse-failed"}},
    {choose_server_key, {"rsa-key-not-found", "rsa-key-not-found"}, stage::progress},
    {write_inner_data, {"inner-build-failed", "inner-build-failed"}},
    {encrypt_inner_data, {"rsa-pad-failed", "rsa-pad-failed"}},
    {write_req_dh, {"req-dh-build-failed", "req-dh-build-failed"}},
    {write_message<8>, {"req-dh-envelope-build-failed", "envelope-build-failed"}},
    {write_packet, {"req-dh-transport-build-failed", "transport-build-failed"}, stage::progress},
    {ask, {"req-dh-failed (%s)", "req-dh-failed (%s)"}, stage::dh_answered},
    {read_server_dh, {"server-dh-parse-failed %s", "server-dh-parse-failed"}, stage::dh_read},
    {check_server_dh, {"dh-params-check-failed", "dh-params-check-failed"}, stage::progress},
    {make_key, {"client-dh-build-failed", "client-dh-build-failed"}},
    {write_client_dh, {"set-client-dh-build-failed", "set-client-dh-build-failed"}},
    {write_message<12>, {"set-client-envelope-build-failed", "set-client-envelope-failed"}},
    {write_packet, {"set-client-transport-build-failed", "set-client-transport-build-failed"}, stage::progress},
    {ask, {"set-client-dh-failed (%s)", "set-client-dh-failed (%s)"}, stage::last_answered},
    {read_last_answer, {"dh-gen-not-ok", "set-client-dh-parse-failed"}},
    {begin_session, {"dh-gen-not-ok", "dh-gen-not-ok %s"}, stage::progress},
};

}  // namespace

std::uint32_t tg_mtproto_exchange::answer_word(std::size_t at) const
{
    const tg_bytes_in bytes = answer.bytes();
    return at + 4 <= bytes.size() ? tg_load_little<std::uint32_t>(bytes.data() + at) : 0;
}

bool tg_mtproto_run_exchange(tg_mtproto_exchange& e, const tg_mtproto_report& report)
{
    if (e.host.empty() || e.port.empty()) {
        report.line("invalid-arguments");
        return false;
    }
    const auto user = static_cast<std::size_t>(e.manner.user);
    for (const step& next : steps) {
        const std::string_view failure = next.failure[user];
        if (failure.empty())
            break;
        if (!next.take(e)) {
            report.line(e.has_random ? failure : no_random, e.detail);
            tg_mtproto_clear_auth_context(e.context);
            return false;
        }
        if (next.reached != stage::untold)
            e.manner.reached(e, next.reached, report);
    }
    return true;
}

void tg_mtproto_login_phase(std::FILE* log)
{
    tg_print(log, ".");
    std::fflush(log);
}

tg_mtproto_open_status tg_mtproto_open_auth_context(const tg_mtproto_request_target& target,
                                                    const tg_mtproto_report& report)
{
    // The exponent's 256 bits make the two powers eight times as fast as a full one would.
    static constexpr tg_mtproto_exchange_manner manner{
        tg_mtproto_exchange_user::login, tg_platform_random_bytes, 32, 1200,
        [](const exchange&, stage reached, const tg_mtproto_report& log) {
            if (reached == stage::progress)
                tg_mtproto_login_phase(log.log);
        }};
    const std::optional<std::int32_t> dc = tg_mtproto_parse_dc_id(target.dc_id);
    if (!dc) {
        report.line("invalid-arguments");
        return tg_mtproto_open_status::failed;
    }
    tg_mtproto_clear_auth_context(*target.context);
    tg_mtproto_login_phase(report.log);
    exchange e{manner, *target.context, target.host, target.port, *dc};
    return tg_mtproto_run_exchange(e, report) ? tg_mtproto_open_status::open : tg_mtproto_open_status::failed;
}
