// The program's whole command-line vocabulary. One table drives both the parsing and the
// usage text.
#pragma once

#include <span>
#include <string_view>

#include "tg_config.hpp"

struct tg_option {
    // As the usage text shows it: "-v, --verbose", "--telegram-get-updates <file> [offset]".
    // An argument goes to the mode's word of the same name.
    std::string_view synopsis;
    // One or more lines. An option without a description isn't listed.
    std::string_view description;
    tg_mode mode = tg_mode::none;
    // Another place for the last argument. It is emptied when an optional one is missing.
    const char* tg_config::*last = nullptr;
    // What else the option does, after its arguments are stored.
    void (*effect)(tg_config& config) = nullptr;
    // Where the description begins on the synopsis line; 0 when it has lines of its own.
    unsigned column = 0;
};

// In the order of the usage text.
std::span<const tg_option> tg_options();

// Takes the next argument off the front of a synopsis and gives its name; empty when none is
// left.
constexpr std::string_view tg_take_argument_name(std::string_view& synopsis)
{
    const std::size_t begin = synopsis.find_first_of("<[");
    if (begin == std::string_view::npos)
        return {};
    const std::size_t end = synopsis.find_first_of(">]", begin);
    const std::string_view name = synopsis.substr(begin + 1, end - begin - 1);
    synopsis.remove_prefix(end + 1);
    return name;
}

// The word that an argument with this name goes to; null for an unknown name.
const char* tg_mode_arguments::*tg_argument_word(std::string_view name);
