// What the answer to users.getFullUser tells of somebody.
#pragma once

#include "tg_user.hpp"

struct tg_user_profile {
    tg_user_record user;
    bool blocked = false;  // by the account
    tg_utf8_text<421> about;
};
[[nodiscard]] bool tg_mtproto_parse_user_profile(const tg_mtproto_rpc_result& answer, tg_user_profile& profile);
