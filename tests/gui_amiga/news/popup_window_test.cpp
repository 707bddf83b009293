/*
 * Checks that a popup's corner pixels show the screen behind them when the screen's bitmap can be
 * read, and stay square when it can't. Each look opens a popup of its own and reads one pixel from
 * it.
 */
#include "tg_gui_popup_window.hpp"

#include <gtest/gtest.h>

#include <algorithm>

#include "bitmap.hpp"
#include "desktop.hpp"
#include "play_script.hpp"
#include "window_libraries.hpp"

TEST(popup_window, has_round_corners_where_the_screen_can_be_read)
{
    play_script("");
    host::add_window_libraries();
    const tg_gui_core_libraries libraries;
    Screen& screen = *LockPubScreen(nullptr);
    const auto ground = [&screen](int x, int y) {
        const auto popup = tg_gui_popup_window::open(screen, {});
        // The pixel is read while the popup is open; it closes when the lambda returns.
        return host::desktop::find()->windows().back()->picture->row(y)[static_cast<std::size_t>(x)];
    };
    const std::uint32_t square = ground(0, 0);
    EXPECT_EQ(square, ground(5, 5));

    BitMap& shown = *AllocBitMap(screen.Width, screen.Height, 24, 0, screen.RastPort.BitMap);
    for (int y = 0; y < screen.Height; ++y)
        std::ranges::fill(shown.row(y), 0x123456U);
    // From here on the screen has a bitmap of a single known colour.
    screen.RastPort.BitMap = &shown;
    // The upper byte is no part of the colour.
    EXPECT_EQ(0x123456U, ground(0, 0) & 0xFFFFFF);
    // The rounding ends within three pixels of the corner.
    EXPECT_EQ(square, ground(0, 3));
    EXPECT_EQ(square, ground(3, 0));
}
