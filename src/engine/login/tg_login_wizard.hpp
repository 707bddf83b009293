// Logging in by a dialogue on the console: with a QR code where one can be shown, or else with the
// phone number; then with the code and, for some, the cloud password.
#pragma once

#include <cstdio>
#include <string_view>

#include "tg_qr.hpp"

// Shows the codes to scan. Whoever has a screen for them sets it.
struct tg_login_qr_view {
    // Also in the place of an earlier one. False when it can't be shown.
    bool (*show)(const tg_qr_symbol& symbol) = nullptr;
    // Harmless when nothing is shown.
    void (*close)() = nullptr;
};
extern tg_login_qr_view tg_mtproto_login_qr_view;

// Gives an exit status: 0 when somebody is logged in, with the key in the authorization file. That
// file changes as soon as the login begins.
int tg_mtproto_auth_login_wizard_file(std::string_view host, std::string_view port, std::string_view dc_id,
                                      const char* api_file, const char* auth_file, const char* code_hash_file,
                                      std::FILE* out);
