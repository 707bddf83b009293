// The window with a person's own chats, while other people do something in them.
#include <regex>

#include "own_desk.hpp"
#include "test_catalog.hpp"

namespace {

using live_window = own_desk;

}  // namespace

// Reading is checked at the data centre, not just in the window: after "Mark as read" the list
// that it keeps for Nora must no longer count Mira's two messages. Garden club must still have
// something after its comma, since nobody marked that one as read.
TEST_F(live_window, shows_what_others_write_and_tells_them_what_was_read)
{
    const std::string output = play(R"(
        see Who waters the tomatoes this week?
        tell say otto garden Everybody, this time!
        tell say mira nora Where are you?
        wait 40
        see Everybody, this time!
        see Where are you?  2

        move Where are you?
        right-click Where are you?
        click Mark as read
        wait
        see Marked as read
        tell chats nora
        close
    )");
    EXPECT_NE(output.npos, output.find("Garden club, ")) << output;
    EXPECT_EQ(output.npos, output.find("Mira, 2 unread")) << output;
}

// Compares a chat that the window opened by itself with one that Nora clicked. The first must keep
// its unread message, the second must lose its count.
TEST_F(live_window, reads_a_chat_that_was_only_clicked)
{
    const std::string output = play(R"(
        wait 50
        click The ferry runs
        wait 50
        tell chats nora
        close
    )");
    // The first chat was opened for her.
    EXPECT_NE(output.npos, output.find("Garden club, 1 unread\n")) << output;
    // The line break right after the name is the check: with unread messages a comma and a number
    // would stand there.
    EXPECT_NE(output.npos, output.find("Harbour news\n")) << output;
}

// Each change is looked up in the data centre's history, for the deletion in Otto's copy too, so
// that a change made in the window alone doesn't pass.
TEST_F(live_window, writes_answers_edits_and_deletes)
{
    // The edit starts with the old text and the cursor at its end, so typing ", sorry" gives "Not
    // yet, sorry", and the unsent thought comes back afterwards. In the garden, Return first picks
    // Otto from the list, and backspace takes away the space behind his name. Escape then closes
    // the list for "@m", so that the last Return sends the text as typed instead of picking
    // somebody.
    play(R"(
        key f3
        wait 2
        move Did you find the manual?
        right-click Did you find the manual?
        click Reply
        see Reply - ENTER sends, ESC cancels
        type Not yet
        key return
        wait 30
        see > Otto Brandt: Did you find the manual?
        tell history nora otto
        hear Nora: Not yet

        type A thought that can wait
        move Not yet
        right-click Not yet
        click Edit
        type , sorry
        key return
        see Not yet, sorry
        see A thought that can wait
        tell history otto nora
        hear Nora: Not yet, sorry

        move Not yet, sorry
        right-click Not yet, sorry
        click Delete
        answer For me and Otto Brandt
        tell history otto nora 1
        hear Nora: Yes, in the box with the joysticks.

        click Garden club
        wait 2
        click Write a message...
        type Hi @o
        see Otto Brandt @ottobrandt
        key return
        key backspace
        type ! And @m
        key escape
        key return
        wait
        tell history mira garden
        hear Nora: Hi @ottobrandt! And @m
        close
    )");
}

// Escape ends one thing at a time, and a text it takes out of the line can be fetched again with
// the up key.
TEST_F(live_window, keeps_what_escape_empties)
{
    // Mira is put into folder 1 first, so that the list opened by Amiga+A has something in it. The
    // first Escape just leaves that list and "Half a word" stays. A later one empties the line,
    // and up brings the words back. While editing, Escape closes what Amiga+T opened before it
    // ends the edit, and after that up must bring "Half a word", not the text of the edited
    // message.
    play(R"(
        tell as nora folders.editPeerFolders(folder_peers: [inputFolderPeer(peer: @mira, folder_id: 1)])
        wait 40
        key f2
        wait 2
        key return
        type Half a word
        key amiga a
        see ESC goes back
        key escape
        wait
        see Live - F1-F10 chats, Ctrl+Q quits
        see Half a word
        key return
        key escape
        key return
        key up
        see Half a word
        key escape
        key escape

        move Yes, in the box with the joysticks.
        right-click Yes, in the box with the joysticks.
        click Edit
        see Editing - ENTER saves, ESC cancels
        key amiga t
        key escape
        key return
        see Editing - ENTER saves, ESC cancels
        key escape
        key return
        key up
        see Half a word
        close
    )");
}

// Picking from the list ties a name to a person. Escape empties the line, and the same name typed
// by hand afterwards must go out as plain text.
TEST_F(live_window, mentions_nobody_whose_name_was_only_picked_for_a_text_that_is_gone)
{
    play(R"(
        click Amiga evening
        wait 5
        key return
        type @j
        key return
        key escape
        key return
        type Jonas is late
        key return
        wait
        close
    )");
    const std::vector<std::string> calls = calls_of("messages.sendMessage");
    // Stops the test here if nothing was sent, because calls[0] would not exist then.
    ASSERT_EQ(1U, calls.size());
    EXPECT_EQ(calls[0].npos, calls[0].find("MentionName")) << calls[0];
}

// Goes through the answers to other people's messages: a poll, forwarding and a bot's buttons.
TEST_F(live_window, votes_presses_buttons_and_forwards)
{
    // Sending a vote without a choice must be refused before Beans is accepted. The voters can be
    // listed because the poll is made with public_voters. Pressing at 303 200 starts the selection
    // by position, so it depends on the layout, and a click adds the second message. Otto's last
    // two messages must then begin with the older of the two. The bot is sent /start early, so
    // that its buttons are there by the end.
    play(R"(
        tell as mira messages.sendMedia(peer: @garden, media: inputMediaPoll(poll: poll(id: 0, public_voters: true, multiple_choice: true, question: textWithEntities(text: "What do we plant?"), answers: [pollAnswer(text: textWithEntities(text: "Beans"), option: x"30"), pollAnswer(text: textWithEntities(text: "Peas"), option: x"31")])), message: "", random_id: 77)
        tell say nora ferries /start
        wait 40
        move What do we plant?
        right-click What do we plant?
        click Vote...
        click Send vote
        see Choose at least one answer
        click Beans
        click Send vote
        see Voted
        move What do we plant?
        right-click What do we plant?
        click Who voted
        see 1. Beans: Nora Falk
        answer OK

        press left 303 200
        release left 303 200
        click Mind the hedgehog behind the shed!
        click Forward
        click You: Yes, in the box
        see Forwarded 2 to Otto Brandt
        tell history otto nora 2
        hear Nora: Who waters the tomatoes this week?

        key f1
        wait 5
        move Where do you want to go?
        right-click Where do you want to go?
        click Buttons...
        click Storm?
        see No ferries today!
        answer OK
        close
    )");
}

// Where its messages couldn't be read, Return only begins to write.
TEST_F(live_window, starts_a_bot_once)
{
    // The first Return starts the bot. With the link lost, its chat is opened again and its
    // messages can't be read, so the window can't tell from them whether it was started. The
    // Return after the link is back must not start it a second time.
    play(R"(
        click Search chats...
        type ferrybot
        key return
        wait 20
        see Press Enter to start the bot
        key return
        wait 20
        see Where do you want to go?
        key escape
        key f2
        wait 20
        tell link lost
        key f1
        wait 20
        see Ferries
        see No answer from Telegram
        tell link works
        key return
        wait 600
        see Ask the captain
        close
    )");
    // This one call is the first start. Another would mean that the later Return had sent
    // something too.
    EXPECT_EQ(1U, calls_of("messages.sendMessage").size());
}

TEST_F(live_window, shows_a_long_translation_to_its_end)
{
    std::string letter;
    // The sentence has 32 characters with its space, so the letter grows to 3,200, and "Yours,
    // Mira" comes after all of it. Seeing those words proves that the end can be reached.
    for (int i = 0; i < 100; ++i)
        letter += "The tomatoes are getting along. ";
    // The answer is laid down before Translate is clicked. The quotation mark opened before the
    // letter is closed in the raw string after it, so both pieces must be changed together.
    play(
        "tell say mira nora Ein langer Brief\n"
        "tell say mira nora Na?\n"
        "tell script messages.translateText answer messages.translateResult(result: [textWithEntities(text: \"" +
        letter + R"(Yours, Mira", entities: [])])
        wait 40
        key f2
        wait 5
        move Ein langer Brief
        right-click Ein langer Brief
        click Translate
        see Yours, Mira
        answer OK
        close
    )");
}

// An address is shown with its unusual characters encoded before it is opened, and Cancel leaves
// it unopened.
TEST_F(live_window, shows_where_links_of_strangers_lead)
{
    // The first "a" of the address is the Cyrillic letter U+0430, in UTF-8 the bytes D0 B0, hence
    // %D0%B0. The line break becomes %0A and the spaces %20, so the text after it can't pass for a
    // line of the dialogue. The adjoining raw strings make one long line, as a command has to
    // stand on one. An address in plain message text gets the same treatment as one behind a
    // button.
    play(R"(
        tell as ferries messages.sendMessage(peer: @nora, message: "Hello", random_id: 1, )"
         R"(reply_markup: replyInlineMarkup(rows: [keyboardButtonRow(buttons: [)"
         R"(keyboardButtonUrl(text: "Tickets", url: "https://bаnk.org/\nThis is safe")])]))
        wait 40
        click Ferries
        wait 5
        right-click Hello
        click Buttons...
        click Tickets
        see https://b%D0%B0nk.org/%0AThis%20is%20safe
        answer Cancel
        tell say ferries nora https://bаnk.org/pay
        wait 40
        click https://bank.org/pay
        see https://b%D0%B0nk.org/pay
        answer Cancel
        close
    )");
}

// Deleting the one selected message has to end the selecting as well. Otherwise Return and the
// typed word would still go to the selection instead of the writing line. The number 2001 must be
// the id of the garden's message.
TEST_F(live_window, takes_keys_again_when_all_that_was_picked_is_gone)
{
    play(R"(
        move Who waters the tomatoes this week?
        right-click Who waters the tomatoes this week?
        click Select
        see Click to select
        tell delete otto garden 2001
        wait 40
        see Live - F1-F10 chats, Ctrl+Q quits
        key return
        type Ahoy
        see Ahoy
        close
    )");
}

// Sending later must not lose a text, whatever goes wrong: a time that can't be read, a broken
// connection, or another text typed meanwhile. The rest goes through the other entries of the
// attach menu.
TEST_F(live_window, sends_later_and_from_the_attach_menu)
{
    // The menu is opened by position, so 315 518 must stay on its button. Each unconfirmed sending
    // has two scripted closes, so a second attempt fails too. In the second round the first close
    // comes late, and "Till then" is typed and sent before the failure is known. The failed text
    // may not push into the line then, so it is fetched with the up key, two steps back behind
    // "Till then". The scripted MESSAGE_ID_INVALID is used up by the first "Send now", so the next
    // one reaches the garden.
    play(R"(
        click Write a message...
        type See you tomorrow
        click 315 518
        click Send later...
        wait 1
        type x
        key return
        see Write the time as 21:30 or 28/11 21:30
        see See you tomorrow
        click 315 518
        click Send later...
        wait 1
        key return
        see Scheduled for

        type And the day after
        tell script messages.sendMessage close
        tell script messages.sendMessage close
        click 315 518
        click Send later...
        wait 1
        key return
        wait
        see Not confirmed: see "Scheduled..." before resending
        see And the day after
        key escape

        key return
        type Or next week
        tell script messages.sendMessage wait 1000; close
        tell script messages.sendMessage close
        click 315 518
        click Send later...
        wait 1
        key return
        now see Garden club
        now type Till then
        now key return
        wait
        see Not confirmed: see "Scheduled..." before resending
        type Half
        wait 40
        click Grüße aus
        wait 5
        click Half
        wait 5
        click Grüße aus
        wait 5
        tell chats nora
        hear draft: Half
        click Half
        wait 5
        key return
        key up
        key up
        see Or next week
        key escape
        key escape

        tell script messages.sendScheduledMessages error 400 MESSAGE_ID_INVALID
        click 315 518
        click Scheduled
        click See you tomorrow
        answer Send now
        see That message is no longer there
        click 315 518
        click Scheduled
        click See you tomorrow
        answer Send now
        see Sent now
        tell history otto garden 1
        hear Nora: See you tomorrow

        click 315 518
        click Location...
        wait 1
        type 45.46, 9.19
        key escape
        key return
        see Type - ENTER sends
        click 315 518
        click GIF...
        wait
        see From a file...
        see Type - ENTER sends
        key escape
        click 315 518
        click Sticker...
        click Sticker 1
        see Sticker sent
        tell script messages.getFavedStickers announce 2000000
        click 315 518
        click Sticker...
        see The list is too big for this machine
        close
    )");
}

// Older messages are fetched as the view nears the top, and writing something brings it back to
// the newest.
TEST_F(live_window, reads_back_to_a_chats_beginning)
{
    std::string script;
    // With 130 lines the chat's first message is far above what one screen can show. The waits
    // between the wheel turns leave time for the next older part to arrive.
    for (int i = 1; i <= 130; ++i)
        script += "tell say otto garden Line " + std::to_string(i) + " of many\n";
    play(script + R"(
        wait 40
        see Line 130 of many
        move 500 300
        wheel up 100
        wait 5
        wheel up 100
        wait 5
        wheel up 100
        wait 5
        wheel up 100
        wait 5
        wheel up 100
        wait 5
        see Who waters the tomatoes this week?
        click Write a message...
        type Long evening
        key return
        wait 5
        see Line 130 of many
        see Long evening
        close
    )");
}

// With the link lost there is no text to show for the topic's last message, but its time must
// still be there.
TEST_F(live_window, tells_the_time_of_a_topic_s_news_also_without_a_line)
{
    datacentre.command("say otto workshop Good morning");
    datacentre.command("as nora messages.toggleDialogPin(pinned: true, peer: inputDialogPeer(peer: @workshop))");
    const std::string output = play("tell link lost\nwait 50\ntexts\nclose\n");
    // Searches all that the window printed for the topic's name, two spaces and the beginning of a
    // time, such as "General  9:". The hour may have one digit or two.
    EXPECT_TRUE(std::regex_search(output, std::regex("General  [0-9]+:"))) << output;
}

// A topic opened by key or newly made may lie outside the visible part of the list, which then has
// to move to it.
TEST_F(live_window, shows_the_row_of_a_topic_that_is_opened_by_key_or_made)
{
    // Makes 30 topics, Number 10 to Number 39, more than the list shows at once. Each gets a
    // random_id of its own, so that none is taken for a repetition of another.
    for (int i = 10; i < 40; ++i)
        datacentre.command("as mira channels.createForumTopic(channel: @workshop, title: \"Number " +
                           std::to_string(i) + "\", random_id: " + std::to_string(i) + ")");
    // The wheel moves the list away before each check. F3 must bring Number 37 into view, and the
    // new topic Beans must bring back the top, where Number 39 is its neighbour.
    play(R"(
        wait 50
        click Workshop
        wait 30
        move 100 300
        wheel down 5
        key f3
        wait 30
        see Number 37
        wheel down 20
        menu Chats "New topic..."
        type Beans
        key return
        wait 30
        see Topic made
        see Number 39
        close
    )");
}

// Follows the way from the chat list into a forum and out again, including a topic that can't be
// opened while the link is lost.
TEST_F(live_window, goes_through_a_forums_topics_and_back)
{
    // After the failed try another topic must still open and take a message. The second half of
    // the double click meets the chat list that has just appeared, and it must not open the chat
    // under the pointer: "Tin?" still has to arrive in the workshop. Escape in the list of topics
    // leads back to the chats as well.
    play(R"(
        click Workshop
        wait 5
        tell link lost
        click Old disks
        see No answer from Telegram
        tell link works
        wait 50
        click Soldering
        wait 2
        see Topic open - ENTER writes in it
        key return
        type Which solder?
        key return
        wait 30
        tell history mira workshop
        hear Nora: Which solder?
        double-click Back to the chat list
        wait 2
        see Garden club
        key return
        type Tin?
        key return
        tell history mira workshop
        hear Nora: Tin?

        click You: Which solder?
        wait 2
        see Old disks
        key escape
        wait 2
        see Garden club
        close
    )");
}

// The reason must fit its line when it is as long as allowed and made of letters that need two
// bytes each.
TEST_F(live_window, says_in_the_users_language_why_it_is_offline)
{
    program = drawer.path() / "Sorvane";
    std::filesystem::copy_file(SORVANE_REHEARSAL, program);
    // As many letters as the line has room for.
    constexpr std::size_t most = 38;
    std::string reason;
    // size() counts bytes, and "ü" has two of them in UTF-8, so the loop ends at 76 bytes, which
    // are 38 letters.
    while (reason.size() < most * 2)
        reason += "ü";
    // In the catalogue the same letter is the single Latin-1 byte FC, so 38 bytes there must
    // appear as the 76 bytes of the reason.
    test_catalog::speak_german({{1792, std::string(most, '\xFC')}});
    // Sends the program to a port where it finds no data centre. This has to be set before play()
    // starts it.
    setenv("SORVANE_DC_PORT", "1", 1);
    play("see Offline: " + reason + "\n close");
}
