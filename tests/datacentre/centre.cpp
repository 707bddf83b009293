#include "centre.hpp"

#include <chrono>

#include "message.hpp"
#include "objects.hpp"
#include "session.hpp"
#include "tl_codec.hpp"

authorization& centre::add_key(int dc_id, const std::string& auth_key, std::uint64_t salt)
{
    const std::uint64_t id = key_id_of(auth_key);
    return keys[id] = {dc_id, auth_key, id, salt};
}

std::uint64_t centre::time() const
{
    using namespace std::chrono;
    const auto now = duration_cast<microseconds>(system_clock::now().time_since_epoch()).count();
    const auto seconds = static_cast<std::uint64_t>(now / 1000000 + ahead_);
    return seconds << 32 | static_cast<std::uint64_t>(now % 1000000) * 4294;
}

void centre::set_clock(int seconds_ahead)
{
    ahead_ = seconds_ahead;
    clock_is_true = false;
    for (const auto& [ids, one] : sessions)
        one->forget_time();
}

int centre::push(const tl::value& updates, const person* to, const session* but_not)
{
    const std::string body = tl::encode(updates);
    int reached = 0;
    for (const auto& [ids, one] : sessions) {
        const bool is_meant = to == nullptr || (one->key().user == to && one->wants_updates);
        if (is_meant && one.get() != but_not && one->send({{body}}))
            ++reached;
    }
    return reached;
}

const post& centre::publish(chat& where, post what, const session* from)
{
    what.date = static_cast<std::int32_t>(now());
    const post& written = people.write(where, std::move(what));
    for (const std::int64_t member : where.members) {
        const person& listener = *people.find_person(member);
        push(view(people, listener).news(where, written), &listener, from);
    }
    return written;
}
