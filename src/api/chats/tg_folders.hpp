// The user's folders: which chats each shows.
#pragma once

#include <array>
#include <span>

#include "tg_api_objects.hpp"
#include "tg_peer.hpp"

struct tg_folder {
    std::uint32_t id = 0;
    std::uint32_t flags = 0;  // kinds of chats that it shows or leaves out, as the service sends them
    bool shows_all = false;   // the list of all chats, which has no title
    bool is_shared = false;   // somebody else's list of chats
    tg_utf8_text<64> title;
    // Where its chats stand in the list's `peer_list`: the pinned ones, the included, the excluded.
    std::uint32_t first_peer = 0;
    std::uint32_t pinned = 0;
    std::uint32_t included = 0;
    std::uint32_t excluded = 0;
};

// Some 40 KB, for the module that owns it.
struct tg_folder_list {
    std::array<tg_folder, 32> folder_list{};
    std::uint32_t count = 0;
    bool overflow = false;  // more came than there is room for
    // No peer stands for the user, whose chat is Saved Messages.
    std::array<tg_peer, 2400> peer_list{};
    std::uint32_t peer_count = 0;

    std::span<const tg_folder> folders() const { return std::span(folder_list).first(count); }
    std::span<const tg_peer> pinned(const tg_folder& folder) const { return peers(folder, 0, folder.pinned); }
    std::span<const tg_peer> included(const tg_folder& folder) const
    {
        return peers(folder, folder.pinned, folder.included);
    }
    std::span<const tg_peer> excluded(const tg_folder& folder) const
    {
        return peers(folder, folder.pinned + folder.included, folder.excluded);
    }

private:
    std::span<const tg_peer> peers(const tg_folder& folder, std::uint32_t begin, std::uint32_t size) const
    {
        return std::span(peer_list).subspan(folder.first_peer + begin, size);
    }
};
// After a failure the folders before it are there.
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_parse_dialog_filters(const tg_mtproto_rpc_result& answer,
                                                                   tg_folder_list& list);
