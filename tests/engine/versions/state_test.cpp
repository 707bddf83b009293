/*
 * These tests check how release versions are read from text, how an update check's state gets to
 * disk and back, and how channel names are picked from a list. Version text goes through the
 * parser or the announcement scanner, and the results are compared as three numbers. The state
 * tests share the global tg_gui_update and one file, so what a step expects depends on the loads
 * and stores before it. They write the file behind the program's back to play another window.
 */
#include "tg_known_versions.hpp"

#include <gtest/gtest.h>

#include "newlib.hpp"
#include "test_drawer.hpp"

namespace {

constexpr const char* state_file = "data/telegram-update.txt";

class update_state : public testing::Test {
protected:
    static void load(std::string_view text)
    {
        // A directory that is already there is no error, so a test may load more than once.
        std::filesystem::create_directory("data");
        write_file(state_file, text);
        tg_gui_update_load();
    }

    test_drawer drawer_;
};

// The scanner changes newest in place. Here it is a copy, so the result is either the version that
// was passed in or a higher one from the text.
std::optional<tg_update_version> scan(std::string_view text, std::optional<tg_update_version> newest = {})
{
    tg_update_scan(text, "Sorvane", newest);
    return newest;
}

}  // namespace

TEST(update_version, is_read_as_people_write_it)
{
    using version = tg_update_version;
    // Two numbers are required and a missing third counts as 0. Text after a complete version is
    // ignored, so 1.2beta gives 1.2.0, but a part with five digits refuses the whole text instead
    // of being cut short.
    const struct {
        const char* text;
        std::optional<version> expected;
    } cases[] = {
        {"0.8", version{0, 8, 0}},   {"1.2.3", version{1, 2, 3}},   {"1.2beta", version{1, 2, 0}},
        {"0.9.", version{0, 9, 0}},  {"1.2.3.4", version{1, 2, 3}}, {"9999.9999.9999", version{9999, 9999, 9999}},
        {"8", std::nullopt},         {"1.", std::nullopt},          {"12345.1", std::nullopt},
        {"1.2.12345", std::nullopt}, {"v1.2", std::nullopt},        {"", std::nullopt},
    };
    for (const auto& each : cases)
        EXPECT_EQ(each.expected, tg_update_parse(each.text)) << each.text;
    // A third part of 0 is left out.
    EXPECT_EQ("0.8", tg_update_format({0, 8, 0}));
    EXPECT_EQ("1.2.3", tg_update_format({1, 2, 3}));
    // Each part is written with at most four digits, so 12345 loses its first one.
    EXPECT_EQ("2345.0.1", tg_update_format({12345, 0, 1}));
}

TEST(update_version, is_found_in_announcements)
{
    using version = tg_update_version;
    // The name must stand alone: a letter, a digit or a byte of a UTF-8 letter right before it
    // rules it out. Spaces must follow, then at most one v in either case. The highest match wins
    // wherever it stands, and parts compare as numbers, so 0.10 beats 0.9.
    const struct {
        const char* text;
        std::optional<version> expected;
    } cases[] = {
        {"Sorvane 0.9 is here! mySorvane 2.0 isn't.", version{0, 9, 0}},
        {"Sorvane v1.0", version{1, 0, 0}},
        {"(Sorvane V1.0)", version{1, 0, 0}},
        {"From Sorvane 0.9 to Sorvane  0.10", version{0, 10, 0}},
        {"From Sorvane 0.10 to Sorvane 0.9", version{0, 10, 0}},
        {"SorvaneSorvane 0.9", std::nullopt},
        {"\303\234Sorvane 0.9", std::nullopt},
        {"3Sorvane 0.9", std::nullopt},
        {"Sorvane0.9", std::nullopt},
        {"Sorvane\t0.9", std::nullopt},
        {"Sorvane vv0.9", std::nullopt},
        {"sorvane 0.9", std::nullopt},
        {"Sorvane ", std::nullopt},
        {"", std::nullopt},
    };
    for (const auto& each : cases)
        EXPECT_EQ(each.expected, scan(each.text)) << each.text;
    EXPECT_EQ((version{1, 0, 0}), scan("Sorvane 0.9", version{1, 0, 0}));
    std::optional<version> newest;
    tg_update_scan(" 0.9", "", newest);
    EXPECT_FALSE(newest);
}

TEST_F(update_state, comes_back_as_it_was_stored)
{
    tg_gui_update_load();
    EXPECT_FALSE(tg_gui_update.off);
    tg_gui_update_store();
    // The file holds the opposite of off, and values that aren't set get no line.
    EXPECT_EQ("check 1\n", read_file(state_file));

    // Lines may come in any order, and unknown ones are skipped. The last four numbers of a peer
    // line are hexadecimal halves, high one first: 1 and bba make the id 0x100000BBA.
    load(
        "told 0.9\nfound 0.10.2\nchecked 1766500000\nwhat is this?\n"
        "peer HarbourNews 1 bba 80000000 ffffffff\npeer gone 0 1 0 2\nauto 1\ncheck 0\n");
    EXPECT_TRUE(tg_gui_update.off);
    EXPECT_TRUE(tg_gui_update.automatic);
    EXPECT_EQ(1766500000U, tg_gui_update.checked);
    EXPECT_EQ((tg_update_version{0, 10, 2}), tg_gui_update.found);
    // Names are found whatever their case.
    ASSERT_EQ(0, tg_update_peer_find("harbournews"));
    EXPECT_EQ(0x100000BBAU, tg_gui_update.channels[0].channel.id);
    EXPECT_EQ(0x80000000FFFFFFFFU, tg_gui_update.channels[0].channel.access_hash);

    // A channel that no longer announces releases isn't kept.
    tg_gui_update_store();
    EXPECT_EQ("check 0\nauto 1\npeer HarbourNews 1 bba 80000000 ffffffff\nchecked 1766500000\nfound 0.10.2\ntold 0.9\n",
              read_file(state_file));
}

TEST_F(update_state, changes_only_what_was_changed_here)
{
    load("check 1\nauto 1\nchecked 1766500000\n");
    // Another window's user wants none, and this one has found something.
    write_file(state_file, "check 0\nchecked 1766500000\n");
    tg_gui_update.found = {0, 9, 0};
    // Storing takes over what the file says now, except for values changed here since the load. So
    // off becomes true and auto disappears, while the found version is added.
    EXPECT_TRUE(tg_gui_update_store());
    EXPECT_EQ("check 0\nchecked 1766500000\nfound 0.9\n", read_file(state_file));
    EXPECT_TRUE(tg_gui_update.off);

    // A choice that can't be saved holds here, and isn't written later.
    const amiga_files files;
    // The store below fails while this handle is open. The same handle then adds a line, as
    // another window might.
    std::FILE* const others = newlib::fopen(state_file, "ab");
    tg_gui_update.off = false;
    EXPECT_FALSE(tg_gui_update_store(&tg_update_state::off));
    std::fputs("auto 1\n", others);
    std::fclose(others);
    tg_gui_update_load();
    EXPECT_FALSE(tg_gui_update.off);
    EXPECT_TRUE(tg_gui_update.automatic);
    EXPECT_EQ((tg_update_version{0, 9, 0}), tg_gui_update.found);
    // Without a member named, the file's check 0 stays as it is, although off is false here.
    EXPECT_TRUE(tg_gui_update_store());
    EXPECT_EQ("check 0\nauto 1\nchecked 1766500000\nfound 0.9\n", read_file(state_file));
    EXPECT_FALSE(tg_gui_update.off);
    // Naming the member is what makes its value replace the one in the file.
    EXPECT_TRUE(tg_gui_update_store(&tg_update_state::off));
    EXPECT_EQ("check 1\nauto 1\nchecked 1766500000\nfound 0.9\n", read_file(state_file));
}

TEST_F(update_state, has_room_for_eight_channels)
{
    // One line lacks a number and the other has a name that is too long. Neither may use up a
    // place.
    std::string text = "peer four 1 2 3\npeer " + std::string(48, 'n') + " 1 2 3 4\n";
    // Each name comes twice, in different case. The first must win: the ninth pair finds the list
    // full, and id 7 at index 7 shows that no repeat took a place or changed an entry.
    for (int i = 0; i < 9; ++i)
        text += "peer channel" + std::to_string(i) + " 0 " + std::to_string(i) + " 0 0\npeer CHANNEL" +
                std::to_string(i) + " 9 9 9 9\n";
    load(text);
    ASSERT_EQ(8U, tg_gui_update.channels.size());
    EXPECT_EQ(7U, tg_gui_update.channels[7].channel.id);
    EXPECT_EQ(-1, tg_update_peer_find("channel8"));

    // Index 8 is just past the end and must change nothing. Dropping index 0 then moves the others
    // down by one, so channel7 goes from 7 to 6.
    tg_update_peer_drop(8);
    tg_update_peer_drop(0);
    EXPECT_EQ(7U, tg_gui_update.channels.size());
    EXPECT_EQ(-1, tg_update_peer_find("channel0"));
    EXPECT_EQ(6, tg_update_peer_find("channel7"));
}

TEST(update_channels, stand_in_a_list)
{
    // Spaces, commas, semicolons and @ all separate names, and a run of them counts once. The name
    // of 48 letters is passed over without taking an index, so three is number 2.
    const std::string list = " @one,two;; " + std::string(48, 'n') + " @@three";
    const auto name = [&](std::uint32_t index) { return tg_update_channel_at(list, index); };
    EXPECT_EQ("one", name(0));
    EXPECT_EQ("two", name(1));
    EXPECT_EQ("three", name(2));
    EXPECT_EQ("", name(3));
    EXPECT_EQ("", tg_update_channel_at(" @;", 0));
    EXPECT_TRUE(tg_update_listed("SorvaneReleases"));
    EXPECT_FALSE(tg_update_listed("sorvane"));
    EXPECT_FALSE(tg_update_listed(""));
}
