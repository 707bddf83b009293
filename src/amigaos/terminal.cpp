#include "terminal.hpp"

#include <algorithm>
#include <charconv>
#include <utility>

namespace host {
namespace {

constexpr char escape = '\33';
// Shown for bytes that are none in UTF-8.
constexpr std::string_view no_character = "\uFFFD";

// The pens of a Workbench screen as the colours that every terminal has.
struct pen {
    std::string_view foreground;
    std::string_view background;
};
constexpr std::array<pen, 8> pens{{
    {"37", "47"},   // grey
    {"30", "40"},   // black
    {"97", "107"},  // white
    {"94", "104"},  // blue
    {"91", "101"},  // red
    {"92", "102"},  // green
    {"34", "44"},   // dark blue
    {"33", "43"},   // orange
}};

constexpr std::uint8_t value(char byte)
{
    return static_cast<std::uint8_t>(byte);
}

bool is_continuation(char byte)
{
    return (value(byte) & 0xC0) == 0x80;
}

bool is_numbers(std::string_view text)
{
    return text.find_first_not_of("0123456789;") == std::string_view::npos;
}

// Bell, backspace, tab, line feed and carriage return. Others do something else on the
// console on AmigaOS than here, or nothing at all.
bool is_shared_control(char byte)
{
    return (byte >= '\a' && byte <= '\n') || byte == '\r';
}

// How many bytes a UTF-8 character has that begins with this one; 0 when none does.
std::size_t utf8_length(char first)
{
    const std::uint8_t byte = value(first);
    if (byte < 0x80)
        return 1;
    if (byte >= 0xC2 && byte <= 0xDF)
        return 2;
    if (byte >= 0xE0 && byte <= 0xEF)
        return 3;
    return byte >= 0xF0 && byte <= 0xF4 ? 4 : 0;
}

// U+0080 to U+009F are control characters to a terminal. So is, to a careless one, any that is
// spelled with more bytes than it needs.
bool is_hidden_control(char first, char second)
{
    const int lowest = first == '\xC2' || first == '\xE0' ? 0xA0 : first == '\xF0' ? 0x90 : 0x80;
    return value(second) < lowest;
}

}  // namespace

void terminal_writer::translate(std::string_view bytes, const terminal_charset* charset, std::string& out)
{
    for (const char byte : bytes)
        take(byte, charset, out);
}

void terminal_writer::take(char byte, const terminal_charset* charset, std::string& out)
{
    switch (std::exchange(part_, part::text)) {
        case part::text:
            take_text(byte, charset, out);
            break;
        case part::character:
            take_character(byte, charset, out);
            break;
        case part::after_escape:
            // Whatever else may follow an escape isn't for the terminal's eyes.
            if (byte == '[')
                part_ = part::sequence;
            length_ = 0;
            break;
        case part::sequence:
            take_sequence(byte, charset, out);
            break;
    }
}

void terminal_writer::take_text(char byte, const terminal_charset* charset, std::string& out)
{
    constexpr char csi = '\x9B';
    if (byte == escape) {
        part_ = part::after_escape;
    } else if (value(byte) < 0x20 || byte == '\x7F') {
        if (is_shared_control(byte))
            out += byte;
    } else if (value(byte) < 0x80) {
        out += byte;
    } else if (charset == nullptr) {
        begun_[0] = byte;
        length_ = 1;
        if (utf8_length(byte) > 0)
            part_ = part::character;
        else
            out += no_character;
    } else if (byte == csi) {
        part_ = part::sequence;
        length_ = 0;
    } else if (value(byte) >= 0xA0) {
        std::array<char, 5> character;
        out.append(character.data(), charset->to_utf8(value(byte), character));
    }
}

// Only whole ones are passed on: some terminals take single bytes for control characters.
void terminal_writer::take_character(char byte, const terminal_charset* charset, std::string& out)
{
    if (!is_continuation(byte)) {
        out += no_character;
        take_text(byte, charset, out);
        return;
    }
    begun_[length_++] = byte;
    if (length_ < utf8_length(begun_[0]))
        part_ = part::character;
    else if (!is_hidden_control(begun_[0], begun_[1]))
        out.append(begun_.data(), length_);
}

void terminal_writer::take_sequence(char byte, const terminal_charset* charset, std::string& out)
{
    if (byte >= '@' && byte <= '~') {
        finish_sequence(byte, out);
    } else if (byte >= ' ' && byte < '@') {
        part_ = part::sequence;
        // One that is too long stays too long, and is dropped at its end.
        if (length_ < begun_.size())
            begun_[length_++] = byte;
    } else {
        take_text(byte, charset, out);  // the sequence was broken off
    }
}

void terminal_writer::finish_sequence(char last, std::string& out)
{
    // Moving the cursor, erasing, inserting and deleting lines. Whatever makes the terminal answer is
    // left out: the answer would stand there as if the user had typed it, also in the shell.
    constexpr std::string_view same_everywhere = "HJKLM";
    const std::string_view numbers(begun_.data(), length_);
    if (length_ == begun_.size() || !is_numbers(numbers))
        return;
    if (last == 'm')
        write_colours(numbers, out);
    else if (same_everywhere.find(last) != std::string_view::npos)
        out.append("\33[").append(numbers) += last;
}

void terminal_writer::write_colours(std::string_view numbers, std::string& out)
{
    out += "\33[";
    for (std::size_t begin = 0; begin <= numbers.size();) {
        const std::size_t end = std::min(numbers.find(';', begin), numbers.size());
        const std::string_view text = numbers.substr(begin, end - begin);
        unsigned number = 0;
        std::from_chars(text.data(), text.data() + text.size(), number);
        coloured_ = number != 0;
        if (begin > 0)
            out += ';';
        if (number >= 30 && number <= 37)
            out += pens[number - 30].foreground;
        else if (number >= 40 && number <= 47)
            out += pens[number - 40].background;
        else
            out += text;
        begin = end + 1;
    }
    out += 'm';
}

std::string_view terminal_reader::take(char byte, const terminal_charset* charset)
{
    if (charset == nullptr) {
        bytes_[0] = byte;
        return {bytes_.data(), 1};
    }
    // What isn't UTF-8 passes as it is.
    std::size_t broken = 0;
    if (length_ > 0 && !is_continuation(byte)) {
        broken = std::exchange(length_, 0);
        std::copy_n(character_.data(), broken, bytes_.data());
    }
    const std::size_t wanted = utf8_length(length_ > 0 ? character_[0] : byte);
    if (wanted < 2) {
        bytes_[broken] = byte;
        return {bytes_.data(), broken + 1};
    }
    character_[length_++] = byte;
    if (length_ < wanted)
        return {bytes_.data(), broken};
    length_ = 0;
    // Its byte would begin a control sequence, or mean nothing.
    if (is_hidden_control(character_[0], character_[1]))
        return " ";
    return {bytes_.data(), charset->from_utf8({character_.data(), wanted}, bytes_)};
}

std::string_view terminal_reader::give_up()
{
    return {character_.data(), std::exchange(length_, 0)};
}

}  // namespace host
