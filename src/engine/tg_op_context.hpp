// What every operation on a live connection is told: where and as whom to ask, and which chat it
// is about. The texts belong to whoever fills it.
#pragma once

#include "tg_mtproto_context.hpp"
#include "tg_peer.hpp"

struct tg_mtproto_op_context : tg_mtproto_request_target {
    tg_input_peer peer = {};
    std::uint32_t topic = 0;  // of a forum
    // Another connection for parts of files, where the service takes nothing else; null when all go the same way.
    const tg_mtproto_request_target* files = nullptr;

    const tg_mtproto_request_target& for_files() const
    {
        return files != nullptr && !files->context->is_unwanted ? *files : *this;
    }
};
