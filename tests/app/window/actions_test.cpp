// What is picked in the window's menus does what it says, there and here.
#include <algorithm>
#include <array>
#include <random>
#include <sstream>

#include "own_desk.hpp"

namespace {

// The tests put scripts together from these helpers and hand them to play(), which runs them line
// by line in the window. Lines that begin with tell speak to the data centre, so that another
// device or another person can act in the middle of a script. Both helpers end with a newline, so
// whatever is added with + begins on a line of its own.
class window_actions : public own_desk {
protected:
    static std::string right_click(const std::string& place)
    {
        // The place goes into both commands as it stands, so it may be a pair of coordinates like
        // 100 150 or a text that the window shows, like Soldering.
        return "move " + place + "\nright-click " + place + "\nwait\n";
    }
    static std::string pick(const std::string& place, const std::string& item)
    {
        // The wait behind the click leaves time for the answer, because the next line is often a
        // see for the status that it brings.
        return right_click(place) + "click " + item + "\nwait 5\n";
    }
};

}  // namespace

TEST_F(window_actions, leave_the_list_alone_while_a_menu_is_open_for_it)
{
    // The day ends while the last of them is open.
    setenv("TZ", "UTC0", 1);
    // 1796774340 is 23:59:00 on 8 December 2026 in UTC, the minute that the script's clock line
    // sets. Both sides have to agree, or the topic made later would carry another day than the
    // window expects.
    datacentre.command("time 1796774340");  // as the clock
    // At ten units to a second, as the hour of 36000 in the mute test counts them, about 45
    // seconds have passed when the last menu opens, and its wait of 400 leads past midnight. So
    // Paint, made before, has to show 08/12 once the menu is gone. Under the first menu Otto is
    // archived and Jonas gets a draft: Otto's row has to stay until it closes, and readHistory has
    // to name the chat that it was opened for.
    play("clock 2026-12-08 23:59\nwait 300\n" + right_click("Grüße aus") + R"(
        tell as nora folders.editPeerFolders(folder_peers: [inputFolderPeer(peer: @otto, folder_id: 1)])
        tell as nora messages.saveDraft(peer: @jonas, message: "A draft")
        wait 100
        see Otto Brandt
        click Mark as read
        wait 5
        see Marked as read
        tell calls
        hear messages.readHistory(peer: inputPeerUser(user_id: 1003,
        wait 40
        see Archived chats
        click Workshop
        wait 5
        see Soldering
    )" + right_click("Soldering") +
         R"(
        tell as mira channels.createForumTopic(channel: @workshop, title: "Paint", random_id: 1)
        wait 400
        see Rename topic...
        key escape
        wait 100
        see Paint  08/12
        close
    )");
}

// With a third one, too. Quick ones elsewhere, or in a list that stays open, are clicks like any other.
TEST_F(window_actions, take_a_double_click_for_one_where_it_has_closed_something)
{
    // This is the late half of a double click: the first click has closed another window or a
    // menu, so the press is sent to the main window by name, at the spot where the pointer still
    // is.
    const auto press = [](const std::string& place) {
        return "window Sorvane\npress left " + place + "\nrelease left " + place + "\n";
    };
    datacentre.command("crowd nora 9");
    datacentre.command("picture mira garden 2 1600 900");
    // The double click takes the offered name, and one more press follows it. The colon has to
    // come right behind @miraunsal, which shows that no press has moved the cursor or led out of
    // the input line.
    const std::string name = "click Write a message...\ntype For @mi\nwait 5\ndouble-click 380 489\n" +
                             press("380 489") + "type :\nsee For @miraunsal :\nsee Type - ENTER sends\n";
    // The first click closes the menu, and the second would fall on whatever row lies under it.
    // The hedgehog is in the chat that was open before, so it has to be there still.
    const std::string menu = right_click("100 150") + "double-click Mark as\nwait 5\nsee Mind the hedgehog\n";
    // Coordinates count from the window that was named last: 60 171 lies in the Delete chat
    // window, 250 351 in the main one.
    const std::string question = right_click("100 150") +
                                 "click Delete chat...\nwait\nwindow Delete chat\nclick 60 171\n" + press("250 351") +
                                 "wait 5\nsee Mind the hedgehog\n";
    const std::string photo =
        "click 420 400\nwindow Mira\nwait 1\nclose\n" + press("248 226") + "wait 1\nsee Mind the hedgehog\n";
    // This press comes just as quickly behind the last one, but at another place, so it has to
    // open the chat of that row.
    const std::string elsewhere = press("100 100") + "wait 5\nsee 09:56\n";
    play("wait 50\nplace 0 0\n" + name + menu + question + photo + elsewhere + "close\n");
    ask_what_to_plant();
    // The list of answers stays open, so both clicks count: the first ticks Beans and the second
    // takes the tick away again.
    play("wait 50\nkey f1\nwait 5\n" + right_click("What do we plant now?") +
         "click Vote...\nwait 5\ndouble-click [ ] Beans\nwait\nsee [ ] Beans\nclose\n");
}

TEST_F(window_actions, take_a_return_that_is_pressed_twice_for_one)
{
    // Nora needs a message of her own as the newest one in this chat, since that is what she edits
    // below.
    datacentre.command("say nora otto It is in the cellar.");
    // The wait of 2 keeps the second return close enough to the first to belong to it; the longer
    // one lets a second action, if there were one, show itself.
    const std::string twice = "key return\nwait 2\nkey return\nwait 30\n";
    // In the forward search a second return would take a chat from the list that the first has
    // brought. After the edit it would send the half text, which comes back into the input line as
    // soon as the change is saved.
    play("wait 50\nkey f1\nwait 10\ndouble-click 314 518\nwait 5\nsee Photo...\nkey escape\n" +
         pick("700 463", "Forward to...") + twice + "see Choose destination\nkey escape\nwait 5\n" +
         "click Write a message...\ntype half a text\n" + pick("700 463", "Edit") + "type Really.\n" + twice +
         "see Really.\nsee half a text\nclose\n");
    // Had the half text been sent, it would be the newest message here instead of the edited one.
    EXPECT_TRUE(datacentre.command("history nora otto 1").front().ends_with("Really."));
}

TEST_F(window_actions, go_by_the_main_list_in_a_folder)
{
    const std::string garden = "100 60\n";
    const std::string evening = "100 100\n";
    const std::string workshop = "100 150\n";
    // In the folder Garden club is pinned and the Amiga evening isn't; in the main list it is the
    // other way round, and the Workshop is archived. A menu that went by the folder would offer
    // Unpin for the first and Pin for the second, and the script's clicks would find no such item.
    play(R"(
        tell as nora messages.updateDialogFilter(id: 2, filter: dialogFilter(id: 2, title: textWithEntities(text: "Groups"), groups: true, pinned_peers: [inputPeerChat(chat_id: 2001)]))
        tell as nora messages.toggleDialogPin(pinned: true, peer: inputDialogPeer(peer: @amigaevening))
        tell as nora folders.editPeerFolders(folder_peers: [inputFolderPeer(peer: @workshop, folder_id: 1)])
        wait 60
        key amiga .
        wait 5
    )" + pick(garden, "Pin") +
         "see Pinned to the top\ntell chats nora\nhear Garden club, pinned\n" + pick(evening, "Unpin") +
         "see Unpinned\ntell chats nora\nhear Amiga evening, 2 unread\n" + pick(workshop, "Unarchive") +
         "see Back in your chats\nsee Folder: Groups\nclose\n");
    // The whole line is compared, so neither an archived mark may be left behind the title nor the
    // four unread messages be lost.
    EXPECT_EQ("Workshop, 4 unread", datacentre.command("chats nora").back());
}

TEST_F(window_actions, mute_here_for_as_long_as_they_say)
{
    const std::string script = "tell script account.updateNotifySettings ";
    const std::string lost = script + "close\n";
    // First Telegram refuses, so the chat is muted on this machine alone. Then two answers get
    // lost, one for the first try and one for its repetition, and nobody knows the outcome. Either
    // way the menu has to offer Unmute during the hour and Mute... again after it.
    play(script + "error 420 FLOOD_WAIT_9\n" + pick("Grüße aus", "Mute...") +
         "answer For 1 hour\nwait 5\nsee Muted on this machine only\n" + right_click("Grüße aus") +
         "see Unmute\nkey escape\nwait 36000\n" + right_click("Grüße aus") + "see Mute...\nkey escape\n" +
         // Telegram may have done it. This time it hasn't.
         lost + lost + pick("Grüße aus", "Mute...") + "answer For 1 hour\nwait 5\nsee Not confirmed\nwait 200\n" +
         right_click("Grüße aus") + "see Unmute\nkey escape\nwait 36000\n" + right_click("Grüße aus") +
         "see Mute...\nclose\n");
}

TEST_F(window_actions, unpin_what_is_pinned_wherever_it_stands)
{
    // Before the others: the chat with the latest message opens by itself.
    datacentre.command("as mira messages.updatePinnedMessage(silent: true, peer: @workshop, id: 5)");
    std::vector<std::string> ids;
    for (int i = 1; i <= 10; ++i) {
        // The full stop matters: the script looks for Note 1. and would otherwise find it in Note
        // 10 as well.
        ids.push_back(datacentre.command("say mira amigaevening Note " + std::to_string(i) + '.').front());
        datacentre.command("as mira messages.updatePinnedMessage(silent: true, peer: @amigaevening, id: " + ids.back() +
                           ")");
    }
    // Note 1 is the oldest of ten pins, so the menu can't go by the newest one alone. Note 2,
    // ids[1], is unpinned by another device while the window is open, and its menu has to offer
    // Pin afterwards. The last message stands in a topic of the Workshop, not in the chat as a
    // whole.
    play("wait 20\nresize 820 1400\nwait 20\n" + pick("Note 1.", "Unpin") + "see Unpinned\n" + pick("Note 1.", "Pin") +
         "answer Pin quietly\nwait 5\nsee Pinned for everyone\n" +
         // On another device.
         "tell as mira messages.updatePinnedMessage(unpin: true, peer: @amigaevening, id: " + ids[1] + ")\nwait 40\n" +
         pick("Note 2.", "Pin") + "answer Cancel\nclick Workshop\nwait 5\nclick Soldering\nwait 10\n" +
         pick("small pads?", "Unpin") + "see Unpinned\nclose\n");
}

// What was found or told stands in one of them.
TEST_F(window_actions, lead_to_the_topic_of_a_message)
{
    // The length of the text serves as its random_id, 9 for "A new tip", so two texts of the same
    // length in one test would get the same.
    const auto write = [](const std::string& text, int topic) {
        return "tell as mira messages.sendMessage(peer: @workshop, message: \"" + text +
               "\", random_id: " + std::to_string(text.size()) +
               ", reply_to: inputReplyToMessage(reply_to_msg_id: " + std::to_string(topic) + "))\nwait 40\n";
    };
    play(R"(
        wait 20
        key amiga g
        type small pads
        key return
        wait 10
        click Which tip
        wait 10
        see Found - another hit, or ESC ends the search
        see Soldering
        close
    )");
    // With the window inactive the message is announced in a pop-up, and a click there has to lead
    // into the topic. The older question about the pads shows that its other messages are there
    // too.
    play("wait 20\ndeactivate\nwait 30\n" + write("A new tip", 3) + R"(
        window pop-up
        press left 10 10
        window
        wait 10
        see Soldering
        see Which tip for the small pads?
        see A new tip
        close
    )");
}

// Picks this and that in the menus of his chats, while another device does the same and answers get lost.
class restless_user : public window_actions {
protected:
    struct choice {
        const char* item;
        const char* method;
        const char* status;  // the beginning of what it says
        const char* word;    // behind the chat's title among the world's chats
        // True if the item gives one more chat the word, false if it takes the word from one.
        bool sets;
    };
    // The words keep their comma, so that a chat's title can't be counted by accident. A mute on
    // this machine only has another status than the one here and is passed over.
    static constexpr std::array choices{
        choice{"Pin", "messages.toggleDialogPin", "Pinned to the top", ", pinned", true},
        choice{"Unpin", "messages.toggleDialogPin", "Unpinned", ", pinned", false},
        choice{"Archive", "folders.editPeerFolders", "Archived", ", archived", true},
        choice{"Unarchive", "folders.editPeerFolders", "Back in your chats", ", archived", false},
        choice{"Mark as unread", "messages.markDialogUnread", "Marked as unread", ", marked", true},
        choice{"Mute...", "account.updateNotifySettings", "Muted for 1 hour, on", ", muted", true},
    };

    // The limit must not be 0.
    std::size_t below(std::size_t limit) { return random() % limit; }
    template <class list>
    const auto& any_of(const list& all)
    {
        return all[below(std::size(all))];
    }

    // Its output ends with "Sorvane" three times: behind the chats before and after, and behind the status.
    std::string step()
    {
        static constexpr std::array elsewhere{
            "as nora messages.toggleDialogPin(pinned: true, peer: inputDialogPeer(peer: @otto))",
            "as nora messages.toggleDialogPin(peer: inputDialogPeer(peer: @mira))",
            "as nora folders.editPeerFolders(folder_peers: [inputFolderPeer(peer: @garden, folder_id: 0)])",
            "as nora messages.markDialogUnread(peer: inputDialogPeer(peer: @harbournews))", "say mira nora Ahoy"};
        static constexpr std::array lists{"", "key amiga .", "try click Archived chats", "try click Back to chats"};
        static constexpr std::array trouble{"answer", "foreign answer; close", "close", "error 420 FLOOD_WAIT_3"};
        const choice& picked = any_of(choices);
        // Six rows, 45 apart: the pointer goes to a height between 60 and 285.
        const std::string row = "100 " + std::to_string(60 + 45 * below(6));
        // The trouble is set before the first look at the chats, and the wait of 100 lets the
        // change from elsewhere settle first. What differs between the two lists is then his own
        // doing.
        return std::string("tell ") + any_of(elsewhere) + '\n' + any_of(lists) + "\nwait 100\ntell script " +
               picked.method + ' ' + any_of(trouble) + "\ntitles\ntell chats nora\ntitles\n" + right_click(row) +
               "try click " + picked.item +
               "\nwait\ntry answer For 1 hour\nwait 2\ntell chats nora\ntitles\nstatus\ntitles\nkey escape\nwait\n";
    }

    // How many chats have the word.
    static std::ptrdiff_t count(const std::vector<std::string>& chats, std::string_view word)
    {
        return std::ranges::count_if(chats, [word](const std::string& line) { return line.find(word) != line.npos; });
    }

    // Seeded by the test before the first step, so that one seed gives one script.
    std::mt19937 random;
};

TEST_F(restless_user, is_told_what_is_so)
{
    // GoogleTest's seed is 0 unless the tests are shuffled, so a plain run repeats itself. A
    // shuffled one can be repeated with its seed.
    random.seed(static_cast<unsigned>(testing::UnitTest::GetInstance()->random_seed()));
    std::string script =
        "tell as nora messages.updateDialogFilter(id: 2, filter: dialogFilter(id: 2, title: textWithEntities(text: "
        "\"Groups\"), groups: true))\nresize 900 900\nwait 100\n";
    for (int i = 0; i < 80; ++i)
        script += step();
    std::istringstream output(play(script + "close\n"));
    // One part is there from the start, so that back() is valid for lines before the first title.
    std::vector<std::vector<std::string>> parts(1);
    for (std::string line; std::getline(output, line);)
        if (line.starts_with("Sorvane"))
            parts.emplace_back();
        else
            parts.back().push_back(line);
    int seen = 0;
    // A status equal to the one before may just be the old one still standing there, so such a
    // step isn't judged. The exchange comes first in the condition and so happens for skipped
    // steps too.
    std::string status_before;
    // Each step prints four titles and so ends four parts: what came before, the chats before, the
    // chats after and the status. With 80 steps there are 321 parts, and the last i is 316.
    for (std::size_t i = 0; i + 4 < parts.size(); i += 4) {
        const std::vector<std::string>& before = parts[i + 1];
        const std::vector<std::string>& after = parts[i + 2];
        const std::string status = parts[i + 3].empty() ? "" : parts[i + 3].back();
        const auto said = std::ranges::find_if(choices, [&](const choice& c) { return status.starts_with(c.status); });
        // The menu may not have had the item.
        if (std::exchange(status_before, status) == status || said == choices.end())
            continue;
        ++seen;
        // If one chat was pinned before and the status says "Pinned to the top", two have to be
        // pinned now; after "Unpinned" there must be none.
        EXPECT_EQ(count(before, said->word) + (said->sets ? 1 : -1), count(after, said->word)) << status;
    }
    // Most items aren't in the menu that he opens, or change nothing.
    EXPECT_GE(seen, 2);
}
