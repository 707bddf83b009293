/*
 * Runs commands without a console, and opens a URL through them by trying one opener after another
 * until one returns 0.
 */
#include "beep.hpp"
#include "dos.hpp"
#include "tg_format.hpp"
#include "tg_guard.hpp"
#include "tg_platform.hpp"

namespace {

constexpr std::size_t longest_url = 4096;

// A quote or an asterisk could end the argument, a line end the command, and a dash would
// make an option of it.
bool is_safe_url(std::string_view url)
{
    // The length is given because the last of the five is a zero byte, at which a plain literal
    // would end.
    constexpr std::string_view dangerous("\n\r\"*\0", 5);
    return !url.empty() && url.size() <= longest_url && url.front() != '-' &&
           url.find_first_of(dangerous) == std::string_view::npos;
}

}  // namespace

void tg_platform_display_beep()
{
    DisplayBeep(nullptr);
}

int tg_platform_run_command(const char* command)
{
    const BPTR input = Open("NIL:", MODE_OLDFILE);
    const BPTR output = Open("NIL:", MODE_NEWFILE);
    const tg_at_scope_end close_both([=] {
        Close(input);
        Close(output);
    });
    return input != nullptr && output != nullptr ? SystemTags(command, input, output) : -1;
}

int tg_platform_open_url(std::string_view url)
{
    if (!is_safe_url(url))
        return -1;
    int result = -1;
    for (const char* const opener : {"URLOpen", "OpenURL", "xdg-open"}) {
        // The longest URL with the longest opener, a space and two quotes makes 4,107 bytes, so
        // the closing quote isn't cut off.
        tg_plain_text<4128> command;
        tg_format(command, "%s \"%s\"", opener, url);
        result = tg_platform_run_command(command.c_str());
        if (result == 0)
            break;
    }
    // When none took it, this is what the last opener gave.
    return result;
}
