// A small world: people, the chats that they share, and what they wrote. It knows nothing of
// the protocol; objects.hpp tells how it looks on the wire.
#pragma once

#include <cstdint>
#include <deque>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "files.hpp"
#include "logbook.hpp"
#include "tl_value.hpp"

struct chat;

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
    bool is_bot = false;
    bool is_deleted = false;
    std::string answer = {};  // to whoever writes a private message; empty for none
    std::set<std::int64_t> contacts = {};
    // What he calls them, where that isn't their own name.
    std::map<std::int64_t, std::pair<std::string, std::string>> names_for = {};
    std::set<const person*> blocked = {};
    std::vector<const stored_file*> gifs = {};  // the latest first
    const stored_file* photo = nullptr;
    const stored_file* photo_before = nullptr;
    // Of all private chats and basic groups.
    logbook log = {};

    // His list of chats: pins by the number of their folder, 1 being the archive, and his own
    // folders as he sent them.
    std::map<int, std::vector<chat*>> pins = {};
    std::vector<tl::value> folders = {};
    // What holds for a kind of chat, by the name that an InputNotifyPeer has for it.
    std::map<std::string, tl::value> notify = {};
    tl::value status = tl::object("userStatusRecently");

    // Bots have no number, and most of a crowd neither.
    int dc_id() const { return phone.empty() ? 2 : home_of(phone); }
    std::string login_code() const { return login_code_of(phone); }
};

struct reaction {
    const person* from = nullptr;
    std::string emoji = {};
    std::int32_t date = 0;
    bool is_news = true;  // to the message's author
};

struct poll {
    struct vote {
        const person* from = nullptr;
        std::vector<std::string> options = {};
        std::int32_t date = 0;
    };
    std::int64_t id = 0;
    tl::value content = {};  // as its maker sent it
    tl::value correct = {};  // the options that are, in a quiz
    std::string solution = {};
    std::vector<vote> votes = {};
};

struct post;

// Where a forwarded message was written.
struct source {
    const chat* where = nullptr;
    const post* what = nullptr;
};

struct post {
    person* from = nullptr;
    std::string text = {};
    const stored_file* file = nullptr;
    tl::value media = {};  // neither a file nor a poll: a place, or a link's preview
    std::shared_ptr<poll> votes = {};
    std::int64_t album = 0;  // the same for all that were sent in one
    source origin = {};
    // Of a channel's post: the copy in the group where people talk about it.
    const post* discussion = nullptr;
    tl::value buttons = {};
    const post* reply_to = nullptr;
    std::string quote = {};  // what it replies to in particular
    tl::value quote_entities = {};
    // The id of the message that began its topic or its thread.
    int thread = 0;
    tl::value entities = {};
    std::int64_t random_id = 0;
    std::int32_t date = 0;
    std::int32_t edit_date = 0;
    int views = 0;
    tl::value action = {};  // of a service message
    bool is_silent = false;
    bool was_scheduled = false;
    // Whom it mentions, and who has heard of that.
    std::set<const person*> mentioned = {};
    std::set<const person*> heard_by = {};
    std::vector<reaction> reactions = {};
    std::set<const logbook*> pinned_in = {};

    // How many posts its chat had then.
    std::size_t place = 0;
    // What it is called in each log that has or had it.
    std::map<const logbook*, message_number> numbers = {};
};

// What somebody makes of a chat, or of one of its topics.
struct corner {
    std::size_t read = 0;  // the place of the latest post that was read
    tl::value draft = {};
    tl::value notify = tl::object("peerNotifySettings");
};

// Waits for its date.
struct scheduled_post {
    int id = 0;  // counted in its queue alone
    post what = {};
};

struct membership : corner {
    std::map<int, corner> topics = {};  // also threads, by the id of their first message
    int folder = 0;                     // 1 is the archive
    bool is_marked_unread = false;
    std::vector<scheduled_post> scheduled = {};
    int last_scheduled = 0;

    corner& in(int topic) { return topic == 0 ? *this : topics[topic]; }
    const corner& in(int topic) const;
};

struct topic {
    int id = 0;  // that of the message which made it; 1 is "General"
    std::string title = {};
    const person* maker = nullptr;
    std::int32_t date = 0;
    bool is_closed = false;
    bool is_hidden = false;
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
    std::vector<topic> topics = {};           // of a forum
    std::vector<std::string> reactions = {};  // the only ones that are allowed, if any are named
    const stored_file* photo = nullptr;
    chat* moved_to = nullptr;  // the supergroup that a basic group became
    std::set<const person*> banned = {};
    int slow_mode = 0;                  // seconds between two messages of a member
    std::set<std::string> denied = {};  // to everybody but its maker, as chatBannedRights calls it
    // A channel's group for comments, and that group's channel.
    chat* linked = nullptr;
    // Of a channel. What is written in other chats stands in the logs of their members.
    logbook log = {};

    bool is_channel() const { return what == kind::supergroup || what == kind::channel; }
    bool has(const person& who) const;
    // Null when everybody has left.
    const person* maker() const { return members.empty() ? nullptr : members.front(); }
    bool is_forum() const { return !topics.empty(); }
    membership& of(const person& who) { return memberships[&who]; }
    const membership& of(const person& who) const;
    const topic* find_topic(std::int64_t topic_id) const;
    topic* find_topic(std::int64_t topic_id) { return const_cast<topic*>(std::as_const(*this).find_topic(topic_id)); }
    // Where somebody reads a post: in a forum each topic is read for itself.
    int topic_of(const post& one) const;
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

    // Gives the post its numbers. Nobody is told. A channel's post also comes into the group where
    // people can comment on it.
    post& write(chat& where, post what);

    file_store& files() { return files_; }
    std::int64_t last_poll = 6000;
    std::vector<const stored_file*> stickers = {};

    // What the service may leave out, and these data centres do when a line says so; control.cpp
    // has the words.
    std::set<std::string> withheld;

private:
    // What happened before the first client came.
    void tell_story();

    // They stay where they are, since much else points at them.
    std::deque<person> people_;
    std::deque<chat> chats_;
    file_store files_;
};

// What people send without having made it.
void add_stickers(world& all);

// What a client must know to reach a person or a channel.
std::int64_t access_hash_of(std::int64_t id);
