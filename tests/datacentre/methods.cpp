#include "methods.hpp"

const person& caller::user() const
{
    if (key().user == nullptr)
        throw refusal{401, "AUTH_KEY_UNREGISTERED"};
    return *key().user;
}

tl::value carry_out(caller& who, const tl::value& call)
{
    for (const method_table* table : {&login_methods, &chat_methods, &service_methods})
        if (const auto found = table->find(call.name()); found != table->end())
            return found->second(who, call);
    throw refusal{501, "NOT_IMPLEMENTED"};
}
