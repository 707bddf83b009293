// Commands for the open chat as a whole, its person, and the user's own account. Each gets what was typed behind it.
#pragma once

#include "tg_console_chat.hpp"

void tg_console_mute(tg_console_chat& chat, std::string_view duration);
void tg_console_unmute(tg_console_chat& chat, std::string_view);
void tg_console_markread(tg_console_chat& chat, std::string_view);
void tg_console_markunread(tg_console_chat& chat, std::string_view);
void tg_console_ring(tg_console_chat& chat, std::string_view on_or_off);

void tg_console_block(tg_console_chat& chat, std::string_view);
void tg_console_unblock(tg_console_chat& chat, std::string_view);
void tg_console_addcontact(tg_console_chat& chat, std::string_view name);
void tg_console_delcontact(tg_console_chat& chat, std::string_view);

void tg_console_profile(tg_console_chat& chat, std::string_view wish);
void tg_console_devices(tg_console_chat& chat, std::string_view wish);
void tg_console_logout(tg_console_chat& chat, std::string_view wish);
