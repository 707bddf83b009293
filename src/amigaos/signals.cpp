#include "signals.hpp"

#include <array>
#include <csignal>

#include "terminal_mode.hpp"

namespace host {
namespace {

volatile std::sig_atomic_t ctrl_c_noted = 0;
volatile std::sig_atomic_t window_closed = 0;
volatile std::sig_atomic_t window_resized = 0;

void handle(int signal, void (*handler)(int), int flags = 0)
{
    struct sigaction action {};
    action.sa_handler = handler;
    action.sa_flags = flags;
    sigfillset(&action.sa_mask);
    if ((flags & SA_NODEFER) != 0)
        sigdelset(&action.sa_mask, signal);
    sigaction(signal, &action, nullptr);
}

// The signal comes once more, with its usual effect, when the handler returns.
void end_by(int signal)
{
    put_terminal_back();
    handle(signal, SIG_DFL);
    raise(signal);
}

void on_ctrl_c(int signal)
{
    if (ctrl_c_noted != 0)
        end_by(signal);
    ctrl_c_noted = 1;
}

// Others wrote on the screen meanwhile.
void go_on()
{
    take_terminal_again();
    window_resized = 1;
}

void on_stop(int signal)
{
    lend_terminal();
    handle(signal, SIG_DFL);
    raise(signal);
    // Somebody let the program go on, or it never stopped, having no shell to wake it again.
    handle(signal, on_stop, SA_NODEFER);
    go_on();
}

// Not so when whoever started the program wants the signal ignored (nohup does), or when a
// sanitizer watches for it.
bool has_usual_effect(int signal)
{
    struct sigaction action {};
    return sigaction(signal, nullptr, &action) == 0 && action.sa_handler == SIG_DFL;
}

}  // namespace

void watch_signals()
{
    // When the program has used up its own stack, the handler needs another one.
    static std::array<char, 65536> spare_stack;
    stack_t spare{};
    spare.ss_sp = spare_stack.data();
    spare.ss_size = spare_stack.size();
    sigaltstack(&spare, nullptr);

    constexpr std::array deadly{SIGHUP,  SIGQUIT, SIGTERM, SIGPIPE, SIGALRM, SIGUSR1, SIGUSR2,
                                SIGXCPU, SIGXFSZ, SIGABRT, SIGBUS,  SIGFPE,  SIGILL,  SIGSEGV};
    for (const int signal : deadly) {
        if (has_usual_effect(signal))
            handle(signal, end_by, SA_ONSTACK);
    }
    if (has_usual_effect(SIGTSTP))
        handle(SIGTSTP, on_stop, SA_NODEFER);
    handle(SIGCONT, [](int) { go_on(); });
    handle(
        SIGWINCH, [](int) { window_resized = 1; }, SA_RESTART);
    // A shell starts commands in the background with Ctrl-C ignored, but the program has to
    // see it all the same.
    handle(SIGINT, on_ctrl_c);
}

void watch_console_window()
{
    struct sigaction action {};
    if (sigaction(SIGHUP, nullptr, &action) == 0 && action.sa_handler == SIG_IGN)
        return;
    handle(SIGHUP, [](int) { window_closed = 1; });
}

bool break_pending()
{
    return ctrl_c_noted != 0 || window_closed != 0;
}

void clear_break()
{
    ctrl_c_noted = 0;
}

void note_break()
{
    ctrl_c_noted = 1;
}

bool was_resized()
{
    return window_resized != 0;
}

bool take_resize()
{
    const bool resized = was_resized();
    window_resized = 0;
    return resized;
}

}  // namespace host
