// Nora looks for chats, and brings order into her list.
#include <algorithm>
#include <regex>

#include "own_desk.hpp"

namespace {

// Most tests here set up Nora's chats at the data centre, then let a script search, click, drag or
// press function keys in her list. What the list holds is often checked by way of the keys: F1 to
// F10 open the row with that number, so the text that a chat shows tells which one stands there.
// Some tests call play() more than once, because the list has to remember something from one run
// of the window to the next.
class chat_list : public own_desk {
protected:
    void pin(const std::string& chat)
    {
        // It is done as Nora, but not through the window, which has to learn of it like of a
        // change on another device. The chat that is pinned last comes first.
        datacentre.command("as nora messages.toggleDialogPin(pinned: true, peer: inputDialogPeer(peer: @" + chat +
                           "))");
    }
};

}  // namespace

// Its rows come from a file.
TEST_F(chat_list, says_once_that_the_disk_is_full)
{
    is_disk_full = true;
    // The message may stand in the status line only until it has been seen. After the long wait of
    // 1200 the ordinary line has to be there still, although the disk is as full as before.
    play(R"(
        wait 40
        see Could not save the chat list: is the disk full?
        key return
        key escape
        wait 1200
        see Live - F1-F10 chats
        close
    )");
}

TEST_F(chat_list, opens_each_found_chat_under_its_own_name)
{
    make_folder(2, "News", "broadcasts: true");
    // Otto is archived and so isn't in the News folder either, but the search has to find him. In
    // OTTOX the cursor goes left, before the X, and delete takes it away: what is left matches in
    // spite of its capitals. The archive is then what the list shows, hence Back to chats. Later a
    // lost answer has to be told apart from a search without a match.
    play(R"(
        tell as nora folders.editPeerFolders(folder_peers: [inputFolderPeer(peer: @otto, folder_id: 1)])
        wait 40
        key amiga .
        see Folder: News
        click Search chats...
        see ENTER lists ALL your chats - or type a name
        type OTTOX
        see 0 local - arrows + ENTER (last row: online)
        key left
        key delete
        see 1 local - arrows + ENTER (last row: online)
        key return
        wait 2
        see Back to chats
        key return
        type To the archive
        key return
        wait
        tell history otto nora 1
        hear Nora: To the archive
        key escape

        # one that the folder doesn't show, by its place among the found ones
        key escape
        wait
        click Search chats...
        type m
        key f2
        wait 2
        see Thursday at eight?
        key return
        type At nine!
        key return
        wait
        tell history mira amigaevening 1
        hear Nora: At nine!
        key escape

        click Search chats...
        type nobody at all
        key return
        wait
        see No match - try a name or @username
        tell script messages.getDialogs close
        key return
        wait
        see Search failed (network?)
        key escape
        wait

        # Nora doesn't know this one
        click Search chats...
        type sorvanereleases
        key return
        wait 2
        see New versions of Sorvane will be found here.

        # The second click isn't for the row that stands there then.
        click Search chats...
        type workshop
        double-click 100 50
        wait 5
        see Soldering

        # all that Telegram lists
        click Search chats...
        key return
        wait
        see Pick a result - click it (ESC cancels)
        key down
        key down
        key up
        key return
        wait 2
        see Who waters the tomatoes this week?
        close
    )");
}

TEST_F(chat_list, goes_from_comments_to_the_group_that_they_are_in)
{
    // The comments under a post and the group that holds them are the same chat for Telegram. A
    // search that compared only the chat would think it open already and leave the comments
    // standing.
    play(R"(
        key f5
        wait 5
        move 450 480
        right-click 450 480
        click Comments
        wait 5
        see Also at night.
        click Search chats...
        type talk
        key return
        wait 5
        see Here is room for what you think of the news.
        close
    )");
}

// Hits and found chats must not stay behind the user's back, where a key would take them for his list.
TEST_F(chat_list, comes_back_whoever_takes_the_keys)
{
    std::string script;
    // There are five ways to take the keys from the search field, and "zebra" matches none of her
    // chats. After each, F3 has to open Otto, the third of her own rows, and not count among the
    // results. F1 at the end brings each round back to the same start.
    for (const std::string taker :
         {"key escape", "click Write a message...\nkey escape", "click 744 518\nkey escape\nkey escape",
          "key amiga t\nkey escape", "menu Chats \"Reload chat list\""})
        script += "click Search chats...\ntype zebra\nsee Search Telegram...\n" + taker + "\nwait\nsee Garden club\n" +
                  "see Search chats...\nkey f3\nwait\nsee Did you find the manual?\nkey f1\nwait\n";
    // A forum's topics, too.
    play(script + R"(
        click Workshop
        wait 2
        see Soldering
        click Search chats...
        see Harbour news
        key escape
        wait
        see Soldering
        close
    )");
}

TEST_F(chat_list, offers_more_than_the_known_chats_when_something_is_forwarded)
{
    // While a destination is wanted, F1 must neither open nor choose a chat. Nobody among her
    // chats is called ada, so only the online row is left; three backspaces make room for garden.
    // In the end Otto's chat has to be open still, since forwarding to somebody doesn't lead
    // there.
    play(R"(
        key f3
        wait 2
        move Did you find the manual?
        right-click Did you find the manual?
        click Forward to...
        see Choose a chat - type or ENTER to browse
        # not the chat that it counts
        key f1
        see Choose a chat - type or ENTER to browse
        key escape
        see Forward cancelled
        wait
        see Did you find the manual?
        move Did you find the manual?
        right-click Did you find the manual?
        click Forward to...
        type ada
        see 0 local - ENTER forwards (last: online)
        key backspace
        key backspace
        key backspace
        type garden
        key return
        see Forwarded to Garden club
        tell history mira garden 1
        hear Did you find the manual?

        # Somebody whom Nora has never written to.
        move Did you find the manual?
        right-click Did you find the manual?
        click Forward to...
        type ferrybot
        see 0 local - ENTER forwards (last: online)
        key return
        wait
        see Forwarded to Ferries
        tell history ferries nora
        hear Did you find the manual?
        see Yes, in the box with the joysticks.
        close
    )");
}

TEST_F(chat_list, opens_a_chosen_chat_that_has_just_given_way_to_a_new_one)
{
    // 300 chats are more than the list has rows for, so whoever writes anew pushes another one out
    // at the end.
    datacentre.command("crowd nora 300");
    // The list is scrolled to its end when two messages from outside arrive, and Table 183 is
    // clicked right afterwards. The click has to open the chat whose name was there, even if its
    // row has been given to another.
    play(R"(
        wait 1200
        click Search chats...
        move 100 300
        wheel down 200
        tell say guest nora Are you there?
        tell say guest table Are you there?
        wait 60
        click Table 183
        wait 20
        see This is number 183.
        close
    )");
}

TEST_F(chat_list, leads_on_from_all_the_chats_that_it_has_room_for)
{
    datacentre.command("crowd nora 300");
    // Browsing shows the newest 128 and has to say that there are more, or the user would take a
    // chat that is missing for lost. The end of the search list, with Saved Messages, has to be
    // within reach as well.
    play(R"(
        wait 1200
        key f2
        wait 20
        move 560 470
        right-click 560 470
        wait 5
        click Forward to...
        see Browse all chats...
        key return
        wait 20
        see Newest 128 chats - type a name for the others
        key escape
        see Forward cancelled
        wait
        click Search chats...
        move 100 300
        wheel down 200
        see Saved Messages
        close
    )");
}

TEST_F(chat_list, shows_no_number_where_the_user_has_been)
{
    // The chat opens by itself when the window does, but Nora hasn't done anything in it yet, so
    // its number has to stay. This run comes first because the next one marks the chat as read.
    EXPECT_NE(std::string::npos, play("wait 60\ntexts\nclose\n").find("Mind the hedge..  1"));
    // A click into the messages is enough to show that she is there.
    EXPECT_EQ(std::string::npos, play("wait 60\nclick 600 200\nwait 20\ntexts\nclose\n").find("Mind the hedge..  1"));
}

TEST_F(chat_list, shows_the_archive_as_far_as_the_user_wants)
{
    // Those that came first are basic groups, whose ids follow each other.
    constexpr int groups = 65;
    // More than the 65 that are archived below, so that the main list stays well filled.
    datacentre.command("crowd nora 260");
    // The matches point into the searched string, which is why the list has a name and outlives
    // them.
    std::smatch last;
    // Ten chats are enough to meet one of the groups, from whose id the others are counted down.
    const std::string list =
        datacentre.command("as nora messages.getDialogs(offset_peer: inputPeerEmpty(), limit: 10)").front();
    // Without a match last[1] would be empty and std::stoi would throw, so the test ends here and
    // shows the list.
    ASSERT_TRUE(std::regex_search(list, last, std::regex("chat\\(id: (\\d+), title: \"Table"))) << list;
    std::string moves;
    // If the id found is 500, the peers are 500, 499 and so on down to 436, which makes 65. The
    // first one has no comma before it.
    for (int i = 0; i < groups; ++i)
        moves += (i > 0 ? ", " : "") + ("inputFolderPeer(peer: inputPeerChat(chat_id: " +
                                        std::to_string(std::stoi(last[1]) - i) + "), folder_id: 1)");
    // The archive first shows its newest chats and a row that asks for more; that one has to count
    // all 65. Escape goes back the same way, step by step: from the whole archive to the short
    // one, and only from there to the list.
    play(R"(
        key amiga a
        wait
        see The archive is empty
        tell as nora folders.editPeerFolders(folder_peers: [)" +
         moves + R"(])
        wait 40
        click Archived chats
        see Archive: newest
        move 100 300
        wheel down 40
        click More archived chats...
        see Archive: 65 chats - click one, ESC goes back
        wheel down 40
        click Guest 1: This is number 2.
        wait 2
        see This is number 2.
        see Back to chats
        wheel down 40
        click More archived chats...
        key escape
        see Archive - ESC goes back
        key escape
        see Live - F1-F10 chats, Ctrl+Q quits
        see Garden club
        close
    )");
}

TEST_F(chat_list, shows_archived_chats_that_the_list_has_no_rows_for)
{
    // Otto is removed from the list before he is archived, so there is no row that could be shown
    // for him. The archive has to count and open him all the same. With the last answer lost it
    // falls back on what it knows and says so with "offline".
    play(R"(
        key f3
        wait
        key delete
        answer Remove
        wait
        tell as nora folders.editPeerFolders(folder_peers: [inputFolderPeer(peer: @otto, folder_id: 1)])
        wait 40
        click Archived chats
        see Archive: 1 chat - click one, ESC goes back
        see Otto Brandt
        key escape
        wait
        see Live - F1-F10 chats, Ctrl+Q quits
        key amiga a
        see Otto Brandt
        key return
        wait 2
        see Did you find the manual?
        key escape
        tell script messages.getDialogs close
        key amiga a
        see Archive (offline): 1 chat - ESC goes back
        close
    )");
}

TEST_F(chat_list, changes_folders)
{
    // Without any folder the key has nothing to change to and has to say so.
    play("key amiga .\nsee This account has no chat folders\nclose\n");
    make_folder(2, "Groups", "groups: true");
    make_folder(3, "News", "broadcasts: true");
    // The folders form a ring: All chats, Groups, News. Going back from All chats leads to News,
    // and one further to All chats again. After the double click the menu has to be open still, or
    // there would be no Groups to click.
    play(R"(
        key amiga ,
        see Folder: News
        key amiga .
        see All chats
        see Otto Brandt
        menu Chats "Next folder"
        see Folder: Groups
        click 100 40
        click News
        see Folder: News
        see The ferry runs
        # The second click isn't for what the first one has brought.
        double-click 100 40
        click Groups
        click Workshop
        wait 5
        see Soldering
        key amiga .
        see Folder: News
        close
    )");
    // Whom Telegram lists far below has no row.
    datacentre.command("crowd nora 300");
    // The same numbers are used again, so these two replace Groups and News. The window was left
    // in number 3, and so one back leads to Notes.
    make_folder(2, "Notes", "include_peers: [inputPeerSelf(), @table]");
    make_folder(3, "Old ones", "include_peers: [@table]");
    // Only the texts of the Notes folder are printed, as the script asks for them there and
    // nowhere else. The hint about older chats is looked for later, in the other folder.
    const std::string shown = play(R"(
        wait 300
        key amiga ,
        see Folder: Notes
        texts
        key amiga .
        see Folder: Old ones - older chats (1): find them by name
        close
    )");
    // Notes has the far chat too, but also Saved Messages, which has a row. The hint is for a
    // folder that would otherwise look empty.
    EXPECT_EQ(shown.npos, shown.find("older chats")) << shown;
}

// Also where the open chat is far down in it. What others do meanwhile leaves her where she is.
TEST_F(chat_list, begins_a_folder_at_its_top)
{
    datacentre.command("crowd nora 60");
    make_folder(2, "Groups", "groups: true");
    // Table 2 is open and far down when the folder changes, yet Garden club at the top has to be
    // in sight. Afterwards she scrolls down herself, and then neither a new pin nor a new message
    // may move the rows: Table 2 has to be visible before and after.
    play(R"(
        wait 100
        key f2
        wait 5
        move 100 300
        wheel down 40
        click Table 2
        wait 5
        key amiga .
        see Folder: Groups
        see Garden club
        wheel down 40
        see Table 2  01/01
        tell as nora messages.toggleDialogPin(pinned: true, peer: inputDialogPeer(peer: @otto))
        tell say otto garden Are the beans up?
        wait 400
        see Table 2  01/01
        close
    )");
}

// Whoever is read leaves it with her. What she clicks or holds a little too long is for nobody else.
TEST_F(chat_list, lets_those_go_from_a_folder_of_unread_chats_whom_she_has_read)
{
    // exclude_read makes a chat leave the folder as soon as it is read, and the rows below it move
    // up.
    make_folder(2, "Unread", "contacts: true, groups: true, exclude_read: true");
    // It names the raw press and release, so that three of them in a row come without a wait
    // between them.
    const auto click = [](const std::string& place) {
        return "press left " + place + "\nrelease left " + place + "\n";
    };
    // One way is three quick clicks on the same spot, the other a function key that is held until
    // it repeats. In both cases the first press opens the second chat, and the rest must not go on
    // to whoever has moved there.
    for (const std::string& second_row :
         {click("100 118") + click("100 118") + click("100 118"), std::string("key f2\nrepeat f2\n")}) {
        // Both chats were read in the round before, so each round has to make them unread again.
        // Otto writes last and so stands above the garden.
        datacentre.command("say mira garden Nobody");
        datacentre.command("say otto nora Are you there?");
        // The last key leads back to All chats. The folder is remembered beyond the end of the
        // window, and the next round's first key would otherwise leave Unread instead of entering
        // it.
        const std::string shown = play(R"(
            wait 50
            key amiga .
            wait 20
            click Are you there?
            wait 30
        )" + second_row + R"(
            see Mind the hedgehog behind the shed!
            texts
            key amiga ,
            close
        )");
        // Otto's message may show up neither as a row nor in the open chat, so he has left the
        // folder and wasn't opened again.
        EXPECT_EQ(shown.npos, shown.find("Are you there?")) << shown;
    }
}

// Until Telegram tells who is in it, nobody knows. What she hasn't opened stays unread.
TEST_F(chat_list, begins_with_the_chosen_folder)
{
    make_folder(2, "Unread", "bots: true, exclude_read: true");
    make_folder(3, "Family", "include_peers: [@mira, @otto]");
    // Two steps from All chats: past Unread to Family, which the window has to remember when it
    // closes.
    play("wait 50\nkey amiga .\nkey amiga .\nsee Folder: Family\nclose\n");
    (void)datacentre.calls();
    // Once everything is answered, and once the list of folders gets lost, so that the window has
    // only its own memory to go by.
    for (const std::string trouble : {"", "messages.getDialogFilters close"}) {
        datacentre.command("script " + trouble);
        play("wait 100\nsee Folder: Family\nsee 09:56\nclose\n");
    }
    // The chat at the top of the folder is opened by the window, not by her, so nothing may be
    // reported as read.
    EXPECT_TRUE(calls_of("messages.readHistory").empty());

    play("key amiga ,\nsee Folder: Unread\nclose\n");
    (void)datacentre.calls();
    // Nobody is in this folder, so no chat may be open behind it. The two returns and the text
    // would otherwise reach one that she can't see.
    play("wait 50\nsee Folder: Unread\nkey return\ntype To nobody\nkey return\nwait 50\nclose\n");
    for (const std::string& call : datacentre.calls())
        EXPECT_FALSE(call.starts_with("messages.readHistory(") || call.starts_with("messages.sendMessage(")) << call;
}

TEST_F(chat_list, stays_under_a_chat_that_is_dragged)
{
    // The Amiga evening is taken from the fourth row and dropped on the sixth, while a new chat
    // from Jonas arrives. The rows have to hold still until the button is released; then Jonas
    // comes in above, and what was dropped sixth is seventh, where F7 finds it.
    play(R"(
        wait 20
        press left 100 190
        move 100 292
        tell say jonas nora I am new here
        wait 40
        release left 100 292
        wait 40
        see I am new here
        # Behind the Workshop.
        key f7
        wait 5
        see Thursday at eight?
        close
    )");
}

TEST_F(chat_list, is_not_dragged_any_more_behind_a_notice)
{
    // The notice appears while the button is down, and the release happens away from the list.
    // Later movements and a click must not carry the chat on: F5 still has to open Harbour news,
    // right behind the Amiga evening.
    play(R"(
        click You: Yes, in the box
        wait 2
        tell script messages.sendMessage error 406 PEER_UNKNOWN; updateShort(update: updateServiceNotification(popup: true, type: "X", message: "Join the group.", media: messageMediaEmpty(), entities: []), date: 1)
        key return
        type Ahoy
        key return
        wait 40
        press left 100 190
        move 100 300
        key escape
        wait 2
        see Join the group.
        release left 1 1
        answer OK
        move 100 250
        click 500 300
        # Where it was, behind the Amiga evening.
        key f5
        wait 5
        see The ferry runs every half hour
        close
    )");
}

TEST_F(chat_list, takes_the_order_that_the_user_gives_it)
{
    // Pinned in this order, the Workshop ends up below Otto, which gives the order that the script
    // starts from.
    pin("workshop");
    pin("otto");
    // The first drag exchanges the two pinned chats. The second one would take a pinned chat out
    // among the others and changes nothing. The third moves Garden club from the third row to the
    // fifth, the last tries to lift Saved Messages and fails. F2, F3 and F5 then have to find
    // Otto, Mira and the garden.
    play(R"(
        wait 20
        # Otto, Workshop, Garden club, Mira, ...
        press left 100 50
        move 100 140
        release left 100 140
        wait
        # Far below the pins it stays what it is.
        press left 100 50
        move 100 250
        release left 100 250
        wait
        press left 100 150
        move 100 250
        release left 100 250
        wait
        # Not Saved Messages.
        press left 100 340
        move 100 180
        release left 100 180
        key f2
        wait 2
        see Did you find the manual?
        key f3
        wait 2
        see Grüße aus Izmir
        key f5
        wait 2
        see Who waters the tomatoes this week?
        close
    )");
    const std::vector<std::string> calls = datacentre.calls();
    // Only the exchange of the pins is Telegram's business. The place of a chat without a pin is
    // kept here, so the other drags may not cause a call.
    EXPECT_EQ(1, std::ranges::count_if(
                     calls, [](const std::string& call) { return call.starts_with("messages.reorderPinnedDialogs"); }));
}

TEST_F(chat_list, lets_chats_go_and_opens_the_next_one)
{
    // Otto alone is in this folder, so removing him leaves it without a chat to open.
    make_folder(2, "News", "include_peers: [@otto], exclude_archived: true");
    // With the second chat gone, the one that moves up is opened in its place. In the folder
    // nobody follows, and the input line has to be empty rather than keep a text meant for Otto.
    // "Next ferry?" has to return with him when the search brings him back. At the end a lost
    // answer makes the reload fail, and the next try has to work again.
    play(R"(
        key delete
        answer Cancel
        key f2
        wait
        menu Chats "Remove chat from list"
        answer Remove
        wait 2
        see Did you find the manual?
        click Shopping list
        wait
        key delete
        see Saved Messages is always available

        # The last one of a folder leaves nothing to look at.
        key amiga .
        click You: Yes, in the box
        wait
        key return
        type Next ferry?
        click Search chats...
        key escape
        key delete
        answer Remove
        wait
        # What she was writing is there with the chat.
        see Write a message...
        click Search chats...
        type otto
        key return
        wait
        see Next ferry?
        tell script messages.getDialogs close
        menu Chats "Reload chat list"
        see Reload failed
        menu Chats "Reload chat list"
        see Chat list reloaded
        close
    )");
}

TEST_F(chat_list, makes_way_for_messages_that_were_found)
{
    // One field takes words or a date: 5.1.2025 leads to that day instead of being searched for.
    // An empty search and one without a match leave the field open for another try; one backspace
    // turns "manuals" into a word that is found. Changing the words throws the old hits away, so
    // the list of chats has to be back at once.
    play(R"(
        key f3
        wait 2
        key amiga s
        see Find in chat: words or a date, ENTER (ESC ends)
        key return
        see Type the words to find, then ENTER
        type manuals
        key return
        see No message found - edit and ENTER
        key backspace
        key return
        see 1 found - click one or ENTER (ESC ends)
        # Nobody's chat: it only counts the rows.
        key f1
        see 1 found - click one or ENTER (ESC ends)
        key return
        see Found - another hit, or ESC ends the search
        key escape
        wait
        see Amiga evening

        key amiga s
        type 5.1.2025
        key return
        see The chat from that day on

        key amiga g
        type hedgehog
        key return
        see 1 found - click one or ENTER (ESC ends)
        click Mind the hedgehog
        wait 2
        see Found - another hit, or ESC ends the search
        # The hits were for other words.
        key backspace
        see All chats: type, ENTER searches (ESC ends)
        see Amiga evening
        click Write a message...
        wait
        key escape
        see Search chats...
        close
    )");
}

TEST_F(chat_list, leaves_him_where_he_reads_in_the_open_chat)
{
    std::string script;
    // The full stop keeps "Bean 4." from being found in "Bean 40.".
    for (int i = 1; i <= 40; ++i)
        script += "tell say otto garden Bean " + std::to_string(i) + ".\n";
    // Choosing the chat that is already open, by key or by click, must not jump to its newest
    // message. Bean 11 can only be seen further up, so it tells whether he is still where he was
    // reading.
    play(script + R"(
        wait 40
        key f1
        wait 5
        see Bean 40.
        move 500 300
        wheel up 20
        see Bean 11.
        key f1
        wait 5
        see Bean 11.
        click 100 60
        wait 5
        see Bean 11.
        close
    )");
}

TEST_F(chat_list, opens_a_chat_with_enough_to_read)
{
    for (int i = 1; i <= 70; ++i)
        datacentre.command("say otto garden Line " + std::to_string(i) + " of many");
    // Of the newest messages only two are left, which don't fill the window.
    std::string hidden;
    const std::vector<std::string> newest = datacentre.command("history nora garden 60");
    for (std::size_t i = 2; i < newest.size(); ++i)
        hidden += "00000000 000007d1 " + newest[i].substr(0, newest[i].find(' ')) + '\n';
    // The file has to be there before the window starts, as nothing in the script hides a message.
    write_file("data/telegram-hidden-msgs.txt", hidden);
    play(R"(
        key f3
        wait 2
        key f1
        wait 2
        see Line 70 of many
        see Line 10 of many
        close
    )");
}
