// The three calls to the Bot API that the program makes, and the updates that one of them brings.
// Whoever writes to the bot appears there first.
#pragma once

#include "tg_http.hpp"
#include "tg_telegram.hpp"
#include "tg_text.hpp"

enum class tg_bot_status {
    ok,
    invalid_argument,
    token_error,
    path_error,
    https_error,
    telegram_error,
    body_error,
    update_error
};

const char* tg_bot_status_name(tg_bot_status status);

// What came of a call. Behind the status, each layer tells more about a failure of its own.
struct tg_bot_call_result {
    std::string_view method;
    tg_bot_status status = tg_bot_status::ok;
    tg_file_status file_status = tg_file_status::ok;
    tg_telegram_status telegram_status = tg_telegram_status::ok;
    tg_http_result https = {};
    tg_http_parse_status http_parse_status = tg_http_parse_status::ok;
    tg_json_status json_status = tg_json_status::ok;

    int http_status_code = 0;
    tg_telegram_response response = {};  // pieces of the answer
    tg_http_answer answer{16 * 1024 * 1024};

    // Whether Telegram did what it was asked. A status of `ok` only says that it answered.
    bool is_done() const
    {
        return status == tg_bot_status::ok && http_status_code >= 200 && http_status_code < 300 && response.ok;
    }
};

[[nodiscard]] tg_bot_call_result tg_bot_get_me_from_token_file(const char* token_file);
// The updates from this one on, by the number in decimal; Telegram forgets those before it. Without
// an offset, all that are waiting.
[[nodiscard]] tg_bot_call_result tg_bot_get_updates_from_token_file(const char* token_file, std::string_view offset);
// The text is UTF-8.
[[nodiscard]] tg_bot_call_result tg_bot_send_message_from_token_file(const char* token_file, std::string_view chat_id,
                                                                     std::string_view text);

// --- updates ---

enum class tg_bot_message_kind { none, text, command, photo, sticker, document, unsupported };

const char* tg_bot_message_kind_name(tg_bot_message_kind kind);

// Numbers stay as they were written: they may be longer than any that the program counts with.
using tg_bot_number = tg_plain_text<32>;

struct tg_bot_update_summary {
    tg_bot_number update_id;
    // The others are of the message, when the update brings one.
    tg_bot_message_kind kind = tg_bot_message_kind::none;
    tg_bot_number chat_id;
    tg_bot_number date;                    // in seconds since 1970; may be empty
    tg_utf8_text<128> sender;              // the username or else the first name; may be empty
    std::optional<std::string_view> text;  // a piece of the answer, with its escapes

    bool has_message() const { return kind != tg_bot_message_kind::none; }
};

// Counted from 0; nothing behind the last one.
[[nodiscard]] tg_bot_status tg_bot_get_updates_at(const tg_bot_call_result& call, std::uint32_t index,
                                                  std::optional<tg_bot_update_summary>& update);
// The number that asks for what comes after an update.
[[nodiscard]] tg_bot_status tg_bot_update_next_offset(const tg_bot_update_summary& update, tg_bot_number& offset);

// --- a step of the calls ---

using tg_bot_message_body = tg_plain_text<2048>;
[[nodiscard]] tg_bot_status tg_bot_build_send_message_body(std::string_view chat_id, std::string_view text,
                                                           tg_bot_message_body& body);
