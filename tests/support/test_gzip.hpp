// Packed files for tests.
#pragma once

#include <zlib.h>

#include <cstdint>
#include <vector>

inline std::vector<std::uint8_t> gzip_of(std::vector<std::uint8_t> data, gz_header* header = nullptr)
{
    z_stream stream{};
    // The added 16 asks zlib for a gzip header and trailer in place of its own.
    deflateInit2(&stream, 6, Z_DEFLATED, 16 + MAX_WBITS, 8, Z_DEFAULT_STRATEGY);
    // zlib takes the header only between the initialisation and the first deflate.
    if (header != nullptr)
        deflateSetHeader(&stream, header);
    // The single deflate call must finish the stream, so there is room for the worst case.
    std::vector<std::uint8_t> output(deflateBound(&stream, static_cast<uLong>(data.size())) + 1000);
    stream.next_in = data.data();
    stream.avail_in = static_cast<uInt>(data.size());
    stream.next_out = output.data();
    stream.avail_out = static_cast<uInt>(output.size());
    deflate(&stream, Z_FINISH);
    output.resize(stream.total_out);
    deflateEnd(&stream);
    return output;
}
