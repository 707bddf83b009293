/*
 * Finds the function for a call by its name and runs it, and gives such functions the means to
 * answer. A report notes how long a log is, tells everybody concerned, and turns what the log has
 * gained since into the caller's own answer. A refusal is thrown and left to whoever called
 * carry_out().
 */
#include "methods.hpp"

#include <algorithm>

person& caller::user() const
{
    if (key().user == nullptr)
        throw refusal{401, "AUTH_KEY_UNREGISTERED"};
    return *key().user;
}

void caller::tell_own(const tl::value& update) const
{
    all.tell(
        user(), [update](const view&) { return update; }, 0, &from);
}

tl::value caller::report(const telling& told) const
{
    // Taken before tell() adds to the log: with 7 events now and 8 afterwards, only index 7 goes
    // into the answer.
    const std::size_t begin = user().log.events.size();
    all.tell(user(), told, 1, &from);
    return news_since(user().log, begin);
}

tl::value caller::report(chat& where, const telling& told) const
{
    const logbook& log = sees().log_of(where);
    const std::size_t begin = log.events.size();
    all.tell(where, told, 1, &from);
    return news_since(log, begin);
}

tl::value caller::news_since(const logbook& log, std::size_t begin) const
{
    const view seen = sees();
    tl::list updates;
    for (; begin < log.events.size(); ++begin)
        updates.push_back(seen.update(log.events[begin]));
    return seen.news(updates, all.log_date());
}

tl::value carry_out(caller& who, const tl::value& call)
{
    // The first entry with the name wins, so if two tables had the same name, the earlier one
    // would answer.
    for (const method_table table :
         {login_methods, people_methods, dialog_methods, history_methods, reading_methods, group_methods, topic_methods,
          writing_methods, changing_methods, scheduling_methods, opinion_methods, pin_methods, contact_methods,
          sticker_methods, bot_methods, thread_methods, update_methods, file_methods, service_methods})
        for (const method_entry& one : table)
            if (one.name == call.name())
                return one.run(who, call);
    throw refusal{501, "NOT_IMPLEMENTED"};
}

std::int64_t page_size(const tl::value& call)
{
    constexpr std::int64_t usual_page = 20;
    constexpr std::int64_t largest_page = 100;
    const std::int64_t limit = call["limit"].number();
    // Limits of 0, 50 and 500 give 20, 50 and 100.
    return limit <= 0 ? usual_page : std::min(limit, largest_page);
}

tl::value affected(caller& who, const char* name, int count)
{
    // Reads pts as it stands, so the change must be in the log before this.
    return tl::object(name, {{"pts", who.user().log.pts}, {"pts_count", count}});
}
