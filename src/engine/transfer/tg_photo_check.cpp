/*
 * Decides whether an open file can go out as a photo by walking its structure; nothing is decoded.
 * The first four bytes choose between the JPEG and the PNG walk, and each walk starts again from
 * the beginning of the file. Both read through a small reader that holds only the `FILE*`, so
 * copies of it share one position and the order of reads matters. A PNG's width and height are
 * then held against the service's limits, while a JPEG's only have to be other than zero.
 */
#include "tg_photo_check.hpp"

#include <algorithm>
#include <array>
#include <cstdint>

#include "tg_bytes.hpp"
#include "tg_guard.hpp"
#include "tg_locale.hpp"

namespace {

struct size {
    std::uint32_t width = 0;
    std::uint32_t height = 0;

    bool empty() const { return width == 0 || height == 0; }
};

class picture {
public:
    explicit picture(std::FILE* file) : file_(file) {}

    // EOF behind the last one.
    int byte() { return std::getc(file_); }
    // Reads the number's bytes with the highest first, as both formats store them. After a short
    // read `value` keeps what it had, so a caller has to look at the result first.
    template <class number>
    [[nodiscard]] bool read(number& value)
    {
        std::array<std::uint8_t, sizeof value> bytes;
        if (std::fread(bytes.data(), 1, bytes.size(), file_) != bytes.size())
            return false;
        value = tg_load_big<number>(bytes.data());
        return true;
    }
    // What lies behind the end shows with the next reading.
    [[nodiscard]] bool skip(std::uint32_t count) { return std::fseek(file_, static_cast<long>(count), SEEK_CUR) == 0; }

private:
    std::FILE* file_;
};

// --- JPEG: segments with a marker each, and behind the last of them the scan ---

constexpr int start_of_scan = 0xDA;
constexpr int end_of_image = 0xD9;

// Markers that stand without a length behind them, so the walk must not read one. 0x00 is among
// them because 0xFF 0x00 is an escaped data byte; 0xD0 to 0xD7 are restarts and 0xD8 is the start
// of an image.
constexpr bool is_standalone(int marker)
{
    return marker <= 0x01 || (marker >= 0xD0 && marker <= 0xD8);
}

// The three left out lie in the same range but hold no picture size: 0xC4 has Huffman tables, 0xC8
// is reserved and 0xCC is for arithmetic coding.
constexpr bool is_start_of_frame(int marker)
{
    return marker >= 0xC0 && marker <= 0xCF && marker != 0xC4 && marker != 0xC8 && marker != 0xCC;
}

// EOF where the file ends.
int next_marker(picture& in)
{
    int byte = in.byte();
    while (byte != 0xFF && byte != EOF)
        byte = in.byte();
    // A marker may have several 0xFF before it as filling, so the first other byte is the marker.
    while (byte == 0xFF)
        byte = in.byte();
    return byte;
}

// Within a scan a data byte 0xFF is followed by 0x00, so the pair 0xFF 0xD9 can only be the end
// marker. The search stops at the first such pair, and whatever follows it isn't looked at.
bool ends_with_image(picture& in)
{
    int before = 0;
    for (int byte = in.byte(); byte != EOF; before = byte, byte = in.byte())
        if (before == 0xFF && byte == end_of_image)
            return true;
    return false;
}

// Takes what the frame needs, and gives how much that was.
bool read_frame(picture& in, std::uint16_t length, std::uint32_t& taken)
{
    // Two bytes for the length itself, one for the precision and two each for height and width.
    // `taken` is 5 because the caller has read the length already.
    constexpr std::uint16_t shortest = 7;
    std::uint8_t precision = 0;
    std::uint16_t height = 0;
    std::uint16_t width = 0;
    taken = 5;
    return length >= shortest && in.read(precision) && in.read(height) && in.read(width) && precision != 0 &&
           height != 0 && width != 0;
}

bool is_whole_jpeg(picture in)
{
    // Standalone markers count too. This ends the walk through a file that has marker after marker
    // but no scan.
    constexpr int most_markers = 512;
    bool has_frame = false;
    if (!in.skip(2))
        return false;
    for (int i = 0; i < most_markers; ++i) {
        const int marker = next_marker(in);
        if (marker == EOF || marker == end_of_image)
            return false;
        if (is_standalone(marker))
            continue;
        std::uint16_t length = 0;
        std::uint32_t taken = 0;
        // A length counts its own two bytes, so less than 2 is damage, and would make the
        // subtraction below wrap around.
        if (!in.read(length) || length < 2 || (marker == start_of_scan && !has_frame))
            return false;
        if (is_start_of_frame(marker)) {
            has_frame = read_frame(in, length, taken);
            if (!has_frame)
                return false;
        }
        // A frame of length 17 has 17 - 2 - 5 = 10 bytes left to pass over. The result can't go
        // below zero: `taken` is 5 only for frames of at least 7 bytes, and 0 otherwise.
        if (!in.skip(length - 2U - taken))
            return false;
        if (marker == start_of_scan)
            return ends_with_image(in);
    }
    return false;
}

// --- PNG: chunks of a length, a type, data and a checksum ---

constexpr std::uint64_t png_signature = 0x89504E470D0A1A0A;
constexpr std::uint32_t checksum = 4;

// Walks from chunk to chunk until "IEND". The checksums are passed over without being compared. A
// chunk cut short shows in the next round, when no length can be read any more.
bool is_whole_png(picture in, size& found)
{
    constexpr std::uint32_t header = 0x49484452;  // "IHDR"
    constexpr std::uint32_t header_length = 13;
    constexpr std::uint32_t end = 0x49454E44;  // "IEND"
    // The format's own limit for a chunk. It also keeps the value positive in a `long` of 32 bits
    // when it is skipped.
    constexpr std::uint32_t longest = 0x7FFFFFFF;
    constexpr int most_chunks = 65536;

    std::uint64_t signature = 0;
    std::uint32_t length = 0;
    std::uint32_t type = 0;
    // The header has to be the first chunk. Of its 13 bytes 8 are read as width and height, so 5
    // and the checksum's 4 are skipped.
    if (!in.read(signature) || signature != png_signature || !in.read(length) || length != header_length ||
        !in.read(type) || type != header || !in.read(found.width) || !in.read(found.height) ||
        !in.skip(header_length - 8 + checksum))
        return false;
    for (int i = 0; i < most_chunks; ++i) {
        if (!in.read(length) || length > longest || !in.read(type))
            return false;
        if (type == end)
            return true;
        if (!in.skip(length) || !in.skip(checksum))
            return false;
    }
    return false;
}

// The service's limits for photos. Nothing for a size that it takes.
const char* refusal_of(const size& picture)
{
    constexpr std::uint64_t largest = 10000;
    constexpr std::uint64_t longest = 20;
    const std::uint64_t shorter = std::min(picture.width, picture.height);
    const std::uint64_t longer = std::max(picture.width, picture.height);
    // Has to come first, since a size of 0 x 0 would pass both comparisons below.
    if (picture.empty())
        return tg_str(1799, "image has no size");
    // 6000 x 4000 just passes, 6001 x 4000 doesn't. The sum is made in 64 bits, so two huge sides
    // can't wrap around to a small one.
    if (shorter + longer > largest)
        return tg_str(1800, "image too large for a photo (width + height over 10000)");
    // Multiplied and not divided, so that no remainder is lost: 2000 x 100 passes, and 2001 x 100
    // is refused because 2001 > 2000.
    if (longer > longest * shorter)
        return tg_str(1801, "image too elongated for a photo (over 20:1)");
    return nullptr;
}

}  // namespace

tg_photo_check tg_check_photo(std::FILE* file)
{
    const auto rewind = [file] { std::rewind(file); };
    // Covers each return below, so the caller can read the file from its beginning whatever the
    // answer is.
    const tg_at_scope_end rewind_at_end(rewind);
    std::uint32_t start = 0;
    const bool has_start = picture(file).read(start);
    rewind();
    // The upper half of the four bytes is enough for a JPEG. A file of fewer than four bytes has
    // no `start` and ends in the last refusal.
    if (has_start && start >> 16 == 0xFFD8) {
        if (!is_whole_jpeg(picture(file)))
            return {tg_str(1803, "not a valid JPEG (truncated or damaged)")};
        return {nullptr, ".jpg"};
    }
    if (has_start && start == png_signature >> 32) {
        size found;
        if (!is_whole_png(picture(file), found))
            return {tg_str(1804, "not a valid PNG (truncated or damaged)")};
        return {refusal_of(found), ".png"};
    }
    return {tg_str(1802, "not a valid JPEG or PNG")};
}
