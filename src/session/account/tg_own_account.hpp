// What the account tells of itself, and where it is logged in.
#pragma once

#include "tg_account_requests.hpp"
#include "tg_profile.hpp"
#include "tg_session.hpp"

[[nodiscard]] tg_outcome tg_gui_session_profile(tg_session& session, tg_user_profile& profile);

// What is given is changed. Too long a bio is refused with "ABOUT_TOO_LONG".
[[nodiscard]] tg_outcome tg_gui_session_set_profile(tg_session& session, const tg_profile_change& change);

// The lines of the list, in UTF-8, and how many devices there are; nothing when Telegram didn't say. "..." stands for
// those that the list leaves out.
enum class tg_device_lines { one_each, two_each };
std::optional<std::uint32_t> tg_gui_session_devices(tg_session& session, tg_utf8_text<2400>& list,
                                                    tg_device_lines lines);
// All but this one.
[[nodiscard]] tg_outcome tg_gui_session_devices_end_others(tg_session& session);
