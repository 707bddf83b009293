// What Nora does in her chats beside writing: she looks for what was said, orders a group by topics and asks the others
// what they think.
#include "live_evening.hpp"

TEST(talking_window, makes_renames_and_closes_topics)
{
    play(R"(
        menu Chats New topic...
        see Open a group with topics first
        click Workshop
        wait 5
        menu Chats New topic...
        key escape
        tell script channels.createForumTopic error 400 CHAT_NOT_MODIFIED
        menu Chats New topic...
        type Glue
        key return
        see Telegram refused: CHAT_NOT_MODIFIED
        menu Chats New topic...
        type Glue
        key return
        see Topic made - ENTER writes in it
        key return
        type It holds everything
        key return
        wait 2
        tell history mira workshop 1
        hear Nora: It holds everything
        key escape

        move 120 100
        right-click 120 100
        click Rename topic...
        type stick
        key return
        see Topic renamed
        see Gluestick

        move 120 100
        right-click 120 100
        click Close topic
        see Topic closed: only admins write in it
        move 120 100
        right-click 120 100
        click Reopen topic
        see Topic open again

        tell script channels.editForumTopic error 400 TOPIC_NOT_MODIFIED
        move 120 100
        right-click 120 100
        click Rename topic...
        key return
        see Topic open again
        close
    )");
}

TEST(talking_window, makes_a_quiz_and_keeps_it_until_it_is_sent)
{
    std::vector<std::string> calls;
    play(R"(
        key f3
        menu Chats Create poll...
        see Polls are for groups and channels
        key f1
        wait 2
        menu Chats Create poll...
        type Nobody sees this
        key escape
        see Poll cancelled

        click 315 518
        click Poll...
        click Create
        see A poll needs a question
        type Which beans?
        key tab
        type Runner beans
        click Create
        see A poll needs two answers
        key tab
        type Broad beans
        click Quiz
        see Type the right answer's number
        type 4
        click Create
        see Pick the quiz's right answer
        type 2
        key tab
        type They stand the cold
        tell script messages.sendMedia error 400 POLL_ANSWERS_INVALID
        key tab
        key return
        see Poll not sent: POLL_ANSWERS_INVALID

        menu Chats Create poll...
        see Right 2  Broad beans
        click Create
        see Poll sent
        wait 30
        see 2. Broad beans
        menu Chats Create poll...
        see Answer 1
        key escape
        close
    )",
         &calls);
    std::erase_if(calls, [](const std::string& call) { return !call.starts_with("messages.sendMedia"); });
    ASSERT_EQ(2U, calls.size());
    for (const char* const part : {"quiz: true", R"(correct_answers: ["1"])", R"(solution: "They stand the cold")"})
        EXPECT_NE(calls[1].npos, calls[1].find(part)) << calls[1];
}
