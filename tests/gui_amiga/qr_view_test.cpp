/*
 * Shows login codes on a scripted screen and reads them back pixel by pixel. A test first sets up
 * the screen with use_screen, then encodes a text with code_of and hands the symbol to the view.
 * What shown() returns is the newest frame of the script's display, by which the tests judge
 * place, size and content.
 */
#include "tg_qr_view.hpp"

#include <gtest/gtest.h>

#include <string>

#include "exec.hpp"
#include "play_script.hpp"
#include "script.hpp"
#include "window_libraries.hpp"

namespace {

tg_qr_symbol code_of(std::string_view text)
{
    tg_qr_symbol symbol;
    EXPECT_EQ(tg_qr_status::ok, tg_qr_encode(tg_bytes_of(text), symbol));
    return symbol;
}

const scripted_frame* shown()
{
    SetSignal(0, 0);
    const auto& frames = script::find()->display().frames();
    return frames.empty() ? nullptr : frames.back();
}

void use_screen(const std::string& line)
{
    host::add_window_libraries();
    play_script(line);
}

}  // namespace

TEST(qr_view, shows_a_code_and_the_next_one_in_its_place)
{
    use_screen("screen 1280 900\n");
    const tg_qr_symbol first = code_of("tg://login?token=1");
    ASSERT_TRUE(tg_qr_view_show(first));
    const scripted_frame* const frame = shown();
    ASSERT_NE(nullptr, frame);
    // Four light modules on each side of the symbol belong to the picture.
    const int modules = first.size + 8;
    constexpr int side = 6;
    const host::area place = frame->place();
    // The window keeps 40 pixels free at the right edge. With 33 modules in all it would be 198
    // wide and begin at 1042.
    EXPECT_EQ(1280 - modules * side - 40, place.x);

    // The window may have a title bar of its own above the code.
    const host::surface& picture = frame->picture();
    const int top = picture.height() - modules * side;
    EXPECT_EQ(modules * side, picture.width());
    const auto expect_code = [&](const tg_qr_symbol& symbol) {
        // Starting at -4 takes in the margin, which has to be right as well for a reader to find
        // the code.
        for (int y = -4; y < symbol.size + 4; ++y)
            for (int x = -4; x < symbol.size + 4; ++x) {
                // Three pixels into a module of six is its middle, so a shift by a pixel or two
                // does no harm here.
                const auto column = static_cast<std::size_t>((x + 4) * side + 3);
                const bool is_dark = picture.row(top + (y + 4) * side + 3)[column] == 0;
                ASSERT_EQ(tg_qr_dark(symbol, x, y), is_dark) << x << ' ' << y;
            }
    };
    expect_code(first);
    const tg_qr_symbol second = code_of("tg://login?token=2");
    ASSERT_TRUE(tg_qr_view_show(second));
    // The same frame means that the window was kept and drawn over. expect_code still uses the
    // first code's measures, which hold because both texts are equally long.
    EXPECT_EQ(frame, shown());
    expect_code(second);

    ASSERT_TRUE(tg_qr_view_show(code_of(std::string(200, 'x'))));
    // A longer text needs a larger symbol, which no longer fits into the window of the first.
    EXPECT_LT(modules * side, shown()->picture().width());
    tg_qr_view_close();
    // Closing twice must be harmless, as a caller may not know whether the view is still open.
    tg_qr_view_close();
    EXPECT_EQ(nullptr, shown());
}

TEST(qr_view, looks_square_where_pixels_are_not)
{
    use_screen("screen 640 256 depth 4 native ratio 20\n");
    const tg_qr_symbol largest = code_of(std::string(200, 'x'));
    ASSERT_EQ(57, largest.size);
    ASSERT_TRUE(tg_qr_view_show(largest));
    // 57 modules and four of margin make 61, each 4 pixels wide, so 244 in all. The margin is half
    // of that on the large screen.
    EXPECT_EQ(61 * 4, shown()->picture().width());
    tg_qr_view_close();
}

TEST(qr_view, needs_a_desktop)
{
    use_screen("without intuition.library\n");
    EXPECT_FALSE(tg_qr_view_show(code_of("x")));
    EXPECT_EQ(nullptr, shown());
}
