/*
 * Writes lines into the file of the window's place and size and compares what is loaded from them,
 * then saves geometries and reads the file back. Loading goes by steps: a bad size gives up the
 * whole line, a bad place only the place.
 */
#include <gtest/gtest.h>

#include "test_drawer.hpp"
#include "tg_gui_window_geometry.hpp"

namespace {

// The functions under test take no path, so this has to be the one they use themselves, seen from
// the test's drawer.
constexpr const char* file = "data/telegram-gui-win.txt";
using place = tg_gui_window_geometry::place;

}  // namespace

TEST(window_geometry, is_read_as_far_as_it_makes_sense)
{
    const test_drawer drawer;
    EXPECT_EQ(tg_gui_window_geometry(), tg_gui_window_load_geom());
    std::filesystem::create_directory("data");
    // A width of 200 or a height of 4097 brings back the defaults, while 4096 by 160 is still
    // taken. With -20 only the place is lost. "OWN" counts like "own", but "owner" doesn't.
    for (const auto& [line, geometry] : {
             std::pair{"900 700 10 20 own\n", tg_gui_window_geometry{900, 700, place{10, 20}, true}},
             std::pair{"900 700", tg_gui_window_geometry{900, 700}},
             std::pair{"200 700 10 20\n", tg_gui_window_geometry()},
             std::pair{"4096 160 0 8192 owner\n", tg_gui_window_geometry{4096, 160, place{0, 8192}}},
             std::pair{"900 700 10 -20 OWN\n", tg_gui_window_geometry{900, 700, {}, true}},
             std::pair{"900 4097 10 20\n", tg_gui_window_geometry()},
             std::pair{"wide 700 10 20\n", tg_gui_window_geometry()},
             std::pair{"", tg_gui_window_geometry()},
         }) {
        write_file(file, line);
        EXPECT_EQ(geometry, tg_gui_window_load_geom()) << line;
    }
}

TEST(window_geometry, is_saved_of_a_window_that_can_be_used)
{
    const test_drawer drawer;
    // A window partly off the left edge is saved at 0, as loading wouldn't accept a negative
    // place.
    tg_gui_window_save_geom({900, 700, place{-30, 20}, true});
    EXPECT_EQ("900 700 0 20 own\n", read_file(file));
    // This one is too small to be kept, so the file still has the line from before.
    tg_gui_window_save_geom({240, 180, place{5, 5}});
    EXPECT_EQ("900 700 0 20 own\n", read_file(file));
}
