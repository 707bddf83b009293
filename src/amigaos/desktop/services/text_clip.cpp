/*
 * Packs a text into an IFF form and takes it out again. `chunk` and `take_chunk` mirror each
 * other: a name of four letters, a length of four bytes, the content, and a zero byte after an odd
 * length. A form is itself a chunk with chunks inside, so both directions use them twice.
 */
#include "text_clip.hpp"

#include <algorithm>
#include <cstdint>

namespace {

constexpr std::size_t chunk_header = 8;

std::string number(std::size_t value)
{
    // The highest byte comes first: 258 gives 0, 0, 1, 2. Lengths must fit in 32 bits.
    std::string bytes;
    for (int shift = 24; shift >= 0; shift -= 8)
        bytes += static_cast<char>(value >> shift);
    return bytes;
}

std::string chunk(std::string_view name, std::string_view content)
{
    std::string bytes(name);
    // The length leaves out the padding: "abc" is stored with length 3 but takes 12 bytes.
    bytes += number(content.size());
    bytes += content;
    if (content.size() % 2 != 0)
        bytes += '\0';
    return bytes;
}

// The next chunk, with its name.
std::optional<std::string_view> take_chunk(std::string_view& rest, std::string_view& name)
{
    if (rest.size() < chunk_header)
        return std::nullopt;
    name = rest.substr(0, 4);
    std::size_t length = 0;
    for (const char byte : rest.substr(4, 4))
        length = length << 8 | static_cast<std::uint8_t>(byte);
    rest.remove_prefix(chunk_header);
    if (length > rest.size())
        return std::nullopt;
    const std::string_view content = rest.substr(0, length);
    // The padding may be missing after the last chunk.
    rest.remove_prefix(std::min(length + length % 2, rest.size()));
    return content;
}

}  // namespace

std::string host::clip_of_text(std::string_view text)
{
    return chunk("FORM", "FTXT" + chunk("CHRS", text));
}

std::optional<std::string> host::text_of_clip(std::string_view clip)
{
    std::string_view name;
    std::optional<std::string_view> form = take_chunk(clip, name);
    if (!form || name != "FORM" || !form->starts_with("FTXT"))
        return std::nullopt;
    form->remove_prefix(4);
    std::string text;
    while (!form->empty()) {
        const std::optional<std::string_view> content = take_chunk(*form, name);
        if (!content)
            return std::nullopt;
        if (name == "CHRS")
            text += *content;
    }
    return text;
}
