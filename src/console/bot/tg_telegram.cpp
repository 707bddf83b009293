/*
 * Builds the request path for a bot's method and takes the envelope of an answer apart. The token
 * that was read from its file goes into the path, and the text of an answer goes through the
 * parser into a response that can be printed. That response holds views into the text, so the text
 * has to outlive it. Failures come back as a status, with the file's or the JSON status beside it
 * for the details.
 */
#include "tg_telegram.hpp"

#include <algorithm>
#include <array>

#include "tg_bot_say.hpp"
#include "tg_scan.hpp"
#include "tg_status_word.hpp"

namespace {

// A member that may be missing. False for text that is no JSON.
bool find(std::string_view json, std::string_view key, std::optional<tg_json_value>& value, tg_json_status& status)
{
    tg_json_value found;
    status = tg_json_object_get(json, key, found);
    if (status == tg_json_status::ok)
        value = found;
    // A missing member is a success here, so the caller must look at `value` as well, which is
    // then left as it was.
    return status == tg_json_status::ok || status == tg_json_status::not_found;
}

}  // namespace

const char* tg_telegram_status_name(tg_telegram_status status)
{
    // The words stand in the order of the enum's values, one for each.
    static constexpr std::array words{"ok",
                                      "invalid-argument",
                                      "json-error",
                                      "missing-ok",
                                      "type-mismatch",
                                      "buffer-too-small",
                                      "http-parse-error",
                                      "file-error"};
    return tg_status_word(std::span(words), status);
}

const char* tg_telegram_api_host()
{
    return "api.telegram.org";
}

tg_telegram_status tg_telegram_build_bot_path(std::string_view token, std::string_view method, tg_telegram_path& path)
{
    path.clear();
    // The cast matters where char is signed: a byte from 0x80 up would be negative there and count
    // as a blank.
    const auto ends_path = [](char letter) { return static_cast<unsigned char>(letter) <= ' ' || letter == '\x7F'; };
    if (token.empty() || method.empty() || std::ranges::any_of(token, ends_path))
        return tg_telegram_status::invalid_argument;
    for (const std::string_view piece : {std::string_view("/bot"), token, std::string_view("/"), method})
        path.append(piece);
    // Of one that fills its room, something may be missing.
    return path.size() < path.capacity() ? tg_telegram_status::ok : tg_telegram_status::buffer_too_small;
}

tg_telegram_status tg_telegram_load_token_file(const char* path, tg_telegram_token& token, tg_file_status& file_status)
{
    file_status = tg_file_read_text(path, token);
    if (file_status != tg_file_status::ok)
        return tg_telegram_status::file_error;
    token = tg_trimmed(token);
    return token.empty() ? tg_telegram_status::invalid_argument : tg_telegram_status::ok;
}

tg_telegram_status tg_telegram_parse_response(std::string_view json, tg_telegram_response& response,
                                              tg_json_status& json_status)
{
    response = {};
    std::optional<tg_json_value> ok;
    std::optional<tg_json_value> description;
    if (!find(json, "ok", ok, json_status))
        return tg_telegram_status::json_error;
    if (!ok)
        return tg_telegram_status::missing_ok;
    if (ok->type != tg_json_type::boolean)
        return tg_telegram_status::type_mismatch;
    // An error after this leaves a response that is partly filled: a description that is a number
    // gives type_mismatch with `ok` already set.
    response.ok = ok->boolean;

    if (!find(json, "description", description, json_status))
        return tg_telegram_status::json_error;
    if (description && description->type != tg_json_type::string)
        return tg_telegram_status::type_mismatch;
    if (description)
        response.description = description->text;

    if (!find(json, "result", response.result, json_status))
        return tg_telegram_status::json_error;
    // Without a description or a result the lookup has left not_found behind, though the answer as
    // a whole is fine.
    json_status = tg_json_status::ok;
    return tg_telegram_status::ok;
}

void tg_print_telegram_response(const tg_telegram_response& response)
{
    tg_bot_say("telegram ok: %s\n", response.ok ? "true" : "false");
    if (response.description)
        tg_bot_say("telegram description: %s\n", *response.description);
    if (!response.result)
        return;
    tg_bot_say("telegram result type: %s\n", tg_json_value_type_name(response.result->type));
    if (response.result->type != tg_json_type::null)
        tg_bot_say("telegram result: %s\n", response.result->text);
}
