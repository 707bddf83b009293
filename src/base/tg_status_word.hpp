// The word for a status: statuses are numbered from 0, and their words stand in a table
// in that order.
#pragma once

#include <cstddef>
#include <span>

template <class status>
constexpr const char* tg_status_word(std::span<const char* const> words, status value)
{
    const auto index = static_cast<std::size_t>(value);
    return index < words.size() ? words[index] : "unknown";
}
