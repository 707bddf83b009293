// Catalog files as translators deliver them, read by the program itself: the system's format,
// an IFF file with a chunk each for language, charset and texts.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "tg_bytes.hpp"
#include "tg_charset.hpp"
#include "tg_text.hpp"

struct tg_catalog_chunk {
    std::string_view id;
    tg_bytes_in data;
};

// The chunks of a catalog file, or of as much of it as is given; nothing for any other file.
std::optional<tg_bytes_in> tg_catalog_chunks(tg_bytes_in file);
// Takes the first chunk off; nothing when no whole one is left.
std::optional<tg_catalog_chunk> tg_catalog_take_chunk(tg_bytes_in& chunks);

class tg_catalog {
public:
    // Null when the file isn't there or is no catalog. A damaged one serves as far as it goes.
    static std::unique_ptr<tg_catalog> read(const char* path);

    // Null when the catalog doesn't have it.
    const char* text(std::uint32_t id) const;
    std::string_view language() const { return language_; }
    // As IANA numbers it; 0 when the file doesn't say.
    std::int32_t code_set() const { return code_set_; }

    // Puts the texts from their own charset into the display charset, as messages are shown in it.
    void convert(tg_charset from);

private:
    void read_texts(tg_bytes_in entries);

    std::string texts_;  // the file, until they are converted
    // Where each text begins there; 0 for a missing one. Texts have numbers of four digits at most.
    std::array<std::uint32_t, 10000> offsets_{};
    tg_plain_text<32> language_;
    std::int32_t code_set_ = 0;
};
