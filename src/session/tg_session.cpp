#include "tg_session.hpp"

#include <algorithm>
#include <ctime>

#include "tg_time.hpp"

tg_outcome tg_session::send(tg_bytes_in request, tg_mtproto_rpc_result& answer, std::string_view method)
{
    refusal_.clear();
    answer = {};
    if (is_in_step_ && has_no_link_)
        return tg_outcome::failed;
    tg_plain_text<96> label;
    tg_format(label, "mtproto %s", method);
    const tg_net_patience patience(patience_);
    const tg_outcome outcome = tg_ask(target, request, answer, {log, label});
    if (outcome == tg_outcome::refused)
        refusal_ = tg_mtproto_query_fail.view();
    has_no_link_ = !context.connected;
    return outcome;
}

std::int64_t tg_session::server_time() const
{
    return is_open ? std::int64_t{tg_mtproto_context_time(context)} : std::int64_t{std::time(nullptr)};
}

std::int64_t tg_session::local_time(std::int64_t server_seconds) const
{
    // A clock that is further from the service's than any time zone doesn't show local time.
    constexpr std::int64_t furthest = 15 * 3600;
    const std::int64_t skew = tg_mtproto_local_clock_skew();
    const std::int64_t ahead = context.time_offset - skew;
    const std::int64_t shift =
        ahead < -furthest || ahead > furthest ? tg_mtproto_display_delta(context.time_offset, skew) : ahead;
    return std::max(server_seconds - shift, std::int64_t{0});
}

tg_session_step::tg_session_step(tg_session& session, std::uint32_t seconds)
    : session_(session), patience_(std::exchange(session.patience_, seconds))
{
    session_.is_in_step_ = true;
    session_.has_no_link_ = false;
}

tg_session_step::~tg_session_step()
{
    session_.patience_ = patience_;
    session_.is_in_step_ = false;
}
