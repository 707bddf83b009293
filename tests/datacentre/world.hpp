// A small world: people, the chats that they share, and what they wrote. It knows nothing of
// the protocol; objects.hpp tells how it looks on the wire.
#pragma once

#include <cstdint>
#include <deque>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "files.hpp"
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
    std::int64_t id;
    std::string first_name;
    std::string last_name;
    std::string username;
    std::string phone;
    std::string password;  // of the two-step verification
    std::string email;     // for those who forget it
    std::string about = {};

    int dc_id() const { return home_of(phone); }
    std::string login_code() const { return login_code_of(phone); }
};

struct post {
    int id;
    std::int64_t from;
    std::int32_t date;
    std::string text;
    int reply_to = 0;
    tl::value entities = {};
    std::int64_t random_id = 0;
    const stored_file* file = nullptr;
};

struct chat {
    enum class kind { dialogue, group, supergroup, channel };

    kind what;
    std::int64_t id;  // 0 for a dialogue of two people
    std::string title;
    std::string username;
    std::vector<std::int64_t> members;  // the first one made it
    std::deque<post> posts = {};
    std::map<std::int64_t, int> read_up_to = {};  // by member

    bool is_channel() const { return what == kind::supergroup || what == kind::channel; }
    bool has(std::int64_t person) const;
    // Of a dialogue; with oneself in "Saved Messages".
    std::int64_t other_than(std::int64_t person) const;
    int unread_by(std::int64_t person) const;
};

class world {
public:
    world();

    const std::deque<person>& people() const { return people_; }
    const person* find_person(std::int64_t id) const;
    // By first name in small letters, username or phone number.
    const person* find_person(std::string_view name) const;

    const person& sign_up(std::string_view phone, std::string_view first_name, std::string_view last_name);
    void set_password(const person& account, std::string_view password);
    // What the call has of them.
    void set_profile(const person& account, const tl::value& call);

    std::deque<chat>& chats() { return chats_; }
    chat* find_chat(std::int64_t id);
    // By username or by the first word of the title, in small letters.
    chat* find_chat(std::string_view name);
    // Made when it isn't there yet.
    chat& dialogue(std::int64_t one, std::int64_t other);

    // Gives the post its id.
    const post& write(chat& where, post what);

    file_store& files() { return files_; }

    // How many messages have reached a person, or a channel: the service's pts.
    int& pts(std::int64_t person_or_channel) { return pts_[person_or_channel]; }

private:
    void tell(chat& where, std::string_view first_name, std::string_view text);

    // They stay where they are, since much else points at them.
    std::deque<person> people_;
    std::deque<chat> chats_;
    file_store files_;
    std::map<std::int64_t, int> pts_;
    // Dialogues and groups share their message ids.
    int last_post_ = 0;
    std::int32_t story_time_;
};

// What a client must know to reach a person or a channel.
std::int64_t access_hash_of(std::int64_t id);
