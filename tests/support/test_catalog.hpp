// Catalogs of translated texts, as AmigaOS has them.
#pragma once

#include <cstdlib>
#include <filesystem>
#include <initializer_list>
#include <string>
#include <utility>

#include "test_drawer.hpp"

namespace test_catalog {

inline std::string number(std::size_t value)
{
    std::string bytes(4, '\0');
    for (int i = 3; i >= 0; --i, value >>= 8)
        bytes[static_cast<std::size_t>(i)] = static_cast<char>(value & 0xFF);
    return bytes;
}

inline std::string filled(std::string text, std::size_t multiple)
{
    text.resize((text.size() + multiple - 1) / multiple * multiple);
    return text;
}

inline std::string chunk(const std::string& id, const std::string& data)
{
    return id + number(data.size()) + filled(data, 2);
}

// `text` brings its NUL along, unless it is meant to miss one.
inline std::string entry(std::size_t id, const std::string& text)
{
    return number(id) + number(text.size()) + filled(text, 4);
}

inline std::string form(const std::string& chunks)
{
    return "FORM" + number(4 + chunks.size()) + "CTLG" + chunks;
}

// Into the current drawer.
inline void put_catalog(const std::string& language, const std::string& content)
{
    std::filesystem::create_directories("Catalogs/" + language);
    write_file("Catalogs/" + language + "/sorvane.catalog", content);
}

// For the programs that start in this drawer from now on: texts in Latin-1, by their numbers.
inline void speak_german(std::initializer_list<std::pair<std::size_t, std::string>> texts)
{
    std::string entries;
    for (const auto& [id, text] : texts)
        entries += entry(id, text + '\0');
    put_catalog("deutsch", form(chunk("STRS", entries)));
    setenv("LANGUAGE", "de", 1);
}

}  // namespace test_catalog
