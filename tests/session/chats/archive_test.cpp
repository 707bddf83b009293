// Chats that were put away, of which there may be many more than the program knows.
#include "session_fixture.hpp"
#include "tg_chat_archive.hpp"
#include "tg_chat_leaving.hpp"
#include "tg_chat_list.hpp"
#include "tg_chat_mutes.hpp"
#include "tg_chat_room.hpp"

namespace {

// Guests are put into the archive as if from another device of Nora's: the helpers turn listed
// rows into Telegram's input peers, move them with a request of hers, and wait until the session
// under test has heard of it. The tests then compare three numbers: how many chats are archived,
// how many of them have a place in the program's own list, and how many come only page by page.
class archive : public session_fixture {
protected:
    // Those that are listed, but for those of the world's story.
    std::vector<std::string> listed_guests()
    {
        std::vector<std::string> guests;
        for (const tg_gui_chat_row& row : state->chats.rows())
            if (row.title.view().starts_with("Guest") || row.title.view().starts_with("Table"))
                guests.push_back(input_of(row.peer));
        return guests;
    }
    // On her phone.
    void move(const std::vector<std::string>& chats, const std::string& folder)
    {
        // One request carries all the moves. Folder 1 is Telegram's archive and folder 0 the main
        // list, so the same helper puts chats away and takes them out.
        std::string moves;
        for (const std::string& chat : chats)
            moves += (moves.empty() ? "" : ", ") + ("inputFolderPeer(peer: " + chat + ", folder_id: " + folder + ")");
        world.command("as nora folders.editPeerFolders(folder_peers: [" + moves + "])");
    }
    // All that are listed. Telegram tells of it.
    void put_away_listed()
    {
        // The rows have to be read before the move, since the loop below makes them vanish. It
        // waits in real time, 500 times 10 ms or about five seconds at most, and ends early once
        // only the seven chats of the story are left.
        move(listed_guests(), "1");
        constexpr timespec moment{0, 10'000'000};
        for (int tries = 0; tries < 500 && state->chats.count > 7; ++tries) {
            tg_gui_session_receive_pending(*session);
            nanosleep(&moment, nullptr);
        }
        EXPECT_EQ("Garden club|Mira Ünsal|Otto Brandt|Amiga evening|Harbour news|Workshop|Saved Messages|", chats());
    }

private:
    std::string input_of(const tg_peer& chat)
    {
        const tg_input_peer peer = tg_gui_session_peer(*session, chat);
        const std::string id = std::to_string(peer.id);
        // Basic groups are addressed by their number alone, while users and channels also need the
        // access hash. Telegram's scheme has that as a signed 64-bit number, hence the cast.
        if (peer.kind == tg_peer_kind::chat)
            return "inputPeerChat(chat_id: " + id + ")";
        const std::string hash = std::to_string(static_cast<std::int64_t>(*peer.access_hash));
        return peer.kind == tg_peer_kind::user ? "inputPeerUser(user_id: " + id + ", access_hash: " + hash + ")"
                                               : "inputPeerChannel(channel_id: " + id + ", access_hash: " + hash + ")";
    }
};

}  // namespace

TEST_F(archive, leaves_room_for_other_chats_and_shows_all_that_is_in_it)
{
    world.command("crowd nora 150");
    open();
    put_away_listed();
    // The others get places although the archive has nearly all of them.
    tg_gui_session_reload_chat_list(*session);
    // 29 are what remains of 150 guests once the first round has put away 121, which together with
    // the seven others make 128 rows. Only a second round gets the rest into the archive.
    EXPECT_EQ(7 + 29, state->chats.count);
    put_away_listed();
    EXPECT_TRUE(state->sidebar.archive_available);

    EXPECT_EQ(tg_outcome::answered, tg_gui_session_archive_refresh(*session));
    tg_gui_session_set_archive_view(*session, true);
    EXPECT_TRUE(chats().starts_with("Table 150|Guest 149|")) << chats();
    EXPECT_TRUE(chats().ends_with("|More archived chats...|")) << chats();

    // The two pages have 120 and 30 chats, together the 150 that were put away. The row that leads
    // to more ends the first page and is missing from the second, and asking past the end gives 0
    // and no error.
    EXPECT_EQ(120U, tg_gui_session_archive_more(*session, tg_archive_from::beginning));
    EXPECT_TRUE(chats().starts_with("Table 150|Guest 149|")) << chats();
    EXPECT_TRUE(chats().ends_with("|Table 31|More archived chats...|")) << chats();
    EXPECT_EQ(30U, tg_gui_session_archive_more(*session, tg_archive_from::last_page));
    EXPECT_TRUE(chats().starts_with("Table 30|Guest 29|")) << chats();
    EXPECT_TRUE(chats().ends_with("|Table 3|")) << chats();
    EXPECT_EQ(0U, tg_gui_session_archive_more(*session, tg_archive_from::last_page));

    // One of them can be opened, whether it had a place or not.
    const tg_peer_cache_entry found = session->chats.found.back();
    EXPECT_TRUE(tg_gui_search_cache_entry(*session, found));
    EXPECT_TRUE(tg_gui_session_peer(*session, found.peer).is_reachable());
}

TEST_F(archive, leads_to_those_that_found_no_place)
{
    world.command("crowd nora 40");
    open();
    move(listed_guests(), "1");
    // Without this file the next start knows no chats, so that the archived ones have to compete
    // for places afresh.
    std::filesystem::remove_all("data/telegram-peers.txt");
    start();
    open();
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_archive_refresh(*session));
    EXPECT_FALSE(session->chats.archive_is_partial);
    tg_gui_session_set_archive_view(*session, true);
    // 32 of the 40 have places, and the one row more leads to the others. Once the eight without a
    // place are removed below, that row has nothing to lead to and goes, which leaves 32.
    EXPECT_EQ(32 + 1, state->chats.count);
    EXPECT_TRUE(chats().ends_with("|More archived chats...|")) << chats();
    EXPECT_EQ(40U, tg_gui_session_archive_more(*session, tg_archive_from::beginning));

    // Nobody misses those that she removed.
    for (const tg_peer_cache_entry& chat : std::vector(session->chats.found))
        if (session->known.find(chat.peer) == nullptr)
            tg_gui_session_remove_chat(*session, chat.peer);
    EXPECT_EQ(32, state->chats.count);
}

TEST_F(archive, counts_what_is_unread_in_it)
{
    open();
    // Otherwise the next message brings them back.
    for (const tg_peer& chat : {garden, otto}) {
        ASSERT_EQ(tg_outcome::answered, tg_gui_session_mute_until(*session, chat, tg_muted_for_ever));
        ASSERT_EQ(tg_outcome::answered, tg_gui_session_set_archived(*session, chat, true));
    }
    world.command("say mira garden One more");
    world.command("say otto nora Hello");
    tg_gui_session_reload_chat_list(*session);
    // Chats are counted here and not messages: Garden club has two unread and Otto one, which
    // would make three.
    EXPECT_EQ(2U, state->sidebar.archive_unread);
    EXPECT_TRUE(state->sidebar.archive_unread_unmuted);
    tg_gui_session_set_archive_view(*session, true);
    EXPECT_EQ("Garden club|Otto Brandt|", chats());
    EXPECT_EQ(2, row_of(garden)->unread);
    EXPECT_EQ(1, row_of(otto)->unread);

    // Also what comes while nobody looks at it.
    tg_gui_session_set_archive_view(*session, false);
    world.command("say otto nora Are you there?");
    clock.pass(std::chrono::seconds(8));
    tick();
    tg_gui_session_set_archive_view(*session, true);
    EXPECT_EQ(2, row_of(otto)->unread);

    // The last one leaves, and with it the archive.
    ASSERT_EQ(tg_outcome::answered, tg_gui_session_set_archived(*session, garden, false));
    EXPECT_TRUE(state->sidebar.archive_available);
    ASSERT_EQ(tg_outcome::answered, tg_gui_session_set_archived(*session, otto, false));
    EXPECT_FALSE(state->sidebar.archive_available);
    tg_gui_session_set_archive_view(*session, false);
    EXPECT_NE(nullptr, row_of(garden));
}

// And there are more in it than the program knows.
TEST_F(archive, is_gone_when_all_of_it_was_taken_out_elsewhere)
{
    world.command("crowd nora 100");
    open();
    const std::vector<std::string> guests = listed_guests();
    ASSERT_EQ(100U, guests.size());
    move(guests, "1");
    std::filesystem::remove_all("data/telegram-peers.txt");
    start();
    open();
    clock.pass(std::chrono::seconds(10));
    tick();
    EXPECT_TRUE(state->sidebar.archive_available);
    EXPECT_TRUE(session->chats.archive_is_partial);

    // A friend leaves it while the program is off.
    start();
    // The session exists but is not open yet, so it can learn of this move only from what it asks
    // when it opens. The list of guests was made before they were archived, and still serves to
    // address them.
    move({*std::ranges::find_if(guests, [](const std::string& each) { return each.starts_with("inputPeerUser"); })},
         "0");
    open();
    tick();
    EXPECT_TRUE(chats().ends_with("|Guest 97|Saved Messages|")) << chats();

    move(guests, "0");
    tick();
    clock.pass(std::chrono::seconds(30));
    tick();
    EXPECT_FALSE(state->sidebar.archive_available);
    EXPECT_EQ(0U, state->sidebar.archive_unread);
}
