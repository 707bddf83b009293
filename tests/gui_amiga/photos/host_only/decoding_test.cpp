// Photos on their way from their files to the window, without a session that fetches them.
#include <gtest/gtest.h>

#include <filesystem>

#include "shown_window.hpp"
#include "test_drawer.hpp"
#include "test_jpeg.hpp"
#include "tg_gui_photo_decoding.hpp"
#include "tg_photo_files.hpp"

namespace {

constexpr std::uint64_t id = 0x123456789;

std::string path_of(const tg_picture_path& path)
{
    std::filesystem::create_directory("photos");
    return path.c_str();
}
std::string jpeg_path()
{
    // The JPEG and the decoded picture of one id have paths of their own. Tests remove either one
    // to choose where the next decoding starts.
    return path_of(tg_gui_session_photo_cache_path(id, tg_photo_use::transcript));
}
std::string decoded_path()
{
    return path_of(tg_gui_session_photo_canonical_cache_path(id, tg_photo_use::transcript));
}

// A length cuts the JPEG off after that many bytes, and npos keeps all of it.
void write_photo(int width, int height, std::size_t length = std::string::npos)
{
    const test_jpeg_form form{.width = width, .height = height, .quality = 40};
    const std::vector<std::uint8_t> jpeg = encode_jpeg(form, test_photo(form));
    write_file(jpeg_path(), std::string(jpeg.begin(), jpeg.end()).substr(0, length));
}

// The members depend on each other in the order they are declared: the driver refers to the
// window's state, the session to the driver, and the decoding to the session. Another order would
// hand out references to things not yet built.
class photo_decoding : public testing::Test {
protected:
    // How many pictures there were until the last one; none for a photo that can't be decoded.
    int decode(int width, int height)
    {
        // The slot may still hold the photo of the call before. Clearing it lets a test decode the
        // same id again and again.
        decoding.clear(slot);
        if (decoding.begin(slot, {id, {width, height}, {}}, tg_photo_use::transcript, window.backend) !=
            tg_gui_photo_begun::yes)
            return 0;
        int pictures = 0;
        // The bound keeps a decoding that always claims to have work from hanging the test. Steps
        // that bring no new picture count as nothing.
        for (int i = 0; i < 1000 && decoding.has_work(slot, window.backend); ++i)
            pictures += decoding.step(slot, window.backend) ? 1 : 0;
        // Whether it went well or not, a finished decoding must have given up its turn, or no
        // other slot could begin.
        EXPECT_EQ(nullptr, decoding.whose_turn());
        // Pictures that came before a failure don't count, so a damaged file gives 0 even if its
        // beginning could be shown.
        return slot.state == tg_gui_photo_slot_state::ready ? pictures : 0;
    }

    test_drawer drawer;
    shown_window window;
    tg_gui_chat_driver driver{*window.state};
    tg_session session{driver, &driver};
    tg_gui_photo_decoding decoding{session};
    tg_gui_photo_slot slot;
};

}  // namespace

TEST_F(photo_decoding, shows_finer_and_finer_pictures)
{
    window.open();
    struct photo {
        int width;
        int height;
        int pictures;
        tg_image_size shown;
    };
    // Photos are fitted into a width of 448 and fractions are dropped: 800 * 448 / 1200 is 298.67
    // and gives 298, and 600 * 448 / 6000 gives 44. One of 300 by 200 is narrower and keeps its
    // size.
    for (const photo& each : {photo{1200, 800, 3, {448, 298}}, photo{3000, 2400, 2, {448, 358}},
                              photo{6000, 600, 1, {448, 44}}, photo{300, 200, 3, {300, 200}},
                              // An eighth of it would be nothing.
                              photo{300, 7, 1, {300, 7}}}) {
        write_photo(each.width, each.height);
        EXPECT_EQ(each.pictures, decode(each.width, each.height)) << each.width;
        ASSERT_NE(nullptr, slot.picture);
        EXPECT_EQ(each.shown, slot.picture->size);
        // The last one is read from its file the next time.
        const std::vector<std::uint8_t> last = slot.picture->rgb;
        // With the JPEG gone, the picture can come only from the decoded file. It appears in one
        // step and must have the same bytes as the finest one before.
        std::filesystem::remove(jpeg_path());
        EXPECT_EQ(1, decode(each.width, each.height)) << each.width;
        EXPECT_EQ(last, slot.picture->rgb);
        // All rows share one id and so one path. A decoded file left here would be found by the
        // next row.
        std::filesystem::remove(decoded_path());
    }
}

TEST_F(photo_decoding, takes_no_damaged_file)
{
    window.open();
    write_photo(1200, 800);
    ASSERT_EQ(3, decode(1200, 800));
    // A decoded picture that another program has cut off, and one of another size.
    for (const std::uintmax_t length : {5000U, 0U}) {
        // Each round needs the decoded file to be there again, as resize_file throws without one.
        // Three pictures show that the damaged one was passed over and the JPEG decoded anew.
        std::filesystem::resize_file(decoded_path(), length);
        EXPECT_EQ(3, decode(1200, 800));
    }
    // The file holds a picture made for 1200 by 800, which doesn't fit a photo said to be 1200 by
    // 900, so the JPEG is decoded once more.
    EXPECT_EQ(3, decode(1200, 900));

    // While a good decoded file is there, the cut JPEG might not be read at all.
    std::filesystem::remove(decoded_path());
    write_photo(1200, 800, 5000);
    EXPECT_EQ(0, decode(1200, 800));
    EXPECT_EQ(tg_gui_photo_slot_state::failed, slot.state);
    // The slot keeps the id of the photo that failed, so a failed photo can be told from a slot
    // that holds nothing.
    EXPECT_TRUE(slot.holds(id));
    EXPECT_FALSE(std::filesystem::exists(jpeg_path()));

    // They make room for the photo itself.
    for (const std::size_t length : {0U, 1048577U}) {
        write_file(jpeg_path(), std::string(length, 'x'));
        EXPECT_EQ(0, decode(1200, 800));
        EXPECT_FALSE(std::filesystem::exists(jpeg_path())) << length;
    }
}

TEST_F(photo_decoding, happens_to_one_photo_at_a_time)
{
    window.open();
    write_photo(1200, 800);
    tg_gui_photo_slot other;
    const tg_gui_photo photo{id, {1200, 800}, {}};
    ASSERT_EQ(tg_gui_photo_begun::yes, decoding.begin(slot, photo, tg_photo_use::transcript, window.backend));
    // The turn belongs to the slot that began first, even if the other asks for the same photo.
    // Clearing the first one frees it.
    EXPECT_EQ(tg_gui_photo_begun::not_now, decoding.begin(other, photo, tg_photo_use::transcript, window.backend));
    decoding.clear(slot);
    EXPECT_EQ(tg_gui_photo_begun::yes, decoding.begin(other, photo, tg_photo_use::transcript, window.backend));
    // This slot is a local and ends before the fixture's decoding does, so it gives up its turn
    // first.
    decoding.clear(other);
}

TEST_F(photo_decoding, finds_pens_when_the_window_loses_its_true_colours)
{
    window.open();
    write_photo(1200, 800);
    ASSERT_EQ(3, decode(1200, 800));
    const tg_gui_rect box{100, 100, 200, 133};
    ASSERT_TRUE(tg_gui_photo_draw_slot(slot, window.backend, box, box));
    // The point lies inside the box, which spans 100 to 299 across and 100 to 232 down. Its true
    // colour is kept to be compared with the one drawn with pens.
    const std::uint32_t colour = window.at(150, 150);
    // From now on the window refuses them.
    window.bitmap().is_cybergraphics = false;
    // The refused drawing is what gives the finished slot work again. The steps below then make
    // one picture that fits the new kind of window.
    EXPECT_FALSE(tg_gui_photo_draw_slot(slot, window.backend, box, box));
    int pictures = 0;
    for (int i = 0; i < 100 && decoding.has_work(slot, window.backend); ++i)
        pictures += decoding.step(slot, window.backend) ? 1 : 0;
    EXPECT_EQ(1, pictures);
    ASSERT_TRUE(tg_gui_photo_draw_slot(slot, window.backend, box, box));
    EXPECT_NE(colour, window.at(150, 150));
    // In another size it needs other ones, and shows what it has until then.
    const tg_gui_rect smaller{100, 100, 100, 66};
    EXPECT_TRUE(tg_gui_photo_draw_slot(slot, window.backend, smaller, smaller));
    EXPECT_TRUE(decoding.has_work(slot, window.backend));
}
