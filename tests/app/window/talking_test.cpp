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
