// Requests about messages that are there: reading, pinning, deleting, translating, pressing a
// bot's buttons; and a few more that stand beside the composer.
#pragma once

#include "tg_peer.hpp"

// --- reading ---

[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_read_history_peer(tg_mtproto_tl_writer& out,
                                                                      const tg_input_peer& peer, std::uint32_t max_id);
// Of a post's comments, or of a topic.
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_messages_read_discussion(tg_mtproto_tl_writer& out,
                                                                             const tg_input_peer& peer,
                                                                             std::uint32_t message_id,
                                                                             std::uint32_t read_max_id);
// Mentions and voice messages are read one by one.
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_read_message_contents(tg_mtproto_tl_writer& out,
                                                                          const tg_input_peer& peer,
                                                                          std::span<const std::uint32_t> message_ids);
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_messages_get_messages_reactions(
    tg_mtproto_tl_writer& out, const tg_input_peer& peer, std::span<const std::uint32_t> message_ids);
// The language has up to 8 letters.
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_messages_translate_message(tg_mtproto_tl_writer& out,
                                                                               const tg_input_peer& peer,
                                                                               std::uint32_t message_id,
                                                                               std::string_view language);

// --- changing ---

enum class tg_pin_change { unpin, pin, pin_silently };
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_messages_update_pinned_message(tg_mtproto_tl_writer& out,
                                                                                   const tg_input_peer& peer,
                                                                                   std::uint32_t message_id,
                                                                                   tg_pin_change change,
                                                                                   bool one_sided);
// For everyone, or for the user alone.
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_messages_delete_messages(
    tg_mtproto_tl_writer& out, bool revoke, std::span<const std::uint32_t> message_ids);
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_channels_delete_messages(
    tg_mtproto_tl_writer& out, const tg_input_channel& channel, std::span<const std::uint32_t> message_ids);
// Sends a scheduled message now, or deletes it.
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_messages_scheduled_act(tg_mtproto_tl_writer& out, bool send,
                                                                           const tg_input_peer& peer,
                                                                           std::uint32_t message_id);

// --- around the composer ---

[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_messages_set_typing(tg_mtproto_tl_writer& out,
                                                                        const tg_input_peer& peer, std::uint32_t topic);
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_messages_get_bot_callback_answer(tg_mtproto_tl_writer& out,
                                                                                     const tg_input_peer& peer,
                                                                                     std::uint32_t message_id,
                                                                                     tg_bytes_in data);
enum class tg_document_collection { recent_stickers, favourite_stickers, saved_gifs };
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_messages_get_document_list(tg_mtproto_tl_writer& out,
                                                                               tg_document_collection collection);
