/*
 * Takes a message out of the pinned list and keeps `shown` on the same message where it can.
 */
#include "tg_session_pinned.hpp"

#include <algorithm>

std::size_t tg_session_pinned::place_of(std::uint32_t id) const
{
    const auto found = std::ranges::find(messages, id, &tg_pinned_message::id);
    return static_cast<std::size_t>(found - messages.begin());
}

void tg_session_pinned::drop(std::uint32_t id)
{
    if (wanted.id == id)
        wanted = {};
    const std::size_t place = place_of(id);
    if (place == messages.size())
        return;
    gone = id;
    messages.erase(messages.begin() + static_cast<std::ptrdiff_t>(place));
    // With place 1 gone while 3 is shown, that message now stands at 2. If the shown one itself
    // went, the newest takes over.
    if (place == shown)
        shown = 0;
    else if (place < shown)
        --shown;
}
