// Whole days at the window, on both sides: what Nora does and sees, and what becomes of it among the others.
#include <algorithm>
#include <chrono>
#include <filesystem>

#include "own_desk.hpp"

namespace {

// pick writes script lines for Nora's side, and texts_of asks the datacentre what one of the
// others has.
class evening : public own_desk {
protected:
    static std::string pick(const std::string& place, const std::string& item)
    {
        // The place is a piece of text on the screen, and the item belongs to the menu that the
        // right-click brings up, so the order of the three lines matters.
        return "move " + place + "\nright-click " + place + "\nclick " + item + '\n';
    }

    // What a chat's people have read there, the oldest first.
    std::vector<std::string> texts_of(const std::string& reader, const std::string& chat)
    {
        // At most a hundred lines, the newest first, which is why they are turned round below.
        std::vector<std::string> texts = datacentre.command("history " + reader + ' ' + chat + " 100");
        // Cuts the first word and its space. In a line without a space find gives npos, npos + 1
        // wraps to 0, and nothing is erased.
        for (std::string& text : texts)
            text.erase(0, text.find(' ') + 1);
        std::ranges::reverse(texts);
        return texts;
    }
};

}  // namespace

TEST_F(evening, begins_with_an_empty_drawer_and_has_all_that_people_do_in_chats)
{
    // Without this file the program has to sign in, so the script passes through the code and the
    // password set in the next line.
    std::filesystem::remove("telegram-auth.bin");
    datacentre.command("password nora open barley");
    for (int i = 1; i <= 90; ++i)
        datacentre.command("say otto garden Row " + std::to_string(i) + " of the vegetable patch");
    // The ninety rows push the question about the tomatoes far up, and the waits between the turns
    // of the wheel leave time to fetch older messages. The return after @ott only completes the
    // name, so the next text joins the same message and the second return sends both.
    play(R"(
        see 3. Point the phone at this code
        wait
        type p+999 662 0001
        key return
        see Code sent in Telegram on your phone (5 digits)
        type 22222
        key return
        type open barley
        key return
        see Live - F1-F10 chats, Ctrl+Q quits

        move 500 300
        wheel up 100
        wait 5
        wheel up 100
        wait 5
        wheel up 100
        wait 5
        see Who waters the tomatoes this week?

        click Write a message...
        type They are in, @ott
        key return
        type and who helps
        key return
        wait 30
    )" + pick("and who helps", "Edit") +
         "type ?\nkey return\n" +  //
         pick("Row 88 of", "Reply") + "type I do\nkey return\nwait 30\n" + pick("Row 88 of", "React") +
         "click 440 265\nsee Reaction sent\n" +  //
         pick("Row 89 of", "Forward to...") + "type mira\nkey return\nsee Forwarded to Mira\nwait 30\n" +
         // As in any other chat, the newest message stands in the list.
         "see You: Row 89\n" +  //
         pick(": Row 88 of", "Delete") + "answer Delete\n" + R"(
        tell as otto messages.sendMedia(peer: @garden, media: inputMediaPoll(poll: poll(id: 0, question: textWithEntities(text: "What do we plant now?"), answers: [pollAnswer(text: textWithEntities(text: "Leeks"), option: x"30"), pollAnswer(text: textWithEntities(text: "Peas"), option: x"31")])), message: "", random_id: 77)
        wait 40
    )" + pick("What do we plant now?", "Vote...") +
         R"(
        click Peas
        see 100% Peas (your vote)

        key amiga s
        type hedgehog
        key return
        key return
        wait 2
        see Mind the hedgehog behind the shed!
        key escape

        click Workshop
        wait 5
        click Soldering
        wait 2
        key return
        type The thin one
        key return
        key escape
        double-click Back to the chat list
        wait 2
        click The ferry runs
        wait 5
    )" + pick("The ferry runs every half hour again.", "Comments") +
         R"(
        wait 5
        key return
        type Even in winter?
        key return
        key escape
    )" + pick("Jonas: I have two", "Archive") +
         "see Archived\n" +                                                   //
         pick("You: Row 89", "Mute...") + "answer For 1 hour\nsee Muted\n" +  //
         pick("Yes, in the box", "Block...") + "answer Block\nsee Blocked on Telegram\n" + R"(
        deactivate
        wait 30
        tell say otto garden Good night!
        wait 30
        window pop-up
        see Otto Brandt: Good night!
        press left 10 10
        window
        wait 5
        see 100% Peas (your vote)
        see Good night!
        close
    )");
    const std::vector<std::string> garden = texts_of("mira", "garden");
    // Counted from 0, entry 93 of 96 is Nora's own message with two more after it. It holds the
    // completed name and the question mark added by Edit.
    ASSERT_EQ(96U, garden.size());
    EXPECT_EQ("Nora: They are in, @ottobrandt and who helps?", garden[93]);
    EXPECT_EQ("Nora: Row 89 of the vegetable patch", texts_of("mira", "nora").back());
    EXPECT_EQ("Nora: The thin one", texts_of("mira", "workshop").back());
    EXPECT_EQ("Nora: Even in winter?", texts_of("jonas", "talk").back());
    const std::vector<std::string> chats = datacentre.command("chats nora");
    // The whole line has to match, so the bare Garden club also means that nothing there is marked
    // as unread.
    for (const char* const chat : {"Mira, muted", "Amiga evening, 2 unread, archived", "Garden club"})
        EXPECT_TRUE(std::ranges::find(chats, chat) != chats.end()) << chat;
}

// The link is lost for hours, the window is an icon for hours, and Nora goes on with what she had begun.
TEST_F(evening, loses_no_message_and_no_draft_whatever_the_link_does)
{
    // The waits are in seconds: 18000 is five hours without a link, 36000 ten hours as an icon.
    // The send without an answer leaves On my_way in the composer and later as a draft in the
    // list, until a return with a working link sends it.
    const std::string shown = play(R"(
        wait 20
        click Grüße aus
        wait 5
        key return
        type Hello
        key return
        type On my
        tell say mira nora Are you coming?
        tell link lost
        tell say mira nora Hello?
        wait 18000
        type _way
        see On my_way
        key return
        see Not confirmed: check the chat before resending
        see On my_way
        click You: Yes, in the box
        wait
        see No answer from Telegram
        tell say otto garden The beans are up
        tell link works
        wait 700
        see Draft: On my_way
        see Did you find the manual?

        iconify
        wait 36000
        tell hang_up
        tell say mira nora Good evening
        tell say otto nora Bring the spade
        wait 30
        window pop-up
        see Bring the spade
        press left 10 10
        window
        wait 10
        see Yes, in the box with the joysticks.
        click Draft: On my_way
        wait 10
        key return
        key return
        wait 40
        see You: On my_way
        texts
        close
    )");
    // Each once, in the order in which they were written.
    const std::vector<std::string> written{"Grüße aus Izmir", "Hello",        "Are you coming?",
                                           "Hello?",          "Good evening", "On my_way"};
    std::size_t end = 0;
    for (const std::string& text : written) {
        // The newlines on both sides make it a whole line, so Hello isn't found in Hello?.
        const std::size_t begin = shown.find('\n' + text + '\n', end);
        ASSERT_NE(shown.npos, begin) << text << " isn't in\n" << shown;
        // One step on, this line can't be found again, while the newline at its end can still
        // begin the next one.
        end = begin + 1;
        EXPECT_EQ(shown.npos, shown.find('\n' + text + '\n', end)) << text;
    }
    // The datacentre has İzmir and the wave where the window's line ends in Izmir, so the two
    // sides need their own lists.
    EXPECT_EQ((std::vector<std::string>{"Mira: Grüße aus İzmir 🌊", "Nora: Hello", "Mira: Are you coming?",
                                        "Mira: Hello?", "Mira: Good evening", "Nora: On my_way"}),
              texts_of("mira", "nora"));
}

TEST_F(evening, keeps_no_key_waiting_for_a_dead_link)
{
    // The window asks for news meanwhile, and nothing comes back.
    play_live([](std::ostream& line) {
        // The flush hands the lines over while the program runs; without it they could lie in the
        // stream during the sleep, and the keys would miss the time of the dead link.
        line << "wait 20\nkey return\ntype On\ntell link dead\nwait 200\n" << std::flush;
        std::string text = "On";
        for (const char* const typed : {"_my", "_way"}) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1500));
            // text grows with what is typed: the window has to show On_my, then On_my_way, both
            // before the link works again.
            line << "now type " << typed << "\nnow see " << (text += typed) << '\n' << std::flush;
        }
        line << "now tell link works\nnow close\n";
    });
}
