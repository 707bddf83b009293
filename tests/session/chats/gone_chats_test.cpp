/*
 * Other participants, or the user on another device, end chats in a scripted Telegram world, and
 * the tests check when the session drops them and when it must keep them. A test opens the
 * session, changes the world with world.command, then lets ticks and the test clock pass until the
 * session has noticed. Rows on the screen are looked up with row_of and saved entries with
 * tg_gui_session_load_known, because a chat can be missing from the one and still be in the other.
 * A chat that ends while it is open keeps its place until the user goes elsewhere or the session
 * closes.
 */
#include <array>
#include <functional>
#include <thread>

#include "session_fixture.hpp"
#include "tg_chat_archive.hpp"
#include "tg_chat_list.hpp"
#include "tg_chat_pages.hpp"
#include "tg_found_chat.hpp"
#include "tg_peer_cache_file.hpp"
#include "tg_send.hpp"
#include "tg_topics.hpp"

namespace {

class gone_chats : public session_fixture {
protected:
    std::size_t reads()
    {
        // world.calls() hands out each call once, so this counts the history readings since the
        // calls were last taken.
        return static_cast<std::size_t>(std::ranges::count_if(
            world.calls(), [](const std::string& call) { return call.starts_with("messages.getHistory"); }));
    }
    // What others do takes a moment to arrive.
    void tick_until(const std::function<bool()>& holds)
    {
        // The check comes before the sleep, so what already holds costs no time. After 300 rounds
        // of 10 ms, about three real seconds besides the ticks, it gives up.
        for (int tries = 0; tries < 300 && !holds(); ++tries) {
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
            tick();
        }
        EXPECT_TRUE(holds()) << chats();
    }
    // After the start that takes a while.
    void look_around()
    {
        // Nine steps of two seconds make 18 seconds on the test clock. The tick after each lets
        // work that depends on an earlier step go on in the next.
        for (int i = 0; i < 9; ++i) {
            clock.pass(std::chrono::seconds(2));
            tick();
        }
    }
};

const std::string remove_nora =
    "as mira channels.editBanned(channel: @amigaevening, participant: @nora, banned_rights: "
    "chatBannedRights(view_messages: true, until_date: 0))";

}  // namespace

TEST_F(gone_chats, leave_the_list_with_their_badges)
{
    open();
    ASSERT_NE(nullptr, row_of(evening));
    // She leaves it on another device.
    world.command("as nora channels.leaveChannel(channel: @amigaevening)");
    tick_until([this] { return row_of(evening) == nullptr; });

    // Nobody says a word of it when a private chat is deleted.
    start();
    // This happens before the session opens. The row is still there afterwards, and only the look
    // around takes it away.
    world.command("as nora messages.deleteHistory(peer: @otto, max_id: 0)");
    open();
    ASSERT_NE(nullptr, row_of(otto));
    look_around();
    EXPECT_EQ(nullptr, row_of(otto)) << chats();
    EXPECT_NE(nullptr, row_of(mira)) << chats();
    // Nor is there anything of them on the disk.
    tg_gui_session_close(*session);
    // The number of a chat stands there as two halves in hexadecimal: 000003ea is 1002.
    EXPECT_EQ(std::string::npos, read_file("data/telegram-last.txt").find("0 00000000 000003ea "));
    open();
    // Archived ones are in the other list.
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_set_archived(*session, mira, true));
    start();
    open();
    look_around();
    // Mira is missing from the main list now, just as a deleted chat would be, and must be kept
    // because the archive has it.
    EXPECT_NE(nullptr, tg_gui_session_load_known(*session).find(mira));
}

TEST_F(gone_chats, stay_in_the_list_only_as_long_as_they_are_open)
{
    open();
    look_around();
    for (const auto& [chat, end] : {std::pair{harbour, "as nora channels.leaveChannel(channel: @harbournews)"},
                                    {otto, "as nora messages.deleteHistory(peer: @otto, max_id: 0)"}}) {
        // The chat is open when it ends, so the first look around must leave its row alone. Only
        // after the user has gone to mira may the second one remove it.
        go_to(chat);
        world.command(end);
        look_around();
        EXPECT_NE(nullptr, row_of(chat)) << end;
        go_to(mira);
        look_around();
        EXPECT_EQ(nullptr, row_of(chat)) << end;
    }
    // Or may be picked among found ones.
    tg_gui_session_show_filterable_chats(*session, tg_gui_list::filter);
    world.command("as nora channels.leaveChannel(channel: @amigaevening)");
    // The test itself asks for a new reading of the chats, which evening must outlast while there
    // are chats to pick from.
    session->chat_walk.wants_all = true;
    session->read_again(tg_reading::chats);
    look_around();
    EXPECT_NE(nullptr, tg_gui_session_load_known(*session).find(evening));
    tg_gui_session_reload_chats(*session);
    look_around();
    EXPECT_EQ(nullptr, row_of(evening));
    // Who ends the program leaves it, too.
    world.command("as nora messages.deleteHistory(peer: @mira, max_id: 0)");
    // Mira has been the open chat since the loop ended, so this row stays until the session
    // closes.
    look_around();
    EXPECT_NE(nullptr, row_of(mira));
    tg_gui_session_close(*session);
    EXPECT_EQ(nullptr, tg_gui_session_load_known(*session).find(mira));
}

TEST_F(gone_chats, leave_a_list_of_several_pages)
{
    world.command("crowd nora 60");
    open();
    look_around();
    ASSERT_NE(nullptr, row_of(otto));
    ASSERT_NE(nullptr, row_of(garden));
    // Of such a group Telegram doesn't speak any more.
    world.command("as nora messages.deleteHistory(peer: @otto, max_id: 0)");
    // Leaving a basic group keeps its dialog, so the history has to be deleted as well before
    // Telegram's list is without it.
    world.command("as nora messages.deleteChatUser(chat_id: 2001, user_id: @nora)");
    world.command("as nora messages.deleteHistory(peer: @garden, max_id: 0)");
    // Each check moves the clock on by a second, so about five minutes can pass for the session in
    // some three real seconds.
    tick_until([this] {
        clock.pass(std::chrono::seconds(1));
        return row_of(otto) == nullptr && row_of(garden) == nullptr;
    });
    EXPECT_NE(nullptr, row_of(mira)) << chats();
}

// There a chat is typed by its number, or opened by a function key.
TEST_F(gone_chats, stay_where_they_are_as_long_as_a_console_is_open)
{
    world.command("crowd nora 200");
    const tg_session_files files = session->files;
    session = std::make_unique<tg_session>(*driver, nullptr);
    session->files = files;
    open();
    look_around();
    ASSERT_NE(nullptr, tg_gui_session_load_known(*session).find(otto));
    world.command("as nora messages.deleteHistory(peer: @otto, max_id: 0)");
    // The chat must first be noted as gone, or its staying would prove nothing. Dropping it is a
    // separate step that waits for the close.
    tick_until([this] {
        clock.pass(std::chrono::seconds(2));
        return session->schedule.gone.find(otto) != nullptr;
    });
    look_around();
    EXPECT_NE(nullptr, tg_gui_session_load_known(*session).find(otto));
    tg_gui_session_close(*session);
    EXPECT_EQ(nullptr, tg_gui_session_load_known(*session).find(otto));
}

// Then the archive isn't read to its end.
TEST_F(gone_chats, leave_the_list_of_somebody_who_has_archived_many)
{
    // The access hash of a person is the id times this factor. The unsigned product wraps at 64
    // bits and is then written as a signed number.
    constexpr std::uint64_t hash_factor = 0x9E3779B97F4A7C15;
    constexpr std::uint64_t first_id = 1006;
    constexpr int people = 40;
    world.command("crowd nora " + std::to_string(4 * people));
    std::string moves;
    // Each number from 1006 to 1045 moves one group and one person, so 80 of the 160 chats go to
    // the archive.
    for (std::uint64_t id = first_id; id < first_id + people; ++id) {
        const std::string hash = std::to_string(static_cast<std::int64_t>(id * hash_factor));
        moves += std::string(moves.empty() ? "" : ", ") +
                 "inputFolderPeer(peer: inputPeerChat(chat_id: " + std::to_string(id) +
                 "), folder_id: 1), inputFolderPeer(peer: inputPeerUser(user_id: " + std::to_string(id) +
                 ", access_hash: " + hash + "), folder_id: 1)";
    }
    ASSERT_TRUE(
        world.command("as nora folders.editPeerFolders(folder_peers: [" + moves + "])").front().starts_with("updates"));
    open();
    ASSERT_NE(nullptr, row_of(otto));
    start();
    world.command("as nora messages.deleteHistory(peer: @otto, max_id: 0)");
    // This one is only in the other list now.
    world.command("as nora folders.editPeerFolders(folder_peers: [inputFolderPeer(peer: @workshop, folder_id: 1)])");
    open();
    look_around();
    EXPECT_EQ(nullptr, row_of(otto)) << chats();
    EXPECT_NE(nullptr, row_of(mira)) << chats();
    // Workshop is missing from the main list like otto, but it was only moved: it loses its row
    // and keeps its saved entry.
    EXPECT_EQ(nullptr, row_of(workshop)) << chats();
    EXPECT_NE(nullptr, tg_gui_session_load_known(*session).find(workshop));
}

// It was removed there, or had to make room in the file.
TEST_F(gone_chats, stay_open_when_another_program_takes_them_off_the_list)
{
    // Changes the peer cache file as another program would. The session isn't told, and loses the
    // row at its next reload.
    const auto take_off = [this](const tg_peer& chat) {
        tg_peer_cache_change change(session->files.peer_cache, {nullptr, ""});
        tg_leave_out(change.cache, [&chat](const tg_peer_cache_entry& each) { return each.peer == chat; });
        change.cache.recount();
        ASSERT_TRUE(change.save());
    };
    open();
    for (const tg_peer& chat : {mira, evening}) {
        go_to(chat);
        const std::string title(state->header.title.view());
        state->composer.text = "half a";
        take_off(chat);
        tg_gui_session_reload_chats(*session);
        EXPECT_EQ(nullptr, row_of(chat));
        // The text grows after the row is gone, so opening the chat again must not bring back the
        // older half.
        state->composer.text = "half a word";
        tick(2);
        tg_gui_session_open_chat(*session, chat);
        EXPECT_EQ("half a word", state->composer.text.view());
        EXPECT_EQ(title, state->header.title.view());
        tg_sent sent;
        EXPECT_EQ(tg_outcome::answered, tg_gui_session_send(*session, "half a word", {.is_typed = true}, sent));
        EXPECT_TRUE(messages().ends_with("|half a word|")) << messages();
    }
    // What he leaves there comes back with the chat, which Telegram's list still has.
    state->composer.text = "the other half";
    // Evening was the last chat of the loop and is still open, so this text is its own and must
    // not follow the user to otto.
    go_to(otto);
    EXPECT_EQ("", state->composer.text.view());
    tg_gui_session_reload_chat_list(*session);
    tg_gui_session_visit(*session, evening);
    EXPECT_EQ("the other half", state->composer.text.view());
}

TEST_F(gone_chats, say_so_when_they_are_open)
{
    open();
    tg_gui_session_visit(*session, evening);
    const std::string before = messages();
    world.command(remove_nora);
    tick(2);
    EXPECT_EQ("You are not in this chat any more", state->header.subtitle.view());
    EXPECT_EQ(before, messages());
    // Called only to drop the readings up to now, so that the next count covers just the five
    // ticks.
    reads();
    tick(5);
    EXPECT_EQ(0U, reads());
    EXPECT_NE(nullptr, row_of(evening));
    // The others go on.
    world.command("say otto nora Are you there?");
    tick_until([this] { return row_of(otto)->unread == 1; });
}

TEST_F(gone_chats, give_their_place_to_the_supergroup_that_they_became)
{
    constexpr tg_peer new_garden{tg_peer_kind::channel, 9001};
    open();
    world.command("say otto garden Anybody there?");
    tick_until([this] { return row_of(garden)->unread == 1; });
    // 7d1 is 2001, the old group. After the move the same sound must stand under 2329, which is
    // 9001.
    write_file("data/telegram-chat-notify.txt", "00000000 000007d1 ring bell.wav\n");
    world.command("as otto messages.migrateChat(chat_id: 2001)");
    clock.pass(std::chrono::seconds(8));
    tick_until([&] { return row_of(new_garden) != nullptr; });
    // Saved Messages are below all others.
    const std::span rows = state->chats.rows();
    EXPECT_EQ(new_garden, rows.front().peer) << chats();
    EXPECT_EQ(garden, rows[rows.size() - 2].peer) << chats();
    EXPECT_EQ(0, row_of(garden)->unread);
    EXPECT_EQ("00000000 00002329 ring bell.wav\n", read_file("data/telegram-chat-notify.txt"));

    // A name that only those two have is still the name of one chat.
    const std::span all = tg_gui_session_all_chats(*session);
    EXPECT_EQ(0, std::ranges::count(all, garden, &tg_session_chat_row::peer));
    EXPECT_EQ(1, std::ranges::count(all, new_garden, &tg_session_chat_row::peer));
    // After a new start, the list's first pages may not tell of the old one.
    session->chats.outlived.clear();
    // The new group and otto alone give no hint of a move. Only a list that holds both the old and
    // the new group lets them be matched, and then the old one is left out of all chats again.
    EXPECT_FALSE(tg_gui_session_find_moved(*session, std::array{new_garden, otto}));
    EXPECT_TRUE(tg_gui_session_find_moved(*session, std::array{new_garden, garden}));
    EXPECT_EQ(0, std::ranges::count(tg_gui_session_all_chats(*session), garden, &tg_session_chat_row::peer));

    tg_gui_session_visit(*session, garden);
    EXPECT_EQ("It became a supergroup: people write there now", state->header.subtitle.view());
    tg_gui_session_visit(*session, new_garden);
    EXPECT_EQ("", state->header.subtitle.view());
}

TEST_F(gone_chats, say_where_people_would_write_why_nobody_does)
{
    open();
    const struct {
        tg_peer chat;
        std::string end;
        std::string_view why;
    } cases[] = {
        {evening, remove_nora, "You are not in this chat any more"},
        {garden, "as otto messages.migrateChat(chat_id: 2001)", "It became a supergroup: people write there now"},
        {otto, "as otto account.deleteAccount(reason: \"\")", "This account was deleted: nobody reads here"},
    };
    for (const auto& [chat, end, why] : cases) {
        tg_gui_session_visit(*session, chat);
        EXPECT_EQ("", state->composer.closed.view());
        world.command(end);
        // The stop at mira shows that the reason doesn't stick to the next chat, and makes the
        // visit after it a new opening.
        tg_gui_session_visit(*session, mira);
        EXPECT_EQ("", state->composer.closed.view());
        tg_gui_session_visit(*session, chat);
        EXPECT_EQ(why, state->composer.closed.view());
    }
}

TEST_F(gone_chats, and_closed_topics_can_be_written_to_when_they_are_back)
{
    open();
    const struct {
        tg_peer chat;
        std::string end;
        std::string comeback;
    } cases[] = {
        {garden, "as otto messages.deleteChatUser(chat_id: 2001, user_id: @nora)",
         "as mira messages.addChatUser(chat_id: 2001, user_id: @nora, fwd_limit: 10)"},
        {workshop, "as mira channels.editForumTopic(channel: @workshop, topic_id: 3, closed: true)",
         "as mira channels.editForumTopic(channel: @workshop, topic_id: 3, closed: false)"},
    };
    for (const auto& [chat, end, comeback] : cases) {
        // Garden has no topics, so the result of opening one is ignored. In workshop this opens
        // the topic that is then closed.
        tg_gui_session_visit(*session, chat);
        (void)tg_gui_session_topic_open(*session, 3);
        world.command(end);
        clock.pass(std::chrono::seconds(31));
        tick_until([this] { return state->composer.is_closed(); });
        // The chat itself stays open, so the composer must open again through ticks alone, without
        // the user going away and back.
        tg_gui_session_topics_leave(*session);
        world.command(comeback);
        clock.pass(std::chrono::seconds(31));
        tick_until([this] { return !state->composer.is_closed(); });
    }
}
