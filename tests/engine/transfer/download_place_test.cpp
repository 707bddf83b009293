/*
 * Checks how a received file gets its place on the disk. tg_download_name_of makes a bare file
 * name from the name and MIME type that were sent, tg_download_path_in joins it to a drawer and a
 * number within the permitted length, and the session functions read and store the drawer. That
 * drawer lives in memory as well as in data/telegram-downloads.txt, so the order of writes and
 * calls matters in the last two tests.
 */
#include "tg_download_place.hpp"

#include <gtest/gtest.h>

#include "test_drawer.hpp"
#include "tg_terminal.hpp"

TEST(download_name, leads_nowhere_else)
{
    struct {
        const char* sent;
        const char* mime_type;
        const char* expected;
    } const cases[] = {
        {"letter.txt", "", "letter.txt"},
        {"../../S/Startup-Sequence", "", "SStartup-Sequence"},
        {"..\\SYS:x\n", "", "SYSx"},
        {"..", "text/plain", "audio_9abcdef0.txt"},
        {"Arriving-1.TG-old.tg-own.tg-new", "", "Arriving-1"},
        {"red\x7F\xC2\x9B"
         "31m\xC2\xA0text.txt",
         "", "red31m\xC2\xA0text.txt"},
        // Which a terminal would show as "photo-exe.png".
        {"photo-\u202Egnp.exe", "", "photo-gnp.exe"},
        {"My \"best\" `T:x`*.mp3", "", "My best Tx.mp3"},
        {"", "Audio/OGG; codecs=opus", "audio_9abcdef0.ogg"},
        {":/", "audio/oggs", "audio_9abcdef0.bin"},
    };
    tg_document_ref document;
    // A name that has to be made up ends in the lower 32 bits of this id, 9abcdef0. Its extension
    // comes from the MIME type: "Audio/OGG; codecs=opus" gives .ogg, while "audio/oggs" isn't
    // known and gives .bin.
    document.id = 0x123456789abcdef0;
    document.kind = tg_document_kind::audio;
    for (const auto& c : cases) {
        document.file_name = c.sent;
        document.mime_type = c.mime_type;
        EXPECT_EQ(c.expected, tg_download_name_of(document)) << c.sent;
    }
}

TEST(download_path, keeps_the_extension_and_whole_characters)
{
    // Without the Amiga's rules a name has at most 141 bytes here: 137 + ".txt", or 134 +
    // "-12.txt". The cut shortens the stem and doesn't split the two bytes of an "ü", so the
    // umlauts keep 136 bytes. An ending as long as ".an-extension" is no extension and is cut away
    // with the rest.
    const amiga_files not_there(false);
    const std::string stem(140, 'a');
    std::string umlauts;
    for (int i = 0; i < 70; ++i)
        umlauts += "ü";
    struct {
        std::string drawer;
        std::string name;
        std::uint32_t number;
        std::string expected;
    } const cases[] = {
        {"downloads", "a.txt", 1, "downloads/a.txt"},
        {"Work:", "a.txt", 2, "Work:a-2.txt"},
        {"d", "a.tar.gz", 10, "d/a.tar-10.gz"},
        {"d", "Mr. Smith at home", 3, "d/Mr. Smith at home-3"},
        {"d", stem + ".txt", 1, "d/" + stem.substr(0, 137) + ".txt"},
        {"d", stem + ".txt", 12, "d/" + stem.substr(0, 134) + "-12.txt"},
        {"d", stem + "a.an-extension", 1, "d/" + stem + "a"},
        {"d", "letter.txt.Info", 1, "d/letter.txt_info"},
        {"d", "letter.info", 2, "d/letter-2_info"},
        {"d", stem.substr(0, 136) + ".information", 1, "d/" + stem.substr(0, 136) + "_info"},
        {"d", umlauts + ".txt", 1, "d/" + umlauts.substr(0, 136) + ".txt"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(c.expected, tg_download_path_in(c.drawer, c.name, c.number)) << c.name;
}

TEST(download_path, is_one_that_the_system_takes)
{
    // With the Amiga's rules the limit is 107 bytes: 103 + ".txt", or 101 + "-2.txt". Umlauts are
    // stored as one byte.
    const amiga_files there;
    const std::string stem(140, 'a');
    EXPECT_EQ("downloads/" + stem.substr(0, 103) + ".txt", tg_download_path_in("downloads", stem + ".txt", 1));
    EXPECT_EQ("downloads/" + stem.substr(0, 101) + "-2.txt", tg_download_path_in("downloads", stem + ".txt", 2));
    EXPECT_EQ("downloads/Gr\xFC\xDF\x65.txt", tg_download_path_in("downloads", "Grüße.txt", 1));
    tg_terminal_set_charset(tg_console_charset::utf8);
    // Which is ":)" there.
    EXPECT_EQ("downloads/-).txt", tg_download_path_in("downloads", "🙂.txt", 1));
    EXPECT_EQ("downloads/-Live-.mp3", tg_download_path_in("downloads", "“Live”.mp3", 1));
}

TEST(download_drawer, is_the_one_in_the_file)
{
    const test_drawer drawer;
    std::filesystem::create_directory("data");
    write_file("data/telegram-downloads.txt", "Work:Films/ \t\r\nSYS:");
    EXPECT_STREQ("Work:Films", tg_gui_session_download_dir());
    // The drawer is remembered from the first call, so this later change of the file goes
    // unnoticed.
    write_file("data/telegram-downloads.txt", "Later:");
    EXPECT_STREQ("Work:Films", tg_gui_session_download_dir());
}

TEST(download_drawer, is_the_usual_one_until_the_user_chooses)
{
    const test_drawer drawer;
    using choice = tg_drawer_choice;
    // The rows build on one another. A name of 96 characters is refused and leaves the stored
    // drawer in force; a blank one is refused too, but the usual drawer is back afterwards, while
    // the file still holds the last one stored.
    const struct {
        std::string name;
        choice result;
        const char* drawer;
    } cases[] = {
        {"", choice::refused, "downloads"},
        {"Work:Films/ ", choice::stored, "Work:Films"},
        {std::string(96, 'a'), choice::refused, "Work:Films"},
        {" \t", choice::refused, "downloads"},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(c.result, tg_gui_session_set_download_dir(c.name)) << c.name;
        EXPECT_STREQ(c.drawer, tg_gui_session_download_dir()) << c.name;
    }
    EXPECT_EQ("Work:Films\n", read_file("data/telegram-downloads.txt"));
}
