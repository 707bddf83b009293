#include "tg_mtproto_context.hpp"

#include <algorithm>
#include <ctime>

#include "tg_mtproto_message.hpp"
#include "tg_mtproto_transport.hpp"
#include "tg_platform.hpp"
#include "tg_scan.hpp"

namespace {

// The first byte on a new connection names the transport.
bool begin_transport(tg_net_connection& connection, const tg_mtproto_report& report)
{
    std::array<std::uint8_t, 1> bytes{};
    tg_mtproto_tl_writer out{bytes};
    if (tg_mtproto_write_abridged_init(out) != tg_mtproto_tl_status::ok) {
        report.line("transport-init-build-failed");
        return false;
    }
    tg_net_reason reason;
    const tg_net_status status = tg_mtproto_send_all(connection, out.written(), reason);
    if (status != tg_net_status::ok)
        report.line("transport-init-failed (%s)", tg_net_status_name(status));
    return status == tg_net_status::ok;
}

// Each connection is a session of its own on the saved key.
void begin_session(tg_mtproto_auth_context& context)
{
    // Whatever the file says of it.
    context.session.auth_key_id = tg_mtproto_auth_key_id(context.auth_key);
    tg_mtproto_probe_random(context.session.session_id);
    context.session.seq_no = 1;
    context.msg_id_floor = 0;
    context.server_msg_id = 0;
    context.seen.forget();
    tg_mtproto_next_message_id(context, tg_mtproto_purpose::opening);
}

}  // namespace

bool tg_mtproto_seen_messages::take(std::uint64_t msg_id)
{
    std::uint64_t& oldest = *std::ranges::min_element(ids_);
    if (msg_id <= oldest || std::ranges::find(ids_, msg_id) != ids_.end())
        return false;
    oldest = msg_id;
    return true;
}

bool tg_mtproto_request_target::aim_at(std::uint32_t dc)
{
    constexpr std::string_view numbers = "12345";
    const tg_mtproto_dc_option* const known = tg_mtproto_dc_by_id(dc);
    if (known == nullptr)
        return false;
    host = known->address;
    port = tg_mtproto_dc_port();
    dc_id = numbers.substr(dc - 1, 1);
    return true;
}

std::uint32_t tg_mtproto_request_target::dc() const
{
    const std::optional<std::uint32_t> number = tg_parse_decimal_ulong(dc_id);
    return number && tg_mtproto_dc_by_id(*number) != nullptr ? *number : 0;
}

tg_mtproto_open_status tg_mtproto_load_auth_context(const tg_mtproto_request_target& target,
                                                    const tg_mtproto_report& report)
{
    if (target.host.empty() || target.port.empty() || target.auth_file == nullptr || *target.auth_file == '\0') {
        report.line("invalid-arguments");
        return tg_mtproto_open_status::failed;
    }
    tg_mtproto_auth_context& context = *target.context;
    // What was learnt of the server's clock holds on the next connection too.
    const std::int32_t time_offset = context.time_offset;
    tg_mtproto_clear_auth_context(context);
    context.time_offset = time_offset;
    const tg_mtproto_session_status loaded =
        tg_mtproto_session_load_authorization(target.auth_file, context.session, context.auth_key);
    if (loaded != tg_mtproto_session_status::ok) {
        report.line("auth-file-load-failed (%s)", tg_mtproto_session_status_name(loaded));
        return tg_mtproto_open_status::failed;
    }
    begin_session(context);

    tg_net_reason reason;
    const tg_net_status status = tg_net_connect(context.connection, target.host, target.port, reason);
    if (status != tg_net_status::ok) {
        report.line("connect-failed (%s)", tg_net_status_name(status));
        return tg_mtproto_open_status::failed;
    }
    context.connected = true;
    if (!begin_transport(context.connection, report)) {
        tg_mtproto_close_auth_context(context);
        return tg_mtproto_open_status::failed;
    }
    return tg_mtproto_open_status::open;
}

tg_mtproto_open_status tg_mtproto_ensure_saved_auth_context(const tg_mtproto_request_target& target,
                                                            const tg_mtproto_report& report)
{
    tg_mtproto_auth_context& context = *target.context;
    const std::optional<std::int32_t> wanted = tg_mtproto_parse_dc_id(target.dc_id);
    if (!wanted) {
        report.line("invalid-arguments");
        return tg_mtproto_open_status::failed;
    }
    if (context.connected)
        return tg_mtproto_open_status::open;
    if (tg_mtproto_load_auth_context(target, report) != tg_mtproto_open_status::open)
        return tg_mtproto_open_status::failed;

    const auto wanted_dc = static_cast<std::uint32_t>(*wanted);
    const std::uint32_t dc = context.session.dc_id;
    if (wanted_dc != 0 && (dc == 0 || dc == wanted_dc))
        return tg_mtproto_open_status::open;
    if (wanted_dc != 0)
        report.line("auth-dc-mismatch auth-file-dc %lu requested-dc %lu", dc, wanted_dc);
    tg_mtproto_close_auth_context(context);
    return tg_mtproto_open_status::failed;
}

void tg_mtproto_close_auth_context(tg_mtproto_auth_context& context)
{
    if (context.connected)
        tg_net_close(context.connection);
    context.connected = false;
}

void tg_mtproto_clear_auth_context(tg_mtproto_auth_context& context)
{
    tg_mtproto_close_auth_context(context);
    context.session = {};
    context.transport_error = 0;
    context.msg_id_floor = 0;
    context.server_msg_id = 0;
    context.seen.forget();
    context.auth_key.wipe();
    context.time_offset = 0;
}

std::optional<std::int32_t> tg_mtproto_parse_dc_id(std::string_view text)
{
    constexpr std::string_view test = "test:";
    constexpr std::uint32_t first_test_dc = 10000;
    constexpr std::uint32_t largest = 100000;

    if (text.starts_with(test)) {
        const std::optional<std::uint32_t> number = tg_parse_decimal_ulong(text.substr(test.size()));
        if (!number || *number == 0 || *number >= first_test_dc)
            return std::nullopt;
        return static_cast<std::int32_t>(first_test_dc + *number);
    }
    const bool negative = text.starts_with('-');
    if (negative || text.starts_with('+'))
        text.remove_prefix(1);
    const std::optional<std::uint32_t> number = tg_parse_decimal_ulong(text);
    if (!number || *number > largest)
        return std::nullopt;
    return negative ? -static_cast<std::int32_t>(*number) : static_cast<std::int32_t>(*number);
}

const tg_mtproto_dc_option* tg_mtproto_dc_by_id(std::uint32_t id)
{
    const auto* const found = std::find_if(tg_mtproto_dc_options.begin(), tg_mtproto_dc_options.end(),
                                           [id](const tg_mtproto_dc_option& option) { return option.id == id; });
    return found != tg_mtproto_dc_options.end() ? found : nullptr;
}

void tg_mtproto_probe_random(tg_bytes_out buffer)
{
    if (tg_platform_random_bytes(buffer))
        return;
    static auto state = static_cast<std::uint32_t>(std::time(nullptr));
    for (std::uint8_t& byte : buffer) {
        state = state * 1103515245 + 12345;
        byte = static_cast<std::uint8_t>(state >> 16);
    }
}

std::uint32_t tg_mtproto_context_time(const tg_mtproto_auth_context& context)
{
    const std::int64_t seconds = std::int64_t{std::time(nullptr)} + context.time_offset;
    return static_cast<std::uint32_t>(std::max(seconds, std::int64_t{0}));
}

void tg_mtproto_sync_time_from_server(tg_mtproto_auth_context& context, std::uint64_t server_msg_id)
{
    const std::uint64_t server_seconds = server_msg_id >> 32;
    if (server_seconds == 0 || server_msg_id <= context.server_msg_id)
        return;
    context.server_msg_id = server_msg_id;
    context.time_offset =
        static_cast<std::int32_t>(static_cast<std::int64_t>(server_seconds) - std::int64_t{std::time(nullptr)});
    if (server_msg_id > context.msg_id_floor)
        context.msg_id_floor = context.session.last_msg_id = server_msg_id;
}

std::uint64_t tg_mtproto_next_message_id(tg_mtproto_auth_context& context, tg_mtproto_purpose purpose)
{
    const std::uint64_t id = tg_mtproto_client_message_id(tg_mtproto_context_time(context),
                                                          static_cast<std::uint32_t>(purpose), context.msg_id_floor);
    context.msg_id_floor = context.session.last_msg_id = id;
    return id;
}
