// Commands that other programs give the window, and what it replies.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "tg_gui_state.hpp"
#include "tg_time.hpp"

enum class tg_gui_command : std::int32_t {
    refused = 0,
    show = 1,
    hide = 2,
    open = 3,
    quit = 4,
    send = 5,
    unread = 6,
    chat = 7,
    version = 8,
    chats = 9,
    last = 10,
    news = 11
};
// The argument is a part of the line.
tg_gui_command tg_gui_rexx_command(std::string_view line, std::string_view& argument);
// A chat's name, perhaps in quotes, and the words for it.
bool tg_gui_rexx_split_send(std::string_view argument, std::string_view& chat, std::string_view& text);

// A chat's or a person's name as scripts are told it, and by which they call it: emoji in letters, and no double
// quotes. Within a script's own ones, a stranger's would end the name, and what follows in it would be said.
using tg_gui_told_name = tg_plain_text<96>;
tg_gui_told_name tg_gui_name_for_scripts(std::string_view title);
// Whatever the case of its letters.
bool tg_gui_is_called(std::string_view title, std::string_view name);
// Chats by such a name; the second also finds one by a part of it. Both
// give a row, or `tg_gui_none`.
std::int32_t tg_gui_chat_named(const tg_gui_state& state, std::string_view name);
std::int32_t tg_gui_chat_by_name(const tg_gui_state& state, std::string_view name);

struct tg_gui_told_chat {
    tg_gui_told_name name;
    std::int32_t unread = 0;
};
std::int32_t tg_gui_unread_total(std::span<const tg_gui_told_chat> chats);

using tg_gui_reply_text = tg_plain_text<8192>;
// A line for each chat, with its unread messages; gives how many lines.
std::int32_t tg_gui_rexx_chats_text(std::span<const tg_gui_told_chat> chats, tg_gui_reply_text& reply);
// What the user's script was started for, or what was told last, and the open chat's newest message; false when there
// is none.
bool tg_gui_rexx_news_text(const tg_gui_state& state, tg_gui_reply_text& reply);
bool tg_gui_rexx_last_text(const tg_gui_state& state, tg_gui_reply_text& reply);

// --- for requesters ---

// Breaks lines between words where they would be longer than `width`.
void tg_gui_wrap_text(tg_gui_reply_text& wrapped, std::string_view text, std::size_t width);

// "31.12.25", "31/12/2025" or "2025-12-31", from 2013 to 2099.
std::optional<tg_civil_date> tg_gui_parse_date(std::string_view text);
