// Logging in with the window's pages, and what is known of the people whom the user has blocked.
#pragma once

#include "tg_api_credentials.hpp"
#include "tg_login_turn.hpp"
#include "tg_session_news.hpp"

struct tg_blocked_person {
    std::uint64_t user_id = 0;
    bool is_blocked = false;
};

struct tg_session_login {
    // Other programs wait with their logins until the key is in its place.
    tg_login_turn turn;
    std::uint32_t dc = 4;  // where the account lives, as far as it is known
    tg_plain_text<32> api_id;
    tg_plain_text<64> phone;  // its digits
    bool has_shown_code = false;
    bool is_found = false;  // another program has logged in here meanwhile: all that is left is to open the session
    tg_secret_text<256> qr_link;

    // Why the last step failed, and what can be done about it.
    tg_display_text<192> error;
    tg_display_text<256> hint;
};
