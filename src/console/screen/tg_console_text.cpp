/*
 * Measures, cuts and wraps text by the columns it takes on the console. tg_take_console_unit is
 * the base of it all: it removes one control sequence or one character from the front of a text
 * and tells its bytes and width. The other functions walk from unit to unit, so they don't cut
 * through a sequence or a character of several bytes. Which bytes form a unit depends on the
 * console's charset at the time of the call.
 */
#include "tg_console_text.hpp"

#include <algorithm>
#include <iterator>

#include "tg_console_ui.hpp"
#include "tg_display.hpp"

namespace {

struct code_points {
    char32_t first;
    char32_t last;
};

// Wherever terminals differ, the wider answer does no harm: the row ends a little early.
constexpr code_points wide[] = {
    {0x1100, 0x115F},   {0x231A, 0x231B},   {0x2329, 0x232A}, {0x23E9, 0x23EC}, {0x23F0, 0x23F0},   {0x23F3, 0x23F3},
    {0x25FD, 0x25FE},   {0x2614, 0x2615},   {0x2648, 0x2653}, {0x267F, 0x267F}, {0x2693, 0x2693},   {0x26A1, 0x26A1},
    {0x26AA, 0x26AB},   {0x26BD, 0x26BE},   {0x26C4, 0x26C5}, {0x26CE, 0x26CE}, {0x26D4, 0x26D4},   {0x26EA, 0x26EA},
    {0x26F2, 0x26F3},   {0x26F5, 0x26F5},   {0x26FA, 0x26FA}, {0x26FD, 0x26FD}, {0x2705, 0x2705},   {0x270A, 0x270B},
    {0x2728, 0x2728},   {0x274C, 0x274C},   {0x274E, 0x274E}, {0x2753, 0x2755}, {0x2757, 0x2757},   {0x2795, 0x2797},
    {0x27B0, 0x27B0},   {0x27BF, 0x27BF},   {0x2B1B, 0x2B1C}, {0x2B50, 0x2B50}, {0x2B55, 0x2B55},   {0x2E80, 0x3029},
    {0x302E, 0x303E},   {0x3041, 0x3098},   {0x309B, 0xA4CF}, {0xA960, 0xA97F}, {0xAC00, 0xD7A3},   {0xF900, 0xFAFF},
    {0xFE10, 0xFE1F},   {0xFE30, 0xFE6F},   {0xFF01, 0xFF60}, {0xFFE0, 0xFFE6}, {0x16FE0, 0x1B2FF}, {0x1F000, 0x1F1E5},
    {0x1F200, 0x1FAFF}, {0x20000, 0x3FFFF},
};

// Beside those that never show in display text.
constexpr code_points on_the_one_before[] = {
    {0x0483, 0x0489}, {0x0591, 0x05BD}, {0x05BF, 0x05BF}, {0x05C1, 0x05C2}, {0x05C4, 0x05C5},  // Cyrillic, Hebrew
    {0x0610, 0x061A}, {0x064B, 0x065F}, {0x0670, 0x0670}, {0x06D6, 0x06DC}, {0x06DF, 0x06E4},  // Arabic
    {0x0900, 0x0902}, {0x093C, 0x093C}, {0x0941, 0x0948}, {0x094D, 0x094D}, {0x0951, 0x0957},  // Devanagari
    {0x0E31, 0x0E31}, {0x0E34, 0x0E3A}, {0x0E47, 0x0E4E},                                      // Thai
    {0x302A, 0x302D}, {0x3099, 0x309A},
};

// The ranges must be sorted and must not overlap. The search finds the first one that doesn't end
// before the code point, and its start decides: 0x2616 finds 0x2648 to 0x2653, which begins later,
// so it isn't contained.
template <std::size_t count>
bool contains(const code_points (&ranges)[count], char32_t code_point)
{
    const auto* const range = std::lower_bound(std::begin(ranges), std::end(ranges), code_point,
                                               [](const code_points& each, char32_t one) { return each.last < one; });
    return range != std::end(ranges) && range->first <= code_point;
}

std::size_t columns_of(char32_t code_point)
{
    if (code_point < 0x0300)
        return 1;
    if (contains(wide, code_point))
        return 2;
    return contains(on_the_one_before, code_point) || tg_mtproto_display_codepoint_is_invisible(code_point) ? 0 : 1;
}

// The length of a control sequence at the start of a text; 0 when there is none.
std::size_t sequence_length(std::string_view text)
{
    // In UTF-8 the single byte is a part of some character.
    const bool is_short = text.front() == '\x9B' && tg_console_ui_charset() != tg_console_charset::utf8;
    if (!is_short && !text.starts_with("\33["))
        return 0;
    const auto is_last = [](char byte) { return byte >= '@' && byte <= '~'; };
    // The search starts behind the introducer, because its bracket would itself pass for a last
    // byte. The sequence of ESC, bracket, 31 and m has 5 bytes.
    const auto* const last = std::find_if(text.begin() + (is_short ? 1 : 2), text.end(), is_last);
    // An unfinished sequence takes the rest of the text, so its parameters aren't shown as
    // characters.
    return static_cast<std::size_t>(last - text.begin()) + (last != text.end() ? 1 : 0);
}

char32_t take_character(std::string_view& text)
{
    if (tg_console_ui_charset() == tg_console_charset::utf8)
        return tg_mtproto_utf8_read_codepoint(text);
    const char byte = text.front();
    text.remove_prefix(1);
    return static_cast<unsigned char>(byte);
}

// One row after the other, as wide as it gets.
class wrapper {
public:
    wrapper(std::string_view line, std::size_t width) : line_(line), width_(width) {}

    tg_console_row next()
    {
        tg_console_row row{place_, place_, 0};
        // Rows after the first are indented by up to two columns, but at least one column is left
        // for text: at a width of 1 there is no indent.
        if (place_ > 0) {
            row.begin = skip_blanks(place_);
            row.indent = std::min<std::size_t>(2, width_ - 1);
        }
        row.end = end_of_row(row.begin, std::max<std::size_t>(1, width_ - row.indent));
        // Blanks at the break are passed over here, so a line that ends in them gets no empty row
        // at its end.
        place_ = row.end < line_.size() ? skip_blanks(row.end) : row.end;
        return row;
    }
    bool is_done() const { return place_ >= line_.size(); }

private:
    std::size_t skip_blanks(std::size_t place) const
    {
        // Nothing but blanks gives npos, which becomes the end of the line.
        return std::min(line_.find_first_not_of(' ', place), line_.size());
    }
    std::size_t end_of_row(std::size_t begin, std::size_t allowed) const
    {
        std::size_t columns = 0;
        // Equal to begin as long as there is no blank to break at; one at the very start of the
        // row doesn't count, as it would leave the row empty.
        std::size_t blank = begin;
        for (std::string_view rest = line_.substr(begin); !rest.empty();) {
            const std::size_t place = line_.size() - rest.size();
            const tg_console_unit unit = tg_take_console_unit(rest);
            columns += unit.columns;
            // At least one unit goes into each row, even one that is too wide, or wrapping would
            // never end. With 4 columns, "ab cd" overflows at the d and breaks at the blank, place
            // 2; the next row begins with the c at 3.
            if (columns > allowed && place > begin)
                return unit.bytes != " " && blank > begin ? blank : place;
            if (unit.bytes == " ")
                blank = place;
        }
        return line_.size();
    }

    std::string_view line_;
    std::size_t width_;
    std::size_t place_ = 0;
};

}  // namespace

tg_console_unit tg_take_console_unit(std::string_view& text)
{
    const std::string_view from = text;
    if (const std::size_t length = sequence_length(text); length > 0) {
        text.remove_prefix(length);
        return {from.substr(0, length), 0, true, false};
    }
    const char32_t code_point = take_character(text);
    const std::string_view bytes = from.substr(0, from.size() - text.size());
    // These characters take no columns and aren't marked as shown. A combining mark takes none
    // either, but is shown, and that difference matters to tg_console_step_on.
    const bool is_control = code_point < 0x20 || (code_point >= 0x7F && code_point < 0xA0);
    return {bytes, is_control ? 0 : columns_of(code_point), false, !is_control};
}

std::size_t tg_console_columns(std::string_view text)
{
    std::size_t columns = 0;
    while (!text.empty())
        columns += tg_take_console_unit(text).columns;
    return columns;
}

std::string tg_console_without_controls(std::string_view text)
{
    std::string shown;
    while (!text.empty())
        if (const tg_console_unit unit = tg_take_console_unit(text); unit.is_shown)
            shown += unit.bytes;
    return shown;
}

// Gives a view into the caller's text. Marks of no width behind the last character that fits are
// kept, since they need no columns. Of two wide characters in 3 columns the first leaves 1, so the
// second is cut off.
std::string_view tg_console_cut(std::string_view text, std::size_t columns)
{
    std::string_view rest = text;
    while (!rest.empty()) {
        const std::size_t before = rest.size();
        const tg_console_unit unit = tg_take_console_unit(rest);
        if (unit.columns > columns)
            return text.substr(0, text.size() - before);
        columns -= unit.columns;
    }
    return text;
}

std::size_t tg_console_step_on(std::string_view text, std::size_t place)
{
    // The place may be the end of the text, which is then given back, but not beyond it: substr
    // would throw.
    std::string_view rest = text.substr(place);
    if (!rest.empty())
        tg_take_console_unit(rest);
    while (!rest.empty()) {
        std::string_view behind = rest;
        const tg_console_unit unit = tg_take_console_unit(behind);
        // Marks without width belong to the character before them, so the caret passes them
        // together. A control character or a sequence ends the group.
        if (!unit.is_shown || unit.columns > 0)
            break;
        rest = behind;
    }
    return text.size() - rest.size();
}

// Walks from the start of the text, since where a group begins can only be told from what comes
// before it. At place 0 it stays at 0.
std::size_t tg_console_step_back(std::string_view text, std::size_t place)
{
    std::size_t before = 0;
    for (std::size_t next = 0; next < place; next = tg_console_step_on(text, next))
        before = next;
    return before;
}

std::vector<tg_console_row> tg_console_wrap(std::string_view line, std::size_t width)
{
    wrapper rows(line, std::max<std::size_t>(width, 1));
    // An empty line has one row, too, so whoever draws it finds something to show.
    std::vector<tg_console_row> all{rows.next()};
    while (!rows.is_done())
        all.push_back(rows.next());
    return all;
}
