/*
 * Builds small JPEG and PNG files byte by byte and hands them to tg_check_photo, which either
 * gives a reason to refuse them or none. The helpers make just as much of each format as the check
 * looks at; the pixels are no real data.
 */
#include "tg_photo_check.hpp"

#include <gtest/gtest.h>

#include "test_drawer.hpp"

namespace {

// Four bytes with the highest first, as PNG wants them: 8000 becomes 00 00 1F 40.
std::string number(std::uint32_t value)
{
    std::string bytes;
    for (int shift = 24; shift >= 0; shift -= 8)
        bytes += static_cast<char>(value >> shift & 0xFF);
    return bytes;
}

// The length covers the data without type and checksum. "sums" fills the place of the checksum, so
// a picture can pass without a correct one.
std::string chunk(const std::string& type, const std::string& data)
{
    return number(static_cast<std::uint32_t>(data.size())) + type + data + "sums";
}

std::string png(std::uint32_t width, std::uint32_t height)
{
    return "\x89PNG\r\n\x1A\n" + chunk("IHDR", number(width) + number(height) + std::string(5, '\0')) +
           chunk("IDAT", "pixels") + chunk("IEND", "");
}

// A frame of 8 x 8 pixels with the given marker.
std::string jpeg(char frame, const std::string& end = "\xFF\xD9")
{
    // The comment contains the bytes of an end marker. Whoever searches for FF D9 instead of
    // following the lengths would stop here.
    const std::string comment("\xFF\xFE\0\4\xFF\xD9", 6);
    // The second FF before the marker is a permitted filler, and FF 00 in the scan is a data byte
    // and no marker.
    return "\xFF\xD8" + comment + "\xFF\xFF" + frame + std::string("\0\x08\x08\0\x08\0\x08\1", 8) +
           std::string("\xFF\xDA\0\2scan\xFF\0more", 14) + end;
}

}  // namespace

TEST(photo_check, takes_whole_pictures_of_a_fitting_size)
{
    const test_drawer drawer;
    const std::string no_picture = "not a valid JPEG or PNG";
    const std::string bad_jpeg = "not a valid JPEG (truncated or damaged)";
    const std::string bad_png = "not a valid PNG (truncated or damaged)";
    const std::string too_large = "image too large for a photo (width + height over 10000)";
    const std::string too_long = "image too elongated for a photo (over 20:1)";
    // The sizes lie on both sides of the limits: 8000 + 2000 is just allowed, and so is 2000 to
    // 100. In 32 bits 0xFFFFFFFF + 2 would wrap round to 1 and pass.
    struct {
        std::string bytes;
        std::string refusal;
    } const cases[] = {
        {"", no_picture},
        {"GIF89a", no_picture},
        {jpeg('\xC0'), ""},
        {jpeg('\xC2'), ""},
        {jpeg('\xC4'), bad_jpeg},  // it has no frame
        {jpeg('\xC0', ""), bad_jpeg},
        {jpeg('\xC0').substr(0, 12), bad_jpeg},
        {png(8000, 2000), ""},
        {png(8000, 2001), too_large},
        {png(0xFFFFFFFF, 2), too_large},
        {png(2000, 100), ""},
        {png(100, 2100), too_long},
        {png(0, 100), "image has no size"},
        {png(100, 100).substr(0, 50), bad_png},
        {"\x89PNG\r\n\n\n" + png(100, 100).substr(8), bad_png},
    };
    for (const auto& c : cases) {
        write_file("picture", c.bytes);
        std::FILE* const file = std::fopen("picture", "rb");
        const tg_photo_check check = tg_check_photo(file);
        EXPECT_EQ(c.refusal, check.refusal != nullptr ? check.refusal : "") << &c - cases;
        // The file is read again for sending, so the check has to leave it at its beginning.
        EXPECT_EQ(0, std::ftell(file));
        std::fclose(file);
    }
}
