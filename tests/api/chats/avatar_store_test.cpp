/*
 * Checks the store of small profile pictures: its generation counter, which entry makes room for a
 * new one, and its file. The store is shared by the whole process, so the tests fill it themselves
 * before they rely on its contents.
 */
#include "tg_avatar_store.hpp"

#include <gtest/gtest.h>

#include "test_drawer.hpp"

namespace {

constexpr const char* path = "data/telegram-thumbs.bin";

tg_profile_photo picture(std::string_view bytes)
{
    // The eight bytes of the photo id all differ, which makes their order in the file visible.
    tg_profile_photo photo{0x0102030405060708, 2, {}};
    EXPECT_TRUE(photo.stripped.assign(tg_bytes_of(bytes)));
    return photo;
}

std::string stored(std::uint64_t peer_id)
{
    const tg_profile_photo* const photo = tg_mtproto_avatar_lookup(peer_id);
    return photo != nullptr ? std::string(tg_text_of(photo->stripped)) : "none";
}

void fill()
{
    // Takes up all 256 places, so the next new id must push another one out.
    for (std::uint64_t id = 1; id <= 256; ++id)
        tg_avatar_store_put(id, picture("old"));
}

}  // namespace

TEST(avatar_store, counts_what_is_new)
{
    const std::uint32_t before = tg_mtproto_avatar_store_generation();
    // A photo without picture bytes isn't counted as new, nor is the same picture offered twice.
    tg_avatar_store_put(7, {5, 2, {}});
    EXPECT_EQ(before, tg_mtproto_avatar_store_generation());
    tg_mtproto_avatar_offer(7, picture("one"));
    tg_mtproto_avatar_offer(7, picture("one"));
    EXPECT_EQ(before + 1, tg_mtproto_avatar_store_generation());
    tg_mtproto_avatar_offer(7, picture("two"));
    EXPECT_EQ(before + 2, tg_mtproto_avatar_store_generation());
    EXPECT_EQ("two", stored(7));
}

TEST(avatar_store, gives_up_first_who_is_not_shown)
{
    fill();
    tg_mtproto_avatar_keep(0);
    for (std::uint64_t id = 1; id <= 10; ++id)
        tg_mtproto_avatar_keep(id);
    tg_avatar_store_put(300, picture("new"));
    // Ids 1 to 10 were kept, so 11 is the first to go and 12 the next.
    EXPECT_EQ("old", stored(10));
    EXPECT_EQ("none", stored(11));
    tg_avatar_store_put(301, picture("new"));
    EXPECT_EQ("none", stored(12));
    EXPECT_EQ("new", stored(300));
}

TEST(avatar_store, is_the_same_after_a_restart)
{
    const test_drawer drawer;
    fill();
    tg_mtproto_avatar_store_save();
    const std::string file = read_file(path);
    // A head of 8 bytes and 256 records of 152: 8 + 38912 = 38920.
    ASSERT_EQ(38920U, file.size());
    const std::string head("\0\0\0\1\0\0\0\x98", 8);
    // Peer id, photo id, data centre and length, high byte first, then the picture. The length 28
    // is given because the text contains zeros.
    const std::string first("\0\0\0\0\0\0\0\1\1\2\3\4\5\6\7\x8\0\0\0\2\0\0\0\3old\0", 28);
    EXPECT_EQ(head + first, file.substr(0, 36));

    tg_avatar_store_put(1, picture("new"));
    tg_mtproto_avatar_store_load();
    EXPECT_EQ("old", stored(1));
    EXPECT_EQ(2U, tg_mtproto_avatar_lookup(256)->dc);
}

TEST(avatar_store, is_empty_after_a_damaged_file_and_without_one)
{
    const test_drawer drawer;
    tg_mtproto_avatar_store_load();
    fill();
    tg_mtproto_avatar_store_save();
    const std::string file = read_file(path);
    std::string other = file;
    // The last byte of the record size in the head. Such a file is ignored and the store stays as
    // it was.
    other[7] = '\xA0';  // a later version
    write_file(path, other);
    tg_avatar_store_put(1, picture("new"));
    tg_mtproto_avatar_store_load();
    EXPECT_EQ("new", stored(1));

    std::string too_long = file;
    // The low byte of the length in record 200, counted from 0. It says 129, but after the 24
    // bytes of fields a record has room for only 128.
    too_long[8 + 152 * 200 + 23] = '\x81';
    for (const std::string& damaged : {file.substr(0, 8), file.substr(0, 38919), too_long}) {
        fill();
        write_file(path, damaged);
        tg_mtproto_avatar_store_load();
        EXPECT_EQ("none", stored(1));
        EXPECT_EQ("none", stored(256));
    }

    // Somebody else has logged in.
    fill();
    // Without a file, loading empties the store, so the pictures in memory don't outlive it.
    std::filesystem::remove(path);
    tg_mtproto_avatar_store_load();
    EXPECT_EQ("none", stored(1));
}
