// What the sidebar lists, and what each of its rows stands for.
#pragma once

#include <cstdint>

#include "tg_peer.hpp"

enum class tg_gui_list : std::uint8_t {
    chats,  // all of them, or a folder's
    archive,
    topics,  // of the open forum, below the row that leads back

    // Found rows, which stand there as long as the search box has the keys:
    filter,         // chats whose names match what is typed
    found_chats,    // by Telegram: chats with such a name, or more of the archive
    archive_pages,  // the whole archive by Telegram, since too little of it is known here
    hits,           // messages
    contacts,
    forward_targets,
};

enum class tg_row_kind : std::uint8_t {
    chat,
    saved_messages,
    topic,
    person,  // a contact, with whom there may be no chat yet
    message,
    // These only lead to other rows.
    back_to_chats,
    more_archived,
    more_messages,
    search_telegram,  // for what is typed
};

// Which row: what the user holds is remembered by this, since any news may move the rows.
struct tg_row_id {
    tg_row_kind kind = tg_row_kind::chat;
    tg_peer peer = {};          // the chat; of a topic or a message, the one it is in; of a person, the person
    std::uint32_t item_id = 0;  // the topic's or the message's

    bool opens_place() const { return kind < tg_row_kind::back_to_chats; }
    bool operator==(const tg_row_id&) const = default;
};

// Of a chat in the chat list; Saved Messages is the chat with `self`.
constexpr tg_row_id tg_row_of_chat(const tg_peer& chat)
{
    return {chat.kind == tg_peer_kind::self ? tg_row_kind::saved_messages : tg_row_kind::chat, chat};
}
