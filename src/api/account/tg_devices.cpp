/*
 * Turns the logins listed in an account_authorizations answer into device records, with one
 * read_device call for each element. Names and versions are read into short locals first and then
 * joined; unwanted fields are skipped in place, because the reads have to follow the order of the
 * answer.
 */
#include "tg_devices.hpp"

#include "tg_format.hpp"

namespace {

using status = tg_mtproto_tl_status;

constexpr std::uint32_t most_devices = 1000;

template <std::size_t room>
void set_with_version(tg_utf8_text<room>& field, std::string_view name, std::string_view version)
{
    // The space comes only between two texts that aren't empty, so a name without a version has
    // none behind it.
    tg_format(field, "%s%s%s", name, name.empty() || version.empty() ? "" : " ", version);
}

// Strangers name their devices as they like.
template <class... texts>
void blank_control_characters(texts&... text)
{
    // The cast keeps UTF-8 whole: where char is signed, a byte such as 0xC3 is -61 and would pass
    // for a control character.
    const auto is_control = [](char letter) { return static_cast<unsigned char>(letter) < 0x20; };
    (text.replace_if(is_control, ' '), ...);
}

status read_device(tg_mtproto_tl_reader& in, tg_device_entry& device)
{
    const tg_tl_skip<std::uint32_t> number;
    const tg_tl_skip<std::string_view> text;
    std::uint32_t flags = 0;
    tg_utf8_text<16> platform;
    tg_utf8_text<16> system_version;
    tg_utf8_text<24> app_name;
    tg_utf8_text<16> app_version;
    const status read = tg_mtproto_tl_read(in, tg_tl_is{tg_id::authorization}, flags, device.hash, device.device,
                                           platform, system_version, number, app_name, app_version, number,
                                           device.date_active, text, device.country, text);
    device.current = tg_tl_has(flags, 0);
    set_with_version(device.app, app_name, app_version);
    set_with_version(device.system, platform, system_version);
    blank_control_characters(device.app, device.device, device.system, device.country);
    return read;
}

}  // namespace

std::optional<std::uint32_t> tg_mtproto_parse_authorizations(const tg_mtproto_rpc_result& answer,
                                                             std::span<tg_device_entry> devices)
{
    std::uint32_t count = 0;
    const auto take_device = [&](tg_mtproto_tl_reader& in) {
        tg_device_entry device;
        const status read = read_device(in, device);
        // A device without room is still read and counted, which brings the reader to the next
        // one: five devices with room for three fill three and give 5.
        if (read == status::ok && count < devices.size())
            devices[count] = device;
        ++count;
        return read;
    };
    const status read = tg_read_answer(answer, tg_id::account_authorizations, tg_tl_skip<std::uint32_t>(),
                                       tg_tl_each(take_device, most_devices));
    return read == status::ok ? std::optional(count) : std::nullopt;
}
