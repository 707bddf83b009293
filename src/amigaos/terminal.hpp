// The program speaks the byte language of the Amiga console: one byte for a character, and
// colours that are numbers of screen pens. A terminal of this host speaks UTF-8 and numbers
// its colours otherwise. These two translate, bytes to bytes, and know no stream. Characters
// and control sequences may come in pieces.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace host {

// The program's 8-bit text. Where a translator gets none, that text is UTF-8 already and
// passes unchanged.
struct terminal_charset {
    // Both write the other form of one character and give its length.
    std::size_t (*to_utf8)(std::uint8_t byte, std::span<char, 5> character);
    std::size_t (*from_utf8)(std::string_view character, std::span<char> bytes);
};

// What the program prints. Only what the Amiga's console would act upon
// reaches the terminal: no text from outside can set off anything else there.
class terminal_writer {
public:
    void translate(std::string_view bytes, const terminal_charset* charset, std::string& out);
    // Whether other colours than the terminal's own are in force.
    bool coloured() const { return coloured_; }

private:
    enum class part { text, character, after_escape, sequence };

    void take(char byte, const terminal_charset* charset, std::string& out);
    void take_text(char byte, const terminal_charset* charset, std::string& out);
    void take_character(char byte, const terminal_charset* charset, std::string& out);
    void take_sequence(char byte, const terminal_charset* charset, std::string& out);
    void finish_sequence(char last, std::string& out);
    void write_colours(std::string_view numbers, std::string& out);

    part part_ = part::text;
    // What has come of a character in UTF-8, or of a control sequence behind its start.
    std::array<char, 32> begun_{};
    std::size_t length_ = 0;
    bool coloured_ = false;
};

// What the user types.
class terminal_reader {
public:
    // Gives the program's bytes for a character that this byte completes. They stay until
    // the next call.
    std::string_view take(char byte, const terminal_charset* charset);
    // Whether the last character misses bytes.
    bool waits_for_more() const { return length_ > 0; }
    // Gives such a character as it came: no more of it will follow.
    std::string_view give_up();

private:
    std::array<char, 4> character_{};
    std::size_t length_ = 0;
    std::array<char, 32> bytes_{};
};

}  // namespace host
