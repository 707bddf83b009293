// Ctrl-C, and waiting that only Ctrl-C can cut short.
#pragma once

#include <chrono>
#include <optional>

namespace host {

// Notes a first Ctrl-C; a second one ends the program, as does every signal that would have
// ended it anyway, but not before the terminal is put back.
void watch_signals();

// Lets the program end by itself when its console window is closed or its terminal hangs up, unless
// whoever started it wants that ignored: it becomes a Ctrl-C which nobody can clear, so that nothing
// is waited for or read any more.
void watch_console_window();

bool break_pending();
void clear_break();
// As if it came now: whoever took it leaves it to somebody else.
void note_break();

// Whether the terminal has another size than before, or was somebody else's for a while.
bool was_resized();
// Forgets that, and says whether it was so.
bool take_resize();

enum class wait_end { ready, time_out, ctrl_c };
// Waits until the descriptor is ready for poll's `events`; without a limit for ever. -1 is
// never ready: such a wait only passes time. What a signal tells may count as ready, too.
wait_end wait_for(int descriptor, short events, std::optional<std::chrono::microseconds> limit,
                  bool (*told)() = nullptr);

}  // namespace host
