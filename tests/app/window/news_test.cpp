// Others write while Nora looks elsewhere.
#include <chrono>

#include "own_desk.hpp"

namespace {

// Lets others write while the window is active, left or an icon, and checks what the pop-up, the
// titles and a click then do. The scripts play against Nora's account from own_desk: `deactivate`
// and `iconify` send her away, `tell say` makes somebody write, `window pop-up` turns the
// following steps to the pop-up and a bare `window` turns them back. Steps that begin with `now`
// matter where a click has to come at once after a change on the screen. Where the script alone
// cannot tell, the printed titles are counted or the calls looked at.
class news : public own_desk {};

// Counts whole lines only, so `Sorvane` does not match `Sorvane (2 new)`. A line at the very start
// of the text is not found, as a newline has to stand before it.
int count(const std::string& text, const std::string& line)
{
    int found = 0;
    // Goes on one character further, not past the match, because neighbours share a newline: in
    // "\nA\nA\n" the matches are at 0 and 2.
    for (std::size_t at = text.find('\n' + line + '\n'); at != text.npos; at = text.find('\n' + line + '\n', at + 1))
        ++found;
    return found;
}

}  // namespace

TEST_F(news, pop_up_and_lead_to_their_chat)
{
    // The second text is too long for the pop-up, which cuts it after `already, ...`. `do we meet`
    // can thus only come from the chat that the click opens. The titles are printed before and
    // after it, once with two unread messages and once with none.
    const std::string said = play(R"(
        click Workshop
        wait 5
        see Soldering
        deactivate
        wait 30
        tell say mira nora Where are you?
        wait 40
        window pop-up
        see Where are you?
        activate
        wait 5
        see Where are you?
        tell say mira nora Are you at the harbour already, or do we meet there in the evening?
        wait 40
        see Mira Ünsal (2)
        see Are you at the harbour already, ...
        titles
        press left 10 10
        window
        wait 5
        see Mira Ünsal
        see do we meet
        titles
        wait 40
        tell chats nora
        close
    )");
    EXPECT_EQ(1, count(said, "Sorvane (2 new)")) << said;
    EXPECT_EQ(1, count(said, "Sorvane")) << said;
    EXPECT_EQ(1, count(said, "Mira")) << said;  // nothing of hers is unread
}

// In a chat that is open further up, and in a forum's topic.
TEST_F(news, are_what_a_click_on_the_pop_up_or_the_icon_shows)
{
    // The wheel moves the open chat away from its end first, so the click has to scroll down as
    // well as bring the window back. The second half does the same from the icon, with a message
    // that answers number 3 in a forum and so belongs to a topic.
    play(R"(
        tell say otto garden Hello all
        tell say otto garden Shall we meet at eight?
        tell say otto garden I bring the cake
        wait 50
        resize 820 360
        key f1
        wait 20
        move 500 120
        wheel up 30
        see Who waters the tomatoes this week?
        deactivate
        wait 20
        tell say mira garden Where are you all? The cake is waiting
        wait 40
        window pop-up
        press left 10 10
        window
        wait 20
        see The cake is waiting
        iconify
        wait 30
        tell as otto messages.sendMessage(peer: @workshop, reply_to: inputReplyToMessage(reply_to_msg_id: 3), message: "Hot again", random_id: 79)
        wait 130
        click 10 10
        wait 20
        see Hot again
        see Topic open - ENTER writes in it
        close
    )");
}

// He aims at what he sees, and needs a moment to see that it has moved.
TEST_F(news, leave_a_click_to_the_message_that_stood_there)
{
    // The point 700 338 is used three times. Right after `Soon` has come, a double-click there
    // still means `Look at`, which stood there before; ten steps later it means `And bring`. At
    // last the clock is set to 14:30 again, which takes it back by the waits in between. That must
    // not prolong the grace: after ten steps the click goes to `See you`.
    play(R"(
        key f3
        wait 30
        tell say nora otto The key is in the shed
        tell say nora otto Look at https://localhost/shed
        tell say nora otto And bring the rope
        wait 60
        tell say otto nora See you
        wait 30
        now see See you
        now press left 700 414
        now release left 700 414
        see Selected - double-click to reply
        tell say otto nora Soon
        wait 30
        now see Soon
        now press left 700 338
        now release left 700 338
        now press left 700 338
        now release left 700 338
        see Nora Falk: Look at
        key escape
        wait 10
        press left 700 338
        release left 700 338
        press left 700 338
        release left 700 338
        see Nora Falk: And bring
        key escape
        clock 2026-12-08 14:30
        wait 50
        tell say otto nora Later
        wait 30
        now see Later
        now clock 2026-12-08 14:30
        wait 10
        press left 700 338
        release left 700 338
        press left 700 338
        release left 700 338
        see Otto Brandt: See you
        close
    )");
}

TEST_F(news, leave_a_click_to_what_its_user_has_scrolled_there)
{
    // A new message has just moved the text here too, but then the user turns the wheel himself.
    // His clicks mean what he scrolled there, not what stood there before the message.
    play(R"(
        key f3
        resize 820 360
        wait 30
        tell say nora otto The key is in the shed
        tell say nora otto Call me at noon
        tell say nora otto And bring the rope
        wait 60
        move 600 200
        tell say otto nora See you
        wait 30
        now see See you
        now wheel up 3
        now see Yes, in the box
        now press left 700 214
        now release left 700 214
        now press left 700 214
        now release left 700 214
        see Nora Falk: Yes, in the box
        close
    )");
}

// Also where there is nothing to scroll.
TEST_F(news, leave_a_click_to_the_chat_that_stood_there)
{
    // Jonas's message reorders the chat list just before the press. 09:56 belongs to the chat that
    // was at 100 100 until then, so that one has to open and not his.
    play(R"(
        wait 50
        tell delete nora nora 1006
        click Saved Messages
        wait 60
        tell say jonas nora Is this your ladder?
        wait 30
        now see Is this your
        now press left 100 100
        now release left 100 100
        wait 10
        see 09:56
        close
    )");
}

TEST_F(news, leave_a_click_to_the_pop_up_that_stood_there)
{
    // Mira's message takes the place of Otto's in the pop-up just before the press. The click
    // still counts for Otto, whose chat shows the question about the manual.
    play(R"(
        key f2
        wait 10
        deactivate
        wait 30
        tell say otto nora Shall I bring the ladder?
        wait 40
        window pop-up
        see ladder
        tell say mira garden Anybody there?
        wait 30
        now see Anybody there?
        now press left 60 30
        window
        wait 10
        see Did you find the manual?
        close
    )");
}

TEST_F(news, take_no_file_along_that_was_dropped_before_their_pop_up_was_clicked)
{
    write_file("map.txt", "here");
    // The drop on the window and the click on the pop-up follow each other without a pause. The
    // click opens Mira's chat, but the file was dropped earlier and must not go to her.
    play(R"(
        key f1
        wait 10
        deactivate
        wait 30
        tell say mira nora Where are you?
        wait 40
        window pop-up
        see Where are you?
        now window
        now drop map.txt
        now window pop-up
        now press left 10 10
        now window
        wait 10
        see Where are you?
        see Open a chat first, then drop the file
        close
    )");
    EXPECT_TRUE(calls_of("messages.sendMedia").empty());
}

TEST_F(news, reach_a_user_who_has_just_left)
{
    // Unlike elsewhere, no `wait` stands between `deactivate` and the message. Mira's chat is even
    // the open one, and the pop-up still has to come.
    play(R"(
        wait 10
        click Grüße aus Izmir
        wait 10
        deactivate
        tell say mira nora Where are you?
        wait 40
        window pop-up
        see Where are you?
        window
        close
    )");
}

TEST_F(news, disturb_nobody_who_writes_or_is_there)
{
    // A click on the pop-up brings the window back, but the garden club stays open because a text
    // is half written. So nothing of Mira's gets read and the title ends at three. After 140 steps
    // the last pop-up has to be gone by itself.
    const std::string said = play(R"(
        wait 30
        tell say mira nora One
        wait 40
        titles
        click Write a message...
        type Half a thought
        deactivate
        wait 30
        tell say mira nora Two
        wait 40
        window pop-up
        see Two
        press left 10 10
        window
        wait 5
        see Half a thought
        see Who waters the tomatoes this week?
        deactivate
        wait 30
        tell say mira nora Three
        wait 140
        titles
        close
    )");
    // The pop-up has no title.
    EXPECT_EQ(0, count(said, "")) << said;
    EXPECT_EQ(1, count(said, "Sorvane (1 new)")) << said;
    EXPECT_EQ(1, count(said, "Sorvane (3 new)")) << said;
}

// Otherwise a click on the window hides them behind it.
TEST_F(news, that_want_an_answer_wait_until_the_user_is_back_and_sees_what_he_clicked)
{
    const std::string notice =
        "updateServiceNotification(popup: true, type: \"X\", message: \"Mind your password\", "
        "media: messageMediaEmpty(), entities: [])";
    const struct {
        std::string step;
        std::string question;
        std::string behind;
        std::string answer;
    } table[] = {
        {"answer; updateShort(update: " + notice + ", date: 1)", "Mind your password", "Did you find the manual?",
         "OK"},
        {"error 401 SESSION_REVOKED", "Telegram has closed this session", "No answer from Telegram", "Later"},
    };
    // The question is held back while the window is inactive, and also while the mouse button is
    // down; it may come only after the release. `behind` then shows that the click has still done
    // its work in the window below.
    for (const auto& [step, question, behind, answer] : table) {
        SCOPED_TRACE(question);
        play("see Mind the hedgehog\nwait 10\ntell script account.updateStatus " + step + R"(
            deactivate
            wait 100
            see Mind the hedgehog
            activate
            press left Yes, in the box
            wait 3
            see Mind the hedgehog
            release left Yes, in the box
            wait 3
            see )" +
             question + "\nwindow Sorvane\nsee " + behind + "\nanswer " + answer + "\nclose\n");
    }
}

TEST_F(news, of_a_chat_that_has_gone_leave_the_user_where_he_is)
{
    // Nora is banned from the group after the pop-up's message came. The click finds no chat to
    // open, so Mira's has to stay.
    play(R"(
        click Grüße aus Izmir
        wait 10
        deactivate
        wait 10
        tell say jonas amigaevening Who comes tonight?
        wait 20
        tell as mira channels.editBanned(channel: @amigaevening, participant: @nora, banned_rights: chatBannedRights(view_messages: true, until_date: 0))
        wait 30
        window pop-up
        see Who comes tonight?
        press left 10 10
        window
        wait 10
        see Mira Ünsal
        see last seen recently
        close
    )");
}

TEST_F(news, come_while_the_window_is_an_icon)
{
    // Two icons, each with one unread message: Mira's has been read through the pop-up before
    // Jonas writes. A title with `(2)` would mean that hers still counted. The second pop-up is
    // left alone until it is gone, and the icon itself is clicked.
    const std::string said = play(R"(
        iconify
        wait 10
        tell say mira nora Where are you?
        wait 25
        titles
        window pop-up
        press left 10 10
        window
        wait 10
        see Where are you?
        iconify
        wait 10
        tell say jonas amiga Nobody there?
        wait 150
        titles
        click 10 10
        wait 10
        see Nobody there?
        close
    )");
    EXPECT_EQ(2, count(said, "Sorvane (1)")) << said;
}

TEST_F(news, leave_no_pop_up_on_a_workbench_that_closes)
{
    play(R"(
        deactivate
        wait 30
        tell say mira nora Where are you?
        wait 40
        window pop-up
        see Where are you?
        workbench closes
        workbench opens
        window
        wait 60
        see Mira
        close
    )");
}

TEST_F(news, keep_nobody_from_the_window_while_its_icon_waits_for_telegram)
{
    // The flush sends the first steps off before the pause; otherwise they would sit in the
    // stream's buffer and reach the program together with the click.
    play_live([](std::ostream& line) {
        // As long as something comes, the program waits longer than she does.
        line << "key f1\nwait 2\niconify\nwait 5\ntell script messages.getHistory "
                "ack; wait 4000; ack; wait 4000; ack; wait 4000; ack\nwait 200\n"
             << std::flush;
        // Nothing on the screen tells that the history is being waited for, so only real time can
        // place the click in the middle of it.
        std::this_thread::sleep_for(std::chrono::seconds(1));
        line << "now press left 10 10\nnow release left 10 10\nnow see Garden club\nclose\n";
    });
}

TEST_F(news, ring_for_each_chat_as_the_user_wants)
{
    const std::string choose = R"(
        move Grüße aus Izmir
        right-click Grüße aus Izmir
        )";
    play("file /bell.wav" + choose + "click Sound...\nwait\nclose\n");
    const std::string chosen = read_file("data/telegram-chat-notify.txt");
    // Between the two ends stands what tells the chat, which this test leaves open.
    EXPECT_TRUE(chosen.starts_with("sound ") && chosen.ends_with(" /bell.wav\n")) << chosen;
    // A run of its own, so the choice has to be taken back by a program that only knows it from
    // the file.
    play(choose + "click Default sound\nwait\nclose\n");
    EXPECT_EQ("", read_file("data/telegram-chat-notify.txt"));
}
