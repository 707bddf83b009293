// Nora types and clicks ahead on a slow line.
#include <array>
#include <chrono>
#include <thread>

#include "own_desk.hpp"
#include "test_png.hpp"

namespace {

// Makes the datacentre hold back its answer to one method, which opens the gap that these tests
// type and click into. The end decides how the call finishes after the wait: "answer" lets it
// through, "error 400 ..." refuses it, "close" breaks it off. The line must stand in a script
// before the step that causes the call.
std::string slow(const std::string& method, const std::string& end = "answer")
{
    return "tell script " + method + " wait 1000; " + end + '\n';
}

// While the program does something else.
std::string click_ahead(const std::string& place)
{
    // Press and release each carry their own "now", for the word belongs to one line of the script
    // only. With a plain "release" the second half would no longer be typed ahead.
    return "now press left " + place + "\nnow release left " + place + '\n';
}

// The place may be a visible text or a pair of coordinates. The wait at the end lets the menu come
// up, so that the caller can go on with a plain click on one of its entries.
std::string open_menu(const std::string& place)
{
    return "move " + place + "\nright-click " + place + "\nwait 10\n";
}

// Nora changes what she has written to Mira, and hasn't saved it yet.
std::string begin_edit()
{
    // Ends with "Helo!" in the composer while the chat still has "Helo". Tests therefore look for
    // "Helo!" with places_of to learn whether the change, or a second message made of it, has gone
    // out.
    return "key f2\nwait 5\ntell say nora mira Helo\nwait 40\n" + open_menu("Helo") + "click Edit\ntype !\n";
}

// Each test plays one or more runs of the program against the same datacentre. What one run has
// sent is still in the chats for the next, so the order of runs within a test often matters, and
// places_of reads the result from the datacentre and not from the window.
class slow_line : public own_desk {
protected:
    // Until the program has asked for something by this method.
    void wait_for_call(const std::string& method)
    {
        // There is no time limit here, so the script up to this point must really cause the call,
        // and must have been flushed to the program before. Calls left from an earlier run would
        // end the wait at once, which is why some tests clear them first.
        while (calls_of(method).empty())
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }

    // Her draft is back then. The window tells Mira that she types, and only then shows it.
    void save_edit_and(const std::string& do_at_once, const std::string& draft)
    {
        // Saved at the datacentre before the program runs, so the chat has a draft which the edit
        // pushes aside and which comes back once the edit is done.
        datacentre.command("as nora messages.saveDraft(peer: @mira, message: \"half a thought\")");
        play_live([&](std::ostream& line) {
            // Both calls are slow: the first keeps the edit under way, the second holds the window
            // between having the draft back and painting it. The flush is needed because the wait
            // below depends on the program having read these lines.
            line << begin_edit() + slow("messages.editMessage") + slow("messages.setTyping") + "key return\n"
                 << std::flush;
            wait_for_call("messages.setTyping");
            // Only the first thing in do_at_once gets the "now" in front, so it should be a single
            // line of script. The draft given is what must be seen in the end, with anything typed
            // joined to it.
            line << "now " + do_at_once + "\nwait 20\nsee Helo!\nsee " + draft + "\nclose\n";
        });
    }

    // Where somebody has written so.
    std::string places_of(const std::string& text, const std::string& writer = "nora")
    {
        // The names of the chats are strung together, once for each matching line. A text sent
        // twice to Mira gives "miramira" and one sent to nobody gives "", so comparing with "mira"
        // also proves that it went out once and nowhere else.
        std::string all;
        for (const std::string chat : {"garden", "mira", "otto", "nora", "amigaevening", "harbournews", "workshop"})
            for (const std::string& line : datacentre.command("history " + writer + ' ' + chat + " 9"))
                if (line.ends_with(": " + text))
                    all += chat;
        // Only whole messages count, because the line must end with ": " and the text. "On my
        // wayHello Mira" would not be found as "Hello Mira", and so a text that was wrongly joined
        // to another shows up as an empty result.
        return all;
    }
};

// The text serves three ends: it names the case in a failure, it is what gets typed, and it is
// what places_of looks for. It must therefore differ from case to case. An empty place means that
// nobody may get it.
struct haste {
    std::string text;
    std::string script;
    std::string place;
};

}  // namespace

TEST_F(slow_line, brings_what_is_typed_ahead_to_the_chat_that_was_meant_or_to_nobody)
{
    const std::string composer = click_ahead("Write a message...");
    // The cases share one datacentre and build on each other, so they can't be reordered freely.
    // "behind the archive" clicks on "You: into a chat", the preview that the third case left in
    // Mira's row, and "below a row that leaves" archives the garden for all that follow.
    const std::array all{
        haste{"behind found messages",
              "key f1\nwait 5\nkey amiga s\ntype hedgehog\n" + slow("messages.search") + "key return\n" +
                  click_ahead("600 518"),
              "garden"},
        haste{"behind a forward",
              open_menu("hedgehog behind") + "click Forward to...\nwait 10\n" + slow("messages.forwardMessages") +
                  "press left Yes, in the box\n" + click_ahead("Grüße aus") + composer,
              ""},
        haste{"into a chat", slow("messages.getHistory") + "click Grüße aus\n" + composer, "mira"},
        haste{"by a key", slow("messages.getHistory") + "key f4\nnow key return\n", "amigaevening"},
        haste{"into a forum", slow("channels.getForumTopics") + "click Workshop\n" + composer, "workshop"},
        haste{"behind a forum", slow("channels.getForumTopics") + "click Workshop\nnow key f2\n" + composer, ""},
        haste{"behind a refusal",
              "key f1\nwait 5\n" + open_menu("hedgehog behind") + slow("users.getUsers", "error 400 MSG_ID_INVALID") +
                  "press left Message Mira\n" + composer,
              ""},
        haste{"below a row that leaves",
              "key f2\nwait 5\n" + open_menu("Garden club") + slow("folders.editPeerFolders") +
                  "press left Archive\nnow release left Archive\nnow key f3\n" + composer,
              "otto"},
        haste{"behind the settings",
              slow("messages.getHistory") + "key f3\nnow key amiga t\n" + click_ahead("You: Shopping list") + composer,
              ""},
        haste{"behind a search",
              "click Search chats...\ntype jonas\n" + slow("contacts.search") + "key return\n" + composer, ""},
        haste{"for a new topic",
              "click Workshop\nwait 5\nclick General\nwait 5\n" +
                  slow("channels.createForumTopic", "error 400 TOPIC_TITLE_EMPTY") +
                  "menu Chats \"New topic...\"\nwindow New topic\ntype Paint\nkey return\n"
                  "now window Sorvane\nnow see Making the topic\n" +
                  composer,
              ""},
        haste{"behind the archive",
              "tell as nora folders.editPeerFolders(folder_peers: [inputFolderPeer(peer: @otto, folder_id: 1)])\n"
              "wait 40\n" +
                  slow("messages.getDialogs") + "press left Archived chats\n" + click_ahead("You: into a chat") +
                  composer,
              ""},
    };
    // Each case is a run of its own, but with the chats as the cases before have left them.
    for (const haste& one : all) {
        SCOPED_TRACE(one.text);
        // Nothing typed may be lost without a word: the notice must be there, and after Escape, a
        // click into the composer and the Up key the text must come back. This is played only
        // where no chat is expected.
        const std::string kept =
            "see Typed too early: click below, then Up\nkey escape\nclick 600 518\nkey up\nsee " + one.text + '\n';
        // The text and its Return follow the script with "now", so they arrive while the slow call
        // is still open. The wait after them outlasts the answer, and only then is the outcome
        // looked at.
        play("wait 5\n" + one.script + "now type " + one.text + "\nnow key return\nwait 30\n" +
             (one.place.empty() ? kept : "") + "close\n");
        // An empty place is checked against every chat that places_of knows, not merely the one
        // that was open.
        EXPECT_EQ(one.place, places_of(one.text));
    }
}

TEST_F(slow_line, lets_whoever_writes_already_do_without_a_late_menu)
{
    // "So" is in the composer before any menu is asked for. Text typed on must join it, as in "So,
    // there".
    const std::string write = "key f1\nwait 5\nkey return\ntype So\nwait 5\n";
    const std::string message = "340 463";
    // The scheduled message gives the chat something for its "Scheduled" entry to show. Its date
    // is counted from the datacentre's own clock, 9000 ahead, so it doesn't depend on the clock of
    // the machine that runs the test.
    datacentre.command("as nora messages.sendMessage(peer: @garden, message: \"Later\", random_id: 5, schedule_date: " +
                       std::to_string(std::stol(datacentre.command("time").front()) + 9000) + ")");
    // Four ways to have a menu on its way when the typing begins: a click and a right-click made
    // while a message is being sent, and two entries whose contents must first be fetched. All go
    // through the same three endings below.
    for (const std::string& menu :
         {slow("messages.sendMessage") + "key return\n" + click_ahead("315 518"),
          "move " + message + "\nwait 5\n" + slow("messages.sendMessage") + "key return\nnow press right " + message +
              "\nnow release right " + message + '\n',
          open_menu("hedgehog behind") + slow("messages.getFullChat") + "press left React\nnow release left 340 400\n",
          "click 315 518\nwait 10\n" + slow("messages.getScheduledHistory") +
              "press left Scheduled\nnow release left 340 500\n"}) {
        SCOPED_TRACE(menu);
        // No Escape: the late menu must not swallow the letters.
        play(write + menu + "now type , there\nwait 30\nsee , there\nkey escape\nclose\n");
        // One Escape is meant for the menu that was asked for, so it may only call that off, and
        // the text goes on behind "So".
        play(write + menu + "now key escape\nnow type , too\nwait 30\nsee , too\nkey escape\nclose\n");
        // The second one would have put his text away.
        play(write + menu + "now key escape\nnow key escape\nnow type , or not\nwait 30\nsee Typed too early\nclose\n");
    }
    // As nobody has the keys, it would be gone without a word.
    play("key f1\nwait 5\nclick 315 518\nwait 10\n" + slow("messages.getScheduledHistory") +
         "press left Scheduled\nnow release left 340 500\nnow key escape\nnow type hello\nwait 30\n"
         "see Typed too early\nclose\n");
}

// It begins in the first chat of all, until Telegram tells who is in the chosen folder.
TEST_F(slow_line, brings_what_is_typed_at_the_start_to_the_chat_that_is_seen)
{
    // The garden is left out of the folder, so the chat seen at first and the first chat of the
    // folder are different ones.
    make_folder(2, "Family", "include_peers: [@mira, @otto]");
    // This run only chooses the folder; the runs below start with that choice.
    play("wait 50\nkey amiga .\nclose\n");
    // The first of each pair is the call that is held up, the second the chat on show meanwhile.
    // While the folders are unknown that is the garden; once the history is being read it is Mira.
    for (const auto& [method, chat] :
         {std::pair("messages.getDialogFilters", "garden"), std::pair("messages.getHistory", "mira")}) {
        std::filesystem::remove("script");
        (void)datacentre.calls();
        // Set at the datacentre directly and not by slow() in the script, since these calls belong
        // to the start of the program and could be over before it reads a line.
        datacentre.command(std::string("script ") + method + " wait 1000; answer");
        play_live([&](std::ostream& line) {
            wait_for_call(method);
            line << "now key return\nnow type Hello " << chat << "\nnow key return\nwait 30\nclose\n";
        });
        EXPECT_EQ(chat, places_of(std::string("Hello ") + chat));
    }
}

TEST_F(slow_line, does_not_take_an_escape_twice)
{
    // The file only has to be there so that the drop starts a transfer, whose call is then held
    // up.
    write_file("letter.txt", "Dear Mira");
    const std::string photo = "340 463";
    play_live([&](std::ostream& line) {
        line << "key f2\nwait 5\nmove " + photo + "\nwait 5\n" + slow("messages.sendMedia") + "drop letter.txt\n"
             << std::flush;
        // Without this wait the Escape could come before there is a transfer to end, and the test
        // would prove nothing.
        wait_for_call("messages.sendMedia");
        // It ends the transfer, and the click would pick something from a menu that he has never seen.
        line << "now press right " + photo + "\nnow release right " + photo + "\nnow key escape\n" +
                    click_ahead("400 518") + "now type hello\nwait 30\nsee Typed too early\nclose\n";
    });
    // A forward would mean that the later click had picked an entry from the menu of the
    // right-click.
    EXPECT_TRUE(calls_of("messages.forwardMessages").empty());
}

// The answer takes its time, and her chats are there already.
TEST_F(slow_line, leads_from_a_forward_to_the_chat_that_is_clicked_behind_it)
{
    play_live([&](std::ostream& line) {
        line << "key f1\nwait 5\n" + open_menu("hedgehog behind") + "click Forward to...\nwait 10\ntype mira\n" +
                    slow("messages.forwardMessages") + "key return\n"
             << std::flush;
        // This wait is the difference from the case "behind a forward" above. There nearly the
        // same clicks follow the choice at once and reach nobody; here the forward is under way
        // and the list of chats is back, so the click on Mira's row counts.
        wait_for_call("messages.forwardMessages");
        line << "now see Forwarding...\n" + click_ahead("Grüße aus") + click_ahead("600 518") +
                    "now type Look\nnow key return\nwait 30\nclose\n";
    });
    EXPECT_EQ("mira", places_of("Look"));
}

TEST_F(slow_line, gives_nobody_what_was_meant_for_another_chat)
{
    // Sends to Mira and leaves the window waiting for the answer; both runs begin like this.
    const std::string send =
        "key f2\nwait 5\nkey return\ntype On my way\n" + slow("messages.sendMessage") + "key return\n";
    // Goes to the search field and straight back to the composer. It leaves the chat as it was, so
    // doing it twice must still lead to Mira.
    const std::string look = click_ahead("Search chats...") + click_ahead("600 518");
    // The click on Otto was for another row by then.
    play(send + look + click_ahead("Yes, in the box") + "wait 20\ntype Hello Otto\nkey return\nwait 20\nclose\n");
    // Empty for all chats: the text must not fall back to Mira either, whose chat was open when
    // the row was clicked.
    EXPECT_EQ("", places_of("Hello Otto"));
    play(send + look + look + "now type Hello Mira\nnow key return\nwait 30\nclose\n");
    EXPECT_EQ("mira", places_of("Hello Mira"));
}

TEST_F(slow_line, joins_nothing_to_what_was_refused)
{
    // Three zero bytes for each of the 16 by 16 pixels. The picture itself doesn't matter, since
    // the datacentre is told to refuse it.
    write_file("1.png", png_of(16, 16, std::vector<std::uint8_t>(16 * 16 * 3)));
    // Shared by the first two runs: a whole new message, typed while the one before is about to be
    // refused.
    const std::string next = "now type Good morning\nnow key return\nwait 30\n";
    play("key f3\nwait 5\n" + open_menu("Did you find the manual?") + "click Reply\ntype Not yet\n" +
         slow("messages.sendMessage", "error 400 PEER_FLOOD") + "key return\n" + next + "close\n");
    const std::vector<std::string> sent = calls_of("messages.sendMessage");
    // Must be exactly two, the refused reply and the message after it, before they are looked at
    // by index. The second may not inherit the reply from the first.
    ASSERT_EQ(2U, sent.size());
    EXPECT_NE(std::string::npos, sent[0].find("reply_to"));
    EXPECT_EQ(std::string::npos, sent[1].find("reply_to"));

    play("key f1\nwait 5\n" + open_menu("hedgehog behind") +
         slow("messages.forwardMessages", "error 400 PEER_ID_INVALID") + "press left Forward to Saved\n" +
         click_ahead("600 518") + next + "see Forward failed: PEER_ID_INVALID\nclose\n");
    // The one call is "Good morning". The forward goes by another method and so isn't counted
    // here.
    EXPECT_EQ(1U, calls_of("messages.sendMessage").size());

    // Here the typed text comes behind a picture with a caption. After the refusal both texts must
    // still be seen, and neither may go out as a message on its own.
    play("key f1\nwait 5\nkey return\ntype My caption\nfile 1.png\nkey amiga p\nwait\n" +
         slow("messages.sendMedia", "error 400 PHOTO_INVALID_DIMENSIONS") +
         "key return\nnow window Sorvane\n"
         "now type Good night\nnow key return\nwait 30\nsee My caption\nsee Good night\nclose\n");
    EXPECT_TRUE(calls_of("messages.sendMessage").empty());
}

// Her chats stand there as she left them, until Telegram has told that Otto's has moved.
TEST_F(slow_line, brings_what_is_typed_while_the_program_starts_to_the_chat_that_was_seen)
{
    // Otto's pin is changed while the program isn't running, so the list it remembers is out of
    // date at the next start. Both starts must end with Mira, as she stood in the old list.
    const auto start = [this](const std::string& is_pinned, const std::string& way, const std::string& text) {
        datacentre.command("as nora messages.toggleDialogPin(pinned: " + is_pinned +
                           ", peer: inputDialogPeer(peer: @otto))");
        datacentre.command("script updates.getState wait 1000; answer");
        play("now see Connecting\n" + way + "now type " + text + "\nnow key return\nwait 30\nclose\n");
        EXPECT_EQ("mira", places_of(text));
    };
    // A first run, so that there are remembered chats at all.
    play("wait 10\nclose\n");
    // In the remembered list F2 means Mira. Otto's pin puts him above her, so the same key taken
    // against the new list would mean another row.
    start("true", "now key f2\nnow key return\n", "by a key");
    // Looks for the preview that the start before has left in Mira's row, so these two can't
    // change places.
    start("false", click_ahead("You: by a key") + click_ahead("Write a message..."), "by a click");
}

TEST_F(slow_line, stays_in_the_chat_that_was_open_while_the_program_starts)
{
    // Nothing is checked in here, because two of the four texts should arrive and two should not.
    // The checks come after all the starts.
    const auto start = [this](const std::string& text) {
        datacentre.command("script updates.getState wait 1000; answer");
        play("now see Connecting\n" + click_ahead("Write a message...") + "now type " + text +
             "\nnow key return\nwait 30\nclose\n");
    };
    start("Before there is a list");
    // Otto goes to the top between two runs. The text must still reach the garden, which was the
    // open chat, and not the new first one.
    datacentre.command("as nora messages.toggleDialogPin(pinned: true, peer: inputDialogPeer(peer: @otto))");
    start("Below another chat");
    make_folder(5, "Family", "include_peers: [@mira]");
    // Makes the next start begin with a chosen folder that has only Mira in it, while the
    // remembered chat is outside.
    write_file("data/telegram-folder.txt", "5\n");
    start("Outside the folder");
    write_file("telegram-auth.bin", datacentre.authorize(2, "mira").file_text);
    start("With another login");
    EXPECT_EQ("garden", places_of("Below another chat"));
    EXPECT_EQ("otto", places_of("Outside the folder"));
    // Counted over all four starts. As the garden and Otto have one each, neither the text before
    // there was a list nor the one under another login was sent to anybody.
    EXPECT_EQ(2U, calls_of("messages.sendMessage").size());
}

// Whoever has no other chat sees that one stay.
TEST_F(slow_line, keeps_what_is_typed_while_the_program_starts_with_saved_messages_alone)
{
    write_file("telegram-auth.bin", datacentre.authorize(2, "ferries").file_text);
    datacentre.command("script updates.getState wait 1000; answer");
    play("now see Connecting\n" + click_ahead("Write a message...") +
         "now type Buy bread\nnow key return\nwait 30\nclose\n");
    // The same click and typing are not sent at the first start of the test above, where other
    // chats turn up in the list.
    EXPECT_EQ(1U, calls_of("messages.sendMessage").size());
}

// Her phone has pinned another chat, or somebody writes, and the window learns it while she clicks.
TEST_F(slow_line, opens_what_was_clicked_and_not_what_has_taken_its_place)
{
    // The reading is the method held up and, as a handy unique text, also the message typed. The
    // times say how many such calls must be seen before the clicks; what is the line that changes
    // the window under her hand, and click the place she aims at.
    struct news {
        std::string reading;
        std::size_t times;
        std::string what;
        std::string click;
    };
    // Gives the second round a link to Otto in the garden to click on. Otto's next message there
    // then moves it.
    datacentre.command("say mira garden see https://t.me/ottobrandt");
    for (const news& one :
         {news{"messages.getPinnedDialogs", 2,
               "as nora messages.toggleDialogPin(pinned: true, peer: inputDialogPeer(peer: @amigaevening))",
               "You: Yes, in the box"},
          news{"messages.getHistory", 1, "say otto garden one more", "t.me/ottobrandt"}}) {
        play_live([&](std::ostream& line) {
            // The calls are read out after the window has settled, so that those of opening the
            // garden aren't taken for the ones caused by the news.
            line << "wait 5\nclick Garden club\nwait 30\ntell calls\n" + slow(one.reading) + "tell " + one.what +
                        "\nwait 60\n"
                 << std::flush;
            std::size_t asked = 0;
            // Unlike wait_for_call this gives up, after 2000 pauses of 10 milliseconds or about 20
            // seconds, and lets the checks below fail instead. The numbers are added up, as the
            // calls may come in over several looks.
            for (int tries = 0; tries < 2000 && asked < one.times; ++tries) {
                std::this_thread::sleep_for(std::chrono::milliseconds(10));
                asked += calls_of(one.reading).size();
            }
            line << click_ahead(one.click) + click_ahead("600 518") + "now type " + one.reading +
                        "\nnow key return\nwait 30\nclose\n";
        });
        // In both rounds the click was on something of Otto's, a row or a link, so he gets the
        // text whatever stands there by then.
        EXPECT_EQ("otto", places_of(one.reading));
        std::filesystem::remove("script");
    }
}

TEST_F(slow_line, sends_no_password_that_was_typed_again)
{
    // Without this file the program has no login and asks for number, code and password.
    std::filesystem::remove("telegram-auth.bin");
    // The password is typed and confirmed a second time while the first is being checked. By the
    // time those keys are handled there may be a chat open, and Up and "texts" then bring to light
    // whether it was kept anywhere.
    const std::string texts = play(
        "wait\ntype p9996620002\nkey return\ntype 22222\nkey return\ntype open sesame\n" + slow("auth.checkPassword") +
        "key return\nnow key return\nnow type open sesame\nnow key return\nwait 20\nsee Live - F1-F10\nkey f1\nwait 5\n"
        "key return\nkey up\ntexts\nclose\n");
    EXPECT_EQ(std::string::npos, texts.find("open sesame"));
    // The history is read as otto here, not by the default nora.
    EXPECT_EQ("", places_of("open sesame", "otto"));
}

TEST_F(slow_line, leaves_the_draft_behind_an_edited_message_where_it_is)
{
    datacentre.command("as nora messages.saveDraft(peer: @mira, message: \"half a thought\")");
    // The second Return comes when the edit is already on its way and must not send the draft that
    // takes its place. The second half of the double-click on Send is the same trap for the mouse.
    play(begin_edit() + slow("messages.editMessage") +
         "key return\nnow key return\nwait 20\nsee Helo!\nsee half a thought\n" + open_menu("Helo!") +
         "click Edit\ntype !\ndouble-click Send\nwait 5\nsee Helo!!\nsee half a thought\nclose\n");
    EXPECT_EQ("", places_of("half a thought"));
}

TEST_F(slow_line, keeps_the_text_of_a_deleted_message_from_going_out_again)
{
    play_live([&](std::ostream& line) {
        // The message is deleted while its edit is still open. Return then finds "Helo!" in the
        // composer with no message left to change, and it must neither be sent as a new one nor
        // vanish.
        line << begin_edit() + open_menu("Helo") + slow("messages.deleteMessages")
             << "click Delete\nanswer For me only\n"
             << std::flush;
        wait_for_call("messages.deleteMessages");
        line << "now key return\nwait 20\nsee Helo!\nclose\n";
    });
    EXPECT_EQ("", places_of("Helo!"));
}

TEST_F(slow_line, leads_from_an_edited_message_to_another_chat)
{
    datacentre.command("as nora messages.saveDraft(peer: @mira, message: \"half a thought\")");
    // The second Return may not send Mira's draft, and must not keep the clicks after it from
    // leading to Otto.
    play(begin_edit() + slow("messages.editMessage") + "key return\nnow key return\n" + click_ahead("Otto Brandt") +
         click_ahead("600 518") + "now type Hello Otto\nnow key return\nwait 20\nclose\n");
    EXPECT_EQ("otto", places_of("Hello Otto"));
}

// She hasn't seen that the draft is back: what she types on isn't sent with it, nor does Escape delete it.
TEST_F(slow_line, puts_what_is_typed_behind_an_edited_message_behind_the_draft)
{
    // The outcome of the edit makes no difference to what is typed behind it.
    for (const std::string end : {"answer", "error 400 MSG_ID_INVALID"}) {
        SCOPED_TRACE(end);
        datacentre.command("as nora messages.saveDraft(peer: @mira, message: \"half a thought\")");
        // The first Backspace has nothing of hers to delete and must spare the draft. Then ", or
        // too" loses two letters, becomes ", or t", and with "wo" reads ", or two" behind "half a
        // thought". Return sends nothing, and "Bye" stays too.
        play(begin_edit() + slow("messages.editMessage", end) +
             "key return\nnow key backspace\nnow type , or too\nnow key backspace\nnow key backspace\nnow type wo\nnow "
             "key return\nnow type Bye\nnow key return\nnow key escape\nwait 20\n"
             "see Live - F1-F10\nsee half a thought, or two\nsee Bye\nclose\n");
        EXPECT_TRUE(calls_of("messages.sendMessage").empty());
    }
}

TEST_F(slow_line, loses_no_letter_that_is_typed_as_an_edited_message_is_saved)
{
    // Ten letters, so that some fall before and some after the draft is shown. Any one lost or out
    // of order breaks the expected text.
    save_edit_and("type abcdefghij", "half a thoughtabcdefghij");
}

// Nothing seems to have happened, and she presses Return again.
TEST_F(slow_line, sends_no_draft_that_has_come_back_unseen)
{
    save_edit_and("key return", "half a thought");
    EXPECT_EQ("", places_of("half a thought"));
}

TEST_F(slow_line, shows_a_chat_before_it_asks_for_more)
{
    const std::string printed =
        play("wait 50\n" + slow("messages.getHistory") + "key f4\nnow see even has colours\nnow tell calls\nclose\n");
    EXPECT_EQ(std::string::npos, printed.find("channels.readHistory")) << printed;
    // The call for the history must be among those printed. Otherwise the check above could pass
    // merely because the calls were read too early.
    EXPECT_NE(std::string::npos, printed.find("limit: 60")) << printed;
}

TEST_F(slow_line, writes_no_message_into_an_older_one_that_was_not_saved)
{
    // Copies the text before it tries to save, for the last run pastes it. The error answers one
    // attempt only, so a second Return can succeed.
    const std::string edit =
        begin_edit() + "key amiga c\n" + slow("messages.editMessage", "error 400 MSG_ID_INVALID") + "key return\n";
    // Both messages typed behind the failed edit go out on their own. Three times Up then leads
    // past "Well?" and "How are you?" to the unsaved "Helo!".
    play(edit +
         "now type How are you?\nnow key return\nnow type Well?\nnow key return\nwait 20\n"
         "see Edit not confirmed\nkey up\nkey up\nkey up\nsee Helo!\nclose\n");
    EXPECT_EQ("mira", places_of("How are you?"));
    EXPECT_EQ("mira", places_of("Well?"));
    EXPECT_EQ("", places_of("Helo!"));
    const std::string search = click_ahead("Search chats...") + "now type otto\n";
    const std::string composer = click_ahead("600 518");
    play(edit + search + composer + "now type Soon?\nnow key return\nwait 20\nclose\n");
    EXPECT_EQ("mira", places_of("Soon?"));
    // What she pastes isn't typed on, nor what she looks for or writes elsewhere: the edit waits for her.
    play(edit + search + "wait 20\nsee Helo!\nclose\n");
    // Return in the search opens Otto, who gets his own message, while the edit is still found in
    // Mira's chat afterwards.
    play(edit + search + "now key return\n" + composer +
         "now type Hello Otto\nnow key return\nwait 20\nkey escape\nkey f2\nwait 10\nsee Helo!\nclose\n");
    EXPECT_EQ("otto", places_of("Hello Otto"));
    play(edit +
         "now key amiga v\nnow key return\nwait 20\nsee Not saved - ENTER tries again\nkey return\nwait 20\n"
         "close\n");
    // Now "Helo!" is in the chat, as the second try went through.
    EXPECT_EQ("mira", places_of("Helo!"));
}

TEST_F(slow_line, picks_nothing_in_a_menu_that_nobody_has_seen)
{
    // The same spot is used for the release and for a whole click, both made before the stickers
    // are there. The list must come up with nothing chosen from it.
    const std::string place = "340 500";
    play("key f2\nwait 5\nclick 315 518\nwait 10\n" + slow("messages.getFavedStickers") +
         "press left Sticker...\nnow release left " + place + '\n' + click_ahead(place) +
         "wait 5\nsee Sticker 1\nclose\n");
    EXPECT_TRUE(calls_of("messages.sendMedia").empty());
}

TEST_F(slow_line, sends_no_file_that_was_dropped_for_a_row_that_had_gone)
{
    write_file("letter.txt", "Dear all");
    // Puts Otto into the archive, so that there is a row of archived chats to press.
    datacentre.command("as nora folders.editPeerFolders(folder_peers: [inputFolderPeer(peer: @otto, folder_id: 1)])");
    play("key f1\nwait 5\n" + slow("messages.getDialogs") + "press left Archived chats\n" +
         click_ahead("Amiga evening") +
         "now drop letter.txt\nwait 20\nsee Open a chat first, then drop the file\ndrop letter.txt\nwait 5\n"
         "see File sent\nclose\n");
    // One file out of two drops: the first was refused with a notice, the second came when a chat
    // was open.
    EXPECT_EQ(1U, calls_of("messages.sendMedia").size());
}

TEST_F(slow_line, sends_no_file_to_a_chat_that_was_clicked_after_it)
{
    write_file("letter.txt", "Dear all");
    const std::string refusal = "Open a chat first, then drop the file";
    // Before the list is there, "Saved Messages" stands alone.
    datacentre.command("script updates.getState wait 1000; answer");
    play("now see Connecting\nnow drop letter.txt\nwait 20\nsee " + refusal + "\nclose\n");
    // Two drops wait behind the message when Otto's row is clicked. Neither may go to him, nor to
    // the garden.
    play("key f1\nwait 5\nkey return\ntype Look\n" + slow("messages.sendMessage") +
         "key return\nnow drop letter.txt\nnow drop letter.txt\n" + click_ahead("You: Yes, in the box") +
         "wait 20\nsee " + refusal + "\nclose\n");
    EXPECT_TRUE(calls_of("messages.sendMedia").empty());
}

TEST_F(slow_line, keeps_a_message_that_has_not_arrived_where_it_was_typed)
{
    // The second "close" is for the attempt that follows the first, so that the message stays
    // unsent.
    const std::string fail = "key f2\nwait 5\nkey return\ntype On my way\n" + slow("messages.sendMessage", "close") +
                             "tell script messages.sendMessage close\nkey return\n" +
                             click_ahead("You: Yes, in the box");
    // Back again, what he types is another message.
    play(fail + click_ahead("Grüße aus") + click_ahead("600 518") +
         "now type Hello Mira\nnow key return\nwait 20\nclose\n");
    // Matches only if the text stands alone, and not behind "On my way".
    EXPECT_EQ("mira", places_of("Hello Mira"));
    play(fail + click_ahead("600 518") +
         "now type Hello Otto\nnow key return\nwait 20\nkey escape\nkey f2\nwait 10\nsee On my way\nclose\n");
    EXPECT_EQ("otto", places_of("Hello Otto"));
}

TEST_F(slow_line, joins_no_text_to_one_that_was_refused_while_she_looked_for_a_chat)
{
    // The refused text comes back to the composer while she is in the search field. What she then
    // writes has to go out without it.
    play("key f2\nwait 5\nkey return\ntype Bring the keys.\n" + slow("messages.sendMessage", "error 400 PEER_FLOOD") +
         "key return\n" + click_ahead("Search chats...") + "now type mi\n" + click_ahead("600 518") +
         "now type And a torch.\nnow key return\nwait 20\nclose\n");
    EXPECT_EQ("mira", places_of("And a torch."));
}

TEST_F(slow_line, ticks_several_answers_of_a_poll_before_the_first_one_is_painted)
{
    // Puts the question with its answers into the garden before the run.
    ask_what_to_plant();
    play("key f1\nwait 5\n" + open_menu("What do we plant now?") +
         "click Vote...\npress left [ ] Beans\nnow release left [ ] Beans\n" + click_ahead("[ ] Peas") +
         "wait 5\nclick Send vote\nsee Voted\nclose\n");
    const std::vector<std::string> votes = calls_of("messages.sendVote");
    // One vote with both answers in it, counted from "0": a tick lost from the second click would
    // leave only one of them.
    ASSERT_EQ(1U, votes.size());
    EXPECT_NE(votes[0].npos, votes[0].find("[\"0\", \"1\"]")) << votes[0];
}

TEST_F(slow_line, says_that_it_waits_unless_it_says_what_for)
{
    play_live([&](std::ostream& line) {
        line << "key f2\nwait 5\nkey return\ntype On my way\ntell script messages.sendMessage wait 9000; answer\n"
                "key return\nnow see Waiting for Telegram...\nwait\nsee Type - ENTER sends\nkey escape\n"
                "tell script account.getAuthorizations wait 12000; answer\nmenu Sorvane Devices...\n"
             << std::flush;
        wait_for_call("account.getAuthorizations");
        // By now 4500 of the 12000 have passed, and the line about the devices must not have given
        // way to the general one.
        std::this_thread::sleep_for(std::chrono::milliseconds(4500));
        line << "now see Reading the devices...\nwindow Devices\nkey escape\nwindow Sorvane\nclose\n";
    });
}

// The window has done nothing for so long that nobody knows any more whom she means.
TEST_F(slow_line, leaves_what_is_typed_behind_a_chat_in_vain_where_it_stands)
{
    const std::string composer = click_ahead("600 518");
    // The second way presses Escape and F3 before the click, so that a key which asks for another
    // chat is left behind as well.
    for (const auto& [text, way] : {std::pair<std::string, std::string>{"By a click", click_ahead("Otto Brandt")},
                                    {"By a key", "now key escape\nnow key f3\n" + click_ahead("Otto Brandt")}}) {
        play_live([&](std::ostream& line) {
            line << "key f2\nwait 5\nkey return\ntype On my way\n"
                    "tell script messages.sendMessage wait 13000; answer\nkey return\n" +
                        way
                 << std::flush;
            wait_for_call("messages.sendMessage");
            // Nine seconds lie inside the 13000 that the call takes, so the composer is clicked
            // while the window still waits.
            std::this_thread::sleep_for(std::chrono::seconds(9));
            // Return makes a new line here instead of sending, and the click on Send does nothing.
            // The history must still end with "On my way" before the last Return sends both lines
            // as one message.
            line << composer + "now type Look\nnow key return\nnow type " + text + "\nnow key return\n" +
                        click_ahead("Send") + "wait 20\nsee " + text +
                        "\ntell history mira nora 1\nhear On my way\nkey return\nwait 5\nclose\n";
        });
        // The history writes the line break as a backslash and an "n", hence the doubled
        // backslash.
        EXPECT_EQ("mira", places_of("Look\\n" + text));
        std::filesystem::remove("script");
        // The next one waits for a call of its own.
        datacentre.calls();
    }
}

// Nor does it belong to what didn't go out, and nobody knows whom the file was for.
TEST_F(slow_line, joins_nothing_behind_a_chat_in_vain)
{
    write_file("map.txt", "here");
    play_live([&](std::ostream& line) {
        line << "key f2\nwait 5\nkey return\ntype On my way\n"
                "tell script messages.sendMessage wait 13000; close\ntell script messages.sendMessage close\n"
                "key return\n" +
                    click_ahead("Otto Brandt") + "now drop map.txt\n"
             << std::flush;
        wait_for_call("messages.sendMessage");
        std::this_thread::sleep_for(std::chrono::seconds(9));
        line << click_ahead("600 518") + "now type Look\nwait 20\nclose\n";
    });
    const std::vector<std::string> drafts = calls_of("messages.saveDraft");
    // back() needs at least one entry, so the test has to stop here if no draft was saved.
    ASSERT_FALSE(drafts.empty());
    // The quotes belong to the search: a draft that had "On my way" in front of "Look" would not
    // match.
    EXPECT_NE(std::string::npos, drafts.back().find("\"Look\"")) << drafts.back();
    EXPECT_EQ("", places_of("[map.txt] "));
}
