// A small world: people, the chats that they share, and what they wrote. It knows nothing of
// the protocol; objects.hpp tells how it looks on the wire.
#pragma once

#include <cstdint>
#include <deque>
#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "files.hpp"
#include "logbook.hpp"
#include "tl_value.hpp"

// The service's test numbers: the sixth digit is the home data centre, and the login code is that
// digit five times.
bool is_phone_number(std::string_view text);
inline int home_of(std::string_view phone)
{
    return phone[5] - '0';
}
inline std::string login_code_of(std::string_view phone)
{
    return std::string(5, phone[5]);
}

struct person {
    std::int64_t id = 0;
    std::string first_name = {};
    std::string last_name = {};
    std::string username = {};
    std::string phone = {};
    std::string password = {};  // of the two-step verification
    std::string email = {};     // for those who forget it
    std::string about = {};
    std::string answer = {};  // to whoever writes a private message; empty for none
    std::set<std::int64_t> contacts = {};
    // Of all private chats and basic groups.
    logbook log = {};

    int dc_id() const { return home_of(phone); }
    std::string login_code() const { return login_code_of(phone); }
};

struct post {
    person* from = nullptr;
    std::string text = {};
    const stored_file* file = nullptr;
    const post* reply_to = nullptr;
    std::string quote = {};  // what it replies to in particular
    tl::value entities = {};
    std::int64_t random_id = 0;
    std::int32_t date = 0;

    // How many posts its chat had then.
    std::size_t place = 0;
    // What it is called in each log that has or had it.
    std::map<const logbook*, message_number> numbers = {};
};

// What one of its people makes of a chat.
struct membership {
    std::size_t read = 0;  // the place of the latest post that was read
};

struct chat {
    enum class kind { dialogue, group, supergroup, channel };

    kind what = kind::dialogue;
    std::int64_t id = 0;  // 0 for a dialogue of two people
    std::string title = {};
    std::string username = {};
    std::vector<person*> members = {};  // the first one made it
    std::deque<post> posts = {};        // deleted ones too
    std::map<const person*, membership> memberships = {};
    // Of a channel. What is written in other chats stands in the logs of their members.
    logbook log = {};

    bool is_channel() const { return what == kind::supergroup || what == kind::channel; }
    bool has(const person& who) const;
    membership& of(const person& who) { return memberships[&who]; }
    // Of a dialogue; with oneself in "Saved Messages".
    person& other_than(const person& who) const;
    // Those that get a number for each post.
    std::vector<logbook*> logs();
};

class world {
public:
    world();

    std::deque<person>& people() { return people_; }
    person* find_person(std::int64_t id);
    // By first name in small letters, username or phone number.
    person* find_person(std::string_view name);
    person& sign_up(std::string_view phone, std::string_view first_name, std::string_view last_name);

    std::deque<chat>& chats() { return chats_; }
    // A basic group, or a channel: both may have the same id.
    chat* find_chat(bool is_channel, std::int64_t id);
    // By username or by the first word of the title, in small letters.
    chat* find_chat(std::string_view name);
    // Null when they never had one.
    chat* find_dialogue(const person& one, const person& other);
    chat& dialogue(person& one, person& other);

    // Gives the post its numbers. Nobody is told.
    post& write(chat& where, post what);

    file_store& files() { return files_; }

private:
    void tell(chat& where, std::string_view first_name, std::string_view text);

    // They stay where they are, since much else points at them.
    std::deque<person> people_;
    std::deque<chat> chats_;
    file_store files_;
    std::int32_t story_time_;
};

// What a client must know to reach a person or a channel.
std::int64_t access_hash_of(std::int64_t id);
