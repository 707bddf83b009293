// Whether a login is over, and why. The window, its icon, the console and single commands all go by it.
#pragma once

#include "tg_locale.hpp"
#include "tg_text.hpp"

struct tg_login_end {
    enum class why {
        none,     // it holds, as far as anybody knows
        missing,  // there is none
        damaged,  // its file can't be read
        removed,  // while the session was open: another program has logged out, or somebody in
        // Telegram has said so, with the reason. A new login helps after the first two.
        closed,
        moved,  // the account lives at another data centre
        account_gone
    };
    why what = why::none;
    tg_plain_text<32> reason;

    // Whoever has no login to lose may begin a new one. Otherwise the user is asked.
    bool has_no_file() const { return what == why::missing || what == why::damaged; }
    explicit operator bool() const { return what != why::none; }
};
tg_login_end tg_login_end_of(const char* auth_file);

// What it means when Telegram has ended it, on a line. The reason belongs into it.
tg_wording tg_login_end_text(const tg_login_end& end);
