// Round pictures of people: where they come from, and how long they stay.
#include <gtest/gtest.h>

#include "shown_window.hpp"
#include "test_drawer.hpp"
#include "test_mosaic.hpp"
#include "tg_avatar_store.hpp"
#include "tg_format.hpp"

namespace {

std::string text_of(const std::vector<std::uint8_t>& bytes)
{
    return {bytes.begin(), bytes.end()};
}

std::filesystem::path file_of(std::uint64_t peer_id, std::string_view ending)
{
    tg_plain_text<48> path;
    // The number is written as two halves of eight hex digits, and the upper one is fixed at 0, so
    // a peer here has to fit into 32 bits. Peer 7 with ".jpg" gives
    // "avatars/tgav0000000000000007.jpg".
    tg_format(path, "avatars/tgav%08lx%08lx%s", 0, peer_id, ending);
    std::filesystem::create_directory("avatars");
    return path.c_str();
}

// The grey in its middle; nothing when it isn't drawn.
std::optional<int> middle_of(shown_window& window, std::uint64_t peer_id)
{
    // Painting the page first removes the picture of an earlier call, which could otherwise pass
    // for a new one.
    window.backend.fill_rect(tg_pen_page, {0, 0, 100, 100});
    const std::uint32_t page = window.at(10, 10);
    if (!window.backend.avatar_image(peer_id, {10, 10, 36, 36}))
        return std::nullopt;
    EXPECT_EQ(page, window.at(10, 10)) << "it is round";
    // The picture is 36 wide and begins at 10, so its middle is at 28. In a grey all channels are
    // equal, and the lowest byte is enough.
    return static_cast<int>(window.at(28, 28) & 0xFF);
}

void give_thumbnail(std::uint64_t peer_id)
{
    const std::vector<std::uint8_t> file = mosaic(16, 16);
    // A stripped thumbnail begins with a 1 and the two sides. The first 623 bytes of the JPEG file
    // and its two-byte end mark are left out, and whoever decodes it has to put them back.
    std::vector<std::uint8_t> thumbnail{1, 16, 16};
    thumbnail.insert(thumbnail.end(), file.begin() + 623, file.end() - 2);
    tg_profile_photo photo;
    ASSERT_TRUE(photo.stripped.assign(thumbnail));
    tg_avatar_store_put(peer_id, photo);
}

// The two greys differ, so that the middle pixel tells which source was drawn.
constexpr int thumbnail_grey = 128;
constexpr int file_grey = 138;
const std::string whole_file = text_of(mosaic(80, 16));

}  // namespace

TEST(avatars, come_from_the_file_or_else_from_the_thumbnail)
{
    const test_drawer drawer;
    shown_window window;
    window.open();
    EXPECT_EQ(std::nullopt, middle_of(window, 7));
    // Somebody without a picture may get one.
    give_thumbnail(7);
    EXPECT_EQ(thumbnail_grey, middle_of(window, 7));

    std::string narrower = whole_file;
    // The byte lies in the file's header. The same data then decode to another middle, 133 instead
    // of 138, which also shows that no earlier result was used.
    narrower[166] = 48;
    for (const auto& [content, grey] : {
             // A file of 40000 bytes is refused even though it begins with a good picture, and so
             // is one that is no picture; both fall back to the thumbnail. The last row shows that
             // a good file is taken again after such failures.
             std::pair{whole_file, file_grey},
             std::pair{narrower, 133},
             std::pair{whole_file + std::string(40000 - whole_file.size(), 'x'), thumbnail_grey},
             std::pair{std::string("no picture"), thumbnail_grey},
             std::pair{whole_file, file_grey},
         }) {
        write_file(file_of(7, ".jpg"), content);
        // The backend keeps pictures in memory, and without this it wouldn't look at the new file.
        window.backend.avatars.forget(7);
        EXPECT_EQ(grey, middle_of(window, 7)) << content.size();
    }

    // The decoded copy is taken as long as it belongs to the file, and is whole.
    std::string copy = read_file(file_of(7, ".rgb"));
    // The first 16 bytes stay, since they tie the copy to its file. The rest becomes a grey that
    // neither the file nor the thumbnail has, so that 0x21 can only come from the copy.
    std::fill(copy.begin() + 16, copy.end(), '\x21');
    for (const auto& [content, grey] : {std::pair{copy, 0x21}, std::pair{copy.substr(0, 3000), file_grey}}) {
        write_file(file_of(7, ".rgb"), content);
        window.backend.avatars.forget(7);
        EXPECT_EQ(grey, middle_of(window, 7));
    }
    EXPECT_EQ(std::nullopt, middle_of(window, 0));
}

TEST(avatars, make_way_in_turn)
{
    const test_drawer drawer;
    shown_window window;
    window.open();
    // 32 pictures are kept, so the 33rd pushes out the first.
    for (std::uint64_t peer = 1; peer <= 33; ++peer) {
        write_file(file_of(peer, ".jpg"), whole_file);
        EXPECT_EQ(file_grey, middle_of(window, peer));
    }
    for (const std::uint64_t peer : {1U, 2U, 3U})
        write_file(file_of(peer, ".jpg"), text_of(mosaic(16, 16)));
    // Peer 2 is still in memory and shows its old picture. Being asked for doesn't make it
    // younger: loading peer 1 again pushes it out next, and loading peer 2 then pushes out peer 3.
    EXPECT_EQ(file_grey, middle_of(window, 2));
    EXPECT_EQ(128, middle_of(window, 1)) << "the first one was forgotten for the last, and the second one is now";
    EXPECT_EQ(128, middle_of(window, 2));
    EXPECT_EQ(128, middle_of(window, 3));
}

TEST(avatars, have_pens_where_colours_are_few)
{
    const test_drawer drawer;
    shown_window window("8 native");
    window.open();
    write_file(file_of(7, ".jpg"), whole_file);
    const std::optional<int> grey = middle_of(window, 7);
    ASSERT_TRUE(grey);
    EXPECT_NEAR(file_grey, *grey, 16);
}

TEST(avatars, have_pens_where_the_bitmap_takes_no_true_colours)
{
    const test_drawer drawer;
    shown_window window;
    // This has to be set before open(), so that the window is opened with a bitmap that takes no
    // true colours.
    window.bitmap().is_cybergraphics = false;
    window.open();
    write_file(file_of(7, ".jpg"), whole_file);
    // A picture that isn't drawn counts as 0, far outside the tolerance, and fails here too.
    EXPECT_NEAR(file_grey, middle_of(window, 7).value_or(0), 8);
}
