// The system's TLS, under `tg_tls`, which alone uses it.
#pragma once

#include "tg_tls.hpp"

// Where the answer is `unsupported`, `net_status` is ok and `reason` empty: only the returned
// status tells.
[[nodiscard]] tg_tls_status tg_platform_tls_connect(tg_tls_connection& connection, std::string_view host,
                                                    std::string_view port, tg_net_status& net_status,
                                                    tg_net_reason& reason);
// `sent` is 0 with `unsupported`.
[[nodiscard]] tg_tls_status tg_platform_tls_send(tg_tls_connection& connection, tg_bytes_in data, std::uint32_t& sent,
                                                 tg_net_reason& reason);
// `received` is 0 with `unsupported`, which is not the peer's end.
[[nodiscard]] tg_tls_status tg_platform_tls_recv(tg_tls_connection& connection, tg_bytes_out buffer,
                                                 std::uint32_t& received, tg_net_reason& reason);
// Has nothing to release where connecting is unsupported.
void tg_platform_tls_close(tg_tls_connection& connection);
