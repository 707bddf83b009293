#include "tg_devices.hpp"

#include <algorithm>

#include "tg_format.hpp"

namespace {

using status = tg_mtproto_tl_status;

constexpr std::uint32_t most_devices = 1000;

// Strangers name their devices as they like; control characters show as blanks.
template <std::size_t room>
void set(tg_utf8_text<room>& field, std::string_view text)
{
    field.clear();
    for (const char& letter : text)
        field.append(static_cast<unsigned char>(letter) < 0x20 ? std::string_view(" ") : std::string_view(&letter, 1));
}

template <std::size_t room>
void set_with_version(tg_utf8_text<room>& field, std::string_view name, std::string_view version)
{
    tg_utf8_text<room> both;
    tg_format(both, "%s%s%s", name, name.empty() || version.empty() ? "" : " ", version);
    set(field, both);
}

status read_device(tg_mtproto_tl_reader& in, tg_device_entry& device)
{
    const tg_tl_skip<std::uint32_t> number;
    const tg_tl_skip<std::string_view> text;
    std::uint32_t flags = 0;
    tg_utf8_text<40> model;
    tg_utf8_text<16> platform;
    tg_utf8_text<16> system_version;
    tg_utf8_text<24> app_name;
    tg_utf8_text<16> app_version;
    tg_utf8_text<32> country;
    const status read =
        tg_mtproto_tl_read(in, tg_tl_is{tg_id::authorization}, flags, device.hash, model, platform, system_version,
                           number, app_name, app_version, number, device.date_active, text, country, text);
    device.current = tg_tl_has(flags, 0);
    set_with_version(device.app, app_name, app_version);
    set(device.device, model);
    set_with_version(device.system, platform, system_version);
    set(device.country, country);
    return read;
}

}  // namespace

std::optional<std::uint32_t> tg_mtproto_parse_authorizations(const tg_mtproto_rpc_result& answer,
                                                             std::span<tg_device_entry> devices)
{
    std::uint32_t count = 0;
    const auto take_device = [&](tg_mtproto_tl_reader& in) {
        tg_device_entry device;
        const status read = count < most_devices ? read_device(in, device) : status::invalid_data;
        if (read == status::ok && count < devices.size())
            devices[count] = device;
        ++count;
        return read;
    };
    const status read =
        tg_read_answer(answer, tg_id::account_authorizations, tg_tl_skip<std::uint32_t>(), tg_tl_each(take_device));
    return read == status::ok ? std::optional(count) : std::nullopt;
}
