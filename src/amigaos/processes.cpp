#include "processes.hpp"

#include <fcntl.h>
#include <poll.h>
#include <spawn.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <csignal>

#include "signals.hpp"

namespace {

// How the attendant tells that the program didn't start, as shells do.
constexpr int not_started = 127;
constexpr int ended_by_signal = 20;

// Runs in a process of its own between Sorvane and the program. When its patience ends, the
// alarm ends it, and the program becomes a child of the system, which buries it one day.
[[noreturn]] void attend(const std::vector<char*>& words, unsigned patience_in_seconds)
{
    // Out of reach of the terminal's Ctrl-C and without Sorvane's files and connections.
    setsid();
    const int nowhere = open("/dev/null", O_RDWR);
    for (const int stream : {STDIN_FILENO, STDOUT_FILENO, STDERR_FILENO})
        dup2(nowhere, stream);
    closefrom(STDERR_FILENO + 1);
    for (int signal = 1; signal < NSIG; ++signal)
        std::signal(signal, SIG_DFL);

    pid_t program = 0;
    if (posix_spawnp(&program, words[0], nullptr, nullptr, words.data(), environ) != 0)
        _exit(not_started);
    if (patience_in_seconds == 0)
        _exit(0);
    alarm(patience_in_seconds);
    int status = 0;
    waitpid(program, &status, 0);
    _exit(WIFEXITED(status) ? WEXITSTATUS(status) : ended_by_signal);
}

}  // namespace

std::vector<char*> host::pointers_to(std::vector<std::string>& words)
{
    std::vector<char*> pointers(words.size() + 1);
    std::ranges::transform(words, pointers.begin(), [](std::string& word) { return word.data(); });
    return pointers;
}

int host::wait_for_end(pid_t process)
{
    int status = 0;
    while (waitpid(process, &status, 0) < 0 && errno == EINTR) {
    }
    return status;
}

std::int32_t host::run_program(std::vector<std::string> words, unsigned patience_in_seconds)
{
    if (words.empty())
        return -1;
    const std::vector<char*> pointers = pointers_to(words);
    const pid_t attendant = fork();
    if (attendant < 0)
        return -1;
    if (attendant == 0)
        attend(pointers, patience_in_seconds);
    // The windows live on meanwhile.
    const auto end = static_cast<int>(syscall(SYS_pidfd_open, attendant, 0));
    if (end >= 0) {
        wait_for(end, POLLIN, std::nullopt);
        close(end);
    }
    const int status = wait_for_end(attendant);
    if (!WIFEXITED(status))
        return WTERMSIG(status) == SIGALRM ? 0 : -1;
    return WEXITSTATUS(status) == not_started ? -1 : WEXITSTATUS(status);
}
