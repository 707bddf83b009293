// Polls of the open chat, and who has read a message. What is known of a poll is in `session.polls`.
#pragma once

#include <bitset>

#include "tg_poll_requests.hpp"
#include "tg_polls.hpp"
#include "tg_session.hpp"

// Places among the poll's answers.
using tg_poll_choice = std::bitset<12>;

// A line for each answer, with boxes where several can be chosen. Gives how many there are.
std::size_t tg_gui_session_poll_choices(const tg_session& session, std::uint64_t poll_id, const tg_poll_choice& chosen,
                                        std::span<tg_display_text<56>> lines);
// Nothing chosen takes the vote back.
[[nodiscard]] tg_outcome tg_gui_session_poll_vote(tg_session& session, std::uint32_t message_id, std::uint64_t poll_id,
                                                  const tg_poll_choice& chosen);
[[nodiscard]] tg_outcome tg_gui_session_poll_stop(tg_session& session, std::uint32_t message_id, std::uint64_t poll_id);
// The question, and who voted for what, in UTF-8. Lines are no longer than the width, when there is one.
using tg_voters_text = tg_utf8_text<9216>;
[[nodiscard]] tg_outcome tg_gui_session_poll_voters(tg_session& session, std::uint32_t message_id,
                                                    std::uint64_t poll_id, std::uint32_t wrap_width,
                                                    tg_voters_text& text);
// Texts are as the front end lets them be typed. `failed` also for a poll that can't be: too few answers, too many, or
// too long a text.
[[nodiscard]] tg_outcome tg_gui_session_poll_create(tg_session& session, const tg_new_poll& poll);

// In a group, of the user's own messages. In UTF-8; the last line may tell how many more there are.
using tg_readers_text = tg_utf8_text<2048>;
[[nodiscard]] tg_outcome tg_gui_session_who_read(tg_session& session, std::uint32_t message_id, std::size_t most_lines,
                                                 tg_readers_text& text);
