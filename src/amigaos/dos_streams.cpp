/*
 * Opens, selects, reads and writes the streams that the program knows as BPTRs. Open turns a name
 * into a descriptor and wraps it in a host::stream on the heap, which lasts until Close deletes
 * it. Calls on a stream go through stream_of, which needs a handle that isn't null. The selected
 * input and output are shared state, where null stands for the host's standard stream.
 */
#include <fcntl.h>
#include <unistd.h>

#include <memory>
#include <string_view>
#include <utility>

#include "console_window.hpp"
#include "dos.hpp"
#include "names.hpp"
#include "signals.hpp"
#include "streams.hpp"
#include "terminal_mode.hpp"

namespace {

BPTR selected_input = nullptr;
BPTR selected_output = nullptr;
MsgPort* console_task = nullptr;

// Every handle that a call below gets was given out by one of them.
host::stream& stream_of(BPTR handle)
{
    return static_cast<host::stream&>(*handle);
}

int open_console(std::string_view window)
{
    const int terminal = open("/dev/tty", O_RDWR | O_CLOEXEC);
    // Without a controlling terminal the open fails. Should the move below return, the negative
    // descriptor makes Open give null.
    if (terminal >= 0) {
        host::watch_console_window();
        return terminal;
    }
    host::move_to_console_window(window);
    return terminal;
}

int open_file(const char* name, std::int32_t mode)
{
    const std::optional<std::string> path = host::path_of(name);
    // Only MODE_NEWFILE creates the file or empties it; with any other mode it has to exist.
    const int creation = mode == MODE_NEWFILE ? O_CREAT | O_TRUNC : 0;
    return path ? open(path->c_str(), O_RDWR | O_CLOEXEC | creation, 0666) : -1;
}

}  // namespace

host::stream& host::selected_input()
{
    return stream_of(Input());
}

BPTR Open(const char* name, std::int32_t mode)
{
    constexpr std::string_view console = "CON:";
    const std::string_view text = name != nullptr ? name : "";
    // "CON:0/0/640/200/Log" hands "0/0/640/200/Log" to open_console. "*" and "NIL:" don't start
    // like that and get their devices from path_of.
    const int file = text.starts_with(console) ? open_console(text.substr(console.size())) : open_file(name, mode);
    return file >= 0 ? new host::stream(file) : nullptr;
}

bool Close(BPTR stream)
{
    // Owns the stream until the return, so that it is deleted even when close fails, and as the
    // type that Open created.
    const std::unique_ptr<host::stream> closing(stream != nullptr ? &stream_of(stream) : nullptr);
    return closing && close(closing->descriptor) == 0;
}

std::int32_t Read(BPTR stream, void* buffer, std::int32_t length)
{
    // A negative length would become a huge std::size_t in the cast below.
    if (stream == nullptr || length < 0)
        return -1;
    return stream_of(stream).read({static_cast<char*>(buffer), static_cast<std::size_t>(length)});
}

std::int32_t Write(BPTR stream, const void* buffer, std::int32_t length)
{
    if (stream == nullptr || length < 0)
        return -1;
    const std::string_view bytes(static_cast<const char*>(buffer), static_cast<std::size_t>(length));
    return stream_of(stream).write(bytes) ? length : -1;
}

BPTR Input()
{
    return selected_input != nullptr ? selected_input : &host::standard_input();
}

BPTR Output()
{
    return selected_output != nullptr ? selected_output : &host::standard_output();
}

BPTR SelectInput(BPTR stream)
{
    // Input puts the standard stream in place of null, so the caller gets something that it can
    // select again later.
    const BPTR before = Input();
    selected_input = stream;
    return before;
}

BPTR SelectOutput(BPTR stream)
{
    const BPTR before = Output();
    selected_output = stream;
    return before;
}

bool IsInteractive(BPTR stream)
{
    return stream != nullptr && stream_of(stream).is_terminal();
}

bool SetMode(BPTR stream, std::int32_t mode)
{
    return stream != nullptr && host::set_raw_mode(stream->descriptor, mode != 0);
}

bool WaitForChar(BPTR stream, std::int32_t microseconds)
{
    return stream != nullptr && stream_of(stream).wait(std::chrono::microseconds(microseconds));
}

MsgPort* HandlerPort(BPTR stream)
{
    const bool has_handler = stream != nullptr && !stream_of(stream).is_nil();
    // The stream's own address serves as a port that isn't null. No MsgPort lies behind it, so
    // nobody may look into it.
    return has_handler ? reinterpret_cast<MsgPort*>(stream) : nullptr;
}

// The program's only console is its controlling terminal, and that is what "*" opens.
MsgPort* SetConsoleTask(MsgPort* handler)
{
    return std::exchange(console_task, handler);
}
