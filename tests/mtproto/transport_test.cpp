/*
 * Checks the bytes that frame packets, then receives packets from a peer on the same machine. The
 * sending half covers three framings in one buffer, whose length is set back to 0 in between. The
 * receiving half tells apart a peer that said nothing, one that stopped in the middle of a packet
 * and one that closed.
 */
#include <gtest/gtest.h>

#include <vector>

#include "test_hex.hpp"
#include "test_peer.hpp"
#include "tg_mtproto_transport.hpp"

using status = tg_mtproto_tl_status;
using bytes = std::vector<std::uint8_t>;

TEST(transport, tells_the_length_of_a_packet_in_words)
{
    // Lengths are counted in words of four bytes. 504 is 126 words and fits one byte, 7e; 508 is
    // 127, so 7f announces three bytes, lowest first. 0x3FFFFFC is the last that fits them with
    // 0xFFFFFF words, and 6 is no whole number of words.
    struct {
        std::uint32_t length;
        status result;
        std::string_view head;
    } const cases[] = {
        {0, status::ok, "00"},
        {504, status::ok, "7e"},
        {508, status::ok, "7f7f0000"},
        {0x3FFFFFC, status::ok, "7fffffff"},
        {6, status::invalid_argument, ""},
        {0x4000000, status::invalid_data, ""},
    };
    for (const auto& c : cases) {
        std::array<std::uint8_t, 4> buffer{};
        tg_mtproto_tl_writer out{buffer};
        EXPECT_EQ(c.result, tg_mtproto_write_abridged_header(out, c.length)) << c.length;
        EXPECT_EQ(c.head, hex_of(out.written()));
    }

    const bytes payload{1, 2, 3, 4};
    std::array<std::uint8_t, 26> buffer{};
    tg_mtproto_tl_writer out{buffer};
    EXPECT_EQ(status::ok, tg_mtproto_write_abridged_init(out));
    EXPECT_EQ(status::ok, tg_mtproto_write_abridged_packet(out, payload));
    EXPECT_EQ("ef0101020304", hex_of(out.written()));
    // Six of 26 bytes are taken. Twenty more would fit, but not with their header byte, and
    // nothing of the packet may remain.
    EXPECT_EQ(status::buffer_too_small, tg_mtproto_write_abridged_packet(out, bytes(20)));
    EXPECT_EQ(6U, out.length);

    out.length = 0;
    EXPECT_EQ(status::ok, tg_mtproto_write_intermediate_init(out));
    EXPECT_EQ(status::ok, tg_mtproto_write_intermediate_packet(out, payload));
    // This framing counts bytes instead of words, in four bytes.
    EXPECT_EQ("eeeeeeee0400000001020304", hex_of(out.written()));

    out.length = 0;
    EXPECT_EQ(status::ok, tg_mtproto_write_plain_message(out, 0x0102030405060708, payload));
    // Eight zero bytes, then the message id, the length and the payload.
    EXPECT_EQ("000000000000000008070605040302010400000001020304", hex_of(out.written()));
}

TEST(transport, tells_silence_from_a_broken_connection)
{
    const std::string small(16, 'x');
    const std::string large(1024, 'x');
    enum class then { close, fall_silent };
    // Strings with zero bytes need their length given, or they would end at the first zero. 7f 00
    // 01 00 means 256 words, just the 1024 bytes of the buffer, while 7f 01 01 00 means 1028 and
    // is too big. Silence before the first byte is a timeout, since nothing is lost yet; after
    // part of a packet it is a failure.
    struct {
        std::string sent;
        then what;
        tg_net_status result;
        std::uint32_t too_big;
    } const cases[] = {
        {"\x04" + small, then::fall_silent, tg_net_status::ok, 0},
        {std::string("\x7f\x00\x01\x00", 4) + large, then::fall_silent, tg_net_status::ok, 0},
        {std::string("\xff\x04\x00\x00", 4) + small, then::fall_silent, tg_net_status::ok, 0},
        {std::string(1, '\0'), then::fall_silent, tg_net_status::ok, 0},
        {"", then::fall_silent, tg_net_status::timeout, 0},
        {std::string("\x7f\x00", 2), then::fall_silent, tg_net_status::recv_failed, 0},
        {"\x04", then::fall_silent, tg_net_status::recv_failed, 0},
        {"\x04xxxx", then::fall_silent, tg_net_status::recv_failed, 0},
        {"", then::close, tg_net_status::closed, 0},
        {"\x04xxxx", then::close, tg_net_status::closed, 0},
        {std::string("\x7f\x01\x01\x00", 4) + large, then::fall_silent, tg_net_status::recv_failed, 1028},
    };
    tg_net_set_connect_timeout_seconds(1);
    for (const auto& c : cases) {
        const test_port port;
        tg_net_connection connection;
        tg_net_reason reason;
        ASSERT_EQ(tg_net_status::ok, tg_net_connect(connection, "127.0.0.1", port.number(), reason));
        test_peer peer = port.accept();
        peer.send(c.sent);
        if (c.what == then::close)
            peer.close();

        bytes buffer(1024);
        std::uint32_t length = 0;
        // This is global, so it is cleared before each case to keep an earlier value from
        // counting.
        tg_mtproto_reply_too_big = 0;
        EXPECT_EQ(c.result, tg_mtproto_recv_abridged_packet(connection, buffer, length, reason))
            << hex_of(tg_bytes_of(c.sent));
        EXPECT_EQ(c.too_big, tg_mtproto_reply_too_big);
        if (c.result == tg_net_status::ok) {
            // The count includes the header and not just the payload.
            EXPECT_EQ(c.sent.size(), connection.received);
        }
    }
}
