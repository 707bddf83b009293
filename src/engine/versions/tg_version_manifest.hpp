// What belongs to a release of the program: a short text that names a file for each lane, with its
// size and digest, and that the maker of the release has signed. A lane is a system ("os4") or a
// translation ("cat-deutsch").
//
//   Sorvane update 1
//   version 0.9
//   os4 Sorvane 1234567 0a1b...
//   cat-deutsch deutsch.catalog 23456 2c3d...
//   signature 4e5f...
#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "tg_bytes.hpp"
#include "tg_text.hpp"

struct tg_update_manifest_entry {
    tg_plain_text<16> lane;
    tg_plain_text<64> file_name;
    std::uint32_t size = 0;
    tg_plain_text<65> sha256;  // in small hexadecimal digits
};

struct tg_update_manifest {
    tg_plain_text<16> version;
    std::array<tg_update_manifest_entry, 32> entry_list{};
    std::uint32_t count = 0;
    std::uint32_t signed_length = 0;  // how much of the text the signature is for
    std::array<std::uint8_t, 256> signature{};

    std::span<const tg_update_manifest_entry> entries() const { return std::span(entry_list).first(count); }
};

enum class tg_update_manifest_status { ok = 0, malformed = 1, not_signed = 2 };

// Whatever isn't `ok` leaves a record that nobody may use.
[[nodiscard]] tg_update_manifest_status tg_update_manifest_read(std::string_view text, tg_update_manifest& manifest);
// The same without a look at the signature.
[[nodiscard]] tg_update_manifest_status tg_update_manifest_parse(std::string_view text, tg_update_manifest& manifest);
[[nodiscard]] bool tg_update_signature_ok(std::string_view text, const std::array<std::uint8_t, 256>& signature,
                                          const std::array<std::uint8_t, 256>& modulus);

// Null when the release has nothing for this lane.
const tg_update_manifest_entry* tg_update_manifest_lane(const tg_update_manifest& manifest, std::string_view lane);
// Whether it is a translation for programs of this lane.
bool tg_update_entry_is_catalog(const tg_update_manifest_entry& entry, std::string_view lane);
// The language of a translation, as `tg_locale_fold` writes it; empty for a program.
std::string_view tg_update_catalog_tag(const tg_update_manifest_entry& entry);

// The language that a catalog file names, if it can be the name of a drawer; empty otherwise. The
// file's first bytes are enough.
tg_plain_text<32> tg_update_catalog_language(tg_bytes_in file);

// How the manifest of a version is called in the channel; empty for a version that is too long.
tg_plain_text<48> tg_update_manifest_name(std::string_view version);
