// The chat window with a person's own chats. On a display that nobody sees: a typed character, a clicked chat and the
// memory, after 100 messages that others wrote and after 10,000, which nobody may notice; and files, beside the same
// ones without a window. Then what the window takes while nobody does anything, beside the demonstration's.
#include <malloc.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <cstdlib>
#include <deque>
#include <fstream>
#include <functional>
#include <string>
#include <thread>
#include <utility>

#include "comparison.hpp"
#include "display.hpp"
#include "file_transfers.hpp"
#include "play_script.hpp"
#include "script.hpp"
#include "script_commands.hpp"
#include "service_libraries.hpp"
#include "test_datacentre.hpp"
#include "test_drawer.hpp"
#include "tg_app_window.hpp"
#include "window_libraries.hpp"

namespace {

// Where the best times start, so that the first one measured replaces it. If nothing is measured,
// it stays far too long to pass as a good time.
constexpr microseconds never = std::numeric_limits<microseconds>::max();

// Does the next thing as soon as the program has shown what became of the last one.
class quick_user final : public host::clock {
public:
    quick_user() : time_(*script::find()) { host::set_clock(*this); }

    // A line of a script.
    void does(std::string line)
    {
        // Only queued here: the step runs later, inside the program's call of sleep. A failure
        // therefore ends the process at once instead of throwing through the program.
        steps_.push_back([this, line = std::move(line)] {
            try {
                play_line(time_, line);
            } catch (const std::exception& reason) {
                std::printf("%s: %s\n", line.c_str(), reason.what());
                std::exit(EXIT_FAILURE);
            }
        });
    }
    void waits(int ticks)
    {
        steps_.push_back([this, ticks] {
            play_line(time_, "wait " + std::to_string(ticks));
            // Counted from when the step runs, not from when it was queued. 20 ticks are 2
            // seconds, in which sleep gives out no further step.
            rests_until_ = now() + ticks * std::chrono::milliseconds(100);
        });
    }
    void calls(std::function<void()> function) { steps_.push_back(std::move(function)); }
    // What was done since the last look, until it was seen.
    void looks_at_time(microseconds& best)
    {
        // The sum starts at 0 again for the next measurement. What best refers to has to live
        // until the window is closed, since the step writes to it while the window runs.
        steps_.push_back([this, &best] { best = std::min(best, std::exchange(taken_, 0)); });
    }
    void forgets_time()
    {
        steps_.push_back([this] { taken_ = 0; });
    }

    host::moment now() override { return time_.now(); }
    std::chrono::system_clock::time_point date() override { return time_.date(); }
    void sleep(const host::nap& wanted) override
    {
        // With nothing to watch and no time limit, the program has finished with the last step.
        // Any other sleep goes on to the script's clock, and its time stays in the measurement.
        const bool is_idle = wanted.watched.front().fd < 0 && !wanted.limit;
        if (!is_idle || now() < rests_until_ || steps_.empty()) {
            time_.sleep(wanted);
            return;
        }
        // From the end of the last step to this rest, summed until somebody looks, so that press
        // and release count together. Before the first step begun_ is still zero and the sum means
        // nothing, so each measurement calls forgets_time first.
        taken_ += std::chrono::duration<double, std::micro>(std::chrono::steady_clock::now() - begun_).count();
        const std::function<void()> next = std::move(steps_.front());
        steps_.pop_front();
        next();
        begun_ = std::chrono::steady_clock::now();
    }

private:
    script& time_;
    std::deque<std::function<void()>> steps_;
    host::moment rests_until_{};
    host::moment begun_{};
    microseconds taken_ = 0;
};

// Returns when the window has been closed. The steps have to be queued before, with a close as the
// last, or nobody would close it.
bool open_window()
{
    tg_app_live_start start;
    start.files = {"data/telegram-api.txt", "telegram-auth.bin", "data/telegram-peers.txt"};
    return tg_app_gui_live(start) == 0;
}

bool is_within(const char* name, double value, double limit, const char* unit)
{
    std::printf("%-44s %8.2f %s (up to %.2f) %s\n", name, value, unit, limit, value <= limit ? "ok" : "TOO MUCH");
    return value <= limit;
}

// --- what is typed and clicked ---

// With what people put into their messages.
void write_message(test_datacentre& world, const std::string& person, int number)
{
    // Also the random_id, by which Telegram knows a message that is sent twice, so each number may
    // be used only once. The bold part, 5 characters from offset 0, is "Ferry".
    const std::string count = std::to_string(number);
    world.command(
        "as " + person + " messages.sendMessage(peer: @nora, message: \"Ferry " + count +
        " is late \xF0\x9F\x98\x80 see https://example.org/" + count +
        " or ask the harbour master, who has said something about it in the news of yesterday\", random_id: " + count +
        ", entities: [messageEntityBold(offset: 0, length: 5)])");
}

struct usual_times {
    microseconds key = never;
    microseconds chat = never;
    std::size_t memory = 0;
};

// Only queues the steps, so times must outlive the window's run. The best of 40 clicks and of 200
// characters counts, since other work on the machine can only make one slower.
void use_chats(quick_user& user, usual_times& times)
{
    for (int turn = 0; turn < 20; ++turn)
        for (const char* const name : {"Mira", "Otto Brandt"}) {
            user.waits(20);
            user.forgets_time();
            user.does(std::string("press left ") + name);
            user.does(std::string("release left ") + name);
            user.looks_at_time(times.chat);
        }
    user.does("key return");
    for (int turn = 0; turn < 200; ++turn) {
        user.forgets_time();
        user.does("type x");
        user.looks_at_time(times.key);
    }
    // The 200 characters go again, so that they don't count in the memory below and the next round
    // starts without them.
    for (int turn = 0; turn < 200; ++turn)
        user.does("key backspace");
    user.waits(50);
    // Bytes that malloc has handed out and not got back, rather than the size of the process,
    // which may stay large after they are freed.
    user.calls([&times] { times.memory = mallinfo2().uordblks; });
}

// Both rounds of use and the close are queued before the window opens; the results are there when
// open_window has returned.
bool stays_quick(test_datacentre& world, quick_user& user)
{
    constexpr int few = 100;
    constexpr int many = 10000;
    int written = 0;
    const auto receive = [&world, &user, &written](int until) {
        constexpr int at_once = 50;
        for (; written < until; written += at_once) {
            // Takes the value of written now, as the loop has long gone on when the step runs.
            // receive(100) queues the messages 1 to 50 and 51 to 100; receive(10000) goes on at
            // 101, with 198 such steps.
            user.calls([&world, written] {
                for (int number = written + 1; number <= written + at_once; ++number)
                    write_message(world, number % 2 == 0 ? "mira" : "otto", number);
            });
            user.waits(25);
        }
    };
    usual_times before;
    usual_times after;
    receive(few);
    user.calls([&world] {
        for (const std::string name : {"mira", "otto"})
            world.command("picture " + name + " nora 2 1200 800");
    });
    user.waits(50);
    use_chats(user, before);
    receive(many);
    use_chats(user, after);
    user.does("close");
    bool is_fine = open_window();

    constexpr double noise = 2;
    constexpr double milli = 1000;
    constexpr double mega = 1e6;
    is_fine &= is_within("a typed character", before.key / milli, 1, "ms");
    // Held against the first round, not a fixed time: 0.4 ms for a character before allows 0.8 ms
    // after.
    is_fine &= is_within("after 10,000 messages", after.key / milli, noise * before.key / milli, "ms");
    is_fine &= is_within("a clicked chat of 60 messages", before.chat / milli, 30, "ms");
    is_fine &= is_within("after 10,000 messages", after.chat / milli, noise * before.chat / milli, "ms");
    // 0.1 MB for 9,900 messages more is some 10 bytes for each, so a window that kept them all in
    // memory would fail.
    is_fine &= is_within("its memory then", static_cast<double>(after.memory) / mega,
                         static_cast<double>(before.memory) / mega + 0.1, "MB");
    return is_fine;
}

// --- files ---

struct transfer_times {
    microseconds sent = never;
    microseconds saved = never;
};

bool transfer_alone(const test_datacentre& world, const char* path, transfer_times& best)
{
    constexpr std::uint64_t garden_club = 2001;
    tg_mtproto_auth_context context;
    const std::string host = test_datacentre::host(2);
    const tg_mtproto_op_context chat{{host, world.port(), "1", "telegram-auth.bin", "2", &context},
                                     {{tg_peer_kind::chat, garden_club}}};
    bool is_fine = true;
    best.sent = std::min(best.sent, time_of([&] { is_fine &= upload(chat, path); }));
    best.saved = std::min(best.saved, time_of([&] { is_fine &= download(chat, path); }));
    return is_fine;
}

// The same chat is the list's first.
bool transfer_in_window(quick_user& user, const char* path, transfer_times& best)
{
    user.does("key f1");
    user.waits(20);
    user.does(std::string("file ") + path);
    user.forgets_time();
    user.does("key amiga f");
    // Looks at the next rest; the line after it checks that the file had been sent by then.
    user.looks_at_time(best.sent);
    user.does("see File sent");
    // On the newest message.
    user.does("move 700 480");
    user.waits(30);
    user.does("press right 700 480");
    user.does("release right 700 480");
    user.forgets_time();
    user.does("press left Download");
    user.does("release left 1 1");
    user.looks_at_time(best.saved);
    user.does("see Saved to downloads");
    user.calls([] { std::filesystem::remove_all("downloads"); });
    user.does("close");
    return open_window();
}

bool sends_and_saves(const test_datacentre& world, quick_user& user)
{
    constexpr int turns = 4;
    constexpr std::uintmax_t length = 100'000'000;
    constexpr double limit = 1.2;
    constexpr const char* path = "boats.iff";
    write_file(path, "FORM");
    std::filesystem::resize_file(path, length);
    transfer_times alone;
    transfer_times in_window;
    // By turns, since other work on the machine comes and goes.
    for (int turn = 0; turn < turns; ++turn)
        if (!transfer_alone(world, path, alone) || !transfer_in_window(user, path, in_window))
            return false;
    const bool is_sent = is_within("100 MB sent, beside no window", in_window.sent / alone.sent, limit, "x");
    const bool is_saved = is_within("100 MB saved, beside no window", in_window.saved / alone.saved, limit, "x");
    return is_sent && is_saved;
}

// --- at rest ---

class running_window {
public:
    explicit running_window(const char* option) : child_(fork())
    {
        if (child_ == 0) {
            execl(SORVANE_REHEARSAL, SORVANE_REHEARSAL, option, nullptr);
            // Reached only if execl fails. _exit leaves alone the buffered output and the exit
            // handlers, which the child has as copies of its parent's; is_open then finds the
            // process ended.
            _exit(127);
        }
    }
    running_window(const running_window&) = delete;
    running_window& operator=(const running_window&) = delete;
    ~running_window()
    {
        kill(child_, SIGINT);
        waitpid(child_, nullptr, 0);
    }

    bool is_open() const
    {
        siginfo_t end{};
        // WNOWAIT leaves an ended process for the destructor's waitpid. With WNOHANG, one that
        // still runs gives 0 and leaves si_pid at 0.
        return waitid(P_PID, static_cast<id_t>(child_), &end, WEXITED | WNOHANG | WNOWAIT) == 0 && end.si_pid == 0;
    }
    // What it has taken of a core so far.
    microseconds used() const
    {
        double nanoseconds = 0;
        // The first number there is nanoseconds on a core; it stays 0 when the file can't be read.
        std::ifstream("/proc/" + std::to_string(child_) + "/schedstat") >> nanoseconds;
        return nanoseconds / 1000;
    }

private:
    pid_t child_;
};

bool rests()
{
    using namespace std::chrono_literals;
    constexpr auto start = 5s;
    constexpr std::chrono::duration<double, std::micro> time = 20s;
    // The children inherit these, so they have to be set before the forks: no script plays in
    // them, and they draw on no display.
    unsetenv("SORVANE_SCRIPT");
    unsetenv("DISPLAY");
    setenv("SDL_VIDEODRIVER", "dummy", 1);
    // Both run during the same 20 seconds, so that other work on the machine meets both alike.
    const running_window live("--gui-live");
    const running_window demonstration("--gui-test");
    std::this_thread::sleep_for(start);
    const microseconds live_before = live.used();
    const microseconds demonstration_before = demonstration.used();
    std::this_thread::sleep_for(time);
    // A window that has ended takes no more time, and would otherwise pass as one that rests.
    if (!live.is_open() || !demonstration.is_open()) {
        std::puts("The windows don't stay open.");
        return false;
    }
    // 20 s are 20,000,000 microseconds, so 100,000 used are 0.5 %, which is what the live window
    // may take beyond the demonstration.
    const auto percent = [&](microseconds used) { return 100 * used / time.count(); };
    return is_within("at rest, of a core", percent(live.used() - live_before),
                     percent(demonstration.used() - demonstration_before) + 0.5, "%");
}

}  // namespace

int main()
{
    const test_drawer drawer;
    test_datacentre world;
    std::filesystem::create_directory("data");
    write_file("data/telegram-api.txt", "12345\n0123456789abcdef0123456789abcdef\n");
    write_file("telegram-auth.bin", world.authorize(2, "nora").file_text);
    world.command("crowd nora 130");
    // So that nobody's name stands in another chat's row.
    world.command("say nora garden Good night");
    host::add_window_libraries();
    host::add_service_libraries();
    play_script("");
    if (host::the_display() == nullptr)
        return EXIT_FAILURE;
    quick_user user;
    // Each result has a variable, so that a failure in one doesn't keep the others from running.
    // rests comes last, since it takes the script and the display out of the environment.
    const bool carries_files = sends_and_saves(world, user);
    const bool is_quick = stays_quick(world, user);
    // The script's time is over.
    world.command("time " + std::to_string(std::chrono::system_clock::to_time_t(std::chrono::system_clock::now())));
    return rests() && is_quick && carries_files ? EXIT_SUCCESS : EXIT_FAILURE;
}
