#include "tg_bot.hpp"

#include <algorithm>
#include <array>

#include "tg_format.hpp"
#include "tg_status_word.hpp"

namespace {

constexpr const char* https_port = "443";

bool is_digits(std::string_view text)
{
    return text.find_first_not_of("0123456789") == text.npos;
}

tg_bot_status tg_bot_parse_http_response(tg_bot_call_result& result)
{
    tg_http_response http;
    result.http_parse_status = tg_http_parse_response(result.answer.text(), http);
    result.http_status_code = http.status_code;
    result.telegram_status = result.http_parse_status == tg_http_parse_status::ok
                                 ? tg_telegram_parse_response(http.body, result.response, result.json_status)
                                 : tg_telegram_status::http_parse_error;
    return result.telegram_status == tg_telegram_status::ok ? tg_bot_status::ok : tg_bot_status::telegram_error;
}

// A call without a body is a GET.
tg_bot_status call(const char* token_file, std::string_view query, std::string_view body, tg_bot_call_result& result)
{
    tg_telegram_token token;
    tg_telegram_path path;
    result.telegram_status = tg_telegram_load_token_file(token_file, token, result.file_status);
    if (result.telegram_status != tg_telegram_status::ok)
        return tg_bot_status::token_error;
    tg_plain_text<64> method(result.method);
    result.telegram_status =
        method.append(query) ? tg_telegram_build_bot_path(token, method, path) : tg_telegram_status::buffer_too_small;
    if (result.telegram_status != tg_telegram_status::ok)
        return tg_bot_status::path_error;

    const char* const host = tg_telegram_api_host();
    result.https = body.empty() ? tg_https_get(host, https_port, path, result.answer)
                                : tg_https_post(host, https_port, path, "application/json", body, result.answer);
    // One without a colon is none that Telegram gave, and could be any word of the answer.
    if (token.view().find(':') != std::string_view::npos)
        result.answer.blot_out(token);
    return result.https.status == tg_http_status::ok ? tg_bot_parse_http_response(result) : tg_bot_status::https_error;
}

// As JSON has it, with its quotes. False when it doesn't fit.
bool tg_bot_append_json_string(tg_bot_message_body& body, std::string_view text)
{
    const auto append = [&body](char letter) {
        constexpr std::string_view with_names = "\"\\\n\r\t";
        constexpr std::string_view names = "\"\\nrt";
        const std::size_t place = with_names.find(letter);
        tg_plain_text<8> piece(std::string_view(&letter, 1));
        if (place != with_names.npos)
            tg_format(piece, "\\%c", names[place]);
        else if (static_cast<unsigned char>(letter) < 0x20)
            tg_format(piece, "\\u%04x", letter);
        return body.append(piece);
    };
    return body.append("\"") && std::ranges::all_of(text, append) && body.append("\"");
}

// Whether it is a number, which is then copied.
bool take_number(std::string_view json, std::string_view key, tg_bot_number& number)
{
    std::array<char, tg_bot_number::capacity() + 1> digits;
    std::uint32_t length = 0;
    if (tg_json_object_get_number_copy(json, key, digits, length) != tg_json_status::ok)
        return false;
    number = std::string_view(digits.data(), length);
    return true;
}

// A member that is there and of this type.
std::optional<std::string_view> find(std::string_view json, std::string_view key, tg_json_type type)
{
    tg_json_value value;
    const bool is_found = tg_json_object_get(json, key, value) == tg_json_status::ok && value.type == type;
    return is_found ? std::optional(value.text) : std::nullopt;
}

void take_sender(std::string_view message, tg_bot_update_summary& update)
{
    const std::optional<std::string_view> from = find(message, "from", tg_json_type::object);
    for (const std::string_view key : {"username", "first_name"}) {
        // A long name is cut.
        std::array<char, 512> name;
        std::uint32_t length = 0;
        const tg_json_status status =
            from ? tg_json_object_get_string_copy(*from, key, name, length) : tg_json_status::not_found;
        if (status == tg_json_status::ok)
            update.sender = std::string_view(name.data(), length);
        if (status != tg_json_status::not_found)
            return;
    }
}

tg_bot_message_kind kind_without_text(std::string_view message)
{
    using kind = tg_bot_message_kind;
    return find(message, "photo", tg_json_type::array)       ? kind::photo
           : find(message, "sticker", tg_json_type::object)  ? kind::sticker
           : find(message, "document", tg_json_type::object) ? kind::document
                                                             : kind::unsupported;
}

bool take_message(std::string_view message, tg_bot_update_summary& update)
{
    (void)take_number(message, "date", update.date);
    const std::optional<std::string_view> chat = find(message, "chat", tg_json_type::object);
    if (!chat || !take_number(*chat, "id", update.chat_id))
        return false;
    take_sender(message, update);

    tg_json_value text;
    const tg_json_status status = tg_json_object_get(message, "text", text);
    if (status == tg_json_status::not_found) {
        update.kind = kind_without_text(message);
        return true;
    }
    if (status != tg_json_status::ok || text.type != tg_json_type::string)
        return false;
    update.text = text.text;
    update.kind = text.text.starts_with('/') ? tg_bot_message_kind::command : tg_bot_message_kind::text;
    return true;
}

bool take_update(std::string_view json, tg_bot_update_summary& update)
{
    tg_json_value message;
    if (!take_number(json, "update_id", update.update_id))
        return false;
    const tg_json_status status = tg_json_object_get(json, "message", message);
    return status == tg_json_status::not_found ||
           (status == tg_json_status::ok && message.type == tg_json_type::object && take_message(message.text, update));
}

}  // namespace

const char* tg_bot_status_name(tg_bot_status status)
{
    static constexpr std::array words{"ok",          "invalid-argument", "token-error", "path-error",
                                      "https-error", "telegram-error",   "body-error",  "update-error"};
    return tg_status_word(std::span(words), status);
}

const char* tg_bot_message_kind_name(tg_bot_message_kind kind)
{
    static constexpr std::array words{"none", "text", "command", "photo", "sticker", "document", "unsupported"};
    return tg_status_word(std::span(words), kind);
}

tg_bot_call_result tg_bot_get_me_from_token_file(const char* token_file)
{
    tg_bot_call_result result{.method = "getMe"};
    result.status = call(token_file, "", "", result);
    return result;
}

tg_bot_call_result tg_bot_get_updates_from_token_file(const char* token_file, std::string_view offset)
{
    tg_bot_call_result result{.method = "getUpdates"};
    tg_plain_text<64> query;
    if (!offset.empty())
        tg_format(query, "?offset=%s", offset);
    result.status = is_digits(offset) ? call(token_file, query, "", result) : tg_bot_status::invalid_argument;
    return result;
}

tg_bot_call_result tg_bot_send_message_from_token_file(const char* token_file, std::string_view chat_id,
                                                       std::string_view text)
{
    tg_bot_call_result result{.method = "sendMessage"};
    tg_bot_message_body body;
    result.status = tg_bot_build_send_message_body(chat_id, text, body);
    if (result.status == tg_bot_status::ok)
        result.status = call(token_file, "", body, result);
    return result;
}

tg_bot_status tg_bot_get_updates_at(const tg_bot_call_result& call, std::uint32_t index,
                                    std::optional<tg_bot_update_summary>& update)
{
    update.reset();
    if (!call.response.result || call.response.result->type != tg_json_type::array)
        return tg_bot_status::update_error;
    tg_json_value element;
    const tg_json_status status = tg_json_array_get(call.response.result->text, index, element);
    if (status == tg_json_status::not_found)
        return tg_bot_status::ok;
    update.emplace();
    const bool is_good =
        status == tg_json_status::ok && element.type == tg_json_type::object && take_update(element.text, *update);
    return is_good ? tg_bot_status::ok : tg_bot_status::update_error;
}

tg_bot_status tg_bot_update_next_offset(const tg_bot_update_summary& update, tg_bot_number& offset)
{
    offset.clear();
    const std::string_view id = update.update_id;
    if (id.empty() || !is_digits(id))
        return tg_bot_status::invalid_argument;
    // The last digit that isn't a nine grows by one, and the nines behind it start again.
    const std::size_t behind = id.find_last_not_of('9') + 1;
    const char grown = behind > 0 ? static_cast<char>(id[behind - 1] + 1) : '1';
    bool fits = offset.append(id.substr(0, behind > 0 ? behind - 1 : 0)) && offset.append({&grown, 1});
    for (std::size_t i = behind; i < id.size(); ++i)
        fits = fits && offset.append("0");
    return fits ? tg_bot_status::ok : tg_bot_status::body_error;
}

tg_bot_status tg_bot_build_send_message_body(std::string_view chat_id, std::string_view text, tg_bot_message_body& body)
{
    body.clear();
    if (chat_id.empty())
        return tg_bot_status::invalid_argument;
    const bool fits = body.append("{\"chat_id\":") && tg_bot_append_json_string(body, chat_id) &&
                      body.append(",\"text\":") && tg_bot_append_json_string(body, text) && body.append("}");
    return fits ? tg_bot_status::ok : tg_bot_status::body_error;
}
