/*
 * Prints UTF-8 text on a console that may not have all its characters. On a UTF-8 console the
 * bytes pass through, apart from markers and control characters, which tg_console_character
 * replaces or drops. For other charsets the text is first searched for anything readable. If it
 * has only letters that can't be shown, one note stands for all of it; otherwise latin1_printer
 * writes it character by character and decides about blanks, unknown letters and dropped symbols.
 */
#include "tg_print_text.hpp"

#include <algorithm>

#include "tg_console_ui.hpp"
#include "tg_display.hpp"
#include "tg_locale.hpp"
#include "tg_markers.hpp"

namespace {

// The display charsets differ from here on.
constexpr char32_t first_letter_of_charsets = 0xA0;

void put(std::FILE* out, std::string_view text)
{
    std::fwrite(text.data(), 1, text.size(), out);
}

// A letter or a digit in any of the display charsets.
bool is_readable(char byte)
{
    // From 0xC0 on, Latin-1 has letters, except for the multiplication sign at 0xD7 and the
    // division sign at 0xF7.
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
    // One readable letter or digit settles the matter below. An empty text, or one of symbols
    // alone, never sets this and so isn't another alphabet.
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

// Prints characters and keeps the last blank back, since something may follow or not.
class latin1_printer {
public:
    explicit latin1_printer(std::FILE* out) : out_(out) {}

    void print(char32_t code_point)
    {
        // A second blank releases the first, so two blanks between words are both kept, while the
        // last one of a text is never printed.
        if (code_point == ' ') {
            if (has_blank_)
                put(out_, " ");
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
            // Drops the blank before the symbol, so that two words with a symbol between them, set
            // off by blanks, come out with one blank and not two.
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
        tg_console_ui_end_line(out_);
        put(out_, "  ");
    }
    void finish()
    {
        if (!has_printed_ && dropped_symbol_)
            put(out_, tg_str(1818, "(emoji)"));
    }

private:
    void write(std::string_view text)
    {
        if (has_blank_)
            put(out_, " ");
        has_blank_ = false;
        put(out_, text);
        has_printed_ = true;
    }

    std::FILE* out_;
    bool has_blank_ = false;
    bool after_unknown_ = false;  // one question mark is enough for a word
    bool has_printed_ = false;
    bool dropped_symbol_ = false;
};

}  // namespace

std::optional<char32_t> tg_console_character(char32_t received)
{
    // The range is tested before the cast, since a larger code point would lose its high bits and
    // could look like a marker.
    if (received < 0x20 && tg_is_marker(static_cast<char>(received))) {
        const char sign = tg_marker_sign(static_cast<char>(received));
        return sign != '\0' ? std::optional<char32_t>(sign) : std::nullopt;
    }
    return received < 0x20 || (received >= 0x7F && received < first_letter_of_charsets) ? U' ' : received;
}

void tg_mtproto_print_cache_text(std::FILE* out, std::string_view text)
{
    if (tg_console_ui_charset() != tg_console_charset::utf8) {
        tg_mtproto_print_latin1_text(out, text, tg_line_breaks::blank);
        return;
    }
    while (!text.empty()) {
        // Remembers where the character began, so that an unchanged one is copied with its own
        // bytes: if 5 were left before reading and 3 after, it took 2.
        const std::string_view from = text;
        const char32_t received = tg_mtproto_utf8_read_codepoint(text);
        const std::optional<char32_t> shown = tg_console_character(received);
        if (shown == received)
            put(out, from.substr(0, from.size() - text.size()));
        else if (shown)
            std::putc(static_cast<char>(*shown), out);
    }
}

void tg_mtproto_print_latin1_text(std::FILE* out, std::string_view text, tg_line_breaks line_breaks)
{
    if (is_in_another_alphabet(text)) {
        put(out, tg_str(1817, "(another alphabet)"));
        return;
    }
    latin1_printer printer(out);
    while (!text.empty()) {
        const char32_t received = tg_mtproto_utf8_read_codepoint(text);
        if (received == '\r')
            continue;
        // Has to come before tg_console_character, which doesn't let a line end through as one.
        if (received == '\n' && line_breaks == tg_line_breaks::kept)
            printer.break_line();
        else if (const std::optional<char32_t> shown = tg_console_character(received))
            printer.print(*shown);
    }
    printer.finish();
}
