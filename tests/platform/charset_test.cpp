/*
 * Checks the character tables and the ways text passes between eight-bit charsets and UTF-8,
 * including what happens to characters and bytes that have no counterpart. Emoji travel inside
 * eight-bit text as pairs of bytes, which the display tests turn into UTF-8 and the last test
 * encodes and decodes. The selected charset is global and decides both what shown gives and how
 * to_utf8 reads.
 */
#include <gtest/gtest.h>

#include <array>
#include <string>

#include "tg_charset.hpp"
#include "tg_display.hpp"
#include "tg_emoji.hpp"

namespace {

// FNV-1a over the characters of 0xA0 to 0xFF, high bytes first.
std::uint32_t digest(tg_charset charset)
{
    std::uint32_t hash = 2166136261U;
    for (unsigned byte = 0xA0; byte <= 0xFF; ++byte) {
        const char32_t character = tg_charset_to_unicode_in(charset, static_cast<std::uint8_t>(byte));
        // Each character adds two bytes, even when the high one is 0: U+00A0 goes in as 00 and A0.
        for (const unsigned part : {character >> 8, character & 0xFF})
            hash = (hash ^ part) * 16777619U;
    }
    return hash;
}

std::string shown(std::u32string_view characters)
{
    // Joins what the selected charset makes of each character, which may be several letters or
    // nothing.
    std::string text;
    for (const char32_t character : characters)
        text += tg_mtproto_display_codepoint_to_latin1(character).view();
    return text;
}

// Holds both results, so that one comparison checks them together.
struct utf8_result {
    bool fits;
    std::string text;
    bool operator==(const utf8_result&) const = default;
};

utf8_result to_utf8(std::string_view text, std::size_t room)
{
    // The buffer is filled with x, so a missing zero at the end would show up as extra text.
    std::string buffer(room, 'x');
    const bool fits = tg_mtproto_latin1_to_utf8(text, buffer);
    return {fits, buffer.c_str()};
}

}  // namespace

// The digests come from the C library's iconv; the two Amiga charsets are changes to others.
TEST(charset, holds_the_published_characters)
{
    // The order has to follow the values of tg_charset, as the index is cast to it.
    const std::array<std::uint32_t, 10> digests{0xca422f85, 0x9160fb70, 0x17596ad2, 0x638d36c6, 0x98465d52,
                                                0x8e58b490, 0x574de8b8, 0x955dc5f7, 0xc3a39717, 0xb735292d};
    for (std::size_t i = 0; i < digests.size(); ++i)
        EXPECT_EQ(digests[i], digest(static_cast<tg_charset>(i))) << tg_charset_name(static_cast<tg_charset>(i));
}

TEST(charset, is_found_by_name_and_number)
{
    // Case, blanks around the name and the choice between dash and underscore don't matter. Near
    // misses and overlong names find nothing.
    EXPECT_EQ(tg_charset::iso_8859_2, tg_charset_from_name("ISO-8859-2"));
    EXPECT_EQ(tg_charset::iso_8859_1, tg_charset_from_name("iso_8859_1"));
    EXPECT_EQ(tg_charset::windows_1251, tg_charset_from_name(" Windows-1251\n"));
    for (const char* const name : {"", " ", "auto", "utf8", "iso88591x", "abcdefghijklmnopqrstuvwxyzabcd"})
        EXPECT_EQ(std::nullopt, tg_charset_from_name(name)) << name;

    // These are registry numbers of charsets. 3 is plain ASCII, which Latin 1 contains, and 106 is
    // UTF-8, which is no eight-bit charset.
    EXPECT_EQ(tg_charset::iso_8859_1, tg_charset_from_mib(3));
    EXPECT_EQ(tg_charset::amiga_pl, tg_charset_from_mib(5000));
    EXPECT_EQ(tg_charset::amiga_pl, tg_charset_from_mib(-294));
    EXPECT_EQ(std::nullopt, tg_charset_from_mib(106));
}

TEST(charset, lowers_letters)
{
    // Both strings are compared place by place and must stay equally long. Neighbours of letters
    // such as [ and ×, and letters without a capital partner, remain as they are. Both Σ and the
    // final ς become σ, so a search finds either.
    const std::u32string_view capitals = U"AZ[ÀÖ×ÞßĀāİıĶĸĹŇŉŊŶŸŹŽſΆΈΌΎΏΑΡΣςΫЀЏАЯҐא";
    const std::u32string_view smalls = U"az[àö×þßāāiıķĸĺňŉŋŷÿźžſάέόύώαρσσϋѐџаяґא";
    for (std::size_t i = 0; i < capitals.size(); ++i)
        EXPECT_EQ(smalls[i], tg_charset_lower(capitals[i])) << i;
}

TEST(charset, writes_utf8)
{
    // Four bytes for the longest character and one for the closing zero.
    std::array<char, 5> output;
    for (const auto& [character, utf8] : {std::pair(U'\x7F', "\x7F"), std::pair(U'\x80', "\xC2\x80"),
                                          std::pair(U'€', "€"), std::pair(U'\x10FFFF', "\xF4\x8F\xBF\xBF")}) {
        EXPECT_EQ(std::string_view(utf8).size(), tg_charset_utf8_put(character, output));
        EXPECT_STREQ(utf8, output.data());
    }
    // The two ends of the surrogates and the first number beyond Unicode give no bytes, but still
    // an empty string.
    for (const unsigned wrong : {0xD800U, 0xDFFFU, 0x110000U}) {
        EXPECT_EQ(0U, tg_charset_utf8_put(wrong, output));
        EXPECT_STREQ("", output.data());
    }
}

TEST(display, writes_what_the_charset_lacks_in_other_ways)
{
    EXPECT_EQ("\xE9 c Zh shch th SS ... EUR :) (unicorn) DE \xB7",
              shown(U"é ć Ж щ θ ẞ … € 😀 🦄 🇩🇪 •"));
    // Joiners, variation selectors, combining accents and characters without a substitute vanish.
    EXPECT_EQ("ab", shown(U"a\u200D\uFE0F\u0301\U0001F630漢b"));
    // Tab, carriage return and newline become a blank each; other control characters pass through.
    EXPECT_EQ("   \x01\x9F", shown(U"\t\r\n\x01\x9F"));

    tg_charset_select(tg_charset::windows_1251);
    EXPECT_EQ("\xC6 e \xB7", shown(U"Ж é •"));
    tg_charset_select(tg_charset::iso_8859_5);
    // This charset has no bullet and no middle dot either, so a star has to do.
    EXPECT_EQ("*", shown(U"©•"));
    tg_charset_select(tg_charset::koi8_r);
    EXPECT_EQ("1 000", shown(U"1\u00A0000"));
}

TEST(display, becomes_utf8_for_sending)
{
    // Room includes the closing zero: é takes two bytes and needs 3. When the text doesn't fit,
    // the result is empty and not cut off.
    EXPECT_EQ((utf8_result{true, "é"}), to_utf8("\xE9", 3));
    EXPECT_EQ((utf8_result{false, ""}), to_utf8("a\xE9", 3));
    // The pair \x80 and a quote is one emoji of four bytes, so 1 + 4 + 1 and the zero make 7.
    EXPECT_EQ((utf8_result{true, "a😀b"}), to_utf8("a\x80\"b", 7));
    EXPECT_EQ((utf8_result{false, ""}), to_utf8("a\x80\"b", 6));
    EXPECT_EQ((utf8_result{true, "\u0081~"}), to_utf8("\x81~", 9)) << "a code beyond the sheet";
    // The @ can't be the second byte of a pair and the last \x80 has none, so both lead bytes are
    // taken as single characters.
    EXPECT_EQ((utf8_result{true, "\u0080@\u0080"}), to_utf8("\x80@\x80", 9));
    EXPECT_FALSE(tg_mtproto_latin1_to_utf8("", {}));
    tg_charset_select(tg_charset::iso_8859_7);
    EXPECT_EQ((utf8_result{true, "α?β"}), to_utf8("\xE1\xAE\xE2", 9)) << "a byte without a character";
}

TEST(display, reads_utf8_and_survives_what_is_none)
{
    const std::string bytes = "aé€😀\xC3(\x80\xE2\x82\xFF\xF0\x9F\x98";
    std::u32string characters;
    // Each call takes what it read off the front. A byte that begins no complete sequence is read
    // alone as the character of that number, so the loop moves on even in a cut-off emoji.
    for (std::string_view rest = bytes; !rest.empty();)
        characters += tg_mtproto_utf8_read_codepoint(rest);
    EXPECT_EQ(U"aé€😀\u00C3(\x80\u00E2\x82\u00FF\u00F0\x9F\x98", characters);
}

TEST(display, finds_names_and_trims_lines)
{
    for (const auto& [name, word] :
         {std::pair("Say HELLO now", "hello"), std::pair("Щука", "щук"), std::pair("w Łodzi", "łOD"),
          std::pair("Γιώργος", "γΙΏ"), std::pair("Işıl SATILIK", "ışıl satılık"), std::pair("İZMİR", "izmir")})
        EXPECT_TRUE(tg_name_contains(name, word)) << name;
    EXPECT_FALSE(tg_name_contains("hell", "hello"));
    // An empty word finds nothing rather than everything. The word after it does occur among the
    // bytes of the two letters, but starts in the middle of one.
    EXPECT_FALSE(tg_name_contains("hello", ""));
    // Halves of two letters.
    EXPECT_FALSE(tg_name_contains("ЩЩ", "\xA9\xD0"));
    // Only the end is trimmed, the leading blank stays.
    EXPECT_EQ(" a b", tg_mtproto_trim_line(" a b \t\r\n"));
    EXPECT_EQ("", tg_mtproto_trim_line(" \t "));
}

TEST(emoji, have_codes_of_two_bytes)
{
    for (std::uint32_t index = 0; index <= 185; ++index) {
        const auto code = tg_gui_emoji_encode(index);
        ASSERT_TRUE(code);
        EXPECT_EQ(index, tg_gui_emoji_pair_at({code->data(), 2}, 0));
    }
    // Second bytes run from ! to ~ without @, which makes 93 for each lead byte. ! to ? are 0 to
    // 30, so A is 31, and 185 = 93 + 92 is the last one after \x81.
    EXPECT_EQ((std::array{'\x80', 'A'}), tg_gui_emoji_encode(31));
    EXPECT_EQ((std::array{'\x81', '~'}), tg_gui_emoji_encode(185));
    EXPECT_EQ(std::nullopt, tg_gui_emoji_encode(186));
    for (const std::string_view text : {"a!", "\x80@", "\x80 ", "\x80", "\x82!", ""})
        EXPECT_EQ(std::nullopt, tg_gui_emoji_pair_at(text, 0)) << text;

    EXPECT_EQ(0U, tg_gui_emoji_index_of(U'☺'));
    EXPECT_EQ(146U, tg_gui_emoji_index_of(U'👾'));
    EXPECT_EQ(std::nullopt, tg_gui_emoji_index_of(U'漢'));
    EXPECT_EQ("(alien)", tg_gui_session_emoji_text(146));
    // 147 can be encoded, but it has no text.
    EXPECT_EQ("?", tg_gui_session_emoji_text(147));
}
