#include "tg_unread_chats.hpp"

#include <algorithm>
#include <utility>

namespace {

constexpr std::int64_t wait_for_file = 30;

}  // namespace

std::uint32_t tg_unread_chats::number::count() const
{
    return std::min(told + static_cast<std::uint32_t>(since.size()), tg_most_unread);
}

tg_unread_chats::number& tg_unread_chats::of(const tg_peer& chat)
{
    const auto known = std::ranges::find(numbers_, chat, &number::chat);
    return known != numbers_.end() ? *known : numbers_.emplace_back(number{.chat = chat});
}

void tg_unread_chats::note_change(number& changed)
{
    changed.is_shown = changed.is_saved = false;
    if (!wait_.is_set())
        wait_.start(wait_for_file);
}

std::uint32_t tg_unread_chats::in(const tg_peer& chat) const
{
    const auto known = std::ranges::find(numbers_, chat, &number::chat);
    return known != numbers_.end() ? known->count() : 0;
}

bool tg_unread_chats::add(const tg_peer& chat, std::uint32_t message)
{
    number& known = of(chat);
    if (message != 0 && (message <= known.newest || std::ranges::find(known.since, message) != known.since.end()))
        return false;
    known.since.push_back(message);
    note_change(known);
    return true;
}

void tg_unread_chats::drop(const tg_message_place& message)
{
    for (number& each : numbers_)
        if (tg_place_of(each.chat, message.id) == message && std::erase(each.since, message.id) > 0)
            note_change(each);
}

std::uint32_t tg_unread_chats::set(const tg_peer& chat, std::uint32_t newest, std::uint32_t unread)
{
    number& known = of(chat);
    const std::uint32_t before = known.count();
    const bool is_first = known.newest == 0;
    const std::uint32_t newest_before =
        known.since.empty() ? known.newest : std::max(known.newest, std::ranges::max(known.since));
    known.told = unread;
    known.newest = std::max(newest, newest_before);
    known.since.clear();
    if (known.count() != before)
        note_change(known);
    if (newest <= newest_before)
        return 0;
    return unread > before && !is_first ? unread - before : 1;
}

void tg_unread_chats::read(const tg_peer& chat, std::uint32_t up_to)
{
    const number& known = of(chat);
    const auto later = std::ranges::count_if(known.since, [up_to](std::uint32_t message) { return message > up_to; });
    (void)set(chat, up_to, static_cast<std::uint32_t>(later) + (up_to >= known.newest ? 0 : known.told));
}

std::vector<tg_peer> tg_unread_chats::take_changes()
{
    std::vector<tg_peer> changed;
    for (number& each : numbers_)
        if (!std::exchange(each.is_shown, true))
            changed.push_back(each.chat);
    return changed;
}

void tg_unread_chats::learn(const tg_peer_cache& stored)
{
    for (const tg_peer_cache_entry& chat : stored.entries()) {
        const auto known = std::ranges::find(numbers_, chat.peer, &number::chat);
        if (known == numbers_.end()) {
            numbers_.push_back({.chat = chat.peer, .told = chat.unread, .newest = chat.top_message});
        } else if (known->is_saved && known->count() != std::min(chat.unread, tg_most_unread)) {
            (void)set(chat.peer, 0, chat.unread);
            known->is_saved = true;
        }
    }
}

void tg_unread_chats::lay_over(tg_peer_cache& known) const
{
    for (const number& each : numbers_)
        if (tg_peer_cache_entry* const chat = each.is_saved ? nullptr : known.find(each.chat))
            chat->unread = each.count();
}

void tg_unread_chats::note_saved()
{
    wait_.stop();
    for (number& each : numbers_)
        each.is_saved = true;
}

bool tg_unread_chats::take_turn()
{
    if (!wait_.is_due())
        return false;
    wait_.start(wait_for_file);
    return true;
}
