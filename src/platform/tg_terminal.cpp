/*
 * Tells the host's terminals which charset the program's text is in, and prints or asks there.
 * `display_charset` pairs the conversions for both directions; a null pointer in its place lets
 * UTF-8 pass as it is. `tg_terminal_utf8` sets that null pointer for a scope and then puts back
 * what was there, which `tg_terminal_print_foreign` relies on.
 */
#include "tg_terminal.hpp"

#include <algorithm>

#include "display_charset.hpp"
#include "streams.hpp"
#include "tg_charset.hpp"
#include "tg_display.hpp"

namespace {

// What the display charset lacks comes as its stand-in, as it would from a message.
std::size_t from_utf8(std::string_view character, std::span<char> bytes)
{
    const char32_t code_point = tg_display_take_accents(tg_mtproto_utf8_read_codepoint(character), character);
    tg_display_character shown = tg_mtproto_display_codepoint_to_latin1(code_point);
    // An invisible character may come to nothing; any other must leave a mark.
    if (shown.empty() && !tg_mtproto_display_codepoint_is_invisible(code_point))
        shown = "?";
    std::copy_n(shown.c_str(), shown.size(), bytes.data());
    return shown.size();
}

constexpr host::terminal_charset display_charset{tg_charset_byte_to_utf8, from_utf8};

}  // namespace

tg_terminal_utf8::tg_terminal_utf8()
{
    // Buffered text was written for the charset before, so it has to go out ahead of the switch.
    std::fflush(stdout);
    before_ = host::use_terminal_charset(nullptr);
}

tg_terminal_utf8::~tg_terminal_utf8()
{
    std::fflush(stdout);
    host::use_terminal_charset(static_cast<const host::terminal_charset*>(before_));
}

void tg_terminal_print_foreign(std::string_view text)
{
    const tg_terminal_utf8 words;
    if (!host::standard_output().is_terminal()) {
        std::fwrite(text.data(), 1, text.size(), stdout);
        return;
    }
    // Escape, backspace, carriage return, vertical tab and form feed. Line feeds and tabs pass.
    constexpr std::u32string_view moving = U"\33\b\r\v\f";
    while (!text.empty()) {
        const std::string_view from = text;
        const char32_t character = tg_mtproto_utf8_read_codepoint(text);
        // What the reading took off `text` is the character's length, so its own bytes are written
        // unchanged.
        if (moving.find(character) == std::u32string_view::npos && !tg_turns_direction(character))
            std::fwrite(from.data(), 1, from.size() - text.size(), stdout);
    }
}

void tg_terminal_ask(std::string_view request)
{
    std::fflush(stdout);
    host::stream& console = host::standard_output();
    // The console is asked only if the selected input didn't answer the request itself.
    if (console.is_terminal() && !host::selected_input().answer(request))
        console.ask(request);
}

bool tg_terminal_shows_utf8()
{
    return host::standard_output().is_terminal();
}

void tg_terminal_set_charset(tg_console_charset charset)
{
    host::use_terminal_charset(charset == tg_console_charset::utf8 ? nullptr : &display_charset);
    // Windows have it whatever the console speaks.
    host::use_display_charset(display_charset);
}
