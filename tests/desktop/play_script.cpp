#include "play_script.hpp"

#include <sys/mman.h>
#include <unistd.h>

#include <cstdlib>
#include <string>

#include "signals.hpp"

void play_script(std::string_view lines)
{
    const int file = memfd_create("script", 0);
    [[maybe_unused]] const ssize_t written = write(file, lines.data(), lines.size());
    setenv("SORVANE_SCRIPT", ("/proc/self/fd/" + std::to_string(file)).c_str(), 1);
    // A script ends with Ctrl-C.
    host::watch_signals();
}
