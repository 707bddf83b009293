// Which chats are muted, until when, and which are silent.
#pragma once

#include <vector>

#include "tg_api_objects.hpp"
#include "tg_peer.hpp"

struct tg_notify_settings {
    std::uint32_t mute_until = 0;
    bool silent = false;
};
tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, tg_notify_settings& settings);

struct tg_known_notify_settings {
    struct chat {
        tg_peer peer;
        tg_notify_settings settings;
    };
    std::vector<chat> chats;
    std::uint32_t mute_changes = 0;
};
void tg_peer_notify_store(tg_known_notify_settings& known, const tg_peer& peer, const tg_notify_settings& settings);
// Nothing for a chat whose settings nobody told yet.
std::optional<tg_notify_settings> tg_mtproto_peer_notify_get(const tg_known_notify_settings& known,
                                                             const tg_peer& peer);
void tg_mtproto_peer_notify_set_mute(tg_known_notify_settings& known, const tg_peer& peer, std::uint32_t mute_until);
// Grows with every change of a mute time, so that whoever shows them knows.
inline std::uint32_t tg_mtproto_peer_notify_mute_changes(const tg_known_notify_settings& known)
{
    return known.mute_changes;
}

// From the answer to account.getNotifySettings, which doesn't say whose they are.
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_peer_notify_keep(tg_known_notify_settings& known,
                                                               const tg_mtproto_rpc_result& answer,
                                                               const tg_peer& peer);
// From behind the update's constructor. `invalid_data` for settings of more than one chat.
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_read_update_notify_settings(tg_known_notify_settings& known,
                                                                          tg_mtproto_tl_reader& in);
