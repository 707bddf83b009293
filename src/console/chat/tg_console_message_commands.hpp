// Commands that send something to the open chat, or act on its messages. Each gets what was typed behind it.
#pragma once

#include "tg_console_chat.hpp"

void tg_console_silent(tg_console_chat& chat, std::string_view text);
// The first word decides: empty lists, "send" and "delete" act on a number, anything else is read
// as a time and a text.
void tg_console_later(tg_console_chat& chat, std::string_view wish);

void tg_console_forward(tg_console_chat& chat, std::string_view message_id);
// The chat number comes first and is required; the message id may be left out.
void tg_console_forwardto(tg_console_chat& chat, std::string_view words);
void tg_console_hide(tg_console_chat& chat, std::string_view message_id);
// A view without a name here means the typed words are ignored.
void tg_console_unhide(tg_console_chat& chat, std::string_view);
void tg_console_translate(tg_console_chat& chat, std::string_view);
// The setting lives in chat.lines and holds for the lines printed later.
void tg_console_ids(tg_console_chat& chat, std::string_view on_or_off);

void tg_console_reactions(tg_console_chat& chat, std::string_view);
void tg_console_react(tg_console_chat& chat, std::string_view words);
void tg_console_vote(tg_console_chat& chat, std::string_view answers);
// Works on the same poll as tg_console_vote, the last one shown, and asks nothing of Telegram when
// its votes are anonymous.
void tg_console_voters(tg_console_chat& chat, std::string_view);
void tg_console_press(tg_console_chat& chat, std::string_view button);

// --- files, and what Telegram keeps ready ---

void tg_console_sendfile(tg_console_chat& chat, std::string_view path);
void tg_console_photo(tg_console_chat& chat, std::string_view path_and_caption);
void tg_console_getfile(tg_console_chat& chat, std::string_view);
void tg_console_sticker(tg_console_chat& chat, std::string_view number);
void tg_console_gif(tg_console_chat& chat, std::string_view number);
void tg_console_location(tg_console_chat& chat, std::string_view coordinates);
