/*
 * Turns polls into text: one function writes a poll's question, answers and state from its record
 * alone, the other reads an answer full of votes and lists below each poll answer who chose it.
 * Votes name their answers by option bytes, which become bits by place in the poll's list, so the
 * poll's answers must be there before the votes are read. When the votes can't be read, there is
 * no voters' text at all rather than half of one.
 */
#include <algorithm>

#include "tg_locale.hpp"
#include "tg_markers.hpp"
#include "tg_polls.hpp"
#include "tg_user.hpp"

namespace {

template <class text, class... values>
void add(text& out, std::string_view format, const values&... arguments)
{
    tg_utf8_text<1280> piece;
    tg_format(piece, format, arguments...);
    out.append(piece);
}

const char* word(std::uint32_t id, const char* english)
{
    return tg_locale_utf8(tg_str(id, english));
}

// To the nearest whole one; the service's numbers may not fit together.
std::uint64_t percent(std::uint64_t voters, std::uint64_t total)
{
    // Half the total is added before dividing: 2 of 3 gives (200 + 1) / 3 = 67, and 1 of 3 gives
    // 33. Each answer is rounded on its own, so three equal ones add up to 99.
    return total == 0 ? 0 : std::min<std::uint64_t>(100, (voters * 100 + total / 2) / total);
}

const char* mark(const tg_poll_entry& poll, const tg_poll_answer& answer)
{
    if (answer.chosen && answer.correct)
        return word(1614, " (your answer, right)");
    if (answer.chosen)
        return poll.quiz ? word(1615, " (your answer)") : word(1616, " (your vote)");
    return answer.correct ? word(1617, " (right)") : "";
}

// --- who has voted ---

struct voter {
    tg_peer peer;
    std::uint32_t answers = 0;  // a bit for each
};

// Votes for answers that aren't shown count for none.
struct vote_list {
    const tg_poll_entry& poll;
    std::array<voter, 50> voters{};
    std::uint32_t count = 0;
    std::uint32_t total = 0;

    // The third answer is at place 2 and gives 1U << 2 = 4. An option that the poll doesn't have
    // gives 0, which changes nothing in a voter's bits. Places must stay below 32 for the shift.
    std::uint32_t bit_of(tg_bytes_in option) const
    {
        const std::optional<std::size_t> place = poll.find(option);
        return place ? 1U << *place : 0;
    }

    // Reads one vote to its end even when it isn't kept, since the next one starts right there.
    // Several options add up in one mask: the first and the third answer give 1 | 4 = 5.
    tg_mtproto_tl_status take_vote(tg_mtproto_tl_reader& in)
    {
        std::uint32_t constructor = 0;
        voter one;
        tg_mtproto_tl_status status = tg_mtproto_tl_read(in, constructor, one.peer);
        const auto take_option = [&](tg_mtproto_tl_reader& at) {
            tg_bytes_in option;
            const tg_mtproto_tl_status read = tg_mtproto_tl_read(at, option);
            one.answers |= bit_of(option);
            return read;
        };
        if (status != tg_mtproto_tl_status::ok)
            return status;
        // The third kind carries no option, so its mask stays 0 and it isn't listed.
        if (constructor == tg_id::messagePeerVote)
            status = take_option(in);
        else if (constructor == tg_id::messagePeerVoteMultiple)
            status = tg_mtproto_tl_read(in, tg_tl_each(take_option));
        else if (constructor != tg_id::messagePeerVoteInputOption)
            status = tg_mtproto_tl_status::invalid_data;
        // Votes past the fiftieth are read but dropped; `total` still tells of them.
        if (status == tg_mtproto_tl_status::ok && one.answers != 0 && count < voters.size())
            voters[count++] = one;
        return status == tg_mtproto_tl_status::ok ? tg_mtproto_tl_read(in, tg_tl_skip<std::uint32_t>()) : status;
    }
};

// Needs the answer that the votes came in, as the users are looked up there. A user who isn't in
// it, or has no name, becomes "someone". Markers are blanked because the name goes into text where
// they have a meaning.
tg_utf8_text<192> name_of(const tg_peer& peer, const tg_mtproto_rpc_result& votes)
{
    tg_user_record user;
    tg_utf8_text<192> name;
    if (peer.kind != tg_peer_kind::user)
        name = word(1627, "a channel");
    else if (tg_mtproto_find_user(votes, peer.id, user))
        name = tg_user_name(user);
    name.replace_if(tg_is_marker, ' ');
    return name.empty() ? tg_utf8_text<192>(word(1626, "someone")) : name;
}

// Counts every byte but the continuation bytes of UTF-8 (10xxxxxx), so "é", two bytes long, is
// one.
std::size_t characters(std::string_view text)
{
    return static_cast<std::size_t>(std::ranges::count_if(text, [](char byte) { return (byte & 0xC0) != 0x80; }));
}

// Writes names one after the other, and goes on below when a line is full.
struct name_line {
    tg_utf8_text<8192>& text;
    const std::size_t width;  // 0 for lines without end
    std::size_t column;
    bool is_first = true;

    // With a width of 20 and the column at 10, a first name of 9 just fits: 10 + 1 + 9 = 20. "Bob"
    // would then need 20 + 2 + 3 = 25, so it goes below the indent and the column becomes 6. Names
    // are never split, and the comma before a break isn't counted.
    void add(std::string_view name)
    {
        constexpr std::string_view indent = "   ";
        const std::size_t length = characters(name);
        const std::size_t separator = is_first ? 1 : 2;
        const bool is_full = width != 0 && column + separator + length > width;
        text.append(is_first ? "" : ",");
        text.append(is_full ? "\n" : " ");
        text.append(is_full ? indent : "");
        text.append(name);
        column = is_full ? indent.size() + length : column + separator + length;
        is_first = false;
    }
};

}  // namespace

// Must give the same text for the same poll: tg_keep_message_poll writes a poll anew to find it at
// the start of a message.
tg_utf8_text<8192> tg_mtproto_poll_text(const tg_poll_entry& poll)
{
    tg_utf8_text<8192> text;
    add(text, "[%s] %s", poll.quiz ? word(1613, "Quiz") : word(1612, "Poll"), poll.question);
    int number = 0;
    for (const tg_poll_answer& answer : poll.answers()) {
        add(text, "\n%d. ", ++number);
        if (poll.has_results)
            add(text, "%lu%% ", percent(answer.voters, poll.total_voters));
        add(text, "%s%s", answer.text, mark(poll, answer));
    }
    text.append("\n");
    if (poll.has_results)
        add(text, poll.total_voters == 1 ? word(1618, "%lu vote") : word(1619, "%lu votes"), poll.total_voters);
    else
        text.append(poll.closed ? word(1620, "No results") : word(1621, "Vote to see the results"));
    if (poll.closed)
        text.append(word(1622, ", closed"));
    else if (poll.multiple_choice && !poll.has_chosen())
        text.append(word(1623, ", several answers allowed"));
    if (poll.public_voters)
        text.append(word(1624, ", votes are public"));
    if (!poll.solution.empty())
        add(text, "\n%s%s", word(1625, "Why: "), poll.solution);
    return text;
}

std::optional<tg_poll_voters> tg_mtproto_poll_voters_text(const tg_poll_entry& poll, const tg_mtproto_rpc_result& votes,
                                                          std::uint32_t wrap_width)
{
    vote_list list{poll};
    const auto take_vote = [&list](tg_mtproto_tl_reader& in) { return list.take_vote(in); };
    if (tg_read_answer(votes, tg_id::messages_votesList, tg_tl_skip<std::uint32_t>(), list.total,
                       tg_tl_each(take_vote)) != tg_mtproto_tl_status::ok)
        return std::nullopt;

    tg_poll_voters result{list.count, list.total, {}};
    const std::span<const voter> voters = std::span(list.voters).first(list.count);
    for (std::size_t i = 0; i < poll.answer_count; ++i) {
        const tg_poll_answer& answer = poll.answer_list[i];
        tg_plain_text<8> number;
        tg_format(number, "%d. ", static_cast<int>(i + 1));
        add(result.text, "%s%s%s:", i == 0 ? "" : "\n", number, answer.text);
        // The column starts behind the colon: "1. Yes:" is 3 + 3 + 1 = 7. The line break before it
        // doesn't count.
        name_line line{result.text, wrap_width, number.size() + characters(answer.text) + 1};
        for (const voter& each : voters)
            if ((each.answers >> i & 1) != 0)
                line.add(name_of(each.peer, votes));
        // No name was written. While some votes aren't in the list, one of them may be for this
        // answer, hence "so far".
        if (line.is_first)
            result.text.append(list.count < list.total ? word(1628, " nobody so far") : word(1629, " nobody"));
    }
    if (list.total > list.count)
        add(result.text, "\n%s", [&] {
            tg_utf8_text<128> more;
            tg_format(more, word(1630, "The latest %lu of %lu votes."), list.count, list.total);
            return more;
        }());
    return result;
}
