/*
 * Checks the way from UTF-8 to the bytes that the display can draw, and the helpers that work on
 * those bytes. The result is Latin-1 with control bytes as markers and with emoji as pairs of \x80
 * and a second byte. Everything goes into buffers of a fixed size, so that several checks are
 * about what happens when a pair no longer fits. The last test goes the other way, from a place in
 * the shown text to one in the UTF-8.
 */
#include "tg_gui_text.hpp"

#include <gtest/gtest.h>

#include "tg_charset.hpp"

namespace {

// The room is a parameter, so that a test can make the buffer overflow on purpose.
template <std::size_t room = 64>
std::string shown(std::string_view utf8)
{
    tg_display_text<room> text;
    tg_gui_driver_text_from_utf8(text, utf8);
    return std::string(text);
}

}  // namespace

TEST(gui_text, comes_from_utf8)
{
    for (const auto& [utf8, text] : {
             std::pair{"a\r\nb\tc", "a\nb c"},
             std::pair{"\xC2\x85x\xC3\xA9", " x\xE9"},
             std::pair{"\xE2\x98\xBA!", "\x80!!"},
             std::pair{"\x1E"
                       "code\x1E \x1B\xC0\x9C",
                       "\x1E"
                       "code\x1E   "},  // an overlong marker is none
             std::pair{"a\xC3", "a"},
             std::pair{"a\xC3(\x80z", "a(z"},
             std::pair{"x \xF0\x92\x80\x80 y", "x ? y"},  // a letter that nobody here can read
             std::pair{"x \xE2\x80\x8D y", "x  y"},       // and one that isn't seen anywhere
             std::pair{"\u202A+49 30\u202C \u2068Zoya\u2069", "+49 30 Zoya"},
             std::pair{"Fahr\u00ADrad", "Fahrrad"},
             std::pair{"\u00AD", "?"},
             std::pair{"⬅ ➡", "<- ->"},
             std::pair{"x ↗ y ↗", "x y"},
             std::pair{" ↗ x", "x"},
             std::pair{"bank.co ↗m, a ↗\x1C"
                       "b",
                       "bank.co m, a\x1C b"},  // no words become one
             std::pair{"王小明 李 Зоя", "? ? Zoya"},
             std::pair{"\x1C שלום\x1C\n中文", "\x1C ?\x1C\n?"},
             std::pair{"Gru\u0308\u00DFe, E\u030C, и\u0306, x\u0308",
                       "Gr\xFC\xDF"
                       "e, E, y, x"},
             std::pair{" ", " "},
             std::pair{"", ""},
         })
        EXPECT_EQ(text, shown(utf8)) << utf8;
    // Room for 5 holds four bytes of text, and "ab" with a pair fills them exactly. After "abc"
    // the pair would need a fifth, so it is left out whole, and the text ends there although the
    // "d" would still fit.
    EXPECT_EQ("ab\x80!", shown<5>("ab\xE2\x98\xBA"));
    EXPECT_EQ("abc", shown<5>("abc\xE2\x98\xBA"
                              "d"));
}

TEST(gui_text, can_do_without_markers_and_emoji)
{
    tg_display_text<8> plain;
    tg_gui_strip_markers(plain,
                         "\x1C"
                         "a\x80!\x1C"
                         "b\x18"
                         "c");
    EXPECT_EQ("a\x80!bc", plain);
    // Six digits and a pair are eight bytes, one more than room for 8 can hold. The pair goes as a
    // whole and leaves no lone \x80 behind.
    tg_gui_strip_markers(plain,
                         "\x1C"
                         "123456\x80!");
    EXPECT_EQ("123456", plain);
    tg_plain_text<16> expanded;
    tg_gui_emoji_expand_pairs(expanded,
                              "\x1C"
                              "a\x80!b");
    // The pair with "!" is emoji number 0. Its text replaces it, and the marker in front is
    // dropped.
    EXPECT_EQ("a" + std::string(tg_gui_session_emoji_text(0)) + "b", expanded);
    EXPECT_EQ(2U, tg_gui_text_unit_len("a\x80!", 1));
    // "@" completes no pair, so the \x80 before it counts as a single byte.
    EXPECT_EQ(1U, tg_gui_text_unit_len("a\x80@", 1));
}

TEST(gui_text, stands_where_its_letters_came_from)
{
    // An accent of its own is no place to begin or to end at.
    const std::string_view cafe = "cafe\u0301 au lait";
    EXPECT_EQ(3U, tg_gui_place_in_utf8(cafe, 3));
    // Place 4 is behind the accented letter. Its "e" takes one byte and the accent two more, so
    // the answer is byte 6, where the space is, and not byte 4 between the two.
    EXPECT_EQ(cafe.find(' '), tg_gui_place_in_utf8(cafe, 4));
    EXPECT_EQ(cafe.size(), tg_gui_place_in_utf8(cafe, 12));
}
