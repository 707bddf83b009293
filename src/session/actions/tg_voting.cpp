/*
 * Handles polls in the open chat, from listing answers to voting, stopping, naming voters and
 * creating one, and tells who has read a message. Votes and stops first ask Telegram, then take
 * the updates from its answer into the session, then correct `session.polls` where needed, and
 * apply the poll updates last. Voters and readers are only asked for and written into the caller's
 * text, which is cleared before the request. A poll is found by its id in `session.polls`; voting
 * on one that isn't there fails without a request.
 */
#include "tg_voting.hpp"

#include <algorithm>

#include "tg_dialog_requests.hpp"
#include "tg_gui_text.hpp"
#include "tg_locale.hpp"
#include "tg_log.hpp"
#include "tg_mentioning.hpp"
#include "tg_message_answers.hpp"
#include "tg_message_news.hpp"
#include "tg_session_updates.hpp"
#include "tg_time.hpp"

namespace {

// What the log is told of an end that isn't a good one.
void log_end(tg_outcome outcome, const char* refused, const char* failed)
{
    if (outcome != tg_outcome::answered)
        tg_gui_log(outcome == tg_outcome::refused ? refused : failed);
}

// --- a new poll ---

// Its texts in UTF-8.
struct poll_texts {
    std::string question;
    std::string solution;
    std::vector<std::string> answers;
    std::vector<std::string_view> answer_list;

    // The views are made only when `answers` has all its strings: a growing vector moves them, and
    // a short string keeps its letters inside itself, so earlier views would dangle. For the same
    // reason a copy of this struct would have views into the original.
    poll_texts(const tg_session& session, const tg_new_poll& poll)
        : question(session.utf8_of_typed(poll.question)), solution(session.utf8_of_typed(poll.solution))
    {
        for (const std::string_view answer : poll.answers)
            answers.push_back(session.utf8_of_typed(answer));
        answer_list.assign(answers.begin(), answers.end());
    }
    // Measured after the conversion, as the limits are in bytes and a letter can take several of
    // them in UTF-8. The limits are those of the session's own poll entries.
    bool are_short_enough() const
    {
        const auto is_long = [](const std::string& answer) {
            return answer.size() > decltype(tg_poll_answer::text)::capacity();
        };
        return question.size() <= decltype(tg_poll_entry::question)::capacity() &&
               solution.size() <= decltype(tg_poll_entry::solution)::capacity() &&
               std::ranges::none_of(answers, is_long);
    }
};

// --- who has read a message ---

tg_plain_text<12> read_time(const tg_session& session, std::uint32_t date)
{
    constexpr std::int64_t day = 86400;
    const std::int64_t read = session.local_time(date);
    const std::int64_t now = session.local_now();
    constexpr std::int64_t rounding = 30;
    tg_plain_text<12> time = tg_later_when_text(read - rounding);
    // Whole local days are compared, not a span of 24 hours: second 86399 is on day 0 and second
    // 86400 on day 1. On the same day, what stands before the first space is cut off. Without a
    // space, `find` gives `npos`, adding 1 makes it 0, and the text stays whole.
    if (read / day == now / day)
        time = time.view().substr(time.view().find(' ') + 1);
    return time;
}

// Those who never write in a basic group are named only with all its members.
void ask_names(tg_session& session, std::span<const tg_read_participant> readers, tg_mtproto_rpc_result& members)
{
    // Looked up again when it is called, so the check below sees names that came with the members.
    // The full chat is asked for only in a basic group and only if a name is still missing then;
    // otherwise `members` stays as it was.
    const auto is_unknown = [&session](const tg_read_participant& reader) {
        return session.name_of({tg_peer_kind::user, reader.user_id}).empty();
    };
    if (!readers.empty() && !session.mentions.are_members_read)
        tg_gui_session_ensure_members(session);
    if (session.open.chat.kind == tg_peer_kind::chat && std::ranges::any_of(readers, is_unknown))
        (void)session.ask(members, "messages.getFullChat (readers)", tg_mtproto_build_get_full_chat, session.open.chat);
}

// Writes a line for each reader, with the name from the session or else from the `members` answer.
// `left_out` comes in with those who weren't handed over and grows by each one who can't be
// written.
void write_readers(const tg_session& session, std::span<const tg_read_participant> readers, std::size_t left_out,
                   const tg_mtproto_rpc_result& members, tg_readers_text& text)
{
    constexpr std::size_t room_for_rest = 32;
    for (const tg_read_participant& reader : readers) {
        const tg_peer who{tg_peer_kind::user, reader.user_id};
        tg_utf8_text<64> name(session.name_of(who));
        if (name.empty())
            name = tg_told_name(members, who);
        tg_utf8_text<96> line;
        tg_format(line, text.empty() ? "%s  %s" : "\n%s  %s", name, read_time(session, reader.date));
        // Room for the closing line is held back here, so that the names can't use it up. A reader
        // without a name, or whose line doesn't fit, is counted instead of dropped.
        if (!name.empty() && text.size() + line.size() + room_for_rest <= tg_readers_text::capacity())
            text.append(line);
        else
            ++left_out;
    }
    if (readers.empty()) {
        text = tg_locale_utf8(tg_str(1826, "Nobody has read it yet."));
    } else if (text.empty()) {
        // Nobody could be named, so one of them becomes "someone" and leaves the count: three
        // nameless readers give "someone" and "and 2 more". The count is at least 1 here, since
        // the loop added each of them.
        text = tg_locale_utf8(tg_str(1626, "someone"));
        --left_out;
    }
    if (left_out > 0) {
        tg_utf8_text<room_for_rest> rest;
        tg_format(rest, tg_locale_utf8(left_out == 1 ? tg_str(1827, "and 1 more") : tg_str(1828, "and %lu more")),
                  left_out);
        text.append("\n");
        text.append(rest);
    }
}

}  // namespace

std::size_t tg_gui_session_poll_choices(const tg_session& session, std::uint64_t poll_id, const tg_poll_choice& chosen,
                                        std::span<tg_display_text<56>> lines)
{
    const tg_poll_entry* const poll = tg_mtproto_poll_find(session.polls, poll_id);
    if (poll == nullptr)
        return 0;
    // The smaller of the two counts, so a caller with fewer lines gets the first answers only.
    const std::size_t count = std::min(poll->answers().size(), lines.size());
    for (std::size_t i = 0; i < count; ++i) {
        tg_display_text<64> answer;
        tg_gui_driver_text_from_utf8(answer, poll->answers()[i].text);
        // Line breaks and other control characters become spaces, as each answer is one line.
        // Without the cast, letters above 127 would be negative where `char` is signed, and would
        // be replaced too.
        answer.replace_if([](char letter) { return static_cast<std::uint8_t>(letter) < ' '; }, ' ');
        if (answer.empty())
            tg_format(answer, "%d", i + 1);
        // Where only one answer can be chosen there is no box, and `chosen` isn't looked at.
        lines[i] = !poll->multiple_choice ? "" : chosen[i] ? "[x] " : "[ ] ";
        lines[i].append(answer);
    }
    return count;
}

tg_outcome tg_gui_session_poll_vote(tg_session& session, std::uint32_t message_id, std::uint64_t poll_id,
                                    const tg_poll_choice& chosen)
{
    const tg_poll_entry* const poll = tg_mtproto_poll_find(session.polls, poll_id);
    if (poll == nullptr)
        return tg_outcome::failed;
    // Telegram knows an answer by its option bytes, not by its place. The list stays empty when
    // nothing is chosen, and that takes the vote back.
    std::vector<tg_bytes_in> options;
    for (std::size_t i = 0; i < poll->answers().size(); ++i)
        if (chosen[i])
            options.push_back(poll->answers()[i].option);
    tg_mtproto_rpc_result answer;
    const tg_outcome outcome = session.set(answer, "messages.sendVote", tg_mtproto_build_messages_send_vote,
                                           session.open.chat, message_id, std::span<const tg_bytes_in>(options));
    log_end(outcome, "poll: Telegram refused the vote", "poll: vote failed");
    if (outcome != tg_outcome::answered)
        return outcome;
    // The first one counted, and only its answer told how the poll stands.
    if (answer.is_error())
        session.read_again(tg_reading::shown);
    tg_session_take_updates(session, answer);
    // After the updates, so that they can't bring the old vote back, and before the poll updates
    // are applied, so that these find it gone.
    if (chosen.none())
        tg_mtproto_poll_forget_vote(session.polls, poll_id);
    tg_gui_log(chosen.any() ? "poll: voted" : "poll: vote taken back");
    tg_gui_session_apply_poll_updates(session);
    return outcome;
}

tg_outcome tg_gui_session_poll_stop(tg_session& session, std::uint32_t message_id, std::uint64_t poll_id)
{
    tg_mtproto_rpc_result answer;
    const tg_outcome outcome =
        session.ask(answer, "messages.editMessage (stop poll)", tg_mtproto_build_messages_edit_message_close_poll,
                    session.open.chat, message_id, poll_id);
    log_end(outcome, "poll: Telegram refused to stop it", "poll: stop failed");
    if (outcome != tg_outcome::answered)
        return outcome;
    // With the message comes the result.
    tg_session_take_updates(session, answer);
    // The poll is closed and noted here as well, so that applying the updates doesn't depend on
    // the answer having mentioned it.
    tg_mtproto_poll_mark_closed(session.polls, poll_id);
    session.news.polls.note(poll_id);
    tg_gui_log("poll: stopped");
    tg_gui_session_apply_poll_updates(session);
    return outcome;
}

tg_outcome tg_gui_session_poll_voters(tg_session& session, std::uint32_t message_id, std::uint64_t poll_id,
                                      std::uint32_t wrap_width, tg_voters_text& text)
{
    constexpr std::uint32_t most_voters = 50;
    text.clear();
    tg_mtproto_rpc_result answer;
    const tg_outcome outcome = session.ask(answer, "messages.getPollVotes", tg_mtproto_build_messages_get_poll_votes,
                                           session.open.chat, message_id, most_voters);
    log_end(outcome, "poll: Telegram did not name the voters", "poll: asking who voted failed");
    if (outcome != tg_outcome::answered)
        return outcome;
    // Looked up only after the request, so no pointer into `session.polls` is held while waiting.
    // A poll that isn't known and an answer that can't be read both end as `no_answer`, with the
    // text still empty.
    const tg_poll_entry* const poll = tg_mtproto_poll_find(session.polls, poll_id);
    const std::optional<tg_poll_voters> voters =
        poll != nullptr ? tg_mtproto_poll_voters_text(*poll, answer, wrap_width) : std::nullopt;
    if (!voters) {
        tg_gui_log("poll: asking who voted failed");
        return tg_outcome::no_answer;
    }
    text = poll->question;
    text.append("\n\n");
    text.append(voters->text);
    tg_gui_log("poll: who voted read");
    return outcome;
}

tg_outcome tg_gui_session_poll_create(tg_session& session, const tg_new_poll& poll)
{
    if (!session.open.is_chosen())
        return tg_outcome::failed;
    // Has to live until the request is over, since the views in `answer_list` point into its
    // strings.
    const poll_texts texts(session, poll);
    if (!texts.are_short_enough())
        return tg_outcome::failed;
    tg_new_poll converted = poll;
    converted.question = texts.question;
    converted.answers = texts.answer_list;
    converted.solution = texts.solution;
    // In a chat with topics, the poll goes to the open one.
    const tg_media_target target{.peer = session.open.chat, .topic = session.open.topic, .random_id = tg_random_id()};
    const tg_outcome outcome =
        session.set("messages.sendMedia(poll)", tg_mtproto_build_messages_send_media_poll, target, converted);
    log_end(outcome, "poll: Telegram refused the new poll", "poll: could not be created");
    if (outcome == tg_outcome::answered)
        tg_gui_log("poll: created");
    return outcome;
}

tg_outcome tg_gui_session_who_read(tg_session& session, std::uint32_t message_id, std::size_t most_lines,
                                   tg_readers_text& text)
{
    std::array<tg_read_participant, 40> room;
    text.clear();
    tg_mtproto_rpc_result answer;
    const tg_outcome outcome =
        session.ask(answer, "messages.getMessageReadParticipants", tg_mtproto_build_messages_get_read_participants,
                    session.open.chat, message_id);
    log_end(outcome, "read: Telegram did not say who read", "read: asking who read failed");
    if (outcome != tg_outcome::answered)
        return outcome;
    const std::optional<std::size_t> count = tg_mtproto_parse_read_participants(answer, room);
    if (!count) {
        tg_gui_log("read: asking who read failed");
        return tg_outcome::no_answer;
    }
    // When not all fit, one line is kept for the number of the rest: 10 readers and 8 lines give 7
    // names and "and 3 more". The array's 40 places are a second limit, and those beyond it are
    // counted in the rest too.
    const std::size_t most_named = *count > most_lines ? most_lines - 1 : *count;
    const std::span readers = std::span(room).first(std::min(most_named, room.size()));
    tg_mtproto_rpc_result members;
    ask_names(session, readers, members);
    write_readers(session, readers, *count - readers.size(), members, text);
    tg_gui_log("read: who read it, read");
    return outcome;
}
