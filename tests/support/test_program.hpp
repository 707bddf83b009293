// Runs a program as a user would, and tells what it printed.
#pragma once

#include <string>
#include <vector>

struct program_result {
    int status = -1;  // 128 and more: ended by a signal
    std::string output;
    std::string errors;
};

struct program_input {
    std::vector<std::string> arguments;
    std::vector<std::string> environment;  // NAME=value, added to the test's own
    std::string standard_input;
};

// A program that was built for another processor goes through its emulator.
program_result run_program(const std::string& path, const program_input& input);

// The words that begin a command line for such a program: the emulator's, if any.
std::vector<std::string> emulator_words();
