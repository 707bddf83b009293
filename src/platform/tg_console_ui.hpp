// How the program prints on a console: colours, charset and line ends, in the escape
// sequences of the Amiga console.
#pragma once

#include <cstdio>

#include "tg_format.hpp"
#include "tg_locale.hpp"

enum class tg_console_color { off, on, automatic };
enum class tg_console_theme { dark, plain };
enum class tg_console_charset { latin1, utf8 };

void tg_console_ui_set_color_mode(tg_console_color mode);
tg_console_color tg_console_ui_color_mode();
// Automatic colour shows on an interactive chat console only.
void tg_console_ui_set_interactive(bool interactive);
bool tg_console_ui_color_active();
void tg_console_ui_set_theme(tg_console_theme theme);
tg_console_theme tg_console_ui_theme();
void tg_console_ui_set_charset(tg_console_charset charset);
tg_console_charset tg_console_ui_charset();

enum class tg_console_role { base, peer, own, meta, status, prompt, sent, time };

// Empty while colour is off.
const char* tg_console_ui_role_string(tg_console_role role);
void tg_console_ui_role(std::FILE* stream, tg_console_role role);
void tg_console_ui_reset(std::FILE* stream);

// A catalog text as the console wants it.
const char* tg_console_ui_text(const char* text);
// Prints one at once, with the arguments that it has places for.
template <class... values>
void tg_console_ui_say(std::FILE* stream, const tg_wording& text, const values&... arguments)
{
    tg_print(stream, tg_console_ui_text(tg_str(text)), arguments...);
    std::fflush(stream);
}

void tg_console_ui_enter_screen(std::FILE* stream);
void tg_console_ui_leave_screen(std::FILE* stream);
void tg_console_ui_end_line(std::FILE* stream);

// Whether the console answered the question for its size; such a console also understands
// carriage return and erase-to-end-of-line.
enum class tg_console_answer { not_asked, answered, silent };
struct tg_console_caps {
    tg_console_answer size_query = tg_console_answer::not_asked;
};
const tg_console_caps& tg_console_caps_get();
void tg_console_caps_note_size_query(bool answered);
