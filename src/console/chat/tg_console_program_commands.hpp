// Commands for the console itself and for the program. Each gets what was typed behind it.
#pragma once

#include "tg_console_chat.hpp"

void tg_console_help(tg_console_chat& chat, std::string_view);
void tg_console_quit(tg_console_chat& chat, std::string_view);

void tg_console_color(tg_console_chat& chat, std::string_view on_or_off);
void tg_console_bell(tg_console_chat& chat, std::string_view on_or_off);
void tg_console_watch(tg_console_chat& chat, std::string_view seconds);
void tg_console_resize(tg_console_chat& chat, std::string_view);
void tg_console_diff(tg_console_chat& chat, std::string_view on_or_off);
void tg_console_difftest(tg_console_chat& chat, std::string_view);

void tg_console_update(tg_console_chat& chat, std::string_view yes);
void tg_console_language(tg_console_chat& chat, std::string_view);
