/*
 * Checks that text becomes the same QR symbol that another encoder draws, and that its modules get
 * a fitting size in pixels. Symbols are compared as drawings, so a failure shows the rows that
 * differ. One helper encodes, the other draws, and the tests on symbols join the two. The sizing
 * test needs no symbol, just the number of modules along a side.
 */
#include "tg_qr.hpp"

#include <gtest/gtest.h>

#include <string>

namespace {

using status = tg_qr_status;

// Begins with a line break because the raw string it is compared with opens with one.
std::string drawn(const tg_qr_symbol& symbol)
{
    std::string rows = "\n";
    for (int y = 0; y < symbol.size; ++y) {
        for (int x = 0; x < symbol.size; ++x)
            rows += tg_qr_dark(symbol, x, y) ? '#' : '.';
        rows += '\n';
    }
    return rows;
}

// A failed encoding is reported with its text but doesn't end the test, so the caller gets the
// symbol in whatever state the encoder left it.
tg_qr_symbol code_of(std::string_view text, int mask = tg_qr_best_mask)
{
    tg_qr_symbol symbol;
    EXPECT_EQ(status::ok, tg_qr_encode(tg_bytes_of(text), symbol, mask)) << text;
    return symbol;
}

}  // namespace

// As qrencode draws it. It has blocks of two lengths, and the bits that tell the version.
TEST(qr, draws_the_link_as_others_do)
{
    const char* const link =
        "tg://"
        "login?token=pKvURIxJVi2CgRXROh_M6pJ_UrTVRZKX-LQ-QtqJI4vBNibkPcs43bCCSIkn7JBPtCBXRDmD6IWFF51QVRr-YqH85DY4VP-"
        "IjP9Ljnh11gDCaCOQQSqM95s30LERSLD6";
    // The mask is fixed at 7 so that the drawing doesn't depend on how the best mask is chosen.
    // Version 8 has 4 * 8 + 17 = 49 modules a side.
    const tg_qr_symbol symbol = code_of(link, 7);
    EXPECT_EQ(8, symbol.version);
    EXPECT_EQ(7, symbol.mask);
    EXPECT_EQ(R"(
#######.......#.###.###.####..##.#####..#.#######
#.....#..#.#..#.##.##.###..##.#...##..###.#.....#
#.###.#..##..#...#.#..###...####.#..#..##.#.###.#
#.###.#..#.#.#.#..##..#.###..##..##..#.#..#.###.#
#.###.#..#..#######...######.##.#..##.....#.###.#
#.....#.###....#.#.#..#...##...##.#.#.#...#.....#
#######.#.#.#.#.#.#.#.#.#.#.#.#.#.#.#.#.#.#######
..........###..#.####.#...#.#..####...#..........
#..#.##.##..#..####.#.########.#.##.###.##.#.....
##.#....#.#.#..#..#..####...#..#.........#.#..##.
###.####.#.###.####.##.#.##.#.#.####..#..#.#..###
.#..#..##..#.####.##.#.#.##.##..#...###..##..#...
###..##...#..##..#.###.##.#.#..###.##..##.####..#
##.##...#..#..#####..###.#..#..#..#..#..#....#.##
..###.#..######.#.##.##.#.#...##..#.#...##...##.#
..#.#...#.###.###..#.#..###..#..##...#.##......#.
##..#.#.###..###.#####..####.#..#####.....#.#..##
....##.####..#.##...##...####...#..#..#..#.#...##
#.#..##.####.#.#.#.##..###..##.###..#....##.##..#
..#.#..##.#.######.##.#..##..###...#.###....####.
...#.###.####.#.......#.#..##.##.##.###..###.#.##
.#..##...#..##..##...#.##..........##.......#####
.#..#####.#....###...######.##.######..######.###
...##...#.###.##..#####...###.......##.##...#..##
#.#.#.#.##.#..#...#.#.#.#.###...#.#.#.#.#.#.###..
#...#...#.###.##...#..#...##...#..#.....#...#.#.#
##..#####.....##.#.##.#####.###.##.##.#.######..#
..####.#.....#.###..##.#.#.###.....##..###..#..##
##....#..#####..#.###.#.####....#.#####.#.##...##
.###......#.#.#.###..#.....###.#...##.#.##..#.###
....#####.##.##.###......#####.##.#.......#...###
...###.#..#.#.#######.....#.##.####....#..###.#..
.#...####.##........##.##..####..##.##..#..#...##
.#.#....###...#...##......#.........#.....#..##..
#...#.##...#.#.##.###.###.##..##...#.##.####..###
#..#.#..##..#.#...###..#......#..#.##.###.####..#
.#..#.####.#...#.#.###.#...##.#.#.#.#.#.####.....
..#....######.####.#.#.#....#..#..##.#..####...##
.#...###.#.#..###..###.....#.###..#.#.#.#.##.#..#
.###....#..###....##.#.#..###.##.#....#.#........
###...#..##...###.#.#.######....##.##.#.######...
........#..##..###..#.#...#..#.#......#.#...#####
#######...#.#.#.#.#.###.#.#.......##..###.#.#...#
#.....#.#####.#...#.###...#.##.##.#####.#...#.#..
#.###.#..####..#...#.#########.#....##..#####.#..
#.###.#.##..###..#.#.#.....###..##..#..###.####..
#.###.#...#..##..##.##.####.#..#.###.###.#.##.#..
#.....#..#..#.#..###########.##...#..##..#.......
#######.##.###.....#######.##.#.######..#.##...##
)",
              drawn(symbol));
}

// One point decides in most of these, and in the last one the lower of two equal masks.
TEST(qr, takes_the_mask_that_is_easiest_to_read)
{
    struct {
        const char* text;
        int mask;
    } const cases[] = {
        {"tg://login?token=62", 3},  {"tg://login?token=131", 4}, {"tg://login?token=164", 3},
        {"tg://login?token=190", 2}, {"tg://login?token=200", 4}, {"tg://login?token=381", 4},
        {"tg://login?token=265", 2},
    };
    for (const auto& c : cases) {
        const tg_qr_symbol symbol = code_of(c.text);
        EXPECT_EQ(c.mask, symbol.mask) << c.text;
        // Asking for the chosen mask outright must give the same drawing. Otherwise the number
        // could be right while the modules still bear traces of another mask that was tried.
        EXPECT_EQ(drawn(code_of(c.text, c.mask)), drawn(symbol)) << c.text;
    }
}

TEST(qr, grows_with_the_text_up_to_a_limit)
{
    // The lengths lie at the limits: 14 bytes fill version 1 and the 15th needs version 2, 180
    // fill version 9, and 213 fill version 10, the largest accepted. These are the standard's byte
    // capacities at error correction level M.
    const struct {
        std::size_t length;
        int version;
    } cases[] = {{0, 1}, {14, 1}, {15, 2}, {180, 9}, {181, 10}, {213, 10}};
    tg_qr_symbol symbol;
    for (const auto& c : cases) {
        symbol = code_of(std::string(c.length, 'x'));
        EXPECT_EQ(c.version, symbol.version) << c.length;
        EXPECT_EQ(4 * c.version + 17, symbol.size) << c.length;
    }
    // The loop leaves the symbol of 213 bytes here. One byte too many and masks outside 0 to 7 are
    // refused, and a refused call must not touch the symbol it was given.
    const std::string before = drawn(symbol);
    EXPECT_EQ(status::too_long, tg_qr_encode(tg_bytes_of(std::string(214, 'x')), symbol));
    EXPECT_EQ(status::invalid_mask, tg_qr_encode({}, symbol, 8));
    EXPECT_EQ(status::invalid_mask, tg_qr_encode({}, symbol, -2));
    EXPECT_EQ(before, drawn(symbol));
    // Version 10 has 57 modules a side, so column 56 is the last and belongs to the finder pattern
    // in that corner. Positions outside read as light, on either side.
    EXPECT_TRUE(tg_qr_dark(symbol, 56, 0));
    EXPECT_FALSE(tg_qr_dark(symbol, 57, 0));
    EXPECT_FALSE(tg_qr_dark(symbol, 0, -1));
}

TEST(qr, module_looks_square_and_fits)
{
    // The aspect is a pixel's height over its width in tenths. In the first case modules of 2 x 1
    // take 130 x 65 pixels, and a second row for each would need 130 of 128. With 61 modules 4 x 2
    // fits, as 244 x 122. An aspect of 41 gives the same as 10. A smallest width of 2 is kept even
    // where its 130 pixels exceed the 100 there are.
    struct {
        tg_qr_room room;
        int modules;
        int aspect;
        int smallest_width;
        tg_qr_module expected;
    } const cases[] = {
        {{320, 128}, 65, 20, 2, {2, 1}},  // half a screen with pixels twice as high as wide
        {{320, 128}, 61, 20, 2, {4, 2}},  // with a smaller quiet zone
        {{800, 600}, 65, 10, 2, {6, 6}},  // no larger than it needs to be
        {{320, 200}, 65, 10, 2, {3, 3}},  //
        {{320, 200}, 65, 41, 2, {3, 3}},  // no screen has such pixels
        {{320, 130}, 65, 30, 1, {3, 1}},  //
        {{130, 100}, 65, 20, 1, {2, 1}},  //
        {{65, 100}, 65, 20, 1, {1, 1}},   // not square, but it fits
        {{100, 100}, 65, 10, 2, {2, 2}},  // doesn't fit at all
        {{100, 100}, 65, 10, 0, {1, 1}},  //
    };
    for (const auto& c : cases)
        EXPECT_EQ(c.expected, tg_qr_module_size(c.room, c.modules, c.aspect, c.smallest_width))
            << c.room.width << " x " << c.room.height << ", " << c.modules << ", " << c.aspect;
}
