/*
 * Takes bytes from the console's input and picks the answer to a question about its size out of
 * them. ask_size sends the question, read_report collects bytes until the awaited answer is
 * complete, and whatever else came goes to the end of kept_. read hands those bytes out before it
 * asks the platform for new ones, so keys typed while an answer was on its way keep their order.
 */
#include "tg_console_keys.hpp"

#include <algorithm>
#include <cstdio>

#include "tg_scan.hpp"
#include "tg_terminal.hpp"

namespace {

// The screen subtracts unsigned numbers: eight rows, less three of a composer and two for status
// and separator, still leave three for messages.
constexpr tg_console_size smallest{8, 20};
constexpr tg_console_size largest{300, 1000};

bool is_in_numbers(char byte)
{
    return (byte >= '0' && byte <= '9') || byte == ';' || byte == ' ';
}

std::uint32_t take_number(std::string_view& fields)
{
    const std::string_view digits = fields.substr(0, fields.find_first_of("; "));
    fields.remove_prefix(std::min(digits.size() + 1, fields.size()));
    return tg_parse_decimal_ulong(digits).value_or(0);
}

}  // namespace

bool tg_has_room_for_layout(const tg_console_size& size)
{
    return size.rows >= smallest.rows && size.rows <= largest.rows && size.columns >= smallest.columns &&
           size.columns <= largest.columns;
}

tg_stdin_result tg_console_keys::read(std::uint32_t seconds, char& byte)
{
    if (kept_.empty())
        return tg_platform_stdin_read_char(seconds, byte);
    byte = kept_.front();
    kept_.erase(0, 1);
    return tg_stdin_result::read;
}

std::optional<tg_console_size> tg_console_keys::ask_size()
{
    // The numbers of the window's bounds are its first row and column, and the last ones.
    tg_terminal_ask("0 q");
    std::vector<std::uint32_t> numbers = read_report('r');
    std::size_t wanted = 4;
    if (numbers.empty()) {
        // Others tell where the cursor is when it can't go any further.
        std::fputs("\33[9999;9999H", stdout);
        tg_terminal_ask("6n");
        numbers = read_report('R');
        wanted = 2;
    }
    if (numbers.size() < wanted)
        return std::nullopt;
    // The last two wanted numbers are rows and columns: 1;1;25;80 gives 25 and 80, and so does a
    // cursor report of 25;80.
    return tg_console_size{numbers[wanted - 2], numbers[wanted - 1]};
}

// Its numbers. All else that comes, also other reports, stays for whoever reads keys.
std::vector<std::uint32_t> tg_console_keys::read_report(char kind)
{
    constexpr std::uint32_t patience = 2;
    constexpr int most_typed = 64;
    std::string came;
    std::size_t begin = 0;  // of the report's numbers
    for (int typed = 0; typed <= most_typed;) {
        char byte = 0;
        if (tg_platform_stdin_read_char(patience, byte) != tg_stdin_result::read)
            break;
        came += byte;
        if (byte == '\x9B' || came.ends_with("\33[")) {
            begin = came.size();
        } else if (begin == 0) {
            ++typed;
        } else if (byte == kind) {
            std::string_view fields = std::string_view(came).substr(begin, came.size() - 1 - begin);
            std::vector<std::uint32_t> numbers;
            while (!fields.empty())
                numbers.push_back(take_number(fields));
            // The introducer goes, too: two bytes for ESC and a bracket, one for the single byte.
            kept_ += came.substr(0, begin - (came[begin - 1] == '[' ? 2 : 1));
            return numbers;
        } else if (!is_in_numbers(byte)) {
            // Some other sequence, such as a cursor key's. Its bytes stay in came.
            begin = 0;
        }
    }
    kept_ += came;
    return {};
}
