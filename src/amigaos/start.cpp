#include "start.hpp"

#include <cstdio>
#include <cstdlib>

#include "signals.hpp"
#include "streams.hpp"
#include "terminal_mode.hpp"

namespace host {

void start()
{
    watch_signals();
    translate_standard_output();
    std::atexit([] {
        std::fflush(nullptr);
        put_terminal_back();
    });
}

}  // namespace host
