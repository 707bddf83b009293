// By which pair of values Telegram knows this program: the one in the user's file, or else the
// one that was given when the program was built. They never mix.
#pragma once

#include <cstdio>

#include "tg_secret.hpp"
#include "tg_text.hpp"

// The id is a decimal text, since files and commands hold it so.
struct tg_api_pair {
    tg_plain_text<32> id;
    tg_secret_text<96> hash;
};

// The pair in the file alone. False when it hasn't got both, in this order; then neither is set.
[[nodiscard]] bool tg_mtproto_load_api_credentials_file(const char* path, tg_api_pair& pair);
// The pair to use. False when there is none at all: then the user is told which file to write,
// and the step ends before it connects.
[[nodiscard]] bool tg_mtproto_api_credentials(const char* path, tg_api_pair& pair, std::FILE* out);
// Its id, for requests that need no more.
[[nodiscard]] bool tg_mtproto_load_api_id_file(const char* path, tg_plain_text<32>& id, std::FILE* out);

// Warns of a file with a secret that others can read. `role` is what the file is for.
void tg_mtproto_check_secret_file_permissions(std::string_view role, const char* path, std::FILE* out);
