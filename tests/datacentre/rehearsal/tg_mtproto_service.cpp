// The values of the rehearsal program: the data centres that tests/datacentre plays. The
// shipped program is linked with those of src/service instead, and has no such choice.
#include <cstdlib>

#include "tg_hex.hpp"
#include "tg_mtproto_service.hpp"

// An entry has an id, a name and an address, but no port. Each data centre has a loopback address
// of its own, so they can be told apart although tg_mtproto_dc_port names one port for all of
// them.
const std::array<tg_mtproto_dc_option, 5> tg_mtproto_dc_options{{
    {1, "pluto", "127.0.0.1"},
    {2, "venus", "127.0.0.2"},
    {3, "aurora", "127.0.0.3"},
    {4, "vesta", "127.0.0.4"},
    {5, "flora", "127.0.0.5"},
}};

// The port as text. A variable that is set but empty is returned as it is; only a missing one
// gives 4430. The pointer may lead into the environment, so it should not be kept across a change
// of the variable.
const char* tg_mtproto_dc_port()
{
    const char* chosen = std::getenv("SORVANE_DC_PORT");
    return chosen != nullptr ? chosen : "4430";
}

// The public half of server-key.pem.
std::span<const tg_mtproto_rsa_public_key> tg_mtproto_builtin_public_keys()
{
    // Static, because the caller gets a span that only points to the keys: a local array would be
    // gone when the function returns. As it is constexpr, the hexadecimal text is turned into
    // bytes while compiling, and a bad conversion there would stop the build.
    static constexpr std::array<tg_mtproto_rsa_public_key, 1> keys{{
        {0x39b91f0f5d7a108b,
         tg_from_hex<256>("D7065D12E4A627C676FAA72C75FCB09836B7965405CE36D922146E05B8393179"
                          "9917FAB6F92D0B448F7DC28176FF0F2AA7DB3D672E1CE5C8D7667A95804463CC"
                          "97277A3C5CFCABB50100E67A97B4E68681841EEDB89DC155B47B2D71F4FD64A6"
                          "1FC4CF9125EB67826B76F734887EA73D8ED48093BC911AF4D67E4B268C2612AD"
                          "D1D83A8AAA074244BADA018CA3CE78728C0325CB887C60772FECD66995DB170B"
                          "43FEC2CDE0118ADA799C4C300E06A7C8172F318A4A2E95C3E4BA69A5F15232CF"
                          "538166579053B5593E3795ABB889CDD0548C0FC7596EA755283ABBEE29CD3ABA"
                          "C38694CB69D5908BDFECB80E947281436F2366895762FBD04E3C352B59D17635"),
         {0, 1, 0, 1}},
    }};
    return keys;
}

const tg_mtproto_api_registration tg_mtproto_builtin_api{"10000001", "0123456789abcdef0123456789abcdef"};

// The real one; the data centre sends it too.
constinit const std::array<std::uint8_t, 256> tg_known_dh_prime = tg_from_hex<256>(
    "C71CAEB9C6B1C9048E6C522F70F13F73980D40238E3E21C14934D037563D930F"
    "48198A0AA7C14058229493D22530F4DBFA336F6E0AC925139543AED44CCE7C37"
    "20FD51F69458705AC68CD4FE6B6B13ABDC9746512969328454F18FAF8C595F64"
    "2477FE96BB2A941D5BCD1D4AC8CC49880708FA9B378E3C4F3A9060BEE67CF9A4"
    "A4A695811051907E162753B56B0F6B410DBA74D8A84B2A14B3144E0EF1284754"
    "FD17ED950D5965B4B9DD46582DB1178D169C6BC465B0D6FF9CA3928FEF5B9AE4"
    "E418FC15E83EBEA0F87FA9FF5EED70050DED2849F47BF959D956850CE929851F"
    "0D8115F635B105EE2E4E15D04B2454BF6F4FADF034B10403119CD8E3B92FCC5B");
