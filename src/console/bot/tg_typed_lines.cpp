/*
 * Reads standard input one character at a time and hands it out in pieces that end at a line end
 * or, where a long line fills the buffer, behind a whole UTF-8 character.
 */
#include "tg_typed_lines.hpp"

#include <utility>

#include "tg_platform.hpp"

tg_typed tg_typed_lines::next(std::uint32_t seconds, piece& text)
{
    constexpr std::uint32_t an_hour = 3600;
    // The time limit holds only for the start of a line.
    if (!is_inside_line_ && seconds > 0 && !tg_platform_stdin_readable(seconds))
        return tg_typed::nothing;

    const tg_typed kind = std::exchange(is_inside_line_, false) ? tg_typed::rest : tg_typed::line;
    tg_plain_text<piece::capacity() + 1> typed(begun_);
    begun_.clear();
    char key = 0;
    while (key != '\n' && typed.size() < typed.capacity()) {
        const tg_stdin_result read = tg_platform_stdin_read_char(an_hour, key);
        if (read == tg_stdin_result::end && (typed.empty() || tg_platform_break_pending()))
            return tg_typed::end;
        if (read == tg_stdin_result::end)
            break;
        if (read == tg_stdin_result::read)
            typed.append({&key, 1});
    }
    is_inside_line_ = typed.size() == typed.capacity() && key != '\n';
    text = is_inside_line_ ? tg_whole_utf8(typed) : typed.view();
    // Bytes of a character that was cut off wait here and start the next piece.
    begun_ = typed.view().substr(text.size());
    return kind;
}
