// Texts with numbers in them that differ from run to run.
#pragma once

#include <regex.h>

#include <stdexcept>
#include <string>

// Whether the whole text fits an extended regular expression.
inline bool fits(const std::string& text, const std::string& pattern)
{
    regex_t compiled;
    if (regcomp(&compiled, ("^(" + pattern + ")$").c_str(), REG_EXTENDED | REG_NOSUB) != 0)
        throw std::invalid_argument(pattern);
    const bool found = regexec(&compiled, text.c_str(), 0, nullptr, 0) == 0;
    regfree(&compiled);
    return found;
}
