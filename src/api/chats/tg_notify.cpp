/*
 * Keeps the notification settings of chats, one entry for each peer, as told by answers and
 * updates or set by the user. Every change goes through `tg_peer_notify_store`, which also counts
 * changes of the mute time, so that `mute_changes` shows whether one has happened. Settings that
 * can't be read in full aren't stored by the functions here.
 */
#include "tg_notify.hpp"

#include <algorithm>

namespace {

using status = tg_mtproto_tl_status;

using known_chat = tg_known_notify_settings::chat;

// Starts behind the constructor, since in an answer that is already taken off; `tg_tl_take` checks
// it first where it still stands in the data.
status take_settings(tg_mtproto_tl_reader& in, tg_notify_settings& settings)
{
    const tg_tl_skip<bool> yes_or_no;
    const tg_tl_skip<tg_api_object> sound;
    std::uint32_t flags = 0;
    // A field whose bit isn't set isn't written below, so without this an old value would remain.
    settings = {};
    // The fields behind the mute time are stepped over and not left unread, because in a chat of
    // the list more fields follow the settings.
    return tg_mtproto_tl_read(in, flags, tg_tl_if(flags, 0, yes_or_no), tg_tl_if(flags, 1, settings.silent),
                              tg_tl_if(flags, 2, settings.mute_until), tg_tl_if(flags, 3, sound),
                              tg_tl_if(flags, 4, sound), tg_tl_if(flags, 5, sound), tg_tl_if(flags, 6, yes_or_no),
                              tg_tl_if(flags, 7, yes_or_no), tg_tl_if(flags, 8, sound), tg_tl_if(flags, 9, sound),
                              tg_tl_if(flags, 10, sound));
}

}  // namespace

tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, tg_notify_settings& settings)
{
    const status read = tg_mtproto_tl_read(in, tg_tl_is{tg_id::peerNotifySettings});
    return read == status::ok ? take_settings(in, settings) : read;
}

void tg_peer_notify_store(tg_known_notify_settings& known, const tg_peer& peer, const tg_notify_settings& settings)
{
    if (!peer)
        return;
    auto place = std::ranges::find(known.chats, peer, &known_chat::peer);
    // A new chat begins with default settings, so the comparison below counts it as a change only
    // if its mute time isn't the default.
    if (place == known.chats.end())
        place = known.chats.insert(place, {peer, {}});
    if (place->settings.mute_until != settings.mute_until)
        ++known.mute_changes;
    place->settings = settings;
}

std::optional<tg_notify_settings> tg_mtproto_peer_notify_get(const tg_known_notify_settings& known, const tg_peer& peer)
{
    const auto found = std::ranges::find(known.chats, peer, &known_chat::peer);
    // Nothing means that the chat isn't known, which is not the same as known with default
    // settings.
    return found != known.chats.end() ? std::optional(found->settings) : std::nullopt;
}

void tg_mtproto_peer_notify_set_mute(tg_known_notify_settings& known, const tg_peer& peer, std::uint32_t mute_until)
{
    // The whole entry is replaced on storing, so the known settings are fetched first; otherwise
    // muting would lose `silent`.
    tg_notify_settings settings = tg_mtproto_peer_notify_get(known, peer).value_or(tg_notify_settings());
    settings.mute_until = mute_until;
    tg_peer_notify_store(known, peer, settings);
}

tg_mtproto_tl_status tg_mtproto_peer_notify_keep(tg_known_notify_settings& known, const tg_mtproto_rpc_result& answer,
                                                 const tg_peer& peer)
{
    if (answer.result_constructor != tg_id::peerNotifySettings)
        return status::invalid_data;
    tg_notify_settings settings;
    tg_mtproto_tl_reader in{answer.body};
    const status read = take_settings(in, settings);
    if (read == status::ok)
        tg_peer_notify_store(known, peer, settings);
    return read;
}

tg_mtproto_tl_status tg_mtproto_read_update_notify_settings(tg_known_notify_settings& known, tg_mtproto_tl_reader& in)
{
    tg_peer peer;
    tg_notify_settings settings;
    // Takes only settings for a single peer. Those for a whole kind of chats have another
    // constructor, so the status isn't ok and nothing is stored.
    const status read = tg_mtproto_tl_read(in, tg_tl_is{tg_id::notifyPeer}, peer, settings);
    if (read == status::ok)
        tg_peer_notify_store(known, peer, settings);
    return read;
}
