#include "world.hpp"

#include <algorithm>
#include <cctype>

namespace {

std::string small_first_word(std::string_view text)
{
    std::string word(text.substr(0, text.find(' ')));
    std::transform(word.begin(), word.end(), word.begin(), [](unsigned char c) { return std::tolower(c); });
    return word;
}

}  // namespace

bool is_phone_number(std::string_view text)
{
    return text.size() == 10 && text.starts_with("99966") && text[5] >= '1' && text[5] <= '5' &&
           std::all_of(text.begin(), text.end(), [](unsigned char c) { return std::isdigit(c); });
}

bool chat::has(const person& who) const
{
    return std::find(members.begin(), members.end(), &who) != members.end();
}

person& chat::other_than(const person& who) const
{
    return members.back() == &who ? *members.front() : *members.back();
}

std::vector<logbook*> chat::logs()
{
    if (is_channel())
        return {&log};
    std::vector<logbook*> all;
    for (person* const member : members)
        all.push_back(&member->log);
    return all;
}

const corner& membership::in(int topic) const
{
    static const corner untouched;
    const auto found = topics.find(topic);
    return topic == 0 ? *this : found == topics.end() ? untouched : found->second;
}

const membership& chat::of(const person& who) const
{
    static const membership untouched;
    const auto found = memberships.find(&who);
    return found == memberships.end() ? untouched : found->second;
}

const topic* chat::find_topic(std::int64_t topic_id) const
{
    const auto found = std::ranges::find(topics, topic_id, &topic::id);
    return found == topics.end() ? nullptr : &*found;
}

int chat::topic_of(const post& one) const
{
    if (!is_forum() || one.thread != 0)
        return is_forum() ? one.thread : 0;
    const int own_id = one.numbers.at(&log).id;
    return find_topic(own_id) != nullptr ? own_id : 1;
}

world::world()
{
    tell_story();
}

person* world::find_person(std::int64_t id)
{
    const auto found = std::ranges::find(people_, id, &person::id);
    return found == people_.end() ? nullptr : &*found;
}

person* world::find_person(std::string_view name)
{
    const auto found = std::find_if(people_.begin(), people_.end(), [&](const person& p) {
        return !name.empty() && (small_first_word(p.first_name) == name || p.username == name || p.phone == name);
    });
    return found == people_.end() ? nullptr : &*found;
}

person& world::sign_up(std::string_view phone, std::string_view first_name, std::string_view last_name)
{
    return people_.emplace_back(person{.id = people_.back().id + 1,
                                       .first_name = std::string(first_name),
                                       .last_name = std::string(last_name),
                                       .phone = std::string(phone)});
}

chat* world::find_chat(bool is_channel, std::int64_t id)
{
    const auto found = std::find_if(chats_.begin(), chats_.end(), [&](const chat& c) {
        return c.id == id && c.is_channel() == is_channel && c.what != chat::kind::dialogue;
    });
    return found == chats_.end() ? nullptr : &*found;
}

chat* world::find_chat(std::string_view name)
{
    const auto found = std::find_if(chats_.begin(), chats_.end(), [&](const chat& c) {
        return !name.empty() && (c.username == name || small_first_word(c.title) == name);
    });
    return found == chats_.end() ? nullptr : &*found;
}

chat* world::find_dialogue(const person& one, const person& other)
{
    const auto found = std::find_if(chats_.begin(), chats_.end(), [&](const chat& c) {
        return c.what == chat::kind::dialogue && c.has(one) && &c.other_than(one) == &other;
    });
    return found == chats_.end() ? nullptr : &*found;
}

chat& world::dialogue(person& one, person& other)
{
    if (chat* const known = find_dialogue(one, other))
        return *known;
    std::vector<person*> both{&one};
    if (&one != &other)
        both.push_back(&other);
    return chats_.emplace_back(chat{.members = both});
}

post& world::write(chat& where, post what)
{
    post& written = where.posts.emplace_back(std::move(what));
    written.place = where.posts.size();
    for (logbook* const log : where.logs())
        written.numbers[log] = log->add(where, written);
    where.of(*written.from).in(where.topic_of(written)).read = written.place;
    if (where.what == chat::kind::channel && where.linked != nullptr)
        written.discussion = &write(*where.linked, {.from = written.from,
                                                    .text = written.text,
                                                    .file = written.file,
                                                    .media = written.media,
                                                    .votes = written.votes,
                                                    .origin = {&where, &written},
                                                    .entities = written.entities,
                                                    .date = written.date,
                                                    .pinned_in = {&where.linked->log}});
    return written;
}

std::int64_t access_hash_of(std::int64_t id)
{
    return static_cast<std::int64_t>(static_cast<std::uint64_t>(id) * 0x9E3779B97F4A7C15);
}
