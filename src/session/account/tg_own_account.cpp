#include "tg_own_account.hpp"

#include "tg_account.hpp"
#include "tg_gui_text.hpp"
#include "tg_locale.hpp"
#include "tg_log.hpp"
#include "tg_markdown_to_send.hpp"

namespace {

constexpr std::uint32_t patience = 10;

// What was typed, as requests take it.
class typed_text {
public:
    typed_text(const tg_session& session, const std::optional<std::string_view>& typed)
    {
        if (typed)
            text_ = tg_utf8_of_typed(session, *typed, room_);
    }
    typed_text(const typed_text&) = delete;
    typed_text& operator=(const typed_text&) = delete;

    operator std::optional<std::string_view>() const { return text_; }

private:
    std::array<char, 1024> room_;
    std::optional<std::string_view> text_;
};

}  // namespace

tg_outcome tg_gui_session_profile(tg_session& session, tg_own_profile& profile)
{
    if (!session.is_open)
        return tg_outcome::failed;
    const tg_net_patience wait(patience);
    tg_user_profile told;
    const tg_outcome outcome = tg_mtproto_profile_fetch_on_context(session.target, told, session.log);
    if (outcome != tg_outcome::answered)
        return outcome;
    tg_gui_driver_text_from_utf8(profile.first_name, told.user.first_name);
    tg_gui_driver_text_from_utf8(profile.last_name, told.user.last_name);
    tg_gui_driver_text_from_utf8(profile.about, told.about);
    return outcome;
}

tg_profile_changed tg_gui_session_set_profile(tg_session& session, const tg_own_profile_change& change)
{
    if (!session.is_open)
        return tg_profile_changed::failed;
    const typed_text first_name(session, change.first_name);
    const typed_text last_name(session, change.last_name);
    const typed_text about(session, change.about);
    const tg_net_patience wait(patience);
    const tg_outcome outcome =
        tg_mtproto_profile_set_on_context(session.target, {first_name, last_name, about}, session.log);
    if (outcome == tg_outcome::refused && tg_mtproto_query_fail == "ABOUT_TOO_LONG")
        return tg_profile_changed::about_too_long;
    tg_gui_log(outcome == tg_outcome::answered ? "profile: changed" : "profile: not changed");
    return outcome == tg_outcome::answered ? tg_profile_changed::done : tg_profile_changed::failed;
}

std::optional<std::uint32_t> tg_gui_session_devices(tg_session& session, tg_display_text<2400>& list)
{
    list.clear();
    if (!session.is_open)
        return std::nullopt;
    const tg_net_patience wait(patience);
    tg_device_list devices;
    if (tg_mtproto_devices_fetch_on_context(session.target, devices, session.log) != tg_outcome::answered ||
        devices.count == 0) {
        tg_gui_log("devices: Telegram did not say where the account is");
        return std::nullopt;
    }
    const std::int64_t now = session.server_time();
    const std::int64_t local_now = session.local_time(now);
    tg_gui_driver_text_from_utf8(
        list, tg_devices_text(devices.all(), {.to_utc = now - local_now,
                                              .now = local_now,
                                              .this_device = tg_locale_utf8(tg_str(1829, "this device")),
                                              .two_lines = true}));
    tg_gui_log("devices: read");
    return devices.count;
}

tg_outcome tg_gui_session_devices_end_others(tg_session& session)
{
    if (!session.is_open)
        return tg_outcome::failed;
    const tg_net_patience wait(patience);
    const tg_outcome outcome = tg_mtproto_devices_end_others_on_context(session.target, session.log);
    tg_gui_log(outcome == tg_outcome::answered ? "devices: the others are logged out"
                                               : "devices: the others could not be logged out");
    return outcome;
}
