/*
 * Makes a line of text out of the bytes that a console sends, and tells the caller by a
 * tg_console_key what each byte led to. Every byte enters through take(), which remembers
 * unfinished sequences and characters between calls and passes the byte on as a control, a
 * character or the end of a sequence. What begin() was told decides what Return, Tab and the
 * function keys mean. After line_done or chosen the text waits in text_ until take_line() fetches
 * it and empties the editor for the next one.
 */
#include "tg_console_editor.hpp"

#include <algorithm>
#include <functional>
#include <utility>

#include "tg_console_text.hpp"
#include "tg_console_ui.hpp"
#include "tg_scan.hpp"
#include "tg_text.hpp"

namespace {

constexpr char ctrl_c = '\3';
constexpr char escape = '\33';
// Says in one byte what escape and '[' say in two.
constexpr char short_sequence = '\x9B';
constexpr char delete_key = '\x7F';

// F1 to F10, and the same with Shift.
constexpr std::uint32_t function_keys = 20;

constexpr std::size_t most_lines = 16;

bool is_utf8()
{
    return tg_console_ui_charset() == tg_console_charset::utf8;
}

std::size_t count_characters(std::string_view text)
{
    if (!is_utf8())
        return text.size();
    // In UTF-8 every character has exactly one byte that isn't a continuation, so a two-byte
    // letter counts once.
    return static_cast<std::size_t>(std::count_if(text.begin(), text.end(), std::not_fn(tg_is_utf8_continuation)));
}

bool is_blank(std::string_view text)
{
    return tg_trimmed(text).empty();
}

}  // namespace

void tg_console_editor::begin(purpose wanted, bool single_keys, bool moves, std::size_t most)
{
    // The text and the caret stay, so what was typed before can be gone on with.
    purpose_ = wanted;
    single_keys_ = single_keys;
    moves_ = moves;
    most_ = most;
}

tg_console_typed tg_console_editor::take_line()
{
    caret_ = 0;
    recalled_.clear();
    full_noted_ = false;
    return {std::exchange(text_, {}), std::exchange(left_, {})};
}

std::string tg_console_editor::take_unsent()
{
    // Comes before the line is emptied, so that the history still has it even if it isn't given
    // back.
    remember();
    const auto [text, left] = take_line();
    // A command isn't worth giving back, but a message that a function key pushed aside is. After
    // "hello" and F2 the line is "/peer 2", and "hello" comes back from `left`.
    return is_blank(text) || text.starts_with('/') ? left : text;
}

void tg_console_editor::give_up()
{
    // Drops a half-received sequence or character, so that the next byte is read afresh. The line
    // itself stays.
    part_ = part::text;
    character_.clear();
}

tg_console_key tg_console_editor::take(char byte, bool more_waits)
{
    // Back to plain text unless a case below says otherwise. An escape that isn't followed by '['
    // is swallowed together with the byte behind it.
    switch (std::exchange(part_, part::text)) {
        case part::text:
            break;
        case part::after_escape:
            if (byte == '[')
                part_ = part::sequence;
            return tg_console_key::nothing;
        case part::sequence:
            // A byte in this range ends a sequence; those before it are its parameters and are
            // collected.
            if (byte >= '@' && byte <= '~')
                return finish_sequence(byte);
            part_ = part::sequence;
            sequence_ += byte;
            return tg_console_key::nothing;
    }
    const bool is_control = static_cast<unsigned char>(byte) < 0x20 || byte == delete_key;
    // Within a UTF-8 character the same value is an ordinary continuation byte, as in C3 9B, so it
    // begins a sequence only when no character is under way.
    if (is_control || (byte == short_sequence && character_.empty()))
        return take_control(byte, more_waits);
    return take_character(byte);
}

tg_console_key tg_console_editor::take_control(char byte, bool more_waits)
{
    character_.clear();
    const bool ended_pasted_line = std::exchange(after_return_, false);
    switch (byte) {
        case '\n':
            // Second half of a CR LF whose CR has already become a line break; otherwise one
            // pasted break would count twice.
            if (ended_pasted_line)
                return tg_console_key::nothing;
            [[fallthrough]];
        case '\r':
            // When further bytes wait right behind Return in a chat, the text was pasted, and the
            // break becomes part of the message instead of sending it.
            if (!single_keys_ || purpose_ != purpose::chat || !more_waits)
                return finish_line();
            after_return_ = byte == '\r';
            return insert_character("\n");
        case '\b':
            return erase(tg_console_step_back(text_, caret_), caret_);
        case delete_key:
            // Where the caret can move, this key erases the character at the caret; elsewhere it
            // does the same as backspace.
            return moves_ ? erase(caret_, tg_console_step_on(text_, caret_))
                          : erase(tg_console_step_back(text_, caret_), caret_);
        case '\t':
            if (!single_keys_ || purpose_ != purpose::chat)
                return insert_character("\t");
            return text_.empty() ? choose("/swap") : tg_console_key::nothing;
        case ctrl_c:
            return single_keys_ ? tg_console_key::closed : tg_console_key::nothing;
        case escape:
        case short_sequence:
            sequence_.clear();
            if (single_keys_)
                part_ = byte == escape ? part::after_escape : part::sequence;
            return tg_console_key::nothing;
        default:
            // In a message it would switch some style on.
            return tg_console_key::nothing;
    }
}

tg_console_key tg_console_editor::take_character(char byte)
{
    after_return_ = false;
    // A byte that begins a character throws away an unfinished one before it.
    if (!is_utf8() || !tg_is_utf8_continuation(byte))
        character_.clear();
    character_ += byte;
    if (is_utf8() && tg_whole_utf8(character_).empty())
        return tg_console_key::nothing;
    const std::string character = std::exchange(character_, {});
    std::string_view unit = character;
    return tg_take_console_unit(unit).is_shown ? insert_character(character) : tg_console_key::nothing;
}

void tg_console_editor::insert(std::string_view text)
{
    // Goes past take(), so nothing in the text can act as a key or end the line, while the limit
    // on its length still holds.
    for (const char byte : tg_console_without_controls(text))
        take_character(byte);
}

tg_console_key tg_console_editor::insert_character(std::string_view character)
{
    if (count_characters(text_) >= most_) {
        // A full line is reported once, and again only after something fitted in between.
        // Questions never report it.
        const bool noted = std::exchange(full_noted_, true) || purpose_ != purpose::chat;
        return noted ? tg_console_key::nothing : tg_console_key::line_full;
    }
    // Has to be found out before the insertion, while the line is still empty.
    const bool begins_command = purpose_ == purpose::chat && text_.empty() && character == "/";
    text_.insert(caret_, character);
    caret_ += character.size();
    full_noted_ = false;
    return begins_command ? tg_console_key::command_begun : tg_console_key::edited;
}

tg_console_key tg_console_editor::erase(std::size_t from, std::size_t to)
{
    if (from == to)
        return tg_console_key::nothing;
    text_.erase(from, to - from);
    caret_ = from;
    return tg_console_key::edited;
}

tg_console_key tg_console_editor::move_to(std::size_t place)
{
    if (!moves_ || place == caret_)
        return tg_console_key::nothing;
    caret_ = place;
    return tg_console_key::edited;
}

tg_console_key tg_console_editor::finish_sequence(char last)
{
    // A first number that is missing is 0.
    std::string_view rest = sequence_;
    const std::string_view digits = rest.substr(0, rest.find_first_not_of("0123456789"));
    // A number too large to parse becomes 20, which is past the last function key and so does
    // nothing. "0~" is key 1, and "10~" is key 11, the first with Shift.
    const std::uint32_t number = digits.empty() ? 0 : tg_parse_decimal_ulong(digits).value_or(function_keys);
    switch (last) {
        case '~':
            if (sequence_ == "?")
                return purpose_ == purpose::chat && text_.empty() ? choose("/help") : tg_console_key::nothing;
            return number < function_keys ? press_function_key(number + 1) : tg_console_key::nothing;
        case 'A':
        case 'B':
            return recall(last == 'A');
        case 'C':
            return move_to(tg_console_step_on(text_, caret_));
        case 'D':
            return move_to(tg_console_step_back(text_, caret_));
        case 'T':
            return tg_console_key::scroll_back;
        case 'S':
            return tg_console_key::scroll_on;
        case '|':
            // The window itself: its close gadget, or a new size.
            return number == 11   ? tg_console_key::closed
                   : number == 12 ? tg_console_key::resized
                                  : tg_console_key::nothing;
        default:
            return tg_console_key::nothing;
    }
}

tg_console_key tg_console_editor::press_function_key(std::uint32_t number)
{
    if (purpose_ == purpose::answer)
        return tg_console_key::nothing;
    if (purpose_ == purpose::chat_number)
        return choose(std::to_string(number));
    // Has to come before choose(), which overwrites the line. The message then travels in left_
    // beside the command, and take_line() hands out both.
    left_ = take_unsent();
    return choose("/peer " + std::to_string(number));
}

tg_console_key tg_console_editor::choose(std::string_view line)
{
    text_ = line;
    return tg_console_key::chosen;
}

tg_console_key tg_console_editor::finish_line()
{
    // Answers to questions stay out of the history.
    if (purpose_ == purpose::chat)
        remember();
    return tg_console_key::line_done;
}

void tg_console_editor::remember()
{
    // Neither empty lines nor the same line twice in a row are kept. With sixteen lines the oldest
    // makes room.
    if (text_.empty() || (!history_.empty() && history_.back() == text_))
        return;
    if (history_.size() == most_lines)
        history_.erase(history_.begin());
    history_.push_back(text_);
}

tg_console_key tg_console_editor::recall(bool older)
{
    if (purpose_ != purpose::chat || history_.empty())
        return tg_console_key::nothing;
    if (recalled_.empty()) {
        // A working copy with one more place at the end for the line being typed. Changes to
        // recalled lines stay in this copy until take_line() clears it; history_ isn't touched.
        recalled_ = history_;
        recalled_.emplace_back();
        recalled_place_ = history_.size();
    }
    // Stops at both ends; taking off at most recalled_place_ keeps the unsigned number from
    // wrapping below 0.
    const std::size_t place = older ? recalled_place_ - std::min<std::size_t>(recalled_place_, 1)
                                    : std::min(recalled_place_ + 1, history_.size());
    if (place == recalled_place_)
        return tg_console_key::nothing;
    // Puts the current text into its place before the other one is shown. With two lines in the
    // history, going back once stores the draft in place 2 and shows place 1; going on again
    // brings the draft back.
    recalled_[recalled_place_] = std::exchange(text_, recalled_[place]);
    recalled_place_ = place;
    caret_ = text_.size();
    return tg_console_key::edited;
}
