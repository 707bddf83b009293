/*
 * Copies a text into a null-terminated array of its own, which DeleteArgstring has to free.
 */
#include <algorithm>

#include "rexxsyslib.hpp"

char* CreateArgstring(std::string_view text)
{
    char* const copy = new char[text.size() + 1];
    *std::copy(text.begin(), text.end(), copy) = '\0';
    return copy;
}

void DeleteArgstring(char* text)
{
    delete[] text;
}
