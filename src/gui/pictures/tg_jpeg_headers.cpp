/*
 * Walks through the segments at the start of a JPEG file and fills a tg_jpeg_headers from them.
 * tg_jpeg_read_headers takes one segment after another and hands it to read_segment, until the
 * header of the scan is read or a status other than ok comes back. The readers refuse table
 * numbers that are out of range, so that the decoder can use them as indices without another look.
 * The frame and the tables of steps may come in either order, because only read_scan compares
 * them.
 */
#include "tg_jpeg_headers.hpp"

namespace {

using enum tg_jpeg_status;

enum marker : std::uint8_t {
    baseline_frame = 0xC0,
    huffman_codes = 0xC4,
    arithmetic_codes = 0xCC,
    last_frame = 0xCF,
    start_of_image = 0xD8,
    end_of_image = 0xD9,
    start_of_scan = 0xDA,
    quantisation = 0xDB,
    restart_interval = 0xDD,
    jfif = 0xE0,
    adobe = 0xEE,
};

// A marker and what belongs to it.
struct segment {
    std::uint8_t marker;
    tg_bytes_in content;
};

// Both spans change only on success, and they go on pointing into the file's bytes. Readers of
// several tables tell from what is left whether the last one was cut short.
bool take(tg_bytes_in& rest, std::size_t length, tg_bytes_in& piece)
{
    if (length > rest.size())
        return false;
    piece = rest.first(length);
    rest = rest.subspan(length);
    return true;
}

// Any number of bytes 255 may stand in front of a marker.
bool take_segment(tg_bytes_in& rest, segment& next)
{
    if (rest.empty() || rest[0] != 0xFF)
        return false;
    while (!rest.empty() && rest[0] == 0xFF)
        rest = rest.subspan(1);
    if (rest.size() < 3)
        return false;
    next.marker = rest[0];
    const std::size_t length = tg_load_big<std::uint16_t>(&rest[1]);
    rest = rest.subspan(3);
    // The length counts its own two bytes: 67 leaves 65, which is one table of steps. Anything
    // below 2 would wrap around in the subtraction.
    return length >= 2 && take(rest, length - 2, next.content);
}

tg_jpeg_status read_steps(tg_bytes_in content, tg_jpeg_headers& headers)
{
    tg_bytes_in table;
    while (take(content, 1 + 64, table)) {
        // For steps of 16 bits the upper half of this byte isn't 0, which makes it 16 or more, so
        // such tables are refused here, too.
        if (table[0] >= headers.steps.size())
            return damaged;
        std::ranges::copy(table.subspan(1), headers.steps[table[0]].begin());
    }
    return content.empty() ? ok : damaged;
}

tg_jpeg_status read_codes(tg_bytes_in content, tg_jpeg_headers& headers)
{
    tg_bytes_in head;
    while (take(content, 1 + 16, head)) {
        const auto counts = head.subspan<1, 16>();
        std::size_t length = 0;
        for (const std::uint8_t count : counts)
            length += count;
        const std::size_t number = head[0] & 15;
        tg_bytes_in bytes;
        // The upper half of the byte chooses between first_codes and other_codes, the lower half
        // is the place there: 0x11 means other_codes[1].
        if (head[0] > 0x1F || number >= headers.first_codes.size() || !take(content, length, bytes))
            return damaged;
        auto& codes = head[0] < 0x10 ? headers.first_codes : headers.other_codes;
        if (!codes[number].assign(counts, bytes))
            return damaged;
    }
    return content.empty() ? ok : damaged;
}

tg_jpeg_status read_frame(tg_bytes_in content, tg_jpeg_headers& headers)
{
    if (content.size() < 6 || content.size() != 6 + std::size_t{3} * content[5])
        return damaged;
    headers.size = {tg_load_big<std::uint16_t>(&content[3]), tg_load_big<std::uint16_t>(&content[1])};
    headers.component_count = content[5];
    // A height of 0 would be told after the picture.
    if (content[0] != 8 || headers.size.is_empty() || (headers.component_count != 1 && headers.component_count != 3))
        return unsupported;
    for (std::size_t i = 0; i < headers.component_count; ++i) {
        const tg_bytes_in one = content.subspan(6 + 3 * i, 3);
        tg_jpeg_component& component = headers.components[i];
        component = {.id = one[0], .across = one[1] >> 4, .down = one[1] & 15, .steps = one[2]};
        // No more than 4 blocks each way keep a plane within the 32 samples of
        // tg_jpeg_longest_block. A byte of 0x21 means 2 across and 1 down.
        if (component.across < 1 || component.across > 4 || component.down < 1 || component.down > 4 ||
            component.steps >= headers.steps.size())
            return damaged;
    }
    // The blocks of a single component always come one by one.
    if (headers.component_count == 1)
        headers.components[0].across = headers.components[0].down = 1;
    return ok;
}

void read_adobe(tg_bytes_in content, tg_jpeg_headers& headers)
{
    constexpr std::size_t length = 12;
    if (content.size() >= length && tg_text_of(content).starts_with("Adobe"))
        headers.marks.adobe_colours = content[length - 1];
}

// Red, green and blue in place of the brightness and two colours. The order in which programs look
// for it is a habit; no standard has it.
bool is_rgb(const tg_jpeg_headers& headers)
{
    if (headers.component_count != 3 || headers.marks.is_jfif)
        return false;
    if (headers.marks.adobe_colours)
        return *headers.marks.adobe_colours == 0;
    const auto& [first, second, third] = headers.components;
    return first.id == 'R' && second.id == 'G' && third.id == 'B';
}

tg_jpeg_status read_scan(tg_bytes_in content, tg_jpeg_headers& headers)
{
    const std::size_t count = headers.component_count;
    // A count of 0 means that no frame came before this scan.
    if (count == 0 || content.empty())
        return damaged;
    if (content[0] != count || is_rgb(headers))
        return unsupported;
    if (content.size() != 1 + 2 * count + 3)
        return damaged;
    for (std::size_t i = 0; i < count; ++i) {
        tg_jpeg_component& component = headers.components[i];
        const unsigned codes = content[2 + 2 * i];
        component.first_code = static_cast<std::uint8_t>(codes >> 4);
        component.other_code = codes & 15;
        // All steps are 0 until a table is read, so a first step of 0 shows that this component
        // has none. A missing table of codes shows later: it holds no code, so the first read from
        // it gives up and next_block returns damaged.
        if (content[1 + 2 * i] != component.id || component.first_code >= headers.first_codes.size() ||
            component.other_code >= headers.other_codes.size() || headers.steps[component.steps][0] == 0)
            return damaged;
    }
    return ok;
}

tg_jpeg_status read_segment(const segment& next, tg_jpeg_headers& headers)
{
    switch (next.marker) {
        case quantisation:
            return read_steps(next.content, headers);
        case huffman_codes:
            return read_codes(next.content, headers);
        case baseline_frame:
            return read_frame(next.content, headers);
        case restart_interval:
            if (next.content.size() != 2)
                return damaged;
            headers.restart_interval = tg_load_big<std::uint16_t>(next.content.data());
            return ok;
        case jfif:
            // Once set, the mark stays, whatever another segment of this kind holds.
            headers.marks.is_jfif = headers.marks.is_jfif || tg_text_of(next.content).starts_with("JFIF");
            return ok;
        case adobe:
            read_adobe(next.content, headers);
            return ok;
        case start_of_scan:
            return read_scan(next.content, headers);
        case end_of_image:
            return damaged;
        // Markers from 0xC1 to 0xCF are refused, except for huffman_codes, which has its own case
        // above. Others that aren't listed, such as comments, are stepped over.
        default:
            // Progressive pictures, for instance.
            return next.marker > baseline_frame && next.marker <= last_frame ? unsupported : ok;
    }
}

}  // namespace

tg_jpeg_status tg_jpeg_read_headers(tg_bytes_in file, tg_jpeg_headers& headers)
{
    // Tables and marks from a file read earlier must not pass for those of this one.
    headers = {};
    if (file.size() < 2 || file[0] != 0xFF || file[1] != start_of_image)
        return damaged;
    file = file.subspan(2);
    segment next{};
    do {
        if (!take_segment(file, next))
            return damaged;
        if (const tg_jpeg_status status = read_segment(next, headers); status != ok)
            return status;
    } while (next.marker != start_of_scan);
    // This is all the rest of the file, with whatever follows the picture; tg_jpeg_bits stops at
    // the next marker by itself.
    headers.data = file;
    return ok;
}
