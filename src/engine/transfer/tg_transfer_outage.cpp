/*
 * Decides how long a transfer keeps looking for a lost connection, and over which one it goes on.
 * A failed try leads to `goes_on`, which counts it and sets the pause before the next; the
 * transfer calls `end` once a connection was found again.
 */
#include "tg_transfer_outage.hpp"

#include <algorithm>

#include "tg_mtproto_saved_query.hpp"
#include "tg_net.hpp"
#include "tg_platform.hpp"

bool tg_transfer_outage::goes_on(tg_transfer_pause& pause)
{
    constexpr std::int64_t longest = std::int64_t{1000} * tg_transfer_pause::longest;
    constexpr std::uint32_t most_doublings = 6;
    const std::int64_t now = tg_platform_milliseconds();
    if (tries_ == 0)
        began_ = now;
    const bool is_login_over =
        !tg_gui_closed_reason.empty() || tg_mtproto_rpc_error_ends_session(tg_mtproto_query_fail);
    const bool is_seen = has_link_.has_value();
    if (is_login_over || (!is_seen && (tg_net_break_requested() || now - began_ >= longest)))
        return false;
    // Capped at six, which gives 25 << 5 = 800 moments or 32 seconds for each later pause.
    tries_ = std::min(tries_ + 1, most_doublings);
    pause.begin_after(tries_);
    return true;
}

bool tg_transfer_outage::awaits_link(const tg_mtproto_auth_context& channel) const
{
    const bool is_known = !has_link_.value_or(true) && tg_gui_closed_reason.empty();
    if (!is_known || (channel.connected && !lasts()))
        return false;
    tg_platform_sleep_moment();
    return true;
}

void tg_transfer_outage::note_silence(const tg_mtproto_auth_context& ended)
{
    // Grows only when the limit was reached: 30, 60, 120, 240, 480 and then 600 seconds.
    if (ended.connection.silence >= longest_silence_)
        longest_silence_ = std::min(2 * longest_silence_, tg_transfer_pause::longest);
}

bool tg_found_no_link(tg_outcome outcome, const tg_mtproto_request_target& asked)
{
    const tg_mtproto_auth_context& channel = *asked.context;
    // An unwanted connection, or one silent up to its limit, doesn't count as a missing link.
    const bool has_ended = outcome == tg_outcome::no_answer && !channel.connected && !channel.is_unwanted;
    return outcome == tg_outcome::failed || (has_ended && channel.connection.silence < asked.idle_limit);
}

const tg_mtproto_request_target& tg_files_after(const tg_mtproto_request_target& failed,
                                                const tg_mtproto_op_context& home)
{
    return failed.context != home.context && home.context->connected ? home : home.for_files();
}
