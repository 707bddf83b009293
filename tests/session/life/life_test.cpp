// A session from its opening to its end, and its connection in between.
#include <algorithm>
#include <functional>

#include "session_fixture.hpp"
#include "tg_account_requests.hpp"
#include "tg_avatars.hpp"
#include "tg_chat_archive.hpp"
#include "tg_chat_leaving.hpp"
#include "tg_chat_list.hpp"
#include "tg_hidden_messages.hpp"
#include "tg_known_chats.hpp"
#include "tg_notify_prefs.hpp"
#include "tg_presence.hpp"
#include "tg_session_drafts.hpp"

namespace {

namespace fs = std::filesystem;

class life : public session_fixture {
protected:
    // Until it came, also when the machine is busy.
    void receive(const char* text)
    {
        // This is real time, 10 ms for each of at most 100 tries, so about a second in all. The
        // session's own clock stands still meanwhile, and what is shown for some seconds does not
        // run out.
        constexpr timespec moment{0, 10'000'000};
        for (int tries = 0; tries < 100 && state->header.activity != text; ++tries) {
            nanosleep(&moment, nullptr);
            tg_gui_session_receive_pending(*session);
        }
        EXPECT_EQ(text, state->header.activity.view());
    }
};

}  // namespace

TEST_F(life, tells_why_it_does_not_open)
{
    fs::rename("telegram-auth.bin", "login");
    EXPECT_EQ("cannot read telegram-auth.bin", tg_gui_session_open(*session).view());
    // The message names whatever file the session was told to use. The former name is kept to be
    // put back.
    const char* const file = std::exchange(session->files.auth, "other.bin");
    EXPECT_EQ("cannot read other.bin", tg_gui_session_open(*session).view());
    session->files.auth = file;
    fs::rename("login", "telegram-auth.bin");
    // Copied into a string, because the pointer from getenv need not be valid any more after
    // setenv.
    const std::string port = std::getenv("SORVANE_DC_PORT");
    setenv("SORVANE_DC_PORT", "1", 1);
    EXPECT_EQ("cannot reach Telegram", tg_gui_session_open(*session).view());
    EXPECT_FALSE(session->is_open);
    setenv("SORVANE_DC_PORT", port.c_str(), 1);
    // The scripted answer is for one request. The opening after it succeeds with the same file, so
    // a failed try must leave nothing behind in the session that would stop the next one.
    world.script("*", "error 401 AUTH_KEY_UNREGISTERED");
    EXPECT_EQ("Telegram has ended this login", tg_gui_session_open(*session).view());
    EXPECT_FALSE(session->is_open);
    open();
    EXPECT_TRUE(session->is_open);
}

TEST_F(life, ends_a_login)
{
    const struct {
        std::function<void()> end;
        bool files_stay;
        bool is_told;
        std::string typed;
        // The order of the cases matters. The first two send the typed text to Telegram as a
        // draft. The last one ends the login here alone and tells Telegram nothing, so "half a
        // text" from the round before is still there.
        std::string draft;  // of the chat, at Telegram
    } cases[] = {
        {[] {}, true, false, "half a", "half a"},
        {[this] { EXPECT_TRUE(tg_gui_session_log_out(*session)); }, false, true, "half a text", "half a text"},
        {[this] { tg_gui_session_log_out_local(*session); }, false, false, "all of it", "half a text"},
    };
    for (const auto& [end, files_stay, is_told, typed, draft] : cases) {
        // Each round needs a new login, as the one before may have ended it and removed its file.
        write_file("telegram-auth.bin", world.authorize(2, "nora").file_text);
        start();
        open();
        go_to(mira);
        state->composer.text = typed;
        world.calls();
        end();
        tg_gui_session_close(*session);
        EXPECT_EQ(is_told, !calls_of("auth.logOut").empty());
        for (const char* const file : {"telegram-auth.bin", "data/telegram-peers.txt", "data/telegram-last.txt"})
            EXPECT_EQ(files_stay, fs::exists(file)) << file;
        // This one does not belong to the login and outlasts all three ways.
        EXPECT_TRUE(fs::exists("data/telegram-api.txt"));
        const std::vector<std::string> chats = world.command("chats nora");
        EXPECT_EQ(1, std::ranges::count_if(
                         chats, [&draft](const std::string& chat) { return chat.ends_with("draft: " + draft); }))
            << draft;
    }
}

// Also when it is the same one again: the pictures went with its files.
TEST_F(life, begins_with_nothing_of_the_last_account)
{
    const std::string picture(tg_avatar_path(mira.id));
    for (int logins = 0; logins < 2; ++logins) {
        write_file("telegram-auth.bin", world.authorize(2, "nora").file_text);
        open();
        world.calls();
        // The first login has already said that the user is online. The second must say it again
        // and not take it as told.
        EXPECT_EQ(tg_outcome::answered, tg_gui_session_presence(*session, true));
        EXPECT_NE("", calls_of("account.updateStatus"));
        go_to(mira);
        EXPECT_TRUE(fs::exists(picture)) << logins;
        tg_gui_session_log_out_local(*session);
        tg_gui_session_close(*session);
        EXPECT_FALSE(fs::exists(picture));
    }
}

TEST_F(life, shows_nobody_the_chats_of_another_person)
{
    const std::string nora_s_login = read_file("telegram-auth.bin");
    for (const bool is_told_at_once : {true, false}) {
        write_file("telegram-auth.bin", nora_s_login);
        start();
        open();
        ASSERT_NE(nullptr, row_of(garden));
        // Somebody has copied his own login into her drawer.
        write_file("telegram-auth.bin", world.authorize(4, "jonas").file_text);
        start();
        // Without this answer the session opens before it knows whose login it has. It may show
        // the old list for that long, so the user can even type into a chat of hers.
        if (!is_told_at_once)
            world.script("users.getUsers", "close");
        open();
        if (!is_told_at_once) {
            go_to(garden);
            state->composer.text = "for the garden club";
        }
        // Now it learns that it is Jonas. The rows, the messages and the typed text of the other
        // person have to go together, and his own chats take their place.
        tick();
        EXPECT_EQ("", state->composer.text.view());
        EXPECT_EQ("", messages());
        EXPECT_EQ(nullptr, row_of(garden)) << chats();
        EXPECT_NE(nullptr, row_of(harbour)) << chats();
        EXPECT_EQ(jonas.id, session->own_id);
        EXPECT_TRUE(session->own_name.view().starts_with("Jonas")) << session->own_name.view();
    }
}

// Another program has logged out, and perhaps somebody else in.
TEST_F(life, goes_on_as_nobody_else)
{
    const std::string own_login = read_file("telegram-auth.bin");
    const std::string jonas_login = world.authorize(4, "jonas").file_text;
    // Three cases: another login after the connection is lost, an empty file after it is lost, and
    // another login while the connection still stands. In the last one nothing fails by itself, so
    // the session has to look at the file.
    for (const auto& [other, has_link] : {std::pair(jonas_login, false), {std::string(), false}, {jonas_login, true}}) {
        write_file("telegram-auth.bin", own_login);
        open();
        go_to(mira);
        write_file("telegram-auth.bin", other);
        // Whatever the list has now, it is for somebody else's eyes.
        const std::string before = chats();
        fs::remove("data/telegram-peers.txt");
        tg_gui_session_reload_chats(*session);
        EXPECT_EQ(before, chats());
        world.calls();
        if (!has_link) {
            // The next request would need a new connection, and for that the file, which now holds
            // somebody else's login. It has to fail without a call.
            tg_mtproto_close_auth_context(session->context);
            EXPECT_EQ(tg_outcome::failed, session->tell("users.getSelf", tg_mtproto_build_users_get_self));
        }
        tick(2);
        EXPECT_EQ("", calls_of(""));
        EXPECT_EQ(tg_mtproto_login_removed, tg_gui_session_closed_reason());
        // Answers true although it moves nothing: the file is no longer the one of this session
        // and must stay as the other program wrote it.
        EXPECT_TRUE(tg_gui_session_closed_put_aside(*session));
        tg_gui_session_close(*session);
        EXPECT_EQ(other, read_file("telegram-auth.bin"));
    }
}

// A backup may have its file, or another program may be about to replace it.
TEST_F(life, goes_on_when_its_login_was_gone_for_a_moment)
{
    const std::string login = read_file("telegram-auth.bin");
    open();
    go_to(mira);
    world.command("say mira nora Ahoy");
    fs::remove("telegram-auth.bin");
    tg_gui_session_reload_chats(*session);
    world.calls();
    tick();
    // While the file is away nothing is sent, but this alone is no reason to end: the closed
    // reason stays empty after one tick, and the same request is answered once the file is back.
    EXPECT_EQ(tg_outcome::failed, session->tell("users.getSelf", tg_mtproto_build_users_get_self));
    EXPECT_EQ("", calls_of(""));
    EXPECT_EQ("", tg_gui_session_closed_reason());
    write_file("telegram-auth.bin", login);
    EXPECT_EQ(tg_outcome::answered, session->tell("users.getSelf", tg_mtproto_build_users_get_self));
    tick();
    EXPECT_TRUE(messages().ends_with("Ahoy|")) << messages();

    fs::remove("telegram-auth.bin");
    // Two ticks in a row without the file count as a logout by another program; the single one
    // above did not.
    tick(2);
    EXPECT_EQ(tg_mtproto_login_removed, tg_gui_session_closed_reason());
    // Telegram knows it as before.
    write_file("telegram-auth.bin", login);
    // The session has given up, but the login in the file was not closed by Telegram. Putting it
    // aside would cost the user a login that still works, so it stays in place.
    EXPECT_TRUE(tg_gui_session_closed_put_aside(*session));
    EXPECT_EQ(login, read_file("telegram-auth.bin"));
}

// Somebody else logs in while this one still hears of chats.
TEST_F(life, adds_its_chats_to_no_other_persons_list)
{
    for (const std::string& other : {read_file("telegram-auth.bin"), world.authorize(4, "jonas").file_text}) {
        // Has to be compared before the file is written below. In the second round it still holds
        // her login from the first, so Jonas's differs from it.
        const bool is_own = other == read_file("telegram-auth.bin");
        start();
        open();
        write_file("telegram-auth.bin", other);
        fs::remove("data/telegram-peers.txt");
        (void)tg_gui_session_reload_chat_list(*session);
        const std::string known = fs::exists("data/telegram-peers.txt") ? read_file("data/telegram-peers.txt") : "";
        // 0x3e9 is 1001, her own id. With her login back in place the removed list is written anew
        // with her chats; with another's it must get neither her id nor her chats.
        EXPECT_EQ(is_own, known.find("self id 0x00000000000003e9 ") != known.npos) << known;
        EXPECT_EQ(is_own, known.find("Garden club") != known.npos) << known;
    }
}

// Whatever its user does there, until the next poll tells him.
TEST_F(life, changes_no_list_of_whoever_is_logged_in_now)
{
    // Static, because the lambdas don't capture it and emplace_back takes it by reference. A plain
    // local constant would not compile there.
    static constexpr std::uint32_t message = 7;
    // Each case pairs a file with an action that writes it. A new file that belongs to the account
    // should get a case here, too.
    const struct {
        std::string file;
        std::function<void()> change;
    } cases[] = {
        {"data/telegram-peers.txt",
         [this] {
             session->chats.unread.set(garden, 0, 77);
             tg_save_unread(*session);
         }},
        {"data/telegram-archived.txt", [this] { tg_gui_archived_set(*session, garden, true); }},
        {"data/telegram-pins.txt",
         [this] {
             session->chats.pins.change([](std::vector<tg_pinned_chat>& pins) {
                 pins.push_back({garden});
                 return true;
             });
         }},
        {"data/telegram-hidden-msgs.txt", [this] { (void)tg_gui_session_hide(*session, message); }},
        {"data/telegram-chat-notify.txt",
         [] {
             (void)tg_notify_override_set("data/telegram-chat-notify.txt", garden.id,
                                          {tg_notify_override::kind::mute, {}, 0});
         }},
        {"data/telegram-saved.txt",
         [this] {
             session->saved_files.change([](std::vector<tg_saved_file>& files) {
                 files.emplace_back(garden, message);
                 return true;
             });
         }},
        {"data/telegram-drafts.txt",
         [this] {
             tg_gui_draft_give_back(*session, tg_gui_draft_here(*session, "half a"));
             tg_keep_drafts(*session);
         }},
        {"data/telegram-last.txt", [this] { session->last_messages.save(session->known); }},
        {tg_avatar_path(mira.id).c_str(),
         [] { (void)tg_file_write_text(tg_avatar_path(mira.id).c_str(), "another picture"); }},
        {"data/telegram-auth-dc5.bin", [] { (void)tg_file_write_text("data/telegram-auth-dc5.bin", "a key"); }},
        {"data/telegram-hidden.txt", [this] { tg_gui_session_remove_chat(*session, garden); }},
    };
    const std::string own_login = read_file("telegram-auth.bin");
    // Each change is also made with her own login, where the file has to differ afterwards.
    // Without that half, an action that never writes anything would pass as well.
    for (const auto& [file, change] : cases)
        for (const bool is_own : {false, true}) {
            SCOPED_TRACE(file);
            write_file("telegram-auth.bin", own_login);
            start();
            // All files of the cases go, not just the one being tested, so that nothing from an
            // earlier round makes a change look as if it were already made.
            for (const auto& each : cases)
                fs::remove(each.file);
            open();
            go_to(garden);
            // Read after the opening and the visit, which may write files themselves. Only what
            // the change does is compared.
            const std::string before = fs::exists(file) ? read_file(file) : "";
            if (!is_own)
                write_file("telegram-auth.bin", world.authorize(4, "jonas").file_text);
            change();
            EXPECT_EQ(is_own, before != (fs::exists(file) ? read_file(file) : "")) << before;
        }
}

// Whoever copies the drawer, from a stick for example, makes its files anew.
TEST_F(life, closes_its_login_to_other_users)
{
    // Begins with a file that everybody can read, as a copy may have it. Opening the session has
    // to leave it to its owner alone, 0600.
    fs::permissions("telegram-auth.bin", fs::perms{0755});
    open();
    EXPECT_EQ(fs::perms{0600}, fs::status("telegram-auth.bin").permissions());
}

TEST_F(life, writes_nothing_back_that_another_program_has_removed)
{
    open();
    // Visiting a chat gives the session something that it would save at its close. With the login
    // gone the close must not write it.
    go_to(mira);
    for (const char* const file : {"telegram-auth.bin", "data/telegram-last.txt", "data/telegram-thumbs.bin"})
        fs::remove(file);
    tg_gui_session_close(*session);
    EXPECT_FALSE(fs::exists("data/telegram-last.txt"));
    EXPECT_FALSE(fs::exists("data/telegram-thumbs.bin"));
}

TEST_F(life, puts_a_closed_login_aside_and_no_other)
{
    open();
    // As long as Telegram has closed nothing there is nothing to put aside, and the answer is
    // false.
    EXPECT_FALSE(tg_gui_session_closed_put_aside(*session));
    // One such answer is enough. However many ticks follow, the session asks nothing more with
    // this login.
    world.script("*", "error 401 SESSION_REVOKED");
    tick(31);
    EXPECT_EQ("SESSION_REVOKED", tg_gui_session_closed_reason());
    world.calls();
    tick(31);
    EXPECT_TRUE(world.calls().empty());

    const std::string closed = read_file("telegram-auth.bin");
    // A new login is in the file by now. The answer is true, as the closed one is out of the way,
    // but the new file must not be renamed. Only when the file holds the very login that was
    // closed does it move to telegram-auth-closed.bin.
    write_file("telegram-auth.bin", world.authorize(2, "nora").file_text);
    EXPECT_TRUE(tg_gui_session_closed_put_aside(*session));
    EXPECT_FALSE(fs::exists("telegram-auth-closed.bin"));
    write_file("telegram-auth.bin", closed);
    EXPECT_TRUE(tg_gui_session_closed_put_aside(*session));
    EXPECT_FALSE(fs::exists("telegram-auth.bin"));
    EXPECT_EQ(closed, read_file("telegram-auth-closed.bin"));
    tg_gui_session_close(*session);
    // The reason goes with the session, so that the next one does not begin as closed.
    EXPECT_EQ("", tg_gui_session_closed_reason());
}

TEST_F(life, asks_once_on_a_dead_line)
{
    open();
    go_to(mira);
    for (std::uint32_t failures = 1; failures <= 3; ++failures) {
        world.calls();
        world.script("*", "close");
        // Gives the tick one more thing to read, and the minute makes others due. Still there is a
        // single call: once the connection has broken, the rest of the tick must not try it again.
        // The status changes with the third failure.
        session->read_again(tg_reading::marks);
        clock.pass(std::chrono::minutes(1));
        tick();
        EXPECT_EQ(1U, world.calls().size());
        EXPECT_EQ(failures, tg_gui_session_link_failures(*session));
        EXPECT_TRUE(status().starts_with(failures < 3 ? "Live" : "No answer from Telegram")) << status();
    }
    // After three failures a wish for 2 seconds becomes 10. The last argument limits that to 8,
    // but it does not shorten a pause that was longer from the start: 20 stays 20.
    EXPECT_EQ(10'000, tg_gui_session_tick_pause(*session, 2'000));
    EXPECT_EQ(8'000, tg_gui_session_tick_pause(*session, 2'000, 8'000));
    EXPECT_EQ(20'000, tg_gui_session_tick_pause(*session, 20'000, 8'000));
    // Also one that nobody but the news uses.
    session->open = {};
    world.script("*", "close");
    session->read_again(tg_reading::marks);
    tick();
    EXPECT_EQ(4U, tg_gui_session_link_failures(*session));
    world.calls();
    // There is something to read and a minute has gone by, so the missing call below is not for
    // want of a reason. The tick after it connects, sets the failures to 0 and does the reading
    // that was left over.
    session->read_again(tg_reading::marks);
    clock.pass(std::chrono::minutes(1));
    // Only a full poll makes a new connection.
    tg_gui_session_receive_pending(*session);
    EXPECT_TRUE(world.calls().empty());
    tick();
    EXPECT_EQ(0U, tg_gui_session_link_failures(*session));
    EXPECT_FALSE(session->readings[tg_reading::marks].is_due());
}

TEST_F(life, says_that_telegram_does_not_answer_until_any_request_finds_it)
{
    open();
    // Counted by hand, with the connection in order. The answer that go_to gets brings the status
    // back to "Live", while the number of failures stays at 3 until a poll goes well.
    for (int polls = 0; polls < 3; ++polls)
        session->count_link(false);
    EXPECT_TRUE(status().starts_with("No answer from Telegram")) << status();
    go_to(mira);
    EXPECT_TRUE(status().starts_with("Live")) << status();
    // The polls find out by themselves.
    EXPECT_EQ(3U, tg_gui_session_link_failures(*session));
}

TEST_F(life, gives_up_a_silent_line_while_the_user_waits)
{
    open();
    world.script("users.getUsers", "silence");
    const host::moment begin = clock.now();
    {
        // Lives as long as the braces. Within it a silent line is given up in less than 15
        // seconds, and has_link tells the rest of the step that there is no use in asking on.
        // After it the same request is answered again.
        const tg_session_step step(*session, 1);
        EXPECT_EQ(tg_outcome::no_answer, session->tell("users.getSelf", tg_mtproto_build_users_get_self));
        EXPECT_EQ(false, step.has_link());
    }
    EXPECT_GT(std::chrono::seconds(15), clock.now() - begin);
    EXPECT_EQ(tg_outcome::answered, session->tell("users.getSelf", tg_mtproto_build_users_get_self));
}

TEST_F(life, opens_what_is_packed_twice)
{
    open();
    go_to(mira);
    // gzip_packed, and in it: updateShort(update: updateUserTyping(user_id: 1003, action: sendMessageTypingAction()))
    const std::string typing =
        "a1cf7230281f8b08000000000002033b78ef4a457dabdc81"
        "d7cc0c60e057b25f8c15480300fc5c5e2818000000000000";
    world.script("users.getUsers", "answer; whole body x\"" + typing + "\" + updatesTooLong()");
    (void)session->tell("users.getSelf", tg_mtproto_build_users_get_self);
    receive("Mira \xDCnsal is typing...");
    // Telegram never says that somebody stopped typing in this test. The note has to run out by
    // the clock, and receiving with nothing new to receive is enough to clear it.
    clock.pass(std::chrono::seconds(7));
    tg_gui_session_receive_pending(*session);
    EXPECT_EQ("", state->header.activity.view());
}

// It waits for one answer, and the polls read what is missing.
TEST_F(life, opens_on_a_silent_line_and_reads_its_lists_later)
{
    // The pin and the draft are made at Telegram before any opening. That the session has both in
    // the end shows that the polls read the lists which the opening gave up.
    world.command("as nora messages.toggleDialogPin(pinned: true, peer: inputDialogPeer(peer: @garden))");
    world.command("draft nora mira half a");
    open();
    // The silence begins at a different request each time, first at the one that tells who the
    // user is, then at each of two lists. The outcome has to be the same.
    for (const char* const first_unanswered :
         {"users.getUsers", "messages.getPinnedDialogs", "messages.getAllDrafts"}) {
        start();
        world.calls();
        world.script(first_unanswered, "silence");
        clock.skips_silence = true;
        const host::moment begin = clock.now();
        // An empty text means that it is open, although an answer is missing. The silence counts
        // as one failure of the link.
        EXPECT_EQ("", tg_gui_session_open(*session, tg_opening::beside_him).view());
        EXPECT_GT(std::chrono::seconds(10), clock.now() - begin) << first_unanswered;
        clock.skips_silence = false;
        EXPECT_EQ(1U, tg_gui_session_link_failures(*session));
        // After the silence the opening does not go on to the next list, as each further request
        // could cost another wait. The polls ask for it, as the check at the end of the round
        // shows.
        EXPECT_EQ("", calls_of("messages.getDialogFilters"));
        clock.pass(std::chrono::seconds(5));
        tick(2);
        EXPECT_EQ(0U, tg_gui_session_link_failures(*session));
        EXPECT_EQ(nora.id, session->own_id);
        EXPECT_TRUE(row_of(garden)->pinned);
        EXPECT_EQ("half a", session->draft(mira));
        EXPECT_NE("", calls_of("messages.getDialogFilters"));
    }
}
