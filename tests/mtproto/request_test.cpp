/*
 * Builds requests into buffers of exact size and compares them with the expected bytes, then
 * checks how many message ids one acknowledgement may name. Both builders append to a writer,
 * whose length tells how much was written.
 */
#include <gtest/gtest.h>

#include <vector>

#include "test_hex.hpp"
#include "test_tl.hpp"
#include "tg_mtproto_send.hpp"
#include "tg_mtproto_wrapper.hpp"
#include "tg_release.hpp"

using status = tg_mtproto_tl_status;

TEST(request, goes_out_in_its_wrappers)
{
    // Numbers stand in wire order, lowest byte first: 0x12345678 appears as 78563412 and the layer
    // 214 as d6000000.
    const std::string rest =
        "0d0d9bda"
        "d6000000"  // the layer
        "a95ecdc1"
        "00000000"
        "78563412"
        "09416d6967614f53"
        "20340000"
        "07506f7765725043" +
        hex_of(tl_bytes(std::string_view(tg_version))) +
        "05656e2d"
        "55530000"
        "00000000"
        "02656e00"
        "01020304";
    for (const tg_mtproto_updates updates : {tg_mtproto_updates::unwanted, tg_mtproto_updates::welcome}) {
        const bool updates_wanted = updates == tg_mtproto_updates::welcome;
        // Two hex digits make a byte. The four extra bytes are for the wrapper that turns updates
        // off, which is missing when they are welcome.
        std::vector<std::uint8_t> buffer(4 + rest.size() / 2);
        tg_mtproto_tl_writer out{buffer};
        ASSERT_EQ(status::ok, tg_mtproto_build_initialized_query(out, 0x12345678, bytes_of_hex("01020304"), updates));
        EXPECT_EQ((updates_wanted ? "" : "b75994bf") + rest, hex_of(out.written()));

        // Both starting lengths leave the request four bytes short: it needs 4 more bytes when
        // updates are unwanted, but 8 are taken when they are welcome.
        out.length = updates_wanted ? 8 : 4;
        EXPECT_EQ(status::buffer_too_small,
                  tg_mtproto_build_initialized_query(out, 1, bytes_of_hex("01020304"), updates));
    }
}

TEST(msgs_ack, names_up_to_8192_messages)
{
    const std::vector<std::uint64_t> ids(8193, 0x0102030405060708);
    // There is room even for 8193 ids, so the refusal comes from the count and not from the
    // buffer.
    std::vector<std::uint8_t> buffer(12 + 8 * 8193);
    struct {
        std::size_t count;
        status result;
    } const cases[] = {{0, status::invalid_argument}, {8192, status::ok}, {8193, status::invalid_argument}};
    for (const auto& c : cases) {
        tg_mtproto_tl_writer out{buffer};
        EXPECT_EQ(c.result, tg_mtproto_build_msgs_ack(out, std::span(ids).first(c.count)));
        // Twelve bytes come before the ids of eight bytes each, so 8192 ids take 65548. A refused
        // list writes nothing.
        EXPECT_EQ(c.result == status::ok ? 12 + 8 * c.count : 0, out.length);
    }
}
