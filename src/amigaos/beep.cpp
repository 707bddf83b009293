/*
 * Rings the bell of the terminal that the name "*" leads to, or does nothing if it can't be
 * opened.
 */
#include "beep.hpp"

#include <fcntl.h>
#include <unistd.h>

#include "names.hpp"

void DisplayBeep(Screen* /*screen*/)
{
    const int terminal = open(host::path_of("*")->c_str(), O_WRONLY | O_NOCTTY | O_CLOEXEC);
    if (terminal < 0)
        return;
    const char bell = '\a';
    [[maybe_unused]] const ssize_t written = write(terminal, &bell, 1);
    close(terminal);
}
