// What the painter's calls leave in the window.
#include <gtest/gtest.h>

#include <numeric>
#include <set>
#include <vector>

#include "shown_window.hpp"
#include "tg_gui_amiga_colours.hpp"
#include "tg_gui_composer.hpp"

namespace {

// What tg_pen_page and tg_pen_accent come to on a screen with true colours. Tests for screens with
// few colours read the ground from the window instead.
constexpr std::uint32_t page = 0x12141A;
constexpr std::uint32_t accent = 0x2A6EB4;

// The window's pixels as letters: "." for the page, "#" for a colour, digits for quarters of the way there.
std::vector<std::string> picture_of(shown_window& window, const tg_gui_rect& area, std::uint32_t colour)
{
    std::vector<std::string> rows;
    for (int y = area.y; y < area.bottom(); ++y) {
        rows.emplace_back();
        for (int x = area.x; x < area.right(); ++x) {
            // "?" stays for a pixel that is neither of the two colours nor a mix of them, so that
            // a wrong shade shows up in the comparison.
            char letter = window.at(x, y) == page ? '.' : window.at(x, y) == colour ? '#' : '?';
            for (int quarters = 1; quarters < 4; ++quarters) {
                std::uint32_t mix = 0;
                for (const int shift : {0, 8, 16}) {
                    const int from = page >> shift & 0xFF;
                    const int to = static_cast<int>(colour >> shift & 0xFF);
                    // The mix has to round as the painter does, or the pixel becomes a "?". A
                    // quarter of the way from page to accent is 18 + 24 / 4 = 24 for red, 20 + 90
                    // / 4 = 42 for green and 26 + 154 / 4 = 64 for blue, thus 0x182A40.
                    mix |= static_cast<std::uint32_t>(from + (to - from) * quarters / 4) << shift;
                }
                if (window.at(x, y) == mix)
                    letter = static_cast<char>('0' + quarters);
            }
            rows.back() += letter;
        }
    }
    return rows;
}

// Only exact matches count; a soft edge between two colours belongs to neither.
int count(shown_window& window, const tg_gui_rect& area, std::uint32_t colour)
{
    int sum = 0;
    for (int y = area.y; y < area.bottom(); ++y)
        for (int x = area.x; x < area.right(); ++x)
            sum += window.at(x, y) == colour ? 1 : 0;
    return sum;
}

std::uint32_t free_pens(ColorMap* colours)
{
    std::vector<std::int32_t> pens;
    // Takes pens until none is left, which ObtainPen tells with -1, and counts them.
    // PEN_NO_SETCOLOR leaves the colours as they are, and all pens are released again, so that
    // counting doesn't change what is counted.
    for (std::int32_t pen = 0; pen >= 0;) {
        pen = ObtainPen(colours, ANY_PEN, 0, 0, 0, PEN_EXCLUSIVE | PEN_NO_SETCOLOR);
        if (pen >= 0)
            pens.push_back(pen);
    }
    for (const std::int32_t pen : pens)
        ReleasePen(colours, pen);
    return static_cast<std::uint32_t>(pens.size());
}

void clear(shown_window& window)
{
    window.backend.fill_rect(tg_pen_page, window.backend.whole());
}

}  // namespace

TEST(round_shapes, have_edges_between_their_colour_and_what_lies_below)
{
    shown_window window;
    window.open();
    clear(window);
    window.backend.fill_pill(tg_pen_accent, {10, 10, 12, 8});
    // Each corner goes from the untouched page over one and three quarters to the full colour, and
    // all four are mirror images of each other.
    EXPECT_EQ((std::vector<std::string>{
                  ".13######31.",
                  "1##########1",
                  "3##########3",
                  "############",
                  "############",
                  "3##########3",
                  "1##########1",
                  ".13######31.",
              }),
              picture_of(window, {10, 10, 12, 8}, accent));

    // Too low for soft edges; and so high that only the rim is soft.
    window.backend.fill_pill(tg_pen_accent, {10, 30, 9, 5});
    for (const std::string& row : picture_of(window, {10, 30, 9, 5}, accent))
        EXPECT_EQ(row.npos, row.find_first_of("123?"));
    window.backend.avatar_fill(0, {40, 40, 129, 129});
    const std::vector<std::string> disc = picture_of(window, {40, 40, 129, 129}, tg_gui_avatar_rgb[0]);
    // An odd side has a middle row, number 64 of 129. There the disc touches both sides of its
    // area, with one half-mixed pixel at each end and 127 full ones between them.
    EXPECT_EQ("2" + std::string(127, '#') + "2", disc[64]);
    for (const std::string& row : disc)
        EXPECT_EQ(row.npos, row.find_first_of("13?"));
}

// Each colour on each ground has three shades, and a window has pens for some of them.
TEST(round_shapes, have_soft_edges_however_many_there_are)
{
    shown_window window;
    window.open();
    const tg_gui_rect area{10, 10, 20, 20};
    for (const std::int32_t ground : {tg_pen_page, tg_pen_panel, tg_pen_selected, tg_pen_accent})
        for (std::int32_t colour = 0; colour < tg_gui_colours; ++colour) {
            window.backend.fill_rect(ground, window.backend.whole());
            // Edges are mixed with the colour of this pen, and a test that paints the ground by
            // itself has to name it.
            window.backend.background_pen = ground;
            window.backend.avatar_fill(colour, area);
            // (0, 0) lies outside the disc and shows the ground, (20, 20) is its middle. If both
            // together fill less than the 400 pixels of the area, some pixels have a shade between
            // them.
            const int hard = count(window, area, window.at(0, 0)) + count(window, area, window.at(20, 20));
            EXPECT_GT(area.width * area.height, hard) << colour << " on " << ground;
        }
}

TEST(round_shapes, have_hard_edges_where_colours_are_few)
{
    shown_window window("8");
    window.open();
    clear(window);
    const std::uint32_t ground = window.at(0, 0);
    window.backend.fill_pill(tg_pen_accent, {10, 10, 40, 20});
    const std::uint32_t colour = window.at(30, 20);
    // 40 by 20 pixels are 800, so ground and colour together leave no room for a third shade.
    EXPECT_EQ(800, count(window, {10, 10, 40, 20}, ground) + count(window, {10, 10, 40, 20}, colour));
    // The corner still shows the ground: hard edges, but round ones.
    EXPECT_EQ(ground, window.at(10, 10));
}

TEST(text, is_measured_with_its_emoji_whole)
{
    shown_window window;
    window.open();
    const auto width = [&](std::string_view text) { return window.backend.text_width(text); };
    const std::string face = "\x80\"";  // the sheet's first
    EXPECT_EQ(16, width(face));
    // Two emoji add 16 each, and the letters around them are measured as if they stood alone.
    EXPECT_EQ(width("ab") + width("cd") + 32, width("ab" + face + face + "cd"));
    // A \x80 at the end or before "@" begins no pair and is measured like a letter.
    EXPECT_EQ(width("a") + width("\x80"), width("a\x80"));
    EXPECT_EQ(width("\x80") + width("@"), width("\x80@"));
    window.state->options.emoji = {};
    // Without an emoji set the pair is drawn as ":)", and its width has to follow, or the text
    // behind it would be misplaced.
    EXPECT_EQ(width(":)"), width(face));
    EXPECT_EQ(0, width(""));
}

TEST(text, shows_styles_that_the_font_has_not)
{
    shown_window window;
    window.open();
    const std::int32_t length = window.backend.text_width("Secret");
    // The baseline is at 40, and the box covers rows 28 to 41. The line under code, in row 42,
    // lies just outside.
    const tg_gui_rect line{20, 28, length, 14};
    const auto draw = [&](std::uint32_t style) {
        // Every style starts on a clean page, or the pixels of the one before would be counted
        // too.
        clear(window);
        window.backend.set_style(style);
        window.backend.draw_text(tg_pen_accent, 20, 40, "Secret");
        window.backend.set_style(0);
    };
    draw(tg_style_spoiler);
    // A spoiler is a solid block of twelve rows over the full width, so that no letter can be read
    // from it.
    EXPECT_EQ(length * 12, count(window, {0, 0, 400, 60}, accent));
    EXPECT_EQ(length, count(window, {20, 40, length, 1}, accent));
    draw(tg_style_plain);
    const int plain = count(window, line, accent);
    draw(tg_style_strike);
    // The stroke runs four rows above the baseline, without a gap from the first letter to the
    // last.
    EXPECT_EQ(length, count(window, {20, 36, length, 1}, accent));
    draw(tg_style_bold);
    // Bold has to add more than a quarter of the plain pixels; a slight difference wouldn't be
    // seen.
    EXPECT_GT(count(window, line, accent), plain * 5 / 4);
    draw(tg_style_code);
    EXPECT_EQ(length, count(window, {20, 42, length, 1}, accent));
}

TEST(colours, beyond_the_painters_have_a_stand_in)
{
    shown_window window;
    window.open();
    // Numbers outside the painter's own pens, even -1, get a fixed colour instead of being
    // refused.
    constexpr std::array pairs{std::pair{0, page}, std::pair{16, 0x2F8F74U}, std::pair{27, 0x75A9D0U},
                               std::pair{30, 0x77B6A4U}, std::pair{-1, 0xE6EAF0U}};
    for (const auto& [colour, rgb] : pairs) {
        window.backend.fill_rect(colour, {5, 5, 1, 1});
        EXPECT_EQ(rgb, window.at(5, 5)) << colour;
    }
}

// A test has one display, so that each screen needs a test of its own.
class few_colours : public testing::TestWithParam<const char*> {};
// The first number is the depth: a palette for 1 names two colours, one for 2 names four. The same
// two-colour screen comes both with the darker colour first and with the lighter one first, so
// that no pen can rely on the order.
INSTANTIATE_TEST_SUITE_P(on, few_colours,
                         testing::Values("1 native", "1 native palette 0055AA FFFFFF", "1 native palette FFFFFF 000000",
                                         "2 native", "2 native palette 000000 FFFFFF 555555 AAAAAA", "3 native",
                                         "8 native"));

TEST_P(few_colours, leave_texts_and_marks_visible)
{
    shown_window window(GetParam());
    window.open();
    constexpr tg_gui_rect area{10, 10, 40, 30};
    for (const auto& [ground, text] :
         {std::pair(tg_pen_page, tg_pen_text), std::pair(tg_pen_page, tg_pen_dim),
          std::pair(tg_pen_page, tg_pen_accent), std::pair(tg_pen_page, tg_pen_heading),
          std::pair(tg_pen_page, tg_pen_first_sender), std::pair(tg_pen_panel, tg_pen_dim),
          std::pair(tg_pen_panel, tg_pen_accent), std::pair(tg_pen_panel, tg_pen_badge),
          std::pair(tg_pen_accent, tg_pen_on_accent), std::pair(tg_pen_accent, tg_pen_read),
          std::pair(tg_pen_selected, tg_pen_text), std::pair(tg_pen_badge, tg_pen_on_badge),
          std::pair(tg_pen_menu, tg_pen_menu_text), std::pair(tg_pen_menu_hover, tg_pen_menu_hover_text),
          std::pair(tg_pen_first_avatar, tg_pen_text)}) {
        window.backend.fill_rect(ground, area);
        // The ground is read back, because on such a screen it is whatever colour the pen has come
        // down to.
        const std::uint32_t below = window.at(area.x, area.y);
        window.backend.draw_text(text, 15, 30, "HW");
        // Text that falls on the same colour as its ground would leave all 1200 pixels equal.
        EXPECT_GT(area.width * area.height, count(window, area, below)) << text << " on " << ground;
    }
    const auto colour_of = [&window](tg_gui_pen pen) {
        window.backend.fill_rect(pen, {5, 5, 1, 1});
        return window.at(5, 5);
    };
    // With too few colours the selected row may look like the panel around it, but then a frame
    // has to mark the cursor.
    EXPECT_TRUE(window.state->chats.cursor_frame || colour_of(tg_pen_selected) != colour_of(tg_pen_panel));

    // A phone has to see the code that logs in.
    window.fill("qr");
    window.paint();
    std::set<std::uint32_t> colours;
    // One row of pixels, 40 above the middle, crosses the code. Modules and ground have to differ
    // in it.
    for (int x = 0; x < window->Width; ++x)
        colours.insert(window.at(x, window->Height / 2 - 40));
    EXPECT_LE(2, colours.size());
}

TEST(emoji, are_drawn_pixel_by_pixel_and_cut_at_the_windows_edge)
{
    const auto colour_in = [](const auto& glyph, int column, int row) -> std::uint32_t {
        const std::uint8_t index = glyph.indices[static_cast<std::size_t>(row * glyph.side + column)];
        // Index 0 is transparent, and the page shows through. The palette doesn't list it, so
        // index 1 is the palette's first entry.
        return index == 0 ? page : tg_gui_rgb(tg_emoji_sheet_palette[index - std::size_t{1}]);
    };
    // The same emoji in three sheets, for sides of 16, 24 and 32 pixels.
    const auto& small = tg_emoji_sheet_pixels[1];
    const auto& middle = tg_emoji_sheet_middle[1];
    const auto& large = tg_emoji_sheet_large[1];
    shown_window window;
    window.open();
    clear(window);
    window.bitmap().take_change();
    ASSERT_TRUE(window.backend.glyph_image(1, 100, 100, 16));
    ASSERT_TRUE(window.backend.glyph_image(1, 200, 100, 24));
    ASSERT_TRUE(window.backend.glyph_image(1, -10, 540, 32));
    // The upper left 16 by 16 pixels are compared for each size, which is all of the small one and
    // a part of the others.
    for (int row = 0; row < 16; ++row)
        for (int column = 0; column < 16; ++column) {
            EXPECT_EQ(colour_in(small, column, row), window.at(100 + column, 100 + row));
            EXPECT_EQ(colour_in(middle, column, row), window.at(200 + column, 100 + row));
            // The large one begins at -10, so the window's column 0 shows its column 10. Drawing
            // must skip the hidden columns and not shift the rest.
            EXPECT_EQ(colour_in(large, column + 10, row), window.at(column, 540 + row));
        }
    // The sheet has no emoji of this number; false tells the caller that nothing was drawn.
    EXPECT_FALSE(window.backend.glyph_image(147, 100, 100, 16));
    window.state->options.emoji = {};
    // The emoji that was drawn above is refused as soon as there is no set.
    EXPECT_FALSE(window.backend.glyph_image(1, 100, 100, 16));
}

void open_and_close(const char* screen)
{
    shown_window window(screen);
    ColorMap* const colours = window->WScreen->ViewPort.ColorMap;
    // Counted before the window opens, since painting may take pens.
    const std::uint32_t before = free_pens(colours);
    // Three rounds on the same screen: a pen that is kept at each closing would make the count
    // sink from round to round.
    for (int i = 0; i < 3; ++i) {
        window.fill("emoji");
        window.open();
        window.paint();
        EXPECT_LE(free_pens(colours), before);
        window.backend.close();
        EXPECT_EQ(before, free_pens(colours));
    }
}

TEST(pens, are_given_back_when_the_window_closes)
{
    open_and_close("24");
}
TEST(pens, are_given_back_to_a_screen_with_few)
{
    open_and_close("8 native");
}

// --- the buffer ---

namespace {

std::optional<tg_gui_rect> paint_corner(tg_gui_state&, tg_gui_draw_ops& ops)
{
    // Paints more than it returns. Through a buffer only the returned area may reach the window,
    // and the test tells the two apart by the size.
    ops.fill_rect(tg_pen_accent, {0, 0, 100, 100});
    return tg_gui_rect{-20, 10, 50, 5};
}

std::optional<tg_gui_rect> paint_nothing(tg_gui_state&, tg_gui_draw_ops&)
{
    // No area means that this part can't be painted alone.
    return std::nullopt;
}

}  // namespace

TEST(painting, goes_through_a_buffer_that_has_the_windows_size)
{
    shown_window window;
    window.fill("demo");
    window.open();
    ASSERT_TRUE(window.backend.has_buffer());
    clear(window);
    tg_gui_window_paint_area(*window.state, window.backend, paint_corner);
    // The area begins at -20 and is 50 wide, so 30 columns of its five rows lie in the window.
    EXPECT_EQ(30 * 5, count(window, window.backend.whole(), accent));
    // One that can't be painted alone takes all with it.
    tg_gui_window_paint_area(*window.state, window.backend, paint_nothing);
    EXPECT_GT(count(window, window.backend.whole(), accent), 500);

    // A new size: directly, until there is a buffer for it.
    window->Width -= 20;
    window.backend.measure_geometry();
    EXPECT_FALSE(window.backend.has_buffer());
    clear(window);
    tg_gui_window_paint_area(*window.state, window.backend, paint_corner);
    // Without a buffer every call lands in the window at once, so the full square is there and not
    // just the returned area.
    EXPECT_EQ(100 * 100, count(window, window.backend.whole(), accent));
    window.backend.buffer_alloc();
    EXPECT_TRUE(window.backend.has_buffer());
    window->Width = 7;
    window.backend.measure_geometry();
    window.backend.buffer_alloc();
    // A window of 7 pixels gets no buffer, and painting must cope with that too.
    EXPECT_FALSE(window.backend.has_buffer());
    window.paint();
}

TEST(painting, after_a_key_shows_the_composers_row_alone)
{
    shown_window window;
    window.fill("demo");
    window.open();
    window.paint();
    const auto type = [&](std::string_view text, bool layout_changed) {
        // The height has to be taken before the text grows, since the painter compares it with the
        // new one to see whether the layout has moved.
        const std::int32_t before = tg_gui_input_layout_height(*window.state, window.backend);
        // With the page wiped, the sidebar's disc can only be there if the whole window was
        // painted again.
        clear(window);
        window.state->composer.text.append(text);
        tg_gui_window_paint_composer_edit(*window.state, window.backend, before, layout_changed);
        // The sidebar's first disc.
        return count(window, {0, 0, 60, 100}, tg_gui_avatar_rgb[0]) > 0;
    };
    EXPECT_FALSE(type("Hello", false));
    EXPECT_GT(count(window, {300, 500, 500, 40}, 0xE6EAF0), 10);
    EXPECT_TRUE(type("Hello", true));
    // 200 letters need more lines. The composer grows and everything is painted, although the
    // caller said that the layout hasn't changed.
    EXPECT_TRUE(type(std::string(200, 'x'), false));
}

// --- true colours ---

namespace {

tg_gui_shared_picture red_and_blue()
{
    // Two pixels side by side, red and blue, three bytes each. Scaled up, each fills half of the
    // target.
    return std::make_shared<tg_gui_picture>(tg_gui_picture{{200, 0, 0, 0, 0, 200}, {2, 1}});
}

// paint_photos has a fixed signature, so the number of photos and the outcome pass through these
// two.
int photos_to_draw = 1;
bool all_drawn = false;

// With a menu over their middle.
std::optional<tg_gui_rect> paint_photos(tg_gui_state&, tg_gui_draw_ops& ops)
{
    auto& backend = static_cast<tg_gui_amiga_backend&>(ops);
    ops.fill_rect(tg_pen_page, {0, 0, 820, 560});
    all_drawn = true;
    // The drawing stands to the left of &&, so that each photo is drawn even after one has failed.
    for (int i = 0; i < photos_to_draw; ++i)
        all_drawn = backend.draw_true_colours(red_and_blue(), {100, 100, 40, 20}, {110, 0, 500, 500}) && all_drawn;
    ops.fill_rect(tg_pen_accent, {115, 105, 10, 10});
    // Photos that go straight to the window would cover the menu painted before them, so its area
    // has to be known.
    ops.popup_area({115, 105, 10, 10});
    return backend.whole();
}

}  // namespace

TEST(true_colours, reach_the_window_when_the_buffer_does_not_take_them)
{
    for (const bool buffer_takes_them : {true, false}) {
        shown_window window;
        // The window's bitmap says no only while the window opens. The buffer made then doesn't
        // take true colours, while the window itself does afterwards.
        window.bitmap().is_cybergraphics = buffer_takes_them;
        window.open();
        window.bitmap().is_cybergraphics = true;
        photos_to_draw = 1;
        tg_gui_window_paint_area(*window.state, window.backend, paint_photos);
        EXPECT_TRUE(all_drawn);
        const tg_gui_rect all = window.backend.whole();
        // The photo covers columns 100 to 139, red up to 119. The clip begins at 110 and leaves
        // ten red columns of 20 rows; the menu, from column 115 to 124, takes five columns of ten
        // rows from each colour.
        EXPECT_EQ(10 * 20 - 5 * 10, count(window, all, 0xC80000));
        EXPECT_EQ(20 * 20 - 5 * 10, count(window, all, 0x0000C8));
        EXPECT_EQ(10 * 10, count(window, all, accent));
        // Trying them has left no trace.
        EXPECT_EQ(0, count(window, all, 0xFF0000) + count(window, all, 0x00FF00));

        // The buffer alone doesn't have them all.
        clear(window);
        // The window was just wiped, and a refresh that only copied the buffer would lack the
        // photos that went past it. They have to be put back, again around the menu.
        tg_gui_window_refresh(*window.state, window.backend);
        EXPECT_EQ(10 * 20 - 5 * 10, count(window, all, 0xC80000));
        EXPECT_EQ(10 * 10, count(window, all, accent));

        // More photos than can be remembered for drawing past the buffer. Only a buffer that takes
        // true colours itself can show them all.
        photos_to_draw = 25;
        // Photos remembered from the painting before would otherwise count towards the limit.
        window.backend.forget_photos();
        tg_gui_window_paint_area(*window.state, window.backend, paint_photos);
        EXPECT_EQ(buffer_takes_them, all_drawn);
        photos_to_draw = 1;
        tg_gui_window_paint_area(*window.state, window.backend, paint_photos);
        EXPECT_EQ(buffer_takes_them, all_drawn) << "pens, once and for all";
    }
}
