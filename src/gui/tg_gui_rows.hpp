// The rows of the chat window: chats at the left, messages at the right. All texts are display
// text.
#pragma once

#include <cstdint>
#include <string>

#include "tg_gui_list.hpp"
#include "tg_message_extras.hpp"
#include "tg_reactions.hpp"
#include "tg_text.hpp"

struct tg_gui_chat_row : tg_row_id {
    tg_gui_chat_row() = default;
    explicit tg_gui_chat_row(const tg_row_id& id) : tg_row_id(id) {}

    tg_display_text<48> title;
    tg_display_text<256> preview;  // the last message, a draft, or a topic's state
    tg_display_text<8> time;
    tg_display_text<4> initials;
    std::int32_t colour = 0;
    std::int32_t unread = 0;
    bool fresh = false;  // news came since the row was built
    bool pinned = false;
    bool marked_unread = false;
    bool draft_shown = false;
    bool muted = false;
};

// With its markers, whom it was forwarded from and the addresses below it.
using tg_gui_message_text = tg_display_text<8192>;

enum class tg_gui_delivery : std::uint32_t { none = 0, sent = 1, read = 2 };

struct tg_gui_message_row {
    tg_display_text<48> sender;
    // A forwarded message begins with a line that says so, in italics.
    tg_gui_message_text text;
    std::uint32_t body_offset = 0;  // behind that line
    std::string sent;               // what stands there, in UTF-8
    tg_display_text<60> time_line;  // views, comments, "edited" and the clock
    tg_display_text<6> clock;
    std::uint32_t day = 0;  // since 1970, and 1
    bool edited = false;

    std::int32_t sender_colour = 0;
    tg_peer sender_peer;
    bool own = false;
    bool service = false;
    std::uint32_t id = 0;
    tg_gui_delivery delivery = tg_gui_delivery::none;  // of own rows

    tg_display_text<96> reply_quote;
    std::uint32_t reply_to_id = 0;
    bool quotes_all = false;  // of the answered message, as its row shows it

    tg_message_extras extras;
    tg_message_reactions reactions;
    bool reactions_stale = false;

    bool picked = false;
    bool spoilers_revealed = false;
    bool unread_mention = false;

    // What the painter measured last, and for what; a key of 0 makes it measure again.
    std::uint32_t layout_key = 0;
    std::uint32_t layout_height = 0;

    std::string_view body() const { return text.view().substr(body_offset); }
};
