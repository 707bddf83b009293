/*
 * Passes messages up to the current level on to the platform. Apart from that, a GUI log sends
 * each line to the platform's debug output and, once enabled, also appends it to a file.
 */
#include "tg_log.hpp"

#include <array>
#include <cstdint>
#include <ctime>

#include "tg_file.hpp"
#include "tg_format.hpp"
#include "tg_platform.hpp"
#include "tg_status_word.hpp"

namespace {

// Looked up by level, so the order must be that of `tg_log_level`.
constexpr std::array level_words{"error", "warn", "info", "debug"};
constexpr const char* gui_log_file = "PROGDIR:tg-gui-debug.log";

tg_log_level current_level = tg_log_level::info;
bool gui_log_enabled = false;

}  // namespace

const char* tg_log_level_name(tg_log_level level)
{
    return tg_status_word(level_words, level);
}

void tg_log_set_level(tg_log_level level)
{
    current_level = level;
}

tg_log_level tg_log_get_level()
{
    return current_level;
}

void tg_log(tg_log_level level, std::string_view text)
{
    // Relies on levels that grow from grave to chatty: at `info`, warnings pass and debug texts
    // don't.
    if (level <= current_level)
        tg_platform_log(tg_log_level_name(level), text);
}

void tg_gui_log_enable()
{
    gui_log_enabled = true;
}

bool tg_gui_log_is_enabled()
{
    return gui_log_enabled;
}

void tg_gui_log(std::string_view line)
{
    tg_platform_debug(line);
    if (!gui_log_enabled)
        return;
    const std::int64_t now = std::time(nullptr);
    // Eight characters in front, at most 240 of the line and its end make 249, so the line end
    // always fits.
    tg_plain_text<256> entry;
    tg_format(entry, "[%05lu] %.240s\n", now % 100000, line);
    // Opened and closed for each line, so that a crash loses none. It says with whom the user talks, and when.
    (void)tg_file_append_text(gui_log_file, entry, tg_file_access::owner);
}
