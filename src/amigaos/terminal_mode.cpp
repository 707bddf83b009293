#include "terminal_mode.hpp"

#include <termios.h>
#include <unistd.h>

#include <cerrno>
#include <csignal>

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

// A program in the background would be stopped for changing the terminal.
bool apply(int terminal, const termios& settings)
{
    sigset_t stop;
    sigset_t before;
    sigemptyset(&stop);
    sigaddset(&stop, SIGTTOU);
    sigprocmask(SIG_BLOCK, &stop, &before);
    int result = 0;
    do
        result = tcsetattr(terminal, TCSADRAIN, &settings);
    while (result != 0 && errno == EINTR);
    sigprocmask(SIG_SETMASK, &before, nullptr);
    return result == 0;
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
    const bool changed = apply(terminal, raw ? raw_settings : cooked_settings);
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
    if (is_raw != 0)
        apply(raw_terminal, cooked_settings);
    constexpr char plain[] = "\33[0m";
    if (is_coloured != 0 && write(coloured_terminal, plain, sizeof plain - 1) < 0)
        is_coloured = 0;  // the terminal is gone
    errno = error;
}

void take_terminal_again()
{
    const int error = errno;
    if (is_raw != 0 && tcgetpgrp(raw_terminal) == getpgrp())
        apply(raw_terminal, raw_settings);
    errno = error;
}

void put_terminal_back()
{
    lend_terminal();
    is_raw = 0;
    is_coloured = 0;
}

}  // namespace host
