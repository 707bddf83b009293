// Finds values in JSON text without building a tree: what it finds are pieces of the text
// itself, and only strings that a caller wants to read are decoded.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>

enum class tg_json_status { ok, invalid_argument, invalid_json, not_found, type_mismatch, buffer_too_small };

const char* tg_json_status_name(tg_json_status status);

enum class tg_json_type { null, boolean, number, string, object, array };

const char* tg_json_value_type_name(tg_json_type type);

struct tg_json_value {
    tg_json_type type = tg_json_type::null;
    // A string comes without its quotes and with its escapes, everything else as it stands.
    std::string_view text;
    bool boolean = false;
};

// A member of the object that the text is. Keys are compared as they are written, and the
// first one counts.
[[nodiscard]] tg_json_status tg_json_object_get(std::string_view json, std::string_view key, tg_json_value& value);
// An element of the array that the text is, counted from 0.
[[nodiscard]] tg_json_status tg_json_array_get(std::string_view json, std::uint32_t index, tg_json_value& value);
[[nodiscard]] tg_json_status tg_json_array_first(std::string_view json, tg_json_value& value);

// These copy into a buffer that gets a NUL, too; `length` doesn't count it.
[[nodiscard]] tg_json_status tg_json_object_get_string_copy(std::string_view json, std::string_view key,
                                                            std::span<char> buffer, std::uint32_t& length);
[[nodiscard]] tg_json_status tg_json_object_get_number_copy(std::string_view json, std::string_view key,
                                                            std::span<char> buffer, std::uint32_t& length);
[[nodiscard]] tg_json_status tg_json_object_get_bool(std::string_view json, std::string_view key, bool& value);

// What a string says, in UTF-8. A buffer that is too small holds what fitted.
[[nodiscard]] tg_json_status tg_json_string_decode(std::string_view text, std::span<char> buffer,
                                                   std::uint32_t& length);
