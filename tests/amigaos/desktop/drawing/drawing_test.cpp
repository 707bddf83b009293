/*
 * Draws into bitmaps in memory and compares their pixels, the area reported as changed and the
 * pens handed out, on screens of differing depth, palette and kind. A sheet ties a colour map, a
 * bitmap and a RastPort together: its constructor fills the ground, picks the ink and forgets that
 * change, so a test sees just what it drew itself. Tests then draw through the port and look at
 * the rows or at take_change. The tests of pens and display modes do without a sheet.
 */
#include <gtest/gtest.h>

#include <array>
#include <numeric>
#include <set>

#include "bitmap.hpp"
#include "cybergraphics.hpp"
#include "diskfont.hpp"
#include "tg_charset.hpp"
#include "tg_terminal.hpp"

namespace {

constexpr std::uint32_t ground = 0x102030;
constexpr std::uint32_t ink = 0xF0E0D0;
// One colour component at its highest in 32 bits, unlike the two above, which are whole colours of
// 8 bits a component.
constexpr std::uint32_t full = 0xFFFFFFFF;

std::int32_t best(ColorMap& colours, std::uint32_t rgb, const BestPenTags& tags = {})
{
    // Repeats a byte in all four bytes of a 32-bit component: 80 becomes 80808080 and FF becomes
    // FFFFFFFF, so that full strength stays full.
    const auto component = [rgb](int shift) { return (rgb >> shift & 0xFF) * 0x01010101; };
    return ObtainBestPen(&colours, component(16), component(8), component(0), tags);
}

// A bitmap to draw into, with a ground and an ink.
struct sheet {
    // The bitmap gets a pointer to the colour map, so colours must be declared before it. The port
    // points at the sheet's own bitmap, so a sheet must stay where it was made.
    explicit sheet(int width, int height, const host::screen_kind& kind = {})
        : colours(host::make_colours(kind)),
          bitmap(width, height, static_cast<std::uint32_t>(kind.depth), colours.get(), kind.is_cybergraphics)
    {
        host::choose_screen_font("DejaVu Sans", 16);
        InitRastPort(&port);
        port.BitMap = &bitmap;
        // Exact, because a shared pen of a nearby colour would make later comparisons with ground
        // and ink fail.
        SetAPen(&port, best(*colours, ground, {PRECISION_EXACT}));
        RectFill(&port, 0, 0, width - 1, height - 1);
        SetAPen(&port, best(*colours, ink, {PRECISION_EXACT}));
        // Forgets the fill above; the first take_change of a test would otherwise report the whole
        // bitmap.
        bitmap.take_change();
    }

    std::set<std::uint32_t> colours_in_use() const
    {
        std::set<std::uint32_t> all;
        for (int y = 0; y < bitmap.height(); ++y)
            all.insert(bitmap.row(y).begin(), bitmap.row(y).end());
        return all;
    }

    std::vector<std::uint32_t> pixels() const
    {
        std::vector<std::uint32_t> all;
        for (int y = 0; y < bitmap.height(); ++y)
            all.insert(all.end(), bitmap.row(y).begin(), bitmap.row(y).end());
        return all;
    }

    std::unique_ptr<ColorMap> colours;
    BitMap bitmap;
    RastPort port;
};

// A new sheet and the same place for each byte, so two pictures differ only where the letters do.
std::vector<std::uint32_t> picture_of(char byte)
{
    sheet paper(40, 30);
    Move(&paper.port, 10, 20);
    Text(&paper.port, {&byte, 1});
    return paper.pixels();
}

}  // namespace

TEST(pens, are_shared_where_colours_are_near_and_made_anew_while_there_is_room)
{
    const std::unique_ptr<ColorMap> colours = host::make_colours({.depth = 4});
    const std::int32_t red = best(*colours, 0xFF0000);
    // Near enough to red to share its pen; exact precision below demands one of its own.
    EXPECT_EQ(red, best(*colours, 0xFB0404));
    const std::int32_t other = best(*colours, 0xFB0404, {PRECISION_EXACT});
    EXPECT_NE(red, other);
    const std::int32_t own = ObtainPen(colours.get(), ANY_PEN, full, 0, 0, PEN_EXCLUSIVE);
    ASSERT_GE(own, 0);
    // The pen was obtained as exclusive, so asking for it by number fails too.
    EXPECT_EQ(-1, ObtainPen(colours.get(), own, 0, 0, 0, PEN_NO_SETCOLOR));

    // The Workbench's four, these three, and nine more.
    for (std::uint32_t i = 1; i <= 9; ++i)
        EXPECT_GE(best(*colours, i * 0x1000), 0);
    // 4 + 3 + 9 = 16 pens, which is all that a depth of 4 allows.
    EXPECT_EQ(-1, ObtainPen(colours.get(), ANY_PEN, 0, 0, 0, 0));
    EXPECT_EQ(-1, best(*colours, 0xFF8000, {PRECISION_IMAGE, true}));
    // Without the true of the line above, a full map gives the nearest pen instead of failing.
    // This makes a second user of that pen, which is why it takes two releases below before orange
    // can have it.
    EXPECT_EQ(other, best(*colours, 0xFB1404));

    // One is free again when all who shared it have released it.
    ReleasePen(colours.get(), other);
    EXPECT_EQ(-1, best(*colours, 0xFF8000, {PRECISION_IMAGE, true}));
    ReleasePen(colours.get(), other);
    EXPECT_EQ(other, best(*colours, 0xFF8000, {PRECISION_IMAGE, true}));
    RGB32 orange{};
    GetRGB32(colours.get(), static_cast<std::uint32_t>(other), 1, &orange);
    EXPECT_EQ(full, orange.red);
    EXPECT_EQ(0x80808080, orange.green);
}

TEST(pens, of_a_palette_keep_their_colours)
{
    const std::unique_ptr<ColorMap> colours = host::make_colours({.depth = 2, .palette = {0, 0xFFFFFF, 0x0000FF}});
    // Depth 2 has room for four pens, but the palette names three, and no fourth is made: new
    // colours get the nearest pen or -1, and pen 3 can't be obtained. Pen 1 can still be shared by
    // its number.
    EXPECT_EQ(3U, colours->Count);
    EXPECT_EQ(2, best(*colours, 0x2020FF));
    EXPECT_EQ(-1, best(*colours, 0x2020FF, {PRECISION_IMAGE, true}));
    EXPECT_EQ(-1, ObtainPen(colours.get(), ANY_PEN, 0, 0, 0, PEN_NO_SETCOLOR));
    EXPECT_EQ(1, ObtainPen(colours.get(), 1, 0, 0, 0, PEN_NO_SETCOLOR));
    EXPECT_EQ(-1, ObtainPen(colours.get(), 3, 0, 0, 0, PEN_NO_SETCOLOR));
}

TEST(drawing, stays_inside_the_bitmap)
{
    // Both corners belong to the rectangle: from -5,-5 to 2,1 the columns 0 to 2 and rows 0 to 1
    // remain, an area 3 wide and 2 high. Corners in the wrong order, as 4 to 3, draw nothing and
    // leave an empty change.
    const struct {
        std::array<int, 4> corners;
        host::area changed;
    } rectangles[] = {
        {{-5, -5, 2, 1}, {0, 0, 3, 2}}, {{7, 4, 90, 90}, {7, 4, 3, 4}}, {{3, 3, 3, 3}, {3, 3, 1, 1}},
        {{-9, 2, -1, 3}, {0, 0, 0, 0}}, {{4, 4, 3, 9}, {0, 0, 0, 0}},   {{-9, -9, 99, 99}, {0, 0, 10, 8}},
    };
    for (const auto& [corners, changed] : rectangles) {
        sheet paper(10, 8);
        RectFill(&paper.port, corners[0], corners[1], corners[2], corners[3]);
        // Looks at every pixel, so one that slipped into a neighbouring row would show as well.
        for (int y = 0; y < 8; ++y)
            for (int x = 0; x < 10; ++x)
                EXPECT_EQ(changed.contains(x, y), paper.bitmap.row(y)[static_cast<std::size_t>(x)] == ink)
                    << x << "," << y;
        EXPECT_EQ(changed, paper.bitmap.take_change());
    }

    // A text that leaves it on every side.
    sheet paper(12, 6);
    // Starting points from -20 to 19 across and -20 to 25 down, around a bitmap of 12 by 6, cut
    // the letters at all edges. No pixels are compared; the drawing just has to get through.
    for (int y = -20; y < 30; y += 5)
        for (int x = -20; x < 20; x += 3) {
            Move(&paper.port, x, y);
            Text(&paper.port, "Wg");
        }
}

TEST(copying, carries_over_what_both_bitmaps_have)
{
    std::array<std::uint8_t, 12> pens{};
    std::iota(pens.begin(), pens.end(), std::uint8_t{0});
    // Colour n has the value n, so a pixel reads as its pen number and the sheet starts as the
    // rows 0 to 3, 4 to 7 and 8 to 11.
    const host::screen_kind many{.depth = 8, .palette = {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11}};
    const struct {
        // Source and target are the same bitmap and mostly overlap. Moving the row 0 1 2 3 right
        // by one must give 0 0 1 2; copying from left to right in place would smear it to 0 0 0 0.
        // From -2,-1, two columns and a row are missing in the source, so the target loses them
        // too and begins at 2,1.
        std::array<int, 6> copy;  // from x, y, to x, y, width, height
        std::vector<std::uint32_t> result;
    } copies[] = {
        {{0, 0, 1, 0, 4, 3}, {0, 0, 1, 2, 4, 4, 5, 6, 8, 8, 9, 10}},
        {{1, 1, 0, 0, 4, 3}, {5, 6, 7, 3, 9, 10, 11, 7, 8, 9, 10, 11}},
        {{0, 0, 0, 1, 4, 3}, {0, 1, 2, 3, 0, 1, 2, 3, 4, 5, 6, 7}},
        {{-2, -1, 0, 0, 4, 3}, {0, 1, 2, 3, 4, 5, 0, 1, 8, 9, 4, 5}},
        {{0, 0, 4, 0, 4, 3}, {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11}},
    };
    for (const auto& [copy, result] : copies) {
        sheet paper(4, 3, many);
        WriteChunkyPixels(&paper.port, 0, 0, 3, 2, pens.data(), 4);
        BltBitMap(&paper.bitmap, copy[0], copy[1], &paper.bitmap, copy[2], copy[3], copy[4], copy[5], MINTERM_COPY);
        EXPECT_EQ(result, paper.pixels());
    }
}

TEST(copying, onto_a_window_and_unlocking_its_layer_show_what_changed)
{
    // Stands in for a window's layer and counts how often it is asked to show what was drawn.
    struct counter final : Layer {
        void show_changes() override { ++shown; }
        int shown = 0;
    } layer;
    sheet window(10, 10);
    window.port.Layer = &layer;
    BitMap* const buffer = AllocBitMap(10, 10, 24, 0, &window.bitmap);
    // Drawing alone shows nothing yet; it takes a copy onto the window or the unlocking of its
    // layer.
    RectFill(&window.port, 0, 0, 9, 9);
    EXPECT_EQ(0, layer.shown);
    BltBitMapRastPort(buffer, 0, 0, &window.port, 0, 0, 10, 10, MINTERM_COPY);
    EXPECT_EQ(1, layer.shown);
    // Nothing is drawn between these two calls, yet the unlocking asks for the changes to be shown
    // again.
    LockLayerRom(&layer);
    UnlockLayerRom(&layer);
    EXPECT_EQ(2, layer.shown);
    FreeBitMap(buffer);

    // An empty, a negative and an overlong side: each must give null and not a bitmap.
    for (const std::array<int, 2> size : {std::array{0, 5}, {5, -1}, {40000, 5}})
        EXPECT_EQ(nullptr, AllocBitMap(size[0], size[1], 24, 0, &window.bitmap));
}

TEST(true_colours, read_back_as_written_on_deep_screens_only)
{
    constexpr std::array<std::uint8_t, 12> written{1, 2, 3, 4, 5, 6, 7, 8, 9, 250, 251, 252};
    // The number of pixels that a call reports: 2 by 2 is 4 on a deep CyberGraphics screen.
    // Elsewhere it is 0 and the buffer read into keeps its zeros, so it differs from what was
    // written.
    const struct {
        host::screen_kind kind;
        std::uint32_t pixels;
    } screens[] = {{{.depth = 24}, 4}, {{.depth = 8}, 0}, {{.depth = 24, .is_cybergraphics = false}, 0}};
    for (const auto& [kind, pixels] : screens) {
        sheet paper(5, 5, kind);
        std::array<std::uint8_t, 12> read{};
        EXPECT_EQ(pixels, WritePixelArray(written.data(), 0, 0, 6, &paper.port, 1, 2, 2, 2, RECTFMT_RGB));
        EXPECT_EQ(pixels, ReadPixelArray(read.data(), 0, 0, 6, &paper.port, 1, 2, 2, 2, RECTFMT_RGB));
        EXPECT_EQ(pixels > 0, read == written);
    }
    // Only the second column and row are on the bitmap.
    sheet paper(5, 5);
    // Of the four pixels only the last falls on the bitmap, at 0,0. Its bytes 250, 251 and 252 are
    // FA, FB and FC, and the count is 1.
    EXPECT_EQ(1U, WritePixelArray(written.data(), 0, 0, 6, &paper.port, -1, -1, 2, 2, RECTFMT_RGB));
    EXPECT_EQ(0xFAFBFCU, paper.bitmap.row(0)[0]);
}

TEST(text, is_as_wide_as_its_characters_and_moves_by_that)
{
    sheet paper(300, 30);
    // Pairs such as AV and fi are often moved together or joined by fonts. Here a text must be
    // exactly the sum of its single characters, in each style, so that columns can be reckoned.
    const std::string text = "AVAWA Tfi \xC4\xFF ll";
    std::int32_t sum = 0;
    for (const char byte : text)
        sum += TextLength(&paper.port, {&byte, 1});
    for (const std::uint32_t style : {0U, 0U + FSF_BOLD + FSF_ITALIC, 0U + FSF_UNDERLINED}) {
        // The mask 7 covers underlined, bold and italic, so each round replaces the style of the
        // round before.
        SetSoftStyle(&paper.port, style, 7);
        EXPECT_EQ(sum, TextLength(&paper.port, text));
        Move(&paper.port, 5, 20);
        Text(&paper.port, text);
        EXPECT_EQ(5 + sum, paper.port.cp_x);
    }
}

TEST(text, stands_on_its_row_in_a_line_of_the_fonts_height)
{
    sheet paper(60, 40);
    const std::string family = paper.port.Font->ln_Name;
    for (std::uint16_t height = 8; height <= 24; ++height) {
        const TextAttr wanted{.ta_Name = family, .ta_YSize = height, .ta_Flags = FPF_DESIGNED};
        TextFont* const font = OpenDiskFont(&wanted);
        ASSERT_NE(nullptr, font);
        SetFont(&paper.port, font);
        Move(&paper.port, 5, 5 + font->tf_Baseline);
        Text(&paper.port, "H");
        const host::area letter = paper.bitmap.take_change();
        // H has a flat foot and nothing below it, so its lowest changed row must be the one of the
        // baseline, 5 + tf_Baseline.
        EXPECT_EQ(5 + font->tf_Baseline, letter.y + letter.height - 1) << height;
        Move(&paper.port, 5, 5 + font->tf_Baseline);
        // A capital with an accent and a letter with a tail reach furthest up and down. Together
        // they must stay within the line, yet leave at most two of its rows unused.
        Text(&paper.port, "\xC9g");
        const host::area line = paper.bitmap.take_change();
        EXPECT_GE(line.y, 5) << height;
        EXPECT_LE(line.y + line.height, 5 + height) << height;
        EXPECT_GE(line.height, height - 2) << height;
        CloseFont(font);
    }
    // One more than the largest size of the loop above.
    const TextAttr too_large{.ta_Name = family, .ta_YSize = 25, .ta_Flags = FPF_DESIGNED};
    EXPECT_EQ(nullptr, OpenDiskFont(&too_large));
    const TextAttr unknown{.ta_Name = "No such font", .ta_YSize = 16};
    EXPECT_EQ(nullptr, OpenDiskFont(&unknown));
}

TEST(text, has_a_letter_for_every_character_of_the_ten_charsets)
{
    tg_terminal_set_charset({});
    const std::vector<std::uint32_t> missing = picture_of('\x90');
    // The sign for a missing letter must not be blank, or the no-break space, byte A0 in ISO
    // 8859-1, would be taken for missing.
    EXPECT_NE(picture_of(' '), missing);
    for (int number = 0; number < 10; ++number) {
        // Relies on the charsets being numbered from 0 to 9 without a gap.
        const auto charset = static_cast<tg_charset>(number);
        tg_charset_select(charset);
        for (std::uint32_t byte = 0xA0; byte < 0x100; ++byte)
            EXPECT_NE(missing, picture_of(static_cast<char>(byte))) << tg_charset_name(charset) << " " << byte;
    }
    // The same byte is another letter now than in the charset before.
    tg_charset_select(tg_charset::iso_8859_1);
    // E4 is a Latin letter here and a Cyrillic one in KOI8-R. A letter image kept under its byte
    // alone would show the old one after the change.
    const std::vector<std::uint32_t> latin = picture_of('\xE4');
    tg_charset_select(tg_charset::koi8_r);
    EXPECT_NE(latin, picture_of('\xE4'));
}

TEST(text, has_soft_edges_where_colours_are_many)
{
    const struct {
        host::screen_kind kind;
        bool is_soft;
    } screens[] = {{{.depth = 24}, true}, {{.depth = 2, .palette = {ground, ink, 0xFF0000, 0xFFFF00}}, false}};
    for (const auto& [kind, is_soft] : screens) {
        sheet paper(60, 30, kind);
        Move(&paper.port, 5, 20);
        Text(&paper.port, "Oops");
        const std::set<std::uint32_t> used = paper.colours_in_use();
        EXPECT_TRUE(used.contains(ink));
        // Ground and ink are two colours; any more are the shades at the edges. The small palette
        // has red and yellow to spare, but a text must not use them.
        EXPECT_EQ(is_soft, used.size() > 2);
    }
}

TEST(display_modes, tell_the_shape_of_their_pixels)
{
    for (const std::int32_t ratio : {5, 10, 20, 40}) {
        const ViewPort view{nullptr, ratio};
        const std::uint32_t mode = GetVPModeID(&view);
        DisplayInfo info;
        // Only the square shape, 10, gets a mode beyond DBLPAL_MONITOR_ID; the others stay at or
        // below it.
        EXPECT_EQ(ratio != 10, (mode & MONITOR_ID_MASK) <= DBLPAL_MONITOR_ID);
        ASSERT_TRUE(GetDisplayInfoData(mode, &info));
        // Multiplied before dividing: a half gives 10 * 1 / 2 = 5, while 1 / 2 alone would be cut
        // to 0.
        EXPECT_EQ(ratio, 10 * info.resolution_y / info.resolution_x);
    }
    DisplayInfo info;
    EXPECT_FALSE(GetDisplayInfoData(INVALID_ID, &info));
}
