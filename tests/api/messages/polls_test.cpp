/*
 * Reads polls out of messages, updates and lists of votes and compares the text that is made of
 * them. read() goes the way of a message: it parses the poll, makes its text, merges both with
 * what is known and returns the kept entry. The known polls are one object shared by the tests,
 * because much of what is checked here is what a later and poorer report may change in an earlier
 * one.
 */
#include "tg_polls.hpp"

#include <gtest/gtest.h>

#include "test_answer.hpp"

namespace {

// The options 30 and 31 are what votes() refers to, so the two must agree. More fields go between
// the id and the question.
std::string poll(int id, const std::string& more = "")
{
    return "poll: poll(id: " + std::to_string(id) + more +
           ", question: textWithEntities(text: \"Lunch?\"), answers: [pollAnswer(text: textWithEntities(text: "
           "\"Soup\"), "
           "option: x\"30\"), pollAnswer(text: textWithEntities(text: \"Salad\"), option: x\"31\")])";
}

// Polls stay known from one read() to the next, also across the tests of one run, until newer ones
// push them out.
tg_known_polls known;

// As it is known then.
const tg_poll_entry* read(const std::string& fields)
{
    const std::string bytes = tl::encode(tl::parse("messageMediaPoll(" + fields + ")"));
    tg_mtproto_tl_reader in{tg_bytes_of(bytes), 4};
    tg_poll_entry told;
    EXPECT_TRUE(tg_read_message_poll(in, told));
    tg_utf8_text<8192> text = tg_mtproto_poll_text(told);
    text.append("\n[Button]");
    // The text was made from what this message alone told. Keeping the poll may add an earlier
    // choice or earlier numbers, so the poll's part of the text is renewed, while the button line
    // behind it has to stay.
    tg_keep_message_poll(known, told, text);
    const tg_poll_entry* const kept = tg_mtproto_poll_find(known, told.id);
    EXPECT_EQ(std::string(tg_mtproto_poll_text(*kept)) + "\n[Button]", text);
    return kept;
}

std::string votes(const std::string& first, const std::string& second, const std::string& more = "")
{
    return "pollResults(results: [pollAnswerVoters(option: x\"30\", " + first +
           "), pollAnswerVoters(option: x\"31\", " + second + ")], total_voters: 3" + more + ")";
}

}  // namespace

TEST(poll, is_text_with_its_results)
{
    const tg_poll_entry* entry = read(poll(1) + ", results: pollResults()");
    ASSERT_NE(nullptr, entry);
    EXPECT_EQ("[Poll] Lunch?\n1. Soup\n2. Salad\nVote to see the results", tg_mtproto_poll_text(*entry));
    // Both texts have a line break in them, which becomes a space; otherwise "1. Tea" would stand
    // on its own line like an answer.
    entry = read(
        "poll: poll(id: 7, question: textWithEntities(text: x\"4c756e63683f0a312e20546561\"), answers: "
        "[pollAnswer(text: "
        "textWithEntities(text: x\"536f75700a322e20546561\"), option: x\"30\")]), results: pollResults()");
    EXPECT_EQ("[Poll] Lunch? 1. Tea\n1. Soup 2. Tea\nVote to see the results", tg_mtproto_poll_text(*entry));
    // 2 of 3 votes are 66.7 percent and are rounded to 67.
    entry = read(poll(1, ", closed: true") + ", results: " + votes("voters: 2", "voters: 1, chosen: true"));
    EXPECT_EQ("[Poll] Lunch?\n1. 67% Soup\n2. 33% Salad (your vote)\n3 votes, closed", tg_mtproto_poll_text(*entry));
    entry = read(
        poll(2, ", quiz: true") + ", results: " +
        votes("voters: 2, correct: true", "voters: 1, chosen: true", ", solution: x\"1c6e6f\", solution_entities: []"));
    EXPECT_EQ("[Quiz] Lunch?\n1. 67% Soup (right)\n2. 33% Salad (your answer)\n3 votes\nWhy:  no",
              tg_mtproto_poll_text(*entry));
}

TEST(poll, keeps_what_the_service_tells_only_once)
{
    read(poll(1) + ", results: " + votes("voters: 2, chosen: true", "voters: 1"));
    // Told to everybody: new numbers, and nobody's choice.
    const tg_poll_entry* entry = read(poll(1) + ", results: " + votes("voters: 5", "voters: 1", ", min: true"));
    EXPECT_TRUE(entry->answers()[0].chosen);
    EXPECT_EQ(5U, entry->answers()[0].voters);
    // With min and no numbers at all, everything known is kept.
    entry = read(poll(1) + ", results: pollResults(min: true)");
    EXPECT_TRUE(entry->answers()[0].chosen);
    EXPECT_EQ(5U, entry->answers()[0].voters);
    EXPECT_TRUE(entry->has_results);
    // Without min the report is complete, so an answer that is not marked as chosen is not chosen
    // any more.
    entry = read(poll(1) + ", results: " + votes("voters: 4", "voters: 1"));
    EXPECT_FALSE(entry->answers()[0].chosen);
    // Told to the user himself: he has taken his vote back elsewhere.
    read(poll(1) + ", results: " + votes("voters: 2, chosen: true", "voters: 1"));
    entry = read(poll(1) + ", results: pollResults()");
    EXPECT_FALSE(entry->answers()[0].chosen);
    EXPECT_EQ(0U, entry->answers()[0].voters);
    EXPECT_FALSE(entry->has_results);

    // A hundred newer polls push out poll 1, while 2, the oldest of them, is still there.
    for (int id = 2; id <= 101; ++id)
        read(poll(id) + ", results: pollResults()");
    EXPECT_EQ(nullptr, tg_mtproto_poll_find(known, 1));
    EXPECT_NE(nullptr, tg_mtproto_poll_find(known, 2));
}

TEST(poll, that_is_known_changes_with_an_update)
{
    const auto update = [](const std::string& fields) {
        const std::string bytes = tl::encode(tl::parse("updateMessagePoll(" + fields + ")"));
        tg_mtproto_tl_reader in{tg_bytes_of(bytes), 4};
        return tg_mtproto_read_update_message_poll(known, in);
    };
    read(poll(1) + ", results: " + votes("voters: 2, chosen: true", "voters: 1"));
    const std::string news = ", results: " + votes("voters: 5", "voters: 1", ", min: true");
    // An update for a poll that is not known changes nothing, and neither does one whose poll has
    // another id than the update itself.
    EXPECT_EQ(nullptr, update("poll_id: 2" + news));
    EXPECT_EQ(nullptr, update("poll_id: 1, " + poll(2) + news));
    // The first round has only the results, so the answers' words must come from the known poll;
    // the second brings the whole poll, now closed. The choice survives both because of min.
    for (const std::string& whole : {std::string(), ", " + poll(1, ", closed: true")}) {
        const tg_poll_entry* const entry = update("poll_id: 1" + whole + news);
        ASSERT_NE(nullptr, entry);
        EXPECT_EQ("Soup", entry->answers()[0].text);
        EXPECT_EQ(5U, entry->answers()[0].voters);
        EXPECT_TRUE(entry->answers()[0].chosen);
        EXPECT_EQ(!whole.empty(), entry->closed);
    }
    EXPECT_FALSE(update("poll_id: 1, results: " + votes("voters: 5", "voters: 1"))->has_chosen());
}

TEST(poll, tells_who_has_voted)
{
    const tg_poll_entry* const entry =
        read(poll(1, ", public_voters: true") + ", results: " + votes("voters: 2", "voters: 1"));
    EXPECT_TRUE(tg_mtproto_poll_has_names(*entry));
    // Only user 7 is described in the answer, so 8 becomes "someone" and the channel "a channel".
    // The line break in the first name turns into a space. Three votes are listed of the four
    // counted, which gives the last line.
    const test_answer answer(
        "messages.votesList(count: 4, votes: [messagePeerVote(peer: peerUser(user_id: 7), option: x\"30\"), "
        "messagePeerVoteMultiple(peer: peerUser(user_id: 8), options: [x\"30\"]), messagePeerVote(peer: "
        "peerChannel(channel_id: 9), option: x\"30\")], users: [user(id: 7, first_name: x\"416e6e0a322e\")])");
    const auto voters = tg_mtproto_poll_voters_text(*entry, answer, 0);
    ASSERT_TRUE(voters);
    EXPECT_EQ("1. Soup: Ann 2., someone, a channel\n2. Salad: nobody so far\nThe latest 3 of 4 votes.", voters->text);
    // With a width of 14 "1. Soup: Ann 2.," is too long, so each name gets a line of its own,
    // indented by three. These lines are 44 letters together.
    EXPECT_EQ("1. Soup:\n   Ann 2.,\n   someone,\n   a channel",
              tg_mtproto_poll_voters_text(*entry, answer, 14)->text.view().substr(0, 44));
    EXPECT_FALSE(tg_mtproto_poll_voters_text(*entry, test_answer("userEmpty()"), 0));
}
