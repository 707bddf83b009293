/*
 * Packs data with zlib, wraps it as a packed object and checks what the unpacker gives back or
 * refuses. Two ways lead in: tg_chat_notify_gunzip takes a whole object with its constructor, and
 * tg_mtproto_unpack_gzip_result replaces the constructor and body of an rpc result. Both hand out
 * views instead of copies. The views lie in a buffer that the unpacker uses again, so a result has
 * to be copied or used up before the next call.
 */
#include <gtest/gtest.h>
#include "test_drawer.hpp"
#include "test_gzip.hpp"
#include "test_tl.hpp"
#include "tg_mtproto_gzip.hpp"

using bytes = std::vector<std::uint8_t>;

namespace {

constexpr std::uint32_t gzip_packed = 0x3072cfa1;

// Copies the object out of the unpacker's buffer, so results of several calls can be compared. A
// refusal comes back as an empty vector.
bytes unpacked(const bytes& gzip)
{
    const bytes packed = tl_bytes(gzip_packed, tg_bytes_in(gzip));
    const std::optional<tg_bytes_in> object = tg_chat_notify_gunzip(packed);
    return object ? bytes(object->begin(), object->end()) : bytes();
}

bytes pattern(std::size_t length)
{
    bytes data(length);
    // The multiplication comes before the shift: the first 16 bytes are 0, byte 16 is 256 >> 8 = 1
    // and byte 23 is 529 >> 8 = 2. Values change slowly at first and faster later.
    for (std::size_t i = 0; i < length; ++i)
        data[i] = static_cast<std::uint8_t>(i * i >> 8);
    return data;
}

}  // namespace

TEST(gzip, unpacks_with_any_header)
{
    const bytes data = pattern(5000);
    EXPECT_EQ(data, unpacked(gzip_of(data)));

    // With all optional fields in the header, the cuts below also end inside each of them. zlib
    // reads the name and the comment up to a zero byte, so the array must end in one.
    std::array<Bytef, 5> extra{1, 2, 3, 4, 5};
    std::array<Bytef, 5> name{'n', 'a', 'm', 'e', 0};
    gz_header header{};
    header.extra = extra.data();
    header.extra_len = extra.size();
    header.name = name.data();
    header.comment = name.data();
    header.hcrc = 1;
    const bytes gzip = gzip_of(data, &header);
    EXPECT_EQ(data, unpacked(gzip));

    // Wherever it is cut, it is refused.
    for (std::size_t length = 0; length < gzip.size(); ++length)
        EXPECT_EQ(bytes(), unpacked(bytes(gzip.begin(), gzip.begin() + static_cast<std::ptrdiff_t>(length))));
    // Byte 3 of the header holds the flags. Five are defined, with the values 1 to 16, so 32 is
    // the first reserved one.
    bytes reserved_flag = gzip;
    reserved_flag[3] |= 32;
    EXPECT_EQ(bytes(), unpacked(reserved_flag));
    // An object needs at least the 4 bytes of its constructor: 3 are refused, 4 are enough.
    EXPECT_EQ(bytes(), unpacked(gzip_of(bytes(3))));
    EXPECT_EQ(bytes(4), unpacked(gzip_of(bytes(4))));
    EXPECT_FALSE(tg_chat_notify_gunzip(tl_bytes(7, tg_bytes_in(gzip))));
}

TEST(gzip, takes_the_packed_result_s_place)
{
    const captured_stream log;
    const bytes object = tl_bytes(0x12345678, 1, 2);
    const bytes gzip = gzip_of(object);
    const bytes body = tl_bytes(tg_bytes_in(gzip));
    // The result keeps its constructor apart from its body, so this body starts with the packed
    // string. Unpacking splits the object the same way: its first number becomes the constructor,
    // 1 and 2 remain as the body.
    tg_mtproto_rpc_result answer{1, gzip_packed, body};
    EXPECT_TRUE(tg_mtproto_unpack_gzip_result(answer, {log, "test"}));
    EXPECT_EQ(0x12345678U, answer.result_constructor);
    EXPECT_EQ(tl_bytes(1, 2), bytes(answer.body.begin(), answer.body.end()));
    // A result that isn't packed is left as it is and counts as success, so callers needn't look
    // first.
    EXPECT_TRUE(tg_mtproto_unpack_gzip_result(answer, {log, "test"}));
    EXPECT_EQ(0x12345678U, answer.result_constructor);
}

TEST(gzip, tells_an_object_that_is_too_large)
{
    captured_stream log;
    for (const std::size_t length : {tg_mtproto_largest_unpacked, tg_mtproto_largest_unpacked + 1}) {
        const bool fits = length == tg_mtproto_largest_unpacked;
        const bytes gzip = gzip_of(bytes(length, 'x'));
        const bytes body = tl_bytes(tg_bytes_in(gzip));
        tg_mtproto_rpc_result answer{1, gzip_packed, body};
        EXPECT_EQ(fits, tg_mtproto_unpack_gzip_result(answer, {log, "test"}));
        // The flag tells an object that is too large from a damaged one, as both return false. The
        // prefix says how much was unpacked before the room ran out.
        EXPECT_EQ(!fits, tg_mtproto_gzip_overflow);
        EXPECT_EQ(fits ? 0 : tg_mtproto_largest_unpacked, tg_mtproto_gzip_prefix);
        EXPECT_EQ(fits ? "" : "test: gzip-unpack-failed\n", log.take());
    }
    // The first byte, 100, announces a string of 100 bytes, but three follow. The overflow flag
    // must be down again here, though the round before has raised it.
    const bytes cut = tl_bytes(100);
    tg_mtproto_rpc_result answer{1, gzip_packed, cut};
    EXPECT_FALSE(tg_mtproto_unpack_gzip_result(answer, {log, "test"}));
    EXPECT_FALSE(tg_mtproto_gzip_overflow);
    EXPECT_EQ("test: gzip-packed-parse-failed\n", log.take());
}

// An unpacked object may hold another packed one, which can't be unpacked over itself.
TEST(gzip, refuses_what_lies_in_its_own_buffer)
{
    const captured_stream log;
    const bytes inner = gzip_of(pattern(3000));
    const bytes outer = gzip_of(tl_bytes(gzip_packed, tg_bytes_in(inner)));
    const bytes packed = tl_bytes(gzip_packed, tg_bytes_in(outer));
    const std::optional<tg_bytes_in> object = tg_chat_notify_gunzip(packed);
    ASSERT_TRUE(object);
    // The input lies where the output would go. The same bytes are accepted below once they have
    // been copied elsewhere.
    EXPECT_FALSE(tg_chat_notify_gunzip(*object));
    const bytes moved(object->begin(), object->end());
    EXPECT_TRUE(tg_chat_notify_gunzip(moved));
}
