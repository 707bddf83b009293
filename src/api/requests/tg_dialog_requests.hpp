// Requests about the chat list: its pages, pins, marks, folders and the archive.
#pragma once

#include "tg_peer.hpp"

// A page begins behind the last dialog of the one before: its newest message and its peer.
struct tg_dialog_page {
    std::uint32_t limit = 0;
    std::uint32_t offset_date = 0;
    std::uint32_t offset_id = 0;  // 0 for the first page
    tg_input_peer offset_peer = {};
    std::uint32_t folder = 0;  // 1 is the archive
    bool exclude_pinned = false;
};
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_messages_get_dialogs(tg_mtproto_tl_writer& out,
                                                                         const tg_dialog_page& page);
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_messages_get_peer_dialogs(tg_mtproto_tl_writer& out,
                                                                              const tg_input_peer& peer);
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_messages_get_pinned_dialogs(tg_mtproto_tl_writer& out,
                                                                                std::uint32_t folder);
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_messages_toggle_dialog_pin(tg_mtproto_tl_writer& out, bool pinned,
                                                                               const tg_input_peer& peer);
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_messages_reorder_pinned_dialogs(
    tg_mtproto_tl_writer& out, std::uint32_t folder, std::span<const tg_input_peer> order);
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_messages_mark_dialog_unread(tg_mtproto_tl_writer& out, bool unread,
                                                                                const tg_input_peer& peer);
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_messages_get_dialog_unread_marks(tg_mtproto_tl_writer& out);
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_messages_get_dialog_filters(tg_mtproto_tl_writer& out);
// Into the archive, which is folder 1, or out of it.
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_folders_edit_peer_folder(tg_mtproto_tl_writer& out,
                                                                             std::uint32_t folder,
                                                                             const tg_input_peer& peer);
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_messages_get_all_drafts(tg_mtproto_tl_writer& out);

[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_get_full_chat(tg_mtproto_tl_writer& out, const tg_input_peer& chat);
// A channel or a basic group.
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_leave_peer(tg_mtproto_tl_writer& out, const tg_input_peer& chat);
// Not of a channel. `revoke` deletes it for the others too.
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_messages_delete_history(tg_mtproto_tl_writer& out,
                                                                            const tg_input_peer& peer, bool revoke);

[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_channels_get_participants_recent(tg_mtproto_tl_writer& out,
                                                                                     const tg_input_channel& channel,
                                                                                     std::uint32_t limit);
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_channels_get_participants_search(tg_mtproto_tl_writer& out,
                                                                                     const tg_input_channel& channel,
                                                                                     std::string_view query,
                                                                                     std::uint32_t limit);

// --- topics of a forum ---

// Behind which topic a page begins.
struct tg_topic_offset {
    std::uint32_t date = 0;  // of its newest message
    std::uint32_t top_message = 0;
    std::uint32_t topic = 0;  // 0 for the first page
};
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_channels_get_forum_topics(tg_mtproto_tl_writer& out,
                                                                              const tg_input_channel& forum,
                                                                              const tg_topic_offset& offset,
                                                                              std::uint32_t limit);
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_channels_create_forum_topic(tg_mtproto_tl_writer& out,
                                                                                const tg_input_channel& forum,
                                                                                std::string_view title,
                                                                                std::uint64_t random_id);
// What is given is changed.
struct tg_topic_change {
    std::optional<std::string_view> title = {};
    std::optional<bool> closed = {};
};
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_channels_edit_forum_topic(tg_mtproto_tl_writer& out,
                                                                              const tg_input_channel& forum,
                                                                              std::uint32_t topic,
                                                                              const tg_topic_change& change);
