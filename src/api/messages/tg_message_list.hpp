// The messages of an answer: pages of a history, what a search found, what is pinned.
#pragma once

#include <optional>

#include "tg_message_reader.hpp"
#include "tg_peer_cache.hpp"

// What an answer tells about its messages.
struct tg_message_page {
    std::uint32_t total = 0;                 // how many there are at the service, as far as it says
    std::uint32_t vector_count = 0;          // how many came
    std::uint32_t count = 0;                 // how many are in the list
    bool truncated = false;                  // for want of room
    std::uint32_t skipped = 0;               // those that couldn't be read
    std::uint32_t first_unreadable = 0;      // the constructor of the first of them
    std::optional<std::uint32_t> next_rate;  // where a search in all chats goes on
};

// What stands before the messages, up to their number. The reader begins behind the answer's
// constructor.
[[nodiscard]] tg_mtproto_tl_status tg_read_message_page(std::uint32_t constructor, tg_mtproto_tl_reader& in,
                                                        tg_message_page& page);

// Some 700 KB, for the module that owns it.
struct tg_message_text_list : tg_message_page {
    // In the answer's order: those with a text, which is all but empty ones.
    std::array<tg_message_record, 64> record_list{};
    std::array<tg_peer, 64> chat_list{};  // to which each belongs
    std::vector<tg_poll_entry> polls;     // of all of them

    std::span<const tg_message_record> records() const { return std::span(record_list).first(count); }
    std::span<const tg_peer> chats() const { return std::span(chat_list).first(count); }
};
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_parse_message_text_list(const tg_mtproto_rpc_result& answer,
                                                                      tg_message_text_list& list);

// Who there is in the answer of this page. Whom the messages name comes first: people who only
// reacted can be more than the cache has room for.
void tg_mtproto_parse_message_peers(const tg_mtproto_rpc_result& answer, const tg_message_text_list& page,
                                    tg_peer_cache& cache);

// Goes through the messages of any answer.
//
//   tg_message_walk walk(answer);
//   while (tg_mtproto_next_message_text(walk, message, chat))
struct tg_message_walk {
    explicit tg_message_walk(const tg_mtproto_rpc_result& answer, tg_message_details* its_details = nullptr)
        : objects(answer, {tg_id::message, tg_id::messageService, tg_id::messageEmpty}), details(its_details)
    {
    }

    tg_api_visitor objects;
    tg_message_details* details;   // of the last message, for whoever wants them
    std::uint32_t unreadable = 0;  // the constructor of one that was passed over
};
[[nodiscard]] bool tg_mtproto_next_message_text(tg_message_walk& walk, tg_message_record& message, tg_peer& chat);

[[nodiscard]] bool tg_mtproto_find_message_text(const tg_mtproto_rpc_result& answer, const tg_peer& chat,
                                                std::uint32_t message_id, tg_message_record& message);
[[nodiscard]] bool tg_mtproto_find_message_details(const tg_mtproto_rpc_result& answer, const tg_peer& chat,
                                                   std::uint32_t message_id, tg_message_details& details);
// 0 when the answer hasn't got it.
std::uint32_t tg_mtproto_find_message_date(const tg_mtproto_rpc_result& answer, const tg_peer& chat,
                                           std::uint32_t message_id);
