#include "start.hpp"

#include <fcntl.h>
#include <unistd.h>

#include <csignal>
#include <cstdio>
#include <cstdlib>

#include "signals.hpp"
#include "streams.hpp"
#include "terminal_mode.hpp"

namespace host {
namespace {

// Whoever started the program may have closed some of the three streams ("2>&-"). The next
// file or connection would take such a place, and get what is printed there.
void fill_standard_streams()
{
    int file = STDIN_FILENO;
    while (file >= STDIN_FILENO && file <= STDERR_FILENO)
        file = open("/dev/null", O_RDWR);
    close(file);
}

}  // namespace

void start()
{
    fill_standard_streams();
    // Whoever started the program may not care how its children end. This one does.
    std::signal(SIGCHLD, SIG_DFL);
    watch_signals();
    translate_standard_output();
    std::atexit([] {
        std::fflush(nullptr);
        put_terminal_back();
    });
}

}  // namespace host
