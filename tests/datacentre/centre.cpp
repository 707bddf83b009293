/*
 * Keeps the service's clock and carries what happens to the logins that should hear of it. publish
 * writes a post and hands it to tell, which logs it for a person or a channel under a date from
 * next_log_date. bring then words it for its reader and sends it to the session that listener_of
 * picks for a login. Work that waits for a date goes through expect_due, whose timers end in
 * check_due.
 */
#include "centre.hpp"

#include <chrono>

#include "message.hpp"
#include "methods.hpp"
#include "session.hpp"
#include "tl_codec.hpp"

authorization& centre::add_key(int dc_id, const std::string& auth_key, std::uint64_t salt)
{
    const std::uint64_t id = key_id_of(auth_key);
    // An id that is there already gets a fresh entry in the same place: its login and seq are
    // gone, but references to it stay good.
    return keys[id] = {dc_id, auth_key, id, salt};
}

std::uint64_t centre::time() const
{
    using namespace std::chrono;
    const auto now = duration_cast<microseconds>(system_clock::now().time_since_epoch()).count();
    const auto seconds = static_cast<std::uint64_t>(now / 1000000 + ahead_);
    // The fraction stays below the seconds: 999999 * 4294 is 4293995706, less than 2^32.
    return seconds << 32 | static_cast<std::uint64_t>(now % 1000000) * 4294;
}

void centre::set_time(std::int64_t now)
{
    const std::int64_t change = now - this->now();
    ahead_ += change;
    // Back from 1000 to 940 gives a change of -60 and so 60 here; a later step forward leaves that
    // as it is.
    put_back = std::max(put_back, -change);
}

void centre::set_clock(int seconds_ahead)
{
    ahead_ = seconds_ahead;
    clock_is_true = false;
    for (const auto& [ids, one] : sessions)
        one->forget_time();
}

int centre::push(const tl::value& object)
{
    const std::string body = tl::encode(object);
    int reached = 0;
    for (const auto& [ids, one] : sessions)
        if (one->send({{body}}))
            ++reached;
    return reached;
}

std::int32_t centre::next_log_date(bool is_found_by_it)
{
    // The result never falls, even when the clock is put back. Three events of second 100 that are
    // found by date get 100, 101 and 102, so the log can run ahead of the clock.
    return log_date_ = std::max(static_cast<std::int32_t>(now()), log_date_ + (is_found_by_it ? 1 : 0));
}

std::int32_t centre::log_date()
{
    return log_date_ == 0 ? next_log_date(false) : log_date_;
}

session* centre::listener_of(const authorization& key) const
{
    session* latest = nullptr;
    for (const auto& [ids, one] : sessions)
        if (&one->key() == &key && one->wants_updates && !one->line.expired() &&
            (latest == nullptr || one->last_use > latest->last_use))
            latest = one.get();
    return latest;
}

void centre::bring(person& whom, const event& what, const session* from)
{
    const view seen(people, whom);
    const tl::value update = seen.update(what);
    if (update.is_absent())
        return;
    for (auto& [id, key] : keys) {
        // A login without a listener goes on to the count below, so its seq grows too. The login
        // whose listener is the source is skipped before that.
        session* const listener = key.user == &whom ? listener_of(key) : nullptr;
        if (key.user != &whom || (listener != nullptr && listener == from))
            continue;
        // Who missed one finds a gap at the next.
        const int seq = what.count == 0 ? ++key.seq : 0;
        if (listener != nullptr)
            listener->send({{tl::encode(seen.news({update}, what.date, seq))}});
    }
}

void centre::tell(person& whom, telling told, int count, const session* from)
{
    bring(whom, whom.log.add({std::move(told), count, 0, next_log_date(count == 0)}), from);
}

void centre::tell(chat& where, const telling& told, int count, const session* from)
{
    if (where.is_channel()) {
        const event* next = &where.log.add({told, count, 0, next_log_date(true)});
        const telling too_long = [&where](const view&) {
            return tl::object("updateChannelTooLong", {{"channel_id", where.id}, {"pts", where.log.pts}});
        };
        const event hint{too_long, 0, 0, next->date};
        if (people.withheld.contains("channel_news"))
            next = &hint;
        for (person* const member : where.members)
            bring(*member, *next, from);
        return;
    }
    for (person* const member : where.members)
        tell(*member, told, count, from);
}

void centre::mention(person& whom, const tl::value& update, const session* from)
{
    const std::string body =
        tl::encode(tl::object("updateShort", {{"update", update}, {"date", next_log_date(false)}}));
    for (const auto& [id, key] : keys)
        if (session* const listener = listener_of(key); key.user == &whom && listener != nullptr && listener != from)
            listener->send({{body}});
}

void centre::expect_due(std::int32_t date)
{
    next_due_ = next_due_ == 0 ? date : std::min(next_due_, date);
    // Timers aren't taken back: with the dates 500 and then 300 both run, and check_due returns at
    // once where nothing is due.
    events.after(std::chrono::seconds(std::max<std::int64_t>(date - std::int64_t{now()}, 0)), [this] { check_due(); });
}

void centre::check_due()
{
    if (next_due_ == 0 || now() < static_cast<std::uint32_t>(next_due_))
        return;
    // Cleared first, so that a date which expect_due gets during send_due isn't compared with the
    // one just past.
    next_due_ = 0;
    send_due(*this);
}

bool centre::is_muted(const person& who, const chat& where) const
{
    return where.of(who).notify["mute_until"].number() > now();
}

const post& centre::publish(chat& where, post what, const session* from)
{
    what.date = static_cast<std::int32_t>(now());
    const post& written = people.write(where, std::move(what));
    tell(where, new_message(where, written), 1, from);
    if (written.discussion != nullptr)
        tell(*where.linked, new_message(*where.linked, *written.discussion), 1);
    for (person* const member : where.members)
        if (member != written.from && where.of(*member).folder != 0 && !is_muted(*member, where)) {
            where.of(*member).folder = 0;
            tell(*member, moved_to_folders({&where}), 1);
        }
    // Only to those who use a client: two who answer each other would never end.
    if (from != nullptr)
        let_answer(*this, where, written);
    return written;
}
