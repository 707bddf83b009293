// What the lines of a script mean.
#pragma once

#include <string>

class script;

// Who has to look before a line is played.
enum class line_for {
    start,    // the display that just opens
    anybody,  // the program, when it lets time pass
    window,   // the program, when it waits for the user
};
line_for reader_of(const std::string& line);

// Throws std::runtime_error, which says what is wrong with the line.
void play_line(script& user, const std::string& line);
