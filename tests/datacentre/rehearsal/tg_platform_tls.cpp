// TLS that hides nothing: it is plain TCP, and it never leaves this machine. Whatever host the
// program asks for, it finds the one at 127.0.0.1, and at the port for HTTPS there the data centres,
// which also answer as the Bot API.
#include "tg_platform_tls.hpp"

#include "tg_mtproto_service.hpp"

tg_tls_status tg_platform_tls_connect(tg_tls_connection& connection, std::string_view, std::string_view port,
                                      tg_net_status& net_status, tg_net_reason& reason)
{
    net_status = tg_net_connect(connection.net, "127.0.0.1", port == "443" ? tg_mtproto_dc_port() : port, reason);
    connection.session = net_status == tg_net_status::ok ? 1 : 0;
    return connection.session != 0 ? tg_tls_status::ok : tg_tls_status::net_error;
}

tg_tls_status tg_platform_tls_send(tg_tls_connection& connection, tg_bytes_in data, std::uint32_t& sent,
                                   tg_net_reason& reason)
{
    return tg_net_send(connection.net, data, sent, reason) == tg_net_status::ok ? tg_tls_status::ok
                                                                                : tg_tls_status::send_failed;
}

tg_tls_status tg_platform_tls_recv(tg_tls_connection& connection, tg_bytes_out buffer, std::uint32_t& received,
                                   tg_net_reason& reason)
{
    const tg_net_status status = tg_net_recv(connection.net, buffer, received, reason);
    return status == tg_net_status::ok       ? tg_tls_status::ok
           : status == tg_net_status::closed ? tg_tls_status::closed
                                             : tg_tls_status::recv_failed;
}

void tg_platform_tls_close(tg_tls_connection&) {}
