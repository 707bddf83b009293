/*
 * Asks the service about the account's profile and its logged-in devices, changes the profile,
 * ends the other logins and writes the device list as text. Each request function builds its
 * request, sends it through tg_ask and hands on an outcome other than answered as it came. A
 * profile or device list that can't be parsed turns into no_answer. tg_devices_text needs no
 * connection: it joins what device_text makes of the entries.
 */
#include "tg_account.hpp"

#include <algorithm>

#include "tg_ask.hpp"
#include "tg_login_requests.hpp"
#include "tg_time.hpp"

namespace {

constexpr std::int64_t day = 86400;

// The time of today, or another day's date. Empty for a device that never did anything.
tg_plain_text<8> last_use(const tg_device_entry& device, const tg_devices_style& style)
{
    tg_plain_text<8> text;
    if (device.date_active == 0)
        return text;
    const std::int64_t active = device.date_active;
    // to_utc is added to local time, so it is subtracted here: two hours east of UTC it is -7200,
    // and 1000000 becomes 1007200. The test keeps the result above zero.
    const std::int64_t local = active > style.to_utc ? active - style.to_utc : active;
    if (local / day == style.now / day) {
        // 1007200 leaves 56800 seconds of its day, which gives 15:46.
        tg_format(text, "%02u:%02u", local % day / 3600, local % 3600 / 60);
    } else {
        const tg_civil_date date = tg_later_civil(local / day);
        tg_format(text, "%02u/%02u", date.day, date.month);
    }
    return text;
}

tg_utf8_text<320> device_text(const tg_device_entry& device, const tg_devices_style& style)
{
    tg_utf8_text<320> text;
    tg_format(text, "%c %s", device.current ? '*' : ' ', device.app.empty() ? "?" : device.app.view());
    // An empty part takes its separators with it, so an unknown system leaves no empty brackets.
    const auto append = [&text](std::string_view before, std::string_view part, std::string_view behind = "") {
        if (part.empty())
            return;
        text.append(before);
        text.append(part);
        text.append(behind);
    };
    append(", ", device.device);
    append(" (", device.system, ")");

    const tg_utf8_text<25> note(device.current ? style.this_device : last_use(device, style).view());
    const bool begins_line = style.two_lines && !(device.country.empty() && note.empty());
    if (begins_line)
        text.append("\n    ");
    append(begins_line ? "" : ", ", device.country);
    // The colon parts the note from the country; on a second line without a country the note comes
    // first and needs none.
    append(begins_line && device.country.empty() ? "" : ": ", note);
    return text;
}

}  // namespace

tg_outcome tg_mtproto_profile_fetch_on_context(const tg_mtproto_request_target& target, tg_user_profile& profile,
                                               std::FILE* log)
{
    const tg_request<16> request(tg_mtproto_build_users_get_full_user_self);
    tg_mtproto_rpc_result answer;
    const tg_outcome result = tg_ask(target, request, answer, {log, "mtproto users.getFullUser(self)"});
    if (result != tg_outcome::answered)
        return result;
    return tg_mtproto_parse_user_profile(answer, profile) ? result : tg_outcome::no_answer;
}

tg_outcome tg_mtproto_profile_set_on_context(const tg_mtproto_request_target& target, const tg_profile_change& change,
                                             std::FILE* log)
{
    const tg_request<640> request(tg_mtproto_build_account_update_profile, change);
    return tg_ask(target, request, {log, "mtproto account.updateProfile"});
}

bool tg_read_devices(const tg_mtproto_rpc_result& answer, tg_device_list& devices)
{
    const std::optional<std::uint32_t> count = tg_mtproto_parse_authorizations(answer, devices.entries);
    devices.total = count.value_or(0);
    // The service may know more devices than entries can hold: 15 give a total of 15 and a count
    // of 12.
    devices.count = std::min(devices.total, static_cast<std::uint32_t>(devices.entries.size()));
    return count.has_value();
}

tg_outcome tg_mtproto_devices_fetch_on_context(const tg_mtproto_request_target& target, tg_device_list& devices,
                                               std::FILE* log)
{
    // Cleared first, so that a failed request doesn't leave the devices of an earlier one in the
    // list.
    devices.count = 0;
    const tg_request<16> request(tg_mtproto_build_account_get_authorizations);
    tg_mtproto_rpc_result answer;
    const tg_outcome result = tg_ask(target, request, answer, {log, "mtproto account.getAuthorizations"});
    if (result != tg_outcome::answered)
        return result;
    return tg_read_devices(answer, devices) ? result : tg_outcome::no_answer;
}

tg_outcome tg_mtproto_devices_end_others_on_context(const tg_mtproto_request_target& target, std::FILE* log)
{
    const tg_request<16> request(tg_mtproto_build_auth_reset_authorizations);
    tg_mtproto_rpc_result answer;
    const tg_outcome result = tg_ask(target, request, answer, {log, "mtproto auth.resetAuthorizations"});
    // The service answers with a Bool, so an answer that isn't true counts as refused.
    return result == tg_outcome::answered && answer.result_constructor != tg_tl_bool_true ? tg_outcome::refused
                                                                                          : result;
}

tg_utf8_text<2400> tg_devices_text(std::span<const tg_device_entry> devices, const tg_devices_style& style)
{
    tg_utf8_text<2400> text;
    for (const tg_device_entry& each : devices) {
        const tg_utf8_text<320> device = device_text(each, style);
        const std::string_view separator = text.empty() ? "" : "\n";
        // Twelve texts of 320 with their line breaks would need 3851, more than the 2400 there
        // are. Stopping at the first that doesn't fit leaves whole entries in their order.
        if (text.size() + separator.size() + device.size() > text.capacity())
            break;
        text.append(separator);
        text.append(device);
    }
    return text;
}
