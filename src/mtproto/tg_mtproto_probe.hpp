// Commands for developers that try the protocol engine without an account: two talk to a data
// centre, two time the cryptography on this machine. They write nothing to disk and keep no
// key. Each gives the program's result: 0, or 2 when something failed.
#pragma once

#include <cstdio>
#include <string_view>

// The first question of a key exchange alone.
int tg_mtproto_req_pq_probe(std::string_view host, std::string_view port, std::FILE* out);
// A whole key exchange, and a ping that is encrypted with the new key.
int tg_mtproto_req_dh_probe(std::string_view host, std::string_view port, std::string_view dc_id, std::FILE* out);

int tg_mtproto_2fa_bench(std::FILE* out);
int tg_mtproto_crypto_bench(std::FILE* out);
