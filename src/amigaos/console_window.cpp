#include "console_window.hpp"

#include <fcntl.h>
#include <poll.h>
#include <spawn.h>
#include <sys/ioctl.h>
#include <sys/wait.h>
#include <termios.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <charconv>
#include <chrono>
#include <csignal>
#include <cstdlib>
#include <string>

#include "signals.hpp"

namespace host {
namespace {

struct window {
    std::array<unsigned, 4> numbers{};  // left, top, width, height
    std::string title;
};

window parse(std::string_view description)
{
    window result;
    const auto next = [&description] {
        const std::string_view part = description.substr(0, description.find('/'));
        description.remove_prefix(std::min(part.size() + 1, description.size()));
        return part;
    };
    for (unsigned& number : result.numbers) {
        const std::string_view part = next();
        std::from_chars(part.data(), part.data() + part.size(), number);
    }
    result.title = next();
    return result;
}

std::string geometry(const window& wanted)
{
    // A usual character's size in pixels.
    constexpr unsigned cell_width = 8;
    constexpr unsigned cell_height = 16;
    const auto [left, top, width, height] = wanted.numbers;
    return std::to_string(width / cell_width) + "x" + std::to_string(height / cell_height) + "+" +
           std::to_string(left) + "+" + std::to_string(top);
}

// The xterm works on the master's side of the pseudo-terminal, as descriptor 3. It lives in a
// session of its own, where no Ctrl-C of the program's terminal reaches it.
pid_t start_xterm(const window& wanted, const std::string& terminal, int master)
{
    constexpr int inherited = 3;
    // Black on grey, as a console window is on AmigaOS.
    std::array<std::string, 13> words{"xterm",
                                      "-u8",
                                      "-fg",
                                      "black",
                                      "-bg",
                                      "gray67",
                                      "-xrm",
                                      "*backarrowKey: true",
                                      "-T",
                                      wanted.title,
                                      "-geometry",
                                      geometry(wanted),
                                      "-S" + terminal + "/" + std::to_string(inherited)};
    std::array<char*, words.size() + 1> arguments{};
    std::transform(words.begin(), words.end(), arguments.begin(), [](std::string& word) { return word.data(); });

    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    posix_spawn_file_actions_adddup2(&files, master, inherited);
    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSID);
    pid_t xterm = -1;
    if (posix_spawnp(&xterm, words[0].c_str(), &files, &attributes, arguments.data(), environ) != 0)
        xterm = -1;
    posix_spawnattr_destroy(&attributes);
    posix_spawn_file_actions_destroy(&files);
    return xterm;
}

void set_echo(int terminal, bool on)
{
    termios settings;
    if (tcgetattr(terminal, &settings) != 0)
        return;
    // Backspace sends 8, and takes away a whole character.
    settings.c_cc[VERASE] = '\b';
    settings.c_iflag |= IUTF8;
    settings.c_lflag = on ? settings.c_lflag | ECHO : settings.c_lflag & ~static_cast<tcflag_t>(ECHO);
    tcsetattr(terminal, TCSANOW, &settings);
}

// An xterm that works for another program first sends its window's id as a line.
bool has_opened(int terminal)
{
    std::array<char, 64> id;
    return wait_for(terminal, POLLIN, std::chrono::seconds(10)) == wait_end::ready &&
           read(terminal, id.data(), id.size()) > 0;
}

// Ctrl-C reaches only the session whose controlling terminal this is.
bool make_controlling(int terminal)
{
    // The leader of a process group can't found a session, but it can join its parent's group.
    const bool leads = getsid(0) == getpid() || setsid() >= 0 || (setpgid(0, getpgid(getppid())) == 0 && setsid() >= 0);
    // A closed window is the end of the input; the program ends by that and not by a signal.
    std::signal(SIGHUP, SIG_IGN);
    return leads && ioctl(terminal, TIOCSCTTY, 0) == 0;
}

}  // namespace

int open_console_window(std::string_view description)
{
    std::array<char, 64> name;
    const int master = posix_openpt(O_RDWR | O_NOCTTY | O_CLOEXEC);
    if (master < 0)
        return -1;
    const bool usable =
        grantpt(master) == 0 && unlockpt(master) == 0 && ptsname_r(master, name.data(), name.size()) == 0;
    const int terminal = usable ? open(name.data(), O_RDWR | O_NOCTTY | O_CLOEXEC) : -1;
    pid_t xterm = -1;
    if (terminal >= 0) {
        set_echo(terminal, false);
        xterm = start_xterm(parse(description), name.data(), master);
    }
    close(master);
    if (xterm >= 0 && has_opened(terminal) && make_controlling(terminal)) {
        set_echo(terminal, true);
        return terminal;
    }
    if (xterm >= 0) {
        kill(xterm, SIGTERM);
        waitpid(xterm, nullptr, 0);
    }
    close(terminal);
    return -1;
}

}  // namespace host
