// What the user types has a home until it is sent: each of these texts is where it has to be.
#include <algorithm>
#include <random>

#include "session_fixture.hpp"
#include "tg_chat_leaving.hpp"
#include "tg_comments.hpp"
#include "tg_found_chat.hpp"
#include "tg_gui_editing.hpp"
#include "tg_gui_markdown.hpp"
#include "tg_known_chats.hpp"
#include "tg_live_program.hpp"
#include "tg_saving_drafts.hpp"
#include "tg_send.hpp"
#include "tg_session_drafts.hpp"
#include "tg_topics.hpp"
#include "tg_writing_rights.hpp"

namespace {

// Plays a user at the window against a scripted Telegram and checks where a typed text is found
// afterwards: in the composer, behind Up in the history, at Telegram, or in the drawer,
// data/telegram-drafts.txt. A test goes to a chat, types, scripts a failure in the world, then
// leaves, ticks, closes or starts anew, and looks again. The window's session, its state and the
// world come from the base class, while consoles are further sessions that share the window's
// files. Two clocks count, the program's and the world's, and some tests move one without the
// other on purpose.
class drafts : public session_fixture {
protected:
    // Sets the whole text instead of adding to it, so typing on means giving the longer text, and
    // type("") empties the composer as the window does after a sent message.
    void type(std::string_view text) { tg_gui_composer_set(*state, text); }
    std::string composer() const { return std::string(state->composer.text.view()); }
    // At both ends.
    void pass(int seconds)
    {
        // The program's clock and the world's time are separate. Moving just one of them would
        // shift the order in which texts from the window and from the phone seem to have been
        // written.
        clock.pass(std::chrono::seconds(seconds));
        // Without a number "time" tells the world's seconds, with one it sets them: at 1000,
        // pass(2) sends "time 1002".
        world.command("time " + std::to_string(std::stol(world.command("time").front()) + seconds));
    }
    // After a refusal, Telegram isn't asked again at once.
    void rest()
    {
        // Moves the program's clock alone, the world's time stays. The two ticks give the session
        // a chance to do again what was refused before.
        clock.pass(std::chrono::seconds(61));
        tick(2);
    }
    // A console beside the window.
    std::unique_ptr<tg_session> open_console()
    {
        // Telegram doesn't like two programs at once, but their user may want both.
        world.meant_violation = "one login over two connections";
        // It gets the silent front and no window state, so a console has no composer that a test
        // could look at. What it typed comes in through tg_gui_draft_give_back instead.
        auto console = std::make_unique<tg_session>(front, nullptr);
        // Both programs have to work on the same files, or what the console puts into the drawer
        // would never be seen by the window. Set before the session is opened.
        console->files = session->files;
        EXPECT_EQ("", tg_gui_session_open(*console).view());
        return console;
    }
    static void end(tg_session& console)
    {
        // The draft of the current place is put away first, so that the saving behind it finds it
        // among the others. The session itself isn't destroyed: a test may go on with the same
        // console and end it again.
        tg_gui_draft_leave(console);
        tg_gui_session_save_all_drafts(console);
    }
    // What Telegram has for all devices.
    std::string at_telegram(const std::string& chat)
    {
        // Reads the draft out of the world's chat list, where it stands behind this sign up to the
        // end of the line. The answer is "" for a chat without a draft, but also for a name that
        // no line begins with, so names must be written as in that list ("Amiga evening", not its
        // address).
        constexpr std::string_view sign = "draft: ";
        for (const std::string& line : world.command("chats nora"))
            if (const std::size_t place = line.find(sign); line.starts_with(chat) && place != line.npos)
                return line.substr(place + sign.size());
        return "";
    }

private:
    // A member of the fixture and not of the console, because the sessions made from it are locals
    // of the tests and have to go before it does.
    class silent_front final : public tg_chat_engine_ops {
        void on_message(const tg_chat_message_view& /*message*/) override {}
    } front;
};

}  // namespace

TEST_F(drafts, go_to_telegram_as_soon_as_they_can)
{
    open();
    const std::pair<const char*, std::function<void()>> ways[] = {
        {"a poll", [this] { rest(); }},
        {"the end", [this] { tg_gui_session_close(*session); }},
        {"the next start",
         [this] {
             // The next attempt fails as well, so one repetition isn't enough. The text has to be
             // at Telegram once the new program has opened and ticked.
             world.script("messages.saveDraft", "close");
             start();
             open();
             tick();
         }},
    };
    for (const auto& [way, go] : ways) {
        for (const char* const end : {"error 500 NO_LUCK", "close"}) {
            SCOPED_TRACE(std::string(way) + ' ' + end);
            // The second way closes the session, and the next round needs an open one.
            if (!session->is_open)
                open();
            go_to(mira);
            // Each round has its own text, such as "a poll close". With the same one, a draft left
            // from the round before would satisfy the check.
            const std::string text = std::string(way) + ' ' + end;
            type(text);
            world.script("messages.saveDraft", end);
            go_to(otto);
            // Shows that the scripted failure did hit the saving on leaving. Otherwise the way
            // tried below would have nothing left to do.
            EXPECT_NE(text, at_telegram("Mira"));
            go();
            EXPECT_EQ(text, at_telegram("Mira"));
        }
    }
    // Once Telegram has them all, the drawer has nothing to keep and its file is gone.
    EXPECT_FALSE(std::filesystem::exists("data/telegram-drafts.txt"));
}

TEST_F(drafts, that_telegram_does_not_want_are_offered_less_and_less_often)
{
    constexpr int hours = 12;
    open();
    go_to(mira);
    type("unwanted");
    // 12 * 60 = 720 refusals lie ready, one for each minute of the test, so that even a session
    // that asked at each tick would hardly run out of them.
    for (int minute = 0; minute < hours * 60; ++minute)
        world.script("messages.saveDraft", "error 400 PEER_ID_INVALID");
    go_to(otto);
    for (int minute = 0; minute < hours * 60; ++minute) {
        clock.pass(std::chrono::minutes(1));
        tick();
    }
    const std::vector<std::string> calls = world.calls();
    const std::ptrdiff_t offers =
        std::ranges::count_if(calls, [](const std::string& call) { return call.starts_with("messages.saveDraft"); });
    // 720 ticks may lead to 13 to 24 offers. More than one per hour shows that the session doesn't
    // give up, at most two per hour that the pauses grow far beyond the minute between ticks.
    EXPECT_GT(offers, hours);
    EXPECT_LE(offers, 2 * hours);
}

TEST_F(drafts, are_never_deleted_by_an_empty_composer)
{
    open();
    go_to(mira);
    type("x");
    tick();
    type("");
    tick();
    // There is no tick between this and the leaving, so the window still believes in its own
    // emptied draft. If it saved that emptiness now, the phone's text would be lost.
    world.command("draft nora mira on the phone");
    go_to(otto);
    EXPECT_EQ("on the phone", at_telegram("Mira"));
    tick();
    go_to(mira);
    EXPECT_EQ("on the phone", composer());
}

TEST_F(drafts, are_not_overwritten_where_nobody_could_read_them)
{
    world.command("draft nora mira on the phone");
    world.script("messages.getAllDrafts", "error 500 NO_LUCK");
    open();
    go_to(mira);
    type("here");
    // The drafts can't be read on leaving either. The window doesn't know then what it would
    // overwrite, so "here" has to wait on this side until a later reading succeeds.
    world.script("messages.getAllDrafts", "error 500 NO_LUCK");
    go_to(otto);
    EXPECT_EQ("on the phone", at_telegram("Mira"));
    rest();
    go_to(mira);
    // After the successful reading both texts stand together, with Telegram's one first and the
    // one typed here on a line below it.
    EXPECT_EQ("on the phone\nhere", composer());
}

TEST_F(drafts, are_not_cleared_by_a_message_where_nobody_could_read_them)
{
    world.command("draft nora mira on the phone");
    world.script("messages.getAllDrafts", "error 500 NO_LUCK");
    open();
    go_to(mira);
    // A long one, in two parts.
    tg_sent sent;
    type("Hello Mira");
    // While the first part goes out, the composer still has the whole text; after it, just the
    // rest. An answered message normally takes its draft along, but neither part may do so here,
    // since the draft at Telegram was written elsewhere and hasn't been read.
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_send(*session, "Hello", {.is_typed = true}, sent));
    type("Mira");
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_send(*session, "Mira", {.is_typed = true}, sent));
    type("");
    EXPECT_EQ("on the phone", at_telegram("Mira"));
    rest();
    tick();
    EXPECT_EQ("on the phone", composer());
}

// Telegram still has what has arrived meanwhile, and the phone may have written there, too.
TEST_F(drafts, do_not_come_back_where_they_were_sent_before_anybody_could_read_them)
{
    // "typed" is saved at Telegram before the session closes, "on_phone" replaces it there, "sent"
    // goes out before the drafts could be read, and "left" has to remain. In the second row
    // "Hello" is saved and "Hello Mira" sent: the old beginning must go. In the fourth the phone
    // wrote "Bring the keys" after "Hello": sending "Hello" must leave that alone.
    struct {
        const char* typed;
        const char* on_phone;  // before it's sent
        const char* sent;
        bool is_tried_twice;
        const char* left;
    } const cases[] = {
        {"Hello", nullptr, "Hello", false, ""},
        {"Hello", nullptr, "Hello Mira", false, ""},
        {"Hello", nullptr, "Hello", true, ""},
        {"Hello", "Bring the keys", "Hello", false, "Bring the keys"},
        {"", "Bring the keys", "Hello", true, "Bring the keys"},
    };
    open();
    for (const auto& [typed, on_phone, text, is_tried_twice, left] : cases) {
        SCOPED_TRACE(testing::Message() << text << (is_tried_twice ? ", tried twice: " : ": ") << left);
        go_to(mira);
        type(typed);
        go_to(otto);
        // Closing brings the typed text to Telegram. The next opening fails to read the drafts,
        // and still the composer shows the text, which this device has kept itself.
        tg_gui_session_close(*session);
        world.script("messages.getAllDrafts", "error 500 NO_LUCK");
        open();
        go_to(mira);
        EXPECT_EQ(typed, composer());
        // Two seconds before and two behind the phone's turn give the saved draft, the phone's one
        // and the message three different times.
        pass(2);
        if (on_phone != nullptr)
            world.command(std::string("draft nora mira ") + on_phone);
        pass(2);
        type(text);
        tg_sent sent;
        if (is_tried_twice) {
            // The message arrives but its answer doesn't, so the session can't tell. The second
            // sending of the same text has to clear the draft just as a first one would.
            world.lose_message();
            EXPECT_EQ(tg_outcome::no_answer, tg_gui_session_send(*session, text, {.is_typed = true}, sent));
        }
        EXPECT_EQ(tg_outcome::answered, tg_gui_session_send(*session, text, {.is_typed = true}, sent));
        type("");
        rest();
        EXPECT_EQ(left, composer());
        EXPECT_EQ(left, at_telegram("Mira"));
        // Empties the composer again, because "Bring the keys" would otherwise be there when the
        // next round begins.
        type("");
    }
    // He closes the window at once.
    type("Hello");
    go_to(otto);
    tg_gui_session_close(*session);
    world.script("messages.getAllDrafts", "error 500 NO_LUCK");
    open();
    go_to(mira);
    tg_sent sent;
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_send(*session, composer(), {.is_typed = true}, sent));
    type("");
    // No tick or rest lies between the sending and this. Closing alone has to take away the
    // "Hello" that Telegram still has from before.
    tg_gui_session_close(*session);
    EXPECT_EQ("", at_telegram("Mira"));
}

// What may have arrived is only found where nothing stands before it.
TEST_F(drafts, that_may_have_arrived_stand_before_what_nobody_could_read)
{
    const auto lose = [this](const char* end) {
        go_to(mira);
        type("once");
        // What "end" says decides the truth behind the lost answer: with "foreign answer; close"
        // the message has arrived, with "close" it hasn't. The session sees no_answer in both
        // cases and has to find out later.
        world.lose_message(end);
        tg_sent sent;
        EXPECT_EQ(tg_outcome::no_answer, tg_gui_session_send(*session, "once", {.is_typed = true}, sent));
    };
    // A new program whose first reading of the drafts fails, so it knows just what the drawer has.
    const auto begin_without_drafts = [this] {
        start();
        world.script("messages.getAllDrafts", "error 500 NO_LUCK");
        open();
    };
    open();
    for (const bool has_typed_on : {false, true})
        for (const char* const end : {"foreign answer; close", "close"}) {
            SCOPED_TRACE(testing::Message() << has_typed_on << end);
            // Compared as a string_view, since comparing two char pointers would compare addresses
            // and not the words.
            const bool has_arrived = end != std::string_view("close");
            // The two orders differ in when the drafts are unreadable: without typing on, already
            // before the message is lost; with it, only in the program that starts afterwards.
            if (!has_typed_on)
                begin_without_drafts();
            lose(end);
            if (has_typed_on) {
                type("");
                // The last argument marks a text that may have arrived. Without it a text counts
                // as refused, which is certain not to have gone out.
                tg_gui_draft_put_aside(*session, "once", true);
                type("next");
                begin_without_drafts();
                go_to(otto);
            } else {
                // Here "next" comes from the phone, so the same two texts meet without anything
                // typed behind the lost one.
                world.command("draft nora mira next");
            }
            rest();
            go_to(mira);
            tick();
            // Where "once" has arrived, it is dropped and "next" stays. Where it hasn't, it stands
            // first, because a text is looked for among the messages only at the beginning of the
            // draft.
            EXPECT_EQ(has_arrived ? "next" : "once\nnext", composer());
            type("");
            go_to(otto);
        }
}

TEST_F(drafts, stay_whole_however_long_they_are)
{
    // 6001 characters, more than Telegram takes as one draft. The older draft typed before it
    // gives Telegram something shorter to tell again.
    const std::string text = std::string(3000, 'a') + ' ' + std::string(3000, 'b');
    open();
    tick();
    // Remembers how far the updates had been read. Putting this back below makes the session read
    // its own savings once more, as if they were news from another device.
    const auto before = session->updates;
    go_to(mira);
    type("an older one");
    go_to(otto);
    go_to(mira);
    type(text);
    go_to(otto);
    // This device's own come back.
    session->updates = before;
    session->read_again(tg_reading::missed);

    tick(2);
    go_to(mira);
    // What comes back is "an older one" and a shortened copy of the long text. Neither may replace
    // the whole text that this device has.
    EXPECT_EQ(text, composer());
    // The new program can't get the whole text from Telegram alone, so the rest has to come from
    // what was kept here.
    start();
    open();
    go_to(mira);
    EXPECT_EQ(text, composer());
}

TEST_F(drafts, keep_what_telegram_never_had_of_a_long_text)
{
    const std::string rest(3000, 'b');
    open();
    tick();
    go_to(mira);
    type(std::string(3000, 'a') + ' ' + rest);
    go_to(otto);
    clock.pass(std::chrono::seconds(5));
    // On the phone, it is sent.
    world.command("draft nora mira");
    tick(2);
    go_to(mira);
    // Telegram had the part up to the space, 3000 times "a", and the phone has sent it. The "b"
    // part was never there, so it remains, without the space at the break.
    EXPECT_EQ(rest, composer());

    // Letters count there, however many bytes they have.
    go_to(otto);
    // 2100 letters that take two bytes each in UTF-8, 4200 bytes in all. They fit into one draft
    // by letters, so Telegram had the whole text and nothing is left over when the phone empties
    // it.
    type(std::string(2100, '\xE4'));
    go_to(mira);
    clock.pass(std::chrono::seconds(5));
    world.command("draft nora otto");
    tick(2);
    go_to(otto);
    EXPECT_EQ("", composer());
}

TEST_F(drafts, make_room_for_an_edited_message_and_take_in_what_is_left_of_it)
{
    open();
    go_to(otto);
    const auto edit = [this](std::string_view text) {
        // The draft has to be put away before the composer becomes an editor, or the edited text
        // would take its place. The last message of the chat is then edited, with "Yes" as the
        // text it had.
        tg_gui_draft_leave(*session);
        state->composer.edited_id = state->messages.rows().back().id;
        session->edited = {state->composer.edited_id, "Yes", tg_original_text("Yes"), true};
        type(text);
    };
    edit("Yes, changed");
    go_to(mira);
    EXPECT_EQ("", composer());
    go_to(otto);
    EXPECT_EQ("Yes, changed", composer());
    // As it was, it isn't missed. Beside a draft it can be recalled.
    edit("Yes");
    // The text equals the original, so leaving loses nothing and the older draft "Yes, changed"
    // comes back instead.
    go_to(mira);
    go_to(otto);
    EXPECT_EQ("Yes, changed", composer());
    edit("Yes, once more");
    go_to(mira);
    go_to(otto);
    // A changed edit finds a draft already there. It doesn't replace it or join it, but goes
    // behind Up, as the recall below shows.
    EXPECT_EQ("Yes, changed", composer());
    tg_gui_history_recall(*state, tg_gui_side::before);
    EXPECT_EQ("Yes, once more", composer());
    // An old line that is only looked at isn't the draft.
    go_to(mira);
    // The composer showed the recalled "Yes, once more" when the user left, and still Telegram
    // keeps the draft itself.
    EXPECT_EQ("Yes, changed", at_telegram("Otto"));
}

TEST_F(drafts, keep_the_letters_that_cant_be_shown)
{
    open();
    go_to(mira);
    state->options.markdown = true;
    world.command("draft nora mira 你好 and helo! 🦩");
    tick();
    // A run of letters that can't be shown becomes one question mark: two Chinese characters give
    // a single "?", and so does the bird.
    EXPECT_EQ("? and helo! ?", composer());
    type("? and hello! ?");
    go_to(otto);
    // The user corrected "helo" between the two question marks. Each mark still stands for its own
    // letters, so the saved draft has them again and not a "?".
    EXPECT_EQ("你好 and hello! 🦩", at_telegram("Mira"));
    world.command("draft nora mira 早上 and hello! 🦩");
    start();
    open();
    go_to(mira);
    type("? and hello! ?!");
    // The program is killed before Telegram has it.
    tg_gui_draft_note(*session);
    // Written to the drawer but not to Telegram, which still has the phone's version without the
    // last "!". The new program has to find both the typed change and the letters behind the marks
    // in the drawer.
    tg_keep_drafts(*session);
    start();
    open();
    go_to(mira);
    tg_sent sent;
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_send(*session, composer(), {.is_typed = true}, sent));
    EXPECT_NE(std::string::npos, world.command("history nora mira 1").front().find("早上 and hello! 🦩!"));
    // An edited message that the user leaves.
    go_to(otto);
    type("");
    tg_gui_draft_leave(*session);
    state->composer.edited_id = state->messages.rows().back().id;
    // An edited message has its shown text and its original side by side. Typing "!" behind the
    // shown one must add it to the original, which becomes the chat's draft on leaving.
    session->edited = {state->composer.edited_id, "? Yes", tg_original_text("你好 Yes"), true};
    type("? Yes!");
    go_to(mira);
    EXPECT_EQ("你好 Yes!", at_telegram("Otto"));
}

TEST_F(drafts, keep_a_caption_in_the_drawer_until_its_files_have_gone)
{
    const auto send_below_files = [this] {
        go_to(mira);
        // The caption belongs to the chat where the session is at this moment, so it is set after
        // going there. From then on it is held apart from the composer, where the user types
        // "here".
        session->drafts.set_caption(tg_gui_draft_here(*session, "Look"));
        type("");
        tick(2);
        type("here");
        tg_gui_draft_note(*session);
        // What the drawer has for a killed program is nothing to this one.
        tg_take_kept_drafts(*session);
        // The drawer has just been read, with this program's own caption in it. If that were taken
        // for a lost text, the composer would now show "Look" above "here".
        tg_gui_draft_follow(*session);
        EXPECT_EQ("here", composer());
    };
    open();
    send_below_files();
    start();
    open();
    go_to(mira);
    // The program was started anew with the files still waiting. Nobody will send that caption any
    // more, so it comes back above what was typed below it.
    EXPECT_EQ("Look\nhere", composer());
    type("");
    go_to(otto);

    send_below_files();
    // An empty caption says that the files have gone. The drawer is written after this, so the
    // next program finds just "here".
    session->drafts.set_caption({});
    tg_keep_drafts(*session);
    start();
    open();
    go_to(mira);
    EXPECT_EQ("here", composer());
}

// A console takes over what the drawer has, and ends while the window is still there.
TEST_F(drafts, of_another_program_stay_as_they_are_by_now)
{
    const tg_live_program window_lives;
    const tg_live_program console_lives;
    open();
    // Each row is what the window does after the console has taken "half a" from the drawer, and
    // what the composer must have when the console is gone. In the first, the user has typed on to
    // "half a word", so the console's older "half a" must not come back over it.
    const std::tuple<const char*, std::function<void()>, const char*> cases[] = {
        {"typed on", [this] { type("half a word"); }, "half a word"},
        {"emptied", [this] { type(""); }, ""},
        {"sent",
         [this] {
             tg_sent sent;
             EXPECT_EQ(tg_outcome::answered, tg_gui_session_send(*session, composer(), {.is_typed = true}, sent));
             type("");
         },
         ""},
        {"being sent",
         [this] {
             // The message doesn't arrive, so unlike in the row above "half a" is still the user's
             // draft.
             world.lose_message("close");
             tg_sent sent;
             EXPECT_EQ(tg_outcome::no_answer, tg_gui_session_send(*session, composer(), {.is_typed = true}, sent));
         },
         "half a"},
    };
    for (const auto& [what, go_on, kept] : cases) {
        SCOPED_TRACE(what);
        go_to(mira);
        type("half a");
        tick();
        const std::unique_ptr<tg_session> console = open_console();
        // The console takes over what the window's tick has kept. That copy is out of date as soon
        // as the window goes on.
        tg_gui_session_tick(*console);
        world.command("time " + std::to_string(std::stol(world.command("time").front()) + 3));
        tick();
        go_on();
        tick();
        end(*console);
        // The ending console saves its drafts, but it must leave this one to the window, which
        // still has the chat open.
        EXPECT_EQ("", at_telegram("Mira"));
        tick();
        EXPECT_EQ(kept, composer());
        type("");
        go_to(otto);
        EXPECT_EQ("", at_telegram("Mira"));
        tick();
        // When both programs are done with the text, no copy may remain in the drawer, or a later
        // program would bring it back.
        EXPECT_FALSE(std::filesystem::exists("data/telegram-drafts.txt"));
    }
}

// It goes out of the drawer by itself, before he types over it.
TEST_F(drafts, of_a_console_are_in_the_window_beside_it)
{
    const tg_live_program window_lives;
    const tg_live_program console_lives;
    open();
    go_to(mira);
    const std::unique_ptr<tg_session> console = open_console();
    tg_gui_session_go_to(*console, mira);
    // Gives the console a draft in the chat where it is, as if a line typed there hadn't gone out.
    // Ending the console then hands the line on.
    tg_gui_draft_give_back(*console, tg_gui_draft_here(*console, "half a line"));
    end(*console);
    // Nothing is at Telegram yet: the line is in the drawer, and the window's next tick puts it
    // into the composer.
    EXPECT_EQ("", at_telegram("Mira"));
    tick();
    EXPECT_EQ("half a line", composer());
    type("half a line, and the rest");
    go_to(otto);
    EXPECT_EQ("half a line, and the rest", at_telegram("Mira"));
    // Here he was faster.
    tg_gui_session_go_to(*console, otto);
    tg_gui_draft_give_back(*console, tg_gui_draft_here(*console, "to Otto"));
    end(*console);
    pass(2);
    type("hello");
    tick();
    // The window's text was typed two seconds after the console's, so it stays in the composer and
    // the older one goes behind Up.
    EXPECT_EQ("hello", composer());
    tg_gui_history_recall(*state, tg_gui_side::before);
    EXPECT_EQ("to Otto", composer());
    // Both in the same second, as also with a window whose clock is ahead.
    go_to(garden);
    type("here");
    tick();
    tg_gui_session_go_to(*console, garden);
    // The console reads the drawer first and then gives back its own line, all without time
    // passing. Neither text is later than the other, so no one can give way and both are joined.
    tg_take_kept_drafts(*console);
    tg_gui_draft_give_back(*console, tg_gui_draft_here(*console, "there"));
    end(*console);
    tick();
    EXPECT_EQ("here\nthere", composer());
}

// So is whatever else the drawer has to keep.
TEST_F(drafts, are_in_the_drawer_as_soon_as_the_disk_has_room)
{
    open();
    go_to(mira);
    {
        // The disk is small as long as this object lives. The block ends its life, and from there
        // on writing succeeds again.
        const small_disk full(1);
        type("half a word");
        tick();
        // The removal can't be written down and is refused, but it isn't forgotten: the file of
        // hidden chats is checked at the end.
        EXPECT_FALSE(tg_gui_session_remove_chat(*session, otto));
        clock.pass(std::chrono::seconds(11));
        tick();
    }
    tick();
    // There is room again, but the last failure was a moment ago. The drawer isn't tried at each
    // tick, so nothing is there until eleven more seconds have passed.
    EXPECT_FALSE(std::filesystem::exists("data/telegram-drafts.txt"));
    clock.pass(std::chrono::seconds(11));
    tick();
    EXPECT_NE(std::string::npos, read_file("data/telegram-drafts.txt").find("half a word"));
    EXPECT_EQ("00000000 000003ea\n", read_file("data/telegram-hidden.txt"));
}

TEST_F(drafts, are_gone_at_telegram_as_soon_as_they_are_captions)
{
    open();
    go_to(mira);
    type("Look");
    go_to(otto);
    go_to(mira);
    // Telegram has to have the draft first, or the empty answer at the end would prove nothing.
    ASSERT_EQ("Look", at_telegram("Mira"));
    session->drafts.set_caption(tg_gui_draft_here(*session, "Look"));
    // Emptying the composer does delete here, unlike a draft from the phone: this text was the
    // window's own, and it lives on as the caption.
    type("");
    tick();
    EXPECT_EQ("", at_telegram("Mira"));
}

TEST_F(drafts, take_in_what_was_refused_while_the_user_typed_on)
{
    open();
    // Puts a text aside as refused, without the mark that it may have arrived. It waits beside the
    // composer while the user types "here".
    const auto refuse = [this](std::string_view text) {
        tg_gui_draft_put_aside(*session, text);
        type("here");
        tick();
    };
    go_to(mira);
    refuse("first");
    refuse("second");
    EXPECT_EQ("here", composer());
    // The program is killed.
    start();
    open();
    go_to(mira);
    // After the start the refused texts come back in the order in which they were refused, above
    // what was typed last.
    EXPECT_EQ("first\nsecond\nhere", composer());
    go_to(otto);
    refuse("first");
    refuse("second");
    refuse("third");
    // One goes out from behind Up, and another one is changed.
    tg_gui_history_recall(*state, tg_gui_side::before);
    tg_sent sent;
    // Up shows the latest first, so "third" goes out here and the next Up stands at "second". That
    // one is changed in place, and "first" stays untouched.
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_send(*session, composer(), {}, sent));
    tg_gui_history_recall(*state, tg_gui_side::before);
    ASSERT_EQ("second", composer());
    state->composer.text = "a second one";
    tick();
    go_to(mira);
    go_to(otto);
    EXPECT_EQ("first\na second one", composer());
}

// It would go out a second time with the refused one.
TEST_F(drafts, that_may_have_arrived_are_joined_with_nothing)
{
    open();
    for (const bool is_killed : {false, true}) {
        SCOPED_TRACE(is_killed);
        // The texts differ so that the count at the end is right in both rounds: "once, killed"
        // doesn't end with "once", and isn't counted for it.
        const std::string text = is_killed ? "once, killed" : "once";
        go_to(mira);
        tg_gui_draft_put_aside(*session, "refused");
        type(text);
        world.lose_message();
        tg_sent sent;
        EXPECT_EQ(tg_outcome::no_answer, tg_gui_session_send(*session, text, {.is_typed = true}, sent));
        if (is_killed) {
            start();
            open();
        }
        // Nobody could look.
        for (int readings = 0; readings < 9; ++readings)
            world.script("messages.getHistory", "error 500 NO_LUCK");
        // Coming back would be the time to look whether the text has arrived, but reading the
        // history fails. As long as this is open the text must stand alone, because "refused"
        // above it would make it another message.
        go_to(otto);
        go_to(mira);
        // Drops what is left of the nine failures, so that the next readings work.
        world.command("script");
        EXPECT_EQ(text, composer());
        // The same text goes out again, unchanged, and is recognized as the same message. The
        // history therefore has it once.
        EXPECT_EQ(tg_outcome::answered, tg_gui_session_send(*session, text, {.is_typed = true}, sent));
        type("");
        go_to(otto);
        go_to(mira);
        // With the doubtful text settled, the refused one can come back by itself.
        EXPECT_EQ("refused", composer());
        type("");
        const std::vector<std::string> history = world.command("history nora mira");
        EXPECT_EQ(1, std::ranges::count_if(history, [&](const std::string& line) { return line.ends_with(text); }));
    }
}

// Whoever types on behind a lost answer finds that text again where it didn't arrive, and sends none twice.
TEST_F(drafts, take_in_what_never_arrived_and_nothing_else)
{
    constexpr const char* arrives = "foreign answer; close";
    constexpr const char* is_lost = "close";
    // The first part of the long text is exactly these 3000 letters. When it has arrived, the 3000
    // times "b" behind the space are what remains.
    const std::string half(3000, 'a');
    const std::string long_text = half + ' ' + std::string(3000, 'b');
    // "texts" are sent one after the other, each with its own end, "behind" is typed after them,
    // and "left" is what the composer has on coming back. Of "one" lost and "two" arrived, "one"
    // stays above "next". Two times "ok" with one arrival leave one "ok": one message can't
    // account for two texts.
    struct {
        std::vector<std::pair<std::string, const char*>> texts;
        const char* behind;
        std::string left;
    } const cases[] = {
        {{{"one", arrives}}, "", ""},
        {{{"one", is_lost}}, "", "one"},
        {{{"one", arrives}}, "next", "next"},
        {{{"one", is_lost}}, "next", "one\nnext"},
        {{{"**one**", arrives}, {"two", is_lost}}, "next", "two\nnext"},
        {{{"one", is_lost}, {"two", arrives}}, "next", "one\nnext"},
        {{{"one", is_lost}, {"two", is_lost}}, "", "one\ntwo"},
        {{{"one", arrives}, {"two", arrives}}, "", ""},
        {{{"ok", arrives}, {"ok", arrives}}, "", ""},
        {{{"ok", arrives}, {"ok", is_lost}}, "", "ok"},
        {{{long_text, arrives}}, "next", std::string(3000, 'b') + "\nnext"},
    };
    const std::function<void()> places[] = {
        [this] { go_to(mira); },
        [this] {
            tg_gui_session_open_chat(*session, workshop);
            ASSERT_TRUE(tg_gui_session_topic_open(*session, 3));
        },
        [this] {
            tg_gui_session_open_chat(*session, harbour);
            ASSERT_EQ(tg_way_end::opened, tg_gui_session_open_comments(*session, 1));
        },
    };
    open();
    state->options.markdown = true;
    // Each case runs in a plain chat, in a topic and below a post, once with the program living on
    // and once killed: 3 * 2 * 11 = 66 rounds.
    for (const auto& come : places)
        for (const bool is_killed : {false, true})
            for (const auto& [all, behind, left] : cases) {
                // "come" is a reference into the array, so the difference of the addresses is the
                // number of the place.
                SCOPED_TRACE(testing::Message() << &come - places << (is_killed ? " killed " : " ") << all.size() << ' '
                                                << all[0].first.substr(0, 9) << ", " << left.substr(0, 9));
                come();
                for (const auto& [text, end] : all) {
                    type(text);
                    // The long text goes out in parts, and just its first one is tried. The whole
                    // text is put aside afterwards, so the session has to work out the rest by
                    // itself.
                    const std::string part = text.substr(0, text == long_text ? half.size() : text.npos);
                    world.lose_message(end);
                    tg_sent sent;
                    EXPECT_EQ(tg_outcome::no_answer, tg_gui_session_send(*session, part, {.is_typed = true}, sent));
                    type("");
                    tg_gui_draft_put_aside(*session, text, true);
                    tg_gui_draft_note(*session);
                }
                type(behind);
                tg_gui_draft_note(*session);
                // Nobody can look before he leaves.
                world.command("link lost");
                // This tick runs without a link, so the question whether the texts arrived is
                // still open when the user leaves or the program is killed.
                tg_gui_session_drafts_tick(*session);
                if (is_killed)
                    start();
                else
                    tg_gui_session_open_chat(*session, otto);
                world.command("link works");
                if (is_killed)
                    open();
                come();
                EXPECT_EQ(left, composer());
                type("");
                tick();
                tg_gui_session_open_chat(*session, otto);
                come();
                // What was emptied stays away on the next visit. A text that had been settled must
                // not be taken from the drawer a second time.
                EXPECT_EQ("", composer());
            }
}

// Whom it answers goes with it, and not with what is typed on. Behind "Up" it's still the same message.
TEST_F(drafts, stay_the_same_message_beside_what_is_typed_on)
{
    open();
    go_to(mira);
    const std::uint32_t question = state->messages.rows().front().id;
    // Sends an answer to the first message of the chat and loses its answer from Telegram. Of a
    // long text just the first 3000 letters go out, while the whole one is put aside.
    const auto lose = [&](const std::string& text, const char* end = "foreign answer; close") {
        state->reply.id = question;
        type(text);
        world.lose_message(end);
        tg_sent sent;
        const tg_sending how{.reply_to = question, .is_typed = true};
        EXPECT_EQ(tg_outcome::no_answer, tg_gui_session_send(*session, text.substr(0, 3000), how, sent));
        type("");
        tg_gui_draft_put_aside(*session, text, true);
        // The reply went aside together with its text. If it stayed here, what is typed next would
        // answer the same message by mistake.
        EXPECT_EQ(0U, state->reply.id);
    };
    lose("answer", "close");
    type("next");
    tick();
    go_to(otto);
    go_to(mira);
    // This answer never arrived, so it is joined with what was typed on, and whom it answers comes
    // back with it.
    EXPECT_EQ("answer\nnext", composer());
    EXPECT_EQ(question, state->reply.id);

    lose("once");
    tg_gui_history_recall(*state, tg_gui_side::before);
    ASSERT_EQ("once", composer());
    tg_sent sent;
    // Sent from behind Up, with the same text and the same reply. It counts as a repetition of the
    // message that has arrived, so the history shows "once" a single time.
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_send(*session, "once", {.reply_to = question}, sent));
    const std::vector<std::string> history = world.command("history nora mira");
    EXPECT_EQ(1, std::ranges::count_if(history, [](const std::string& line) { return line.ends_with("once"); }));

    type("");
    tg_gui_draft_put_aside(*session, "refused");
    const std::string rest(3000, 'b');
    lose(std::string(3000, 'a') + ' ' + rest);
    lose("ok");
    type("ok then");
    tick();
    go_to(otto);
    go_to(mira);
    // "refused" never went out and stays. Of the long text the first part arrived, so its rest
    // stays. "ok" arrived and goes, but "ok then" was typed after "ok" had been put aside, so it
    // isn't shortened to "then".
    EXPECT_EQ("refused\n" + rest + "\nok then", composer());
}

TEST_F(drafts, are_joined_with_nothing_where_they_may_stand_further_up)
{
    open();
    go_to(mira);
    type("once");
    world.lose_message();
    tg_sent sent;
    EXPECT_EQ(tg_outcome::no_answer, tg_gui_session_send(*session, "once", {.is_typed = true}, sent));
    type("");
    tg_gui_draft_put_aside(*session, "once", true);
    type("next");
    world.command("link lost");
    // Ticks while the link is down, so nobody has looked for "once" when the user leaves.
    tg_gui_session_drafts_tick(*session);
    go_to(otto);
    // Sixty newer messages push "once" far up. It did arrive, but it isn't among the last messages
    // any more when the user comes back.
    for (int i = 0; i < 60; ++i)
        world.command("say mira nora Are you there?");
    world.command("link works");
    go_to(mira);
    // Not finding "once" proves nothing here. It isn't joined with "next", since that could send
    // it a second time.
    EXPECT_EQ("next", composer());
}

// It would go out a second time with what is typed next.
TEST_F(drafts, that_have_arrived_are_drafts_no_more)
{
    // What was sent, what the composer has by then, and what must be left of that. An arrived text
    // is cut off where a space or a line break follows it: "continued behind " leaves "behind ".
    // In "typed on, and on" a comma follows, so it counts as another text and stays whole.
    const std::tuple<const char*, const char*, const char*> cases[] = {
        {"as it was", "as it was", ""},
        {"typed on", "typed on, and on", "typed on, and on"},
        {"continued", "continued behind ", "behind "},
        {"**a** `b`", "**a** `b` ||c||", "||c||"},
        {"two\nlines", "two\nlines\nand one", "and one"},
        {"changed", "now changed", "now changed"},
    };
    const tg_live_program window_lives;
    const tg_live_program console_lives;
    open();
    state->options.markdown = true;
    const auto lose_answer_in = [this](tg_session& where, std::string_view text) {
        world.lose_message();
        tg_sent sent;
        EXPECT_EQ(tg_outcome::no_answer, tg_gui_session_send(where, text, {.is_typed = true}, sent));
    };
    const auto lose_answer = [&](std::string_view text) {
        type(text);
        lose_answer_in(*session, text);
    };
    for (const auto& [sent, typed, left] : cases) {
        SCOPED_TRACE(typed);
        go_to(mira);
        lose_answer(sent);
        type(typed);
        tick(2);
        EXPECT_EQ(left, composer());
        type("");
        // While the user is elsewhere.
        lose_answer(std::string("Later: ") + sent);
        // The text changes with "Later: " in front, so it isn't mistaken for the message sent
        // above. Leaving and coming back has to clear it without a tick at the same place.
        go_to(otto);
        go_to(mira);
        EXPECT_EQ("", composer());
    }
    // Under his hands.
    lose_answer("one");
    type("one two three");
    // The caret at 7 and the anchor at 4 select "two" in "one two three". When "one " is cut off,
    // both have to move back by four, to 3 and 0, or the selection would slip to other letters.
    state->composer.caret = 7;
    state->composer.selection_anchor = 4;
    state->composer.selecting = true;
    tick(2);
    EXPECT_EQ("two three", composer());
    EXPECT_EQ("two", tg_gui_composer_selected(state->composer));
    type("");
    tick();
    // From a console that doesn't look any more.
    world.command("time " + std::to_string(std::stol(world.command("time").front()) + 3));
    const std::unique_ptr<tg_session> console = open_console();
    tg_gui_session_go_to(*console, mira);
    lose_answer_in(*console, "from there");
    tick();
    // The console's doubtful text goes through the drawer into the window. Along with it must go
    // the knowledge that it may have arrived, because the window itself has never sent it.
    tg_gui_draft_give_back(*console, tg_gui_draft_here(*console, "from there"));
    tg_keep_drafts(*console);
    tg_take_kept_drafts(*session);
    tg_gui_draft_follow(*session);
    EXPECT_EQ("from there", composer());
    type("from there and here");
    tick(2);
    // The window finds the console's message in the chat and cuts it off with the space behind it.
    EXPECT_EQ("and here", composer());
}

// The answer was lost, and the user has gone before anybody could look.
TEST_F(drafts, that_may_have_arrived_are_none_on_the_phone)
{
    const std::function<void()> close = [this] { tg_gui_session_close(*session); };
    const std::function<void()> lose_link = [this] { world.command("link lost"); };
    // "typed" is in the composer when the user leaves, and "left" is what the phone may see
    // afterwards. The unchanged text disappears, since it has arrived. After a logout or with a
    // full disk nothing could be written down about the lost answer, so the text stays a draft.
    const struct {
        const char* what;
        std::string typed;
        std::function<void()> leave;
        std::string left;
    } cases[] = {
        {"he closes the window", "Good night", close, ""},
        {"he opens another chat", "Good night", [this] { go_to(otto); }, ""},
        {"he has typed on", "Good night and hello", close, "Good night and hello"},
        {"he has typed on without a link", "Good night and hello", lose_link, "Good night and hello"},
        {"he has changed it without a link", "Good day", lose_link, "Good day"},
        {"the drawer goes, too", "Good night", [this] { (void)tg_gui_session_log_out(*session); }, "Good night"},
        {"the disk is full", "Good night",
         [this] {
             const small_disk full(1);
             type("Good night ");
             go_to(otto);
         },
         "Good night "},
    };
    for (const auto& [what, typed, leave, left] : cases) {
        SCOPED_TRACE(what);
        // One of the cases logs out, so each round begins with a new login, and so does the
        // program started after leaving.
        write_file("telegram-auth.bin", world.authorize(2, "nora").file_text);
        start();
        open();
        go_to(mira);
        type("Good night");
        world.lose_message();
        tg_sent sent;
        EXPECT_EQ(tg_outcome::no_answer, tg_gui_session_send(*session, "Good night", {.is_typed = true}, sent));
        type(typed);
        leave();
        start();
        world.command("link works");
        write_file("telegram-auth.bin", world.authorize(2, "nora").file_text);
        open();
        pass(2);
        tick(2);
        // Looked at before the chat is opened again: the draft must already be right for a user
        // who goes on with the phone.
        EXPECT_EQ(left, at_telegram("Mira"));
        go_to(mira);
        type("");
        go_to(otto);
        EXPECT_EQ("", at_telegram("Mira"));
    }
}

// What the user wrote on another device is none of them.
TEST_F(drafts, that_never_arrived_stay_whole)
{
    open();
    go_to(mira);
    // Both texts contain the "ok" that was written elsewhere, the first at its beginning and the
    // second as a line. Taken for a part of the lost message, it would shorten the first to "let's
    // go".
    for (const char* const text : {"ok let's go", "first\nok\nlast"}) {
        SCOPED_TRACE(text);
        world.command("say nora mira ok");
        type(text);
        world.lose_message("close");
        tg_sent sent;
        EXPECT_EQ(tg_outcome::no_answer, tg_gui_session_send(*session, text, {.is_typed = true}, sent));
        tick(2);
        EXPECT_EQ(text, composer());
    }
}

// Only a message that came behind the first try can be the one that was tried, however late it is seen.
TEST_F(drafts, are_known_by_what_was_there_before_them)
{
    const auto lose = [this](const char* text, const char* end) {
        type(text);
        world.lose_message(end);
        tg_sent sent;
        EXPECT_EQ(tg_outcome::no_answer, tg_gui_session_send(*session, text, {.is_typed = true}, sent));
    };
    open();
    // An "ok" is there already, written elsewhere or sent by this window itself. The second "ok"
    // doesn't arrive, and the older one must not pass for it.
    for (const bool is_own : {false, true}) {
        SCOPED_TRACE(is_own);
        go_to(mira);
        if (is_own) {
            tg_sent sent;
            type("ok");
            EXPECT_EQ(tg_outcome::answered, tg_gui_session_send(*session, "ok", {.is_typed = true}, sent));
        } else {
            world.command("say nora mira ok");
            tick();
        }
        lose("ok", "close");
        tick(2);
        EXPECT_EQ("ok", composer());
        type("");
        tick();
    }
    for (const bool is_killed : {false, true}) {
        SCOPED_TRACE(is_killed);
        lose("one", "foreign answer; close");
        world.command("link lost");
        // Five minutes without a link pass before the message can be seen, and it must still be
        // recognized as the one that was tried.
        clock.pass(std::chrono::minutes(5));
        type(is_killed ? "one" : "one two");
        tick();
        if (is_killed)
            start();
        world.command("link works");
        if (is_killed)
            open();
        go_to(otto);
        go_to(mira);
        clock.pass(std::chrono::minutes(1));
        tick(2);
        // The killed program left "one" unchanged, so nothing remains. The living one had typed on
        // to "one two", and just "two" remains.
        EXPECT_EQ(is_killed ? "" : "two", composer());
        type("");
        tick();
    }
}

TEST_F(drafts, stay_in_sight_where_nobody_can_write_any_more)
{
    open();
    go_to(evening);
    type("half a");
    state->keys = tg_gui_keys::composer;
    world.command(
        "as mira channels.editBanned(channel: @amigaevening, participant: @nora, banned_rights: "
        "chatBannedRights(view_messages: true, until_date: 0))");
    tick(2);
    // The right to write is gone, but while a text stands there the composer stays open for
    // reading, so the user can still copy it. The keys stay with it, too.
    EXPECT_TRUE(state->composer.is_read_only());
    EXPECT_FALSE(state->composer.is_closed());
    EXPECT_EQ("half a", composer());
    EXPECT_EQ(tg_gui_keys::composer, state->keys);
    go_to(mira);
    go_to(evening);
    EXPECT_EQ("half a", composer());
    type("");
    // Rights are shown anew after the text was emptied. With nothing left to read, the composer
    // closes and gives up the keys.
    tg_gui_session_show_rights(*session);
    EXPECT_TRUE(state->composer.is_closed());
    EXPECT_EQ(tg_gui_keys::nobody, state->keys);

    // Where the user leaves himself.
    go_to(harbour);
    type("a thought");
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_leave_chat(*session, harbour, false));
    go_to(mira);
    EXPECT_EQ("", composer());
    tg_gui_history_recall(*state, tg_gui_side::before);
    EXPECT_EQ("a thought", composer());
}

TEST_F(drafts, outlast_the_place_where_they_were_written)
{
    open();
    go_to(evening);
    type("half a");
    const std::string me = "(channel: @amigaevening, participant: @nora, banned_rights: ";
    world.command("as mira channels.editBanned" + me + "chatBannedRights(view_messages: true, until_date: 0))");
    tick(2);
    go_to(mira);
    // Gives the session time to drop the chat from the list. The draft must outlive that row and
    // is found behind Up in another chat.
    for (int ticks = 0; ticks < 9; ++ticks) {
        clock.pass(std::chrono::seconds(2));
        tick();
    }
    EXPECT_EQ(nullptr, row_of(evening));
    tg_gui_history_recall(*state, tg_gui_side::before);
    EXPECT_EQ("half a", composer());
    // The user is invited again while no session is open. The new program has to bring the old
    // draft back to its chat by itself.
    start();
    world.command("as mira channels.inviteToChannel(channel: @amigaevening, users: [@nora])");
    open();
    tick(3);
    go_to(evening);
    EXPECT_EQ("half a", composer());
    type("");

    // Also where nobody could tell it.
    for (const bool is_told : {true, false}) {
        // In the second round the topic is deleted while the link is down. The session gets no
        // word of it and has to notice by itself afterwards, hence four ticks instead of one.
        SCOPED_TRACE(is_told);
        std::uint32_t topic = 0;
        tg_gui_session_open_chat(*session, workshop);
        ASSERT_EQ(tg_outcome::answered, tg_gui_session_topic_create(*session, "Solder", topic));
        ASSERT_TRUE(tg_gui_session_topic_open(*session, topic));
        const std::string text = is_told ? "under a topic" : "offline";
        type(text);
        if (!is_told)
            world.command("link lost");
        tick();
        world.command("delete nora workshop " + std::to_string(topic));
        world.command("link works");
        tick(is_told ? 1 : 4);
        tg_gui_session_open_chat(*session, mira);
        tg_gui_history_recall(*state, tg_gui_side::before);
        EXPECT_EQ(text, composer());
    }
    tg_gui_session_open_chat(*session, harbour);
    ASSERT_EQ(tg_way_end::opened, tg_gui_session_open_comments(*session, 1));
    type("under a post");
    tick();
    world.command("delete jonas harbournews 1");
    tick();
    tg_gui_session_open_chat(*session, mira);
    tg_gui_history_recall(*state, tg_gui_side::before);
    EXPECT_EQ("under a post", composer());
}

// On his way to another chat he writes nowhere either, but that chat's draft stands there already.
TEST_F(drafts, to_nobody_can_be_recalled)
{
    open();
    go_to(mira);
    type("hers");
    // From here on the session is in no chat, so what is typed belongs to nobody.
    tg_gui_session_leave_place(*session);
    for (const char* const text : {"", "To nobody"}) {
        type(text);
        tg_gui_session_begin_visit(*session, mira);
        EXPECT_EQ("hers", composer());
        go_to(mira);
        EXPECT_EQ("hers", composer());
        tg_gui_history_recall(*state, tg_gui_side::before);
        // An empty text leaves nothing behind, so Up changes nothing and the chat's own draft
        // stays. "To nobody" went behind Up when the visit began.
        EXPECT_EQ(*text != '\0' ? text : "hers", composer());
        tg_gui_session_leave_place(*session);
    }
    // Two rounds, but just one line: neither the empty text nor "hers" was put there.
    EXPECT_EQ(1, state->history.count);
}

TEST_F(drafts, of_a_group_go_with_it)
{
    // The channel into which the world turns the group. Both are different chats for the session,
    // so the draft has to be carried from one to the other.
    constexpr tg_peer new_garden{tg_peer_kind::channel, 9001};
    open();
    go_to(garden);
    type("Who has a rake?");
    state->reply.id = 1;
    world.command("as otto messages.migrateChat(chat_id: 2001)");
    tick();
    clock.pass(std::chrono::seconds(9));
    tick();
    EXPECT_EQ("Who has a rake?", composer());
    go_to(new_garden);
    EXPECT_EQ("Who has a rake?", composer());
    // The new channel counts its messages anew, so the number of the answered message would point
    // to a different one there, or to none.
    EXPECT_EQ(0U, state->reply.id);
    go_to(garden);
    EXPECT_EQ("", composer());
}

TEST_F(drafts, of_a_group_take_along_what_was_refused_beside_them)
{
    open();
    go_to(garden);
    tg_gui_draft_put_aside(*session, "refused");
    type("once");
    world.lose_message("close");
    tg_sent sent;
    EXPECT_EQ(tg_outcome::no_answer, tg_gui_session_send(*session, "once", {.is_typed = true}, sent));
    go_to(mira);
    world.command("as otto messages.migrateChat(chat_id: 2001)");
    tick();
    clock.pass(std::chrono::seconds(9));
    tick();
    go_to({tg_peer_kind::channel, 9001});
    // The lost text didn't arrive, so it may be joined with the refused one, and both have moved
    // to the new channel in their order.
    EXPECT_EQ("refused\nonce", composer());
}

TEST_F(drafts, keep_letters_that_cant_be_shown_in_all_parts_of_a_long_text)
{
    std::string soup = "щи";
    // "щи" has four bytes and each further one five with its space, so the loop stops at 1401
    // words and 7004 bytes. Shown as question marks, that is 2801 characters, more than one part
    // of 2500.
    while (soup.size() < 7000)
        soup += " щи";
    world.command("draft nora mira " + soup);
    open();
    go_to(mira);
    const std::string text = composer();
    std::string sent;
    for (std::size_t place = 0; place < text.size();) {
        // "length" is what is sent and "next" how far to go on, which may include the space at the
        // break. Both count in the shown text, not in the letters behind it.
        const tg_gui_message_piece part = tg_gui_message_part(std::string_view(text).substr(place), 2500);
        tg_sent end;
        EXPECT_EQ(tg_outcome::answered,
                  tg_gui_session_send(*session, text.substr(place, part.length), {.is_typed = true}, end));
        place += part.next;
        // The composer now begins with a later question mark than before. Each mark has to keep
        // its own letters, although those in front of it are gone.
        type(std::string_view(text).substr(place));
        // Collects what really went out, with the space that was dropped between two parts, so
        // that the whole can be compared with the draft from the phone.
        sent += (sent.empty() ? "" : " ") + state->messages.rows().back().sent;
    }
    EXPECT_EQ(soup, sent);
}

TEST_F(drafts, come_back_as_they_were_typed)
{
    open();
    go_to(mira);
    state->options.markdown = true;
    for (const std::string_view text : {"```\nx = 1\n```", "__**a**__ b ", "```c\nx\n``` and `y`", "a ||b||"}) {
        type(text);
        go_to(otto);
        tick();
        // Reads the drafts from Telegram again. There they are text with styles and not marks, so
        // the marks have to be written back exactly as the user had typed them.
        EXPECT_EQ(tg_outcome::answered, tg_gui_session_fetch_drafts(*session));
        go_to(mira);
        EXPECT_EQ(text, composer());
    }
}

TEST_F(drafts, keep_whom_they_mention_by_name)
{
    open();
    go_to(garden);
    // A mention by name needs the user's id and access hash, which the word "Otto" in the text
    // doesn't tell. If just the text were kept, it would be sent as a plain word.
    session->mentions.named = {
        {{otto.id, *tg_gui_session_peer(*session, otto).access_hash}, tg_display_text<56>("Otto")}};
    // The first part of a long text goes out before.
    type("Hello Ask Otto");
    tg_sent sent;
    // "more_parts" says that the text goes on. "Otto" isn't in this part, so the mention must stay
    // for the next one instead of going with the message.
    EXPECT_EQ(tg_outcome::answered,
              tg_gui_session_send(*session, "Hello", {.more_parts = true, .is_typed = true}, sent));
    type("Ask Otto");
    go_to(mira);
    // The mentions went aside with the draft. They must not apply to an "Otto" typed in another
    // chat.
    EXPECT_EQ(0U, session->mentions.named.size());
    for (const bool begins_anew : {false, true}) {
        if (begins_anew) {
            start();
            open();
        }
        go_to(garden);
        EXPECT_EQ("Ask Otto", composer());
        ASSERT_EQ(1U, session->mentions.named.size());
        EXPECT_EQ(otto.id, session->mentions.named.front().user.id);
    }
}

TEST_F(drafts, of_comments_stay_with_their_post)
{
    const std::string root = world.command("history nora amigaevening").back();
    // The line begins with the number of the message, and stoul stops reading behind it.
    const tg_place_wish post{.thread = static_cast<std::uint32_t>(std::stoul(root))};
    open();
    tg_gui_session_open_chat(*session, evening, post);
    type("a comment");
    go_to(mira);
    // Telegram's draft of the group is for the group alone, so a comment saved there would show up
    // in the wrong place on the phone.
    EXPECT_EQ("", at_telegram("Amiga evening"));
    start();
    open();
    go_to(evening);
    EXPECT_EQ("", composer());
    type("to the group");
    tg_gui_session_open_chat(*session, evening, post);
    EXPECT_EQ("a comment", composer());
    tg_sent sent;
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_send(*session, composer(), {.is_typed = true}, sent));
    type("");
    go_to(mira);
    // The comment went out, but that must not clear the group's own draft, although both are in
    // the same chat.
    EXPECT_EQ("to the group", at_telegram("Amiga evening"));
}

TEST_F(drafts, go_with_a_typed_message_alone)
{
    open();
    go_to(mira);
    type("half a");
    go_to(otto);
    go_to(mira);
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_send_to(*session, mira, "from a script"));
    // A message that wasn't typed has nothing to do with the composer, so it leaves the saved
    // draft alone.
    EXPECT_EQ("half a", at_telegram("Mira"));
    // Gives a draft to a chat that isn't open. The composer shows Mira's and must not change; the
    // caption appears on going to Otto.
    tg_gui_draft_give_back(*session, {.chat = otto, .text = tg_original_text("a caption"), .is_unsaved = true});
    EXPECT_EQ("half a", composer());
    tg_sent sent;
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_send(*session, "whole", {.is_typed = true}, sent));
    EXPECT_EQ("", at_telegram("Mira"));
    type("");
    go_to(otto);
    EXPECT_EQ("a caption", composer());
}

// On a slow line the message may arrive behind a text that was saved later.
TEST_F(drafts, go_with_a_message_only_where_it_was_typed_from_them)
{
    // Each row brings "half a" into the composer in its own way and says what Telegram must keep
    // after it was sent. A shorter "half" saved late by the phone is a beginning of the same text
    // and goes with it. "and more" is a text of its own, so it stays.
    const std::tuple<const char*, std::function<void()>, const char*> cases[] = {
        {"kept a moment ago",
         [this] {
             type("half a");
             go_to(otto);
             go_to(mira);
         },
         ""},
        {"from the phone",
         [this] {
             world.command("draft nora mira half a");
             tick(2);
         },
         ""},
        {"typed on both",
         [this] {
             type("half a");
             tick();
             pass(2);
             world.command("draft nora mira half a");
             tick(2);
         },
         ""},
        {"begun on the phone, which saves it late",
         [this] {
             type("half a");
             tick();
             pass(2);
             world.command("draft nora mira half");
             tick(2);
         },
         ""},
        {"saved meanwhile",
         [this] {
             type("half a");
             world.command("draft nora mira and more");
             tick();
         },
         "and more"},
    };
    open();
    for (const auto& [what, write, left] : cases) {
        SCOPED_TRACE(what);
        go_to(mira);
        write();
        ASSERT_EQ("half a", composer());
        tg_sent sent;
        EXPECT_EQ(tg_outcome::answered, tg_gui_session_send(*session, "half a", {.is_typed = true}, sent));
        EXPECT_EQ(left, at_telegram("Mira"));
        type("");
        go_to(otto);
        pass(2);
    }
}

// Each text stands either there or behind Up, and Up isn't filled with its beginnings.
TEST_F(drafts, that_give_way_to_another_text_can_be_recalled)
{
    // Two seconds pass first, so each text from the phone is later than the one before it. The
    // ticks let the window hear of it.
    const auto draft_on_phone = [this](const std::string& text) {
        pass(2);
        world.command("draft nora mira " + text);
        tick(2);
    };
    const auto lines = [this] {
        // The array has a fixed size, and only the first "count" lines are in use.
        const std::span all = std::span(state->history.lines).first(static_cast<std::size_t>(state->history.count));
        return std::vector<std::string>(all.begin(), all.end());
    };
    using texts = std::vector<std::string>;
    open();
    go_to(mira);
    type("here");
    tick();
    for (const char* const text : {"on", "on the", "on the phone"}) {
        draft_on_phone(text);
        EXPECT_EQ("here", composer());
    }
    // Three texts came from the phone, but each was the beginning of the next, so the longer one
    // took the place of the shorter behind Up.
    EXPECT_EQ(texts{"on the phone"}, lines());
    // Telegram tells it again.
    tg_gui_history_add(state->history, "sent");
    ASSERT_EQ(tg_outcome::answered, tg_gui_session_fetch_drafts(*session));
    EXPECT_EQ((texts{"on the phone", "sent"}), lines());
    // Takes the line "sent" out again. It was there so that a second "on the phone" would have
    // been seen as a new line behind it.
    --state->history.count;
    // It had it, and another one is there now.
    go_to(otto);
    draft_on_phone("here we go");
    // Leaving had saved "here", and "here we go" continues it. Nothing is lost by that, so "here"
    // doesn't go behind Up. "never mind" doesn't continue "here we go", which therefore does.
    EXPECT_EQ(texts{"on the phone"}, lines());
    draft_on_phone("never mind");
    EXPECT_EQ((texts{"on the phone", "here we go"}), lines());
    go_to(mira);
    EXPECT_EQ("never mind", composer());
    // Sent there.
    draft_on_phone("");
    EXPECT_EQ("", composer());
    // An empty draft means that the text was sent on the phone. It isn't lost, so it isn't added
    // to the lines.
    EXPECT_EQ((texts{"on the phone", "here we go"}), lines());
    // A line that the user looks at stays.
    type("here");
    draft_on_phone("once");
    tg_gui_history_recall(*state, tg_gui_side::before);
    draft_on_phone("once more");
    EXPECT_EQ("once", composer());
    // "once more" would take the place of "once" as its longer form, but the user has that line in
    // the composer at this moment, so the new one is added behind it.
    EXPECT_EQ((texts{"on the phone", "here we go", "once", "once more"}), lines());
    go_to(otto);
    EXPECT_EQ("here", at_telegram("Mira"));
    // After a gap Telegram also tells again what the window itself had there.
    go_to(mira);
    type("mine");
    go_to(otto);
    go_to(mira);
    type("new");
    world.command("link lost");
    draft_on_phone("meanwhile");
    world.command("link works");
    tick(3);
    EXPECT_EQ("new", composer());
    // "mine" was saved by this window itself and then replaced by the user, so it isn't news. Just
    // "meanwhile", which was written on the phone during the gap, is added.
    EXPECT_EQ((texts{"on the phone", "here we go", "once", "once more", "meanwhile"}), lines());
}

TEST_F(drafts, of_a_console_stand_below_what_comes_from_the_phone)
{
    const std::unique_ptr<tg_session> console = open_console();
    tg_gui_session_tick(*console);
    tg_gui_session_go_to(*console, mira);
    // The console can't save its line at once, so the phone writes in between and the later
    // attempts meet a draft that the console doesn't know.
    world.script("messages.saveDraft", "error 500 NO_LUCK");
    tg_gui_draft_give_back(*console, tg_gui_draft_here(*console, "half a line"));
    end(*console);
    pass(2);
    world.command("draft nora mira on the phone");
    for (int ticks = 0; ticks < 3; ++ticks) {
        clock.pass(std::chrono::seconds(61));
        tg_gui_session_tick(*console);
    }
    tg_gui_session_go_to(*console, otto);
    end(*console);
    // The world's list shows a line break as a backslash and an "n".
    EXPECT_EQ("on the phone\\nhalf a line", at_telegram("Mira"));
    // Also where nobody could tell it. The phone may have gone on with what was there, or not.
    const std::pair<const char*, const char*> texts[] = {
        {"another one", "another one\\non the phone\\nhalf a line\\nmore"},
        {"on the phone", "on the phone\\nanother one\\nhalf a line\\nmore\\nand more"},
    };
    const char* typed = "more";
    for (const auto& [on_phone, both] : texts) {
        tg_gui_session_go_to(*console, mira);
        world.command("link lost");
        tg_gui_session_tick(*console);
        world.command(std::string("draft nora mira ") + on_phone);
        // The first round gets "more", the second "and more", because exchange returns the old
        // value and leaves the new one for next time.
        tg_gui_draft_give_back(*console, tg_gui_draft_here(*console, std::exchange(typed, "and more")));
        world.command("link works");
        tg_gui_session_go_to(*console, otto);
        rest();
        end(*console);
        EXPECT_EQ(both, at_telegram("Mira"));
    }
}

TEST_F(drafts, from_the_phone_can_be_recalled_where_the_user_types_on)
{
    open();
    go_to(mira);
    world.command("draft nora mira on the phone");
    ASSERT_EQ(tg_outcome::answered, tg_gui_session_fetch_drafts(*session));
    // The user types over a draft that has come from the phone. His own text takes the place, and
    // the other one isn't lost.
    type("here");
    tick();
    EXPECT_EQ("here", composer());
    tg_gui_history_recall(*state, tg_gui_side::before);
    EXPECT_EQ("on the phone", composer());
    go_to(otto);
    EXPECT_EQ("here", at_telegram("Mira"));
    // He types and leaves before the window has heard of it.
    go_to(mira);
    const long now = std::stol(world.command("time").front());
    // Sets the world back by five seconds while the phone writes, so that its draft is older than
    // what is typed now, and the window hasn't been told of it.
    world.command("time " + std::to_string(now - 5));
    world.command("draft nora mira a moment ago");
    world.command("time " + std::to_string(now));
    type("here and now");
    go_to(otto);
    // The later text wins at Telegram. The older one is discovered only on leaving and still has
    // to go behind Up.
    EXPECT_EQ("here and now", at_telegram("Mira"));
    tg_gui_history_recall(*state, tg_gui_side::before);
    EXPECT_EQ("a moment ago", composer());
}

// Each key would cost a whole list otherwise.
TEST_F(drafts, are_shown_in_the_list_when_the_user_has_left)
{
    open();
    go_to(mira);
    tick(2);
    // Forgets what was still to be painted, so that whatever is marked below comes from the
    // typing.
    state->unpainted = {};
    for (const char* const text : {"h", "ha", "half a word"}) {
        type(text);
        tick();
        EXPECT_FALSE(state->unpainted.all) << text;
        EXPECT_FALSE(row_of(mira)->draft_shown);
    }
    go_to(otto);
    // Leaving the chat is what puts the draft into its row of the list.
    EXPECT_EQ("half a word", row_of(mira)->preview.view());
    // On the phone he goes on with it.
    world.command("as nora messages.saveDraft(peer: @mira, message: \"a whole word\")");
    tick(2);
    EXPECT_EQ("a whole word", row_of(mira)->preview.view());
}

TEST_F(drafts, are_seen_under_their_own_chats_name_as_soon_as_that_opens)
{
    open();
    go_to(mira);
    type("to Mira");
    // The visit has begun but not ended. The composer already belongs to Otto here, and the tick
    // after it must not save Mira's text for him or his empty one for her.
    tg_gui_session_begin_visit(*session, otto);
    EXPECT_EQ("", composer());
    tick();
    go_to(otto);
    type("to Otto");
    // The window may go where it is already.
    tg_gui_session_begin_visit(*session, otto);
    // Going to the chat that is open already must neither empty its text nor bring back an older
    // one.
    tg_gui_session_visit(*session, otto);
    EXPECT_EQ("to Otto", composer());
    tg_gui_session_begin_visit(*session, mira);
    EXPECT_EQ("to Mira", composer());
    tg_gui_session_visit(*session, mira);
    EXPECT_EQ("to Mira", composer());
    EXPECT_EQ("to Otto", at_telegram("Otto"));
}

// He types words that are nowhere else, goes about, and the line and the program end when they like.
TEST_F(drafts, lose_no_word_of_a_restless_user)
{
    // A small model of what must be true: "text" is what the user has typed in that chat and not
    // sent or deleted.
    struct place {
        tg_peer chat;
        std::string name;
        std::string text;
    } places[] = {{mira, "Mira", ""}, {otto, "Otto", ""}, {evening, "Amiga evening", ""}, {garden, "Garden", ""}};
    // The sequence follows from the test program's seed alone, so a failure can be repeated with
    // the same seed, and the trace names its step.
    std::minstd_rand random(static_cast<unsigned>(testing::UnitTest::GetInstance()->random_seed()) + 7);
    const tg_live_program window_lives;
    const tg_live_program console_lives;
    std::unique_ptr<tg_session> console;
    open();
    place* here = &places[0];
    go_to(here->chat);
    for (int step = 0; step < 400; ++step) {
        SCOPED_TRACE(step);
        switch (random() % 13) {
            case 0:
            case 1:
            case 2:
                here = &places[random() % std::size(places)];
                tg_gui_session_open_chat(*session, here->chat);
                break;
            case 3:
                world.script("messages.saveDraft", random() % 2 == 0 ? "close" : "error 500 NO_LUCK");
                break;
            case 4:
                world.script("messages.getAllDrafts", random() % 2 == 0 ? "close" : "error 500 NO_LUCK");
                break;
            case 5:
                start();
                open();
                // The new session may have met a scripted failure when it read the drafts. The
                // composer is compared right after this step, so the reading is repeated until it
                // has succeeded.
                while (!session->readings[tg_reading::drafts].was_read()) {
                    session->read_again(tg_reading::drafts);
                    rest();
                }
                tg_gui_session_open_chat(*session, here->chat);
                break;
            case 6:
                tick();
                if (console)
                    tg_gui_session_tick(*console);
                break;
            case 7:
                here->text.clear();
                type("");
                break;
            case 8:
                // The model is emptied only after an answer. Without one, the text has to stay in
                // the composer.
                if (tg_sent sent; !here->text.empty() && tg_gui_session_send(*session, here->text, {.is_typed = true},
                                                                             sent) == tg_outcome::answered) {
                    here->text.clear();
                    type("");
                }
                break;
            case 9:
                // An open console is ended and then destroyed, since exchange hands out its only
                // owner; otherwise a new one is opened. So it comes and goes while the window is
                // in any state.
                if (console)
                    end(*std::exchange(console, nullptr));
                else
                    console = open_console();
                break;
            default:
                // The number of the step makes each word unique, as in "word12 word15", so a lost,
                // doubled or misplaced word shows at once.
                here->text += (here->text.empty() ? "word" : " word") + std::to_string(step);
                type(here->text);
        }
        // An assertion and not an expectation, because after the first difference the model says
        // nothing about the later steps any more.
        ASSERT_EQ(here->text, composer());
    }
    // The console just disappears here, without saving its drafts first.
    console.reset();
    // Removes the failures that no call has used up yet. Leaving the place then puts the last
    // composer among the drafts, and two rests give refused savings time to be repeated before the
    // texts are compared.
    world.command("script");
    tg_gui_session_leave_place(*session);
    rest();
    rest();
    for (const place& each : places)
        EXPECT_EQ(each.text, at_telegram(each.name));
}
