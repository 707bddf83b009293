// Values to bytes and back, as the schema has it. Whatever the schema doesn't allow is an
// `error` that names the place: an unknown constructor, a wrong type, a flag without a
// meaning, a text that isn't UTF-8, padding that isn't zero, bytes left over.
#pragma once

#include <string>
#include <string_view>

#include "tl_schema.hpp"
#include "tl_value.hpp"

namespace tl {

inline constexpr std::uint32_t vector_id = 0x1cb5c415;

// A call or an object, alone in its bytes.
value decode(std::string_view bytes);
// Something of a known type, such as a method's result.
value decode(std::string_view bytes, const type& wanted);
// Takes a call or an object away from the beginning of the bytes.
value decode_next(std::string_view& bytes);

// Fields that are left out are zero, empty or false; an object that is needed must be there.
std::string encode(const value& what);
std::string encode(const value& what, const type& wanted);

// Pieces of the wire protocol that no definition describes.
std::string encode_int(std::uint32_t number);
std::string encode_long(std::uint64_t number);
std::uint32_t decode_int(std::string_view bytes);
std::uint64_t decode_long(std::string_view bytes);

}  // namespace tl
