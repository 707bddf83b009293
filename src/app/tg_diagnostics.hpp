// Tests of the program's surroundings, run from a Shell without signing in. Each prints plain
// English lines on standard output and gives the exit status: 0, or 2 for a failure.
#pragma once

#include <string_view>

int tg_diagnostics_net_test(std::string_view host, std::string_view port);
int tg_diagnostics_http_test(std::string_view host, std::string_view port, std::string_view path);
int tg_diagnostics_https_test(std::string_view host, std::string_view port, std::string_view path);

int tg_diagnostics_rng_test();
int tg_diagnostics_tls_status();

int tg_diagnostics_json_test(std::string_view json, std::string_view field);
int tg_diagnostics_telegram_json_test(std::string_view json);
int tg_diagnostics_telegram_path_test(std::string_view token, std::string_view method);

// Whether the Bot API can be used: its token file and the way to its host.
int tg_diagnostics_telegram_preflight(const char* token_file);
// Its steps before and after the request. A missing token file is no failure.
int tg_diagnostics_preflight_token(const char* token_file);
int tg_diagnostics_preflight_answer(std::string_view answer);
