#include "tg_forced_waits.hpp"

#include <algorithm>

#include "tg_checksum.hpp"
#include "tg_scan.hpp"

void tg_forced_waits::note(tg_bytes_in request, std::string_view refusal)
{
    constexpr std::size_t most = 32;
    std::string_view seconds = refusal;
    if (!tg_take_piece(seconds, "FLOOD_WAIT_"))
        return;
    if (waits_.size() == most)
        waits_.erase(waits_.begin());
    wait& next = waits_.emplace_back();
    next.request = tg_checksum_of(request);
    next.reason = refusal;
    next.rest.start(tg_parse_decimal_ulong(seconds).value_or(0));
}

std::string_view tg_forced_waits::reason_against(tg_bytes_in request)
{
    std::erase_if(waits_, [](const wait& each) { return !each.rest.runs(); });
    if (waits_.empty())
        return {};
    const auto known = std::ranges::find(waits_, tg_checksum_of(request), &wait::request);
    return known != waits_.end() ? known->reason.view() : std::string_view();
}
