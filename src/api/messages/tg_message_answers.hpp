// Answers to what the user does with messages, and to questions about the updates.
#pragma once

#include "tg_entities.hpp"
#include "tg_message_list.hpp"
#include "tg_message_reader.hpp"

// What a message got when it was sent.
struct tg_updates_summary {
    bool found = false;
    std::uint32_t message_id = 0;
    std::uint32_t date = 0;  // 0 when only the id came
    tg_web_page web_page;    // its link's preview
};
// An answer that says nothing of a new message is fine too.
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_parse_updates_summary(const tg_mtproto_rpc_result& answer,
                                                                    tg_updates_summary& summary);

// How far the program is in the account's updates.
struct tg_updates_state {
    std::uint32_t pts = 0;
    std::uint32_t qts = 0;
    std::uint32_t date = 0;
    std::uint32_t seq = 0;
};
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_parse_updates_state(const tg_mtproto_rpc_result& answer,
                                                                  tg_updates_state& state);

// How much an answer about messages holds.
struct tg_messages_summary {
    std::optional<std::uint32_t> total;  // at the service, where it says so
    std::uint32_t messages = 0;
    std::uint32_t chats = 0;  // these two only where nothing stands before them
    std::uint32_t users = 0;
};
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_parse_messages_summary(const tg_mtproto_rpc_result& answer,
                                                                     tg_messages_summary& summary);

// Where deleting a history goes on; 0 when it is done.
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_parse_affected_history_offset(const tg_mtproto_rpc_result& answer,
                                                                            std::uint32_t& offset);

struct tg_read_participant {
    std::uint64_t user_id = 0;
    std::uint32_t date = 0;
};
// Who has read a message. Gives how many did, also when the list has no room for all.
std::optional<std::size_t> tg_mtproto_parse_read_participants(const tg_mtproto_rpc_result& answer,
                                                              std::span<tg_read_participant> readers);

// False without a text.
[[nodiscard]] bool tg_mtproto_parse_translate_result(const tg_mtproto_rpc_result& answer, tg_message_text& text);

// What a bot says when its button is pressed.
struct tg_bot_callback_answer {
    bool alert = false;  // to be confirmed by the user
    tg_utf8_text<512> message;
    std::string_view url;  // a part of the answer
};
[[nodiscard]] bool tg_mtproto_parse_bot_callback_answer(const tg_mtproto_rpc_result& answer,
                                                        tg_bot_callback_answer& said);
