// Lines of the control port, by subject. Each command takes the words behind its name, and throws
// a tl::error when it can't be done.
#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "centre.hpp"

using lines = std::vector<std::string>;

struct command {
    std::string_view name;
    const char* arguments;
    const char* purpose;
    lines (*run)(centre& all, std::string_view words);
};

extern const std::span<const command> people_commands;
extern const std::span<const command> file_commands;

// Each takes what it gives away from the words. A number and a person must be there.
std::string_view next_word(std::string_view& words);
int next_number(std::string_view& words);
person& next_person(centre& all, std::string_view& words);
// PERSON WHERE, which is a chat or another person.
std::pair<person&, chat&> next_speaker(centre& all, std::string_view& words);
