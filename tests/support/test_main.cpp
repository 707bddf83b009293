// The main program of every folder's tests. One that hangs ends itself and says where it waits,
// since ctest would end it without a word.
#include <execinfo.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <array>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <span>
#include <string_view>

namespace {

// Less than the time-out that ctest is told. No test needs a minute on a quiet machine.
constexpr unsigned patience_in_seconds = 300;

int find_callers(std::span<void*> callers)
{
#ifdef __powerpc__
    // The library fails at a signal under the emulator. But every frame begins with the address of
    // the one before.
    std::size_t count = 0;
    auto* frame = static_cast<void**>(__builtin_frame_address(0));
    while (count < callers.size() && (frame = static_cast<void**>(*frame)) != nullptr)
        callers[count++] = frame[1];
    return static_cast<int>(count);
#else
    return backtrace(callers.data(), static_cast<int>(callers.size()));
#endif
}

void say_where(int)
{
    constexpr std::string_view words = "This test hangs. Where it waits:\n";
    [[maybe_unused]] const ssize_t written = write(STDERR_FILENO, words.data(), words.size());
    std::array<void*, 64> calls;
    backtrace_symbols_fd(calls.data(), find_callers(calls), STDERR_FILENO);
    _exit(EXIT_FAILURE);
}

// Tests and the programs that they start don't read the keyboard of whoever runs them, don't speak his language, and
// get the signals that `nohup` and a shell's "&" have turned off.
void leave_the_user_alone()
{
    for (const char* const setting : {"LC_ALL", "LC_MESSAGES", "LC_CTYPE", "LANGUAGE"})
        unsetenv(setting);
    setenv("LANG", "C.UTF-8", 1);
    [[maybe_unused]] const std::FILE* const input = std::freopen("/dev/null", "r", stdin);
    for (const int signal : {SIGHUP, SIGINT, SIGQUIT})
        std::signal(signal, SIG_DFL);
}

class time_limit final : public testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo&) override { alarm(patience_in_seconds); }
    void OnTestEnd(const testing::TestInfo&) override { alarm(0); }
};

}  // namespace

int main(int count, char** words)
{
    testing::InitGoogleTest(&count, words);
    leave_the_user_alone();
    // Its first call loads a library, which a signal's handler may not do.
    std::array<void*, 1> nothing;
    backtrace(nothing.data(), nothing.size());
    std::signal(SIGALRM, say_where);
    testing::UnitTest::GetInstance()->listeners().Append(new time_limit);
    return RUN_ALL_TESTS();
}
