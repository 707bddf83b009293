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
//   tg_utf8_text                  a string, cut to its room (reading only)
//   tg_bounded_bytes              bytes, which have to fit (reading only)
//
// They stop at the first value that fails and put the writer or the reader back. The values that were
// read before it keep what they got. A type joins in with a `tg_tl_put` or `tg_tl_take` of its own.
//
// An object is read as its definition stands there, and written so too:
//
//   tg_mtproto_tl_read(in, tg_tl_is{tg_id::user}, user.flags, user.id,
//                      tg_tl_if(user.flags, 0, user.access_hash),         only with that flag
//                      tg_tl_if(user.flags, 1, tg_tl_skip<std::string_view>()),  unwanted
//                      tg_tl_each(take_username))                          a vector
//
//   tg_mtproto_tl_write(out, tg_id::messages_search, tg_tl_flag(1, topic), peer, text, topic)
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <string_view>
#include <tuple>
#include <utility>

#include "tg_bytes.hpp"
#include "tg_text.hpp"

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

// --- fields that may be missing ---

// A field that is there when a bit of the flags is set, which were read before it. Otherwise it
// stays as it is.
template <class field>
struct tg_tl_field_if {
    const std::uint32_t& flags;
    unsigned bit;
    field&& value;
};
template <class field>
tg_tl_field_if<field> tg_tl_if(const std::uint32_t& flags, unsigned bit, field&& value)
{
    return {flags, bit, std::forward<field>(value)};
}

constexpr bool tg_tl_has(std::uint32_t flags, unsigned bit)
{
    return (flags >> bit & 1) != 0;
}

// The flags for what is written: a bit for each field that is there, or for each that is true.
//
//   tg_tl_flag(0, reply_to) | tg_tl_flag(5, silent)
template <class value>
constexpr std::uint32_t tg_tl_flag(unsigned bit, const std::optional<value>& field)
{
    return std::uint32_t{field.has_value()} << bit;
}
constexpr std::uint32_t tg_tl_flag(unsigned bit, bool is_set)
{
    return std::uint32_t{is_set} << bit;
}

// Nothing for 0 or an empty text, so that it isn't written.
template <class value>
constexpr std::optional<value> tg_tl_some(const value& field)
{
    return field == value{} ? std::nullopt : std::optional(field);
}

// A value that is written only when a condition holds; its flag is made of the same condition.
template <class value>
struct tg_tl_when {
    tg_tl_when(bool holds, const value& field) : is_there(holds), content(field) {}
    bool is_there;
    const value& content;
};

// A value that a request makes no sense without: 0 or an empty text is `invalid_argument`.
template <class value>
struct tg_tl_needed {
    explicit tg_tl_needed(const value& field) : content(field) {}
    const value& content;
};

// A vector of one item, which may take several values.
template <class... values>
struct tg_tl_one {
    explicit tg_tl_one(const values&... field) : item(field...) {}
    std::tuple<const values&...> item;
};

// A value of a type that nobody wants.
template <class value>
struct tg_tl_skip {
};

// A vector, of which the function takes an item at a time:
//
//   tg_mtproto_tl_status take_one(tg_mtproto_tl_reader& in);
//
// More than `most` are `invalid_data`.
template <class function>
struct tg_tl_each {
    explicit tg_tl_each(function reader, std::uint32_t limit = 0xFFFFFFFF) : take(std::move(reader)), most(limit) {}
    function take;
    std::uint32_t most;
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

template <std::size_t room>
tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, tg_utf8_text<room>& value)
{
    std::string_view text;
    const tg_mtproto_tl_status status = tg_tl_take(in, text);
    if (status == tg_mtproto_tl_status::ok)
        value = text;
    return status;
}
template <std::size_t room>
tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, tg_bounded_bytes<room>& value)
{
    tg_bytes_in bytes;
    const tg_mtproto_tl_status status = tg_tl_take(in, bytes);
    if (status != tg_mtproto_tl_status::ok)
        return status;
    return value.assign(bytes) ? status : tg_mtproto_tl_status::buffer_too_small;
}
template <class value>
tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, std::optional<value>& field)
{
    return tg_tl_take(in, field.emplace());
}
template <class value>
tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, tg_tl_skip<value>)
{
    value unwanted{};
    return tg_tl_take(in, unwanted);
}
template <class field>
tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, const tg_tl_field_if<field>& wanted)
{
    return tg_tl_has(wanted.flags, wanted.bit) ? tg_tl_take(in, wanted.value) : tg_mtproto_tl_status::ok;
}
// The head of a vector. No item takes less than four bytes, so that a longer one is `truncated`.
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_tl_read_count(tg_mtproto_tl_reader& in, std::uint32_t& count);
// The items of a vector whose head was read before.
template <class function>
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_tl_read_items(tg_mtproto_tl_reader& in, std::uint32_t count,
                                                            const function& take)
{
    tg_mtproto_tl_status status = tg_mtproto_tl_status::ok;
    for (; count > 0 && status == tg_mtproto_tl_status::ok; --count)
        status = take(in);
    return status;
}
template <class function>
tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, const tg_tl_each<function>& items)
{
    std::uint32_t count = 0;
    const tg_mtproto_tl_status status = tg_mtproto_tl_read_count(in, count);
    if (status == tg_mtproto_tl_status::ok && count > items.most)
        return tg_mtproto_tl_status::invalid_data;
    return status == tg_mtproto_tl_status::ok ? tg_mtproto_tl_read_items(in, count, items.take) : status;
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

template <class value>
tg_mtproto_tl_status tg_tl_put(tg_mtproto_tl_writer& out, const tg_tl_needed<value>& field)
{
    return field.content == value{} ? tg_mtproto_tl_status::invalid_argument : tg_tl_put(out, field.content);
}
template <class value>
tg_mtproto_tl_status tg_tl_put(tg_mtproto_tl_writer& out, const tg_tl_when<value>& field)
{
    return field.is_there ? tg_tl_put(out, field.content) : tg_mtproto_tl_status::ok;
}
template <class... values>
tg_mtproto_tl_status tg_tl_put(tg_mtproto_tl_writer& out, const tg_tl_one<values...>& vector)
{
    constexpr std::uint32_t count = 1;
    return std::apply([&](const values&... value) { return tg_mtproto_tl_write(out, tg_tl_vector, count, value...); },
                      vector.item);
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
