// The values that whoever releases the program gives to CMake.
#include "tg_release.hpp"

#include "tg_hex.hpp"

const char* tg_release_channels()
{
    return SORVANE_RELEASE_CHANNEL;
}

namespace {

// No digits at all are a build without releases.
consteval std::array<std::uint8_t, 256> modulus(std::string_view digits)
{
    return digits.empty() ? std::array<std::uint8_t, 256>() : tg_from_hex<256>(digits);
}

}  // namespace

constinit const std::array<std::uint8_t, 256> tg_update_release_modulus = modulus(SORVANE_RELEASE_KEY);

const char* tg_update_lane()
{
    return SORVANE_RELEASE_LANE;
}

std::array<const char*, 2> tg_support_pages()
{
    return {SORVANE_SUPPORT_PAGES};
}

std::array<tg_released_file, 2> tg_webp_datatype()
{
    return {{{SORVANE_WEBP_CLASS}, {SORVANE_WEBP_DESCRIPTOR}}};
}
