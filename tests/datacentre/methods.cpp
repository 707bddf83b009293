#include "methods.hpp"

#include <algorithm>

person& caller::user() const
{
    if (key().user == nullptr)
        throw refusal{401, "AUTH_KEY_UNREGISTERED"};
    return *key().user;
}

tl::value carry_out(caller& who, const tl::value& call)
{
    for (const method_table table : {login_methods, people_methods, dialog_methods, history_methods, writing_methods,
                                     update_methods, file_methods, service_methods})
        for (const method_entry& one : table)
            if (one.name == call.name())
                return one.run(who, call);
    throw refusal{501, "NOT_IMPLEMENTED"};
}

std::int64_t page_size(const tl::value& call)
{
    constexpr std::int64_t largest_page = 100;
    return std::clamp<std::int64_t>(call["limit"].number(), 1, largest_page);
}
