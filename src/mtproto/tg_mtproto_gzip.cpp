/*
 * Unpacks gzip data with one zlib stream that is reset for each use. tg_gzip_content cuts off the
 * header and the trailer, the inflater takes the bare deflate data between them, and
 * tg_mtproto_gzip_unpack joins both steps for packed objects. What tg_chat_notify_gunzip and
 * tg_mtproto_unpack_gzip_result give out are views into the shared buffer, so they have to be used
 * or copied before the next object is unpacked. Buffer and stream have no lock, so calls must not
 * overlap.
 */
#include "tg_mtproto_gzip.hpp"

#define ZLIB_CONST
#include <zlib.h>

#include <algorithm>
#include <functional>

#include "tg_mtproto_report.hpp"
#include "tg_mtproto_tl.hpp"

bool tg_mtproto_gzip_overflow = false;
std::uint32_t tg_mtproto_gzip_prefix = 0;

namespace {

std::array<std::uint8_t, tg_mtproto_largest_unpacked> unpacked;

// Every object begins with its constructor.
constexpr std::uint32_t shortest_object = 4;

// --- the gzip format (RFC 1952) ---

constexpr std::array<std::uint8_t, 3> magic{0x1F, 0x8B, 8};
constexpr std::size_t flags_at = 3;
constexpr std::size_t header_length = 10;
constexpr std::size_t trailer_length = 8;

// Bit 1 has no name here because it adds no bytes to the header. 32 is the lowest of the reserved
// bits, so a value below it has none of them set.
enum flag : std::uint8_t { header_crc = 2, extra_field = 4, file_name = 8, comment = 16, reserved = 32 };

bool skip(tg_bytes_in& rest, std::size_t count)
{
    if (count > rest.size())
        return false;
    rest = rest.subspan(count);
    return true;
}

bool skip_text(tg_bytes_in& rest)
{
    // Without a zero byte `end` is the end of the data, the count is one more than there is, and
    // skip refuses it.
    const auto end = std::find(rest.begin(), rest.end(), 0);
    return skip(rest, static_cast<std::size_t>(end - rest.begin()) + 1);
}

bool skip_extra_field(tg_bytes_in& rest)
{
    // The field's length stands in its first two bytes and doesn't count them: a length of 5 skips
    // 7. The size is tested first so that both bytes are there to load.
    return rest.size() >= 2 && skip(rest, std::size_t{2} + tg_load_little<std::uint16_t>(rest.data()));
}

// --- inflating ---

// One for the whole run, so that no object needs memory of its own.
class inflater {
public:
    // Negative window bits tell zlib to expect bare deflate data, without a header or a checksum.
    // That is why the gzip header has to be gone before.
    inflater() : ready_(inflateInit2(&stream_, -MAX_WBITS) == Z_OK) {}
    // A copy would share zlib's state with the first one, and both destructors would free it.
    inflater(const inflater&) = delete;
    inflater& operator=(const inflater&) = delete;
    ~inflater()
    {
        if (ready_)
            inflateEnd(&stream_);
    }

    tg_mtproto_gzip_status unpack(tg_bytes_in data, tg_bytes_out output, std::uint32_t& length)
    {
        if (!ready_ || inflateReset(&stream_) != Z_OK)
            return tg_mtproto_gzip_status::bad;
        stream_.next_in = data.data();
        stream_.avail_in = static_cast<uInt>(data.size());
        stream_.next_out = output.data();
        stream_.avail_out = static_cast<uInt>(output.size());
        const int result = inflate(&stream_, Z_FINISH);
        // Set before the result is looked at, so that a caller also learns how much came out when
        // the room ran short.
        length = static_cast<std::uint32_t>(output.size() - stream_.avail_out);
        if (result == Z_STREAM_END)
            return tg_mtproto_gzip_status::ok;
        // Only a full room counts as overflow. Data that was cut short also gives Z_BUF_ERROR, but
        // leaves room over, and so is bad.
        const bool is_full = stream_.avail_out == 0 && (result == Z_OK || result == Z_BUF_ERROR);
        return is_full ? tg_mtproto_gzip_status::overflow : tg_mtproto_gzip_status::bad;
    }

private:
    z_stream stream_{};
    bool ready_;
};

inflater& the_inflater()
{
    static inflater all;
    return all;
}

// An answer that was unpacked lies in the buffer, and can hold another packed object.
bool is_unpacked_already(tg_bytes_in bytes)
{
    // The built-in < promises nothing for pointers into different arrays; std::less orders them
    // all.
    const std::less<> before;
    return !before(bytes.data(), unpacked.data()) && before(bytes.data(), unpacked.data() + unpacked.size());
}

}  // namespace

tg_bytes_in tg_gzip_content(tg_bytes_in gzip)
{
    // At least 18 bytes, so that the magic, the flags and the subspan below are within the data.
    if (gzip.size() < header_length + trailer_length || !std::equal(magic.begin(), magic.end(), gzip.begin()))
        return {};
    const std::uint8_t flags = gzip[flags_at];
    tg_bytes_in rest = gzip.subspan(header_length);
    // The optional fields must be skipped in just this order, the one they have in the file, since
    // each skip starts where the last one ended. With flags of 8 and the name "a", two bytes go.
    const bool good = flags < reserved && ((flags & extra_field) == 0 || skip_extra_field(rest)) &&
                      ((flags & file_name) == 0 || skip_text(rest)) && ((flags & comment) == 0 || skip_text(rest)) &&
                      ((flags & header_crc) == 0 || skip(rest, 2)) && rest.size() >= trailer_length;
    return good ? rest.first(rest.size() - trailer_length) : tg_bytes_in();
}

bool tg_gzip_inflate(tg_bytes_in content, tg_bytes_out room)
{
    std::uint32_t length = 0;
    // The room has to be exactly as long as the unpacked data: too small is an overflow, too large
    // fails the comparison of lengths.
    return the_inflater().unpack(content, room, length) == tg_mtproto_gzip_status::ok && length == room.size();
}

tg_mtproto_gzip_status tg_mtproto_gzip_unpack(tg_bytes_in gzip, std::uint32_t& length)
{
    length = 0;
    const tg_bytes_in data = tg_gzip_content(gzip);
    // Data within the buffer is refused because inflating would write over the input while it is
    // still being read.
    if (data.empty() || is_unpacked_already(data))
        return tg_mtproto_gzip_status::bad;
    const tg_mtproto_gzip_status status = the_inflater().unpack(data, unpacked, length);
    return status == tg_mtproto_gzip_status::ok && length < shortest_object ? tg_mtproto_gzip_status::bad : status;
}

std::optional<tg_bytes_in> tg_chat_notify_gunzip(tg_bytes_in object)
{
    tg_mtproto_tl_reader in{object};
    tg_bytes_in gzip;
    std::uint32_t length = 0;
    if (tg_mtproto_tl_read(in, tg_tl_is{tg_id::gzip_packed}, gzip) != tg_mtproto_tl_status::ok ||
        tg_mtproto_gzip_unpack(gzip, length) != tg_mtproto_gzip_status::ok)
        return std::nullopt;
    return tg_bytes_in(unpacked).first(length);
}

bool tg_mtproto_unpack_gzip_result(tg_mtproto_rpc_result& answer, const tg_mtproto_report& report)
{
    // Cleared before anything else, so that the two never speak of an earlier answer, even when
    // this one isn't packed.
    tg_mtproto_gzip_overflow = false;
    tg_mtproto_gzip_prefix = 0;
    if (answer.result_constructor != tg_id::gzip_packed)
        return true;

    tg_mtproto_tl_reader in{answer.body};
    tg_bytes_in gzip;
    // The body starts behind the constructor, so only the bytes are read here, while
    // tg_chat_notify_gunzip reads the constructor too.
    if (tg_mtproto_tl_read(in, gzip) != tg_mtproto_tl_status::ok) {
        report.line("gzip-packed-parse-failed");
        return false;
    }
    std::uint32_t length = 0;
    const tg_mtproto_gzip_status status = tg_mtproto_gzip_unpack(gzip, length);
    if (status != tg_mtproto_gzip_status::ok) {
        tg_mtproto_gzip_overflow = status == tg_mtproto_gzip_status::overflow;
        // An overflow means a full buffer, so the prefix is then 1,048,576.
        tg_mtproto_gzip_prefix = tg_mtproto_gzip_overflow ? length : 0;
        report.line("gzip-unpack-failed");
        return false;
    }
    // tg_mtproto_gzip_unpack has refused anything under 4 bytes, so this load and the subspan
    // below hold. An object of just 4 bytes leaves an empty body.
    answer.result_constructor = tg_load_little<std::uint32_t>(unpacked.data());
    answer.body = tg_bytes_in(unpacked).first(length).subspan(shortest_object);
    return true;
}
