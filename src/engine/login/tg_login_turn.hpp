// What keeps an account's old login until a new one has succeeded: its key is written to a file of its own,
// which takes the place of the old authorization at the end (`tg_file_move`).
#pragma once

#include "tg_file.hpp"

inline constexpr const char* tg_login_key_file = "data/telegram-login.bin";

// Two logins in one drawer would take each other's key away. So each lives in a turn, from its first step until
// its key is in its place.
class [[nodiscard]] tg_login_turn : public tg_file_turn {
public:
    tg_login_turn();
};

// Whether there is a place for a login's file, and room for it: better known before the service sends a code.
[[nodiscard]] bool tg_login_can_be_saved(const char* path);
