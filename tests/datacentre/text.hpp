// The text of a message, as the service takes it.
#pragma once

#include <string>
#include <string_view>

#include "objects.hpp"

// Throws a refusal when a message can't have this text, or a file this caption.
void check_text(std::string_view text, bool has_file);

std::size_t characters_in(std::string_view text);
// In units of UTF-16, which is how entities count.
std::size_t utf16_length(std::string_view text);

// Without regard to the case of plain letters.
bool holds(std::string_view text, std::string_view words);

// What a reader sees: the sender's entities, and the names that the service finds by itself.
// Absent when there are none. Refused when one doesn't lie in the text.
tl::value entities_of(const view& writer, std::string_view text, const tl::value& sent);
