#include "tg_print_text.hpp"

#include <algorithm>
#include <utility>

#include "tg_console_ui.hpp"
#include "tg_display.hpp"
#include "tg_locale.hpp"
#include "tg_markers.hpp"

namespace {

// The display charsets differ from here on.
constexpr char32_t first_letter_of_charsets = 0xA0;

constexpr std::string_view next_line = "\n  ";

bool is_line_or_paragraph_end(char32_t code_point)
{
    return code_point == 0x2028 || code_point == 0x2029;
}

// A letter or a digit in any of the display charsets.
bool is_readable(char byte)
{
    const auto value = static_cast<unsigned char>(byte);
    return (byte >= '0' && byte <= '9') || (byte >= 'A' && byte <= 'Z') || (byte >= 'a' && byte <= 'z') ||
           (value >= 0xC0 && value != 0xD7 && value != 0xF7);
}

bool is_symbol(char32_t code_point)
{
    return code_point > 0xFF && tg_mtproto_display_is_symbol_block(code_point);
}

// Whether all letters of the text belong to a script that the charset doesn't have.
bool is_in_another_alphabet(std::string_view text)
{
    bool has_unknown = false;
    while (!text.empty()) {
        const char32_t code_point = tg_mtproto_utf8_read_codepoint(text);
        const tg_display_character shown = tg_mtproto_display_codepoint_to_latin1(code_point);
        if (std::ranges::any_of(shown.view(), is_readable))
            return false;
        if (shown.empty() && !tg_mtproto_display_codepoint_is_invisible(code_point) && !is_symbol(code_point))
            has_unknown = true;
    }
    return has_unknown;
}

// Takes characters and keeps the last blank back, since something may follow or not.
class latin1_writer {
public:
    void take(char32_t code_point)
    {
        if (code_point == ' ') {
            if (has_blank_)
                out_ += ' ';
            has_blank_ = true;
            after_unknown_ = false;
            return;
        }
        const tg_display_character shown = tg_mtproto_display_codepoint_to_latin1(code_point);
        if (!shown.empty()) {
            write(shown);
            after_unknown_ = false;
        } else if (tg_mtproto_display_codepoint_is_invisible(code_point)) {
            return;
        } else if (is_symbol(code_point)) {
            has_blank_ = false;
            dropped_symbol_ = true;
        } else if (!after_unknown_) {
            write("?");
            after_unknown_ = true;
        }
    }
    void break_line()
    {
        has_blank_ = after_unknown_ = false;
        out_ += next_line;
    }
    std::string finish()
    {
        if (!has_written_ && dropped_symbol_)
            out_ += tg_str(1818, "(emoji)");
        return std::move(out_);
    }

private:
    void write(std::string_view text)
    {
        if (has_blank_)
            out_ += ' ';
        has_blank_ = false;
        out_ += text;
        has_written_ = true;
    }

    std::string out_;
    bool has_blank_ = false;
    bool after_unknown_ = false;  // one question mark is enough for a word
    bool has_written_ = false;
    bool dropped_symbol_ = false;
};

std::string to_latin1(std::string_view text, tg_line_breaks line_breaks)
{
    if (is_in_another_alphabet(text))
        return tg_str(1817, "(another alphabet)");
    latin1_writer writer;
    while (!text.empty()) {
        const char32_t received = tg_display_take_accents(tg_mtproto_utf8_read_codepoint(text), text);
        if (received == '\r')
            continue;
        if (received == '\n' && line_breaks == tg_line_breaks::kept)
            writer.break_line();
        else if (const std::optional<char32_t> shown = tg_console_character(received))
            writer.take(*shown);
    }
    return writer.finish();
}

std::string to_utf8(std::string_view text, tg_line_breaks line_breaks)
{
    const bool keeps_lines = line_breaks == tg_line_breaks::kept;
    std::string out;
    while (!text.empty()) {
        const std::string_view from = text;
        const char32_t received = tg_mtproto_utf8_read_codepoint(text);
        const std::optional<char32_t> shown = tg_console_character(received);
        if (keeps_lines && received == '\n')
            out += next_line;
        else if (keeps_lines && received == '\r')
            continue;
        else if (shown == received)
            out += from.substr(0, from.size() - text.size());
        else if (shown)
            out += static_cast<char>(*shown);
    }
    return out;
}

}  // namespace

std::optional<char32_t> tg_console_character(char32_t received)
{
    if (received < 0x20 && tg_is_marker(static_cast<char>(received))) {
        const char sign = tg_marker_sign(static_cast<char>(received));
        return sign != '\0' ? std::optional<char32_t>(sign) : std::nullopt;
    }
    if (tg_turns_direction(received))
        return std::nullopt;
    const bool is_control = received < 0x20 || (received >= 0x7F && received < first_letter_of_charsets);
    return is_control || is_line_or_paragraph_end(received) ? U' ' : received;
}

std::string tg_console_received(std::string_view text, tg_line_breaks line_breaks)
{
    return tg_console_ui_charset() == tg_console_charset::utf8 ? to_utf8(text, line_breaks)
                                                               : to_latin1(text, line_breaks);
}

void tg_mtproto_print_cache_text(std::FILE* out, std::string_view text)
{
    const std::string shown = tg_console_received(text, tg_line_breaks::blank);
    std::fwrite(shown.data(), 1, shown.size(), out);
}
