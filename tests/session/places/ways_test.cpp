/*
 * Checks the ways that lead from one chat into another: to a post's comments and back, to the
 * owner of a username, to a message's writer, and from mention to mention. Each test opens Nora's
 * session, goes somewhere, and compares the result with the header, the rows and session->open.
 * Commands to the world act as other people or as Nora on another device, and tick() or a reload
 * lets the session learn of them. Comments are shown in the same open chat as their group, told
 * apart by open.is_thread.
 */
#include "session_fixture.hpp"
#include "tg_chat_leaving.hpp"
#include "tg_chat_list.hpp"
#include "tg_comments.hpp"
#include "tg_found_chat.hpp"
#include "tg_hidden_messages.hpp"
#include "tg_presence.hpp"
#include "tg_send.hpp"

namespace {

class ways : public session_fixture {
protected:
    // The line of history begins with the message's number; stoul reads that and stops at the
    // first character which is no digit.
    std::uint32_t newest_in(const std::string& chat)
    {
        return static_cast<std::uint32_t>(std::stoul(world.command("history nora " + chat + " 1").back()));
    }
};

}  // namespace

TEST_F(ways, lead_to_the_comments_on_a_post_and_back)
{
    open();
    go_to(harbour);
    // Copied before the comments open, because the rows then hold the comments and no longer the
    // post.
    const std::uint32_t post = state->messages.rows().back().id;
    ASSERT_EQ(tg_way_end::opened, tg_gui_session_open_comments(*session, post));
    EXPECT_EQ("Also at night.|", messages());
    EXPECT_EQ("Talk of the harbour", state->header.title.view());
    EXPECT_EQ("Comments on a post", state->header.subtitle.view());
    tg_sent sent;
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_send(*session, "On Sundays, too?", {}, sent));
    // Asks as Jonas, so it proves that the comment reached the group and not merely Nora's window.
    EXPECT_TRUE(world.command("history jonas talk 1").back().ends_with("On Sundays, too?"));

    // Nora isn't in that group, and doesn't get it into her list.
    tg_gui_session_reload_chats(*session);
    EXPECT_EQ(std::string::npos, chats().find("Talk of the harbour"));

    EXPECT_TRUE(tg_gui_session_comments_back(*session));
    EXPECT_EQ("Harbour news", state->header.title.view());
    EXPECT_TRUE(session->is_open_chat(harbour));
    EXPECT_FALSE(session->open.is_thread);
    // There is one step back. Once it is taken, the call returns false and the channel stays.
    EXPECT_FALSE(tg_gui_session_comments_back(*session));
    // Again, now that the group is known.
    EXPECT_EQ(tg_way_end::opened, tg_gui_session_open_comments(*session, post));
    EXPECT_TRUE(messages().ends_with("On Sundays, too?|"));
    // The comments are already open, and post is a number in the channel, not in the group shown
    // now.
    EXPECT_EQ(tg_way_end::failed, tg_gui_session_open_comments(*session, post));

    // Going there doesn't make her a member.
    session->chats.list_again(harbour_talk);
    tg_gui_session_reload_chats(*session);
    EXPECT_EQ(nullptr, row_of(harbour_talk)) << chats();
    // She joins it on her phone. What she takes off her list herself stays off, also when she reads comments there.
    world.command("as nora channels.joinChannel(channel: @talk)");
    // Moves the session's clock on without waiting; the ticks then let it notice that she has
    // joined.
    clock.pass(std::chrono::seconds(10));
    tick(2);
    EXPECT_NE(nullptr, row_of(harbour_talk)) << chats();
    EXPECT_TRUE(tg_gui_session_comments_back(*session));
    EXPECT_TRUE(tg_gui_session_remove_chat(*session, harbour_talk));
    EXPECT_EQ(tg_way_end::opened, tg_gui_session_open_comments(*session, post));
    tg_gui_session_reload_chat_list(*session);
    // Her removal has to outlast both opening the comments again and a reload of the list.
    EXPECT_EQ(nullptr, row_of(harbour_talk)) << chats();
}

TEST_F(ways, lead_to_comments_which_are_not_their_whole_group)
{
    world.command("as nora channels.joinChannel(channel: @talk)");
    open();
    go_to(harbour);
    ASSERT_EQ(tg_way_end::opened, tg_gui_session_open_comments(*session, state->messages.rows().back().id));
    state->touched = true;
    world.command("say otto talk Elsewhere");
    tick(2);
    ASSERT_NE(nullptr, row_of(harbour_talk));
    // The message went to the group but not to this post's comments, so it counts as unread
    // although the same peer is open.
    EXPECT_EQ(1, tg_gui_unread_in(*state, *row_of(harbour_talk)));
    // Visiting the peer that is already open must still change from the comments to the whole
    // group.
    tg_gui_session_visit(*session, harbour_talk);
    EXPECT_FALSE(session->open.is_thread);
    EXPECT_TRUE(messages().ends_with("Elsewhere|"));
}

TEST_F(ways, lead_to_whoever_has_a_name)
{
    open();
    const std::uint32_t message = newest_in("amigaevening");
    // Written with capitals, unlike the name in the world. The message number makes the way end at
    // a selected row.
    EXPECT_EQ(tg_way_end::opened, tg_gui_session_open_username(*session, "AmigaEvening", message));
    EXPECT_TRUE(session->is_open_chat(evening));
    EXPECT_EQ("Amiga evening", state->header.title.view());
    EXPECT_NE(tg_gui_none, state->messages.selected);
    EXPECT_EQ(tg_way_end::nobody, tg_gui_session_open_username(*session, "nobodyhere"));
    // Empties the record: the zero below shows that 65 letters and an empty name are turned down
    // without a request.
    world.calls();
    EXPECT_EQ(tg_way_end::failed, tg_gui_session_open_username(*session, std::string(65, 'a')));
    EXPECT_EQ(tg_way_end::failed, tg_gui_session_open_username(*session, ""));
    EXPECT_EQ(0U, world.calls().size());
    EXPECT_TRUE(session->is_open_chat(evening));

    // Jonas has written there, and no chat with Nora.
    ASSERT_TRUE(state->messages.rows().back().sender_peer == jonas);
    EXPECT_EQ(tg_way_end::opened, tg_gui_session_message_sender(*session, state->messages.rows().back().id));
    EXPECT_TRUE(session->is_open_chat(jonas));
    EXPECT_EQ("Jonas", state->header.title.view());
    EXPECT_EQ(tg_way_end::failed, tg_gui_session_message_sender(*session, 1));
}

TEST_F(ways, lead_from_one_mention_to_the_next)
{
    for (int number = 1; number <= 3; ++number)
        world.command("say mira garden @norafalk, call " + std::to_string(number));
    open();
    go_to(garden);
    EXPECT_EQ(3U, state->messages.unread_mentions);
    // end()[-2] is the last row but one, "call 2". Once hidden, it must be passed over, so the
    // jumps go to 1 and then 3.
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_hide(*session, state->messages.rows().end()[-2].id));
    for (const char* const text : {"@norafalk, call 1", "@norafalk, call 3"}) {
        EXPECT_EQ(tg_jump::found, tg_gui_session_next_mention(*session));
        EXPECT_EQ(text, state->messages.rows()[static_cast<std::size_t>(state->messages.selected)].text.view());
    }
    // Two jumps bring the count from 3 to 0, since the hidden mention no longer counts either.
    EXPECT_EQ(0U, state->messages.unread_mentions);
    EXPECT_EQ(tg_jump::not_there, tg_gui_session_next_mention(*session));
}
