#include "terminal_mode.hpp"

#include <poll.h>
#include <termios.h>
#include <unistd.h>

#include <cerrno>
#include <csignal>
#include <string_view>

namespace host {
namespace {

// A signal handler reads these, so each flag is set after what it stands for.
int raw_terminal = -1;
termios cooked_settings;
termios raw_settings;
volatile std::sig_atomic_t is_raw = 0;

int coloured_terminal = -1;
volatile std::sig_atomic_t is_coloured = 0;

termios raw_form(termios settings)
{
    settings.c_iflag &= ~static_cast<tcflag_t>(ICRNL | INLCR | IGNCR | IXON);
    settings.c_lflag &= ~static_cast<tcflag_t>(ICANON | ECHO | IEXTEN);
    settings.c_cc[VMIN] = 1;
    settings.c_cc[VTIME] = 0;
    return settings;
}

bool apply(int terminal, const termios& settings)
{
    int result = 0;
    do
        result = tcsetattr(terminal, TCSANOW, &settings);
    while (result != 0 && errno == EINTR);
    return result == 0;
}

// Not while the program is in the background: the terminal is the shell's then.
bool is_ours(int terminal)
{
    const pid_t foreground = tcgetpgrp(terminal);
    return foreground <= 0 || foreground == getpgrp();
}

// A terminal that the user halted with Ctrl-S would keep a signal from ending the program. False
// when the terminal is gone.
bool write_if_possible(int terminal, std::string_view text)
{
    pollfd watched{terminal, POLLOUT, 0};
    return poll(&watched, 1, 0) <= 0 || write(terminal, text.data(), text.size()) >= 0;
}

// While keys come one by one, the terminal tells which of them are pasted text.
bool apply_mode(int terminal, bool raw)
{
    const bool applied = apply(terminal, raw ? raw_settings : cooked_settings);
    // One that can't be written to has to do without.
    static_cast<void>(applied && write_if_possible(terminal, raw ? "\33[?2004h" : "\33[?2004l"));
    return applied;
}

}  // namespace

bool set_raw_mode(int terminal, bool raw)
{
    if (is_raw == 0) {
        termios settings;
        if (tcgetattr(terminal, &settings) != 0)
            return false;
        if (!raw)
            return true;
        cooked_settings = settings;
        raw_settings = raw_form(settings);
        raw_terminal = terminal;
        is_raw = 1;
    }
    const bool changed = apply_mode(terminal, raw);
    if (!raw || !changed)
        is_raw = 0;
    return changed;
}

void note_terminal_colours(int terminal, bool coloured)
{
    if (coloured)
        coloured_terminal = terminal;
    is_coloured = coloured ? 1 : 0;
}

void lend_terminal()
{
    const int error = errno;
    if (is_raw != 0 && is_ours(raw_terminal))
        apply_mode(raw_terminal, false);
    if (is_coloured != 0 && is_ours(coloured_terminal) && !write_if_possible(coloured_terminal, "\33[0m"))
        is_coloured = 0;
    errno = error;
}

void take_terminal_again()
{
    const int error = errno;
    if (is_raw != 0 && is_ours(raw_terminal))
        apply_mode(raw_terminal, true);
    errno = error;
}

void put_terminal_back()
{
    lend_terminal();
    is_raw = 0;
    is_coloured = 0;
}

}  // namespace host
