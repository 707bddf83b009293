// Open streams. Those of a terminal speak the console's byte language to the program and
// UTF-8 to the terminal; all others hand every byte on as it is.
#pragma once

#include <chrono>
#include <cstdint>
#include <cstdio>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "handle.hpp"
#include "terminal.hpp"
#include "terminal_keys.hpp"

namespace host {

// The charset of the program's text on terminals. Null while that is UTF-8, as it is until
// somebody calls this. Gives the charset that was in use.
const terminal_charset* use_terminal_charset(const terminal_charset* charset);

class stream : public host_handle {
public:
    explicit stream(int file);
    stream(const stream&) = delete;
    stream& operator=(const stream&) = delete;

    bool is_terminal() const { return is_terminal_; }
    // "NIL:" never has anything to read.
    bool is_nil() const { return is_nil_; }
    // Puts another file behind the descriptor.
    bool reopen(const char* path, int flags);
    // Somebody else did that.
    void look_again();

    bool write(std::string_view bytes);
    // A control sequence for a report, without its beginning. True when it is one that only the
    // Amiga's console knows: then the stream answers, among what is read from it. Any other goes to
    // the terminal, with `ask`.
    bool answer(std::string_view request);
    void ask(std::string_view request);

    // Waits for something to read. The end of the input counts as that, and so does Ctrl-C.
    bool wait(std::optional<std::chrono::microseconds> limit);
    // 0 at the end of the input and after Ctrl-C, -1 for an error.
    std::int32_t read(std::span<char> buffer);

private:
    void take_byte();

    bool is_terminal_ = false;
    bool is_nil_ = false;
    terminal_writer writer_;
    terminal_keys keys_;
    terminal_reader reader_;
    // Translated and not yet read.
    std::string ready_;
    // The program wants to know when the terminal's size changes.
    bool tells_size_ = false;
    // A typed line end was read last.
    bool after_return_ = false;
    // What `read` gives when nothing more is ready.
    enum class input { open, ended, failed } input_ = input::open;
};

// The three that every program gets.
stream& standard_input();
stream& standard_output();
stream& standard_error();

// Where the program reads its keys.
stream& selected_input();

// Makes the C library's stdout and stderr print through the streams above. To be called
// once, before anything is printed.
void translate_standard_output();
// Null when the C library's stream isn't one of these two.
stream* behind(const std::FILE* file);

}  // namespace host
