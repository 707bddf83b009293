// Reactions to messages. One is known by its emoji's code point; emoji of several characters,
// custom and paid ones have none, and count as 0.
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string_view>

#include "tg_mtproto_answer.hpp"
#include "tg_peer.hpp"
#include "tg_text.hpp"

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

// --- an emoji and its code point ---

// The emoji alone, or with the selector that asks for its colours. 0 for any other text.
char32_t tg_reaction_parse_emoji(std::string_view text);
// Empty for a code point that no reaction can have.
tg_plain_text<5> tg_reaction_encode(char32_t code_point);

// --- those that the program offers ---

// Ten in the menu of a message.
struct tg_quick_reaction {
    char32_t code_point;
    std::string_view name;
};
extern const std::array<tg_quick_reaction, 10> tg_quick_reactions;

// All that the service allows everywhere, with the words by which the console knows them.
struct tg_standard_reaction {
    char32_t code_point;
    std::string_view keyword;
};
extern const std::array<tg_standard_reaction, 69> tg_reaction_standard_table;
// 0 for a word that isn't one of them.
char32_t tg_reaction_standard_find(std::string_view keyword);

// What to send when the user picks a reaction: 0, which takes it back, when it is chosen already.
char32_t tg_reaction_choice_cp(const tg_message_reactions& reactions, char32_t code_point);

// --- as the service tells them ---

struct tg_reaction {
    char32_t code_point = 0;
};
tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, tg_reaction& reaction);
tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, tg_message_reactions& reactions);

// News of a message's reactions.
struct tg_reactions_update {
    tg_peer peer;  // none when they belong to a part of Saved Messages, which isn't shown
    std::uint32_t message_id = 0;
    tg_message_reactions reactions;
};
// From behind the update's constructor.
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_read_update_message_reactions(tg_mtproto_tl_reader& in,
                                                                            tg_reactions_update& update);

// Which reactions a chat allows.
struct tg_allowed_reactions {
    enum class kind : std::uint32_t { all = 0, none = 1, listed = 2 };

    kind mode = kind::all;
    std::array<char32_t, 72> list{};
    std::uint32_t count = 0;

    std::span<const char32_t> listed() const { return std::span(list).first(count); }
};
// From what the service tells of the whole chat. False when it says nothing of reactions.
[[nodiscard]] bool tg_mtproto_scan_chat_reactions(const tg_mtproto_rpc_result& chat, tg_allowed_reactions& allowed);
