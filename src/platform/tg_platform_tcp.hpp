// The socket operations under `tg_net`, which alone uses them: one wait and one transfer.
#pragma once

#include <cstdint>
#include <string_view>

#include "tg_net.hpp"

// Waits in steps of a second, at least 15 of them; without a time-out, until the system gives
// up.
[[nodiscard]] tg_net_status tg_platform_tcp_connect(tg_net_connection& connection, std::string_view host,
                                                    std::uint16_t port, std::uint32_t time_out, tg_net_reason& reason);
[[nodiscard]] tg_net_status tg_platform_tcp_send(tg_net_connection& connection, tg_bytes_in data, std::uint32_t& sent,
                                                 std::uint32_t seconds, tg_net_reason& reason);
[[nodiscard]] tg_net_status tg_platform_tcp_recv(tg_net_connection& connection, tg_bytes_out buffer,
                                                 std::uint32_t& received, std::uint32_t seconds, tg_net_reason& reason);
tg_net_readable tg_platform_tcp_poll_readable(const tg_net_connection& connection, std::uint32_t seconds,
                                              tg_net_reason& reason);
// Of a readable one: whether there is something to read, or only the peer's end.
bool tg_platform_tcp_has_bytes(const tg_net_connection& connection);
void tg_platform_tcp_close(tg_net_connection& connection);
