/*
 * Checks the search for messages in one chat, the search across all chats, and the search for
 * chats by title, name or username, against a simulated server. Hits of the two message searches
 * land in state->chats, the rows the sidebar also uses, and are read back through hits() and
 * row(); found chats go to session->chats.found. Paging keeps its place in the session, so each
 * "more" call depends on the search before it. Scripted errors are queued before the call that is
 * to meet them, which lets the tests tell "nothing found" from "could not ask".
 */
#include "tg_search.hpp"

#include <algorithm>

#include "session_fixture.hpp"
#include "tg_chat_list.hpp"
#include "tg_found_chat.hpp"

namespace {

class search : public session_fixture {
protected:
    // Joins the stored bytes as they are, unlike chats() and messages() of the fixture, which turn
    // them into UTF-8. Expected texts therefore spell letters as display bytes, such as \xDC.
    std::string hits() const
    {
        std::string all;
        for (const tg_gui_chat_row& row : state->chats.rows())
            all += std::string(row.title) + ": " + std::string(row.preview) + '|';
        return all;
    }
    // Both ends count: say(1, 45) sends 45 messages, "number 45" last. As the newest hit comes
    // first, row 0 then shows "number 45".
    void say(int first, int last)
    {
        for (int number = first; number <= last; ++number)
            world.command("say mira nora number " + std::to_string(number));
    }
    // Doesn't check the place, so a test asserts the count first wherever a wrong one would lead
    // past the rows.
    const tg_gui_chat_row& row(std::size_t place) const { return state->chats.rows()[place]; }
};

}  // namespace

TEST_F(search, goes_through_the_open_chat_page_by_page)
{
    say(1, 45);
    // The newest message doesn't match, so a search that merely listed the chat's history would
    // show it in row 0.
    world.command("say mira nora something else");
    open();
    go_to(mira);
    tg_search_page page = tg_gui_session_search_messages(*session, "number");
    EXPECT_EQ(tg_search_end::done, page.end);
    EXPECT_EQ(20U, page.hits);
    // 20 hits and one row of the kind more_messages behind them, at place 20.
    ASSERT_EQ(21, state->chats.count);
    EXPECT_EQ("number 45", row(0).preview.view());
    EXPECT_EQ(tg_row_kind::more_messages, row(20).kind);

    // The error hits one request. The 21 rows have to outlive it, so that the next call can ask
    // for the same page again.
    world.script("messages.search", "error 500 NO_LUCK");
    EXPECT_EQ(tg_search_end::failed, tg_gui_session_search_messages_more(*session).end);
    EXPECT_EQ(21, state->chats.count);
    EXPECT_EQ(20U, tg_gui_session_search_messages_more(*session).hits);
    // The first new hit takes the place of the more_messages row: 45 - 20 = 25. That is why the
    // rows grow to 40 hits and not 41.
    EXPECT_EQ("number 25", row(20).preview.view());
    EXPECT_EQ(5U, tg_gui_session_search_messages_more(*session).hits);
    // 20 + 20 + 5 hits. The last page leaves no more_messages row behind, and asking once more is
    // answered with outdated.
    ASSERT_EQ(45, state->chats.count);
    EXPECT_EQ("number 1", row(44).preview.view());
    EXPECT_EQ(tg_search_end::outdated, tg_gui_session_search_messages_more(*session).end);

    EXPECT_EQ(20U, tg_gui_session_search_messages(*session, "number").hits);
    // A search belongs to the chat it began in. Opening another one ends it, though it had 25 hits
    // to go.
    tg_gui_session_open_chat(*session, otto);
    EXPECT_EQ(tg_search_end::outdated, tg_gui_session_search_messages_more(*session).end);
    EXPECT_EQ(0U, tg_gui_session_search_messages(*session, "number").hits);
}

TEST_F(search, leaves_out_no_hit_before_the_list_is_full)
{
    // The list's limit is no multiple of the page size: six pages make 120, and the seventh has
    // room for just 8 of its 20 hits.
    constexpr int most = 128;
    say(1, 150);
    open();
    go_to(mira);
    ASSERT_EQ(20U, tg_gui_session_search_messages(*session, "number").hits);
    // The call in the condition does the work. The loop ends with the first answer that isn't
    // done, which must come once the list is full.
    while (tg_gui_session_search_messages_more(*session).end == tg_search_end::done) {
    }
    ASSERT_EQ(most, state->chats.count);
    // Looks at each row, since a hit lost between two pages would shift all later ones. The last
    // is 150 - 127, "number 23".
    for (int i = 0; i < most; ++i)
        EXPECT_EQ("number " + std::to_string(150 - i), row(static_cast<std::size_t>(i)).preview.view());
}

TEST_F(search, goes_through_all_chats)
{
    // The second round has the server leave next_rate out of its answers, and paging must get to
    // the same 30 hits without it.
    for (const bool tells_rate : {true, false}) {
        SCOPED_TRACE(tells_rate);
        world.command(tells_rate ? "withhold" : "withhold next_rate");
        start();
        open();
        go_to(otto);
        // start() renews the session but not the world, so the messages of the first round are
        // still there in the second. Saying them again would make 60 hits.
        if (tells_rate)
            say(1, 30);
        tg_search_page page = tg_gui_session_search_global(*session, "number");
        EXPECT_EQ(20U, page.hits);
        EXPECT_EQ(10U, tg_gui_session_search_global_more(*session).hits) << hits();
        EXPECT_EQ("number 1", row(29).preview.view());
        EXPECT_EQ("Mira \xDCnsal", row(0).title.view());
    }

    EXPECT_EQ(1U, tg_gui_session_search_global(*session, "hedgehog").hits);
    EXPECT_EQ("Garden club: Mira \xDCnsal: Mind the hedgehog behind the shed!|", hits());
    // The list in which the chat has no row.
    const tg_row_id hit = row(0);
    // Archived only now, after the search. Opening the hit then has to turn the sidebar to the
    // archive, and the hits must still be listed afterwards.
    session->chats.archived.set(tg_archived_chat(garden), true);
    EXPECT_EQ(tg_jump::found, tg_gui_session_search_global_open(*session, hit));
    EXPECT_TRUE(session->chats.shows_archive);
    EXPECT_EQ("Garden club", state->header.title.view());
    EXPECT_TRUE(messages().ends_with("Mind the hedgehog behind the shed!|"));
    EXPECT_EQ(garden, tg_gui_open_chat_peer(*state));
    EXPECT_EQ("Garden club: Mira \xDCnsal: Mind the hedgehog behind the shed!|", hits());
    EXPECT_EQ(1U, tg_gui_session_search_global(*session, "manual").hits);
    EXPECT_EQ(tg_jump::found, tg_gui_session_search_global_open(*session, row(0)));
    // A hit in a chat outside the archive turns the sidebar back.
    EXPECT_FALSE(session->chats.shows_archive);

    EXPECT_EQ(tg_search_end::failed, tg_gui_session_search_global(*session, std::string(132, 'x')).end);
}

// An answer also tells of everybody who reacted, and they may be too many.
TEST_F(search, knows_the_chats_and_writers_of_its_hits)
{
    std::string users;
    // 130 strangers come before Ann in the answer, which makes her the last of 131 users. Her name
    // must be found for the hit all the same.
    for (int id = 800'000; id < 800'130; ++id)
        users += "user(id: " + std::to_string(id) + ", access_hash: 5, first_name: \"Friend\"), ";
    open();
    world.script(
        "messages.searchGlobal",
        "answer messages.messages(messages: [message(id: 7, peer_id: peerChannel(channel_id: 500000), from_id: "
        "peerUser(user_id: 700000), date: 5, message: \"Solder\")], chats: [channel(id: 500000, megagroup: "
        "true, access_hash: 5, title: \"Amiga\", photo: chatPhotoEmpty(), date: 5)], users: [" +
            users + "user(id: 700000, access_hash: 5, first_name: \"Ann\")])");
    EXPECT_EQ(1U, tg_gui_session_search_global(*session, "solder").hits);
    EXPECT_EQ("Amiga: Ann: Solder|", hits());
}

TEST_F(search, finds_chats_by_their_name)
{
    open();
    // Neither capitals nor the blank and line break at the end may matter.
    EXPECT_EQ(1U, tg_gui_session_search_run(*session, "HARBOUR \n"));
    EXPECT_EQ("Harbour news", session->chats.found.front().title.view());
    // \xDC is a letter of display text.
    EXPECT_EQ(1U, tg_gui_session_search_run(*session, "\xDCnsal"));
    // The result is an optional: empty if the search couldn't ask everywhere, otherwise the number
    // of chats found. value_or(0) makes the empty one fail here.
    EXPECT_LT(4U, tg_gui_session_search_run(*session, "").value_or(0));

    // Nora doesn't know this one.
    EXPECT_EQ(1U, tg_gui_session_search_run(*session, "sorvanereleases"));
    const tg_peer releases = session->chats.found.front().peer;
    // Reloading between finding and keeping checks that the result can still be visited after the
    // chats have been fetched anew.
    tg_gui_session_reload_chats(*session);
    tg_gui_session_visit(*session, tg_gui_session_search_keep_result(*session, releases));
    EXPECT_EQ("Sorvane releases", state->header.title.view());
    EXPECT_TRUE(session->is_open_chat(releases));
    EXPECT_EQ(releases, tg_gui_open_chat_peer(*state));

    world.script("messages.getDialogs", "error 500 NO_LUCK");
    world.script("contacts.search", "error 500 NO_LUCK");
    // False means no value. A search that was answered and found nobody would hold 0, which counts
    // as true.
    EXPECT_FALSE(tg_gui_session_search_run(*session, "nobody"));
}

TEST_F(search, finds_chats_far_down_in_a_long_list)
{
    world.command("crowd nora 300");
    open();
    EXPECT_LT(0U, tg_gui_session_search_run(*session, "Guest 5").value_or(0));
}

TEST_F(search, finds_whom_the_user_knows_wherever_they_are)
{
    world.command("crowd nora 400");
    // She wrote long before the other Mira.
    world.command(R"(as guest account.updateProfile(first_name: "Mira", last_name: ""))");
    world.command("as nora folders.editPeerFolders(folder_peers: [inputFolderPeer(peer: @garden, folder_id: 1)])");
    // They have no chat yet.
    world.command(
        R"-(as nora contacts.addContact(id: @jonas, first_name: "Jonas", last_name: "of the releases", phone: ""))-");
    open();
    // Puts "perhaps " in front if the result has no value. What was found is listed even then, so
    // a partial answer can be told from a complete one: "jx" gives "", not "perhaps ".
    const auto found = [this](std::string_view name) {
        std::string all = tg_gui_session_search_run(*session, name) ? "" : "perhaps ";
        for (const tg_peer_cache_entry& chat : session->chats.found)
            all += std::string(chat.title) + '|';
        return all;
    };
    EXPECT_EQ("Mira Ünsal|Mira|", found("mira"));
    EXPECT_EQ("Jonas of the releases|", found("jonas"));
    // Whoever means the channel doesn't write to Jonas.
    EXPECT_EQ("Jonas of the releases|Sorvane releases|", found("releases"));
    // Telegram looks for nobody by so short a name.
    EXPECT_EQ("Jonas of the releases|", found("jo"));
    EXPECT_EQ("", found("jx"));
    // Nobody is the only one where there may be others.
    for (const char* const others : {"messages.getDialogs", "contacts.search"}) {
        world.script(others, "error 420 FLOOD_WAIT_5");
        EXPECT_EQ("perhaps Jonas of the releases|", found("jonas")) << others;
    }
    world.script("messages.getDialogs", "answer");
    // Replies queue up for each method: the first request for dialogs is answered, the second
    // fails. The Mira further down is thus missed, and the result must say that there may be
    // others.
    world.script("messages.getDialogs", "error 420 FLOOD_WAIT_5");
    EXPECT_EQ("perhaps Mira Ünsal|", found("mira"));
    world.script("contacts.getContacts", "error 420 FLOOD_WAIT_5");
    EXPECT_EQ("perhaps Garden club|", found("garden"));
    // The same search again, without an error, is complete: a failure isn't remembered.
    EXPECT_EQ("Garden club|", found("garden"));
    // Keeping a result leaves the sidebar alone; opening it by search turns to the archive, where
    // garden has its row.
    EXPECT_EQ(garden, tg_gui_session_search_keep_result(*session, garden));
    EXPECT_FALSE(session->chats.shows_archive);
    EXPECT_TRUE(tg_gui_session_search_open(*session, "garden"));
    EXPECT_TRUE(session->chats.shows_archive);
    EXPECT_NE(nullptr, row_of(garden));
    // More than there are rows for.
    EXPECT_LT(128U, tg_gui_session_search_run(*session, "").value_or(0));
}

TEST_F(search, finds_only_whoever_has_the_username)
{
    // A decoy: this title contains the username, but the channel's own username is another.
    world.command(R"(as mira channels.editTitle(channel: @amigaevening, title: "@ferrybot evening"))");
    open();
    // Empties the record of calls, so that the count of four below covers just the username
    // searches.
    world.calls();
    EXPECT_EQ(1U, tg_gui_session_search_run(*session, "@FerryBot"));
    EXPECT_EQ("Ferries", session->chats.found.front().title.view());
    EXPECT_EQ(0U, tg_gui_session_search_run(*session, "@ferry"));
    EXPECT_EQ(0U, tg_gui_session_search_run(*session, "@"));
    // It is asked in two ways.
    for (int i = 0; i < 2; ++i)
        world.script("contacts.resolveUsername", "error 420 FLOOD_WAIT_5");
    EXPECT_EQ(std::nullopt, tg_gui_session_search_run(*session, "@ferrybot"));
    EXPECT_EQ(4U, world.calls().size());
    // No username has a blank.
    EXPECT_EQ(1U, tg_gui_session_search_run(*session, "@ferrybot e"));
    EXPECT_EQ("@ferrybot evening", session->chats.found.front().title.view());
}
