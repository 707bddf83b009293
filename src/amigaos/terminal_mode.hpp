// What the program changes about the terminal, and how that is undone.
#pragma once

namespace host {

// Raw gives single keys without echo; Ctrl-C and the line ends of output keep their meaning.
// False when the descriptor isn't a terminal.
bool set_raw_mode(int terminal, bool raw);

// Whether the program left colours of its own in force on the terminal.
void note_terminal_colours(int terminal, bool coloured);

// These three may be called by a signal handler.

// For the time that the program is stopped: `take_terminal_again` undoes it.
void lend_terminal();
void take_terminal_again();
// For good.
void put_terminal_back();

}  // namespace host
