// Letters and signs that a display charset lacks, in ASCII.
#pragma once

#include <string_view>

// Empty for a character that has no such form.
std::string_view tg_transliterate(char32_t code_point);
