// Messages that Telegram sends later.
#pragma once

#include "tg_session.hpp"

// A moment that the user types, such as "28/11 21:30".
enum class tg_later_check { no_time, out_of_range, ok };
struct tg_later_moment {
    std::uint32_t date = 0;  // by the service's clock
    tg_plain_text<24> shown;
};
tg_later_check tg_gui_session_later_when(const tg_session& session, std::string_view typed, tg_later_moment& moment);
// "24/12 17:59", with its year where that is another one: a time that has just passed is next year's.
tg_plain_text<24> tg_gui_session_later_time(const tg_session& session, std::int64_t local_seconds);
// Nothing shows whether it arrived but the list of those that wait. That has another name in each front end.
inline constexpr tg_wording tg_later_not_confirmed{2780, "Not confirmed: see \"%s\" before resending"};
// In about an hour.
tg_plain_text<8> tg_gui_session_later_suggest(const tg_session& session);

// Those of the open chat, into `session.lists.scheduled`: the next one first.
[[nodiscard]] tg_outcome tg_gui_session_later_list(tg_session& session);
// When and what, in UTF-8.
tg_utf8_text<80> tg_gui_session_later_line(const tg_session& session, const tg_scheduled_message& message);

enum class tg_later_act { send_now, discard };
// It leaves the list.
[[nodiscard]] tg_outcome tg_gui_session_later_act(tg_session& session, std::uint32_t message_id, tg_later_act act);
// Whether that was refused because the message had left it before: its time had come, another device was faster,
// or an earlier try had arrived and only its answer was lost.
bool tg_gui_session_later_had_gone(const tg_session& session);
