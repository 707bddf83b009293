// Two people and one drawer: whoever is in finds what is his own there, however the last one went.
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <chrono>
#include <fstream>
#include <functional>
#include <thread>

#include "own_desk.hpp"

namespace {

namespace fs = std::filesystem;

// The cases below only look whether this file is still there. It stands for the lists that must
// not pass from one person to another.
constexpr const char* hidden_chats = "data/telegram-hidden.txt";
constexpr const char* key_of_another_dc = "data/telegram-auth-dc5.bin";

// Nora's desk, with what she has left there.
class whose_login : public own_desk {
protected:
    // The first run also leaves the file of known chats, which the cases read once and put back
    // before each change of person.
    whose_login()
    {
        unsetenv("DISPLAY");
        play("see Garden club\n close");
        write_file(key_of_another_dc, "a key");
    }

    program_result run(const std::vector<std::string>& options) const { return run_program(program, options); }
    // Types the lines on the console.
    program_result type(const std::string& lines, const std::vector<std::string>& options) const
    {
        // A script that an earlier run left in the environment would be inherited by the program,
        // which is to be led by its standard input here.
        unsetenv("SORVANE_SCRIPT");
        write_file("typed", lines);
        const int typed = ::open("typed", O_RDONLY);
        // The child inherits standard input from the test itself, so that is what gets replaced,
        // and it stays so until the next call. After the last line the program meets the end of
        // the file, not a waiting terminal.
        dup2(typed, STDIN_FILENO);
        ::close(typed);
        return run(options);
    }
    // What is said there.
    std::string talk(const std::string& lines, const std::vector<std::string>& options = {"--mtproto-start"}) const
    {
        // The errors stand behind the whole output, not where they occurred. Whoever compares the
        // text must not rely on their order in time.
        const program_result result = type(lines, options);
        return result.output + result.errors;
    }

    struct person {
        // The sixth digit of the number is the person's data centre, 2 for Nora and 4 for Jonas,
        // and the code is that digit five times. by_commands takes the data centre from there.
        std::string name;
        std::string number;
        std::string code;
        // The blank at the end belongs to it: without one, a longer id that begins with the same
        // digits would match as well.
        std::string id;  // as the file of known chats has it
    };
    const person nora{"Nora", "9996620001", "22222", "id 0x00000000000003e9 "};
    const person jonas{"Jonas", "9996640004", "44444", "id 0x00000000000003ec "};

    using way = std::function<void(const person& who)>;
    // Each of the four ways takes a person from no login, or from somebody's old one, to a login
    // of his own, so that the cases can combine them freely with the ways of leaving.
    const way by_window = [this](const person& who) {
        play("wait\n type p" + who.number + "\n key return\n type " + who.code +
             "\n key return\n see Live - F1-F10 chats, Ctrl+Q quits\n close");
    };
    // The empty line after the code leaves the list of chats without a choice, and /quit ends the
    // program. That the list was offered at all shows that the login worked.
    const way by_console = [this](const person& who) {
        const std::string said = talk(who.number + '\n' + who.code + "\n\n/quit\n");
        EXPECT_NE(said.npos, said.find("Choose a chat:")) << said;
    };
    // It starts at data centre 4 for both. That is the one in Jonas's number, but not in Nora's,
    // so her login has to succeed from a foreign one.
    const way by_wizard = [this](const person& who) {
        const std::vector<std::string> command{"--mtproto-auth-login-wizard-file",
                                               test_datacentre::host(4),
                                               datacentre.port(),
                                               "4",
                                               "data/telegram-api.txt",
                                               "telegram-auth.bin",
                                               "data/phone-code-hash.txt"};
        // Whoever changes his mind still has the old login.
        const std::string login = read_file("telegram-auth.bin");
        // The empty line comes where the code is asked for. By then a code has been requested, but
        // the file must still be the old one, byte for byte.
        talk(who.number + "\n\n", command);
        EXPECT_EQ(login, read_file("telegram-auth.bin"));
        talk(who.number + '\n' + who.code + '\n', command);
        EXPECT_NE(login, read_file("telegram-auth.bin"));
    };
    const way by_commands = [this](const person& who) {
        const std::string dc(1, who.number[5]);
        const std::string host = "127.0.0." + dc;
        run({"--mtproto-auth-send-code-file", host, datacentre.port(), dc, "data/telegram-api.txt", who.number,
             "telegram-auth.bin", "hash"});
        run({"--mtproto-auth-sign-in-file", host, datacentre.port(), "data/telegram-api.txt", "telegram-auth.bin",
             who.number, "hash", who.code, dc});
    };
};

}  // namespace

TEST_F(whose_login, leaves_to_each_what_is_his)
{
    // The old login stays in its place, and the new one is written over it.
    const auto stay = [] {};
    const auto log_out_in_window = [this] { play("menu Sorvane \"Log out...\"\n answer Log out"); };
    const auto log_out_on_console = [this] { talk("\n/logout yes\n"); };
    const auto forget = [this] { EXPECT_EQ(0, run({"--mtproto-auth-forget", "telegram-auth.bin"}).status); };
    const auto lose = [] { fs::remove("telegram-auth.bin"); };
    // Without a readable file of chats, nothing there tells whose lists these were.
    const auto lose_both = [] {
        fs::remove("telegram-auth.bin");
        write_file("data/telegram-peers.txt", "damaged");
    };

    // The lists are to stay only where the same person returns without having logged out. A log
    // out clears them even for Nora, while a login that was forgotten, lost or replaced by her own
    // does not.
    const struct {
        const char* what;
        std::function<void()> leave;
        const way& enter;
        const person& who;
        bool keeps_lists;
    } cases[] = {
        {"window, window, another", log_out_in_window, by_window, jonas, false},
        {"window, console, the same", log_out_in_window, by_console, nora, false},
        {"console, window, the same", log_out_on_console, by_window, nora, false},
        {"forget, console, the same", forget, by_console, nora, true},
        {"forget, window, another", forget, by_window, jonas, false},
        {"lose, console, another", lose, by_console, jonas, false},
        {"lose, window, the same", lose, by_window, nora, true},
        {"lose chats, too, console, another", lose_both, by_console, jonas, false},
        {"lose chats, too, window, another", lose_both, by_window, jonas, false},
        {"stay, wizard, another", stay, by_wizard, jonas, false},
        {"stay, wizard, the same", stay, by_wizard, nora, true},
        {"stay, commands, another", stay, by_commands, jonas, false},
        {"stay, commands, the same", stay, by_commands, nora, true},
    };
    // It is read before the first case, since the cases damage this file or fill it with another
    // one's chats.
    const std::string peers = read_file("data/telegram-peers.txt");
    for (const auto& [what, leave, enter, who, keeps_lists] : cases) {
        SCOPED_TRACE(what);
        // Each case begins as Nora with a login of its own, for the one before may have been
        // logged out or replaced.
        write_file("telegram-auth.bin", datacentre.authorize(2, "nora").file_text);
        write_file("data/telegram-peers.txt", peers);
        write_file(hidden_chats, "0 1 0 3ea 0\n");
        write_file(key_of_another_dc, "a key");
        leave();
        // Otherwise this computer needs no code.
        fs::remove("data/telegram-future-tokens.txt");
        enter(who);

        EXPECT_TRUE(fs::exists("telegram-auth.bin"));
        // It is compared both ways: lists that vanish for Nora without need are as wrong as lists
        // that Jonas inherits.
        EXPECT_EQ(keeps_lists, fs::exists(hidden_chats));
        // This second start types no number and no code, so the login that was just saved has to
        // be enough.
        play("see Live - F1-F10 chats, Ctrl+Q quits\n close");
        const std::string known = read_file("data/telegram-peers.txt");
        EXPECT_NE(known.npos, known.find("self " + who.id)) << known;
        // Garden club is a chat of Nora's. It must be known again when she is back, and must not
        // be when Jonas is in.
        EXPECT_EQ(&who == &nora, known.find("Garden club") != known.npos) << known;
        // For Jonas the old key has to be gone. For Nora both are right, as it was hers.
        EXPECT_TRUE(&who == &nora || !fs::exists(key_of_another_dc));
    }
}

TEST_F(whose_login, is_one_persons_after_the_other)
{
    // Jonas comes first, since the desk starts as Nora's: so each of the two follows the other.
    // The first pair names its type in full, and the second is converted to it.
    for (const auto& [who, enter] : {std::pair<const person&, const way&>(jonas, by_console), {nora, by_window}}) {
        SCOPED_TRACE(who.name);
        EXPECT_EQ(0, run({"--mtproto-auth-forget", "telegram-auth.bin"}).status);
        fs::remove("data/telegram-future-tokens.txt");
        enter(who);
        // Nobody sees another one's last messages either, before there is a link.
        datacentre.command("link lost");
        // With the link lost, the window can only show what was kept on disk since this person
        // came in.
        play(who.name == "Nora" ? "see Mind the hedge\n close" : "see Harbour news\n close");
        datacentre.command("link works");
        // A missing file counts as empty. That is fine for Jonas, but fails for Nora, whose last
        // messages have to be there.
        const std::string last = fs::exists("data/telegram-last.txt") ? read_file("data/telegram-last.txt") : "";
        EXPECT_EQ(&who == &nora, last.find("hedgehog") != last.npos) << last;
    }
}

TEST_F(whose_login, leads_to_a_new_one_when_it_is_over)
{
    const std::string login = datacentre.authorize(2, "nora").file_text;
    // The line break in front ends an answer that is given before, as the yes further down. Where
    // nothing comes before it, substr(1) takes it off, or it would be an empty first line.
    const std::string login_lines = "\n+9996620001\n22222\n\n/quit\n";
    // Whatever has become of its file.
    for (const std::string& damaged : {std::string(), login.substr(0, 100), "next-version\n" + login}) {
        SCOPED_TRACE(damaged);
        write_file("telegram-auth.bin", damaged);
        play("see Getting a code from Telegram...\n close");
        fs::remove("data/telegram-future-tokens.txt");
        const std::string said = talk(login_lines.substr(1));
        EXPECT_NE(said.npos, said.find("Saved login is not usable.")) << said;
        EXPECT_NE(said.npos, said.find("Choose a chat:")) << said;
    }
    // One of a test data centre is whole, and only of no use here.
    std::string elsewhere = login;
    // The 7 is the length of dc_id=2. If the login had no such entry, replace would throw, and the
    // test would not go on with an unchanged file.
    elsewhere.replace(elsewhere.find("dc_id=2"), 7, "dc_id=10002");
    write_file("telegram-auth.bin", elsewhere);
    play("see Offline: cannot read telegram-auth.bin\n close");
    // The whole output is compared, so nobody is asked for a number here. The file is not touched
    // either, unlike one that can't be read.
    EXPECT_EQ("mtproto start: unsupported-dc 10002\n", talk(login_lines.substr(1)));
    EXPECT_EQ(elsewhere, read_file("telegram-auth.bin"));
    for (const std::string reason : {"SESSION_REVOKED", "USER_MIGRATE_4", "USER_DEACTIVATED"}) {
        SCOPED_TRACE(reason);
        write_file("telegram-auth.bin", datacentre.authorize(2, "nora").file_text);
        datacentre.script("users.getUsers", "error 401 " + reason);
        // Only an empty line is typed, which isn't a yes. The reason is named, and the login stays
        // where it is.
        std::string said = talk("\n");
        EXPECT_NE(said.npos, said.find("(" + reason + ")")) << said;
        EXPECT_TRUE(fs::exists("telegram-auth.bin"));

        // While it runs, too, and from there into the next one.
        fs::remove("data/telegram-future-tokens.txt");
        datacentre.script("messages.getHistory", "error 401 " + reason);
        // The 1 opens a chat, whose history is then refused. After the yes, the same run takes
        // number and code, so the list of chats has to appear twice: the first and the last place
        // where it is found must differ.
        said = talk("1\nyes" + login_lines);
        EXPECT_NE(said.npos, said.find("(" + reason + ")")) << said;
        EXPECT_NE(said.rfind("Choose a chat:"), said.find("Choose a chat:")) << said;
        EXPECT_TRUE(fs::exists("telegram-auth-closed.bin"));

        datacentre.script("users.getUsers", "error 401 " + reason);
        play("wait 10\n answer Log in again");
        EXPECT_FALSE(fs::exists("telegram-auth.bin"));
    }
}

// The one that comes next finds what was being typed, also into a message that was being changed.
TEST_F(whose_login, ends_without_taking_half_a_sentence_along)
{
    // Garden gets a new message, Otto a change to one already sent. Both have to come back as
    // typed.
    for (const auto& [chat, begin] : {std::pair{"Garden", ""}, {"Otto", "right-click 700 463\nwait\nclick Edit\n"}}) {
        SCOPED_TRACE(chat);
        const std::string half = std::string("Half for ") + chat;
        const std::string go_there =
            std::string("see Live - F1-F10 chats, Ctrl+Q quits\nclick ") + chat + "\nwait 30\n";
        write_file("telegram-auth.bin", datacentre.authorize(2, "nora").file_text);
        // From here on the data centre refuses every call, and only then is the text typed. It
        // can't have been saved there, so it has to survive on this computer.
        play(go_there + begin + "click 731 518\ntell script * error 401 SESSION_REVOKED\ntype " + half +
             "\nwait 50\nanswer Log in again\n");
        // This takes back the refusal of all calls, which would otherwise meet the next login,
        // too.
        datacentre.command("script");
        write_file("telegram-auth.bin", datacentre.authorize(2, "nora").file_text);
        play(go_there + "see " + half + "\nclose\n");
    }
}

TEST_F(whose_login, is_told_by_the_icon_when_it_ends)
{
    // The click comes only after the titles were listed, so the news has to be in a title while
    // the window is still an icon.
    const std::string said = play(R"(
        see Live - F1-F10 chats, Ctrl+Q quits
        iconify
        wait 10
        tell script * error 401 SESSION_REVOKED
        wait 250
        titles
        click 10 10
        wait 10
        answer Log in again
    )");
    EXPECT_NE(said.npos, said.find("Session closed")) << said;
    EXPECT_FALSE(fs::exists("telegram-auth.bin"));
}

TEST_F(whose_login, outlasts_those_who_only_say_that_it_is_over)
{
    // After the failed attempt Cancel keeps the login, and with it the chance to log out properly
    // later. The file may go only when the second attempt has got through.
    play(R"(
        see Live - F1-F10 chats, Ctrl+Q quits
        tell script auth.logOut transport -404; close
        tell script auth.logOut transport -404; close
        menu Sorvane "Log out..."
        answer Log out
        answer Cancel
        see Log out failed: Telegram not reached
        wait 50
        menu Sorvane "Log out..."
        answer Log out
    )");
    EXPECT_FALSE(fs::exists("telegram-auth.bin"));
}

TEST_F(whose_login, stays_when_the_one_before_logs_out)
{
    using namespace std::chrono_literals;
    // The window runs with Nora's login while the file comes to hold that of Jonas. Logging out
    // the window must leave his file as it is.
    const std::string own_login = read_file("telegram-auth.bin");
    const std::string login = datacentre.authorize(4, "jonas").file_text;
    for (const std::string link : {"works", "lost"}) {
        SCOPED_TRACE(link);
        write_file("telegram-auth.bin", own_login);
        fs::remove("script");
        // The picture tells that the window is open. One from the round before would end the wait
        // below at once.
        fs::remove("open.png");
        datacentre.command("link " + link);
        play_live([&](std::ostream& line) {
            line << "see Garden club\nwait 10\npicture open.png" << std::endl;
            // It waits 20 seconds at most, 2000 times 10 ms. The file must not be exchanged
            // earlier, or the window would start with the login of Jonas.
            for (int tries = 0; tries < 2000 && !fs::exists("open.png"); ++tries)
                std::this_thread::sleep_for(10ms);
            write_file("telegram-auth.bin", login);
            datacentre.command("link works");
            // The line has to be flushed, as endl does, or it could stay in the buffer while the
            // program waits for it.
            line << "wait 600\nanswer Later\nmenu Sorvane \"Log out...\"\nanswer Log in again" << std::endl;
        });
        EXPECT_EQ(login, read_file("telegram-auth.bin"));
    }
}

TEST_F(whose_login, is_nothing_to_a_window_that_only_shows_chats)
{
    for (const char* const option : {"--gui-chats", "--gui-chats-live"}) {
        // Devices and Log out are both tried, because a window that uses no login must neither act
        // on the one in the drawer nor remove it.
        write_file("script",
                   "see Garden club\n menu Sorvane Devices...\n menu Sorvane \"Log out...\"\n see Not logged in yet\n"
                   "close");
        setenv("SORVANE_SCRIPT", "script", 1);
        EXPECT_EQ(0, run({option}).status) << option;
        EXPECT_TRUE(fs::exists("telegram-auth.bin"));
    }
}

TEST_F(whose_login, is_for_one_program_unless_its_user_wants_two)
{
    using namespace std::chrono_literals;
    // In real time: each has a user who waits for what the other one does.
    struct window {
        // The script is a pipe, so the test can add lines while the program runs. Opening it for
        // writing blocks until the program reads from it. By then the program has its environment,
        // and the next window may set SORVANE_SCRIPT anew.
        explicit window(const char* script)
        {
            mkfifo(script, 0600);
            setenv("SORVANE_SCRIPT", script, 1);
            life = std::thread([this] { result = run_program(SORVANE_REHEARSAL, {"--gui-live"}); });
            user.open(script);
        }
        // It has to be called before the window goes out of scope, since destroying a thread that
        // was not joined ends the whole test program. The result may be read only after the join,
        // as the thread writes it.
        void end()
        {
            life.join();
            EXPECT_EQ(0, result.status) << result.errors << result.output;
        }

        program_result result;
        std::thread life;
        std::ofstream user;
    };
    window first("first");
    // The first one has to be known as running before a second starts, or both could take
    // themselves for the only one. The limit is 10 seconds.
    for (int tries = 0; tries < 1000 && !fs::exists("data/telegram-live1.txt"); ++tries)
        std::this_thread::sleep_for(10ms);
    EXPECT_EQ("SORVANE", read_file("data/telegram-live1.txt"));

    for (const std::string answer : {"Cancel", "Show that one"}) {
        window second(answer.c_str());
        second.user << "answer " << answer << std::endl;
        second.end();
        // Either answer ends the second program before it has opened a window of its own.
        EXPECT_EQ(answer.npos, second.result.output.find("gui window: open")) << answer;
    }
    // The last one was meant for a chat.
    for (const auto& [typed, status] : {std::pair{"", 2}, {"\n", 0}, {"s\n", 0}, {"2\nHello\n", 2}}) {
        // An empty line or an s ends it with 0. Input that stops before any answer gives 2, and so
        // does a message for chat 2, which is not sent on from here.
        const program_result result = type(typed, {"--mtproto-start"});
        const std::string& said = result.output;
        EXPECT_EQ(status, result.status) << typed;
        EXPECT_NE(said.npos, said.find("Another Sorvane uses this login just now.")) << said;
        EXPECT_EQ(said.npos, said.find("Opening session")) << said;
        EXPECT_EQ(said.npos, said.find("It does not answer.")) << said;
    }
    // A command that removes the login is heard of, too.
    EXPECT_EQ(0, run({"--mtproto-auth-forget", "telegram-auth.bin"}).status);
    // The first window has been running all the time and was told nothing directly. It has to
    // notice by itself that the login is gone.
    first.user << "wait 50\nanswer Log in again" << std::endl;
    first.end();
    // What showed others that it was running must go with it, or the next start would find a
    // program that no longer exists.
    EXPECT_FALSE(fs::exists("data/telegram-live1.txt"));
    EXPECT_FALSE(fs::exists("data/telegram-live1.turn"));
}
