/*
 * Keeps the chat window's inner size, place and screen as one line of text. Loading starts from
 * the caller's values and replaces them only with what the line holds within the ranges below.
 * Saving refuses a window under the same least size that loading demands.
 */
#include "tg_gui_window_geometry.hpp"

#include <algorithm>

#include "tg_file.hpp"
#include "tg_format.hpp"
#include "tg_scan.hpp"

namespace {

constexpr const char* geometry_file = "data/telegram-gui-win.txt";

constexpr std::int32_t least_width = 280;
constexpr std::int32_t least_height = 160;
constexpr std::int32_t largest_size = 4096;
constexpr std::int32_t largest_edge = 8192;

constexpr bool is_between(std::int32_t least, std::int32_t number, std::int32_t largest)
{
    return number >= least && number <= largest;
}

}  // namespace

tg_gui_window_geometry tg_gui_window_load_geom(const tg_gui_window_geometry& unless_saved)
{
    tg_plain_text<128> content;
    if (tg_file_read_text(geometry_file, content) != tg_file_status::ok)
        return unless_saved;
    std::string_view text = content;
    std::string_view line;
    (void)tg_take_line(text, line);

    tg_gui_window_geometry found = unless_saved;
    tg_gui_window_geometry::place at;
    std::int32_t width = 0;
    std::int32_t height = 0;
    // With fewer than four numbers the place and the screen stay as given; a size that wasn't read
    // is still 0 and fails the next check.
    const bool has_all = tg_take_fields(line, width, height, at.left, at.top) == 4;
    if (has_all) {
        const std::string_view word = tg_take_word(line);
        found.own_screen = word == "own" || word == "OWN";
    }
    // The screen is kept even so: "100 50 10 20 own" gives the own screen with the caller's size
    // and place.
    if (!is_between(least_width, width, largest_size) || !is_between(least_height, height, largest_size))
        return found;
    found.width = width;
    found.height = height;
    if (has_all && is_between(0, at.left, largest_edge) && is_between(0, at.top, largest_edge))
        found.at = at;
    return found;
}

bool tg_gui_window_save_geom(const tg_gui_window_geometry& window)
{
    if (window.width < least_width || window.height < least_height || tg_file_is_unreadable(geometry_file))
        return false;
    tg_file_make_data_drawer();
    const auto at = window.at.value_or(tg_gui_window_geometry::place());
    tg_plain_text<64> line;
    // Loading ignores a place with a negative edge, so -5 is written as 0.
    tg_format(line, "%d %d %d %d%s\n", window.width, window.height, std::max<std::int32_t>(at.left, 0),
              std::max<std::int32_t>(at.top, 0), window.own_screen ? " own" : "");
    return tg_file_write_text(geometry_file, line) == tg_file_status::ok;
}
