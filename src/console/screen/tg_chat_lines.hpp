// What the console chat prints of chats and messages, as lines of a page.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "tg_chat_engine_ops.hpp"
#include "tg_console_page.hpp"
#include "tg_peer.hpp"
#include "tg_reactions.hpp"
#include "tg_shown_numbers.hpp"

// --- messages ---

// A message in its line, and before it the day when that is another one than the last message's.
class tg_message_lines {
public:
    // The day in which the chat begins, in seconds of the local clock.
    explicit tg_message_lines(std::int64_t now);

    void show_ids(bool on) { ids_shown_ = on; }
    bool shows_ids() const { return ids_shown_; }
    void print(tg_console_page& page, const tg_chat_message_view& message);

private:
    void print_date(tg_console_page& page, std::int64_t date);

    std::int64_t day_;
    bool ids_shown_ = false;
};

void tg_print_reactions(tg_console_page& page, const tg_message_reactions& reactions);
// The first sixteen characters of a name.
void tg_print_label(tg_console_page& page, std::string_view name);

// --- chats ---

using tg_chat_numbers = tg_shown_numbers<tg_peer>;

void tg_print_chat_list(tg_console_page& page, std::span<const tg_numbered_chat> chats, tg_chat_numbers& numbers);

// A message in another chat than the open one.
struct tg_chat_notice {
    std::uint32_t number = 0;  // 0 for a chat that isn't in the list
    tg_peer peer = {};
    std::string_view name = {};  // the chat's or else the sender's; may be unknown
    std::string_view text = {};
};
// Those of one pass; `dropped` came on top of them and weren't kept. Gives how many have nothing to
// call their chat by: these are only counted.
std::uint32_t tg_print_notices(tg_console_page& page, std::span<const tg_chat_notice> notices, std::uint32_t dropped,
                               tg_chat_numbers& numbers);
