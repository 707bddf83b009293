#include "tg_forced_waits.hpp"

#include <algorithm>

#include "tg_ask.hpp"
#include "tg_checksum.hpp"

void tg_forced_waits::note(tg_bytes_in request, std::string_view refusal)
{
    constexpr std::size_t most = 32;
    const std::optional<std::uint32_t> seconds = tg_forced_wait(refusal);
    if (!seconds)
        return;
    if (waits_.size() == most)
        waits_.erase(waits_.begin());
    wait& next = waits_.emplace_back();
    next.request = tg_checksum_of(request);
    next.reason = refusal;
    next.rest.start(*seconds);
}

std::string_view tg_forced_waits::reason_against(tg_bytes_in request)
{
    std::erase_if(waits_, [](const wait& each) { return !each.rest.runs(); });
    if (waits_.empty())
        return {};
    const auto known = std::ranges::find(waits_, tg_checksum_of(request), &wait::request);
    return known != waits_.end() ? known->reason.view() : std::string_view();
}
