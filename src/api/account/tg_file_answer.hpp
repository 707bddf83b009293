// A part of a file that was fetched.
#pragma once

#include "tg_api_objects.hpp"

struct tg_fetched_part {
    tg_bytes_in bytes;  // in the answer's buffer
    // The service wants the file fetched from elsewhere, which this program doesn't do.
    bool is_elsewhere = false;
};
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_parse_upload_file(const tg_mtproto_rpc_result& answer,
                                                                tg_fetched_part& part);
