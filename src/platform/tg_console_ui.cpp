/*
 * Keeps the console's settings in one static record and turns roles into escape sequences. The
 * colour mode decides first: while colours are off, role strings are empty and the screen isn't
 * entered. The theme then picks the column of the table. Entering and leaving the screen are tied
 * by a flag, so that a change of settings in between doesn't keep the dark colours from being
 * taken off.
 */
#include "tg_console_ui.hpp"

#include <array>
#include <cstddef>

#include "tg_locale.hpp"
#include "tg_terminal.hpp"

namespace {

struct console_state {
    tg_console_color color = tg_console_color::automatic;
    bool interactive = false;
    tg_console_theme theme = tg_console_theme::dark;
    tg_console_charset charset = tg_console_charset::latin1;
    // The dark colours fill the screen and must be taken off it again.
    bool screen_entered = false;
    tg_console_caps caps;
};

console_state console;

// By role. The numbers are pens of the screen: 0 grey, 1 black, 2 white and 3 blue on a
// standard Workbench, so the dark theme writes on black.
struct role_colors {
    const char* dark;
    const char* plain;
};
// Indexed by the value of `tg_console_role`, so both must keep the same order. Each sequence
// begins with 0, which clears what the role before it set. In "0;1;33;41", 1 is bold, 33 writes
// with pen 3, and 41 sets pen 1 as the background.
constexpr std::array<role_colors, 8> roles{{
    {"\33[0;32;41m", "\33[0m"},         // base
    {"\33[0;1;33;41m", "\33[0;1;33m"},  // peer
    {"\33[0;1;32;41m", "\33[0;1m"},     // own
    {"\33[0;30;41m", "\33[0;33m"},      // meta
    {"\33[0;7m", "\33[0;7m"},           // status
    {"\33[0;1;32;41m", "\33[0;1m"},     // prompt
    {"\33[0;1;33;41m", "\33[0;1;33m"},  // sent
    {"\33[0;30;41m", "\33[0;33m"},      // time
}};

void write(std::FILE* stream, const char* text)
{
    if (stream != nullptr)
        std::fputs(text, stream);
}

// For sequences that must take effect at once, without waiting for a full buffer. Callers rule out
// a null stream first, since `fflush` would then flush all open output streams.
void write_now(std::FILE* stream, const char* text)
{
    write(stream, text);
    std::fflush(stream);
}

bool is_dark()
{
    return tg_console_ui_color_active() && console.theme == tg_console_theme::dark;
}

}  // namespace

void tg_console_ui_set_color_mode(tg_console_color mode)
{
    console.color = mode;
}

tg_console_color tg_console_ui_color_mode()
{
    return console.color;
}

void tg_console_ui_set_interactive(bool interactive)
{
    console.interactive = interactive;
}

// `automatic` follows the interactive flag, while `on` gives colours even without it.
bool tg_console_ui_color_active()
{
    return console.color == tg_console_color::on ||
           (console.color == tg_console_color::automatic && console.interactive);
}

void tg_console_ui_set_theme(tg_console_theme theme)
{
    console.theme = theme;
}

tg_console_theme tg_console_ui_theme()
{
    return console.theme;
}

void tg_console_ui_set_charset(tg_console_charset charset)
{
    console.charset = charset;
    // The terminal module keeps a setting of its own, so both are changed here together.
    tg_terminal_set_charset(charset);
}

tg_console_charset tg_console_ui_charset()
{
    return console.charset;
}

const char* tg_console_ui_role_string(tg_console_role role)
{
    // An empty string, not null, so callers can print the result unchecked.
    if (!tg_console_ui_color_active())
        return "";
    const role_colors& colors = roles[static_cast<std::size_t>(role)];
    return console.theme == tg_console_theme::dark ? colors.dark : colors.plain;
}

void tg_console_ui_role(std::FILE* stream, tg_console_role role)
{
    write(stream, tg_console_ui_role_string(role));
}

void tg_console_ui_reset(std::FILE* stream)
{
    // Goes back to the base role instead of the terminal's defaults, so the dark background stays.
    tg_console_ui_role(stream, tg_console_role::base);
}

const char* tg_console_ui_text(const char* text)
{
    return text != nullptr && console.charset == tg_console_charset::utf8 ? tg_locale_utf8(text) : text;
}

void tg_console_ui_enter_screen(std::FILE* stream)
{
    if (stream == nullptr || !is_dark())
        return;
    // The base colours come before the erasing, which fills the screen with the background then in
    // force.
    tg_console_ui_reset(stream);
    write_now(stream, "\33[H\33[J");
    console.screen_entered = true;
}

void tg_console_ui_leave_screen(std::FILE* stream)
{
    // Asks the flag and not the theme, which may have changed since the screen was entered. A
    // second call does nothing.
    if (stream == nullptr || !console.screen_entered)
        return;
    write_now(stream, "\33[0m\n");
    console.screen_entered = false;
}

void tg_console_ui_end_line(std::FILE* stream)
{
    // Erasing to the end of the line fills it with the dark background.
    write(stream, is_dark() ? "\33[K\n" : "\n");
}

const tg_console_caps& tg_console_caps_get()
{
    return console.caps;
}

void tg_console_caps_note_size_query(bool answered)
{
    // Silence is noted as well as an answer, and the latest note replaces the one before.
    console.caps.size_query = answered ? tg_console_answer::answered : tg_console_answer::silent;
}
