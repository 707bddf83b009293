/*
 * Hands out ids and pts: the pts promised to a post comes true with an event of count 1.
 */
#include "logbook.hpp"

message_number logbook::add(chat& where, post& what)
{
    messages.emplace(++last_id, entry{&where, &what});
    return {last_id, pts + 1};
}

const event& logbook::add(event next)
{
    pts += next.count;
    next.pts = pts;
    return events.emplace_back(std::move(next));
}
