// What every operation on a live connection is told: where and as whom to ask, and which chat
// it is about. The texts belong to whoever fills it.
#pragma once

#include "tg_mtproto_context.hpp"

struct tg_mtproto_op_context : tg_mtproto_request_target {
    const char* peer_cache_file = "";
    // The chat's number in that file, or "self".
    std::string_view peer_key;
};
