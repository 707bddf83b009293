#include "tg_json.hpp"

#include <algorithm>
#include <array>
#include <charconv>
#include <optional>

#include "tg_charset.hpp"
#include "tg_scan.hpp"
#include "tg_status_word.hpp"

namespace {

constexpr std::string_view escape_letters = "\"\\/bfnrt";
constexpr std::string_view escape_meanings = "\"\\/\b\f\n\r\t";

bool is_control(char byte)
{
    return static_cast<unsigned char>(byte) < 0x20;
}

// All scans below take what they read from the front of `rest`, and give false for what is
// no JSON.

void skip_blanks(std::string_view& rest)
{
    tg_skip_all(rest, "\t\n\r ");
}

bool take(std::string_view& rest, char wanted)
{
    skip_blanks(rest);
    const bool found = rest.starts_with(wanted);
    rest.remove_prefix(found ? 1 : 0);
    return found;
}

// The four digits of a \u escape.
std::optional<std::uint16_t> tg_json_decode_hex4(std::string_view& rest)
{
    const char* const end = rest.data() + std::min<std::size_t>(rest.size(), 4);
    std::uint16_t unit = 0;
    if (rest.size() < 4 || std::from_chars(rest.data(), end, unit, 16).ptr != end)
        return std::nullopt;
    rest.remove_prefix(4);
    return unit;
}

// What an escape stands for, as a unit of UTF-16. Its backslash is taken already.
std::optional<std::uint16_t> take_escape(std::string_view& rest)
{
    const std::size_t place = rest.empty() ? std::string_view::npos : escape_letters.find(rest.front());
    const bool is_unit = rest.starts_with('u');
    if (place == std::string_view::npos && !is_unit)
        return std::nullopt;
    rest.remove_prefix(1);
    return is_unit ? tg_json_decode_hex4(rest) : static_cast<std::uint16_t>(escape_meanings[place]);
}

// Characters beyond 16 bits are two escapes in a row.
std::optional<char32_t> take_escaped_character(std::string_view& rest)
{
    const std::optional<std::uint16_t> unit = take_escape(rest);
    if (!unit || *unit < 0xD800 || *unit > 0xDBFF)
        return unit;
    if (!rest.starts_with("\\u"))
        return std::nullopt;
    rest.remove_prefix(2);
    const std::optional<std::uint16_t> low = tg_json_decode_hex4(rest);
    if (!low || *low < 0xDC00 || *low > 0xDFFF)
        return std::nullopt;
    return 0x10000 + (char32_t{*unit} - 0xD800) * 0x400 + (char32_t{*low} - 0xDC00);
}

// From the opening quote to the closing one.
bool tg_json_scan_string(std::string_view& rest, std::string_view& content)
{
    if (!take(rest, '"'))
        return false;
    const std::string_view start = rest;
    while (!rest.empty() && !is_control(rest.front())) {
        const char byte = rest.front();
        rest.remove_prefix(1);
        if (byte == '"') {
            content = start.substr(0, start.size() - rest.size() - 1);
            return true;
        }
        if (byte == '\\' && !take_escape(rest))
            return false;
    }
    return false;
}

// From the opening bracket to its closing one. What is between them isn't looked at, except
// that brackets in strings don't count.
bool tg_json_scan_container(std::string_view& rest, std::string_view& content)
{
    const std::string_view start = rest;
    const char opening = rest.front();
    const char closing = opening == '{' ? '}' : ']';
    std::uint32_t depth = 0;
    while (!rest.empty()) {
        const char byte = rest.front();
        if (byte == '"') {
            if (!tg_json_scan_string(rest, content))
                return false;
            continue;
        }
        rest.remove_prefix(1);
        if (byte == opening)
            ++depth;
        if (byte == closing && --depth == 0) {
            content = start.substr(0, start.size() - rest.size());
            return true;
        }
    }
    return false;
}

// 0 for what is no number. Digits behind a leading zero don't belong to it.
std::size_t number_length(std::string_view text)
{
    std::size_t end = text.starts_with('-') ? 1 : 0;
    const auto is_at_end = [&](std::string_view any_of) {
        return end < text.size() && any_of.find(text[end]) != std::string_view::npos;
    };
    const auto take_digits = [&] {
        const std::size_t start = end;
        while (is_at_end("0123456789"))
            ++end;
        return end > start;
    };
    if (is_at_end("0"))
        ++end;
    else if (!take_digits())
        return 0;
    if (is_at_end(".")) {
        ++end;
        if (!take_digits())
            return 0;
    }
    if (is_at_end("eE")) {
        ++end;
        if (is_at_end("+-"))
            ++end;
        if (!take_digits())
            return 0;
    }
    return end;
}

bool take_text(std::string_view& rest, std::size_t length, tg_json_value& value)
{
    value.text = rest.substr(0, length);
    rest.remove_prefix(length);
    return length > 0;
}

bool take_literal(std::string_view& rest, std::string_view literal, tg_json_value& value)
{
    return take_text(rest, rest.starts_with(literal) ? literal.size() : 0, value);
}

bool tg_json_scan_value(std::string_view& rest, tg_json_value& value)
{
    value = {};
    skip_blanks(rest);
    switch (rest.empty() ? '\0' : rest.front()) {
        case '"':
            value.type = tg_json_type::string;
            return tg_json_scan_string(rest, value.text);
        case '{':
            value.type = tg_json_type::object;
            return tg_json_scan_container(rest, value.text);
        case '[':
            value.type = tg_json_type::array;
            return tg_json_scan_container(rest, value.text);
        case 't':
            value.type = tg_json_type::boolean;
            value.boolean = true;
            return take_literal(rest, "true", value);
        case 'f':
            value.type = tg_json_type::boolean;
            return take_literal(rest, "false", value);
        case 'n':
            return take_literal(rest, "null", value);
        default:
            value.type = tg_json_type::number;
            return take_text(rest, number_length(rest), value);
    }
}

tg_json_status object_get(std::string_view json, std::string_view key, tg_json_type type, tg_json_value& value)
{
    const tg_json_status status = tg_json_object_get(json, key, value);
    return status == tg_json_status::ok && value.type != type ? tg_json_status::type_mismatch : status;
}

}  // namespace

const char* tg_json_status_name(tg_json_status status)
{
    static constexpr std::array words{"ok",        "invalid-argument", "invalid-json",
                                      "not-found", "type-mismatch",    "buffer-too-small"};
    return tg_status_word(std::span(words), status);
}

const char* tg_json_value_type_name(tg_json_type type)
{
    static constexpr std::array words{"null", "bool", "number", "string", "object", "array"};
    return tg_status_word(std::span(words), type);
}

tg_json_status tg_json_object_get(std::string_view json, std::string_view key, tg_json_value& value)
{
    value = {};
    if (!take(json, '{'))
        return tg_json_status::invalid_json;
    // A comma before the closing bracket is let pass.
    while (!take(json, '}')) {
        std::string_view name;
        if (!tg_json_scan_string(json, name) || !take(json, ':') || !tg_json_scan_value(json, value))
            return tg_json_status::invalid_json;
        if (name == key)
            return tg_json_status::ok;
        if (!take(json, ',') && !json.starts_with('}'))
            return tg_json_status::invalid_json;
    }
    return tg_json_status::not_found;
}

tg_json_status tg_json_array_get(std::string_view json, std::uint32_t index, tg_json_value& value)
{
    value = {};
    if (!take(json, '['))
        return tg_json_status::invalid_json;
    if (take(json, ']'))
        return tg_json_status::not_found;
    while (tg_json_scan_value(json, value)) {
        if (index-- == 0)
            return tg_json_status::ok;
        if (take(json, ']'))
            return tg_json_status::not_found;
        if (!take(json, ','))
            return tg_json_status::invalid_json;
    }
    return tg_json_status::invalid_json;
}

tg_json_status tg_json_array_first(std::string_view json, tg_json_value& value)
{
    return tg_json_array_get(json, 0, value);
}

tg_json_status tg_json_object_get_string_copy(std::string_view json, std::string_view key, std::span<char> buffer,
                                              std::uint32_t& length)
{
    tg_json_value value;
    const tg_json_status status = object_get(json, key, tg_json_type::string, value);
    return status == tg_json_status::ok ? tg_json_string_decode(value.text, buffer, length) : status;
}

tg_json_status tg_json_object_get_number_copy(std::string_view json, std::string_view key, std::span<char> buffer,
                                              std::uint32_t& length)
{
    tg_json_value value;
    const tg_json_status status = object_get(json, key, tg_json_type::number, value);
    if (status != tg_json_status::ok)
        return status;
    if (value.text.size() >= buffer.size())
        return tg_json_status::buffer_too_small;
    *std::copy(value.text.begin(), value.text.end(), buffer.begin()) = '\0';
    length = static_cast<std::uint32_t>(value.text.size());
    return tg_json_status::ok;
}

tg_json_status tg_json_object_get_bool(std::string_view json, std::string_view key, bool& value)
{
    tg_json_value found;
    const tg_json_status status = object_get(json, key, tg_json_type::boolean, found);
    if (status == tg_json_status::ok)
        value = found.boolean;
    return status;
}

tg_json_status tg_json_string_decode(std::string_view text, std::span<char> buffer, std::uint32_t& length)
{
    if (buffer.empty())
        return tg_json_status::invalid_argument;
    std::size_t used = 0;
    buffer[0] = '\0';
    while (!text.empty()) {
        std::array<char, 5> piece{text.front()};
        std::size_t count = is_control(text.front()) ? 0 : 1;
        text.remove_prefix(1);
        if (piece[0] == '\\') {
            const std::optional<char32_t> character = take_escaped_character(text);
            count = character ? tg_charset_utf8_put(*character, piece) : 0;
        }
        if (count == 0)
            return tg_json_status::invalid_json;
        for (std::size_t i = 0; i < count; ++i) {
            if (used + 1 >= buffer.size())
                return tg_json_status::buffer_too_small;
            buffer[used++] = piece[i];
            buffer[used] = '\0';
        }
    }
    length = static_cast<std::uint32_t>(used);
    return tg_json_status::ok;
}
