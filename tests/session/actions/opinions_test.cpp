/*
 * Plays one user's reactions, polls, votes and read receipts against a simulated server and
 * compares the outcome, the status line, the rows and what another account hears. A test opens the
 * session, enters a chat and then acts through the tg_gui_session functions. Answers given to
 * world.script are used up by later calls of the method they name, so they have to be queued
 * before the action; calls beyond them get the server's normal answer. In the same way hear comes
 * before an action and heard_by after it. Polls live in session->polls, and a row points to its
 * poll by extras.poll_id.
 */
#include "acting_fixture.hpp"
#include "tg_message_news.hpp"
#include "tg_reacting.hpp"
#include "tg_voting.hpp"

namespace {

constexpr char32_t heart = U'\u2764';
constexpr char32_t thumb = U'\U0001F44D';

class opinions : public acting {
protected:
    // Gives the reactions of the newest row as text, without saying which emoji they are: a chosen
    // one with count 2 becomes "own 2 ", another's single one "1 ". Each entry ends in a space,
    // and a row without reactions gives an empty string.
    std::string reactions() const
    {
        std::string all;
        for (const tg_reaction_item& each : state->messages.rows().back().reactions.items())
            all += (each.chosen ? "own " : "") + std::to_string(each.count) + ' ';
        return all;
    }
};

}  // namespace

TEST_F(opinions, about_a_message_show_at_once_and_can_be_taken_back)
{
    open();
    go_to(mira);
    const std::uint32_t id = state->messages.rows().back().id;
    hear("mira");
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_react(*session, id, heart));
    EXPECT_EQ("own 1 ", reactions());
    EXPECT_EQ("Reaction sent", state->status.view());
    EXPECT_TRUE(has(heard_by("mira"), "updateMessageReactions"));

    // An answer that says nothing of them.
    world.script("messages.sendReaction", "answer updates(updates: [], users: [], chats: [], date: 5, seq: 0)");
    // The number is cut from the history line as its first four characters, so an id of five
    // digits would come out wrong.
    world.command("as mira messages.sendReaction(peer: @nora, msg_id: " + newest("mira nora").substr(0, 4) +
                  ", reaction: [reactionEmoji(emoticon: \"\u2764\")])");
    // The scripted answer takes the place of the server's work, so the thumb is never stored
    // there. What the row has to show is what the server holds: the hearts of Nora and Mira, hence
    // one entry with "own 2 ".
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_react(*session, id, thumb));
    EXPECT_EQ("own 2 ", reactions());

    // The same emoji a second time takes the reaction back. Mira's heart remains, so the entry
    // stays with count 1 and loses its "own".
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_react(*session, id, heart));
    EXPECT_EQ("1 ", reactions());
    EXPECT_EQ("Reaction removed", state->status.view());

    // The last case has FLOOD in its name but the code 500, and gets the general text: that word
    // alone doesn't make an error a request to wait.
    struct {
        const char* steps;
        const char* text;
    } const failures[] = {
        {"error 400 REACTIONS_TOO_MANY", "This message has too many different reactions."},
        {"error 420 FLOOD_WAIT_17", "Please wait before reacting again."},
        {"error 500 FLOOD", "Could not change the reaction. Please try again."},
    };
    for (const auto& [steps, text] : failures) {
        world.script("messages.sendReaction", steps);
        EXPECT_NE(tg_outcome::answered, tg_gui_session_react(*session, id, heart));
        EXPECT_EQ(text, state->status.view());
    }
    // A lost line makes the call go out a second time by itself, so both tries have to be closed
    // before the outcome is no_answer. The row then keeps its "1 ", because an unconfirmed
    // reaction isn't drawn.
    for (int i = 0; i < 2; ++i)
        world.script("messages.sendReaction", "close");
    EXPECT_EQ(tg_outcome::no_answer, tg_gui_session_react(*session, id, heart));
    EXPECT_EQ("Not confirmed - it will show in a moment", state->status.view());
    EXPECT_EQ("1 ", reactions());
}

TEST_F(opinions, are_only_those_that_a_chat_allows)
{
    open();
    tg_allowed_reactions allowed;
    // Empties the record of calls, so that the check below sees only what was asked from here on.
    // In a chat with one person the answer comes without a request for the full chat.
    world.calls();
    go_to(mira);
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_allowed_reactions(*session, allowed));
    EXPECT_EQ("", calls_of("messages.getFull"));
    go_to(garden);
    // The list names the heart twice, and the count of 1 below asks that a repeated emoji is kept
    // once.
    world.script(
        "messages.getFullChat",
        "answer messages.chatFull(full_chat: chatFull(id: 2001, about: \"\", participants: "
        "chatParticipantsForbidden(chat_id: 2001), notify_settings: peerNotifySettings(), available_reactions: "
        "chatReactionsSome(reactions: [reactionEmoji(emoticon: \"\u2764\"), reactionEmoji(emoticon: "
        "\"\u2764\")])), chats: [], users: [])");
    // Only one answer is scripted for two rounds. The second round has to come from what the
    // session remembered, as the server's normal answer doesn't give a count of 1.
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(tg_outcome::answered, tg_gui_session_allowed_reactions(*session, allowed));
        EXPECT_EQ(tg_allowed_reactions::kind::listed, allowed.mode);
        ASSERT_EQ(1U, allowed.count);
        EXPECT_EQ(heart, allowed.list[0]);
    }
    // An admin may allow others.
    clock.pass(std::chrono::hours(1));
    // After an hour the remembered list is too old and the server is asked again, now without a
    // script.
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_allowed_reactions(*session, allowed));
    EXPECT_NE(1U, allowed.count);
}

// The limits count letters and not bytes. The question has 255 letters, which are 510 bytes in
// UTF-8, and an answer has 1 + 99 = 100 letters in 199 bytes. Measured in bytes they would look
// too long.
TEST_F(opinions, are_asked_for_in_as_many_letters_as_telegram_allows)
{
    open();
    go_to(garden);
    // Repeats a string and not a char, because the same letter is one byte in the session's texts
    // and two in UTF-8.
    const auto letters = [](const std::string& letter, int count) {
        std::string text;
        while (count-- > 0)
            text += letter;
        return text;
    };
    // Builds the poll as its row shows it: the question after its label, then one numbered line
    // for each answer. The leading 7 and 8 keep the two answers different.
    const auto in_utf8 = [&](const std::string& letter) {
        return "[Poll] " + letters(letter, 255) + "\n1. 7" + letters(letter, 99) + "\n2. 8" + letters(letter, 99) +
               '\n';
    };
    const std::string question = letters("\xFC", 255);
    const std::string first = "7" + letters("\xFC", 99);
    const std::string second = "8" + letters("\xFC", 99);
    // These are views, so the strings above have to live until the poll has been sent.
    const std::array<std::string_view, 2> answers{first, second};
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_poll_create(*session, {.question = question, .answers = answers}));
    tick();
    EXPECT_TRUE(messages().find(in_utf8("ü")) != std::string::npos) << messages();
}

TEST_F(opinions, are_asked_for_in_polls)
{
    open();
    go_to(garden);
    const std::array<std::string_view, 3> answers{"Tomatoes", "Beans", "K\xFCrbis"};
    tg_new_poll poll{.question = "What do we plant?", .answers = answers, .several_answers = true};
    poll.public_voters = true;
    hear("mira");
    ASSERT_EQ(tg_outcome::answered, tg_gui_session_poll_create(*session, poll));
    EXPECT_TRUE(has(heard_by("mira"), "K\u00FCrbis"));
    tick();
    const tg_gui_message_row& row = state->messages.rows().back();
    const std::uint32_t id = row.id;
    const std::uint64_t poll_id = row.extras.poll_id;
    // An ASSERT, because the lines below use the found poll without another look at the pointer.
    ASSERT_NE(nullptr, tg_mtproto_poll_find(session->polls, poll_id)) << messages();

    std::array<tg_display_text<56>, 12> lines;
    // Choices are a bit mask in which bit 0 is the first answer: 0b100 ticks only the third line.
    // The result is the number of lines filled, 3 of the 12 there is room for.
    EXPECT_EQ(3U, tg_gui_session_poll_choices(*session, poll_id, 0b100, lines));
    EXPECT_EQ("[ ] Beans", lines[1].view());
    EXPECT_EQ("[x] K\xFCrbis", lines[2].view());

    hear("mira");
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_poll_vote(*session, id, poll_id, 0b101));
    EXPECT_TRUE(tg_mtproto_poll_find(session->polls, poll_id)->has_chosen());
    const std::string voted = messages();
    tg_voters_text voters;
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_poll_voters(*session, id, poll_id, 56, voters));
    EXPECT_TRUE(voters.view().starts_with("What do we plant?\n\n")) << voters.view();
    EXPECT_TRUE(has(voters, "Nora")) << voters.view();
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_poll_vote(*session, id, poll_id, 0));
    EXPECT_FALSE(tg_mtproto_poll_find(session->polls, poll_id)->has_chosen());
    EXPECT_NE(voted, messages());

    world.script("messages.sendVote", "error 400 OPTIONS_TOO_MUCH");
    EXPECT_EQ(tg_outcome::refused, tg_gui_session_poll_vote(*session, id, poll_id, 0b111));
    EXPECT_EQ("OPTIONS_TOO_MUCH", session->refusal());

    hear("mira");
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_poll_stop(*session, id, poll_id));
    EXPECT_TRUE(tg_mtproto_poll_find(session->polls, poll_id)->closed);
    EXPECT_TRUE(has(heard_by("mira"), "closed: true"));

    // What no poll can be isn't even asked.
    world.calls();
    // One answer is too few for a poll. The full list is put back before the next try, so that
    // there only the question of 1100 letters can be the reason for the failure.
    poll.answers = std::span(answers).first(1);
    EXPECT_EQ(tg_outcome::failed, tg_gui_session_poll_create(*session, poll));
    poll.answers = answers;
    const std::string long_question(1100, '?');
    poll.question = long_question;
    EXPECT_EQ(tg_outcome::failed, tg_gui_session_poll_create(*session, poll));
    EXPECT_EQ("", calls_of("messages.sendMedia"));
}

// A quiz takes no second vote, also where nobody has heard that the first one counted.
TEST_F(opinions, count_once_on_a_bad_line)
{
    // A case queues its steps for the tries of one vote; tries beyond them reach the server
    // undisturbed. A "lost" step lets the vote count and then closes the line, while a bare
    // "close" comes before anything is counted.
    struct vote_case {
        std::vector<const char*> steps;
        const char* on_phone;  // the answer that Nora has chosen there meanwhile
        tg_outcome outcome;
        std::string counted;
    };
    constexpr const char* lost = "foreign answer; close";
    open();
    go_to(garden);
    // Grows with each poll, since Telegram takes a repeated random_id for the same message. It
    // also names the case in a failure.
    int random_id = 0;
    for (const auto& [steps, on_phone, outcome, counted] : {
             vote_case{{"close"}, "", tg_outcome::answered, "Peas"},
             vote_case{{lost}, "", tg_outcome::answered, "Peas"},
             vote_case{{lost, lost}, "", tg_outcome::no_answer, "Peas"},
             vote_case{{}, "30", tg_outcome::refused, "Beans"},
         }) {
        world.command(
            "as mira messages.sendMedia(peer: @garden, media: inputMediaPoll(poll: poll(id: 0, quiz: true, question: "
            "textWithEntities(text: \"Which?\"), answers: [pollAnswer(text: textWithEntities(text: \"Beans\"), option: "
            "x\"30\"), pollAnswer(text: textWithEntities(text: \"Peas\"), option: x\"31\")]), correct_answers: "
            "[x\"31\"]), message: \"\", random_id: " +
            std::to_string(++random_id) + ")");
        tick();
        const tg_gui_message_row& row = state->messages.rows().back();
        const std::uint64_t poll_id = row.extras.poll_id;
        SCOPED_TRACE(random_id);
        if (*on_phone != '\0')
            world.command("as nora messages.sendVote(peer: @garden, msg_id: " + std::to_string(row.id) +
                          ", options: [x\"" + on_phone + "\"])");
        for (const char* const each : steps)
            world.script("messages.sendVote", each);
        // The mask 0b10 is Peas. The server refuses a second vote in the second case and in the
        // last one alike. After a lost try that refusal means that the vote has counted, so the
        // outcome is answered; without one, Beans was chosen elsewhere, and it stays a refusal.
        EXPECT_EQ(outcome, tg_gui_session_poll_vote(*session, row.id, poll_id, 0b10));
        EXPECT_EQ(outcome == tg_outcome::refused ? "REVOTE_NOT_ALLOWED" : "", session->refusal());
        // What isn't known yet shows in a moment.
        tick();
        std::string chosen;
        for (const tg_poll_answer& answer : tg_mtproto_poll_find(session->polls, poll_id)->answers())
            chosen += answer.chosen ? answer.text.view() : "";
        EXPECT_EQ(counted, chosen);
        const tg_poll_entry& now = *tg_mtproto_poll_find(session->polls, poll_id);
        // The row is a reference and is read again after the tick, so this compares its redrawn
        // text with the poll as it is now.
        EXPECT_EQ(row.text.view(), tg_mtproto_poll_text(now).view());
    }
}

// Whoever makes a poll chooses the bytes that stand for its answers.
TEST_F(opinions, of_others_are_never_taken_for_an_update)
{
    open();
    go_to(garden);
    // The option bytes of answer A come back within the answer to the vote. They have to be read
    // as plain data there: the vote is answered, and the poll still has its two answers.
    const auto poll = [](const std::string& id, const std::string& option) {
        return "poll(id: " + id +
               ", question: textWithEntities(text: \"Q\"), answers: [pollAnswer(text: "
               "textWithEntities(text: \"A\"), option: x\"" +
               option +
               "\"), pollAnswer(text: textWithEntities(text: "
               "\"B\"), option: x\"01\")])";
    };
    world.command("as mira messages.sendMedia(peer: @garden, media: inputMediaPoll(poll: " + poll("0", "7b65a1ac") +
                  "), message: \"\", random_id: 9)");
    tick();
    const tg_gui_message_row& row = state->messages.rows().back();
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_poll_vote(*session, row.id, row.extras.poll_id, 1));
    EXPECT_EQ(2U, tg_mtproto_poll_find(session->polls, row.extras.poll_id)->answer_count);
}

TEST_F(opinions, follow_whoever_has_read_them)
{
    open();
    go_to(garden);
    const std::string id = world.command("say nora garden Who reads this?").front();
    tg_readers_text readers;
    const auto number = static_cast<std::uint32_t>(std::stoul(id));
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_who_read(*session, number, 50, readers));
    EXPECT_EQ("Nobody has read it yet.", readers.view());
    world.command("read mira garden");
    world.command("read otto garden");
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_who_read(*session, number, 50, readers));
    EXPECT_TRUE(has(readers, "Mira \u00DCnsal  ") && has(readers, "Otto Brandt  ")) << readers.view();

    // Whoever never writes there is named only with the whole group.
    for (const auto& [steps, text] : {std::pair{"answer messages.chatFull(full_chat: chatFull(id: 2001, about: \"\", "
                                                "participants: chatParticipantsForbidden(chat_id: 2001), "
                                                "notify_settings: peerNotifySettings()), chats: [], users: [user(id: "
                                                "9, first_name: \"Ada\")])",
                                                "Ada  "},
                                      {"error 400 CHAT_ID_INVALID", "someone\nand 1 more"}}) {
        // Two entries of a reader whose name the session doesn't know make it read the full chat.
        // If that fails too, the nameless share one line and a count: "someone", then 2 - 1 = 1
        // more.
        world.script("messages.getMessageReadParticipants",
                     "answer [readParticipantDate(user_id: 9, date: 5), readParticipantDate(user_id: 9, date: 5)]");
        world.script("messages.getFullChat", steps);
        EXPECT_EQ(tg_outcome::answered, tg_gui_session_who_read(*session, number, 50, readers));
        EXPECT_TRUE(readers.view().starts_with(text)) << readers.view();
    }
    std::string many = "readParticipantDate(user_id: 1002, date: 5)";
    for (int i = 1; i < 42; ++i)
        many += ", readParticipantDate(user_id: 1002, date: 5)";
    // There are 42 readers. With room for 10 lines, 9 names and the closing line fill it, which
    // leaves 33. With room for 42 the names still stop at 40, which leaves 2.
    for (const auto& [most_lines, end] :
         {std::pair<std::size_t, const char*>{42, "\nand 2 more"}, {10, "\nand 33 more"}}) {
        world.script("messages.getMessageReadParticipants", "answer [" + many + "]");
        EXPECT_EQ(tg_outcome::answered, tg_gui_session_who_read(*session, number, most_lines, readers));
        EXPECT_TRUE(readers.view().ends_with(end)) << readers.view();
    }
}
