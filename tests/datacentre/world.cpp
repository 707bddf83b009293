#include "world.hpp"

#include <algorithm>
#include <cctype>

namespace {

// 6 January 2025, 9:00 UTC. The world's story is the same on every day, so that tests can
// know its dates.
constexpr std::int32_t story_begin = 1736154000;
constexpr std::int32_t between_posts = 7 * 60;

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

world::world() : story_time_(story_begin)
{
    people_ = {
        {.id = 1001,
         .first_name = "Nora",
         .last_name = "Falk",
         .username = "norafalk",
         .phone = "9996620001",
         .contacts = {1002, 1003}},
        {.id = 1002,
         .first_name = "Otto",
         .last_name = "Brandt",
         .username = "ottobrandt",
         .phone = "9996620002",
         .password = "open sesame",
         .email = "otto@example.org",
         .contacts = {1001}},
        {.id = 1003,
         .first_name = "Mira",
         .last_name = "Ünsal",
         .username = "miraunsal",
         .phone = "9996620003",
         .contacts = {1001, 1004}},
        {.id = 1004, .first_name = "Jonas", .phone = "9996640004", .contacts = {1003}},
    };
    // No account calls a message by the same number as another one does.
    for (person& one : people_)
        one.log.last_id = static_cast<int>(one.id % 1000) * 1000;
    person* const nora = find_person("nora");
    person* const otto = find_person("otto");
    person* const mira = find_person("mira");
    person* const jonas = find_person("jonas");
    chats_ = {
        {.what = chat::kind::group, .id = 2001, .title = "Garden club", .members = {otto, nora, mira}},
        {.what = chat::kind::supergroup,
         .id = 3001,
         .title = "Amiga evening",
         .username = "amigaevening",
         .members = {mira, nora, otto, jonas}},
        {.what = chat::kind::channel,
         .id = 3002,
         .title = "Harbour news",
         .username = "harbournews",
         .members = {jonas, nora}},
        {.what = chat::kind::channel,
         .id = 3003,
         .title = "Sorvane releases",
         .username = "sorvanereleases",
         .members = {jonas}},
    };

    tell(*find_chat("harbournews"), "jonas", "The ferry runs every half hour again.");
    tell(*find_chat("garden"), "otto", "Who waters the tomatoes this week?");
    tell(*find_chat("garden"), "nora", "I do. The key is under the third pot.");
    tell(*find_chat("amigaevening"), "mira", "Thursday at eight? Bring a monitor, mine died.");
    tell(*find_chat("amigaevening"), "jonas", "I have two: one of them even has colours.");
    tell(dialogue(*nora, *otto), "otto", "Did you find the manual?");
    tell(dialogue(*nora, *otto), "nora", "Yes, in the box with the joysticks.");
    tell(dialogue(*nora, *mira), "mira", "Grüße aus İzmir 🌊");
    tell(dialogue(*nora, *nora), "nora", "Shopping list: bread, solder, cat food");
    tell(*find_chat("garden"), "mira", "Mind the hedgehog behind the shed!");
    tell(*find_chat("sorvanereleases"), "jonas", "New versions of Sorvane will be found here.");
}

void world::tell(chat& where, std::string_view first_name, std::string_view text)
{
    write(where, {.from = find_person(first_name), .text = std::string(text), .date = story_time_ += between_posts});
    // It's too long ago to be news.
    for (logbook* const log : where.logs())
        ++log->pts;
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
    where.of(*written.from).read = written.place;
    return written;
}

std::int64_t access_hash_of(std::int64_t id)
{
    return static_cast<std::int64_t>(static_cast<std::uint64_t>(id) * 0x9E3779B97F4A7C15);
}
