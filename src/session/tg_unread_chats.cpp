/*
 * Keeps the number of unread messages for each chat, out of Telegram's own counts and the single
 * messages that came since. `told` holds for messages up to `newest`, while `since` lists later
 * ones by id. A new count from `set` replaces both, and changes are noted for those who show or
 * save the numbers.
 */
#include "tg_unread_chats.hpp"

#include <algorithm>

std::uint32_t tg_unread_chats::number::count() const
{
    return std::min(told + static_cast<std::uint32_t>(since.size()), tg_most_unread);
}

std::uint32_t tg_unread_chats::number::last() const
{
    // Messages may be added out of order, so the last one in `since` needn't be the newest.
    return since.empty() ? newest : std::max(newest, std::ranges::max(since));
}

tg_unread_chats::number& tg_unread_chats::of(const tg_peer& chat)
{
    const auto known = std::ranges::find(numbers_, chat, &number::chat);
    return known != numbers_.end() ? *known : numbers_.emplace_back(number{.chat = chat});
}

void tg_unread_chats::note_change(const tg_peer& chat)
{
    changed.note(chat);
    unsaved.note(chat);
}

std::uint32_t tg_unread_chats::in(const tg_peer& chat) const
{
    const auto known = std::ranges::find(numbers_, chat, &number::chat);
    return known != numbers_.end() ? known->count() : 0;
}

bool tg_unread_chats::add(const tg_peer& chat, std::uint32_t message)
{
    number& known = of(chat);
    // Up to `newest` a message is already in `told`, and one in `since` was counted before: false
    // means that nothing changed.
    if (message <= known.newest || std::ranges::find(known.since, message) != known.since.end())
        return false;
    known.since.push_back(message);
    note_change(chat);
    return true;
}

void tg_unread_chats::drop(const tg_message_place& message)
{
    // Chats outside of channels share a place for the same id, so the search goes on to the one
    // that holds the message.
    for (number& each : numbers_) {
        if (tg_place_of(each.chat, message.id) != message)
            continue;
        if (std::erase(each.since, message.id) > 0)
            note_change(each.chat);
        // Telegram counts fewer now, up to an older one.
        each.was_doubted |= message.id == each.newest;
    }
}

bool tg_unread_chats::is_outdated(const tg_peer& chat, std::uint32_t newest, std::uint32_t unread) const
{
    const auto known = std::ranges::find(numbers_, chat, &number::chat);
    if (known == numbers_.end() || newest > known->last())
        return false;
    // With message 21 in `since`, an answer that ends at 20 can't have counted it.
    const bool came_later = std::ranges::any_of(known->since, [newest](std::uint32_t each) { return each > newest; });
    const bool forgets_later = unread < known->told && newest < known->newest;
    const bool is_doubtful = forgets_later || std::min(unread, tg_most_unread) > known->count();
    // A doubtful count is turned down once. After `set` has stored the doubt, the next one like it
    // is believed, but one that misses later messages is still outdated.
    return came_later || (is_doubtful && !known->was_doubted);
}

std::uint32_t tg_unread_chats::set(const tg_peer& chat, std::uint32_t newest, std::uint32_t unread)
{
    unread = std::min(unread, tg_most_unread);
    // This compares with the old numbers, so it has to come before they are replaced.
    const bool is_doubted = is_outdated(chat, newest, unread);
    number& known = of(chat);
    const std::uint32_t before = known.count();
    const bool is_first = known.newest == 0;
    const std::uint32_t newest_before = known.last();
    known = {chat, unread, std::max(newest, newest_before), {}, is_doubted};
    if (known.count() != before)
        note_change(chat);
    if (newest <= newest_before)
        return 0;
    // The result is how many messages are new: 3 when the count rises from 2 to 5. A chat's first
    // count, or one that didn't rise, gives 1 for a newer message.
    return unread > before && !is_first ? unread - before : 1;
}

void tg_unread_chats::read(const tg_peer& chat, std::uint32_t up_to)
{
    const number& known = of(chat);
    // With 3 told up to 20 and 21 and 22 since, reading up to 21 leaves 1. Reading up to 15 leaves
    // all 5, as nobody knows which of the told ones were read.
    const auto later = std::ranges::count_if(known.since, [up_to](std::uint32_t message) { return message > up_to; });
    (void)set(chat, up_to, static_cast<std::uint32_t>(later) + (up_to >= known.newest ? 0 : known.told));
}

void tg_unread_chats::learn(const tg_peer_cache& stored)
{
    // Stored numbers only fill in chats that aren't known yet, and aren't noted as changes.
    for (const tg_peer_cache_entry& chat : stored.entries())
        if (std::ranges::find(numbers_, chat.peer, &number::chat) == numbers_.end())
            numbers_.push_back({.chat = chat.peer, .told = chat.unread, .newest = chat.top_message});
}
