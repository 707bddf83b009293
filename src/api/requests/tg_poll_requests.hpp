// Requests about polls, and about who has read a message.
#pragma once

#include "tg_send_requests.hpp"

// The options are those of the chosen answers, as the service sent them; none takes a vote back.
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_messages_send_vote(tg_mtproto_tl_writer& out,
                                                                       const tg_input_peer& peer,
                                                                       std::uint32_t message_id,
                                                                       std::span<const tg_bytes_in> options);
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_messages_get_poll_votes(tg_mtproto_tl_writer& out,
                                                                            const tg_input_peer& peer,
                                                                            std::uint32_t message_id,
                                                                            std::uint32_t limit);
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_messages_get_read_participants(tg_mtproto_tl_writer& out,
                                                                                   const tg_input_peer& peer,
                                                                                   std::uint32_t message_id);

struct tg_new_poll {
    std::string_view question = {};
    std::span<const std::string_view> answers = {};  // two to ten
    bool several_answers = false;
    bool public_voters = false;
    // A quiz has one right answer, and may say why.
    std::optional<std::uint32_t> right_answer = {};
    std::string_view solution = {};
};
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_messages_send_media_poll(tg_mtproto_tl_writer& out,
                                                                             const tg_media_target& target,
                                                                             const tg_new_poll& poll);
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_messages_edit_message_close_poll(tg_mtproto_tl_writer& out,
                                                                                     const tg_input_peer& peer,
                                                                                     std::uint32_t message_id,
                                                                                     std::uint64_t poll_id);
