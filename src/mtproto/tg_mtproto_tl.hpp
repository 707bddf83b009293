// Telegram's TL serialisation over a buffer of the caller's. Nothing is allocated or copied
// on the way in, and a write that doesn't fit changes nothing.
//
// `tg_mtproto_tl_write` and `tg_mtproto_tl_read` take any number of values, each by its type:
//
//   std::uint32_t, std::int32_t   int
//   std::uint64_t                 long
//   bool                          boolTrue or boolFalse
//   std::string_view              string
//   tg_bytes_in                   bytes
//   bytes of a fixed number       int128, int256: as they stand
//   tg_tl_raw                     bytes of any number, as they stand (writing only)
//   tg_tl_list                    a vector of such values (writing only)
//   std::optional                 the value, or nothing at all (writing only)
//   tg_tl_is                      a constructor that must be there (reading only)
//
// They stop at the first value that fails and take back what they did. A type joins in with a
// `tg_tl_put` or `tg_tl_take` of its own.
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <string_view>

#include "tg_bytes.hpp"

enum class tg_mtproto_tl_status { ok, invalid_argument, buffer_too_small, truncated, invalid_data };

const char* tg_mtproto_tl_status_name(tg_mtproto_tl_status status);

struct tg_mtproto_tl_writer {
    tg_bytes_out buffer;
    std::uint32_t length = 0;

    tg_bytes_in written() const { return buffer.first(length); }
    std::uint32_t room() const { return static_cast<std::uint32_t>(buffer.size()) - length; }
};

struct tg_mtproto_tl_reader {
    tg_bytes_in data;
    std::uint32_t position = 0;

    tg_bytes_in rest() const { return data.subspan(position); }
};

struct tg_tl_raw {
    tg_bytes_in bytes;
};

template <class value>
struct tg_tl_list {
    std::span<const value> values;
};

struct tg_tl_is {
    std::uint32_t constructor;
};

inline constexpr std::uint32_t tg_tl_bool_true = 0x997275b5;
inline constexpr std::uint32_t tg_tl_bool_false = 0xbc799737;
inline constexpr std::uint32_t tg_tl_vector = 0x1cb5c415;

// --- one value at a time ---

[[nodiscard]] tg_mtproto_tl_status tg_mtproto_tl_write_u8(tg_mtproto_tl_writer& out, std::uint8_t value);
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_tl_write_u32(tg_mtproto_tl_writer& out, std::uint32_t value);
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_tl_write_u64(tg_mtproto_tl_writer& out, std::uint64_t value);
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_tl_write_raw(tg_mtproto_tl_writer& out, tg_bytes_in bytes);
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_tl_write_bytes(tg_mtproto_tl_writer& out, tg_bytes_in bytes);

[[nodiscard]] tg_mtproto_tl_status tg_mtproto_tl_read_u32(tg_mtproto_tl_reader& in, std::uint32_t& value);
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_tl_read_u64(tg_mtproto_tl_reader& in, std::uint64_t& value);
// What these two give points into the data that is read.
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_tl_read_raw(tg_mtproto_tl_reader& in, std::uint32_t count,
                                                          tg_bytes_in& bytes);
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_tl_read_bytes(tg_mtproto_tl_reader& in, tg_bytes_in& bytes);

// --- each value by its type ---

inline tg_mtproto_tl_status tg_tl_put(tg_mtproto_tl_writer& out, std::uint32_t value)
{
    return tg_mtproto_tl_write_u32(out, value);
}
inline tg_mtproto_tl_status tg_tl_put(tg_mtproto_tl_writer& out, std::int32_t value)
{
    return tg_mtproto_tl_write_u32(out, static_cast<std::uint32_t>(value));
}
inline tg_mtproto_tl_status tg_tl_put(tg_mtproto_tl_writer& out, std::uint64_t value)
{
    return tg_mtproto_tl_write_u64(out, value);
}
inline tg_mtproto_tl_status tg_tl_put(tg_mtproto_tl_writer& out, bool value)
{
    return tg_mtproto_tl_write_u32(out, value ? tg_tl_bool_true : tg_tl_bool_false);
}
inline tg_mtproto_tl_status tg_tl_put(tg_mtproto_tl_writer& out, std::string_view value)
{
    return tg_mtproto_tl_write_bytes(out, tg_bytes_of(value));
}
inline tg_mtproto_tl_status tg_tl_put(tg_mtproto_tl_writer& out, const char* value)
{
    return tg_tl_put(out, std::string_view(value));
}
// Any other pointer would be taken for a truth value.
template <class other>
tg_mtproto_tl_status tg_tl_put(tg_mtproto_tl_writer& out, const other* value) = delete;
inline tg_mtproto_tl_status tg_tl_put(tg_mtproto_tl_writer& out, tg_bytes_in value)
{
    return tg_mtproto_tl_write_bytes(out, value);
}
inline tg_mtproto_tl_status tg_tl_put(tg_mtproto_tl_writer& out, tg_tl_raw value)
{
    return tg_mtproto_tl_write_raw(out, value.bytes);
}
template <std::size_t length>
tg_mtproto_tl_status tg_tl_put(tg_mtproto_tl_writer& out, const std::array<std::uint8_t, length>& value)
{
    return tg_mtproto_tl_write_raw(out, value);
}

inline tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, std::uint32_t& value)
{
    return tg_mtproto_tl_read_u32(in, value);
}
inline tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, std::uint64_t& value)
{
    return tg_mtproto_tl_read_u64(in, value);
}
inline tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, tg_bytes_in& value)
{
    return tg_mtproto_tl_read_bytes(in, value);
}
tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, std::int32_t& value);
tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, bool& value);
tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, std::string_view& value);
tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, tg_tl_is wanted);
template <std::size_t length>
tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, std::array<std::uint8_t, length>& value)
{
    tg_bytes_in bytes;
    const tg_mtproto_tl_status status = tg_mtproto_tl_read_raw(in, length, bytes);
    if (status == tg_mtproto_tl_status::ok)
        std::copy(bytes.begin(), bytes.end(), value.begin());
    return status;
}

// --- any number of values ---

template <class... values>
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_tl_write(tg_mtproto_tl_writer& out, const values&... value)
{
    const std::uint32_t before = out.length;
    tg_mtproto_tl_status status = tg_mtproto_tl_status::ok;
    const bool done = (((status = tg_tl_put(out, value)) == tg_mtproto_tl_status::ok) && ...);
    if (!done)
        out.length = before;
    return status;
}

template <class value>
tg_mtproto_tl_status tg_tl_put(tg_mtproto_tl_writer& out, const std::optional<value>& field)
{
    return field ? tg_tl_put(out, *field) : tg_mtproto_tl_status::ok;
}
template <class value>
tg_mtproto_tl_status tg_tl_put(tg_mtproto_tl_writer& out, tg_tl_list<value> list)
{
    tg_mtproto_tl_status status =
        tg_mtproto_tl_write(out, tg_tl_vector, static_cast<std::uint32_t>(list.values.size()));
    for (std::size_t i = 0; i < list.values.size() && status == tg_mtproto_tl_status::ok; ++i)
        status = tg_tl_put(out, list.values[i]);
    return status;
}

template <class... values>
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_tl_read(tg_mtproto_tl_reader& in, values&&... value)
{
    const std::uint32_t before = in.position;
    tg_mtproto_tl_status status = tg_mtproto_tl_status::ok;
    const bool done = (((status = tg_tl_take(in, value)) == tg_mtproto_tl_status::ok) && ...);
    if (!done)
        in.position = before;
    return status;
}
