#include "streams.hpp"

#include <fcntl.h>
#include <poll.h>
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
            poll(&watched, 1, -1);
        } else if (errno != EINTR) {
            return false;
        }
    }
    return true;
}

ssize_t write_cookie(void* cookie, const char* bytes, std::size_t length)
{
    return static_cast<stream*>(cookie)->write({bytes, length}) ? static_cast<ssize_t>(length) : 0;
}

std::FILE* open_cookie(stream& to)
{
    cookie_io_functions_t functions{};
    functions.write = write_cookie;
    return fopencookie(&to, "w", functions);
}

}  // namespace

const terminal_charset* use_terminal_charset(const terminal_charset* charset)
{
    return std::exchange(text_charset, charset);
}

stream::stream(int file) : host_handle{file}
{
    look_again();
}

void stream::look_again()
{
    is_terminal_ = isatty(descriptor) != 0;
    is_nil_ = is_null_device(descriptor);
}

bool stream::reopen(const char* path, int flags)
{
    const int file = open(path, flags | O_CLOEXEC, 0666);
    if (file < 0)
        return false;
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
    if (was_coloured && !writer_.coloured())
        note_terminal_colours(descriptor, false);
    return written;
}

void stream::ask(std::string_view request)
{
    if (is_terminal_)
        write_all(descriptor, "\33[" + std::string(request));
}

bool stream::wait(std::optional<std::chrono::microseconds> limit)
{
    // The bytes of one character come together, unless the machine or the line to it is busy.
    constexpr std::chrono::seconds gap{1};
    const moment start = now();
    while (ready_.empty() && input_ == input::open) {
        std::optional<std::chrono::microseconds> rest = limit;
        if (reader_.waits_for_more())
            rest = gap;
        else if (limit)
            rest = std::max(*limit - std::chrono::duration_cast<std::chrono::microseconds>(now() - start),
                            std::chrono::microseconds::zero());
        switch (wait_for(is_nil_ ? -1 : descriptor, POLLIN, rest)) {
            case wait_end::ctrl_c:
                return true;
            case wait_end::time_out:
                if (!reader_.waits_for_more())
                    return false;
                ready_ = reader_.give_up();
                break;
            case wait_end::ready:
                take_byte();
                break;
        }
    }
    return true;
}

void stream::take_byte()
{
    char byte = 0;
    const ssize_t count = ::read(descriptor, &byte, 1);
    if (count > 0)
        ready_ = reader_.take(byte, is_terminal_ ? text_charset : nullptr);
    else if (count == 0)
        input_ = input::ended;
    else if (errno != EINTR && errno != EAGAIN)
        input_ = input::failed;
}

std::int32_t stream::read(std::span<char> buffer)
{
    if (is_nil_)
        return 0;
    wait(std::nullopt);
    if (break_pending())
        return 0;
    if (ready_.empty())
        return std::exchange(input_, input::open) == input::failed ? -1 : 0;
    const std::size_t count = std::min(buffer.size(), ready_.size());
    std::copy_n(ready_.data(), count, buffer.data());
    ready_.remove_prefix(count);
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
    stdout = translated_output;
    stderr = translated_error;
}

stream* behind(const std::FILE* file)
{
    if (file == nullptr)
        return nullptr;
    if (file == translated_output)
        return &standard_output();
    return file == translated_error ? &standard_error() : nullptr;
}

}  // namespace host
