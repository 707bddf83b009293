// Each text that Nora types is where it has to be: in the composer, as its chat's draft, or sent, once.
#include <algorithm>

#include "own_desk.hpp"

namespace {

// These tests drive a window with a script and then ask the data centre what arrived, so a text
// that was merely drawn doesn't count as sent.
class writing_window : public own_desk {
protected:
    // What she wrote to Mira, the latest first.
    std::vector<std::string> sent(std::size_t count)
    {
        std::vector<std::string> texts;
        // The first word of a history line is cut off, which leaves the sender and the text, such
        // as "Nora: First". A line without a blank would stay whole, because npos + 1 is 0.
        for (const std::string& line : datacentre.command("history mira nora " + std::to_string(count)))
            texts.push_back(line.substr(line.find(' ') + 1));
        return texts;
    }
};

}  // namespace

TEST_F(writing_window, takes_what_is_typed_beside_a_message_for_another_one)
{
    // The answers that come a second late give her time to type the next text while the one before
    // is still on its way. First and Second go out, Third is refused when Fourth is already typed,
    // and Fourth still goes. Up then walks back from Half a through Fourth to Third, and escape
    // brings back the unfinished text.
    play(R"(
        click Grüße aus
        wait 5
        key return
        type First
        tell script messages.sendMessage wait 1000; answer
        key return
        now type Second
        wait 2
        see Second
        key return
        type Third
        tell script messages.sendMessage wait 1000; error 400 PEER_FLOOD
        key return
        now type Fourth
        wait 2
        key return
        wait 2
        type Half a
        key up
        see Fourth
        key up
        see Third
        key escape
        see Half a
        key up
        click Yes, in the box
        wait 5
        close
    )");
    // Asking for three shows the gap: the refused Third would stand between Fourth and Second if
    // it had been sent.
    EXPECT_EQ((std::vector<std::string>{"Nora: Fourth", "Nora: Second", "Nora: First"}), sent(3));
    const std::vector<std::string> chats = datacentre.command("chats nora");
    // The list writes a line break as a backslash and an n, so the backslash is doubled here. The
    // refused text comes first and what was typed later goes on a line below it.
    const auto has_both = [](const std::string& chat) { return chat.ends_with("draft: Third\\nHalf a"); };
    // Exactly one chat may have this draft. Two would mean that it was saved for another chat as
    // well.
    EXPECT_EQ(1, std::ranges::count_if(chats, has_both));
}

TEST_F(writing_window, does_nothing_behind_a_question_but_write_what_was_typed_beside_it)
{
    // What brings a question up and what ends it. The same steps run between the two for each of
    // them.
    struct question {
        std::string opens;
        std::string answer;
    };
    // These steps go to the main window while the question is open. The "!" has to be written, but
    // return, escape, f3, ctrl q and close must do nothing there. Had return sent the text in the
    // first round, the last check wouldn't find it in one piece.
    const std::string beside = R"(
        wait
        window Sorvane
        click 450 518
        type !
        key return
        key escape
        key f3
        key ctrl q
        close
    )";
    std::string script = "click Garden club\nwait 5\nclick Write a message...\ntype Half a thought\n";
    for (const question& each : {question{"menu Sorvane About...", "answer OK"},
                                 question{"menu Chats \"Create poll...\"", "window Create poll\nkey escape"},
                                 question{"move 1 1\nwait 2\nkey amiga f\nwait\nmenu Sorvane Quit", "file"}})
        script += each.opens + beside + each.answer + "\nwindow\nwait 5\n";
    // Each of the three questions adds one "!". The return that follows shows that the window
    // sends again once the last question is gone.
    play(script + "see Half a thought!!!\nkey return\nwait 5\nclose\n");
    EXPECT_TRUE(datacentre.command("history nora garden 1").front().ends_with("Nora: Half a thought!!!"));
}

TEST_F(writing_window, sends_a_draft_that_stands_there_by_a_double_click)
{
    // The draft is saved through the server, so it gets into the composer without a key pressed in
    // this window.
    datacentre.command("as nora messages.saveDraft(peer: @mira, message: \"Half a thought\")");
    play("click Half a thought\nwait 5\ndouble-click Send\nwait 5\nclose\n");
    EXPECT_EQ("Nora: Half a thought", sent(1).front());
}

TEST_F(writing_window, sends_nothing_where_return_is_held_a_little_too_long)
{
    datacentre.command("as nora messages.saveDraft(peer: @mira, message: \"Half a thought\")");
    // One press and two repeats are a key that is held. The press may act, but its repeats must
    // not act on what the press has just brought up.
    const std::string held = "key return\nrepeat return\nrepeat return\nwait 5\n";
    // The first held return opens the chat and must leave its draft alone. The next one takes the
    // name offered for "@mi" and must not send the text, the third answers the About box, and the
    // last one sends.
    play("wait 50\nmove 100 200\nkey down\n" + held + "see Half a thought\nkey f1\nwait 5\n" +
         "click Write a message...\ntype For @mi\nwait 5\n" + held + "menu Sorvane About...\n" + held +
         "repeat escape\nkey shift return\nrepeat shift return\ntype and Otto\n" + held + "close\n");
    // The latest message is still Mira's own, so the draft wasn't sent when its chat was opened.
    EXPECT_EQ("Mira: Grüße aus İzmir 🌊", sent(1).front());
    const std::vector<std::string> garden = datacentre.command("history nora garden 2");
    // The two line breaks come from shift return and its repeat: a repeat counts where it writes,
    // but not where it would send.
    EXPECT_TRUE(garden[0].ends_with("Nora: For @miraunsal \\n\\nand Otto")) << garden[0];
    // Mira's message stands right before Nora's, so the held return sent hers once.
    EXPECT_TRUE(garden[1].ends_with("Mira: Mind the hedgehog behind the shed!")) << garden[1];
}

TEST_F(writing_window, puts_the_cursor_where_the_user_saw_it_go)
{
    std::string text;
    // Each word brings its own blank in front, which also separates the text from the command
    // "type".
    for (int word = 100; word < 260; ++word)
        text += " w" + std::to_string(word);
    play("click Grüße aus\nwait 5\nclick Write a message...\ntype" + text + R"(
        key up
        key up
        key up
        key up
        key up
        key up
        click Search
        click w199 w200 w201 w202 w203 w204 w205 w206 w207
        type X
        key return
        wait 5
        close
    )");
    // The click lands in the middle of the line it names. That line has nine words of four
    // letters, 44 characters with the blanks, so the middle is at 22. The word w203 starts at 20,
    // and the X goes in behind its "w2".
    EXPECT_NE(std::string::npos, sent(1).front().find("w202 w2X03 w204"));
}

TEST_F(writing_window, keeps_what_is_typed_without_a_pause_when_the_program_is_killed)
{
    std::string words;
    // The words are never sent and there is no long pause between them, so a draft that is saved
    // only when the typing stops would be lost in the crash.
    for (int i = 1; i <= 30; ++i)
        words += "type w" + std::to_string(i) + ".\nwait 4\n";
    play("key f2\nwait 5\nkey return\n" + words + "crash\n");
    // Only the first words are asked for, as the last ones may have been typed after the latest
    // save.
    play("key f2\nwait 5\nsee w1.w2.w3.\nclose\n");
}

TEST_F(writing_window, has_nothing_left_of_a_message_that_went_out_before_a_crash)
{
    play("key f2\nwait 5\nkey return\ntype On my way\nkey return\nwait\ncrash\n");
    EXPECT_EQ((std::vector<std::string>{"Nora: On my way"}), sent(1));
    // The hint of an empty composer is back, so the draft saved while she typed was removed in
    // time and can't be sent a second time.
    play("key f2\nwait 5\nsee Write a message...\nclose\n");
}

// What the window can't show stays between two changes, too, and before an emoticon that becomes an emoji.
TEST_F(writing_window, mends_two_words_of_a_message_and_leaves_the_others_as_they_were)
{
    const auto left = [](int times) {
        std::string keys;
        for (int i = 0; i < times; ++i)
            keys += "key left\n";
        return keys;
    };
    // The cursor starts at the end. Six steps left pass " :)" and "rld", so the o makes "world".
    // The window shows € as EUR, which takes three steps: the 22 characters back to "hel" need 24,
    // and there the l makes "hello".
    play(
        "tell say nora mira helo from Łódź, 10 € – wrld :)\nkey f2\nwait 40\nmove - wrld\nright-click - wrld\nclick "
        "Edit\nwait\n" +
        left(6) + "type o\n" + left(24) + "type l\nkey return\nwait 5\nclose\n");
    const std::string edited = sent(1).front();
    // The € and the long dash have to come back as they were written, not as the EUR and the plain
    // dash that the window shows. The end is checked by itself because the emoticon leaves as
    // something else.
    EXPECT_TRUE(edited.starts_with("Nora: hello from Łódź, 10 € – world ")) << edited;
    EXPECT_FALSE(edited.ends_with(":)"));
}

TEST_F(writing_window, joins_nothing_to_a_draft_that_may_have_arrived_before_it_was_refused)
{
    // The message arrives, but its answer is lost on both tries, so Once stays in the composer.
    // The next try is refused while Second is being typed. Joining the two then would send Once
    // again inside another message.
    play(R"(
        click Grüße aus
        wait 5
        key return
        type Once
        tell script messages.sendMessage foreign answer; close
        tell script messages.sendMessage foreign answer; close
        key return
        wait 9
        see Once
        tell script messages.sendMessage wait 1000; error 400 PEER_FLOOD
        key return
        now type Second
        wait 5
        click Yes, in the box
        wait 5
        click Second
        wait 5
        key return
        key return
        wait 5
        close
    )");
    // Joined, they would be a single message with a line break in it.
    EXPECT_EQ((std::vector<std::string>{"Nora: Second", "Nora: Once"}), sent(2));
}

// What had no answer is a message of its own, and the next one says nothing of it.
TEST_F(writing_window, loses_nothing_behind_which_the_user_typed_on)
{
    // Both rounds write to the same chat, so each has a word of its own to tell its messages from
    // those of the other.
    for (const bool arrives : {false, true}) {
        SCOPED_TRACE(arrives);
        // With "foreign answer" the message arrives and only the answer is lost. With "close"
        // alone it doesn't arrive at all. The window sees the same in both cases.
        const std::string lost = arrives ? "foreign answer; close" : "close";
        const std::string word = arrives ? "Second" : "First";
        play(R"(
            wait 20
            key f2
            wait 5
            key return
            type )" +
             word + R"( one
            tell script messages.sendMessage wait 1000; )" +
             lost + "\ntell script messages.sendMessage " + lost + R"(
            key return
            now type )" +
             word + R"( two
            now key return
            wait
            see Not confirmed: check the chat before resending
            type Half
            wait 30
            close
        )");
        // It isn't there, or stands before what was typed on.
        play("wait 20\nkey f2\nwait 20\nkey return\nkey return\nwait 10\nclose\n");
        // If the text arrived, Half is a message of its own behind the other two. If not, the
        // unconfirmed text is still in the draft, gets Half on the line below and goes out behind
        // the one that was typed later.
        const std::string before = "Nora: " + word;
        if (arrives)
            EXPECT_EQ((std::vector<std::string>{"Nora: Half", before + " two", before + " one"}), sent(3));
        else
            EXPECT_EQ((std::vector<std::string>{before + " one\\nHalf", before + " two"}), sent(2));
    }
}

// One part of a file may be on its way for longer than two changes take.
TEST_F(writing_window, leaves_other_letters_as_they_were_also_beside_a_transfer)
{
    const std::string left = "now key left\n";
    write_file("map.txt", "N");
    // The slow answer keeps the transfer going while the letters are typed. From behind the b,
    // four steps left pass the b and the three letters of EUR, so the a lands between the 1 and
    // the €.
    play(
        "tell say nora mira Greetings from Łódź, all for 1€\nkey f2\nwait 40\nmove for 1EUR\nright-click for "
        "1EUR\nclick Edit\nwait\n"
        "tell script upload.saveFilePart wait 3000; answer boolTrue()\ndrop map.txt\nnow see (ESC cancels)\nnow type "
        "b\n" +
        left + left + left + left + "now type a\nwait 20\nkey return\nwait 5\nclose\n");
    // The file may be the latest message, so the edited one is looked for among the last two.
    const std::vector<std::string> all = sent(2);
    EXPECT_NE(all.end(), std::ranges::find(all, "Nora: Greetings from Łódź, all for 1a€b")) << all[0] << all[1];
}

TEST_F(writing_window, moves_up_in_a_text_before_it_recalls_another_one)
{
    // "and another" is longer than "One line", so up puts the cursor at the end of the first line
    // and the X goes there. On the top line, another up must leave the text as it is.
    play(R"(
        click Grüße aus
        wait 5
        key return
        type One line
        key shift return
        type and another
        key up
        type X
        see One lineX
        key up
        see One lineX
        close
    )");
}

TEST_F(writing_window, has_the_rest_of_a_long_text_after_a_crash)
{
    const std::string first(3000, 'a');
    const std::string second(3000, 'b');
    // The text of 6001 characters is too long for one message and is divided at its blank. The
    // first half is confirmed. The second arrives, but has no answer when the program crashes.
    play("click Gr\u00FC\u00DFe aus\nwait 5\nkey return\ntype " + first + ' ' + second + R"(
        tell script messages.sendMessage answer
        tell script messages.sendMessage foreign answer; close
        tell script messages.sendMessage foreign answer; close
        key return
        wait
        crash
    )");
    EXPECT_EQ((std::vector<std::string>{"Nora: " + second, "Nora: " + first}), sent(2));
    // It may not have arrived, and so it stands there still.
    play("wait 20\nclick Mira\nwait 5\nkey return\nsee bbbb\nkey return\nwait 5\nclose\n");
    // The half that stood there was sent again, yet the chat has it once. A copy would push the
    // first half out of these two lines.
    EXPECT_EQ((std::vector<std::string>{"Nora: " + second, "Nora: " + first}), sent(2));
}
