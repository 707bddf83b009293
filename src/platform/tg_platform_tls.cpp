/*
 * Answers connect, send and receive with `unsupported` and leaves the connection alone. The
 * outputs are set all the same, so that callers find no old count or reason in them.
 */
#include "tg_platform_tls.hpp"

tg_tls_status tg_platform_tls_connect(tg_tls_connection&, std::string_view, std::string_view, tg_net_status& net_status,
                                      tg_net_reason& reason)
{
    // No network call was made, so none has failed.
    net_status = tg_net_status::ok;
    reason.clear();
    return tg_tls_status::unsupported;
}

tg_tls_status tg_platform_tls_send(tg_tls_connection&, tg_bytes_in, std::uint32_t& sent, tg_net_reason& reason)
{
    sent = 0;
    reason.clear();
    return tg_tls_status::unsupported;
}

tg_tls_status tg_platform_tls_recv(tg_tls_connection&, tg_bytes_out, std::uint32_t& received, tg_net_reason& reason)
{
    received = 0;
    reason.clear();
    return tg_tls_status::unsupported;
}

void tg_platform_tls_close(tg_tls_connection&) {}
