/*
 * Reads polls into records and keeps them in a list of known ones. A poll in a message is read
 * whole and then stored; an update is applied to a copy of the known poll and ignored when there
 * is none. Both end in store(), which fills in from the older record what the new one leaves out
 * and moves the poll to the end of the list, so that the front is what gives way when it is full.
 * Pointers handed out lead into that list, and their entry may later be taken over by another
 * poll.
 */
#include "tg_polls.hpp"

#include <algorithm>

#include "tg_markers.hpp"

namespace {

using status = tg_mtproto_tl_status;

constexpr std::uint32_t longest_vector = 64;

template <class polls>
auto find(polls& known, std::uint64_t id)
{
    const auto found = std::ranges::find(known, id, &tg_poll_entry::id);
    return found != known.end() ? &*found : nullptr;
}

// --- reading ---

// On a line of its own, part of a question or an answer could pose as the answer with the next number.
bool is_never_in_line(char letter)
{
    return tg_is_marker(letter) || tg_is_tab_or_line_end(letter);
}

// Fills in the question, the answers and the settings, and leaves the reader at the results. When
// it fails, `poll` holds only what was read until then.
status read_poll(tg_mtproto_tl_reader& in, tg_poll_entry& poll)
{
    // Votes and results go too, even when `poll` was a copy of a known one; keep_what_was_known
    // brings back what the results don't tell.
    poll = {};
    std::uint32_t flags = 0;
    std::uint32_t answers = 0;
    const auto take_answer = [&](tg_mtproto_tl_reader& at) {
        tg_poll_answer answer;
        const status read = tg_mtproto_tl_read(at, tg_tl_is{tg_id::pollAnswer}, tg_tl_is{tg_id::textWithEntities},
                                               answer.text, tg_tl_skip<tg_api_object>(), answer.option);
        answer.text.replace_if(is_never_in_line, ' ');
        // Answers that the list has no room for are still read, or the reader would not get to
        // what follows them.
        if (read == status::ok && poll.answer_count < poll.answer_list.size())
            poll.answer_list[poll.answer_count++] = answer;
        // The 64th answer passes and the 65th ends the reading as invalid.
        return ++answers > longest_vector ? status::invalid_data : read;
    };
    // Not kept, but they have to be stepped over when their bits are set, as read_results goes on
    // right behind them.
    const tg_tl_skip<std::uint32_t> close_time;
    const status read = tg_mtproto_tl_read(in, tg_tl_is{tg_id::poll}, poll.id, flags, tg_tl_is{tg_id::textWithEntities},
                                           poll.question, tg_tl_skip<tg_api_object>(), tg_tl_each(take_answer),
                                           tg_tl_if(flags, 4, close_time), tg_tl_if(flags, 5, close_time));
    poll.question.replace_if(is_never_in_line, ' ');
    poll.closed = tg_tl_has(flags, 0);
    poll.public_voters = tg_tl_has(flags, 1);
    poll.multiple_choice = tg_tl_has(flags, 2);
    poll.quiz = tg_tl_has(flags, 3);
    return read;
}

// Needs the answers in place, because results name them by their option bytes. A result for an
// unknown option is read and ignored.
status read_results(tg_mtproto_tl_reader& in, tg_poll_entry& poll)
{
    std::uint32_t flags = 0;
    std::uint32_t results = 0;
    const auto take_result = [&](tg_mtproto_tl_reader& at) {
        std::uint32_t result_flags = 0;
        tg_bounded_bytes<8> option;
        std::uint32_t voters = 0;
        const status read = tg_mtproto_tl_read(at, tg_tl_is{tg_id::pollAnswerVoters}, result_flags, option, voters);
        if (const std::optional<std::size_t> place = poll.find(option); read == status::ok && place) {
            tg_poll_answer& answer = poll.answer_list[*place];
            answer.voters = voters;
            // Partial results don't say what the user chose or what is right, so their bits must
            // not be taken for a "no".
            if (!poll.results_min) {
                answer.chosen = tg_tl_has(result_flags, 0);
                answer.correct = tg_tl_has(result_flags, 1);
            }
        }
        return ++results > longest_vector ? status::invalid_data : read;
    };
    const status head = tg_mtproto_tl_read(in, tg_tl_is{tg_id::pollResults}, flags);
    if (head != status::ok)
        return head;
    poll.results_min = tg_tl_has(flags, 0);
    poll.has_results = tg_tl_has(flags, 1);
    // An answer that the results don't mention has no votes, so nothing of an earlier reading may
    // remain.
    for (tg_poll_answer& answer : poll.answers()) {
        answer.voters = 0;
        answer.chosen = false;
        answer.correct = false;
    }
    const status counts =
        tg_mtproto_tl_read(in, tg_tl_if(flags, 1, tg_tl_each(take_result)), tg_tl_if(flags, 2, poll.total_voters));
    if (counts != status::ok)
        return counts;
    // A poll without its explanation is one all the same.
    const tg_tl_skip<tg_api_object> recent_voters;
    const tg_tl_skip<tg_api_object> solution_entities;
    (void)tg_mtproto_tl_read(in, tg_tl_if(flags, 3, recent_voters), tg_tl_if(flags, 4, poll.solution),
                             tg_tl_if(flags, 4, solution_entities));
    // Line ends stay here, unlike in the question and the answers.
    poll.solution.replace_if(tg_is_marker, ' ');
    return status::ok;
}

// --- keeping ---

// What an answer that tells only a part has left out, is as it was. One that tells all, and has no results, says that
// the user has no vote.
void keep_what_was_known(tg_poll_entry& poll, const tg_poll_entry& before)
{
    if (poll.solution.empty())
        poll.solution = before.solution;
    if (!poll.results_min)
        return;
    // Answers are paired by their place, not by their option; the smaller count keeps both lists
    // within bounds.
    const std::size_t count = std::min(poll.answer_count, before.answer_count);
    for (std::size_t i = 0; i < count; ++i) {
        tg_poll_answer& answer = poll.answer_list[i];
        const tg_poll_answer& known = before.answer_list[i];
        // Partial results may still bring new counts. Then 5 votes replace the 3 known ones, while
        // the user's choice is taken from before.
        if (!poll.has_results)
            answer.voters = known.voters;
        answer.chosen = known.chosen;
        answer.correct = known.correct;
    }
    // Has to come after the loop, which must still see that the new answer had no results;
    // otherwise the old counts would not be copied.
    if (!poll.has_results) {
        poll.has_results = before.has_results;
        poll.total_voters = before.total_voters;
    }
}

// Merges before it overwrites, as the older record is needed until then. With 100 polls known, a
// new one replaces the front, the one stored longest ago, and takes nothing over from it.
const tg_poll_entry& store(tg_known_polls& known, tg_poll_entry poll)
{
    constexpr std::size_t most = 100;
    auto place = std::ranges::find(known, poll.id, &tg_poll_entry::id);
    if (place != known.end())
        keep_what_was_known(poll, *place);
    else
        place = known.size() < most ? known.emplace(place) : known.begin();
    *place = poll;
    // Only relinks the entry, so `place` stays valid for the return.
    known.splice(known.end(), known, place);
    return *place;
}

}  // namespace

bool tg_poll_entry::has_chosen() const
{
    return std::ranges::any_of(answers(), &tg_poll_answer::chosen);
}

// Gives the place rather than the answer, since callers index the list with it or make a bit of
// it.
std::optional<std::size_t> tg_poll_entry::find(tg_bytes_in option) const
{
    const auto found =
        std::ranges::find_if(answers(), [option](const tg_poll_answer& answer) { return answer.option == option; });
    return found != answers().end() ? std::optional(static_cast<std::size_t>(found - answers().begin())) : std::nullopt;
}

const tg_poll_entry* tg_mtproto_poll_find(const tg_known_polls& known, std::uint64_t id)
{
    return find(known, id);
}

// True only when this call changed something, so a second call for the same poll gives false.
bool tg_mtproto_poll_mark_closed(tg_known_polls& known, std::uint64_t id)
{
    tg_poll_entry* const poll = find(known, id);
    if (poll == nullptr || poll->closed)
        return false;
    poll->closed = true;
    return true;
}

void tg_mtproto_poll_forget_vote(tg_known_polls& known, std::uint64_t id)
{
    tg_poll_entry* const poll = find(known, id);
    if (poll == nullptr || !poll->has_chosen())
        return;
    // The counts stay in the record but are no longer shown: an open poll asks again to vote to
    // see the results.
    poll->has_results = false;
    for (tg_poll_answer& answer : poll->answers())
        answer.chosen = answer.correct = false;
}

bool tg_mtproto_poll_has_names(const tg_poll_entry& poll)
{
    return poll.public_voters && poll.has_results && poll.total_voters != 0;
}

bool tg_read_message_poll(tg_mtproto_tl_reader& in, tg_poll_entry& poll)
{
    // An id of 0 stands for "no poll" elsewhere, so a poll that has it can't be accepted.
    return read_poll(in, poll) == status::ok && read_results(in, poll) == status::ok && poll.id != 0;
}

const tg_poll_entry* tg_mtproto_read_update_message_poll(tg_known_polls& known, tg_mtproto_tl_reader& in)
{
    std::uint32_t flags = 0;
    std::uint64_t id = 0;
    // Only bit 0 is known here. Another one, as in flags of 3, could mean fields that would be
    // misread, so the update is dropped.
    if (tg_mtproto_tl_read(in, flags, id) != status::ok || flags > 1)
        return nullptr;
    const tg_poll_entry* const before = find(known, id);
    if (before == nullptr)
        return nullptr;
    // Working on a copy leaves the known poll as it was when the reading fails halfway.
    tg_poll_entry poll = *before;
    if (tg_tl_has(flags, 0) && (read_poll(in, poll) != status::ok || poll.id != id))
        return nullptr;
    return read_results(in, poll) == status::ok ? &store(known, poll) : nullptr;
}

// The poll is stored in any case; the message's text changes only when the merge told more than
// the message did, such as the user's own vote, and when it begins with the poll exactly as told.
void tg_keep_message_poll(tg_known_polls& known, const tg_poll_entry& told, tg_utf8_text<8192>& text)
{
    if (told.id == 0)
        return;
    const tg_utf8_text<8192> before = tg_mtproto_poll_text(told);
    tg_utf8_text<8192> now = tg_mtproto_poll_text(store(known, told));
    if (now == before || !text.view().starts_with(before))
        return;
    // A bot's buttons may stand below it.
    now.append(text.view().substr(before.size()));
    text = now;
}
