/*
 * Reads a catalog file into one string and notes where each text begins, so that finding a text is
 * a look into an array. `read` checks the head, takes the chunks off one by one and hands the
 * texts to `read_texts`. `convert` builds a new string and new offsets together, so pointers from
 * `text` don't outlive it.
 */
#include "tg_catalog.hpp"

#include <algorithm>
#include <cstdio>
#include <utility>

#include "newlib.hpp"
#include "tg_display.hpp"
#include "tg_file_length.hpp"
#include "tg_guard.hpp"

namespace {

constexpr std::size_t header_size = 12;
constexpr std::size_t largest_file = 1048576;

tg_display_character to_display(tg_charset from, std::uint8_t byte)
{
    const char32_t character = tg_charset_to_unicode_in(from, byte);
    // A byte without a character, or a character that can't be shown, becomes a question mark, so
    // nothing vanishes silently from a text.
    const tg_display_character shown =
        character != 0 ? tg_mtproto_display_codepoint_to_latin1(character) : tg_display_character();
    return shown.empty() ? tg_display_character("?") : shown;
}

}  // namespace

std::optional<tg_bytes_in> tg_catalog_chunks(tg_bytes_in file)
{
    const std::string_view header = tg_text_of(file.first(std::min(file.size(), header_size)));
    if (header.size() < header_size || !header.starts_with("FORM") || !header.ends_with("CTLG"))
        return std::nullopt;
    // The length in the file counts from byte 8 and includes the four of "CTLG". A file of 100
    // bytes with length 92 gives 88 bytes from offset 12. A cut file is read as far as it reaches.
    const std::size_t length = std::min<std::size_t>(tg_load_big<std::uint32_t>(&file[4]), file.size() - 8);
    return file.subspan(header_size, length < 4 ? 0 : length - 4);
}

std::optional<tg_catalog_chunk> tg_catalog_take_chunk(tg_bytes_in& chunks)
{
    if (chunks.size() < 8)
        return std::nullopt;
    const std::size_t length = tg_load_big<std::uint32_t>(&chunks[4]);
    // Compared by subtraction, because 8 + `length` could overflow where sizes have 32 bits.
    if (length > chunks.size() - 8)
        return std::nullopt;
    const tg_catalog_chunk chunk{tg_text_of(chunks.first(4)), chunks.subspan(8, length)};
    // A chunk of odd length is followed by a filling byte: length 5 takes 14 bytes with its head.
    // At the end of the data that byte may be missing.
    chunks = chunks.subspan(std::min(chunks.size(), 8 + length + length % 2));
    return chunk;
}

std::unique_ptr<tg_catalog> tg_catalog::read(const char* path)
{
    std::FILE* const stream = newlib::fopen(path, "rb");
    if (stream == nullptr)
        return nullptr;
    const tg_at_scope_end close([&] { std::fclose(stream); });
    const std::size_t size = tg_file_length(stream).value_or(0);
    if (size < header_size || size > largest_file)
        return nullptr;
    auto catalog = std::make_unique<tg_catalog>();
    // The string has its final size from here on. The chunks are views into it, and `read_texts`
    // works out offsets from their addresses, so it must not be resized while they are in use.
    catalog->texts_.resize(size);
    if (std::fread(catalog->texts_.data(), 1, size, stream) != size)
        return nullptr;

    std::optional<tg_bytes_in> chunks = tg_catalog_chunks(tg_bytes_of(catalog->texts_));
    if (!chunks)
        return nullptr;
    while (const std::optional<tg_catalog_chunk> chunk = tg_catalog_take_chunk(*chunks)) {
        if (chunk->id == "CSET" && chunk->data.size() >= 4)
            catalog->code_set_ = tg_load_big<std::int32_t>(chunk->data.data());
        else if (chunk->id == "LANG" && !chunk->data.empty())
            catalog->language_ = tg_text_of(chunk->data).substr(0, tg_text_of(chunk->data).find('\0'));
        else if (chunk->id == "STRS")
            catalog->read_texts(chunk->data);
    }
    return catalog;
}

// Each entry is a number, a length, and a text with its NUL, filled up to four bytes.
void tg_catalog::read_texts(tg_bytes_in entries)
{
    while (entries.size() >= 8) {
        const std::uint32_t id = tg_load_big<std::uint32_t>(&entries[0]);
        const std::size_t length = tg_load_big<std::uint32_t>(&entries[4]);
        entries = entries.subspan(8);
        if (length > entries.size())
            return;
        // Without the closing NUL, a reader of the text would run on into the next entry. A number
        // that is too high is passed over, and of two entries with the same number the later one
        // wins. A real offset is at least 28, behind three heads, so 0 is free to mean a missing
        // text.
        if (id < offsets_.size() && length > 0 && entries[length - 1] == 0)
            offsets_[id] = static_cast<std::uint32_t>(tg_text_of(entries).data() - texts_.data());
        entries = entries.subspan(std::min(entries.size(), (length + 3) / 4 * 4));
    }
}

const char* tg_catalog::text(std::uint32_t id) const
{
    const std::uint32_t offset = id < offsets_.size() ? offsets_[id] : 0;
    return offset != 0 ? &texts_[offset] : nullptr;
}

void tg_catalog::convert(tg_charset from)
{
    // The NUL in front keeps offset 0 free for missing texts; the first converted one begins at 1.
    std::string converted(1, '\0');
    for (std::uint32_t& offset : offsets_) {
        if (offset == 0)
            continue;
        // Taken before the next line overwrites the offset, which is a reference into the array.
        // The old string must stay until the loop is done.
        const std::string_view text = &texts_[offset];
        offset = static_cast<std::uint32_t>(converted.size());
        for (const char letter : text) {
            const auto byte = static_cast<std::uint8_t>(letter);
            if (byte >= 0xA0)
                converted += to_display(from, byte).view();
            else
                converted += letter;
        }
        converted += '\0';
    }
    texts_ = std::move(converted);
}
