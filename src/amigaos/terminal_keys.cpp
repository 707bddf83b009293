#include "terminal_keys.hpp"

#include <algorithm>
#include <iterator>
#include <string_view>
#include <utility>

namespace host {
namespace {

constexpr char escape = '\33';

struct key {
    std::string_view terminal;  // behind the escape
    std::string_view console;
};

constexpr key keys[] = {
    // F1 to F10. The first ones differ from terminal to terminal.
    {"OP", "\33[0~"},
    {"OQ", "\33[1~"},
    {"OR", "\33[2~"},
    {"OS", "\33[3~"},
    {"[[A", "\33[0~"},
    {"[[B", "\33[1~"},
    {"[[C", "\33[2~"},
    {"[[D", "\33[3~"},
    {"[[E", "\33[4~"},
    {"[11~", "\33[0~"},
    {"[12~", "\33[1~"},
    {"[13~", "\33[2~"},
    {"[14~", "\33[3~"},
    {"[15~", "\33[4~"},
    {"[17~", "\33[5~"},
    {"[18~", "\33[6~"},
    {"[19~", "\33[7~"},
    {"[20~", "\33[8~"},
    {"[21~", "\33[9~"},
    // With Shift.
    {"[1;2P", "\33[10~"},
    {"[1;2Q", "\33[11~"},
    {"[1;2R", "\33[12~"},
    {"[1;2S", "\33[13~"},
    {"[15;2~", "\33[14~"},
    {"[17;2~", "\33[15~"},
    {"[18;2~", "\33[16~"},
    {"[19;2~", "\33[17~"},
    {"[20;2~", "\33[18~"},
    {"[21;2~", "\33[19~"},
    // F12 is where an Amiga has its Help key.
    {"[24~", "\33[?~"},
    // Shift and the cursor keys scroll there; here the page keys do so, too.
    {"[1;2A", "\33[T"},
    {"[1;2B", "\33[S"},
    {"[5~", "\33[T"},
    {"[6~", "\33[S"},
    {"OA", "\33[A"},
    {"OB", "\33[B"},
    {"OC", "\33[C"},
    {"OD", "\33[D"},
    {"[3~", "\x7F"},
};

bool is_line_end(char byte)
{
    return byte == '\r' || byte == '\n';
}

bool is_control(char byte)
{
    return static_cast<unsigned char>(byte) < 0x20 || byte == '\x7F';
}

// Of a sequence's numbers, or the second bracket of the Linux console's.
bool is_inside(std::string_view begun, char byte)
{
    return (byte >= ' ' && byte <= '?') || (byte == '[' && begun == "[");
}

}  // namespace

std::string terminal_keys::take(char byte)
{
    switch (std::exchange(part_, part::text)) {
        case part::text:
            break;
        case part::after_escape:
            begun_ = byte;
            if (byte == '[' || byte == 'O')
                part_ = part::sequence;
            else if (byte == escape)
                part_ = part::after_escape;
            else if (pasting_)
                return paste(" ") + take_character(byte);
            // A character with Alt is none that anybody wants.
            return {};
        case part::sequence:
            if (is_control(byte))
                break;  // the sequence was broken off
            begun_ += byte;
            if (!is_inside(begun_.substr(0, begun_.size() - 1), byte))
                return finish_sequence();
            part_ = part::sequence;
            return {};
    }
    if (byte == escape) {
        part_ = part::after_escape;
        return {};
    }
    return take_character(byte);
}

std::string terminal_keys::take_character(char byte)
{
    if (pasting_)
        return paste({&byte, 1});
    return std::string(1, byte == '\x7F' ? '\b' : byte);
}

std::string terminal_keys::finish_sequence()
{
    const std::string_view sequence = begun_;
    if (sequence == "[200~") {
        pasting_ = true;
        return {};
    }
    if (sequence == "[201~") {
        // The line ends behind a pasted text send nothing off.
        pasting_ = false;
        pasted_line_ends_.clear();
        return {};
    }
    if (pasting_)
        return paste(" " + begun_);
    const auto* const known =
        std::find_if(std::begin(keys), std::end(keys), [&](const key& each) { return each.terminal == sequence; });
    if (known != std::end(keys))
        return std::string(known->console);
    // Home and End would be function keys there.
    const bool means_something_else = sequence.ends_with('~') || !sequence.starts_with('[');
    return means_something_else ? std::string() : escape + begun_;
}

// A line end comes only together with what follows, so that whoever reads it sees that it was
// pasted.
std::string terminal_keys::paste(std::string_view text)
{
    std::string out;
    for (const char byte : text) {
        if (is_line_end(byte)) {
            pasted_line_ends_ += byte;
            continue;
        }
        out += std::exchange(pasted_line_ends_, {});
        out += is_control(byte) ? ' ' : byte;
    }
    return out;
}

}  // namespace host
