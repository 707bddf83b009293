/*
 * Follows the account's event counter, `pts`, through pushes and answers to requests. Each source
 * is reduced to a number and a count, which go through the same `join`. What fits behind `pts`
 * moves it on; what comes too early waits in `early_` until the missing events arrive or
 * `begin_at` sets a later state.
 */
#include "tg_told_updates.hpp"

#include <algorithm>
#include <array>

#include "tg_api_ids.hpp"

namespace {

// Those that Telegram counts in one sequence. The numbers end them.
constexpr std::array counted_updates{
    tg_id::updateNewMessage,     tg_id::updateEditMessage,          tg_id::updateDeleteMessages,
    tg_id::updateWebPage,        tg_id::updateReadMessagesContents, tg_id::updateReadHistoryInbox,
    tg_id::updatePinnedMessages, tg_id::updateReadHistoryOutbox,    tg_id::updateFolderPeers,
};

// Channels count for themselves.
constexpr std::array counted_requests{tg_id::messages_readHistory, tg_id::messages_deleteMessages,
                                      tg_id::messages_readMessageContents, tg_id::messages_deleteHistory};

template <std::size_t count>
bool is_among(const std::array<std::uint32_t, count>& all, std::uint32_t constructor)
{
    return std::ranges::find(all, constructor) != all.end();
}

}  // namespace

void tg_told_updates::begin_at(const tg_updates_state& state)
{
    // Only the state is replaced. Early events beyond it are kept, so a gap can remain afterwards.
    static_cast<tg_updates_state&>(*this) = state;
    std::erase_if(early_, [this](const events& each) { return each.last <= pts; });
}

// `number` is the counter after the events, and `count` is how many they were. At 10, the pair 13
// and 2 waits, as it needs 11. Then 11 and 1 joins, and the waiting pair takes `pts` to 13.
void tg_told_updates::join(std::uint32_t number, std::uint32_t count)
{
    constexpr std::size_t most_early = 100;
    // Nothing joins a state that isn't known, and what is behind it was told before.
    if (pts == 0 || number <= pts || count > number)
        return;
    if (early_.size() < most_early)
        early_.push_back({number, count});
    const auto joins = [this](const events& each) { return each.last - each.count <= pts; };
    // Each search starts anew, because the erased place is no longer valid and a higher `pts` may
    // let an entry join that was passed over before.
    for (auto next = std::ranges::find_if(early_, joins); next != early_.end();
         next = std::ranges::find_if(early_, joins)) {
        // Ranges may overlap: an entry that ends at 14 must not take `pts` back from 15.
        pts = std::max(pts, next->last);
        early_.erase(next);
    }
}

void tg_told_updates::join(tg_update_walk news)
{
    constexpr std::size_t numbers = 8;
    for (tg_update update; news.next(update);) {
        // The number and the count are read from the end, so the differing fields before them need
        // no parsing.
        tg_bytes_in fields = update.in.rest();
        // A date may follow.
        if (update.constructor == tg_id::updateReadMessagesContents && fields.size() > numbers && (fields[0] & 1) != 0)
            fields = fields.first(fields.size() - sizeof(std::uint32_t));
        if (!is_among(counted_updates, update.constructor) || fields.size() < numbers)
            continue;
        const std::uint8_t* const last = fields.last(numbers).data();
        join(tg_load_little<std::uint32_t>(last), tg_load_little<std::uint32_t>(last + sizeof(std::uint32_t)));
    }
}

void tg_told_updates::join_answer(std::uint32_t request, const tg_mtproto_rpc_result& answer)
{
    std::uint32_t number = 0;
    std::uint32_t count = 0;
    const tg_tl_skip<std::uint32_t> unwanted;
    switch (answer.result_constructor) {
        case tg_id::updates:
        case tg_id::updatesCombined:
        case tg_id::updateShort:
            join(tg_update_walk(answer));
            break;
        case tg_id::updateShortSentMessage:
            if (tg_read_answer(answer, tg_id::updateShortSentMessage, unwanted, unwanted, number, count) ==
                tg_mtproto_tl_status::ok)
                join(number, count);
            break;
        case tg_id::messages_affectedMessages:
        case tg_id::messages_affectedHistory:
            // Other requests can get the same kind of answer with numbers of another sequence,
            // which must not move `pts`.
            if (is_among(counted_requests, request) &&
                tg_read_answer(answer, answer.result_constructor, number, count) == tg_mtproto_tl_status::ok)
                join(number, count);
            break;
        default:
            break;
    }
}
