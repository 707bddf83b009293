// The Bot API: where it is, what its requests look like, and the envelope of its answers.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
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

// The path holds the bot's token: it is never shown, and its buffer is wiped after use. It
// ends in a NUL, which `length` doesn't count. What stands behind a blank or a line end in a token would be
// another part of the request, so there are none.
[[nodiscard]] tg_telegram_status tg_telegram_build_bot_path(std::string_view token, std::string_view method,
                                                            std::span<char> buffer, std::uint32_t& length);

// Reads a bot's token, without the blanks around it. `file_status` tells more about a
// `file_error`. The buffer is for the caller to wipe, also after a failure.
[[nodiscard]] tg_telegram_status tg_telegram_load_token_file(const char* path, std::span<char> buffer,
                                                             std::uint32_t& length, tg_file_status& file_status);

// Both steps, for one call. It forgets the token when it goes.
class tg_telegram_token_path {
public:
    tg_telegram_token_path() = default;
    tg_telegram_token_path(const tg_telegram_token_path&) = delete;
    tg_telegram_token_path& operator=(const tg_telegram_token_path&) = delete;
    ~tg_telegram_token_path() { tg_wipe(this, sizeof *this); }

    [[nodiscard]] tg_telegram_status load_token(const char* file, tg_file_status& file_status)
    {
        return tg_telegram_load_token_file(file, token_, token_length, file_status);
    }
    [[nodiscard]] tg_telegram_status build(std::string_view method)
    {
        return tg_telegram_build_bot_path({token_.data(), token_length}, method, path_, length);
    }
    std::string_view view() const { return {path_.data(), length}; }
    std::string_view token() const { return {token_.data(), token_length}; }

    std::uint32_t token_length = 0;
    std::uint32_t length = 0;

private:
    std::array<char, 128> token_{};
    std::array<char, 256> path_{};
};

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
