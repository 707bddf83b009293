#include "tg_mtproto_pipe.hpp"

#include <algorithm>
#include <ctime>
#include <optional>

#include "tg_mtproto_container.hpp"
#include "tg_mtproto_notice.hpp"
#include "tg_mtproto_receive.hpp"
#include "tg_mtproto_wrapper.hpp"
#include "tg_scan.hpp"

namespace {

using status = tg_mtproto_pipe_status;

// A clock that was put back ends it too.
class time_limit {
public:
    explicit time_limit(std::uint32_t seconds) : seconds_(seconds) {}
    bool is_over() const { return static_cast<std::uint64_t>(std::time(nullptr) - begin_) > seconds_; }

private:
    std::uint32_t seconds_;
    std::int64_t begin_ = std::time(nullptr);
};

bool has_news(tg_mtproto_auth_context& context, std::uint32_t seconds)
{
    tg_net_reason reason;
    return tg_net_poll_readable(context.connection, reason, seconds) != tg_net_readable::no;
}

template <class... values>
status fail(const tg_mtproto_report& report, std::string_view format, const values&... arguments)
{
    report.line(format, arguments...);
    return status::failed;
}

status stop(const tg_mtproto_report& report)
{
    tg_mtproto_query_fail = "stopped while waiting";
    return fail(report, "user-break");
}

status fail_to_arrive(const tg_mtproto_arrival& arrival, const tg_mtproto_report& report)
{
    if (arrival.what == tg_mtproto_arrival::kind::unreadable) {
        tg_format(tg_mtproto_query_fail, "decrypt of %lu bytes", arrival.packet_length);
        return fail(report, "pipe-decrypt-failed");
    }
    if (arrival.what == tg_mtproto_arrival::kind::unknown_key) {
        tg_mtproto_query_fail = tg_mtproto_unknown_key_error;
        return fail(report, "auth-key-unknown");
    }
    const char* const reason = tg_net_status_name(arrival.status);
    tg_format(tg_mtproto_query_fail, "transport %s", reason);
    return fail(report, "pipe-transport-failed (%s)", reason);
}

bool is_refused(std::span<const std::uint64_t> window, tg_mtproto_auth_context& context)
{
    for (const std::uint64_t msg_id : window) {
        const std::optional<tg_mtproto_bad_msg> notice = tg_mtproto_find_bad_msg(tg_mtproto_q_decrypted.body(), msg_id);
        if (!notice)
            continue;
        (void)tg_mtproto_heed_bad_msg(context, *notice);
        tg_format(tg_mtproto_query_fail, "pipe bad-msg %lu", notice->error_code);
        return true;
    }
    return false;
}

bool is_answered(std::span<const std::uint64_t> window, tg_mtproto_window_answer& answer)
{
    const auto find = [](std::uint64_t msg_id) {
        return tg_mtproto_find_rpc_result(tg_mtproto_q_decrypted.body(), msg_id);
    };
    for (std::size_t i = 0; i < window.size(); ++i) {
        const std::optional<tg_mtproto_rpc_result> result = find(window[i]);
        if (!result)
            continue;
        const std::span<const std::uint64_t> later = window.subspan(i + 1);
        answer = {i, *result, std::any_of(later.begin(), later.end(), find)};
        return true;
    }
    return false;
}

}  // namespace

tg_mtproto_pipe_status tg_mtproto_pipe_send_query(const tg_mtproto_request_target& target, tg_bytes_in request,
                                                  std::uint64_t& msg_id, const tg_mtproto_report& report)
{
    const std::optional<std::uint32_t> api_id = tg_parse_decimal_ulong(target.api_id);
    if (!target.context->connected || !api_id || request.empty())
        return status::unusable;
    const tg_bytes_in wrapped = tg_mtproto_wrap_request(*api_id, request, tg_mtproto_updates_on(*target.context));
    if (wrapped.empty())
        return status::unusable;

    tg_mtproto_query_fail.clear();
    const std::optional<std::uint64_t> sent =
        tg_mtproto_send_request(*target.context, wrapped, report, {"pipe-build-failed", "pipe-send-failed (%s)"});
    if (!sent)
        return status::failed;
    msg_id = *sent;
    return status::done;
}

tg_mtproto_pipe_status tg_mtproto_recv_rpc_result_any(tg_mtproto_auth_context& context,
                                                      std::span<const std::uint64_t> window,
                                                      tg_mtproto_window_answer& answer, const tg_mtproto_report& report,
                                                      std::uint32_t seconds)
{
    answer = {};
    if (!context.connected || window.empty())
        return status::failed;
    // Whatever else arrives doesn't make the wait longer.
    const time_limit limit(seconds);
    do {
        if (!has_news(context, seconds))
            return tg_net_break_requested() ? stop(report) : status::silence;
        const tg_mtproto_arrival arrival = tg_mtproto_receive_message(context);
        switch (arrival.what) {
            case tg_mtproto_arrival::kind::message:
                break;
            case tg_mtproto_arrival::kind::foreign:
            case tg_mtproto_arrival::kind::silence:
                continue;
            case tg_mtproto_arrival::kind::broken:
            case tg_mtproto_arrival::kind::unreadable:
            case tg_mtproto_arrival::kind::unknown_key:
                return fail_to_arrive(arrival, report);
        }
        if (is_refused(window, context))
            return status::refused;
        if (!tg_mtproto_accept_message(context, report))
            continue;
        if (is_answered(window, answer))
            return status::done;

        const std::uint32_t constructor = tg_mtproto_constructor_of(tg_mtproto_q_decrypted.body());
        const tg_mtproto_message_kind kind = tg_mtproto_kind_of(constructor);
        if (kind == tg_mtproto_message_kind::packed || kind == tg_mtproto_message_kind::unknown) {
            tg_format(tg_mtproto_query_fail, "unexpected 0x%08lx", constructor);
            return fail(report, "pipe-unexpected constructor 0x%08lx", constructor);
        }
    } while (!limit.is_over());
    return status::silence;
}
