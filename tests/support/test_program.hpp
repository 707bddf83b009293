// Runs a program of the build as a user would, also one for another processor.
#pragma once

#include <string>
#include <vector>

struct program_result {
    int status = -1;  // 128 and more: ended by a signal
    std::string output;
    std::string errors;
};

program_result run_program(const std::string& path, const std::vector<std::string>& arguments);
