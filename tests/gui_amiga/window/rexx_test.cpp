/*
 * Talks to the program's port as scripts do and checks the answers and what they cause. Most tests
 * go through expect_answers, which runs the window in the test's own thread while a second one
 * sends the lines one by one. The others open the port themselves and serve it by hand, taking
 * each line after the port's signal and answering it, so that they can hold an answer back. All
 * share the demo state and the session from the fixture, and those that send messages point the
 * session at a test datacentre, whose list of calls shows what really went out.
 */
#include "tg_gui_rexx.hpp"

#include <gtest/gtest.h>
#include <sys/socket.h>
#include <unistd.h>

#include <array>
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <future>
#include <memory>
#include <string>
#include <thread>
#include <utility>
#include <vector>

#include "events.hpp"
#include "play_script.hpp"
#include "public_port.hpp"
#include "service_libraries.hpp"
#include "test_session.hpp"
#include "test_states.hpp"
#include "tg_guard.hpp"
#include "tg_gui_notify.hpp"
#include "tg_gui_window.hpp"
#include "tg_log.hpp"
#include "tg_release.hpp"
#include "tg_session_life.hpp"
#include "window_libraries.hpp"

namespace fs = std::filesystem;

namespace {

// How long a script waits for one answer, and how long the program may take to end after the last
// line.
constexpr std::chrono::seconds patience{60};

// What a script gets: "0 text", or the code alone.
std::string say(const std::string& line)
{
    const host::open_file port = host::call_port("SORVANE");
    const timeval limit{patience.count(), 0};
    // A question that is never answered then ends as "nobody" after the limit instead of blocking
    // the test for good.
    setsockopt(port.descriptor(), SOL_SOCKET, SO_RCVTIMEO, &limit, sizeof limit);
    const std::optional<host::port_answer> answer = port ? host::ask_port(port, line) : std::nullopt;
    if (!answer)
        return "nobody";
    // An empty result differs from none: "0 " has a result without text, "0" has no result.
    return std::to_string(answer->code) + (answer->result ? ' ' + *answer->result : "");
}

int count(std::string_view text, std::string_view part)
{
    int found = 0;
    // The search goes on one character further, not behind the match, so overlapping matches count
    // too.
    for (std::size_t at = text.find(part); at != text.npos; at = text.find(part, at + 1))
        ++found;
    return found;
}

}  // namespace

class rexx : public testing::Test {
protected:
    rexx()
    {
        host::add_window_libraries();
        host::add_service_libraries();
        // The list must contain "demo", as the iterator is used without a look at the end. The
        // chats and counts expected below come from there.
        std::ranges::find(test_states(), "demo", &test_state::name)->fill(*state);
        fs::create_directory("data");
        // Set by hand, since no login takes place. Tests that need a server aim the session at one
        // later.
        session->is_open = true;
    }

    // The program answers them, be it a window or an icon, until one ends it.
    void expect_answers(const std::vector<std::pair<std::string, std::string>>& lines)
    {
        // A user who never comes.
        std::array<int, 2> user{};
        // The user's script is the reading end of a pipe into which nothing is written. Its reader
        // finds neither a line nor an end until the other side is closed.
        ASSERT_EQ(0, pipe(user.data()));
        setenv("SORVANE_SCRIPT", ("/proc/self/fd/" + std::to_string(user[0])).c_str(), 1);
        std::promise<void> program;
        // Asking needs a thread of its own, because each question waits for an answer that the
        // program gives in this one.
        auto caller = std::async(std::launch::async, [&lines, &user, end = program.get_future()] {
            // The port appears only after the window has started. The future ends the loop if the
            // program is over before it ever opened one.
            while (!host::call_port("SORVANE") &&
                   end.wait_for(std::chrono::milliseconds(5)) != std::future_status::ready) {
            }
            for (const auto& [line, answer] : lines)
                EXPECT_EQ(answer, say(line)) << line;
            // The last line is expected to end the program. If it doesn't, this is noted as a
            // failure, and closing the pipe then ends the user's script, so that the test can
            // finish.
            if (end.wait_for(patience) != std::future_status::ready)
                ADD_FAILURE() << "The program goes on after " << lines.back().first;
            // He ends it if nobody else did.
            close(user[1]);
        });
        EXPECT_TRUE(tg_gui_run_window(*state, *session));
        // This must come before get(), or the caller would wait out its full patience for a
        // program that has already ended.
        program.set_value();
        caller.get();
        // A port left behind would let scripts send questions that nobody takes.
        EXPECT_EQ("nobody", say("VERSION"));
    }

    // The state comes before the driver that refers to it, and the driver before the session. They
    // are destroyed the other way round, so no reference outlives its target.
    test_drawer drawer;
    std::unique_ptr<tg_gui_state> state = std::make_unique<tg_gui_state>();
    tg_gui_chat_driver driver{*state};
    std::unique_ptr<tg_session> session = std::make_unique<tg_session>(driver, &driver);
};

TEST_F(rexx, answers_what_scripts_ask_for)
{
    test_datacentre datacentre;
    // The answers are used in this order: the first message is accepted, the second refused, which
    // the script sees as 20.
    datacentre.script("messages.sendMessage", "answer updatesTooLong()");
    datacentre.script("messages.sendMessage", "error 403 CHAT_WRITE_FORBIDDEN");
    save_chats(*state, "peers.txt");
    session->files.peer_cache = "peers.txt";
    aim_at(datacentre, *session);
    write_file("data/telegram-arexx.txt", "port=on\nsend=on\n");
    // Unread messages add up over the chats, 2 from Ada and 7 from the team. A line that is
    // unknown, incomplete or too long gives 10, and a chat that isn't found gives 5.
    expect_answers({
        {"version", "0 Sorvane " TG_VERSION},
        {"UNREAD", "0 9"},
        {"CHAT", "0 Harbour walks"},
        {"CHATS",
         "0 Harbour walks\t0\nAda\t2\nLighthouse team\t7\nRob Lee\t0\nTides and weather\t0\n"
         "Saved Messages\t0\n"},
        {"NEWS", "0 "},
        {"nonsense", "10"},
        {"VERSION 2", "10"},
        {"SEND Ada Ahoy, Zo\u00EB", "0"},
        {"SEND Ada", "10"},
        {"SEND Nobody Ahoy", "5"},
        {"SEND Ada fail", "20"},
        {"SEND Ada " + std::string(1031, 'x'), "10"},
        {"QUIT", "0"},
    });
    std::vector<std::string> calls = datacentre.calls();
    // Connecting makes calls of its own, so only the messages are kept. Two remain of the five
    // SEND lines, as the other three were turned down before anything was sent.
    std::erase_if(calls, [](const std::string& call) { return !call.starts_with("messages.sendMessage"); });
    ASSERT_EQ(2U, calls.size());
    EXPECT_NE(calls[0].npos,
              calls[0].find("peer: inputPeerUser(user_id: 2, access_hash: 1), message: \"Ahoy, Zo\u00EB\""));
}

// A stranger can take a friend's name, and needn't be in the list that is shown.
TEST_F(rexx, sends_nothing_where_two_chats_have_the_name)
{
    test_datacentre datacentre;
    datacentre.lose_message("close");
    save_chats(*state, "peers.txt");
    // The file is loaded, extended and saved, so the chats of the demo stay in it. The second Ada
    // is only there, not in the list on the window, and differs in upper case, which must not tell
    // the two apart.
    const auto known = std::make_unique<tg_peer_cache>();
    ASSERT_TRUE(tg_mtproto_load_peer_cache_file("peers.txt", *known));
    tg_peer_cache_add(*known, {tg_peer_kind::user, 77})->title = "ADA";
    ASSERT_TRUE(tg_mtproto_save_peer_cache_file("peers.txt", *known, stdout, "test"));
    session->files.peer_cache = "peers.txt";
    aim_at(datacentre, *session);
    write_file("data/telegram-arexx.txt", "port=on\nsend=on\n");
    expect_answers({
        {"SEND Ada Ahoy", "5"},
        {"SEND \"Rob Lee\" Ahoy", "15"},
        {"QUIT", "0"},
    });
    // Both calls belong to Rob Lee, whose message went out a second time before the script got its
    // 15. Ada's was refused with 5.
    EXPECT_EQ(2, std::ranges::count_if(datacentre.calls(), [](const std::string& call) {
                  return call.starts_with("messages.sendMessage");
              }));
}

TEST_F(rexx, opens_chats_in_the_window_and_from_the_icon)
{
    // The file allows the port but doesn't mention sending, so SEND gives 10 even for a chat that
    // exists.
    write_file("data/telegram-arexx.txt", "port=on\n");
    // After HIDE the program answers from its icon. Hiding again is no error, an unknown chat is
    // still refused with 5, and CHAT still knows the chat that was opened last.
    expect_answers({
        {"SEND Ada Ahoy", "10"},
        {"OPEN \"rob lee\"", "0"},
        {"CHAT", "0 Rob Lee"},
        {"OPEN Nobody", "5"},
        {"SHOW", "0"},
        {"HIDE", "0"},
        {"HIDE", "0"},
        {"OPEN Nobody", "5"},
        {"UNREAD", "0 9"},
        {"OPEN Ada", "0"},
        {"HIDE", "0"},
        {"CHAT", "0 Ada"},
        {"QUIT", "0"},
    });
}

// He couldn't see what the script was about to do.
TEST_F(rexx, comes_behind_what_the_user_did_before)
{
    // The startup function captures nothing, so the ports reach it through a static. They must
    // also stay open until their answers are collected after the window has closed.
    static std::vector<host::open_file> caller;
    caller.clear();
    // The key and the dropped file are there before the window handles its first event.
    play_script("now key f4\nnow drop map.txt\nwait 1\nsee Open a chat first, then drop the file\nclose\n");
    tg_gui_window_set_startup([](tg_gui_state&, tg_session&) {
        // The questions are only sent here. Waiting for an answer would never end, as the same
        // thread has to give it later.
        for (const char* const line : {"CHAT", "OPEN Ada", "CHAT"}) {
            caller.push_back(host::call_port("SORVANE"));
            ASSERT_TRUE(host::send_question(caller.back(), line));
        }
    });
    EXPECT_TRUE(tg_gui_run_window(*state, *session));
    std::string answers;
    for (const host::open_file& port : caller)
        answers += host::take_answer(port).value_or(host::port_answer{}).result.value_or("") + '\n';
    // The demo begins with Harbour walks, so "Rob Lee" shows that the key was handled before the
    // first question. OPEN has no result and leaves the empty line.
    EXPECT_EQ("Rob Lee\n\nAda\n", answers);
}

// A folder, a search or a forum's topics: it's the user's business.
TEST_F(rexx, knows_all_chats_whatever_the_user_looks_at)
{
    test_datacentre datacentre;
    write_file("data/telegram-arexx.txt", "port=on\nsend=on\n");
    save_chats(*state, "peers.txt");
    session->files.peer_cache = "peers.txt";
    aim_at(datacentre, *session);
    datacentre.script("messages.sendMessage", "answer updatesTooLong()");
    // The first row is taken before the list is made shorter below. With it the session looks at a
    // forum's topics instead of the chats.
    session->open.chat = {state->chats.rows()[0].peer};
    session->open.is_forum = session->chats.shows_topics = true;
    state->sidebar.shows = tg_gui_list::topics;
    // Only the first row still counts as shown. UNREAD must be 9 all the same, and Ada must be
    // found.
    state->chats.count = 1;
    state->messages.newer_cut = true;
    // row_list is read directly, since the count no longer reaches this row. It is Rob Lee, the
    // fourth chat.
    session->chats.hidden.set(tg_hidden_chat(state->chats.row_list[3].peer), true);
    // For "OPEN" the chats come back. A hidden one has no row there.
    expect_answers({{"UNREAD", "0 9"},
                    {"SEND Ada Ahoy", "0"},
                    {"LAST", "5"},
                    {"OPEN Ada", "0"},
                    {"CHAT", "0 Ada"},
                    {"OPEN \"Rob Lee\"", "0"},
                    {"CHAT", "0 Rob Lee"},
                    {"QUIT", "0"}});
}

TEST_F(rexx, starts_a_script_for_each_chat_with_news)
{
    // The scripts are programs of their own, which know nothing of a test's clock.
    host::clock real_time;
    // The capture takes the present clock before the next line replaces it. real_time is declared
    // earlier and so outlives this object, which means that the clock in use always exists.
    const tg_at_scope_end put_back([&before = host::the_clock()] { host::set_clock(before); });
    host::set_clock(real_time);
    fs::create_symlink(SORVANE_REXX, "rexx");
    // The script writes its news into a file named after the chat, then asks for CHATS. That
    // question tells the test that the file is written, and since the script exits with its code,
    // the answer decides how the script ends.
    write_file("news.rexx", R"(
        parse arg name
        'NEWS'
        call lineout name, result
        'CHATS'
        exit rc
    )");
    state->options.news_script = "news.rexx";
    // Puts a message into the state as if it had come from the session, with a user's id and the
    // name that becomes the file's.
    const auto write = [this](std::uint64_t id, const char* name, const char* text) {
        tg_chat_notify_slot news;
        news.peer = {tg_peer_kind::user, id};
        news.text = text;
        tg_gui_driver_notify_tell(*state, news, name, false);
    };
    write(1, "Ada", "Ahoy");
    write(2, "Rob", "Hello");
    write(3, "Kim", "Are you there?");
    write(4, "Max", "Wait");
    write(4, "Max", "Come");
    tg_gui_rexx_open();
    ASSERT_TRUE(tg_gui_rexx_is_open());
    // Those that have their news, and go on.
    std::vector<tg_gui_rexx_line> running;
    // Starts scripts for the news that wait and answers whatever they ask, except CHATS. Those
    // lines are kept unanswered, which keeps their scripts running, until there are as many as
    // wanted.
    const auto serve_until = [&](std::size_t scripts) {
        while (running.size() < scripts) {
            tg_gui_rexx_tell_news(*state);
            Wait(tg_gui_rexx_signal());
            while (const std::optional<tg_gui_rexx_line> line = tg_gui_rexx_get())
                if (line->command == tg_gui_command::chats)
                    running.push_back(*line);
                else
                    tg_gui_rexx_common(*state, *session, *line);
        }
    };
    serve_until(3);
    // Three scripts are running, and the call must not start a fourth. Its news stays in the
    // queue.
    tg_gui_rexx_tell_news(*state);
    EXPECT_EQ(1U, state->notifications.for_script.size());
    // One script ends with this answer and makes room for the one that waits.
    tg_gui_rexx_answer(running.front(), tg_gui_rexx_code::done);
    serve_until(4);
    EXPECT_EQ("Ada\tAhoy\n", read_file("Ada"));
    EXPECT_EQ("Rob\tHello\n", read_file("Rob"));
    EXPECT_EQ("Kim\tAre you there?\n", read_file("Kim"));
    // Max wrote twice while his news waited, and the later text has replaced the earlier one.
    EXPECT_EQ("Max\tCome\n", read_file("Max"));
    // Switched on only now, so the log has the ends of the last three scripts and not that of the
    // first.
    tg_gui_log_enable();
    for (std::size_t i = 1; i < running.size(); ++i)
        tg_gui_rexx_answer(running[i], tg_gui_rexx_code::failed);
    tg_gui_rexx_close();
    EXPECT_FALSE(tg_gui_rexx_is_open());
    // The log is read right after closing, so the ends of all three scripts have to be noted by
    // then.
    const std::string log = read_file("tg-gui-debug.log");
    EXPECT_EQ(3, count(log, "arexx: news script ended with 20 (error 0)")) << log;
}

// For Telegram, whoever writes in a chat has read it.
TEST_F(rexx, tells_what_came_just_before_a_script_wrote)
{
    test_datacentre datacentre;
    // The session gets a real login from the datacentre's own key, so that messages of another
    // user can reach it.
    write_file("auth.bin", datacentre.authorize(2, "nora").file_text);
    write_file("api.txt", "12345\n0123456789abcdef0123456789abcdef\n");
    session->files = {"api.txt", "auth.bin", "peers.txt"};
    ASSERT_EQ("", tg_gui_session_open(*session).view());
    tg_gui_session_tick(*session);
    // Set in the state itself, because no window is run here that would read the settings from
    // their file.
    state->options.arexx_may_send = true;
    state->notifications.mode = tg_notify_mode::title;
    tg_gui_rexx_open();
    // An assertion can leave the test in the middle, and the port must be closed then too.
    const tg_at_scope_end close_port(tg_gui_rexx_close);
    const struct {
        std::vector<std::string> before;
        std::string_view told;
    } cases[] = {{{"say otto nora Are you there?"}, "Are you there?"},
                 {{"link lost", "say otto nora Hello?", "link works"}, "Hello?"}};
    // In the second case the message comes while the link is down, so it has to be fetched over a
    // new connection before the script's own goes out.
    for (const auto& [before, told] : cases) {
        for (const std::string& line : before)
            datacentre.command(line);
        tg_net_reason reason;
        // Waits up to 5 seconds until something has arrived but leaves it unread. SEND must meet a
        // message that is there and that the session hasn't taken yet.
        for (int tries = 0;
             tries < 1000 && tg_net_poll_readable(session->context.connection, reason) == tg_net_readable::no; ++tries)
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        // The script waits for its answer in another thread, while this one plays the program and
        // handles the line.
        auto script = std::async(std::launch::async, say, "SEND \"Otto Brandt\" Not now");
        Wait(tg_gui_rexx_signal());
        const std::optional<tg_gui_rexx_line> line = tg_gui_rexx_get();
        ASSERT_TRUE(line && tg_gui_rexx_common(*state, *session, *line));
        EXPECT_EQ("0", script.get());
        // Handling SEND has to take in the waiting message and tell of it first. Afterwards it
        // would count as read and nobody would hear of it.
        EXPECT_EQ(told, state->notifications.last_text.view());
    }
    tg_gui_session_close(*session);
}

TEST_F(rexx, gives_each_copy_of_the_program_a_port)
{
    // The names stay taken as long as these ports are open, so the vector has to live until the
    // end of the test.
    std::vector<host::open_file> others;
    others.push_back(host::listen_as("SORVANE"));
    for (int copy = 1; copy <= 7; ++copy)
        others.push_back(host::listen_as("SORVANE." + std::to_string(copy)));
    tg_gui_rexx_open();
    // The plain name and .1 to .7 are taken, which leaves .8 as the first free one.
    EXPECT_TRUE(host::call_port("SORVANE.8"));
    tg_gui_rexx_close();
    others.push_back(host::listen_as("SORVANE.8"));
    tg_gui_rexx_open();
    // With .8 gone as well there is no name left to try, and the program goes on without a port.
    EXPECT_FALSE(tg_gui_rexx_is_open());
}
