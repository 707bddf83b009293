// Requests as the test data centre reads them, with definitions of its own.
#pragma once

#include <gtest/gtest.h>

#include <functional>
#include <initializer_list>
#include <string>
#include <vector>

#include "tg_peer.hpp"
#include "tl_codec.hpp"

using build_request = std::function<tg_mtproto_tl_status(tg_mtproto_tl_writer&)>;

// "refused" for one that isn't built.
inline std::string request_text(const build_request& build)
{
    // 589824 bytes, more than the 524289 of the largest part tried, so that a refusal isn't due to
    // lack of room.
    std::vector<std::uint8_t> buffer(0x90000);
    tg_mtproto_tl_writer out{buffer};
    const tg_mtproto_tl_status status = build(out);
    if (status != tg_mtproto_tl_status::ok) {
        // A request that fails must leave nothing behind, not even a constructor.
        EXPECT_EQ(0U, out.length);
        // Other failures keep their own name, so a full buffer can't pass for a refusal.
        return status == tg_mtproto_tl_status::invalid_argument ? "refused" : tg_mtproto_tl_status_name(status);
    }
    return tl::print(tl::decode(tg_text_of(out.written())));
}

// The printed request, or "refused", and the call that should give it.
struct request_case {
    std::string_view wanted;
    build_request build;
};

inline void check_requests(std::initializer_list<request_case> cases)
{
    for (const request_case& c : cases)
        EXPECT_EQ(c.wanted, request_text(c.build));
}

// Id 7 with access hash 70; the basic group needs no hash.
inline const tg_input_peer a_user{{tg_peer_kind::user, 7}, 70};
inline const tg_input_peer a_group{{tg_peer_kind::chat, 8}, std::nullopt};
inline const tg_input_peer a_channel{{tg_peer_kind::channel, 9}, 90};
inline const tg_input_peer myself{{tg_peer_kind::self, 0}, std::nullopt};
