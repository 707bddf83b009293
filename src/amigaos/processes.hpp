// Starting programs of the host.
#pragma once

#include <sys/types.h>

#include <cstdint>
#include <string>
#include <vector>

namespace host {

// The first word is a path, or a name to look for; the others reach the program as they are.
// Waits for its end and gives its return code, -1 when it didn't start. A program that takes
// longer than the patience counts as done and runs on by itself. Its streams lead nowhere.
std::int32_t run_program(std::vector<std::string> words, unsigned patience_in_seconds = 3);

// --- for those who start one by themselves ---

// What the host's calls take: one for each word, and null behind them. The words must last.
std::vector<char*> pointers_to(std::vector<std::string>& words);
// Waits for the end of a process and gives its status, as `waitpid` does.
int wait_for_end(pid_t process);

}  // namespace host
