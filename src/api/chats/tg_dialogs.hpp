// The list of chats as the service keeps it, page by page.
#pragma once

#include "tg_peer_cache.hpp"

struct tg_dialog_row {
    tg_peer peer;
    std::uint32_t top_message = 0;  // the newest one
    std::uint32_t unread = 0;
    std::uint32_t read_outbox_max_id = 0;  // up to where the other side has read
    std::uint32_t unread_mentions = 0;
    bool pinned = false;
    std::uint32_t folder = 0;  // 1 is the archive
    std::optional<tg_notify_settings> notify;
};

struct tg_dialog_list {
    std::array<tg_dialog_row, 32> row_list{};
    std::uint32_t count = 0;
    std::uint32_t total = 0;  // at the service
    bool overflow = false;    // more came than there is room for

    std::span<const tg_dialog_row> rows() const { return std::span(row_list).first(count); }
};
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_parse_dialog_peer_list(const tg_mtproto_rpc_result& answer,
                                                                     tg_dialog_list& list);
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_parse_dialog_peer_cache(const tg_mtproto_rpc_result& answer,
                                                                      tg_peer_cache& cache);

// The chats that the user has marked as unread. The rows hold nothing but the peers.
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_parse_dialog_unread_marks(const tg_mtproto_rpc_result& answer,
                                                                        tg_dialog_list& list);

// How many there are of each in an answer. Behind the first that isn't 0 the others aren't counted.
struct tg_dialogs_summary {
    std::uint32_t constructor = 0;
    std::optional<std::uint32_t> total;  // at the service, when the answer has only some
    std::uint32_t dialogs = 0;
    std::uint32_t messages = 0;
    std::uint32_t chats = 0;
    std::uint32_t users = 0;
};
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_parse_dialogs_summary(const tg_mtproto_rpc_result& answer,
                                                                    tg_dialogs_summary& summary);

// Chats in the archive with something unread.
struct tg_archive_unread {
    std::uint32_t muted = 0;
    std::uint32_t unmuted = 0;
};
// Nothing where the archive isn't among an answer's chats.
std::optional<tg_archive_unread> tg_mtproto_archive_unread(const tg_mtproto_rpc_result& answer);
