/*
 * Checks how catalogs, the charset file and the environment together decide which texts are shown
 * and in which bytes. The fixture names the languages in LANGUAGE and owns a drawer. A test puts
 * files there, calls tg_locale_open, looks at texts or charset, and calls tg_locale_close before
 * another round. What is open is shared by the whole process, so the fixture closes it after each
 * test.
 */
#include <gtest/gtest.h>

#include <array>
#include <cstdlib>
#include <string>

#include "display_charset.hpp"
#include "streams.hpp"
#include "test_catalog.hpp"
#include "test_drawer.hpp"
#include "tg_locale.hpp"

namespace fs = std::filesystem;
using namespace std::string_literals;
using namespace test_catalog;

namespace {

class locale : public testing::Test {
protected:
    // de_AT asks for deutsch, xx for nothing known and fr for francais. The en ends the list, so
    // the Italian after it isn't wanted.
    locale() { setenv("LANGUAGE", "de_AT:xx:fr:en:it", 1); }
    ~locale() override
    {
        // This body runs before drawer_ is destroyed, so the locale closes while its files still
        // exist.
        tg_locale_close();
        unsetenv("LANGUAGE");
    }

    void choose_charset(const char* line)
    {
        fs::create_directory(drawer_.path() / "data");
        write_file(drawer_.path() / "data/telegram-charset.txt", line);
    }

    test_drawer drawer_;
};

std::string wanted(int n)
{
    return tg_locale_wanted(n).c_str();
}

}  // namespace

TEST_F(locale, translates_with_the_first_catalog_that_is_there)
{
    // The \0 inside the literals is the end mark that a text needs. Number 7 has none, 8 is empty,
    // 9 comes twice and the later one counts, and 10000 is one past the highest number taken. XTRA
    // is an unknown chunk of odd length that the reader must step over to reach STRS.
    put_catalog("francais",
                form(chunk("LANG", "fran\347ais\0"s) + chunk("XTRA", "odd") +
                     chunk("STRS", entry(0, "Oui\0"s) + entry(9999, "Non\0"s) + entry(10000, "Trop\0"s) +
                                       entry(7, "sans fin") + entry(8, "") + entry(9, "un\0"s) + entry(9, "deux\0"s))));
    put_catalog("italiano", form(chunk("STRS", entry(0, "Si\0"s))));
    EXPECT_STREQ("Yes", tg_str(0, "Yes"));
    tg_locale_open();
    EXPECT_STREQ("Oui", tg_str(0, "Yes"));
    EXPECT_STREQ("Non", tg_str(9999, "No"));
    EXPECT_STREQ("deux", tg_str(9, "two"));
    for (const std::uint32_t id : {1U, 7U, 8U, 10000U, 0xFFFFFFFFU})
        EXPECT_STREQ("English", tg_str(id, "English")) << id;
    EXPECT_STREQ("fran\347ais", tg_locale_language());
    tg_locale_close();
    EXPECT_STREQ("Yes", tg_str(0, "Yes"));
    EXPECT_STREQ("", tg_locale_language());
}

TEST_F(locale, refuses_translations_with_other_arguments)
{
    // Kind and order of the arguments count: 2 swaps them and 3 asks for one more, so the English
    // text stays. Length, width, precision and %% don't count, so 1 passes with %d for %lu and 4
    // with %5lu for %d.
    put_catalog("deutsch", form(chunk("STRS", entry(1, "%s hat %d\0"s) + entry(2, "%d von %s\0"s) +
                                                  entry(3, "%s%s\0"s) + entry(4, "%5lu %-3.2s%%\0"s))));
    tg_locale_open();
    EXPECT_STREQ("%s hat %d", tg_str(1, "%s has %lu"));
    EXPECT_STREQ("%s of %d", tg_str(2, "%s of %d"));
    EXPECT_STREQ("%s", tg_str(3, "%s"));
    EXPECT_STREQ("%5lu %-3.2s%%", tg_str(4, "%d %s"));
}

TEST_F(locale, survives_damaged_catalogs)
{
    const std::string good = entry(1, "gut\0"s);
    const std::string texts = form(chunk("STRS", good));
    // Each case pairs a file with the answer for number 1: "gut" if the entry was read, "good" if
    // the caller's own text came back. Damage behind a whole entry doesn't lose that entry. Huge
    // lengths test the bounds: 0xFFFFFFF8 + 8 is 0 in 32 bits, so an end computed that way would
    // look valid. The last two cases show that 1048576 bytes are taken and one more is not.
    const struct {
        std::string content;
        const char* text;
    } cases[] = {
        {texts, "gut"},
        {texts.substr(0, 11), "good"},
        {"FORX" + texts.substr(4), "good"},
        {texts.substr(0, texts.size() - 1), "good"},         // the chunk isn't whole
        {form("STRS" + number(0xFFFFFFFF) + good), "good"},  // longer than the file
        {form("STRS" + number(0xFFFFFFF8) + good), "good"},  // past the end of the address space
        {"FORM" + number(0) + texts.substr(8), "good"},      // the form ends before its chunks
        {"FORM" + number(0xFFFFFFFF) + texts.substr(8), "gut"},
        {form(chunk("STRS", good + number(2) + number(0xFFFFFFFF) + "x")), "gut"},
        {form(chunk("STRS", good + number(2) + number(0xFFFFFFFC) + good)), "gut"},
        {texts + std::string(1048576 - texts.size(), 'x'), "gut"},
        {texts + std::string(1048577 - texts.size(), 'x'), "good"},
    };
    for (std::size_t i = 0; i < std::size(cases); ++i) {
        put_catalog("deutsch", cases[i].content);
        tg_locale_open();
        EXPECT_STREQ(cases[i].text, tg_str(1, "good")) << "case " << i;
        tg_locale_close();
    }
}

TEST_F(locale, lets_the_catalog_choose_the_charset_unless_the_user_did)
{
    // In ISO-8859-2, which CSET 5 selects, these bytes are ć, ą, Ŕ and the control character
    // U+0080.
    const std::string texts = chunk("STRS", entry(1, "\xE6\xB1\xC0\x80!\0"s));
    put_catalog("deutsch", form(chunk("CSET", number(5)) + texts));
    tg_locale_open();
    EXPECT_EQ(tg_charset::iso_8859_2, tg_charset_current());
    EXPECT_STREQ("ćąŔ\u0080!", tg_locale_utf8(tg_str(1, "")));
    tg_locale_close();

    choose_charset("AmigaPL\n");
    tg_locale_open();
    EXPECT_EQ(tg_charset::amiga_pl, tg_charset_current());
    // The user's AmigaPL wins over CSET 5, so the text is converted. AmigaPL has ć and ą but no Ŕ,
    // which becomes a plain R.
    EXPECT_STREQ("ćąR\u0080!", tg_locale_utf8(tg_str(1, "")));
    tg_locale_close();

    // ISO-8859-7 has no character for 0xAE.
    put_catalog("deutsch", form(chunk("CSET", number(10)) + chunk("STRS", entry(1, "a\xAE\xA3\0"s))));
    tg_locale_open();
    // The charset file still says AmigaPL, so this text is converted too: 0xAE becomes a question
    // mark, while 0xA3 keeps its byte.
    EXPECT_STREQ("a?\xA3", tg_str(1, ""));
    tg_locale_close();

    // Letters that the chosen charset lacks are written in others, as in messages.
    choose_charset("ISO-8859-1");
    // 2251 is windows-1251 in the IANA register. One byte can become several letters, as 0xD9
    // becomes "Shch", so a converted text may outgrow the one in the catalog.
    put_catalog("deutsch", form(chunk("CSET", number(2251)) +
                                chunk("STRS", entry(1, "\xD9\xE8\xF2\n%s\xFF\0"s) + entry(2, "\xC4\xE0\0"s))));
    tg_locale_open();
    EXPECT_STREQ("Shchit\n%sya", tg_str(1, "%s"));
    EXPECT_STREQ("Da", tg_str(2, ""));
    tg_locale_close();

    choose_charset("auto\n");
    // With "auto" the catalog may choose again, but 106, which is UTF-8 in the IANA register, ends
    // in ISO-8859-1.
    put_catalog("deutsch", form(chunk("CSET", number(106)) + texts));
    tg_locale_open();
    EXPECT_EQ(tg_charset::iso_8859_1, tg_charset_current());
}

TEST_F(locale, writes_in_the_users_own_letters)
{
    // LANGUAGE still begins with de_AT in all rounds, so the differences between them come from
    // LANG.
    for (const auto& [name, charset] : {
             std::pair{"ru_RU.UTF-8", tg_charset::amiga_1251},
             std::pair{"uk_UA", tg_charset::windows_1251},
             std::pair{"el_GR.UTF-8", tg_charset::iso_8859_7},
             std::pair{"pl_PL", tg_charset::iso_8859_2},
             std::pair{"tr_TR.UTF-8", tg_charset::iso_8859_9},
             std::pair{"sr_RS.UTF-8@latin", tg_charset::iso_8859_2},
             std::pair{"de_DE.UTF-8", tg_charset::iso_8859_1},
             std::pair{"C.UTF-8", tg_charset::iso_8859_1},
         }) {
        setenv("LANG", name, 1);
        tg_locale_open();
        EXPECT_EQ(charset, tg_charset_current()) << name;
        tg_locale_close();
    }
    // LANG is C.UTF-8 by now, which gave ISO-8859-1 above, so KOI8-R has to come from the file.
    choose_charset("KOI8-R");
    tg_locale_open();
    EXPECT_EQ(tg_charset::koi8_r, tg_charset_current());
}

TEST_F(locale, tells_terminals_what_the_display_charset_means)
{
    choose_charset("ISO-8859-2");
    EXPECT_EQ(nullptr, host::use_terminal_charset(nullptr));
    tg_locale_open();
    const host::terminal_charset* const charset = host::use_terminal_charset(nullptr);
    ASSERT_NE(nullptr, charset);
    // Room for the longest UTF-8 character, four bytes, and a zero. The array starts unset, so
    // to_utf8 itself must write the zero that EXPECT_STREQ relies on.
    std::array<char, 5> character;
    EXPECT_EQ(2U, charset->to_utf8(0xB1, character));
    EXPECT_STREQ("ą", character.data());
    std::array<char, 32> bytes{};
    EXPECT_EQ(1U, charset->from_utf8("ą", bytes));
    EXPECT_STREQ("\xB1", bytes.data());
    // Some systems write accents by themselves. No control sequence gets in with one.
    EXPECT_EQ(
        "L\xF3"
        "d\xBC, x  ",
        host::from_utf8("Lo\u0301dz\u0301, x\u0302 \u009B\u0301"));
}

TEST_F(locale, remembers_the_chosen_charset)
{
    EXPECT_FALSE(tg_locale_charset_save(tg_charset::koi8_r)) << "without a drawer for it";
    EXPECT_EQ(std::nullopt, tg_locale_charset_choice());
    fs::create_directory(drawer_.path() / "data");
    EXPECT_TRUE(tg_locale_charset_save(tg_charset::koi8_r));
    EXPECT_EQ("KOI8-R\n", read_file(drawer_.path() / "data/telegram-charset.txt"));
    EXPECT_EQ(tg_charset::koi8_r, tg_locale_charset_choice());
    // Saving nullopt withdraws the choice, and reading it back then gives nullopt as if none had
    // been made.
    EXPECT_TRUE(tg_locale_charset_save(std::nullopt));
    EXPECT_EQ(std::nullopt, tg_locale_charset_choice());
}

TEST_F(locale, knows_the_wanted_languages)
{
    EXPECT_EQ("", wanted(0)) << "before the locale is open";
    tg_locale_open();
    EXPECT_EQ("deutsch", wanted(0));
    EXPECT_EQ("francais", wanted(1));
    EXPECT_EQ("", wanted(2)) << "English needs no catalog, nor does what comes after it";
    EXPECT_EQ("", wanted(-1));
    tg_locale_close();
    // LC_ALL=C turns translation off although LANGUAGE is still set.
    setenv("LC_ALL", "C", 1);
    tg_locale_open();
    EXPECT_EQ("", wanted(0));
    tg_locale_close();
    unsetenv("LANGUAGE");
    // An empty LC_ALL counts as not set. LC_MESSAGES is next and hides LANG, so polski isn't
    // followed by deutsch.
    setenv("LC_ALL", "", 1);
    setenv("LC_MESSAGES", "pl_PL.UTF-8", 1);
    setenv("LANG", "de_DE", 1);
    tg_locale_open();
    EXPECT_EQ("polski", wanted(0));
    EXPECT_EQ("", wanted(1));

    EXPECT_EQ("francais", tg_locale_fold("Fran\347ais"));
    EXPECT_EQ("norskbokmal3", tg_locale_fold("Norsk bokmål-×3"));
    // A lone 0xC3 could begin a UTF-8 character, but b can't continue it, so it is read as the
    // Latin-1 Ã and folds to a. The escape is octal because \xC3b would take the b as a digit.
    EXPECT_EQ("ab", tg_locale_fold("\303b"));
}

TEST_F(locale, keeps_four_utf8_texts)
{
    EXPECT_STREQ("", tg_locale_utf8(nullptr));
    const char* const plain = "plain";
    // Compares pointers: plain ASCII comes back as it is, without a copy.
    EXPECT_EQ(plain, tg_locale_utf8(plain));
    // The strings passed in die with each statement, so the results must be copies. Four buffers
    // take turns: the fifth call gets the first one again, while the second and fourth texts are
    // still whole.
    std::array<const char*, 5> results;
    for (std::size_t i = 0; i < results.size(); ++i)
        results[i] = tg_locale_utf8(std::string(i + 1, '\xE9').c_str());
    EXPECT_STREQ("éé", results[1]);
    EXPECT_STREQ("éééé", results[3]);
    EXPECT_EQ(results[0], results[4]);
    // Each é takes two bytes and a result holds at most 639. 319 of them make 638, and half a
    // character isn't written into the last byte. With the "a" in front, 1 + 638 fills it.
    EXPECT_EQ(638U, std::string(tg_locale_utf8(std::string(700, '\xE9').c_str())).size());
    EXPECT_EQ(639U, std::string(tg_locale_utf8(("a" + std::string(700, '\xE9')).c_str())).size());
}
