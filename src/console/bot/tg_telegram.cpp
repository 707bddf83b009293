#include "tg_telegram.hpp"

#include <algorithm>
#include <array>

#include "tg_bot_say.hpp"
#include "tg_scan.hpp"
#include "tg_status_word.hpp"

namespace {

constexpr std::string_view path_start = "/bot";

// A member that may be missing. False for text that is no JSON.
bool find(std::string_view json, std::string_view key, std::optional<tg_json_value>& value, tg_json_status& status)
{
    tg_json_value found;
    status = tg_json_object_get(json, key, found);
    if (status == tg_json_status::ok)
        value = found;
    return status == tg_json_status::ok || status == tg_json_status::not_found;
}

}  // namespace

const char* tg_telegram_status_name(tg_telegram_status status)
{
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

tg_telegram_status tg_telegram_build_bot_path(std::string_view token, std::string_view method, std::span<char> buffer,
                                              std::uint32_t& length)
{
    // The path's own letters, its NUL and one more.
    constexpr std::size_t around = 7;
    length = 0;
    const auto ends_path = [](char letter) { return static_cast<unsigned char>(letter) <= ' ' || letter == '\x7F'; };
    if (token.empty() || method.empty() || std::ranges::any_of(token, ends_path))
        return tg_telegram_status::invalid_argument;
    if (buffer.size() < around || token.size() > buffer.size() - around ||
        method.size() > buffer.size() - around - token.size())
        return tg_telegram_status::buffer_too_small;
    char* end = buffer.data();
    for (const std::string_view piece : {path_start, token, std::string_view("/"), method})
        end = std::copy(piece.begin(), piece.end(), end);
    *end = '\0';
    length = static_cast<std::uint32_t>(end - buffer.data());
    return tg_telegram_status::ok;
}

tg_telegram_status tg_telegram_load_token_file(const char* path, std::span<char> buffer, std::uint32_t& length,
                                               tg_file_status& file_status)
{
    length = 0;
    file_status = tg_file_status::ok;
    if (buffer.empty())
        return tg_telegram_status::invalid_argument;
    std::uint32_t size = 0;
    file_status = tg_file_read_text(path, buffer, size);
    if (file_status != tg_file_status::ok)
        return tg_telegram_status::file_error;

    const std::string_view token = tg_trimmed({buffer.data(), size});
    *std::copy(token.begin(), token.end(), buffer.begin()) = '\0';
    length = static_cast<std::uint32_t>(token.size());
    return length > 0 ? tg_telegram_status::ok : tg_telegram_status::invalid_argument;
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
    response.ok = ok->boolean;

    if (!find(json, "description", description, json_status))
        return tg_telegram_status::json_error;
    if (description && description->type != tg_json_type::string)
        return tg_telegram_status::type_mismatch;
    if (description)
        response.description = description->text;

    if (!find(json, "result", response.result, json_status))
        return tg_telegram_status::json_error;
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
