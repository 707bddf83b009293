#include "tg_gui_photo_file.hpp"

#include <gtest/gtest.h>

#include "test_drawer.hpp"

TEST(photo_file, is_known_by_its_first_bytes)
{
    using namespace std::string_view_literals;
    using enum tg_gui_photo_kind;
    const test_drawer drawer;
    const struct {
        std::string_view begin;
        tg_gui_photo_kind kind;
        std::string_view name;
    } cases[] = {
        {"\xff\xd8\xff"sv, jpeg, "photo-000000ab.jpg"},
        {"\xff\xd8\xff\xe0 and so on"sv, jpeg, "photo-000000ab.jpg"},
        {"\x89PNG\r\n\x1a\n"sv, png, "photo-000000ab.png"},
        {"\x89PNG\r\n\x1a"sv, other, ""},
        {"\xff\xd8"sv, other, ""},
        {"GIF89a"sv, other, ""},
        {""sv, other, ""},
    };
    for (const auto& c : cases) {
        write_file("file", c.begin);
        EXPECT_EQ(c.kind, tg_gui_file_photo_kind(tg_bytes_of(c.begin))) << c.begin;
        EXPECT_EQ(c.kind != other, tg_gui_attachment_is_photo("file")) << c.begin;
        EXPECT_EQ(c.name, tg_gui_photo_default_filename("file", 0xAB).view()) << c.begin;
    }
    write_file("file", cases[0].begin);
    EXPECT_EQ("photo-00000012.jpg", tg_gui_photo_default_filename("file", 0x1200000000).view());
    EXPECT_EQ("photo-fedcba98.jpg", tg_gui_photo_default_filename("file", 0x12fedcba98).view());
    EXPECT_EQ("", tg_gui_photo_default_filename("file", 0).view());
    EXPECT_FALSE(tg_gui_attachment_is_photo("missing"));
}
