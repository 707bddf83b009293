/*
 * A PNG file is put together in memory: the rows are joined and packed by zlib, then wrapped with
 * a header and an end mark into chunks.
 */
#include "test_png.hpp"

#include <zlib.h>

namespace {

// Highest byte first, and only the low 32 bits.
void append_big(std::string& bytes, std::size_t number)
{
    for (int shift = 24; shift >= 0; shift -= 8)
        bytes += static_cast<char>(number >> shift & 0xFF);
}

// The length counts the content alone, but the checksum covers the name, too.
void append_chunk(std::string& png, const std::string& name, const std::string& content)
{
    const std::string body = name + content;
    append_big(png, content.size());
    png += body;
    append_big(png, crc32(0, reinterpret_cast<const Bytef*>(body.data()), static_cast<uInt>(body.size())));
}

}  // namespace

std::string png_of(std::size_t width, std::size_t height, std::span<const std::uint8_t> rgb)
{
    std::string rows;
    for (std::size_t y = 0; y < height; ++y) {
        // Each row begins with its filter type; 0 leaves the bytes as they are.
        rows += '\0';
        rows.append(reinterpret_cast<const char*>(rgb.subspan(3 * width * y).data()), 3 * width);
    }
    uLongf size = compressBound(static_cast<uLong>(rows.size()));
    std::string packed(size, '\0');
    compress(reinterpret_cast<Bytef*>(packed.data()), &size, reinterpret_cast<const Bytef*>(rows.data()),
             static_cast<uLong>(rows.size()));
    // compress() has replaced the bound in size by the real length.
    packed.resize(size);

    std::string header;
    append_big(header, width);
    append_big(header, height);
    // Eight bits a channel, colour type 2 (RGB), then three zeros, for which the length must be
    // given.
    header += std::string("\x08\x02\0\0\0", 5);
    std::string png = "\x89PNG\r\n\x1A\n";
    append_chunk(png, "IHDR", header);
    append_chunk(png, "IDAT", packed);
    append_chunk(png, "IEND", "");
    return png;
}
