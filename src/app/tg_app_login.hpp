// How a login in the console ends: its new key takes the place of the account's old one.
#pragma once

// A login writes its new authorization here, so that one that fails leaves the old one alone.
inline constexpr const char* tg_app_login_key_file = "data/telegram-login.bin";

// Two logins in one drawer would take each other's key away: each belongs into the life of a `tg_file_turn`
// with this file.
inline constexpr const char* tg_app_login_turn_file = "data/telegram-login.turn";

// To be called after a login that succeeded. When the authorization file can't be replaced it
// stays as it was, and the user is told what to do.
[[nodiscard]] bool tg_app_login_key_to_auth(const char* auth_file);
