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

bool chat::has(std::int64_t person) const
{
    return std::find(members.begin(), members.end(), person) != members.end();
}

std::int64_t chat::other_than(std::int64_t person) const
{
    return members.back() == person ? members.front() : members.back();
}

int chat::unread_by(std::int64_t person) const
{
    const auto mark = read_up_to.find(person);
    const int read = mark == read_up_to.end() ? 0 : mark->second;
    return static_cast<int>(
        std::count_if(posts.begin(), posts.end(), [&](const post& p) { return p.from != person && p.id > read; }));
}

world::world() : story_time_(story_begin)
{
    people_ = {
        {1001, "Nora", "Falk", "norafalk", "9996620001", "", ""},
        {1002, "Otto", "Brandt", "ottobrandt", "9996620002", "open sesame", "otto@example.org"},
        {1003, "Mira", "Ünsal", "miraunsal", "9996620003", "", ""},
        {1004, "Jonas", "", "", "9996640004", "", ""},
    };
    chats_ = {
        {chat::kind::group, 2001, "Garden club", "", {1002, 1001, 1003}},
        {chat::kind::supergroup, 3001, "Amiga evening", "amigaevening", {1003, 1001, 1002, 1004}},
        {chat::kind::channel, 3002, "Harbour news", "harbournews", {1004, 1001}},
        {chat::kind::channel, 3003, "Sorvane releases", "sorvanereleases", {1004}},
    };

    tell(*find_chat("harbournews"), "jonas", "The ferry runs every half hour again.");
    tell(*find_chat("garden"), "otto", "Who waters the tomatoes this week?");
    tell(*find_chat("garden"), "nora", "I do. The key is under the third pot.");
    tell(*find_chat("amigaevening"), "mira", "Thursday at eight? Bring a monitor, mine died.");
    tell(*find_chat("amigaevening"), "jonas", "I have two: one of them even has colours.");
    tell(dialogue(1001, 1002), "otto", "Did you find the manual?");
    tell(dialogue(1001, 1002), "nora", "Yes, in the box with the joysticks.");
    tell(dialogue(1001, 1003), "mira", "Grüße aus İzmir 🌊");
    tell(dialogue(1001, 1001), "nora", "Shopping list: bread, solder, cat food");
    tell(*find_chat("garden"), "mira", "Mind the hedgehog behind the shed!");
    tell(*find_chat("sorvanereleases"), "jonas", "New versions of Sorvane will be found here.");
}

void world::tell(chat& where, std::string_view first_name, std::string_view text)
{
    write(where, {0, find_person(first_name)->id, story_time_ += between_posts, std::string(text)});
}

const person* world::find_person(std::int64_t id) const
{
    const auto found = std::find_if(people_.begin(), people_.end(), [&](const person& p) { return p.id == id; });
    return found == people_.end() ? nullptr : &*found;
}

const person* world::find_person(std::string_view name) const
{
    const auto found = std::find_if(people_.begin(), people_.end(), [&](const person& p) {
        return !name.empty() && (small_first_word(p.first_name) == name || p.username == name || p.phone == name);
    });
    return found == people_.end() ? nullptr : &*found;
}

const person& world::sign_up(std::string_view phone, std::string_view first_name, std::string_view last_name)
{
    return people_.emplace_back(
        person{people_.back().id + 1, std::string(first_name), std::string(last_name), "", std::string(phone), "", ""});
}

void world::set_password(const person& account, std::string_view password)
{
    for (person& one : people_)
        if (one.id == account.id)
            one.password = password;
}

void world::set_profile(const person& account, const tl::value& call)
{
    for (person& one : people_) {
        if (one.id != account.id)
            continue;
        if (call.has("first_name"))
            one.first_name = call["first_name"].text();
        if (call.has("last_name"))
            one.last_name = call["last_name"].text();
        if (call.has("about"))
            one.about = call["about"].text();
    }
}

chat* world::find_chat(std::int64_t id)
{
    const auto found =
        std::find_if(chats_.begin(), chats_.end(), [&](const chat& c) { return c.id == id && c.id != 0; });
    return found == chats_.end() ? nullptr : &*found;
}

chat* world::find_chat(std::string_view name)
{
    const auto found = std::find_if(chats_.begin(), chats_.end(), [&](const chat& c) {
        return !name.empty() && (c.username == name || small_first_word(c.title) == name);
    });
    return found == chats_.end() ? nullptr : &*found;
}

chat& world::dialogue(std::int64_t one, std::int64_t other)
{
    std::vector<std::int64_t> both{std::min(one, other), std::max(one, other)};
    if (one == other)
        both.pop_back();
    const auto found = std::find_if(chats_.begin(), chats_.end(),
                                    [&](const chat& c) { return c.what == chat::kind::dialogue && c.members == both; });
    return found != chats_.end() ? *found : chats_.emplace_back(chat{chat::kind::dialogue, 0, "", "", both});
}

const post& world::write(chat& where, post what)
{
    what.id = where.is_channel() ? (where.posts.empty() ? 1 : where.posts.back().id + 1) : ++last_post_;
    where.read_up_to[what.from] = what.id;
    if (where.is_channel())
        ++pts(where.id);
    else
        for (const std::int64_t member : where.members)
            ++pts(member);
    return where.posts.emplace_back(std::move(what));
}

std::int64_t access_hash_of(std::int64_t id)
{
    return static_cast<std::int64_t>(static_cast<std::uint64_t>(id) * 0x9E3779B97F4A7C15);
}
