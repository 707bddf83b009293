/*
 * Carries text between the program's clips and the host's clipboard, converting it on the way.
 * Writings only collect in written_ until an update hands them over, and each command is replied
 * to before begin returns.
 */
#include "clipboard.hpp"

#include <algorithm>

#include "display.hpp"
#include "display_charset.hpp"
#include "text_clip.hpp"

bool OpenDevice(IOClipReq* /*request*/)
{
    return host::the_display() != nullptr;
}

void IOClipReq::begin()
{
    if (io_Command == CMD_READ)
        read();
    else if (io_Command == CMD_WRITE)
        write();
    else
        io_Error = update() ? 0 : -1;
    ReplyMsg(this);
}

void IOClipReq::read()
{
    // The text is fetched only here, so later pieces belong to the same clip even if the host's
    // clipboard changes meanwhile.
    if (io_Offset == 0) {
        const std::string text = host::the_display()->clipboard();
        read_ = text.empty() ? "" : host::clip_of_text(host::from_utf8(text));
    }
    const std::size_t start = std::min<std::size_t>(io_Offset, read_.size());
    const std::size_t count = std::min<std::size_t>(io_Length, read_.size() - start);
    if (io_Data != nullptr)
        std::copy_n(read_.begin() + static_cast<std::ptrdiff_t>(start), count, static_cast<char*>(io_Data));
    io_Actual = static_cast<std::uint32_t>(count);
    io_Offset += io_Actual;
}

void IOClipReq::write()
{
    // Drops what is behind the offset, or fills up to it with zeros.
    written_.resize(io_Offset);
    written_.append(static_cast<const char*>(io_Data), io_Length);
    io_Actual = io_Length;
    io_Offset += io_Length;
}

bool IOClipReq::update()
{
    const std::optional<std::string> text = host::text_of_clip(written_);
    // io_Offset stays as it is, so the next clip needs it set to 0.
    written_.clear();
    return text && host::the_display()->set_clipboard(host::to_utf8(*text));
}
