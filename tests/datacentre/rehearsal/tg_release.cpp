// Releases of the rehearsal program: they come from a channel of tests/datacentre, which signs
// them with release-key.pem.
#include "tg_release.hpp"

#include <cstdlib>

#include "tg_hex.hpp"

const char* tg_release_channels()
{
    const char* const chosen = std::getenv("SORVANE_RELEASE_CHANNEL");
    return chosen != nullptr ? chosen : "@sorvanereleases, harbournews";
}

constinit const std::array<std::uint8_t, 256> tg_update_release_modulus = tg_from_hex<256>(
    "882F4F8D06D39DDAB702465880CFFF966AFA6FB974C0622A07C5B474DA98F9D6"
    "7AEDD9108FFD5C4A01CBACEE0644C55C2B816CA3A3A7B5A3A1303165A9C04133"
    "FBD8A9F6CC1D147C8727327260B265AF0D63E0C778D2C2130BB4BB39694CE106"
    "80CC50EB75E6546F8C27D520CD1EAE1CE9A1329B2600BECD8FD485E4D7E1EA97"
    "BD164B3571917DB8EC7E098194CAD21F2D7339D595730A646906E369974AFAAE"
    "86F98E9CC7A8EBDEBE550685A658CCBCACA76DA37CF5DA2BA1BAD9153092ED8C"
    "E09642E36DFC3AE5F08CB4E9E3C23F8EE2F18B9F5B5862CCB5139D534BCFDD36"
    "FF74F888F6C49413559F2229778F25B1505A63D456AD028E422A1FFCA226A873");

const char* tg_update_lane()
{
    const char* const chosen = std::getenv("SORVANE_RELEASE_LANE");
    return chosen != nullptr ? chosen : "os4";
}

std::array<const char*, 2> tg_support_pages()
{
    return {"http://127.0.0.1/support/once", "http://127.0.0.1/support/monthly"};
}

// Two lines of text: "A class that reads WebP pictures, for tests" and "A descriptor for tests".
std::array<tg_released_file, 2> tg_webp_datatype()
{
    return {{{44, "1447ca32b85d23719c47dfc5a3e2be5af654bb2705190267ab90f752674e0a36"},
             {23, "94fcd1722d48a42a30166defd766f8f2593d8521892a7f0e71db96b810a1621a"}}};
}
