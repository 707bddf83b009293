/*
 * Answers what the user asks about his own account: the profile and its changes, the list of
 * devices, and logging the others out. Each call gives up before any request when the session
 * isn't open, then sends one request and turns its answer into an outcome, a filled structure or
 * text. The calls don't build on each other, so their order is free.
 */
#include "tg_own_account.hpp"

#include "tg_account.hpp"
#include "tg_locale.hpp"
#include "tg_log.hpp"
#include "tg_login_requests.hpp"

tg_outcome tg_gui_session_profile(tg_session& session, tg_user_profile& profile)
{
    if (!session.is_open)
        return tg_outcome::failed;
    tg_mtproto_rpc_result answer;
    const tg_outcome outcome =
        session.ask(answer, "users.getFullUser(self)", tg_mtproto_build_users_get_full_user_self);
    if (outcome != tg_outcome::answered)
        return outcome;
    // An answer that can't be read counts as no answer, so `answered` also means that `profile`
    // could be read.
    return tg_mtproto_parse_user_profile(answer, profile) ? outcome : tg_outcome::no_answer;
}

tg_outcome tg_gui_session_set_profile(tg_session& session, const tg_profile_change& change)
{
    if (!session.is_open)
        return tg_outcome::failed;
    const tg_outcome outcome = session.tell("account.updateProfile", tg_mtproto_build_account_update_profile, change);
    tg_gui_log(outcome == tg_outcome::answered ? "profile: changed" : "profile: not changed");
    return outcome;
}

std::optional<std::uint32_t> tg_gui_session_devices(tg_session& session, tg_utf8_text<2400>& list,
                                                    tg_device_lines lines)
{
    list.clear();
    if (!session.is_open)
        return std::nullopt;
    tg_mtproto_rpc_result answer;
    tg_device_list devices;
    // The tests run in this order because `devices` can only be read from an answer that came. A
    // list without a device is treated as a failure, so the caller never gets a count of 0.
    if (session.ask(answer, "account.getAuthorizations", tg_mtproto_build_account_get_authorizations) !=
            tg_outcome::answered ||
        !tg_read_devices(answer, devices) || devices.count == 0) {
        tg_gui_log("devices: Telegram did not say where the account is");
        return std::nullopt;
    }
    const std::int64_t now = session.server_time();
    const std::int64_t local_now = session.local_time(now);
    // `to_utc` is what must be added to local time to get back to the server's: with a local clock
    // 7200 ahead, it is -7200.
    list = tg_devices_text(devices.all(), {.to_utc = now - local_now,
                                           .now = local_now,
                                           .this_device = tg_locale_utf8(tg_str(1829, "this device")),
                                           .two_lines = lines == tg_device_lines::two_each});
    // `devices` may hold fewer than Telegram counts: with 30 in `total` and 20 in `count`, the
    // text ends in dots and 30 is returned.
    if (devices.total > devices.count)
        list.append("\n...");
    tg_gui_log("devices: read");
    return devices.total;
}

tg_outcome tg_gui_session_devices_end_others(tg_session& session)
{
    if (!session.is_open)
        return tg_outcome::failed;
    tg_mtproto_rpc_result answer;
    tg_outcome outcome = session.ask(answer, "auth.resetAuthorizations", tg_mtproto_build_auth_reset_authorizations);
    // Telegram can answer the request and still say no, so anything but a plain true becomes a
    // refusal.
    if (outcome == tg_outcome::answered && answer.result_constructor != tg_tl_bool_true)
        outcome = tg_outcome::refused;
    tg_gui_log(outcome == tg_outcome::answered ? "devices: the others are logged out"
                                               : "devices: the others could not be logged out");
    return outcome;
}
