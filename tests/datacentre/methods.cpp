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
    all.tell(user(), told, 1, &from);
    return sees().news({sees().update(user().log.events.back())}, all.log_date());
}

tl::value caller::report(chat& where, const telling& told) const
{
    all.tell(where, told, 1, &from);
    return sees().news({sees().update(sees().log_of(where).events.back())}, all.log_date());
}

tl::value carry_out(caller& who, const tl::value& call)
{
    for (const method_table table :
         {login_methods, people_methods, dialog_methods, history_methods, reading_methods, group_methods, topic_methods,
          writing_methods, update_methods, file_methods, service_methods})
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
    return limit <= 0 ? usual_page : std::min(limit, largest_page);
}

tl::value affected(caller& who, const char* name, int count)
{
    return tl::object(name, {{"pts", who.user().log.pts}, {"pts_count", count}});
}
