// A photo in a window of its own, and as a file of the user's.
#include <filesystem>

#include "own_desk.hpp"
#include "test_hex.hpp"

namespace fs = std::filesystem;

namespace {

// A test plays a script, then compares the file that was saved with what the data centre hands out
// for the same request.
class photo_viewer : public own_desk {
protected:
    photo_viewer()
    {
        fs::create_directory("data");
        fs::create_directory("mine");
    }

    // The file that the program fetched last, as the data centre has it.
    std::string last_fetched()
    {
        // The last upload.getFile call is run once more as Nora. Its answer holds the whole photo
        // where that came in a single request. There must have been such a call, for back() of an
        // empty list is undefined.
        const std::string answer = datacentre.command("as nora " + calls_of("upload.getFile").back()).front();
        constexpr std::string_view begin = "bytes: x\"";
        // The hex digits begin 9 characters after the match and end at the next quote. In bytes:
        // x"ffd8" they begin at 9, the quote is at 13, and the 4 digits between are 2 bytes.
        const std::size_t bytes = answer.find(begin) + begin.size();
        const std::vector<std::uint8_t> file = bytes_of_hex(answer.substr(bytes, answer.find('"', bytes) - bytes));
        return {file.begin(), file.end()};
    }
};

}  // namespace

TEST_F(photo_viewer, saves_a_photo_as_telegram_has_it)
{
    // The second one is shorter than what has its name now.
    write_file("mine/here.jpg", std::string(99999, 'x'));
    write_file("mine/here.jpg.bak", "somebody's");
    // Latin s and the Russian letter on the same key both save. The later saves fail at a missing
    // drawer, are cancelled or are declined at the question, so they must change nothing in the
    // drawer.
    const std::string seen = play(R"(
        tell picture mira garden 2 1600 900
        wait 50
        click 420 460
        window Sorvane
        see Photo viewer open
        window Mira Ünsal
        wait 30
        file mine/new.jpg
        type s
        wait 1
        file mine/here.jpg
        type ы
        answer Replace
        window Mira Ünsal
        key escape
        wait 1
        window Sorvane
        see Saved: mine/here.jpg
        click 420 460
        wait 1
        window Mira Ünsal
        key escape
        wait 1
        window Sorvane
        see Live - F1-F10 chats
        key return
        click 420 460
        wait 1
        see Photo viewer open
        window Mira Ünsal
        key escape
        wait 1
        window Sorvane
        see Type - ENTER sends
        key escape

        file mine/nowhere/photo.jpg
        move 420 460
        right-click 420 460
        click Save photo as...
        see Could not save that photo
        file
        move 420 460
        right-click 420 460
        click Save photo as...
        see Photo save cancelled
        file mine/here.jpg
        right-click 420 460
        click Save photo as...
        window Replace photo
        see Replace it?
        window Sorvane
        texts
        window Replace photo
        answer Cancel
        window Sorvane
        close
    )");
    // The menu makes way for the question.
    EXPECT_EQ(std::string::npos, seen.find("Forward to"));
    const std::string photo = last_fetched();
    // Empty strings would be equal too, so the size is looked at before the comparisons.
    EXPECT_LT(10000U, photo.size());
    EXPECT_TRUE(photo == read_file("mine/new.jpg"));
    // Written over the 99999 old bytes without cutting the file, the photo would have x's behind
    // it.
    EXPECT_TRUE(photo == read_file("mine/here.jpg"));
    EXPECT_EQ("somebody's", read_file("mine/here.jpg.bak"));
    // The photo saved twice and the .bak make three; a temporary file left behind would be a
    // fourth.
    EXPECT_EQ(3, std::distance(fs::directory_iterator("mine"), {}));
}

TEST_F(photo_viewer, fetches_what_is_to_be_saved_unless_the_user_cancels)
{
    write_file("data/telegram-photos.txt", "on\ndither=full\ncache_limit=50\nfull_size=on\n");
    // Three ways through a save that has to fetch first: Escape ends it, a cancelled file
    // requester ends it once the window is active again, and an iconified window still finishes
    // it.
    play(R"(
        tell picture mira garden 2 1600 900 progressive
        wait 50
        move 420 460
        right-click 420 460
        click Save photo as...
        see Fetching photo...
        key escape
        see Photo save cancelled

        tell picture mira garden 2 1400 900 progressive
        wait 50
        file
        right-click 420 460
        click Save photo as...
        deactivate
        wait 50
        see Fetching photo...
        activate
        wait 10
        see Photo save cancelled

        tell picture mira garden 2 1500 900 progressive
        wait 50
        file mine/photo.jpg
        right-click 420 460
        click Save photo as...
        see Fetching photo...
        iconify
        wait 20
        window Sorvane
        click 10 10
        window
        wait 10
        see Saved: mine/photo.jpg
        close
    )");
    // This holds because the photo that was saved is the last one the script has fetched.
    EXPECT_TRUE(last_fetched() == read_file("mine/photo.jpg"));
}

TEST_F(photo_viewer, is_where_the_user_looks_at_the_chat)
{
    const std::string said = play(R"(
        tell picture mira garden 2 1600 900
        wait 50
        click 420 460
        window Mira Ünsal
        wait 10
        tell say otto garden Lovely!
        wait 50
        tell chats nora
        window Sorvane
        close
    )");
    // The name must be the last thing on its line, so anything listed behind it would make this
    // fail.
    EXPECT_NE(said.npos, said.find("Garden club\n")) << said;
}
