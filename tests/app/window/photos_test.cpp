// Photos and stickers between the messages of the window.
#include <gtest/gtest.h>

#include <filesystem>

#include "own_desk.hpp"

namespace {

// Where Mira sends what Nora has yet to look at.
class evening : public own_desk {
protected:
    // The line break before close lets a script end without one of its own.
    void look(const std::string& script) { play(script + "\nclose\n"); }
    std::size_t fetched_parts()
    {
        // Stickers are documents and have no inputPhotoFileLocation, so they do not count here. A
        // photo that comes in several parts counts once for each.
        std::size_t count = 0;
        for (const std::string& call : datacentre.calls())
            count += call.find("inputPhotoFileLocation") != call.npos ? 1U : 0U;
        return count;
    }
};
using photos = evening;
using stickers = evening;

// A view of the sea, as the data centre paints it.
constexpr const char* sees_photo = R"(
    wait 20
    click [Photo]
    wait 40
    colour 330 300 8A8CE8
    colour 410 370 FFD85A
    colour 330 450 3296CC
)";

}  // namespace

TEST_F(photos, are_fetched_decoded_and_kept)
{
    look(std::string("tell picture mira nora 4 1200 800") + sees_photo);
    EXPECT_LT(0U, fetched_parts());
    EXPECT_TRUE(std::filesystem::exists("photos/tgph000000000000138f.pgc"));
    // The decoded picture is enough from now on.
    std::filesystem::remove("photos/tgph000000000000138f.jpg");
    // The photo is in the chat from the first run, so nothing is sent again. With the .jpg gone
    // and no part fetched, the colours have to come from what is still on the disk.
    look(sees_photo);
    EXPECT_EQ(0U, fetched_parts());
}

TEST_F(photos, are_all_shown_in_a_tall_window)
{
    std::string script = "screen 1000 1200\nresize 820 1150\n";
    for (int i = 0; i < 9; ++i)
        script += "tell picture mira nora 2 300 100\n";
    // The sample at 1050 is near the foot of a window 1150 high, so the photos down there must be
    // painted as well as the upper ones.
    look(script + "wait 40\nclick [Photo]\nwait 60\ncolour 400 1050 3296CC\n");
}

TEST_F(photos, have_patterns_where_colours_are_few)
{
    // A depth of 8 allows 256 colours at most, yet the samples must match as they do in the first
    // test.
    look(std::string("screen 1000 700 depth 8\ntell picture mira nora 4 1200 800") + sees_photo);
}

TEST_F(photos, come_smaller_when_they_cannot_be_decoded)
{
    // As it is announced: with fewer bytes it would be asked for once more.
    constexpr std::size_t length = 14067;
    // The answer begins like a JPEG and goes on with zeros. Its 4 digits and 2 * 14067 - 4 = 28130
    // zeros are 28134 digits, which is the announced 14067 bytes.
    look(R"(
        tell picture mira nora 4 1200 800
        wait 20
        click [Photo]
        tell script upload.getFile answer upload.file(type: storage.fileJpeg(), mtime: 1, bytes: x"ffd8)" +
         std::string(2 * length - 4, '0') + R"(")
        wait 60
        colour 410 370 FFD85A
    )");
    // One call got the broken answer, the other fetched the smaller size that is shown instead.
    EXPECT_EQ(2U, fetched_parts());
}

TEST_F(stickers, are_pictures_where_a_datatype_reads_them)
{
    const std::string sticker =
        "tell as mira messages.sendMedia(peer: @nora, media: inputMediaDocument(id: inputDocument(id: 5005, "
        "access_hash: 4798250728965269137, file_reference: \"file 5005, reference 1\")), message: \"\", random_id: "
        "77)\nwait 20\nclick [Sticker\nwait 40\n";
    // What it leaves free is the page.
    look(sticker + "colour 374 440 FFCC00\ncolour 318 346 12141A");
    // The sticker is still in the chat from the run before. Without the datatype the same point
    // has another colour than the picture's.
    look("without webp.datatype\nwait 20\nclick [Sticker\nwait 40\ncolour 374 440 262B37");
}

// The system's drawers are beside the program, whoever tries it.
TEST_F(stickers, can_be_read_with_a_datatype_from_the_release_channel)
{
    const std::filesystem::path system = std::filesystem::path(SORVANE_REHEARSAL).parent_path();
    // Removing a file that is not there is no error, so this serves before the test, when an
    // earlier run may have left something, and after it.
    const auto remove_datatype = [&system] {
        std::filesystem::remove(system / "SYS/Classes/DataTypes/webp.datatype");
        std::filesystem::remove(system / "DEVS/DataTypes/WebP");
    };
    remove_datatype();
    const std::string press = "click Sticker pictures\nsee No file already there is replaced.\n";
    const std::string install = press + "answer Install\nsee ";
    // Cancel comes first, then three tries to install: with nothing posted, with the datatype
    // alone, and with its descriptor too. Only the third may succeed, as both files are needed.
    look("without webp.datatype\nmenu Sorvane Settings...\n" + press + "answer Cancel\n" + install +
         "The WEBP datatype is not posted there yet\ntell datatype 2 webp-45.4-os4.datatype\n" + install +
         "The WEBP datatype is not posted there yet\ntell datatype 2 WebP-45.4.descriptor\n" + install +
         "WEBP datatype installed: stickers are pictures");
    EXPECT_EQ("A descriptor for tests\n", read_file(system / "DEVS/DataTypes/WebP"));
    // What is there stays.
    std::filesystem::remove(system / "SYS/Classes/DataTypes/webp.datatype");
    // Now the descriptor is there and the datatype is not. One file in the way must stop both, or
    // half an installation would be left.
    look("without webp.datatype\nmenu Sorvane Settings...\n" + install +
         "A file is already there\nanswer OK\nsee The WEBP datatype was not installed");
    EXPECT_FALSE(std::filesystem::exists(system / "SYS/Classes/DataTypes/webp.datatype"));
    // A failed EXPECT does not end the test, so the files are removed then too.
    remove_datatype();
}
