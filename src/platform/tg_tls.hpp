// TLS connections, over whatever TLS the system offers. This system offers none yet, so every
// connect ends with `unsupported`.
#pragma once

#include <cstdint>
#include <string_view>

#include "tg_net.hpp"

enum class tg_tls_status {
    ok,
    invalid_argument,
    net_error,
    handshake_failed,
    send_failed,
    recv_failed,
    closed,
    unsupported,
    verify_failed
};

const char* tg_tls_status_name(tg_tls_status status);

// Closes itself when it goes.
struct tg_tls_connection {
    tg_net_connection net;
    // The system's TLS keeps what it needs here; a session of 0 is none.
    std::uintptr_t context = 0;
    std::uintptr_t state = 0;
    std::uintptr_t session = 0;

    tg_tls_connection() = default;
    tg_tls_connection(const tg_tls_connection&) = delete;
    tg_tls_connection& operator=(const tg_tls_connection&) = delete;
    ~tg_tls_connection();
};

// What the user wants checked of a server's certificate. The file and the path may be null;
// they have to live on.
void tg_tls_set_certificate_validation(bool enabled, const char* ca_file, const char* ca_path);
bool tg_tls_certificate_validation_enabled();
const char* tg_tls_certificate_ca_file();
const char* tg_tls_certificate_ca_path();

// `net_status` tells more when the status is `net_error`.
[[nodiscard]] tg_tls_status tg_tls_connect(tg_tls_connection& connection, std::string_view host, std::string_view port,
                                           tg_net_status& net_status, tg_net_reason& reason);
// One transfer of up to the given bytes, as with a plain connection.
[[nodiscard]] tg_tls_status tg_tls_send(tg_tls_connection& connection, tg_bytes_in data, std::uint32_t& sent,
                                        tg_net_reason& reason);
[[nodiscard]] tg_tls_status tg_tls_recv(tg_tls_connection& connection, tg_bytes_out buffer, std::uint32_t& received,
                                        tg_net_reason& reason);
void tg_tls_close(tg_tls_connection& connection);
