#include "tg_drafts.hpp"

#include <algorithm>
#include <tuple>
#include <utility>

namespace {

template <class list>
auto find_in(list& drafts, const tg_peer& chat, std::uint32_t topic)
{
    return std::ranges::find_if(
        drafts, [&](const tg_draft& each) { return each.chat == chat && each.topic == tg_draft_topic(topic); });
}

}  // namespace

const tg_draft* tg_drafts::find(const tg_peer& chat, std::uint32_t topic) const
{
    const auto found = find_in(drafts_, chat, topic);
    return found != drafts_.end() ? &*found : nullptr;
}

bool tg_drafts::set(const tg_draft& draft)
{
    constexpr std::size_t most = 16;
    auto known = find_in(drafts_, draft.chat, draft.topic);
    const bool is_known = known != drafts_.end();
    if (draft.text.empty() && !draft.is_unsaved) {
        const bool was_shown = is_known && !known->text.empty();
        if (is_known)
            drafts_.erase(known);
        return was_shown;
    }
    const bool says_more = is_known ? !known->says_the_same(draft) : !draft.text.empty();
    const std::int64_t time = is_known && draft.time == 0 ? known->time : draft.time;
    if (!is_known && drafts_.size() < most)
        known = drafts_.emplace(drafts_.end());
    else if (!is_known)  // What only is here goes last.
        known = std::ranges::min_element(drafts_, {},
                                         [](const tg_draft& each) { return std::tuple(each.is_unsaved, each.time); });
    *known = draft;
    known->topic = tg_draft_topic(draft.topic);
    known->time = time;
    return says_more;
}
