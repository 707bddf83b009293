/*
 * Checks the wire bytes of an input peer for each kind, and that a user or channel without an
 * access hash and a peer without a kind are refused with nothing written.
 */
#include <gtest/gtest.h>

#include "test_hex.hpp"
#include "tg_peer.hpp"

using status = tg_mtproto_tl_status;

TEST(input_peer, is_written_by_its_kind)
{
    // All bytes differ, so a wrong byte order shows: the id is written from 08 down to 01.
    constexpr std::uint64_t id = 0x0102030405060708;
    constexpr std::uint64_t hash = 0x1112131415161718;
    // A chat's hash is left out even if given, and self is its constructor alone.
    struct {
        tg_input_peer peer;
        status result;
        std::string_view wire;
    } const cases[] = {
        {{tg_peer_kind::user, id, hash}, status::ok, "4ca5e8dd08070605040302011817161514131211"},
        {{tg_peer_kind::channel, id, hash}, status::ok, "fcbbbc2708070605040302011817161514131211"},
        {{tg_peer_kind::chat, id, std::nullopt}, status::ok, "b95ca9350807060504030201"},
        {{tg_peer_kind::chat, id, hash}, status::ok, "b95ca9350807060504030201"},
        {{tg_peer_kind::self, id, hash}, status::ok, "c97ea07d"},
        {{tg_peer_kind::user, id, std::nullopt}, status::invalid_argument, ""},
        {{tg_peer_kind::channel, id, std::nullopt}, status::invalid_argument, ""},
        {{}, status::invalid_argument, ""},
    };
    for (const auto& c : cases) {
        // The longest peer takes 4 + 8 + 8 = 20 bytes.
        std::array<std::uint8_t, 24> buffer{};
        tg_mtproto_tl_writer out{buffer};
        EXPECT_EQ(c.result, tg_mtproto_tl_write(out, c.peer));
        EXPECT_EQ(c.wire, hex_of(out.written()));
    }
}
