// The devices that are logged in to the account.
#pragma once

#include <span>

#include "tg_api_objects.hpp"

struct tg_device_entry {
    bool current = false;  // the one that this program runs on
    std::uint64_t hash = 0;
    std::uint32_t date_active = 0;
    tg_utf8_text<40> app;  // with its version
    tg_utf8_text<40> device;
    tg_utf8_text<32> system;  // with its version
    tg_utf8_text<32> country;
};

// Fills the list as far as it goes, and gives how many devices there are; nothing for an answer
// that can't be read.
std::optional<std::uint32_t> tg_mtproto_parse_authorizations(const tg_mtproto_rpc_result& answer,
                                                             std::span<tg_device_entry> devices);
