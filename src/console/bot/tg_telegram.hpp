// The Bot API: where it is, what its requests look like, and the envelope of its answers.
#pragma once

#include <optional>
#include <string_view>

#include "tg_file.hpp"
#include "tg_json.hpp"
#include "tg_secret.hpp"

enum class tg_telegram_status {
    ok,
    invalid_argument,
    json_error,
    missing_ok,
    type_mismatch,
    buffer_too_small,
    http_parse_error,
    file_error
};

const char* tg_telegram_status_name(tg_telegram_status status);

const char* tg_telegram_api_host();

// A bot's token, without the blanks around it. `file_status` tells more about a `file_error`.
using tg_telegram_token = tg_secret_text<128>;
[[nodiscard]] tg_telegram_status tg_telegram_load_token_file(const char* path, tg_telegram_token& token,
                                                             tg_file_status& file_status);

// The path holds the token, and so it is never shown. There is none for a token with a blank or a line end in it: what
// stands behind that would be another part of the request.
using tg_telegram_path = tg_secret_text<256>;
[[nodiscard]] tg_telegram_status tg_telegram_build_bot_path(std::string_view token, std::string_view method,
                                                            tg_telegram_path& path);

// Pieces of the answer itself.
struct tg_telegram_response {
    bool ok = false;                              // whether Telegram did what it was asked
    std::optional<std::string_view> description;  // with its escapes
    std::optional<tg_json_value> result;
};

// `json_status` tells more about a `json_error` and about `missing_ok`.
[[nodiscard]] tg_telegram_status tg_telegram_parse_response(std::string_view json, tg_telegram_response& response,
                                                            tg_json_status& json_status);

// On standard output.
void tg_print_telegram_response(const tg_telegram_response& response);
