// Whom the user can mention: the people of the open group, as far as they are known.
#pragma once

#include <vector>

#include "tg_peer_cache.hpp"

struct tg_known_person {
    std::uint64_t id = 0;
    std::optional<std::uint64_t> access_hash;
    tg_utf8_text<64> name;
    tg_utf8_text<40> username;
};

// Up to 96.
class tg_known_people {
public:
    static constexpr std::uint32_t most_found = 12;  // by one search
    // Nobody who has neither a name nor a username, and never the user.
    void note(const tg_peer_cache_entry& person);
    std::span<const tg_known_person> all() const { return people_; }
    const tg_known_person* find(std::uint64_t id) const;

private:
    std::vector<tg_known_person> people_;
};

// Without a username, a word of the text stands for the person.
struct tg_named_person {
    tg_input_user user;
    tg_display_text<56> word;
};

struct tg_session_mentions {
    tg_known_people people;
    bool are_members_read = false;
    std::vector<tg_known_person> offered;  // for what is typed now
    tg_utf8_text<24> unknown;              // the last search that found nobody

    // In the text that is being written, up to twenty.
    std::vector<tg_named_person> named;

    // Who is in the group may have changed.
    void read_again()
    {
        are_members_read = false;
        unknown.clear();
    }
};
