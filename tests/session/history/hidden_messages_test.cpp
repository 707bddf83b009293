/*
 * Hides messages in a session's chats and checks what the rows, the counts and
 * data/telegram-hidden-msgs.txt say afterwards. The first test hides by calls and goes through a
 * restart. The other two write the file before the session opens, so they also fix its line
 * format: the chat's id as two hexadecimal halves, then the message id.
 */
#include "tg_hidden_messages.hpp"

#include "session_fixture.hpp"
#include "tg_presence.hpp"

TEST_F(session_fixture, hides_messages_until_the_user_wants_them_back)
{
    open();
    go_to(garden);
    const std::string all = messages();
    const std::uint32_t last = state->messages.rows().back().id;
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_hide(*session, last));
    // Hiding the same id again is answered like the first time and takes away no second message:
    // two of the three stay.
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_hide(*session, last));
    EXPECT_EQ("Who waters the tomatoes this week?|I do. The key is under the third pot.|", messages());
    // Only here: on her other devices, too, it is there as before.
    EXPECT_EQ(3U, world.command("history nora garden").size());
    EXPECT_EQ(3U, world.command("history mira garden").size());

    go_to(evening);
    const std::string evening_before = messages();
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_hide(*session, state->messages.rows().front().id));
    start();
    open();
    go_to(evening);
    EXPECT_EQ("I have two: one of them even has colours.|", messages());
    EXPECT_EQ(1U, tg_gui_session_hidden_count(*session, evening));
    // The return value is how many came back. The file goes once no chat has a hidden message
    // left, so both chats have to be emptied first.
    EXPECT_EQ(1U, tg_gui_session_show_hidden(*session, evening));
    EXPECT_EQ(1U, tg_gui_session_show_hidden(*session, garden));
    EXPECT_FALSE(std::filesystem::exists("data/telegram-hidden-msgs.txt"));
    go_to(evening);
    EXPECT_EQ(evening_before, messages());

    go_to(mira);
    EXPECT_EQ(tg_outcome::refused, tg_gui_session_hide(*session, state->messages.rows().front().id));
}

TEST_F(session_fixture, hides_no_more_messages_than_the_file_holds)
{
    // With this line the file has 257 entries, but 256 count, and id 0 is not among them. One more
    // hidden message then pushes out the oldest: 1 is shown again, 2 stays hidden.
    std::string file = "00000000 000007d1 0\n";
    for (int id = 1; id <= 256; ++id)
        file += "00000000 000007d1 " + std::to_string(id) + '\n';
    write_file("data/telegram-hidden-msgs.txt", file);
    open();
    go_to(garden);
    EXPECT_EQ(256U, tg_gui_session_hidden_count(*session, garden));
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_hide(*session, state->messages.rows().back().id));
    EXPECT_EQ(256U, tg_gui_session_hidden_count(*session, garden));
    EXPECT_FALSE(session->is_hidden(garden, 1));
    EXPECT_TRUE(session->is_hidden(garden, 2));
}

TEST_F(session_fixture, opens_a_chat_at_the_newest_message_that_is_not_hidden)
{
    for (int number = 1; number <= 70; ++number)
        world.command("say mira garden number " + std::to_string(number));
    std::string file;
    // The newest 65 of the 70 new messages are hidden, which are the numbers 6 to 70. A chat that
    // looked no further than its first page of 60 would come up empty.
    for (const std::string& line : world.command("history nora garden 65"))
        file += "00000000 000007d1 " + line.substr(0, line.find(' ')) + '\n';
    write_file("data/telegram-hidden-msgs.txt", file);
    open();
    go_to(garden);
    ASSERT_NE(0, state->messages.count);
    EXPECT_EQ("number 5", state->messages.rows().back().text.view());
    EXPECT_EQ("", row_of(garden)->preview);
    tg_gui_session_read_step(*session);
    EXPECT_EQ("Garden club", world.command("chats nora").front());
}
