// What the list shows, and who is in it.
#include <algorithm>
#include <array>

#include "session_fixture.hpp"
#include "tg_chat_archive.hpp"
#include "tg_chat_folders.hpp"
#include "tg_chat_leaving.hpp"
#include "tg_chat_list.hpp"
#include "tg_chat_pins.hpp"
#include "tg_chat_room.hpp"
#include "tg_open_chat.hpp"
#include "tg_presence.hpp"

namespace {

// Some tests go through the simulated Telegram and look at the titles shown. Others work one level
// below: they write a file of numbered people, offer the session a page as if Telegram had sent
// it, and read back who holds which place. In a file just written, person n stands at index n - 1,
// which the expected positions rely on.
class chat_list : public session_fixture {
protected:
    void archive(std::string_view chat)
    {
        world.command("as nora folders.editPeerFolders(folder_peers: [inputFolderPeer(peer: @" + std::string(chat) +
                      ", folder_id: 1)])");
    }
    static constexpr tg_peer person(std::uint64_t id) { return {tg_peer_kind::user, id}; }
    static tg_peer_cache_entry entry(std::uint64_t id)
    {
        // Listed and with a top message, as a chat from Telegram's list would be. The access hash
        // is simply the number, so that it differs from person to person.
        tg_peer_cache_entry chat;
        chat.peer = person(id);
        chat.access_hash = id;
        chat.listed = true;
        chat.top_message = 1;
        chat.title = "Person " + std::to_string(id);
        return chat;
    }
    void know_people(std::uint64_t count)
    {
        // Whatever was in the file is dropped, so a test can call this at any time to start over.
        // The count goes straight into the entries without a check; the tests use no more than
        // 128.
        tg_peer_cache_change change(session->files.peer_cache, {nullptr, ""});
        change.cache.clear();
        for (std::uint64_t id = 1; id <= count; ++id)
            change.cache.entry_list[change.cache.count++] = entry(id);
        ASSERT_TRUE(change.save());
    }
    // As a page of Telegram's list.
    bool take(tg_chat_placing& placing, const std::vector<std::uint64_t>& chats)
    {
        // This page is a static one that is shared with the real reading of the list, and so it
        // has to be cleared before it is filled.
        tg_peer_cache& page = tg_chat_cursor::page;
        page.clear();
        for (const std::uint64_t id : chats)
            page.entry_list[page.count++] = entry(id);
        return tg_store_chats(*session, page, placing);
    }
    std::vector<std::uint64_t> ids()
    {
        std::vector<std::uint64_t> all;
        // Read anew through the session each time, in the order of the places and not of the
        // numbers.
        for (const tg_peer_cache_entry& chat : tg_gui_session_load_known(*session).entries())
            all.push_back(chat.peer.id);
        return all;
    }
};

}  // namespace

TEST_F(chat_list, shows_the_chats_of_a_folder)
{
    // The expected lists depend on the three changes below: Amiga evening is archived, Workshop is
    // muted and Otto is pinned. That is why exclude_archived drops the one, exclude_muted the
    // other, and Otto stands before Mira. In the fifth case Mira is both excluded and included and
    // stays out, while Otto gets in among the groups because he was named.
    struct {
        const char* fields;
        const char* chats;
    } const cases[] = {
        {"contacts: true", "Otto Brandt|Mira Ünsal|"},
        {"groups: true", "Garden club|Workshop|Amiga evening|"},
        {"broadcasts: true", "Harbour news|"},
        {"non_contacts: true, bots: true", ""},
        // Excluded comes before included, and that before all kinds.
        {"groups: true, exclude_peers: [@garden, @mira], include_peers: [@mira, @otto]",
         "Otto Brandt|Workshop|Amiga evening|"},
        // Its pins have an order of their own.
        {"contacts: true, pinned_peers: [@harbournews, @otto]", "Harbour news|Otto Brandt|Mira Ünsal|"},
        {"groups: true, exclude_muted: true", "Garden club|Amiga evening|"},
        {"contacts: true, exclude_read: true", "Mira Ünsal|"},
        {"groups: true, exclude_archived: true", "Garden club|Workshop|"},
        {"groups: true, include_peers: [inputPeerSelf()]", "Garden club|Workshop|Amiga evening|Saved Messages|"},
    };
    archive("amigaevening");
    world.command(
        "as nora account.updateNotifySettings(peer: inputNotifyPeer(peer: @workshop), settings: "
        "inputPeerNotifySettings(mute_until: 2147483647))");
    world.command("as nora messages.toggleDialogPin(pinned: true, peer: inputDialogPeer(peer: @otto))");
    // Telegram keeps the numbers below 2 for itself. The ten cases get 2 to 11, so the last one is
    // "Folder 11".
    std::string id = "2";
    for (const auto& each : cases) {
        world.command("as nora messages.updateDialogFilter(id: " + id + ", filter: dialogFilter(id: " + id +
                      ", title: textWithEntities(text: \"Folder " + id + "\"), " + each.fields + "))");
        id = std::to_string(std::stoi(id) + 1);
    }
    open();
    tg_gui_session_archive_refresh(*session);
    // Tab 0 has all chats, and the folders follow in the order of their making. So the tab with
    // number n belongs to the case at n - 1.
    ASSERT_EQ(1 + std::size(cases), tg_gui_session_folder_count(*session));
    EXPECT_EQ("Otto Brandt|Garden club|Mira Ünsal|Harbour news|Workshop|Saved Messages|", chats());
    for (std::size_t tab = 1; tab <= std::size(cases); ++tab) {
        EXPECT_TRUE(tg_gui_session_folder_select(*session, tab));
        EXPECT_EQ(cases[tab - 1].chats, chats()) << cases[tab - 1].fields;
    }

    // Who writes joins a folder of unread chats, and who is read on another device leaves it.
    tg_gui_session_open_chat(*session, harbour);
    // The eighth tab is that of contacts with something unread, which at first has only Mira. With
    // Harbour news open, neither she nor Otto is read by being looked at.
    EXPECT_TRUE(tg_gui_session_folder_select(*session, 8));
    world.command("say otto nora Are you there?");
    tg_gui_session_read_step(*session);
    tick(2);
    EXPECT_EQ("Otto Brandt|Mira Ünsal|", chats());
    world.command("read nora mira");
    tick(2);
    EXPECT_EQ("Otto Brandt|", chats());
    EXPECT_TRUE(tg_gui_session_folder_select(*session, std::size(cases)));

    // The choice outlasts the program, but not the folder.
    start();
    open();
    EXPECT_EQ(std::size(cases), tg_gui_session_folder_current(*session));
    EXPECT_EQ("Folder 11", state->sidebar.folder.view());
    EXPECT_EQ(cases[std::size(cases) - 1].chats, chats());
    // A request without a filter deletes the folder. The remembered choice then points to nothing,
    // and the list falls back to tab 0 instead of staying empty.
    world.command("as nora messages.updateDialogFilter(id: 11)");
    tg_gui_session_reload_chat_list(*session);
    EXPECT_EQ(0U, tg_gui_session_folder_current(*session));
    EXPECT_NE(nullptr, row_of(mira));
}

TEST_F(chat_list, has_a_tab_for_all_chats_wherever_telegram_puts_it)
{
    constexpr const char* work = "dialogFilter(id: 2, title: textWithEntities(text: \"Work\"))";
    constexpr const char* play = "dialogFilter(id: 3, title: textWithEntities(text: \"Play\"))";
    constexpr const char* all = "dialogFilterDefault()";
    // Each title is followed by a bar, and the tab for all chats has none, so it shows as a bar
    // alone. When Telegram doesn't mention it, it is put first: "Work" by itself gives "|Work|".
    // Where there are no real folders there are no tabs, not even that one.
    struct {
        std::vector<const char*> filters;
        std::string tabs;
    } const cases[] = {
        {{work, play}, "|Work|Play|"}, {{work, all, play}, "Work||Play|"}, {{all}, ""}, {{work}, "|Work|"}, {{}, ""},
    };
    open();
    for (const auto& [filters, tabs] : cases) {
        std::string list;
        for (const char* const filter : filters)
            list += (list.empty() ? "" : ", ") + std::string(filter);
        world.script("messages.getDialogFilters", "answer messages.dialogFilters(filters: [" + list + "])");
        ASSERT_EQ(tg_outcome::answered, tg_gui_session_fetch_folders(*session));
        std::string titles;
        const std::size_t count = tg_gui_session_folder_count(*session);
        for (std::size_t tab = 0; tab < count; ++tab)
            titles += std::string(tg_gui_session_folder_title(*session, tab)) + '|';
        EXPECT_EQ(tabs, titles);
        // The count is one past the last tab and has to be turned down, also when it is 0.
        EXPECT_FALSE(tg_gui_session_folder_select(*session, count));
    }
}

TEST_F(chat_list, reads_all_pages_whatever_stands_at_their_ends)
{
    // The archive stands among the chats, and is none; Saved Messages is the last of the first page.
    world.command("crowd nora 100");
    archive("garden");
    open();
    // 100 guests and the seven chats of the story, less Garden club, which is in the archive. A
    // reader that took the archive for a chat or stopped at the end of a page would get another
    // number.
    EXPECT_EQ(106, state->chats.count);
    EXPECT_EQ(nullptr, row_of(garden));
    EXPECT_TRUE(state->sidebar.archive_available);
    EXPECT_EQ(1U, state->sidebar.archive_unread);
}

// --- the file of known chats, with people by their numbers ---

TEST_F(chat_list, gives_the_places_of_old_chats_to_new_ones)
{
    know_people(128);
    // Who is pinned, open or archived stays, also when the open chat is hidden: it may be the group behind a post.
    session->chats.pins.change([](auto& pins) { return pins.push_back({person(128)}), true; });
    session->chats.archived.change([](auto& chats) { return chats.push_back(tg_archived_chat(person(127))), true; });
    // Person 126 is open and then hidden, 50 is only hidden, and 900 is hidden without being
    // known. The page below has one of each sort: new, hidden, and known already.
    session->open.chat = {person(126), 1};
    tg_gui_session_remove_chat(*session, person(126));
    tg_gui_session_remove_chat(*session, person(50));
    tg_gui_session_remove_chat(*session, person(900));

    tg_chat_placing placing;
    EXPECT_TRUE(take(placing, {200, 900, 3, 201, 202}));
    // 200, 201 and 202 joined. 900 is hidden and gets no place, and 3 had one before.
    EXPECT_EQ(3U, placing.joined);
    // The hidden one goes first. New chats stand as Telegram has them.
    const std::vector<std::uint64_t> now = ids();
    ASSERT_EQ(128U, now.size());
    EXPECT_EQ(200U, now[49]);
    // 200 took the place of the hidden 50. The other two got those of 124 and 125, the last ones
    // that nothing protects, and 201 stands before 202 as on the page.
    EXPECT_EQ((std::vector<std::uint64_t>{123, 201, 202, 126, 127, 128}), std::vector(now.end() - 6, now.end()));

    // Whoever was found in this reading keeps his place.
    std::vector<std::uint64_t> more;
    for (std::uint64_t id = 300; id < 420; ++id)
        more.push_back(id);
    EXPECT_TRUE(take(placing, std::vector(more.begin(), more.begin() + 60)));
    EXPECT_EQ(63U, placing.joined);
    EXPECT_TRUE(take(placing, std::vector(more.begin() + 60, more.end())));
    EXPECT_EQ(123U, placing.joined);
    EXPECT_TRUE(take(placing, {500, 501}));
    // Now every place is taken by somebody who must stay: 124 who joined, person 3, who was found
    // on the first page, and the three that are pinned, archived or open make 128. So 500 got the
    // last one and 501 none. This works only because the same placing goes through all the pages.
    EXPECT_EQ(124U, placing.joined);
    const tg_peer_cache& known = tg_gui_session_load_known(*session);
    for (const std::uint64_t id : {3U, 126U, 127U, 128U, 200U, 201U, 202U, 300U, 419U, 500U})
        EXPECT_NE(nullptr, known.find(person(id))) << id;
    EXPECT_EQ(nullptr, known.find(person(501)));
}

// A friend whom the user has just looked up stands at the end. On a console, the numbers above it stay.
TEST_F(chat_list, keeps_low_chats_where_somebody_wrote_lately)
{
    // The last number is the index of whoever has to go. With a window that is the one with the
    // oldest message, person 10. If he has half a text, it is person 1 at index 0, the next
    // oldest. Without a window the last in the list goes, whatever the dates.
    struct {
        bool has_window;
        const char* half_a_text;
        std::size_t gives_way;
    } const cases[] = {{true, "", 9}, {true, "Are you", 0}, {false, "", 127}};
    for (const auto& [has_window, half_a_text, gives_way] : cases) {
        // The old session has to be gone before the new one is made on the same driver, and so it
        // isn't simply assigned over.
        session.reset();
        session = std::make_unique<tg_session>(*driver, has_window ? &*driver : nullptr);
        session->files.peer_cache = "data/telegram-peers.txt";
        know_people(128);
        // Person 10 has the date 1 and the others 1001 to 1128, so the age of a chat doesn't
        // follow from its place, except for him.
        for (std::uint32_t id = 1; id <= 128; ++id)
            session->last_messages.take(
                {.chat = person(id), .id = 1, .date = id == 10 ? 1 : 1000 + id, .text = tg_utf8_text<120>("Hello")});
        session->drafts.set({.chat = person(10), .text = tg_original_text(half_a_text), .time = 2000});
        std::vector<std::uint64_t> expected = ids();
        expected[gives_way] = 200;
        tg_chat_placing placing;
        EXPECT_TRUE(take(placing, {200}));
        EXPECT_EQ(expected, ids());
    }
}

// Telegram lists it by its last message, and so the pages of a long list may not have it.
TEST_F(chat_list, keeps_half_a_text_until_all_others_are_newer)
{
    know_people(128);
    session->drafts.set({.chat = person(10), .text = tg_original_text("Are you"), .time = 2000});
    tg_chat_placing placing;
    // Everybody else counts as found in this reading and can't be moved, so that person 10 is the
    // only one who could make room.
    for (std::uint64_t id = 1; id <= 128; ++id)
        if (id != 10)
            placing.found.push_back(person(id));
    // The draft is from 2000. A chat with a message from 1999 is older and finds no place, while
    // one from 2001 takes that of person 10. The date serves as the number of the newcomer too.
    for (const std::uint32_t date : {1999U, 2001U}) {
        session->last_messages.take({.chat = person(date), .id = 1, .date = date, .text = tg_utf8_text<120>("Hello")});
        EXPECT_TRUE(take(placing, {date}));
        EXPECT_EQ(date < 2000 ? 10 : date, ids()[9]);
    }
}

// Its place in Telegram's list may be among the pages that were read already.
TEST_F(chat_list, keeps_a_chat_that_leaves_the_archive_meanwhile)
{
    know_people(128);
    tg_gui_archived_set(*session, person(128), true);
    // One page is said to be read already, and this has to be set before the chat leaves the
    // archive. Only then is the chat noted in the placing of the walk, which must therefore be the
    // one that is passed on below.
    session->chat_walk.pages = 1;
    tg_gui_archived_set(*session, person(128), false);
    EXPECT_TRUE(take(session->chat_walk.placing, {200}));
    EXPECT_EQ(128U, ids().back());
}

TEST_F(chat_list, keeps_places_for_archived_chats)
{
    session->chats.archived.change([](auto& chats) {
        for (std::uint64_t id = 1000; id < 1100; ++id)
            chats.push_back(tg_archived_chat(person(id)));
        return true;
    });
    know_people(95);
    // With 100 chats in the archive the list grows from 95 to 96 and no further, which leaves 32
    // of 128 places for archived ones. The second newcomer still gets in, but in place of another.
    for (const std::size_t then : {96U, 96U}) {
        tg_chat_placing placing;
        EXPECT_TRUE(take(placing, {then == ids().size() ? 200U : 201U}));
        EXPECT_EQ(then, ids().size());
    }
}

TEST_F(chat_list, bears_damaged_files)
{
    know_people(3);
    const std::string peers = read_file("data/telegram-peers.txt");
    // Rubbish stands before the three good entries, and a fourth one breaks off after them. In the
    // other files, too, a few usable lines are mixed with broken ones: person 2 is hidden, 3
    // archived and 1 pinned.
    write_file("data/telegram-peers.txt", "peer x\npeer 7 type user\n\xFF\xFE" + std::string(2000, 'a') + "\n" + peers +
                                              "peer 4 type user id 0x0000000000000004");
    write_file("data/telegram-hidden.txt", "zz\n00000000 00000000\n00000000 00000002 and more\n00000000");
    write_file("data/telegram-archived.txt", "\n1\n1 00000000\n1 00000000 00000003\n");
    write_file("data/telegram-pins.txt",
               std::string(5000, '\0') + "\n59511722 1 00000000 00000000 0\n59511722 1 0 1 0\n");
    write_file("data/telegram-folder.txt", "-17 and a half");
    tg_gui_session_project_cached(*session);
    // Of the people only the first is left to show, and the broken entry of the fourth made no
    // chat.
    EXPECT_EQ("Person 1|Saved Messages|", chats());
    EXPECT_TRUE(row_of(person(1))->pinned);

    // A change keeps what could be read.
    tg_gui_session_remove_chat(*session, person(1));
    tg_gui_session_unhide_chat(*session, person(2));
    // Person 3 still isn't listed, so the writing of the hidden chats has not disturbed what was
    // read from the damaged list of archived ones.
    EXPECT_EQ("Person 2|Saved Messages|", chats());
}

// At the start, Telegram gives no answer.
TEST_F(chat_list, begins_with_a_folder_that_is_told_late_unless_its_user_has_begun)
{
    world.command(
        "as nora messages.updateDialogFilter(id: 2, filter: dialogFilter(id: 2, title: "
        "textWithEntities(text: \"Family\"), include_peers: [@mira]))");
    for (const bool has_begun : {true, false}) {
        write_file("data/telegram-folder.txt", "2\n");
        // The folder was chosen in an earlier run, but at the start nobody can say what is in it.
        // So the list begins with all chats, and the first of them, Garden club, is opened.
        world.script("messages.getDialogFilters", "error 500 INTERNAL");
        start();
        open();
        tg_gui_session_show_first_chat(*session);
        ASSERT_TRUE(session->is_open_chat(garden));
        // Time goes on in steps until the folders have been asked for again and an answer came.
        // The list then shows the folder in any case.
        while (!session->readings[tg_reading::folders].was_read()) {
            clock.pass(std::chrono::seconds(2));
            tick();
        }
        ASSERT_EQ("Mira Ünsal|", chats());
        state->touched = has_begun;
        tick();
        // Only somebody who has done nothing yet is taken to the first chat of the folder. Whoever
        // has begun keeps the chat that is open, even though the folder doesn't contain it.
        EXPECT_TRUE(session->is_open_chat(has_begun ? garden : mira));
    }
}

TEST_F(chat_list, is_read_in_smaller_pages_where_strangers_wrote_at_length)
{
    std::string links;
    // A hundred links of over 4,000 characters make some 400,000 in a single message, though its
    // text is one word. Telegram sends the last message of each chat with the list, so three such
    // chats on one page come to more than a million.
    for (int i = 0; i < 100; ++i)
        links += (i > 0 ? ", " : "") +
                 std::string(R"(messageEntityTextUrl(offset: 0, length: 4, url: "https://a.org/)") +
                 std::string(4000, 'a') + "\")";
    int written = 0;
    const auto write = [&](const std::string& from, const std::string& where, int topic = 1) {
        world.command(
            "as " + from + " messages.sendMessage(peer: @" + where + R"(, message: "Look", random_id: )" +
            std::to_string(++written) +
            (topic > 1 ? ", reply_to: inputReplyToMessage(reply_to_msg_id: " + std::to_string(topic) + ")" : "") +
            ", entities: [" + links + "])");
    };
    write("mira", "garden");
    write("jonas", "amigaevening");
    write("jonas", "harbournews");
    open();
    tg_gui_session_reload_chats(*session);
    // The chats have to be there in spite of the size, those with the long messages as well as
    // Mira, who has none.
    EXPECT_NE(nullptr, row_of(harbour)) << log.take();
    EXPECT_NE(nullptr, row_of(mira));

    for (const int topic : {1, 3, 4})
        write("mira", "workshop", topic);
    go_to(workshop);
    // The same holds for the topics of a forum, whose list also brings their last messages. Topic
    // 1 is "General", which needs no reply to reach it.
    EXPECT_EQ("All chats|Old disks|Soldering|General|", chats());
}
