// The buttons that a bot put below a message of the open chat.
#pragma once

#include "tg_bot_keyboard.hpp"
#include "tg_session.hpp"

// As they are now: `session.keyboard` has them. It is empty when there are none any more.
[[nodiscard]] tg_outcome tg_gui_session_keys(tg_session& session, std::uint32_t message_id);

enum class tg_key_end {
    done,         // without a word
    says,         // the text is to be seen for a moment
    alerts,       // the text is to be confirmed
    opens_link,   // the text is the link
    copies,       // the text is for the clipboard
    not_served,   // only Telegram's own programs know such a button
    unconfirmed,  // the button's text may be in the chat
    failed
};
struct tg_key_answer {
    tg_key_end end = tg_key_end::failed;
    std::string text = {};
};
// One of those that were read, by its place among them.
tg_key_answer tg_gui_session_key_press(tg_session& session, std::size_t place);
