/*
 * Guards the platform's TLS calls with checks of the arguments and the session, and holds the
 * certificate settings for the whole process. A nonzero session marks an open connection:
 * connecting closes an earlier one first, sending and receiving answer `closed` without one, and
 * closing sets it back to 0.
 */
#include "tg_tls.hpp"

#include <array>

#include "tg_platform_tls.hpp"
#include "tg_status_word.hpp"

namespace {

bool tg_tls_verify_certificates = false;
const char* tg_tls_verify_ca_file = nullptr;
const char* tg_tls_verify_ca_path = nullptr;

}  // namespace

const char* tg_tls_status_name(tg_tls_status status)
{
    // The order is that of tg_tls_status: `closed` has the value 6, and words[6] is "closed". A
    // new status needs its word at the same place.
    static constexpr std::array words{"ok",           "invalid-argument", "net-error", "handshake-failed",
                                      "send-failed",  "recv-failed",      "closed",    "unsupported",
                                      "verify-failed"};
    return tg_status_word(std::span(words), status);
}

tg_tls_connection::~tg_tls_connection()
{
    tg_tls_close(*this);
}

void tg_tls_set_certificate_validation(bool enabled, const char* ca_file, const char* ca_path)
{
    tg_tls_verify_certificates = enabled;
    tg_tls_verify_ca_file = ca_file;
    tg_tls_verify_ca_path = ca_path;
}

bool tg_tls_certificate_validation_enabled()
{
    return tg_tls_verify_certificates;
}

const char* tg_tls_certificate_ca_file()
{
    return tg_tls_verify_ca_file;
}

const char* tg_tls_certificate_ca_path()
{
    return tg_tls_verify_ca_path;
}

tg_tls_status tg_tls_connect(tg_tls_connection& connection, std::string_view host, std::string_view port,
                             tg_net_status& net_status, tg_net_reason& reason)
{
    // Reset before the checks, so that a refused call leaves no result of an earlier one behind.
    net_status = tg_net_status::ok;
    reason.clear();
    if (host.empty() || port.empty())
        return tg_tls_status::invalid_argument;
    // The checks come first, so a call without a host or port leaves an open connection as it was.
    tg_tls_close(connection);
    return tg_platform_tls_connect(connection, host, port, net_status, reason);
}

tg_tls_status tg_tls_send(tg_tls_connection& connection, tg_bytes_in data, std::uint32_t& sent, tg_net_reason& reason)
{
    sent = 0;
    reason.clear();
    if (data.empty())
        return tg_tls_status::invalid_argument;
    return connection.session != 0 ? tg_platform_tls_send(connection, data, sent, reason) : tg_tls_status::closed;
}

tg_tls_status tg_tls_recv(tg_tls_connection& connection, tg_bytes_out buffer, std::uint32_t& received,
                          tg_net_reason& reason)
{
    received = 0;
    reason.clear();
    if (buffer.empty())
        return tg_tls_status::invalid_argument;
    return connection.session != 0 ? tg_platform_tls_recv(connection, buffer, received, reason) : tg_tls_status::closed;
}

void tg_tls_close(tg_tls_connection& connection)
{
    // The session ends while its handles and the connection below still exist. The zeros make a
    // second close, such as the destructor's, skip this call.
    if (connection.session != 0)
        tg_platform_tls_close(connection);
    connection.context = 0;
    connection.state = 0;
    connection.session = 0;
    tg_net_close(connection.net);
}
