/*
 * Writes and reads single TL values: little-endian numbers, bytes as they stand, and strings with
 * a length in front and padding to four bytes. Writes reserve their whole length through claim
 * before they store anything, and the basic reads move the position only when all the bytes are
 * there. The tg_tl_take functions build on those reads and may fail after the position has moved,
 * for instance behind a wrong constructor; tg_mtproto_tl_read puts it back for them.
 */
#include "tg_mtproto_tl.hpp"

#include <algorithm>

#include "tg_status_word.hpp"

namespace {

// Up to 253 bytes, the length is the first byte itself. Longer strings begin with 0xFE and have
// their length in the three bytes after it, which is where the limit of 0xFFFFFF comes from.
constexpr std::size_t longest_short_string = 253;
constexpr std::size_t longest_string = 0xFFFFFF;
constexpr std::uint8_t long_string = 0xFE;

// The outer remainder turns 4 into 0: a length of 5 needs 3 more bytes, a length of 8 none.
constexpr std::size_t padding_of(std::size_t length)
{
    return (4 - length % 4) % 4;
}

// Room for `count` bytes behind what is written; null when there isn't.
std::uint8_t* claim(tg_mtproto_tl_writer& out, std::size_t count)
{
    // Comparing with what is left, instead of adding to the length, can't overflow. It also makes
    // the cast below lossless, since the room is a 32-bit number.
    if (count > out.room())
        return nullptr;
    std::uint8_t* const place = out.buffer.data() + out.length;
    out.length += static_cast<std::uint32_t>(count);
    return place;
}

// The type of the value decides how many bytes are written, so callers must pass exactly the width
// that belongs on the wire.
template <class number>
tg_mtproto_tl_status write_number(tg_mtproto_tl_writer& out, number value)
{
    std::uint8_t* const place = claim(out, sizeof value);
    if (place == nullptr)
        return tg_mtproto_tl_status::buffer_too_small;
    tg_store_little(place, value);
    return tg_mtproto_tl_status::ok;
}

// On failure the value keeps what it had.
template <class number>
tg_mtproto_tl_status read_number(tg_mtproto_tl_reader& in, number& value)
{
    tg_bytes_in bytes;
    const tg_mtproto_tl_status status = tg_mtproto_tl_read_raw(in, sizeof value, bytes);
    if (status == tg_mtproto_tl_status::ok)
        value = tg_load_little<number>(bytes.data());
    return status;
}

}  // namespace

const char* tg_mtproto_tl_status_name(tg_mtproto_tl_status status)
{
    // In the order of the enumerators.
    static constexpr std::array words{"ok", "invalid-argument", "buffer-too-small", "truncated", "invalid-data"};
    return tg_status_word(words, status);
}

tg_mtproto_tl_status tg_mtproto_tl_write_u8(tg_mtproto_tl_writer& out, std::uint8_t value)
{
    return write_number(out, value);
}

tg_mtproto_tl_status tg_mtproto_tl_write_u32(tg_mtproto_tl_writer& out, std::uint32_t value)
{
    return write_number(out, value);
}

tg_mtproto_tl_status tg_mtproto_tl_write_u64(tg_mtproto_tl_writer& out, std::uint64_t value)
{
    return write_number(out, value);
}

tg_mtproto_tl_status tg_mtproto_tl_write_raw(tg_mtproto_tl_writer& out, tg_bytes_in bytes)
{
    std::uint8_t* const place = claim(out, bytes.size());
    if (place == nullptr)
        return tg_mtproto_tl_status::buffer_too_small;
    std::copy(bytes.begin(), bytes.end(), place);
    return tg_mtproto_tl_status::ok;
}

// Five bytes take 1 + 5 + 2 = 8 bytes; 254 bytes take 4 + 254 + 2 = 260. The padding counts the
// header too.
tg_mtproto_tl_status tg_mtproto_tl_write_bytes(tg_mtproto_tl_writer& out, tg_bytes_in bytes)
{
    // Has to come before the cast to 32 bits, which could make a huge length look small.
    if (bytes.size() > longest_string)
        return tg_mtproto_tl_status::invalid_data;
    const auto length = static_cast<std::uint32_t>(bytes.size());
    const std::size_t header = length <= longest_short_string ? 1 : 4;
    const std::size_t padding = padding_of(header + length);
    std::uint8_t* const place = claim(out, header + length + padding);
    if (place == nullptr)
        return tg_mtproto_tl_status::buffer_too_small;
    // A length of 300 is 0x12C, which makes 0x00012CFE and is stored as FE 2C 01 00.
    if (header == 1)
        place[0] = static_cast<std::uint8_t>(length);
    else
        tg_store_little(place, length << 8 | long_string);
    // The copy returns its end, where the padding starts. The zeros are written because the
    // caller's buffer may hold anything.
    std::fill_n(std::copy(bytes.begin(), bytes.end(), place + header), padding, std::uint8_t{0});
    return tg_mtproto_tl_status::ok;
}

tg_mtproto_tl_status tg_mtproto_tl_read_u32(tg_mtproto_tl_reader& in, std::uint32_t& value)
{
    return read_number(in, value);
}

tg_mtproto_tl_status tg_mtproto_tl_read_u64(tg_mtproto_tl_reader& in, std::uint64_t& value)
{
    return read_number(in, value);
}

// Skips no padding, so the position may end up off a multiple of four. A count of 0 gives an empty
// view.
tg_mtproto_tl_status tg_mtproto_tl_read_raw(tg_mtproto_tl_reader& in, std::uint32_t count, tg_bytes_in& bytes)
{
    const tg_bytes_in rest = in.rest();
    if (count > rest.size())
        return tg_mtproto_tl_status::truncated;
    bytes = rest.first(count);
    in.position += count;
    return tg_mtproto_tl_status::ok;
}

tg_mtproto_tl_status tg_mtproto_tl_read_bytes(tg_mtproto_tl_reader& in, tg_bytes_in& bytes)
{
    const tg_bytes_in rest = in.rest();
    // The first byte decides how long the header is, so it has to be there before it is looked at.
    if (rest.empty())
        return tg_mtproto_tl_status::truncated;
    // 0xFF begins a long string as 0xFE does.
    const bool is_short = rest[0] <= longest_short_string;
    const std::size_t header = is_short ? 1 : 4;
    if (rest.size() < header)
        return tg_mtproto_tl_status::truncated;
    // The shift drops the marker: FE 2C 01 00 is loaded as 0x00012CFE and gives 300.
    const std::size_t length = is_short ? rest[0] : tg_load_little<std::uint32_t>(rest.data()) >> 8;
    const std::size_t total = header + length + padding_of(header + length);
    // A string whose padding is cut off is truncated, even if its content is complete. The values
    // of the padding bytes aren't checked.
    if (total > rest.size())
        return tg_mtproto_tl_status::truncated;
    bytes = rest.subspan(header, length);
    in.position += static_cast<std::uint32_t>(total);
    return tg_mtproto_tl_status::ok;
}

tg_mtproto_tl_status tg_mtproto_tl_read_count(tg_mtproto_tl_reader& in, std::uint32_t& count)
{
    // The constructor and the count are read together, so that a failure in either leaves the
    // position in front of both.
    const tg_mtproto_tl_status status = tg_mtproto_tl_read(in, tg_tl_is{tg_tl_vector}, count);
    if (status != tg_mtproto_tl_status::ok)
        return status;
    // With 12 bytes left, at most 3 items are accepted, so a made-up count can't cause a long
    // loop. When this fails, the count is set and the position is already behind the head.
    return count <= in.rest().size() / 4 ? status : tg_mtproto_tl_status::truncated;
}

// The same 32 bits taken as signed: 0xFFFFFFFF gives -1.
tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, std::int32_t& value)
{
    std::uint32_t bits = 0;
    const tg_mtproto_tl_status status = tg_mtproto_tl_read_u32(in, bits);
    if (status == tg_mtproto_tl_status::ok)
        value = static_cast<std::int32_t>(bits);
    return status;
}

tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, bool& value)
{
    std::uint32_t constructor = 0;
    const tg_mtproto_tl_status status = tg_mtproto_tl_read_u32(in, constructor);
    if (status != tg_mtproto_tl_status::ok)
        return status;
    // A boolean is one of two constructors rather than 0 or 1; with any other, the value stays as
    // it was.
    if (constructor != tg_tl_bool_true && constructor != tg_tl_bool_false)
        return tg_mtproto_tl_status::invalid_data;
    value = constructor == tg_tl_bool_true;
    return tg_mtproto_tl_status::ok;
}

// The view points into the data being read and is valid only as long as that is. The text isn't
// checked for its encoding.
tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, std::string_view& value)
{
    tg_bytes_in bytes;
    const tg_mtproto_tl_status status = tg_mtproto_tl_read_bytes(in, bytes);
    if (status == tg_mtproto_tl_status::ok)
        value = tg_text_of(bytes);
    return status;
}

tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, tg_tl_is wanted)
{
    std::uint32_t constructor = 0;
    const tg_mtproto_tl_status status = tg_mtproto_tl_read_u32(in, constructor);
    if (status != tg_mtproto_tl_status::ok)
        return status;
    // Another constructor is invalid_data, while too few bytes for one were truncated above.
    return constructor == wanted.constructor ? tg_mtproto_tl_status::ok : tg_mtproto_tl_status::invalid_data;
}
