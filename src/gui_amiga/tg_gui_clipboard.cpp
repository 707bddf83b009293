/*
 * Puts text on the Amiga's clipboard and takes it from there, as an IFF form FTXT with its text in
 * a CHRS chunk. Both ways send one request again and again, and the device moves its offset on, so
 * the order of the calls is the order of the bytes. A clip that is written ends with CMD_UPDATE,
 * and one that is read has to be read to its end. Reading also cleans the text of control
 * characters.
 */
#include "tg_gui_clipboard.hpp"

#include <algorithm>
#include <array>
#include <span>

#include "clipboard.hpp"
#include "tg_bytes.hpp"
#include "tg_gui_device.hpp"
#include "tg_gui_text.hpp"

namespace {

// What stands before the text of an IFF file that has nothing else.
struct clip_header {
    // A chunk's size leaves out its pad byte, but the form's size includes it. Five letters give 5
    // for the text and 18 for the form: 4 for FTXT, 8 for the name and size of CHRS, and 6 for the
    // padded text.
    explicit clip_header(std::size_t length)
    {
        const auto size = static_cast<std::uint32_t>(length);
        tg_store_big(form_size.data(), size + size % 2 + 12);
        tg_store_big(text_size.data(), size);
    }

    // The members are written to the clip as they lie here, 20 bytes in all, so their order is the
    // file format. Being arrays of bytes, they have no gaps between them.
    std::array<char, 4> form{'F', 'O', 'R', 'M'};
    std::array<std::uint8_t, 4> form_size{};
    std::array<char, 8> text{'F', 'T', 'X', 'T', 'C', 'H', 'R', 'S'};
    std::array<std::uint8_t, 4> text_size{};
};

bool write(IOClipReq& request, const void* bytes, std::size_t count)
{
    request.io_Command = CMD_WRITE;
    request.io_Data = const_cast<void*>(bytes);  // the device only reads them
    request.io_Length = static_cast<std::uint32_t>(count);
    return DoIO(&request) == 0;
}

// Gives how much came.
template <class bytes_in>
std::size_t read(IOClipReq& request, bytes_in&& bytes)
{
    request.io_Command = CMD_READ;
    request.io_Data = bytes.data();
    request.io_Length = static_cast<std::uint32_t>(bytes.size());
    return DoIO(&request) == 0 ? request.io_Actual : 0;
}

// In pieces, as long as any come. False when it ended before.
bool skip(IOClipReq& request, std::size_t length)
{
    std::array<char, 256> rest;
    // Nothing read means the end or an error, and both end the loop. So a length beyond any clip
    // reads all that is left.
    while (length > 0) {
        const std::size_t count = read(request, std::span(rest).first(std::min(length, rest.size())));
        if (count == 0)
            return false;
        length -= std::min(count, length);
    }
    return true;
}

// Finds the first text in the clip, and says how long it is.
std::size_t read_text(IOClipReq& request, std::span<char> text, std::size_t& whole)
{
    std::array<char, 12> form;
    if (read(request, form) != form.size() || std::string_view(form.data(), 4) != "FORM" ||
        std::string_view(form.data() + 8, 4) != "FTXT")
        return 0;
    std::array<char, 4> name;
    std::array<std::uint8_t, 4> size;
    while (read(request, name) == name.size() && read(request, size) == size.size()) {
        const std::size_t length = tg_load_big<std::uint32_t>(size.data());
        if (std::string_view(name.data(), name.size()) == "CHRS") {
            // Takes no more than there is room for, while whole tells the full length: of a chunk
            // of 20000, a buffer of 16383 is filled.
            const std::span wanted = text.first(std::min(length, text.size()));
            whole = length;
            return read(request, wanted) == wanted.size() ? wanted.size() : 0;
        }
        // Chunks begin at even offsets, so one of 5 bytes takes up 6.
        if (!skip(request, length + length % 2))
            return 0;
    }
    return 0;
}

}  // namespace

bool tg_gui_clip_write_text(std::string_view text)
{
    constexpr std::size_t too_long = 16895;
    // Static, as it is large for an Amiga's stack. A text that reaches the limit once its emoji
    // are expanded is refused and not cut.
    static tg_plain_text<too_long + 64> plain;
    tg_gui_emoji_expand_pairs(plain, text);
    return plain.size() < too_long && tg_gui_clip_write_text_raw(plain.view());
}

bool tg_gui_clip_write_text_raw(std::string_view text)
{
    // Refused before the device is opened, so an empty text leaves the clipboard as it was.
    if (text.empty())
        return false;
    tg_gui_device<IOClipReq> clipboard;
    if (!clipboard.is_open)
        return false;
    IOClipReq& request = clipboard.request;
    const clip_header header(text.size());
    // Stops at the first write that fails. A text of odd length gets one more byte, which the
    // form's size already includes.
    const bool is_written = write(request, &header, sizeof header) && write(request, text.data(), text.size()) &&
                            (text.size() % 2 == 0 || write(request, "", 1));
    // Also ends one that failed.
    request.io_Command = CMD_UPDATE;
    // DoIO stands first, so the clip is ended even when is_written is false.
    return DoIO(&request) == 0 && is_written;
}

std::size_t tg_gui_clip_read_text(tg_plain_text<16384>& text)
{
    static std::array<char, 16383> clip;
    text.clear();
    tg_gui_device<IOClipReq> clipboard;
    if (!clipboard.is_open)
        return 0;
    std::size_t whole = 0;
    const std::size_t length = read_text(clipboard.request, clip, whole);
    // The device keeps a clip for its reader until he has seen its end.
    skip(clipboard.request, std::string_view::npos);
    // Line ends become one newline each: a, CR, LF, b gives three letters. A tab becomes a space,
    // and other control characters are dropped. The unsigned comparison keeps letters from 128 on,
    // which would be negative as signed char.
    char before = 0;
    for (const char letter : std::string_view(clip.data(), length)) {
        const bool is_second_half = letter == '\n' && before == '\r';
        before = letter;
        const char clean = letter == '\r' ? '\n' : letter == '\t' ? ' ' : letter;
        if (!is_second_half && (clean == '\n' || static_cast<unsigned char>(clean) >= ' '))
            text.append({&clean, 1});
    }
    // Adds what didn't fit into the buffer, so a result above text.size() tells the caller that
    // the text was cut. With 20000 letters in the clip, 3617 are added.
    return text.size() + (length > 0 ? whole - length : 0);
}
