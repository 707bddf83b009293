// Which version this is, and where newer ones come from. The values stand in a source file of
// their own, which the rehearsal program replaces.
#pragma once

#include <array>
#include <cstdint>

// What to raise for a release; nothing else in the code, the tests or the build names it. Texts
// that stand in the program file as a whole need macros.
#define TG_VERSION "0.8"
#define TG_VERSION_DATE "08.12.2026"  // as the system's Version command shows it
#define TG_VERSION_DAY "Dec  8 2026"  // the same day, for people
inline constexpr const char* tg_version = TG_VERSION;

// The public channels that announce releases, with or without "@", parted by blanks, commas or
// semicolons. The files are in the first one. Empty: nobody releases this program.
const char* tg_release_channels();
// Of the key that signs releases. With all zeros no signature is right.
extern const std::array<std::uint8_t, 256> tg_update_release_modulus;
// For which system this program was built, as releases name it. A "host" is no system that they
// have a program for.
const char* tg_update_lane();
// Web pages for whoever wants to support the development. Empty ones: there are none.
std::array<const char*, 2> tg_support_pages();

// A datatype for WebP pictures, which the first channel carries: its class and its descriptor. Without a size there
// is none.
struct tg_released_file {
    std::uint32_t size;
    const char* sha256;  // in small hexadecimal digits
};
std::array<tg_released_file, 2> tg_webp_datatype();
