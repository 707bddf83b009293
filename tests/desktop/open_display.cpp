// What the rehearsal program has in place of the shipped one's: with a script, nobody needs a
// desktop.
#include <ctime>

#include "bitmap.hpp"
#include "script.hpp"
#include "sdl.hpp"

host::display* host::open_display()
{
    script* const user = script::find();
    if (user == nullptr)
        return open_sdl_display();
    // Everywhere the same, so that texts stand where a script looks for them.
    choose_screen_font("DejaVu Sans", static_cast<std::uint16_t>(user->display().screen().dots_per_inch / 6));
    return &user->display();
}

// The C library's, for everything in this program: it has to go by the script's clock, too.
extern "C" std::time_t time(std::time_t* result) noexcept
{
    const script* const user = script::find();
    const std::time_t now =
        user != nullptr && !user->clock_works()
            ? -1
            : std::chrono::system_clock::to_time_t(std::chrono::floor<std::chrono::seconds>(host::the_clock().date()));
    if (result != nullptr)
        *result = now;
    return now;
}
