// What stands around every request: who is calling, in which layer of the interface, and
// whether updates are welcome on the connection.
#pragma once

#include "tg_mtproto_context.hpp"
#include "tg_mtproto_tl.hpp"

// Whether the service may send updates on the connection.
enum class tg_mtproto_updates { unwanted, welcome };
constexpr tg_mtproto_updates tg_mtproto_updates_on(const tg_mtproto_auth_context& context)
{
    return context.listener != nullptr ? tg_mtproto_updates::welcome : tg_mtproto_updates::unwanted;
}

[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_initialized_query(tg_mtproto_tl_writer& out, std::uint32_t api_id,
                                                                      tg_bytes_in request, tg_mtproto_updates updates);

inline constexpr std::size_t tg_mtproto_largest_request = 73728;

// The same in a buffer of this module, where it stays until the next request. Empty when it
// would be longer than the limit.
tg_bytes_in tg_mtproto_wrap_request(std::uint32_t api_id, tg_bytes_in request, tg_mtproto_updates updates);
