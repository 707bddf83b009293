#include "tg_poll_requests.hpp"

#include <algorithm>

#include "tg_send_media.hpp"

namespace {

using status = tg_mtproto_tl_status;

constexpr std::uint32_t no_flags = 0;
constexpr std::size_t fewest_answers = 2;
constexpr std::size_t most_answers = 10;

// The option by which the service knows an answer: its digit.
struct option {
    explicit option(std::size_t answer) : digit{static_cast<std::uint8_t>('0' + answer)} {}
    operator tg_bytes_in() const { return digit; }
    std::array<std::uint8_t, 1> digit;
};

bool is_sound(const tg_new_poll& poll)
{
    const bool is_quiz = poll.right_answer.has_value();
    return !poll.question.empty() && poll.answers.size() >= fewest_answers && poll.answers.size() <= most_answers &&
           std::ranges::none_of(poll.answers, &std::string_view::empty) && !(is_quiz && poll.several_answers) &&
           (is_quiz ? *poll.right_answer < poll.answers.size() : poll.solution.empty());
}

struct answer_list {
    std::span<const std::string_view> answers;
};
status tg_tl_put(tg_mtproto_tl_writer& out, const answer_list& list)
{
    status result = tg_mtproto_tl_write(out, tg_tl_vector, static_cast<std::uint32_t>(list.answers.size()));
    for (std::size_t i = 0; i < list.answers.size() && result == status::ok; ++i)
        result =
            tg_mtproto_tl_write(out, tg_id::pollAnswer, tg_text_with_entities{list.answers[i]}, tg_bytes_in(option(i)));
    return result;
}

}  // namespace

status tg_mtproto_build_messages_send_vote(tg_mtproto_tl_writer& out, const tg_input_peer& peer,
                                           std::uint32_t message_id, std::span<const tg_bytes_in> options)
{
    return tg_mtproto_tl_write(out, tg_id::messages_sendVote, peer, tg_tl_needed(message_id),
                               tg_tl_list<tg_bytes_in>{options});
}

status tg_mtproto_build_messages_get_poll_votes(tg_mtproto_tl_writer& out, const tg_input_peer& peer,
                                                std::uint32_t message_id, std::uint32_t limit)
{
    return tg_mtproto_tl_write(out, tg_id::messages_getPollVotes, no_flags, peer, tg_tl_needed(message_id),
                               tg_tl_needed(limit));
}

status tg_mtproto_build_messages_get_read_participants(tg_mtproto_tl_writer& out, const tg_input_peer& peer,
                                                       std::uint32_t message_id)
{
    return tg_mtproto_tl_write(out, tg_id::messages_getMessageReadParticipants, peer, tg_tl_needed(message_id));
}

status tg_mtproto_build_messages_send_media_poll(tg_mtproto_tl_writer& out, const tg_media_target& target,
                                                 const tg_new_poll& poll)
{
    constexpr std::uint64_t new_poll = 0;
    const tg_tl_list<std::uint32_t> no_entities;
    if (!is_sound(poll))
        return status::invalid_argument;
    const bool is_quiz = poll.right_answer.has_value();
    const bool has_solution = !poll.solution.empty();
    const std::uint32_t poll_flags =
        tg_tl_flag(1, poll.public_voters) | tg_tl_flag(2, poll.several_answers) | tg_tl_flag(3, is_quiz);
    const option right(poll.right_answer.value_or(0));
    const tg_bytes_in right_option = right;
    return tg_write_send_media(out, target, tg_id::inputMediaPoll, tg_tl_flag(0, is_quiz) | tg_tl_flag(1, has_solution),
                               tg_id::poll, new_poll, poll_flags, tg_text_with_entities{poll.question},
                               answer_list{poll.answers}, tg_tl_when(is_quiz, tg_tl_one(right_option)),
                               tg_tl_when(has_solution, poll.solution), tg_tl_when(has_solution, no_entities));
}

status tg_mtproto_build_messages_edit_message_close_poll(tg_mtproto_tl_writer& out, const tg_input_peer& peer,
                                                         std::uint32_t message_id, std::uint64_t poll_id)
{
    constexpr std::uint32_t has_media = tg_tl_flag(14, true);
    constexpr std::uint32_t closed = tg_tl_flag(0, true);
    return tg_mtproto_tl_write(out, tg_id::messages_editMessage, has_media, peer, tg_tl_needed(message_id),
                               tg_id::inputMediaPoll, no_flags, tg_id::poll, tg_tl_needed(poll_id), closed,
                               tg_text_with_entities{}, answer_list{});
}
