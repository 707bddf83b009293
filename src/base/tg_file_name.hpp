// Names of files that have to fit somewhere. A long one loses the end of its stem, and keeps the
// extension, which tells people and programs what the file is.
#pragma once

#include <algorithm>
#include <string_view>

#include "tg_text.hpp"

// Where a name's extension begins; its end when what stands behind the last dot is too long for one.
constexpr std::size_t tg_stem_length(std::string_view name)
{
    constexpr std::size_t longest = 7;
    const std::size_t dot = name.rfind('.');
    return dot != name.npos && dot > 0 && name.size() - dot - 1 <= longest ? dot : name.size();
}

// Behind what is there, as far as there is room and the whole name isn't too long. The tail stands before the
// extension: "letter-2.txt".
template <std::size_t room, class cut>
void tg_append_file_name(tg_bounded_text<room, cut>& text, std::string_view name, std::string_view tail = {},
                         std::size_t longest = std::string_view::npos)
{
    const std::size_t rest = std::min(text.capacity() - text.size(), longest) - tail.size();
    std::size_t stem = tg_stem_length(name);
    if (name.size() - stem >= rest)
        stem = name.size();
    const std::string_view extension = name.substr(stem);
    text.append(name.substr(0, tg_cut_utf8::length(name.substr(0, stem), rest - extension.size())));
    text.append(tail);
    text.append(extension);
}
