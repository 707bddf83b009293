#include "methods.hpp"

const person& caller::user() const
{
    if (key().user == nullptr)
        throw refusal{401, "AUTH_KEY_UNREGISTERED"};
    return *key().user;
}

tl::value carry_out(caller& who, const tl::value& call)
{
    for (const method_table table : {login_methods, chat_methods, file_methods, service_methods})
        for (const method_entry& one : table)
            if (one.name == call.name())
                return one.run(who, call);
    throw refusal{501, "NOT_IMPLEMENTED"};
}
