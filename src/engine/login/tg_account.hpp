// What the account tells of itself and where it is logged in, on the chat session's connection.
// `no_answer` is worth another try.
#pragma once

#include <cstdio>

#include "tg_account_requests.hpp"
#include "tg_devices.hpp"
#include "tg_mtproto_query.hpp"
#include "tg_profile.hpp"

[[nodiscard]] tg_outcome tg_mtproto_profile_fetch_on_context(const tg_mtproto_request_target& target,
                                                             tg_user_profile& profile, std::FILE* log);
// `refused` when the service doesn't want the change.
[[nodiscard]] tg_outcome tg_mtproto_profile_set_on_context(const tg_mtproto_request_target& target,
                                                           const tg_profile_change& change, std::FILE* log);

// The first ones, when there are more.
struct tg_device_list {
    std::array<tg_device_entry, 12> entries{};
    std::uint32_t count = 0;
    std::uint32_t total = 0;  // at the service

    std::span<const tg_device_entry> all() const { return std::span(entries).first(count); }
};
// False for an answer that can't be read.
[[nodiscard]] bool tg_read_devices(const tg_mtproto_rpc_result& answer, tg_device_list& devices);
[[nodiscard]] tg_outcome tg_mtproto_devices_fetch_on_context(const tg_mtproto_request_target& target,
                                                             tg_device_list& devices, std::FILE* log);
// Logs the account out everywhere but here.
[[nodiscard]] tg_outcome tg_mtproto_devices_end_others_on_context(const tg_mtproto_request_target& target,
                                                                  std::FILE* log);

// How the list is shown.
struct tg_devices_style {
    std::int64_t to_utc = 0;            // what to add to local seconds
    std::int64_t now = 0;               // in local seconds
    std::string_view this_device = {};  // what to call the device that this program runs on
    bool two_lines = false;             // for each of them
};
// In UTF-8. Devices that don't fit are left out.
tg_utf8_text<2400> tg_devices_text(std::span<const tg_device_entry> devices, const tg_devices_style& style);
