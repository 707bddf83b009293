// The buttons that a bot puts below its message. Their labels go into the message's text, where
// every view shows them.
#pragma once

#include <string>
#include <vector>

#include "tg_message_record.hpp"

struct tg_bot_button {
    // What the program can do with it.
    enum class kind : std::uint8_t { none, callback, open_link, send_text, copy_text };

    kind action = kind::none;
    std::uint8_t row = 0;
    bool needs_password = false;
    tg_utf8_text<255> label;  // whole: a text button sends it as the user's own words
    std::string data;         // for the bot, or a link or text in UTF-8
};

struct tg_bot_keyboard {
    std::uint32_t message_id = 0;
    std::vector<tg_bot_button> buttons;  // up to a hundred
    // Another one for each message, and after each change.
    std::uint32_t checksum() const;
};

// Reads a message's markup and adds the labels of its buttons to the text. Other kinds of markup
// have none.
[[nodiscard]] tg_mtproto_tl_status tg_read_reply_markup(tg_mtproto_tl_reader& in, tg_message_record& message,
                                                        tg_bot_keyboard& keyboard);

// The buttons of one message in an answer, so that they can be pressed. Without any, the keyboard's `message_id` is 0.
tg_bot_keyboard tg_mtproto_keyboard_want(const tg_mtproto_rpc_result& answer, std::uint32_t message_id);
