// Writing messages. Texts are as the front end lets them be typed: display text in a window, UTF-8 on a console.
#pragma once

#include "tg_scheduled.hpp"
#include "tg_session.hpp"

// What goes with a text. Where a long one is sent in parts, silence and time belong to all of them, and the answer to
// the first.
struct tg_sending {
    std::uint32_t reply_to = 0;
    std::string_view quote = {};  // a part of the answered message, as it was sent
    bool silent = false;
    std::uint32_t schedule_date = 0;  // by the service's clock; 0 for now
    bool more_parts = false;          // follow
    bool is_typed = false;            // by the user, as a new message: it was the place's draft
};
struct tg_sent {
    std::uint32_t message_id = 0;  // 0 for a scheduled one, and where Telegram didn't say it
    bool without_quote = false;    // it isn't in the answered message any more
    bool may_be_there = false;     // without an answer, now or at an earlier try
    tg_web_page preview = {};      // of its link
};
// To the open chat. Its row stands there at once. `session.refusal()` says why not.
[[nodiscard]] tg_outcome tg_gui_session_send(tg_session& session, std::string_view text, const tg_sending& how,
                                             tg_sent& sent);
// For a script, to any chat. In the open place it goes like a typed one; elsewhere, also past the open comments on a
// post, as the text stands there.
[[nodiscard]] tg_outcome tg_gui_session_send_to(tg_session& session, const tg_peer& chat, std::string_view text);
// For a command, to the open place.
[[nodiscard]] tg_outcome tg_gui_session_send_later(tg_session& session, const std::string& utf8,
                                                   const tg_later_moment& when);
// A copy of a message of the open chat, in the same place.
[[nodiscard]] tg_outcome tg_gui_session_resend(tg_session& session, std::uint32_t message_id);
