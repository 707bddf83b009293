/*
 * Writes decoded pictures to a cache file and reads them back, checking the exact bytes and that
 * files or sizes that don't fit are refused.
 */
#include "tg_image_canonical.hpp"

#include <gtest/gtest.h>

#include "test_drawer.hpp"

namespace {

const std::array<std::uint8_t, 12> pixels{1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12};

// The buffer starts as zeros, so a read that claims success without filling it fails as well.
bool reads(tg_image_size size)
{
    std::array<std::uint8_t, 12> read{};
    return tg_image_canonical_cache_read("photo.pgc", {read, size}) && read == pixels;
}

}  // namespace

TEST(decoded_picture, is_kept_in_a_file)
{
    using namespace std::string_view_literals;
    const test_drawer drawer;
    EXPECT_FALSE(reads({4, 1}));
    EXPECT_TRUE(tg_image_canonical_cache_write("photo.pgc", {pixels, {4, 1}}));
    const std::string file = read_file("photo.pgc");
    // After the first 8 bytes come width, height and the number of pixel bytes, each as four bytes
    // with the lowest first: 4, 1 and 12. The sv suffix keeps the zeros inside, where a plain C
    // string would end.
    EXPECT_EQ("TGPC\2\1\0\0\4\0\0\0\1\0\0\0\x0c\0\0\0\1\2\3\4\5\6\7\x08\x09\x0a\x0b\x0c"sv, file);
    EXPECT_TRUE(reads({4, 1}));
    // This size needs 12 bytes too, so the shape itself has to be compared.
    EXPECT_FALSE(reads({1, 4}));
    EXPECT_FALSE(reads({2, 1}));

    EXPECT_FALSE(tg_image_canonical_cache_write("photo.pgc", {pixels, {4, 2}}));
    const std::vector<std::uint8_t> wide(3 * 4097);
    EXPECT_FALSE(tg_image_canonical_cache_write("photo.pgc", {wide, {4097, 1}}));
    EXPECT_FALSE(tg_image_canonical_cache_write("missing/photo.pgc", {pixels, {4, 1}}));
    EXPECT_EQ(file, read_file("photo.pgc"));
}

TEST(decoded_picture, has_to_be_whole)
{
    const test_drawer drawer;
    EXPECT_TRUE(tg_image_canonical_cache_write("photo.pgc", {pixels, {4, 1}}));
    const std::string good = read_file("photo.pgc");
    const auto with = [&](std::size_t place, char byte) {
        std::string file = good;
        file[place] = byte;
        return file;
    };
    write_file("photo.pgc", with(6, 'x'));
    EXPECT_TRUE(reads({4, 1}));
    // The file has 20 + 12 bytes, so 31 lacks a pixel's byte and 19 cuts the header. Setting byte
    // 11, the highest of the width, turns 4 into 16777220.
    for (const std::string& file :
         {good + "x", good.substr(0, 31), good.substr(0, 19), with(0, 't'), with(5, 2), with(16, 13), with(11, 1)}) {
        write_file("photo.pgc", file);
        EXPECT_FALSE(reads({4, 1})) << testing::PrintToString(file);
    }
}
