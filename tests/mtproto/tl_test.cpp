/*
 * Checks how values become bytes and are read back. Writers and readers carry a position which
 * moves only when a whole call succeeds, so a failed one can be followed by another attempt at the
 * same place.
 */
#include <gtest/gtest.h>

#include "test_tl.hpp"

using status = tg_mtproto_tl_status;
using bytes = std::vector<std::uint8_t>;

TEST(tl, writes_each_value_by_its_type)
{
    EXPECT_EQ((bytes{0x04, 0x03, 0x02, 0x01}), tl_bytes(std::uint32_t{0x01020304}));
    EXPECT_EQ((bytes{8, 7, 6, 5, 4, 3, 2, 1}), tl_bytes(std::uint64_t{0x0102030405060708}));
    EXPECT_EQ((bytes{0xFE, 0xFF, 0xFF, 0xFF}), tl_bytes(-2));
    EXPECT_EQ((bytes{0xB5, 0x75, 0x72, 0x99}), tl_bytes(true));
    // "abc" and its length byte fill a word exactly. The empty string is a zero length and three
    // bytes of padding.
    EXPECT_EQ((bytes{3, 'a', 'b', 'c', 0, 0, 0, 0}), tl_bytes("abc", std::string_view()));
    EXPECT_EQ((bytes{1, 2}), tl_bytes(std::array<std::uint8_t, 2>{1, 2}));
    const std::array<std::uint32_t, 2> numbers{7, 8};
    EXPECT_EQ((bytes{0x15, 0xC4, 0xB5, 0x1C, 2, 0, 0, 0, 7, 0, 0, 0, 8, 0, 0, 0}),
              tl_bytes(tg_tl_list<std::uint32_t>{numbers}));
}

TEST(tl, pads_strings_to_words)
{
    // Up to 253 the length takes one byte, from 254 on it is 0xFE and three bytes, lowest first.
    // So 253 takes 1 + 253 = 254, padded to 256, and 254 takes 4 + 254 = 258, padded to 260.
    struct {
        std::size_t length;
        bytes header;
        std::size_t total;
    } const cases[] = {
        {0, {0}, 4},
        {3, {3}, 4},
        {4, {4}, 8},
        {253, {253}, 256},
        {254, {0xFE, 0xFE, 0, 0}, 260},
        {256, {0xFE, 0, 1, 0}, 260},
    };
    for (const auto& c : cases) {
        const bytes content(c.length, 0x55);
        const bytes wire = tl_bytes(tg_bytes_in(content));
        EXPECT_EQ(c.total, wire.size()) << c.length;
        EXPECT_EQ(c.header, bytes(wire.begin(), wire.begin() + static_cast<std::ptrdiff_t>(c.header.size())))
            << c.length;

        tg_mtproto_tl_reader in{wire};
        tg_bytes_in back;
        EXPECT_EQ(status::ok, tg_mtproto_tl_read(in, back));
        EXPECT_EQ(content, bytes(back.begin(), back.end()));
        EXPECT_TRUE(in.rest().empty());
    }
}

TEST(tl, write_that_does_not_fit_changes_nothing)
{
    std::array<std::uint8_t, 7> buffer{};
    tg_mtproto_tl_writer out{buffer};
    // The first number fits and the second doesn't, so the length goes back to 0 although the
    // first one's bytes are already in the buffer.
    EXPECT_EQ(status::buffer_too_small, tg_mtproto_tl_write(out, 1, 2));
    EXPECT_EQ(0U, out.length);
    // Only its padding doesn't fit.
    EXPECT_EQ(status::buffer_too_small, tg_mtproto_tl_write(out, "abcde"));
    // Only the 1 from the failed pair is there. The string needs 8 bytes with its padding and was
    // refused before any of it was written.
    EXPECT_EQ((std::array<std::uint8_t, 7>{1}), buffer);

    // One byte more than three length bytes can tell, so no buffer would be large enough.
    const bytes huge(0x1000000);
    EXPECT_EQ(status::invalid_data, tg_mtproto_tl_write(out, tg_bytes_in(huge)));
}

TEST(tl, read_that_fails_leaves_the_position)
{
    // Four bytes are announced and two are there.
    const bytes cut_short{0xFF, 4, 0, 0, 'a', 'b'};
    tg_mtproto_tl_reader in{cut_short};
    tg_bytes_in text;
    EXPECT_EQ(status::truncated, tg_mtproto_tl_read(in, text));
    std::uint32_t number = 0;
    // Six bytes hold one number but not two. The first was read, yet the position returns to the
    // start.
    EXPECT_EQ(status::truncated, tg_mtproto_tl_read(in, number, number));
    EXPECT_EQ(0U, in.position);
    EXPECT_EQ(status::invalid_data, tg_mtproto_tl_read(in, tg_tl_is{7}));
    EXPECT_EQ(0U, in.position);

    // 0xFF begins a long string as 0xFE does.
    const bytes whole{0xFF, 4, 0, 0, 'a', 'b', 'c', 'd'};
    in = {whole};
    std::string_view abcd;
    EXPECT_EQ(status::ok, tg_mtproto_tl_read(in, abcd));
    EXPECT_EQ("abcd", abcd);
}
