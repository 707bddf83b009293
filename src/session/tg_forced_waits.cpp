/*
 * Remembers how long requests have to wait, and finds a wait again by its chat and a number made
 * from the request's bytes.
 */
#include "tg_forced_waits.hpp"

#include <algorithm>

#include "tg_checksum.hpp"
#include "tg_mtproto_notice.hpp"

namespace {

std::uint32_t name_of(tg_bytes_in request, const tg_peer& chat)
{
    return chat ? tg_mtproto_constructor_of(request) : tg_checksum_of(request);
}

}  // namespace

void tg_forced_waits::note(tg_bytes_in request, const tg_peer& chat, std::uint32_t seconds)
{
    waits_.push_back({name_of(request, chat), chat, tg_countdown(seconds)});
}

std::optional<std::int64_t> tg_forced_waits::rest_of(tg_bytes_in request, const tg_peer& chat)
{
    // Waits that are over go first, since left() is above zero only while one runs: it rounds up,
    // so 1 ms still gives 1.
    std::erase_if(waits_, [](const wait& each) { return !each.rest.runs(); });
    if (waits_.empty())
        return std::nullopt;
    const std::uint32_t name = name_of(request, chat);
    const auto known =
        std::ranges::find_if(waits_, [&](const wait& each) { return each.request == name && each.chat == chat; });
    return known != waits_.end() ? std::optional(known->rest.left()) : std::nullopt;
}
