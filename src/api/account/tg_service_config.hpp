// What the service tells of itself.
#pragma once

#include "tg_api_objects.hpp"

struct tg_config_summary {
    std::uint32_t date = 0;
    std::uint32_t expires = 0;
    bool test_mode = false;
    std::uint32_t this_dc = 0;
};

[[nodiscard]] tg_mtproto_tl_status tg_mtproto_parse_config_summary(const tg_mtproto_rpc_result& answer,
                                                                   tg_config_summary& config);

// Where a data centre serves files and nothing else.
struct tg_media_address {
    tg_plain_text<48> host;  // empty when there is none that this program can use
    tg_plain_text<8> port;
};
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_parse_media_address(const tg_mtproto_rpc_result& answer, std::uint32_t dc,
                                                                  tg_media_address& address);
