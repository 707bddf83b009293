// What Nora does in her chats beside writing: she looks for what was said, orders a group by topics and asks the others
// what they think.
#include "own_desk.hpp"

namespace {

using talking_window = own_desk;

// The text closes the document and the media but not the call around them, so whoever uses it puts
// the peer before it and one more bracket behind it.
const std::string gif = R"(random_id: 78, message: "", media: inputMediaDocument(id: inputDocument(id: 5006, )"
                        R"(access_hash: -2247778525421083994, file_reference: "file 5006, reference 1")))";

}  // namespace

// Nobody's name stands over a post, his neither.
TEST_F(talking_window, lets_a_channels_author_change_his_posts)
{
    // The login has to be in place before the program starts, so that Jonas, who may post in the
    // channel, sits at the desk and not Nora.
    write_file("telegram-auth.bin", datacentre.authorize(4, "jonas").file_text);
    // Editing and deleting are checked with the history that the data centre has, not with what
    // the window shows. The edit adds one character to the old text, so the field must open with
    // that text in it. Once the post is deleted, the one before it is the last again.
    play(R"(
        key f4
        wait 5
        tell say jonas harbournews The ferry is late
        wait 50
        move 400 480
        right-click 400 480
        click Edit
        wait 5
        type !
        key return
        wait 20
        tell history jonas harbournews 1
        hear The ferry is late!
        right-click 400 480
        click Delete
        answer Delete
        wait 20
        tell history jonas harbournews 1
        hear every half hour
        tell as jonas messages.sendMedia(peer: @harbournews, random_id: 78, message: "", media: inputMediaPoll(poll: poll(question: textWithEntities(text: "Which pier?"), answers: [pollAnswer(text: textWithEntities(text: "North"), option: x"30"), pollAnswer(text: textWithEntities(text: "South"), option: x"31")])))
        wait 50
        move 1. North
        right-click 1. North
        click Stop poll
        answer Stop poll
        see Poll stopped
        close
    )");
}

TEST_F(talking_window, offers_with_a_message_what_can_be_done_there)
{
    // For the rows about readers the user writes the message himself; the other rows have somebody
    // else send a GIF.
    const std::string write = "key return\ntype The ferry that leaves at noon is late today\nkey return";
    // A row says who is logged in, how he gets to the chat, what arrives there, which words he
    // right-clicks, and whether the menu then has the item. Both items have rows for and against,
    // so one that is shown everywhere fails as surely as one that is missing.
    const struct {
        std::string user;
        std::string way;
        std::string news;
        std::string message;
        std::string item;
        bool is_offered;
    } table[] = {
        {"jonas", "key f4", write, "late today", "Who read...", false},
        {"nora", "click Garden club", write, "late today", "Who read...", true},
        {"nora", "click Garden club", "tell as otto messages.sendMedia(peer: @garden, " + gif + ")", "195 KB",
         "Send this GIF", true},
        {"nora", "click Harbour news\nwait 20\nmove hour again\nright-click hour again\nclick Comments...",
         "tell as otto messages.sendMedia(peer: @talk, reply_to: inputReplyToMessage(reply_to_msg_id: 2), " + gif + ")",
         "195 KB", "Send this GIF", false},
        {"nora", "click Harbour news", "tell as jonas messages.sendMedia(peer: @harbournews, " + gif + ")", "195 KB",
         "Send this GIF", false},
    };
    for (const auto& [user, way, news, message, item, is_offered] : table) {
        write_file("telegram-auth.bin", datacentre.authorize(user == "nora" ? 2 : 4, user).file_text);
        // Forward to Saved is waited for before the texts are taken. An item that is not found is
        // then missing from an open menu, and not from one that has yet to appear.
        const std::string menu = play("wait 60\n" + way + "\nwait 20\n" + news + "\nwait 60\nmove " + message +
                                      "\nright-click " + message + "\nsee Forward to Saved\ntexts\nclose\n");
        EXPECT_EQ(is_offered, menu.find(item) != menu.npos) << item << " for " << user << '\n' << menu;
    }
}

TEST_F(talking_window, offers_to_write_in_a_topic_as_long_as_it_is_open)
{
    // Mira closes and opens the topic from outside, and the long waits give the window time to
    // hear of it. A closed topic takes the field away, except where a text has been begun: that
    // stays in sight, and ENTER must neither send nor lose it.
    play(R"(
        key f6
        wait 10
        key f3
        wait 10
        see Which tip
        tell as mira channels.editForumTopic(channel: @workshop, closed: true, topic_id: 3)
        wait 700
        see You can only read here
        click Which tip
        see Selected - Ctrl+C copies
        # The topic is the first one now.
        key f3
        wait 10
        see Write a message
        key f2
        wait 10
        see You can only read here
        tell as mira channels.editForumTopic(channel: @workshop, closed: false, topic_id: 3)
        wait 700
        see Write a message
        # What he is writing stays in sight.
        key return
        type Half a word
        tell as mira channels.editForumTopic(channel: @workshop, closed: true, topic_id: 3)
        wait 700
        see Half a word
        key return
        see You can only read here
        see Half a word
        key escape
        see You can only read here
        close
    )");
}

TEST_F(talking_window, opens_the_address_that_was_sent)
{
    // The test's own directory comes first in the path, so the xdg-open written below is found
    // before the system's. The other directories are still needed for the shell that runs it.
    setenv("PATH", (std::filesystem::current_path().string() + ":/usr/bin:/bin").c_str(), 1);
    write_file("xdg-open", "#!/bin/sh\nprintf '%s\\n' \"$*\" >>opened\n");
    std::filesystem::permissions("xdg-open", std::filesystem::perms::owner_all);
    // At 315 characters, the address shows whether a long one reaches the browser uncut.
    const std::string long_address = "https://a.org/?" + std::string(300, 'x');
    // The offsets pick the words that look like the address: "Have you seen what they say at " has
    // 31 characters, and my.bank.org the next 11. Where words and target differ, the question must
    // name the real target, even behind 300 other characters: what stands before the @ in an
    // address is a user's name, and the host follows it. In the same way the domain in the middle
    // of a tg link decides which chat is meant.
    play(R"(
        wait 20
        click Grüße aus
        wait 10
        tell say mira nora Have you seen what they say there? https://президент.рф/köln
        wait 40
        click prezident
        see This address reads like another one
        answer Open
        see Opening URL in the browser...
        tell as mira messages.sendMessage(peer: @nora, random_id: 5, message: "Have you seen what they say on this page?", entities: [messageEntityTextUrl(offset: 31, length: 9, url: ")" +
         long_address + R"(")])
        wait 40
        click this page
        see Opening URL in the browser...
        tell as mira messages.sendMessage(peer: @nora, random_id: 6, message: "Have you seen what they say at my.bank.org?", entities: [messageEntityTextUrl(offset: 31, length: 11, url: "https://thief.org/")])
        wait 40
        click my.bank.org
        see These words open:
        answer Cancel
        click my.bank.org
        answer Open
        see Opening URL in the browser...
        tell as mira messages.sendMessage(peer: @nora, random_id: 7, message: "Have you seen what they say at https://www.bank.org", entities: [messageEntityTextUrl(offset: 31, length: 20, url: "https://www.bank.org)" +
         std::string(300, 'x') + R"(@evil.example:)" + std::string(130, '0') + R"(443/")])
        wait 40
        click www.bank
        see These words open:
        see evil.example
        answer Cancel
        tell as mira messages.sendMessage(peer: @nora, random_id: 8, message: "Have you seen what they say at t.me/bank_staff", entities: [messageEntityTextUrl(offset: 31, length: 15, url: "tg://resolve?a=bank_staff&b=)" +
         std::string(130, 'x') + "&domain=ottobrandt&c=" + std::string(130, 'x') + R"(")])
        wait 40
        click t.me/bank_staff
        see t.me/ottobrandt
        answer Cancel
        tell as mira messages.sendMessage(peer: @nora, random_id: 9, message: "Have you seen what they say at t.me/bank_desk", entities: [messageEntityTextUrl(offset: 31, length: 14, url: "https://t.me/ottobrandt")])
        wait 40
        click t.me/bank_desk
        see t.me/ottobrandt
        answer Open
        wait 10
        see Yes, in the box with the joysticks.
        close
    )");
    // Three lines are expected, though more links are clicked: the cancelled ones leave nothing,
    // and the last one leads to a chat inside the program. The Cyrillic host and the umlaut arrive
    // as percent signs with their UTF-8 bytes, so ö is %C3%B6.
    EXPECT_EQ("https://%D0%BF%D1%80%D0%B5%D0%B7%D0%B8%D0%B4%D0%B5%D0%BD%D1%82.%D1%80%D1%84/k%C3%B6ln\n" + long_address +
                  "\nhttps://thief.org/\n",
              read_file("opened"));
}

TEST_F(talking_window, opens_a_preview_s_page_once_its_address_is_seen)
{
    setenv("PATH", (std::filesystem::current_path().string() + ":/usr/bin:/bin").c_str(), 1);
    // A script without commands ends with success, which is enough here, as the test looks at the
    // status and not at the address.
    write_file("xdg-open", "#!/bin/sh\n");
    std::filesystem::permissions("xdg-open", std::filesystem::perms::owner_all);
    // The spoiler begins at 5, behind "Look ", and its 22 characters are the whole address. While
    // it is hidden, a click on the preview's photo opens the viewer; once it is shown, the same
    // click opens the page.
    play(R"(
        wait 20
        tell script messages.getHistory answer messages.messages(messages: [message(id: 1009, from_id: peerUser(user_id: 1003), peer_id: peerUser(user_id: 1003), date: 1736157360, message: "Look https://evil.example/x", entities: [messageEntitySpoiler(offset: 5, length: 22)], media: messageMediaWebPage(webpage: webPage(id: 4, url: "https://evil.example/x", display_url: "e", hash: 0, photo: photo(id: 3, access_hash: 1, file_reference: x"01", date: 1, sizes: [photoSize(type: "m", w: 100, h: 100, size: 1000)], dc_id: 2))))], chats: [], users: [])
        click Grüße aus
        wait 10
        click [Photo]
        window Sorvane
        see Photo viewer open
        click Look
        see Spoiler shown
        click [Photo]
        see Opening URL in the browser...
        close
    )");
}

TEST_F(talking_window, makes_renames_and_closes_topics)
{
    // A scripted error is used up by one call, so the same topic can be made at the second try.
    // The rename field opens with the old name in it, which is how typing "stick" gives Gluestick.
    // Renaming without a change makes the server refuse, and that must not reach the user: the
    // status stays as it was.
    play(R"(
        menu Chats New topic...
        see Open a group with topics first
        click Workshop
        wait 5
        menu Chats New topic...
        key escape
        tell script channels.createForumTopic error 400 CHAT_ADMIN_REQUIRED
        menu Chats New topic...
        type Glue
        key return
        see Telegram refused: CHAT_ADMIN_REQUIRED
        menu Chats New topic...
        type Glue
        key return
        see Topic made - ENTER writes in it
        key return
        type It holds everything
        key return
        wait 2
        tell history mira workshop 1
        hear Nora: It holds everything
        key escape

        move 120 100
        right-click 120 100
        click Rename topic...
        type stick
        key return
        see Topic renamed
        see Gluestick

        move 120 100
        right-click 120 100
        click Close topic
        see Topic closed: only admins write in it
        move 120 100
        right-click 120 100
        click Reopen topic
        see Topic open again

        tell script channels.editForumTopic error 400 TOPIC_NOT_MODIFIED
        move 120 100
        right-click 120 100
        click Rename topic...
        key return
        see Topic open again
        close
    )");
}

TEST_F(talking_window, makes_a_quiz_and_keeps_it_until_it_is_sent)
{
    // A form closed with Escape is forgotten, so the next one lacks a question. A form that the
    // server refused is kept, with its answers and the right one, and it is empty again only after
    // the poll was sent. With two answers, 4 names none of them and the quiz cannot go out yet.
    play(R"(
        key f3
        menu Chats Create poll...
        see Polls are for groups and channels
        key f1
        wait 2
        menu Chats Create poll...
        type Nobody sees this
        key escape
        see Poll cancelled

        click 315 518
        click Poll...
        # The menu has gone.
        window Sorvane
        colour 400 430 101318
        window
        click Create
        see A poll needs a question
        type Which beans?
        key tab
        type Runner beans
        click Create
        see A poll needs two answers
        key tab
        type Broad beans
        click Quiz
        see Type the right answer's number
        type 4
        click Create
        see Pick the quiz's right answer
        type 2
        key tab
        type They stand the cold
        tell script messages.sendMedia error 400 POLL_ANSWERS_INVALID
        key tab
        key return
        see Poll not sent: POLL_ANSWERS_INVALID

        menu Chats Create poll...
        see Right 2  Broad beans
        click Create
        see Poll sent
        wait 30
        see 2. Broad beans
        menu Chats Create poll...
        see Answer 1
        key escape
        close
    )");
    const std::vector<std::string> calls = calls_of("messages.sendMedia");
    // The refused try counts as well as the one that was sent. The test must end here without
    // both, as the second is read below.
    ASSERT_EQ(2U, calls.size());
    // The answers are counted from 0 in the call, so the 2 that was typed becomes "1".
    for (const char* const part : {"quiz: true", R"(correct_answers: ["1"])", R"(solution: "They stand the cold")"})
        EXPECT_NE(calls[1].npos, calls[1].find(part)) << calls[1];
}

TEST_F(talking_window, shows_whatever_is_sent_from_further_up)
{
    // Each way is a piece of script that sends something from the open chat, with the status that
    // it must end in.
    const std::pair<std::string, std::string> ways[] = {
        {"click 315 518\nclick Sticker...\nclick Sticker 1", "Sticker sent"},
        {"click 315 518\nclick Location...\nwait 1\ntype 45.46, 9.19\nkey return", "Location sent"},
        {"move waves\nright-click waves\nclick Send this GIF", "GIF sent"},
        {"click 315 518\nclick Scheduled\nclick See you\nanswer Send now", "Sent now"},
    };
    // The GIF comes before the twenty lines, so it is at the top of the chat, where the third way
    // finds it after scrolling up.
    datacentre.command("as mira messages.sendMedia(peer: @nora, " + gif + ")");
    for (int i = 1; i <= 20; ++i)
        datacentre.command("say mira nora Line " + std::to_string(i));
    // The message scheduled here is what the fourth way sends. The first try to send it is
    // refused, which also shows that a refusal leaves it in the list.
    std::string script = R"(
        key f1
        wait 5
        click Write a message...
        type See you
        click 315 518
        click Send later...
        wait 1
        key return
        see Scheduled for
        # Telegram may not want it any more.
        tell script messages.sendScheduledMessages error 403 CHAT_WRITE_FORBIDDEN
        click 315 518
        click Scheduled
        click See you
        answer Send now
        see Not sent: you cannot write in this chat
        move 600 300
    )";
    for (const auto& [send, status] : ways)
        script += "tell say mira nora Before: " + status +
                  "\ntell say mira nora And?\nwait 30\nwheel up 60\nsee Line 1\n" + send +
                  "\nwait 5\nsee Before: " + status + "\nstatus\nmove 600 300\n";
    const std::string output = play(script + "close\n");
    // The status must fill a line of its own. The messages have the same words behind "Before: "
    // and would otherwise be found even if the status were wrong.
    for (const auto& [send, status] : ways)
        EXPECT_NE(output.npos, output.find('\n' + status + '\n')) << output;
}

TEST_F(talking_window, finds_messages_here_and_everywhere)
{
    std::string script;
    // A search brings 20 hits at a time, so 25 messages make a second page of 5. Number 16 is
    // among the newest 20, which are 25 down to 6.
    for (int i = 1; i <= 25; ++i)
        script += "tell say otto garden Bean number " + std::to_string(i) + '\n';
    // The words survive a look at a hit and a failed request, so the search can go on from there:
    // after the errors "bean" is still in the field, and the cut "rhubarb" is pasted behind it.
    // The search in all chats leaves its user in the chat of the hit, which is why the last
    // message goes to Otto.
    play(script + R"(
        tell say otto nora Two beans are left
        wait 40
        menu Edit Find in chat...
        see Find in chat: words or a date, ENTER (ESC ends)
        key return
        see Type the words to find, then ENTER
        type rhubarb
        key return
        see No message found - edit and ENTER
        key amiga x
        see Cut to clipboard
        type bean
        key return
        see 20 found, more below - click or ENTER
        click Bean number 16
        see Found - another hit, or ESC ends the search
        move 100 300
        wheel down 30
        tell script messages.search close
        click More results...
        see Search failed (network?)
        click More results...
        see 5 more found - click one or ENTER
        key down
        key return
        see Found - another hit, or ESC ends the search
        tell script messages.getHistory error 500 INTERNAL
        key return
        see Could not load it (network?)

        key amiga v
        see Find in chat: words or a date, ENTER (ESC ends)
        see beanrhubarb
        key amiga x
        type 1.1.2099
        key return
        see No message from that day on
        key escape
        see Live - F1-F10 chats, Ctrl+Q quits

        key amiga g
        see All chats: type, ENTER searches (ESC ends)
        type 2025-01-06
        key return
        see No message found - edit and ENTER
        key amiga x
        type two beans
        key return
        see 1 found - click one or ENTER (ESC ends)
        key return
        see Found - another hit, or ESC ends the search
        see Yes, in the box with the joysticks.
        key escape
        key return
        type Plant them!
        key return
        wait 2
        tell history otto nora 1
        hear Nora: Plant them!
        close
    )");
}

TEST_F(talking_window, ends_a_search_where_its_user_goes_elsewhere)
{
    // Each part opens a hit and then leaves by another way: a person's menu, a link, comments, a
    // new topic or a function key. What is typed next must go to the new place and not into the
    // search field. The first ENTER searches and the second opens the hit.
    play(R"(
        tell say mira workshop Boxes: https://t.me/harbournews
        wait 40
        key amiga g
        type tomatoes
        key return
        key return
        wait 5
        move this week?
        right-click this week?
        click Message Otto Brandt
        wait 5
        key return
        type I do
        key return
        wait 5
        tell history otto nora 1
        hear Nora: I do

        key amiga g
        type boxes
        key return
        key return
        wait 5
        click t.me/harbournews
        wait 5
        see Search chats...
        see You can only read here

        key amiga s
        type runs
        key return
        key return
        wait 5
        move again.
        right-click again.
        click Comments...
        wait 5
        key return
        type At last
        key return
        wait 5
        see Comments on a post
        see At last

        click Workshop
        wait 5
        key amiga s
        type boxes
        key return
        key return
        wait 5
        menu Chats New topic...
        type Glue
        key return
        wait 5
        key return
        type It holds everything
        key return
        wait 5
        tell history mira workshop 1
        hear Nora: It holds everything

        key amiga s
        key f3
        wait 5
        see Search chats...
        see Topic open - ENTER writes in it
        close
    )");
}

TEST_F(talking_window, takes_clicks_on_messages_beside_what_was_found)
{
    // Following a link, selecting words and reading on do not end the search by themselves. While
    // a chat is being chosen for forwarding, a click on a link must not lead away from that
    // choice. A double-click starts a reply, and for that the search does end.
    play(R"(
        tell say otto nora The timetable: https://localhost/ferries
        wait 40
        key amiga g
        type timetable
        key return
        key return
        wait 5
        see Found - another hit, or ESC ends the search
        # There the search would make way for selected messages.
        click 400 370
        see Found - another hit, or ESC ends the search
        click localhost/ferries
        see URL copied (no OpenURL command)
        press left 318 463
        move 386 463
        release left 386 463
        see Selected - Ctrl+C copies
        right-click 318 463
        click Forward to...
        click localhost/ferries
        see Choose a chat - type or ENTER to browse
        key escape
        key amiga g
        type timetable
        key return
        key return
        wait 5
        double-click Did you find the manual?
        see Reply - ENTER sends, ESC cancels
        see Search chats...
        close
    )");
}

TEST_F(talking_window, lists_a_groups_topics_again_behind_what_was_found_there)
{
    // Nothing is clicked between the two searches, so the second starts from wherever Escape has
    // led after the first.
    play(R"(
        click Workshop
        wait 5
        click Old disks
        wait 5
        key amiga s
        type three
        key return
        see 1 found - click one or ENTER (ESC ends)
        key escape
        see Back to the chat list
        key amiga s
        type 6.1.2025
        key return
        see No message from that day on
        close
    )");
}

TEST_F(talking_window, cuts_copies_and_pastes)
{
    // Two pastes make 6000 characters, more than the 4096 that Telegram takes in one message,
    // hence two messages. Five make 15000, and the sixth adds just 1383, so the field is full at
    // 16383.
    const std::string long_text(3000, 'x');
    play(R"(
        key amiga c
        see Right-click a message first
        key amiga v
        see Clipboard is empty
        key amiga x
        see Nothing to cut
        click Who waters the tomatoes this week?
        key amiga c
        see Copied to clipboard
        key amiga v
        see Pasted
        see Who waters the tomatoes this week?  Send
        key shift left
        key amiga x
        see Cut to clipboard
        key amiga x
        key return
        type )" +
         long_text + R"(
        key amiga x
        key amiga v
        see Pasted
        key amiga v
        see Pasted - ENTER sends 2 messages
        key amiga v
        key amiga v
        key amiga v
        key amiga v
        see Pasted 1383 of 3000 characters (composer full)
        close
    )");
}

TEST_F(talking_window, copies_what_was_selected_whatever_comes_meanwhile)
{
    // The new message moves the older ones while "Who water" is selected, so the copy must be of
    // the words that were chosen and not of what is at that place now. Later a right-click chooses
    // a whole message, and closing its menu with Escape keeps that choice.
    play(R"(
        wait 20
        # Beside it is nothing to select.
        press left 700 338
        move 720 338
        release left 720 338
        see Selected - double-click to reply
        press left 318 338
        move 386 338
        release left 386 338
        tell say mira garden More news
        wait 40
        see More news
        key amiga c
        key amiga v
        see Who water  Send
        key amiga x
        right-click More news
        key escape
        key amiga c
        key amiga v
        see More news  Send
        close
    )");
}

TEST_F(talking_window, does_what_was_said_under_the_pointer_whatever_comes_meanwhile)
{
    // The button goes down on one address, the message is edited, and the button comes up
    // elsewhere: the address from the press is the one that is copied. In the same way the menu
    // keeps to its chat when a new message comes in before the click. The pinned messages are gone
    // through from the newest, 1/2, to the older one, 2/2.
    play(R"(
        click Grüße aus
        wait 5
        tell say mira nora First www.example.org/one
        tell say mira nora Second
        tell as mira messages.updatePinnedMessage(peer: @nora, id: 3005)
        tell as mira messages.updatePinnedMessage(peer: @nora, id: 3006)
        wait 100
        see Pinned 1/2: Second
        click Pinned 1/2: Second
        see Pinned 1 of 2
        click Pinned 2/2: First
        see Pinned 2 of 2

        press left www.example.org/one
        tell edit mira nora 3005 First www.example.org/two
        wait 40
        release left 1 1
        see URL copied
        click Write a message...
        key amiga v
        see www.example.org/one  Send
        wait 30

        move You: Yes, in the box
        right-click You: Yes, in the box
        move Mark as unread
        tell say otto nora Are you there?
        wait 40
        press left Mark as unread
        see Marked as unread
        close
    )");
}

TEST_F(talking_window, marks_the_message_that_its_menu_is_about)
{
    // The same colour is looked for in two places. It marks the clicked message at first; after
    // the right-click it must be gone from there and be at the other message, so that one message
    // is marked and not both.
    play(R"(
        key f1
        wait 5
        click tomatoes this week
        wait 2
        colour 700 320 2A4F74
        move hedgehog behind
        right-click hedgehog behind
        colour 700 320 111318
        colour 700 450 2A4F74
        close
    )");
}
