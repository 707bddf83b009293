#include "tg_format.hpp"

#include <algorithm>
#include <charconv>

namespace {

constexpr std::size_t widest = 40;
constexpr std::string_view blanks = "                                        ";
constexpr std::string_view zeros = "0000000000000000000000000000000000000000";
static_assert(blanks.size() == widest && zeros.size() == widest);

// What stands between a percent sign and the end of its conversion.
struct conversion {
    std::string_view flags;
    std::string_view width_digits;
    std::size_t width = 0;
    std::size_t precision = std::string_view::npos;
    bool is_long = false;
    char letter = '\0';  // NUL when the format ends before it

    bool left() const { return flags.find('-') != std::string_view::npos; }
    bool zero_filled() const { return !left() && flags.find('0') != std::string_view::npos; }
};

bool is_digit(char letter)
{
    return letter >= '0' && letter <= '9';
}

std::string_view take_digits(std::string_view& rest)
{
    const auto end = std::find_if_not(rest.begin(), rest.end(), is_digit);
    const std::string_view digits(rest.data(), static_cast<std::size_t>(end - rest.begin()));
    rest.remove_prefix(digits.size());
    return digits;
}

std::size_t number_up_to(std::string_view digits, std::size_t limit)
{
    std::size_t value = 0;
    for (const char digit : digits)
        value = std::min(limit, value * 10 + static_cast<std::size_t>(digit - '0'));
    return value;
}

// `rest` begins behind the percent sign and is moved behind the conversion.
conversion take_conversion(std::string_view& rest)
{
    conversion result;
    std::size_t flags = 0;
    while (flags < 3 && flags < rest.size() && (rest[flags] == '-' || rest[flags] == '0'))
        ++flags;
    result.flags = rest.substr(0, flags);
    rest.remove_prefix(flags);
    result.width_digits = take_digits(rest);
    result.width = number_up_to(result.width_digits, widest);
    if (rest.starts_with('.')) {
        rest.remove_prefix(1);
        result.precision = number_up_to(take_digits(rest), 1U << 28);
    }
    if (rest.starts_with('l') || rest.starts_with('h')) {
        result.is_long = rest.front() == 'l';
        rest.remove_prefix(1);
    }
    if (!rest.empty()) {
        result.letter = rest.front();
        rest.remove_prefix(1);
    }
    return result;
}

enum class wanted { nothing, number, character, text };

wanted wanted_by(char letter)
{
    switch (letter) {
        case 'd':
        case 'i':
        case 'u':
        case 'x':
        case 'X':
            return wanted::number;
        case 'c':
            return wanted::character;
        case 's':
            return wanted::text;
        default:
            return wanted::nothing;
    }
}

// The kind of the next argument that the format takes; `nothing` at its end.
wanted next_wanted(std::string_view& rest)
{
    while (true) {
        const std::size_t percent = rest.find('%');
        if (percent == std::string_view::npos)
            return wanted::nothing;
        rest.remove_prefix(percent + 1);
        const wanted kind = wanted_by(take_conversion(rest).letter);
        if (kind != wanted::nothing)
            return kind;
    }
}

struct output {
    tg_format_sink sink;
    void* target;

    void put(std::string_view piece) const
    {
        if (!piece.empty())
            sink(target, piece);
    }
    void put_padded(const conversion& how, std::string_view text) const
    {
        const std::string_view padding = blanks.substr(0, how.width > text.size() ? how.width - text.size() : 0);
        put(how.left() ? text : padding);
        put(how.left() ? padding : text);
    }
    void put_number(const conversion& how, const tg_format_argument& argument) const
    {
        const bool is_signed = how.letter == 'd' || how.letter == 'i';
        const bool is_hex = how.letter == 'x' || how.letter == 'X';
        std::array<char, 24> room;
        room[0] = '-';
        const std::uint64_t value = is_signed ? argument.magnitude() : argument.bits();
        const char* const end = std::to_chars(room.data() + 1, room.data() + room.size(), value, is_hex ? 16 : 10).ptr;
        if (how.letter == 'X')
            std::transform(room.data() + 1, room.data() + (end - room.data()), room.data() + 1,
                           [](char digit) { return digit >= 'a' ? static_cast<char>(digit - 'a' + 'A') : digit; });

        const std::size_t sign = is_signed && argument.negative() ? 1 : 0;
        const std::string_view digits(room.data() + 1, static_cast<std::size_t>(end - room.data()) - 1);
        if (!how.zero_filled())
            return put_padded(how, {digits.data() - sign, digits.size() + sign});
        put({room.data(), sign});
        put(zeros.substr(0, how.width > digits.size() + sign ? how.width - digits.size() - sign : 0));
        put(digits);
    }
    void put_as_read(const conversion& how) const
    {
        put("%");
        put(how.flags);
        put(how.width_digits);
        put(how.is_long ? "l" : "");
        put({&how.letter, 1});
    }
    void put_argument(const conversion& how, const tg_format_argument& argument) const
    {
        const wanted kind = wanted_by(how.letter);
        if (argument.is_text() != (kind == wanted::text))
            return;
        if (kind == wanted::text)
            return put_padded(how, argument.text(how.precision));
        if (kind == wanted::number)
            return put_number(how, argument);
        const char letter = static_cast<char>(argument.bits() & 0xFF);
        put({&letter, 1});
    }
};

}  // namespace

void tg_format_pieces(tg_format_sink sink, void* target, std::string_view format, tg_format_arguments arguments)
{
    const output out{sink, target};
    while (true) {
        const std::size_t percent = format.find('%');
        out.put(format.substr(0, percent));
        if (percent == std::string_view::npos)
            return;
        format.remove_prefix(percent + 1);
        const conversion how = take_conversion(format);
        if (how.letter == '\0')
            return;
        if (how.letter == '%') {
            out.put("%");
        } else if (wanted_by(how.letter) == wanted::nothing) {
            out.put_as_read(how);
        } else if (!arguments.empty()) {
            out.put_argument(how, arguments.front());
            arguments = arguments.subspan(1);
        }
    }
}

const char* tg_format_into(std::span<char> buffer, std::string_view format, tg_format_arguments arguments)
{
    if (buffer.empty())
        return "";
    struct filled {
        std::span<char> room;
        std::size_t length = 0;
        bool full = false;
    } text{buffer.first(buffer.size() - 1)};
    const auto sink = [](void* target, std::string_view piece) {
        auto& out = *static_cast<filled*>(target);
        if (out.full)
            return;
        const std::span<char> rest = out.room.subspan(out.length);
        const std::size_t count = tg_cut_by_look::length(piece, rest.size());
        std::copy_n(piece.data(), count, rest.data());
        out.length += count;
        out.full = count < piece.size();
    };
    tg_format_pieces(sink, &text, format, arguments);
    buffer[text.length] = '\0';
    return buffer.data();
}

void tg_print_list(std::FILE* stream, std::string_view format, tg_format_arguments arguments)
{
    // Standard output is unbuffered, so a line is gathered here and written in one go.
    struct gathered {
        std::FILE* stream;
        std::size_t length = 0;
        std::array<char, 512> bytes;

        void flush()
        {
            std::fwrite(bytes.data(), 1, length, stream);
            length = 0;
        }
    } line{stream, 0, {}};
    const auto sink = [](void* target, std::string_view piece) {
        auto& out = *static_cast<gathered*>(target);
        if (piece.size() > out.bytes.size() - out.length)
            out.flush();
        if (piece.size() > out.bytes.size()) {
            std::fwrite(piece.data(), 1, piece.size(), out.stream);
            return;
        }
        std::copy_n(piece.data(), piece.size(), out.bytes.data() + out.length);
        out.length += piece.size();
    };
    tg_format_pieces(sink, &line, format, arguments);
    line.flush();
}

bool tg_format_same_arguments(std::string_view one, std::string_view other)
{
    while (true) {
        const wanted kind = next_wanted(one);
        if (kind != next_wanted(other))
            return false;
        if (kind == wanted::nothing)
            return true;
    }
}
