// What is known of newer versions between runs, in `data/telegram-update.txt`, and the channels
// that announce them.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

#include "tg_peer.hpp"
#include "tg_version.hpp"

// A channel that was found by its name, so that it isn't looked up each time.
struct tg_update_channel {
    tg_plain_text<48> username;
    tg_input_channel channel{};

    bool operator==(const tg_update_channel&) const = default;
};

// More aren't asked, and none is kept beside them.
inline constexpr std::size_t tg_most_update_channels = 8;

struct tg_update_state {
    bool off = false;  // the user doesn't want to know of new versions
    bool automatic = false;
    std::vector<tg_update_channel> channels;
    std::uint32_t checked = 0;  // when, in seconds since 1970; 0 for never
    std::optional<tg_update_version> found;
    std::optional<tg_update_version> told;  // to the user

    // A look through the channels that is going on: 1 + the next one's number, and the newest
    // version so far. They aren't kept between runs.
    std::uint32_t next_channel = 0;
    std::optional<tg_update_version> newest;
};
extern tg_update_state tg_gui_update;

// Takes over what other programs changed in the file, but for what was changed here and couldn't be saved.
void tg_gui_update_load();
// Changes in the file what was found out here and, of the user's choices, the one that he has just made: an older one
// that couldn't be saved holds here alone, since another window's may be newer. False when the file stays as it was.
bool tg_gui_update_store(bool tg_update_state::*choice = nullptr);

// The n-th name of a list as `tg_release_channels` gives it; empty behind the last one, or the eighth.
std::string_view tg_update_channel_at(std::string_view list, std::uint32_t index);
// The first of them, where the program fetches its own files.
std::string_view tg_update_main_channel();
// Whether a release channel is called so.
bool tg_update_listed(std::string_view username);

// -1 when there is none.
int tg_update_peer_find(std::string_view username);
void tg_update_peer_drop(std::uint32_t index);
