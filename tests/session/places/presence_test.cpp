/*
 * Checks what the session tells Telegram about its user, namely what was read, being online and
 * typing, and how unread numbers get into the chat list and the peer cache file. Messages arrive
 * through world.command, a tick or read_newer brings them into the rows, and only a read step
 * reports them as read. Many tests count requests, and each count also empties the record, so a
 * bare requests() call marks where counting begins.
 */
#include "tg_presence.hpp"

#include "session_fixture.hpp"
#include "tg_chat_list.hpp"
#include "tg_chat_marks.hpp"
#include "tg_found_chat.hpp"
#include "tg_open_chat.hpp"
#include "tg_place_page.hpp"

using namespace std::chrono_literals;

namespace {

class presence : public session_fixture {
protected:
    // How often the data centre was asked since the last look.
    std::size_t requests() { return world.calls().size(); }
};

}  // namespace

TEST_F(presence, tells_once_what_was_read)
{
    open();
    world.command("say mira nora one");
    tg_gui_session_open_chat(*session, mira);
    const auto mira_there = [this] { return world.command("chats nora").front(); };
    // One message was unread from the start. Opening the chat alone reports nothing as read.
    EXPECT_EQ("Mira, 2 unread", mira_there());
    requests();
    tg_gui_session_read_step(*session);
    EXPECT_EQ(1U, requests());
    EXPECT_EQ("Mira", mira_there());
    EXPECT_EQ(0U, session->chats.unread.in(mira));

    tg_gui_session_read_step(*session);
    EXPECT_EQ(0U, requests());
    // Another opening changes nothing about that.
    tg_gui_session_open_chat(*session, mira);
    requests();
    tg_gui_session_read_step(*session);
    EXPECT_EQ(0U, requests());

    world.command("say mira nora two");
    std::uint32_t shown = 0;
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_read_newer(*session, shown));
    world.script("messages.readHistory", "error 420 FLOOD_WAIT_20");
    requests();
    tg_gui_session_read_step(*session);
    tg_gui_session_read_step(*session);
    // The first step is refused with a wait of 20 seconds, and the second must keep still during
    // it. Once 31 seconds have passed, the reading is reported after all.
    EXPECT_EQ(1U, requests());
    EXPECT_EQ("Mira, 1 unread", mira_there());
    clock.pass(31s);
    tg_gui_session_read_step(*session);
    EXPECT_EQ("Mira", mira_there());
}

TEST_F(presence, leaves_to_the_chat_list_what_the_user_did_not_see)
{
    open();
    const auto unread_in_mira = [this] { return row_of(mira)->unread; };
    // The first round is scrolled up by 40 with the user present, the second is at the bottom with
    // the user away. Either is enough to keep new messages unread.
    for (const bool is_away : {false, true}) {
        tg_gui_session_visit(*session, mira);
        tg_gui_session_read_step(*session);
        EXPECT_EQ(0, unread_in_mira());
        // He is elsewhere, or reads further up.
        state->notifications.away = is_away;
        state->messages.scroll_offset = is_away ? 0 : 40;
        world.command("say mira nora one");
        world.command("say mira nora two");
        tick();
        EXPECT_EQ(2, unread_in_mira()) << is_away;
        tg_gui_session_visit(*session, otto);
        tg_gui_session_reload_chats(*session);
        // Neither leaving the chat nor loading the list anew may lose the number.
        EXPECT_EQ(2, unread_in_mira()) << is_away;
        state->notifications.away = false;
    }
    EXPECT_EQ("Mira, 2 unread", world.command("chats nora").front());
}

// On an Amiga's disk each file that is written is a pause.
TEST_F(presence, writes_unread_numbers_now_and_then)
{
    open();
    tg_gui_session_visit(*session, mira);
    tg_gui_session_read_step(*session);
    tick(31);  // The lists are read, and all that is due is written.
    // Lets the pause between two writes run out, so that nothing from the opening is still due
    // when the date is set.
    clock.pass(61s);
    tick(2);
    // Whatever is made or removed in a drawer changes its date.
    const auto long_ago = std::filesystem::last_write_time("data") - 1h;
    std::filesystem::last_write_time("data", long_ago);
    const auto stored = [this] {
        // Reads the file afresh into the shared page, whose former contents are lost with each
        // call. The numbers are copied out before it returns.
        tg_peer_cache& read = tg_chat_cursor::page;
        (void)tg_mtproto_load_peer_cache_file(session->files.peer_cache, read);
        return std::pair(read.find(mira)->unread, read.find(otto)->unread);
    };
    world.command("say mira nora one");
    world.command("say otto nora two");
    tick();
    tg_gui_session_read_step(*session);
    EXPECT_EQ(1, row_of(otto)->unread);
    // The list on the screen already counts otto's message, but an unchanged date shows that no
    // file was made or removed for it yet.
    EXPECT_EQ(long_ago, std::filesystem::last_write_time("data"));
    EXPECT_EQ(std::pair(0U, 0U), stored());
    clock.pass(31s);
    tick();
    // The 31 seconds are enough for the write to be due. Mira's message was read meanwhile, so her
    // number stays 0.
    EXPECT_EQ(std::pair(0U, 1U), stored());

    // Another program does so, too, and may know less.
    {
        // The block ends the change before the list is loaded again.
        tg_known_chats_change change(*session);
        change.cache.find(mira)->unread = 1;
        EXPECT_TRUE(change.save());
    }
    tg_gui_session_reload_chats(*session);
    // The session knows that mira was read, and the 1 in the file must not override that.
    EXPECT_EQ(0, row_of(mira)->unread);

    world.command("say otto nora three");
    tick();
    tg_gui_session_close(*session);
    // Closing writes at once without waiting for the pause. Only otto's number changed since the
    // last write, so the 1 that was stored for mira from outside remains.
    EXPECT_EQ(std::pair(1U, 2U), stored());
}

TEST_F(presence, takes_the_unread_mark_away_with_the_reading)
{
    open();
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_mark_unread(*session, otto, true));
    tg_gui_session_visit(*session, otto);
    tg_gui_session_read_step(*session);
    EXPECT_FALSE(row_of(otto)->marked_unread);
    // The mark has to be gone at the data centre too, not just in the row.
    for (const std::string& chat : world.command("chats nora"))
        EXPECT_EQ(chat.npos, chat.find("marked")) << chat;
}

TEST_F(presence, reads_the_mentions_that_come_while_the_user_looks)
{
    open();
    tg_gui_session_open_chat(*session, garden);
    world.command("say mira garden @norafalk, are you there?");
    std::uint32_t shown = 0;
    ASSERT_EQ(tg_outcome::answered, tg_gui_session_read_newer(*session, shown));
    ASSERT_TRUE(state->messages.rows().back().unread_mention);
    // Taking the changes also clears them, so what is taken below comes from the fetch alone.
    tg_gui_session_take_changes(*session);
    tg_gui_session_fetch_read_marks(*session);
    EXPECT_TRUE(tg_gui_session_take_changes(*session).all);
    EXPECT_EQ(1U, state->messages.unread_mentions);
    tg_gui_session_read_step(*session);
    EXPECT_TRUE(tg_gui_session_take_changes(*session).all);
    EXPECT_EQ(0U, state->messages.unread_mentions);
    EXPECT_FALSE(state->messages.rows().back().unread_mention);
    tg_gui_session_fetch_read_marks(*session);
    // The step already brought the count to 0, so the same answer from Telegram is no change and
    // causes no redrawing.
    EXPECT_FALSE(tg_gui_session_take_changes(*session).all);
}

TEST_F(presence, tells_that_the_user_is_there_and_typing)
{
    open();
    tg_gui_session_open_chat(*session, mira);
    requests();
    tg_gui_session_presence(*session, false);
    // Going offline is not told while the user was never reported online.
    EXPECT_EQ(0U, requests());
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_presence(*session, true));
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_presence(*session, true));
    // The second call finds the state already told and sends nothing.
    EXPECT_EQ(1U, requests());
    EXPECT_TRUE(tg_gui_session_presence_online(*session));
    clock.pass(180s);
    tg_gui_session_presence(*session, true);
    tg_gui_session_presence(*session, false);
    // After 180 seconds being online is told anew, and going offline is the second request.
    EXPECT_EQ(2U, requests());

    EXPECT_FALSE(tg_gui_session_typing_step(*session));
    state->composer.text = "Hello";
    EXPECT_TRUE(tg_gui_session_typing_step(*session));
    state->composer.text = "Hello Mira";
    // More typing within the same few seconds is not reported. Five seconds later it is, which
    // makes two requests for three texts looked at.
    EXPECT_FALSE(tg_gui_session_typing_step(*session));
    clock.pass(5s);
    EXPECT_TRUE(tg_gui_session_typing_step(*session));
    EXPECT_EQ(2U, requests());
}
