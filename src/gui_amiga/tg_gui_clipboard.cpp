#include "tg_gui_clipboard.hpp"

#include <array>

#include "clipboard.hpp"
#include "tg_bytes.hpp"
#include "tg_guard.hpp"
#include "tg_gui_text.hpp"

namespace {

// What stands before the text of an IFF file that has nothing else.
struct clip_header {
    explicit clip_header(std::size_t length)
    {
        const auto size = static_cast<std::uint32_t>(length);
        tg_store_big(form_size.data(), size + size % 2 + 12);
        tg_store_big(text_size.data(), size);
    }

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

}  // namespace

bool tg_gui_clip_write_text(std::string_view text)
{
    constexpr std::size_t too_long = 16895;
    static tg_plain_text<too_long + 64> plain;
    tg_gui_emoji_expand_pairs(plain, text);
    return plain.size() < too_long && tg_gui_clip_write_text_raw(plain.view());
}

bool tg_gui_clip_write_text_raw(std::string_view text)
{
    if (text.empty())
        return false;
    MsgPort* const port = CreateMsgPort();
    if (port == nullptr)
        return false;
    const tg_at_scope_end delete_port([port] { DeleteMsgPort(port); });
    IOClipReq request(port);
    if (!OpenDevice(&request))
        return false;
    const tg_at_scope_end close([&request] { CloseDevice(&request); });
    const clip_header header(text.size());
    const bool is_written = write(request, &header, sizeof header) && write(request, text.data(), text.size()) &&
                            (text.size() % 2 == 0 || write(request, "", 1));
    // Also ends one that failed.
    request.io_Command = CMD_UPDATE;
    return DoIO(&request) == 0 && is_written;
}
