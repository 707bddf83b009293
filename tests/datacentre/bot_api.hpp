// The Bot API, which the service offers beside its own protocol. Whoever has a token that begins with
// a person's number and a colon is that person's bot: what others write to the person, or into a chat
// that both are in, is an update for the bot.
#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <vector>

struct centre;
struct chat;
struct post;

// What a bot hasn't confirmed yet. Once numbered, an update keeps its number.
struct bot_queue {
    struct entry {
        std::int64_t update_id;
        const chat* where;
        const post* what;
    };
    std::vector<entry> waiting = {};
    std::int64_t last_update = 0;
    // How many posts of each chat have been queued.
    std::map<const chat*, std::size_t> queued = {};
};

// A client that begins so speaks HTTP.
bool is_http(const std::string& input);
// The answer to the request at the start of the input; nothing as long as the request isn't complete.
// Throws a violation for one that makes no sense.
std::optional<std::string> answer_bot(centre& all, const std::string& input);
