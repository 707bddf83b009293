// The program's port for scripts ("SORVANE"), and the user's own script for news. Lines arrive while the
// window is open and while it is an icon; whoever waits takes them.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "rexxsyslib.hpp"
#include "tg_gui_commands.hpp"
#include "tg_live_program.hpp"
#include "tg_session.hpp"

// Up to eight more copies of the program get a port with a number. Without a free name there is none.
void tg_gui_rexx_open();
// Scripts for news that still run hold it up for five seconds at most.
void tg_gui_rexx_close();
bool tg_gui_rexx_is_open();
// Has another program that answers such lines show its window. False when it can't, or isn't there any more.
[[nodiscard]] bool tg_gui_rexx_show_other(const tg_port_name& port);
// What to wait for; 0 without a port.
std::uint32_t tg_gui_rexx_signal();

// What a script reads in RC.
enum class tg_gui_rexx_code : std::int32_t {
    done = 0,
    refused = 5,  // not in this state of the window, or to nobody in particular
    malformed = 10,
    uncertain = 15,  // no answer came: it may have been done
    failed = 20,
};

// A line that waits for its answer, of which it needs exactly one.
struct tg_gui_rexx_line {
    Message* message = nullptr;
    tg_gui_command command = tg_gui_command::refused;
    std::string_view argument;  // until the answer
};

// Whether something has come to the port.
bool tg_gui_rexx_has_lines();
std::optional<tg_gui_rexx_line> tg_gui_rexx_get();
// The text is the script's RESULT. Without it, or when the code isn't 0, there is none.
void tg_gui_rexx_answer(const tg_gui_rexx_line& line, tg_gui_rexx_code code, std::string_view text = {});

// Answers what is the same for a window and for an icon. False for what isn't, and then the line still waits.
bool tg_gui_rexx_common(const tg_gui_state& state, tg_session& session, const tg_gui_rexx_line& line);

// The chat that a script wants to see; nobody when it isn't known. One that the user took off his list is back there,
// and a forum's topics are left for it.
tg_peer tg_gui_rexx_chat_to_open(const tg_gui_state& state, tg_session& session, std::string_view name);

// Whether the user has a script for news, and it can ask for them.
bool tg_gui_rexx_wants_news(const tg_gui_state& state);
// To be called often. Starts the user's script, when there is one, for the next chat with news: once the last one has
// asked for its news or ended, and three at once at most.
void tg_gui_rexx_tell_news(tg_gui_state& state);
