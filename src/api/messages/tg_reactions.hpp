// Reactions to messages. One is known by its emoji's code point; emoji of several characters,
// custom and paid ones have none, and count as 0.
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string_view>

#include "tg_mtproto_tl.hpp"

struct tg_reaction_item {
    char32_t code_point = 0;
    std::uint32_t count = 0;
    bool chosen = false;  // by the user

    bool operator==(const tg_reaction_item&) const = default;
};

// Of one message.
struct tg_message_reactions {
    std::array<tg_reaction_item, 4> item_list{};
    std::uint8_t count = 0;
    bool is_min = false;  // told to everybody, so without the user's own choice

    std::span<const tg_reaction_item> items() const { return std::span(item_list).first(count); }
    bool operator==(const tg_message_reactions&) const = default;
};

// What one is sent as: the emoji alone, or with the selector that asks for its colours. 0 for
// any other text.
char32_t tg_reaction_parse_emoji(std::string_view text);

// One as it stands in the service's objects.
struct tg_reaction {
    char32_t code_point = 0;
};
tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, tg_reaction& reaction);
tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, tg_message_reactions& reactions);
