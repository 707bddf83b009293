// What updates have told since the news were applied last, and what the user did himself. Updates are read
// inside a waiting request, so most is only noted here. Drafts, polls, people and last messages change at
// once: no pointer to one may outlast a request.
#pragma once

#include <algorithm>
#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "tg_chat_engine_ops.hpp"
#include "tg_countdown.hpp"
#include "tg_message_record.hpp"
#include "tg_user.hpp"
#include "tg_web_page.hpp"

// Each subject once: the latest word about it takes the place of the one before. A member says what the subject is.
//
//   tg_news_of<tg_archive_move, &tg_archive_move::chat> moves;
//   for (const tg_archive_move& move : moves.take())
//       tg_gui_archived_set(session, move.chat, move.archived);
template <class item, auto subject = std::identity()>
class tg_news_of {
public:
    void note(const item& news)
    {
        const auto known = std::ranges::find(items_, std::invoke(subject, news), subject);
        if (known != items_.end())
            *known = news;
        else
            items_.push_back(news);
    }
    // Null where nothing is known of it.
    template <class key>
    const item* find(const key& wanted) const
    {
        const auto known = std::ranges::find(items_, wanted, subject);
        return known != items_.end() ? &*known : nullptr;
    }

    std::span<item> items() { return items_; }
    std::span<const item> items() const { return items_; }
    std::vector<item> take() { return std::exchange(items_, {}); }
    void clear() { items_.clear(); }

protected:
    std::vector<item> items_;
};

// Without room the oldest is forgotten, and found out again when somebody wants it.
template <class item, std::size_t room, auto subject = std::identity()>
class tg_latest_of : public tg_news_of<item, subject> {
public:
    void note(const item& news)
    {
        tg_news_of<item, subject>::note(news);
        if (this->items_.size() > room)
            this->items_.erase(this->items_.begin());
    }
};

// A message of a chat. Private chats and basic groups share one sequence of ids, so that some updates
// don't name them.
struct tg_message_place {
    std::uint64_t channel_id = 0;  // 0 outside of channels
    std::uint32_t id = 0;

    bool operator==(const tg_message_place&) const = default;
};
inline tg_message_place tg_place_of(const tg_peer& chat, std::uint32_t id)
{
    return {chat.kind == tg_peer_kind::channel ? chat.id : 0, id};
}

// In the open chat.
struct tg_changed_pin {
    tg_peer chat;
    std::uint32_t message_id = 0;
    bool is_pinned = false;

    tg_message_place place() const { return tg_place_of(chat, message_id); }
};

struct tg_changed_reactions {
    tg_peer chat;
    std::uint32_t message_id = 0;
    tg_message_reactions reactions;
    bool from_edit = false;  // which may be older than an update about the reactions themselves

    tg_message_place place() const { return tg_place_of(chat, message_id); }
};

struct tg_changed_status {
    std::uint64_t user_id = 0;
    tg_user_status status;
    bool is_bot = false;
};

struct tg_archive_move {
    tg_peer chat;
    bool archived = false;
};

// In the open chat.
struct tg_typing_note {
    tg_peer chat;
    tg_peer sender;
    tg_countdown rest;  // of the time that it is shown
};

// Up to which of the user's messages the others have read the open chat.
struct tg_read_mark {
    tg_peer chat;
    std::uint32_t max_id = 0;
};

// New messages that may deserve a notification.
class tg_unheard_messages {
public:
    // Before newer ones of its chat, which may have been pushed before the difference told of it.
    void add(const tg_chat_notify_slot& message);
    // Whoever wrote it has changed it.
    void edit(const tg_message_place& message, std::string_view text);
    // Whoever wrote it has deleted it.
    void drop(const tg_message_place& message);
    // The user has read the chat up to some message.
    void drop_read(const tg_peer& chat, std::uint32_t up_to);

    std::span<const tg_chat_notify_slot> all() const { return messages_; }
    bool has(const tg_peer& chat) const
    {
        return std::ranges::find(messages_, chat, &tg_chat_notify_slot::peer) != messages_.end();
    }
    std::vector<tg_chat_notify_slot> take() { return std::exchange(messages_, {}); }

private:
    std::vector<tg_chat_notify_slot> messages_;
};

// A message's text as far as a notice tells it.
tg_utf8_text<96> tg_text_of_notice(std::string_view text);

struct tg_session_news {
    tg_unheard_messages unheard;
    std::vector<tg_message_record> pushed;                        // in the open place
    tg_news_of<tg_message_record, &tg_message_record::id> edits;  // in the open chat, as they are now
    std::vector<tg_message_place> deletions;                      // somebody may delete a whole chat
    tg_news_of<tg_changed_pin, &tg_changed_pin::place> pins;
    tg_news_of<tg_changed_reactions, &tg_changed_reactions::place> reactions;
    tg_news_of<tg_peer> read_elsewhere;  // on another device, or by writing: Telegram has to be asked how much
    tg_news_of<tg_changed_status, &tg_changed_status::user_id> statuses;
    tg_news_of<tg_archive_move, &tg_archive_move::chat> archive_moves;
    tg_news_of<tg_web_page, &tg_web_page::id> pages;
    tg_news_of<std::uint64_t> polls;  // what they say now is among the known ones
    tg_news_of<tg_peer> channels;     // the user joined or left them, or something else about them is another
    std::optional<tg_read_mark> read_by_others;
    std::optional<tg_typing_note> typing;

    std::vector<std::string> service_notices;  // what Telegram itself has to tell
};
