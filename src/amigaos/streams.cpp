/*
 * Carries the program's standard streams between their descriptors and the Amiga's console
 * conventions. What is printed to stdout or stderr passes through a cookie into `stream::write`,
 * which translates it for a terminal and leaves it alone for anything else. Input is taken byte by
 * byte in `wait`, gathers in `ready_` and leaves through `read`; reports about the window take the
 * same way. One charset serves all streams. `translate_standard_output` has to run before `behind`
 * can find a stream.
 */
#include "streams.hpp"

#include <fcntl.h>
#include <poll.h>
#include <sys/ioctl.h>
#include <sys/stat.h>
#include <sys/sysmacros.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <string>
#include <utility>

#include "events.hpp"
#include "signals.hpp"
#include "terminal_mode.hpp"

namespace host {
namespace {

const terminal_charset* text_charset = nullptr;

std::FILE* translated_output = nullptr;
std::FILE* translated_error = nullptr;

bool is_null_device(int file)
{
    struct stat found {};
    // Device 1, 3 is /dev/null on Linux, by whatever name it was opened.
    return fstat(file, &found) == 0 && S_ISCHR(found.st_mode) && found.st_rdev == makedev(1, 3);
}

bool write_all(int file, std::string_view bytes)
{
    while (!bytes.empty()) {
        const ssize_t count = ::write(file, bytes.data(), bytes.size());
        if (count >= 0) {
            bytes.remove_prefix(static_cast<std::size_t>(count));
        } else if (errno == EAGAIN) {
            // Somebody who shares the terminal made it so.
            pollfd watched{file, POLLOUT, 0};
            // Without this the loop would spin until the terminal takes more.
            poll(&watched, 1, -1);
        } else if (errno != EINTR) {
            return false;
        }
    }
    return true;
}

ssize_t write_cookie(void* cookie, const char* bytes, std::size_t length)
{
    // Reports the length before translation, which is what stdio handed over. A cookie tells of
    // failure with 0, never with a negative number.
    return static_cast<stream*>(cookie)->write({bytes, length}) ? static_cast<ssize_t>(length) : 0;
}

// How large a terminal is, as the Amiga's console reports it. Nothing when it doesn't know.
std::string bounds_report(int terminal)
{
    winsize size{};
    if (ioctl(terminal, TIOCGWINSZ, &size) != 0 || size.ws_row == 0 || size.ws_col == 0)
        return {};
    // A window of 24 rows and 80 columns gives "1;1;24;80 r" behind the escape and bracket.
    return "\33[1;1;" + std::to_string(size.ws_row) + ';' + std::to_string(size.ws_col) + " r";
}

std::FILE* open_cookie(stream& to)
{
    cookie_io_functions_t functions{};
    functions.write = write_cookie;
    // The FILE keeps only a pointer, so the stream has to outlive it.
    return fopencookie(&to, "w", functions);
}

}  // namespace

const terminal_charset* use_terminal_charset(const terminal_charset* charset)
{
    // Gives back the charset used until now, so that the caller can restore it.
    return std::exchange(text_charset, charset);
}

stream::stream(int file) : host_handle{file}
{
    look_again();
}

void stream::look_again()
{
    // Both answers are kept, so this has to run again whenever the descriptor comes to lead
    // elsewhere.
    is_terminal_ = isatty(descriptor) != 0;
    is_nil_ = is_null_device(descriptor);
}

bool stream::reopen(const char* path, int flags)
{
    // Opened first: when that fails, the stream still leads where it did.
    const int file = open(path, flags | O_CLOEXEC, 0666);
    if (file < 0)
        return false;
    // This still goes to the old place, which would otherwise keep the colours.
    if (writer_.coloured())
        write("\33[0m");
    const bool moved = dup2(file, descriptor) >= 0;
    close(file);
    look_again();
    return moved;
}

bool stream::write(std::string_view bytes)
{
    if (!is_terminal_)
        return write_all(descriptor, bytes);
    std::string translated;
    const bool was_coloured = writer_.coloured();
    writer_.translate(bytes, text_charset, translated);
    // A signal in between must not leave colours behind.
    if (!was_coloured && writer_.coloured())
        note_terminal_colours(descriptor, true);
    const bool written = write_all(descriptor, translated);
    // Only after the writing, since until then the terminal may still be coloured.
    if (was_coloured && !writer_.coloured())
        note_terminal_colours(descriptor, false);
    return written;
}

bool stream::answer(std::string_view request)
{
    // The number of a window's close gadget. Here a closed window is the end of the input.
    constexpr std::string_view closing = "11";
    constexpr std::string_view resizing = "12";
    if (request == "0 q") {
        // Ahead of the keys that wait: nobody has to read them to find it.
        ready_.insert(0, bounds_report(descriptor));
        return true;
    }
    const bool on = request.ends_with('{');
    // "12{" turns the resize event on and "12}" turns it off. For an empty request the length
    // wraps round, `substr` cuts it to what is there, and the next test refuses it.
    const std::string_view event = request.substr(0, request.size() - 1);
    if ((!on && !request.ends_with('}')) || (event != closing && event != resizing))
        return false;
    if (event == resizing) {
        tells_size_ = on;
        // Forgets a change from before the request, so that only later ones are reported.
        take_resize();
    }
    return true;
}

void stream::ask(std::string_view request)
{
    if (is_terminal_)
        write_all(descriptor, "\33[" + std::string(request));
}

// True when there is something to read, the input has ended or Ctrl-C came; false when the time is
// up. `read` tells these cases apart afterwards.
bool stream::wait(std::optional<std::chrono::microseconds> limit)
{
    // The bytes of one character come together, unless the machine or the line to it is busy. Those
    // of a key do so in any case, or Escape would be the first of another one.
    constexpr std::chrono::seconds gap{1};
    constexpr std::chrono::milliseconds key_gap{100};
    // More behind a Return is pasted text to the program. What was typed while it was busy isn't.
    if (std::exchange(after_return_, false) && limit == std::chrono::microseconds::zero())
        return false;
    const moment start = now();
    while (ready_.empty() && input_ == input::open) {
        // A character or key that has begun sets its own limit, in place of the caller's.
        // Otherwise what is left counts: of 500 ms, 300 after 200 have passed, and never less than
        // zero.
        std::optional<std::chrono::microseconds> rest = limit;
        if (reader_.waits_for_more())
            rest = gap;
        else if (keys_.waits_for_more())
            rest = key_gap;
        else if (limit)
            rest = std::max(*limit - std::chrono::duration_cast<std::chrono::microseconds>(now() - start),
                            std::chrono::microseconds::zero());
        switch (wait_for(is_nil_ ? -1 : descriptor, POLLIN, rest, tells_size_ ? was_resized : nullptr)) {
            case wait_end::ctrl_c:
                return true;
            case wait_end::time_out:
                if (!reader_.waits_for_more() && !keys_.waits_for_more())
                    return false;
                // The rest of the character or key didn't come. If this yields nothing, the loop
                // goes on with the caller's limit.
                ready_ = reader_.give_up();
                keys_.give_up();
                break;
            case wait_end::ready:
                // `ready_` is empty here, so the report overwrites nothing. A key that came at the
                // same time stays in the descriptor for the next round.
                if (tells_size_ && take_resize())
                    ready_ = "\33[12|";
                else
                    take_byte();
                break;
        }
    }
    return true;
}

void stream::take_byte()
{
    char byte = 0;
    // After EINTR or EAGAIN nothing changes, and `wait` simply polls again.
    const ssize_t count = ::read(descriptor, &byte, 1);
    if (count == 0)
        input_ = input::ended;
    else if (count < 0 && errno != EINTR && errno != EAGAIN)
        input_ = input::failed;
    else if (count > 0 && !is_terminal_)
        ready_ = byte;
    else if (count > 0)
        for (const char each : keys_.take(byte))
            ready_ += reader_.take(each, text_charset);
}

std::int32_t stream::read(std::span<char> buffer)
{
    if (is_nil_)
        return 0;
    wait(std::nullopt);
    // Bytes that are ready stay there for a read after the break is cleared.
    if (break_pending())
        return 0;
    // An end or a failure is told once; the next read tries the descriptor again.
    if (ready_.empty())
        return std::exchange(input_, input::open) == input::failed ? -1 : 0;
    const std::size_t count = std::min(buffer.size(), ready_.size());
    std::copy_n(ready_.data(), count, buffer.data());
    // Needs a buffer of at least one byte. What doesn't fit stays in `ready_`.
    const char last = ready_[count - 1];
    ready_.erase(0, count);
    after_return_ = is_terminal_ && ready_.empty() && (last == '\r' || last == '\n');
    return static_cast<std::int32_t>(count);
}

stream& standard_input()
{
    static stream input(STDIN_FILENO);
    return input;
}

stream& standard_output()
{
    static stream output(STDOUT_FILENO);
    return output;
}

stream& standard_error()
{
    static stream error(STDERR_FILENO);
    return error;
}

void translate_standard_output()
{
    translated_output = open_cookie(standard_output());
    translated_error = open_cookie(standard_error());
    if (translated_output == nullptr || translated_error == nullptr)
        return;
    std::setvbuf(translated_output, nullptr, _IOLBF, BUFSIZ);
    std::setvbuf(translated_error, nullptr, _IONBF, 0);
    // Both are replaced or neither is. glibc lets them be assigned, so every later printf goes
    // through the translation.
    stdout = translated_output;
    stderr = translated_error;
}

stream* behind(const std::FILE* file)
{
    // Before the translation is set up `translated_output` is null too, and a null file would
    // match it.
    if (file == nullptr)
        return nullptr;
    if (file == translated_output)
        return &standard_output();
    return file == translated_error ? &standard_error() : nullptr;
}

}  // namespace host
