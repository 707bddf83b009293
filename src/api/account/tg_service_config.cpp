/*
 * Reads two things from the same config answer: the fields at its head, and the address of a media
 * server from the list behind them.
 */
#include "tg_service_config.hpp"

#include "tg_api_ids.hpp"
#include "tg_format.hpp"

tg_mtproto_tl_status tg_mtproto_parse_config_summary(const tg_mtproto_rpc_result& answer, tg_config_summary& config)
{
    config = {};
    return tg_read_answer(answer, tg_id::config, tg_tl_skip<std::uint32_t>(), config.date, config.expires,
                          config.test_mode, config.this_dc);
}

tg_mtproto_tl_status tg_mtproto_parse_media_address(const tg_mtproto_rpc_result& answer, std::uint32_t dc,
                                                    tg_media_address& address)
{
    enum : std::uint32_t { ipv6 = 1, media_only = 2, disguised = 4, cdn = 8 };
    address = {};
    const tg_tl_skip<std::uint32_t> number;
    // The skips pass the same head that the summary reads: flags, date, expires, test mode and
    // data centre.
    return tg_read_answer(
        answer, tg_id::config, number, number, number, tg_tl_skip<bool>(), number,
        tg_tl_each([&](tg_mtproto_tl_reader& in) {
            std::uint32_t flags = 0;
            std::uint32_t id = 0;
            std::uint32_t port = 0;
            std::string_view ip;
            const tg_mtproto_tl_status status = tg_mtproto_tl_read(in, tg_tl_is{tg_id::dcOption}, flags, id, ip, port,
                                                                   tg_tl_if(flags, 10, tg_tl_skip<std::string_view>()));
            // Only the four named bits are compared, others don't matter: 18 & 15 is 2 and fits,
            // while 3 has ipv6 set and doesn't.
            const bool is_fitting = id == dc && (flags & (ipv6 | media_only | disguised | cdn)) == media_only;
            // The first fitting address wins. One too long for the field is passed over, and the
            // search goes on.
            if (status == tg_mtproto_tl_status::ok && is_fitting && address.host.empty() &&
                ip.size() <= address.host.capacity()) {
                address.host = ip;
                tg_format(address.port, "%lu", port);
            }
            return status;
        }));
}
