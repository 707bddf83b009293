// What the chat session tells a front end, and the records in which it does. The texts of a
// record are valid only during the call.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "tg_gui_list.hpp"
#include "tg_message_extras.hpp"
#include "tg_peer_cache.hpp"
#include "tg_reactions.hpp"
#include "tg_text.hpp"
#include "tg_web_page.hpp"

// A row of the chat list.
struct tg_session_chat_row : tg_row_id {
    tg_session_chat_row() = default;
    explicit tg_session_chat_row(const tg_row_id& id) : tg_row_id(id) {}

    tg_utf8_text<128> title;
    bool title_is_username = false;
    std::uint32_t unread = 0;
    bool selected = false;
    bool pinned = false;
    bool marked_unread = false;
    bool muted = false;
    bool is_bot = false;
    tg_chat_kind chat_kind = tg_chat_kind::unknown;
};

// On a console, with the number that the user types for it.
struct tg_numbered_chat {
    std::uint32_t number = 0;
    tg_session_chat_row row;
};

// A message. Times are in seconds, and already those of the local clock.
struct tg_chat_message_view {
    std::uint32_t id = 0;        // 0 until the service has given it one
    std::string_view text = {};  // UTF-8 with markers
    std::optional<std::int64_t> date = {};
    bool own = false;
    bool service = false;
    bool edited = false;

    // Whose it is: the own name, the sender's, or in a one-to-one chat the chat's.
    bool anonymous = false;  // never the chat's name: in groups and channels
    std::string_view chat_name = {};
    std::string_view own_name = {};
    std::string_view sender_name = {};
    tg_peer sender = {};

    std::string_view reply_header = {};  // a ready quote
    std::uint32_t reply_to_id = 0;
    std::string_view forward_header = {};

    tg_message_extras extras = {};
    const tg_message_reactions* reactions = nullptr;
    bool reactions_stale = false;
    bool unread_mention = false;
};

// A message that the user has just sent.
struct tg_sent_message {
    std::uint32_t id = 0;
    std::string_view text = {};  // as it comes from others
    std::string_view own_name = {};
    std::int64_t date = 0;  // by the local clock
    bool is_reply = false;
    std::uint64_t pending_page_id = 0;
};

// News that may deserve a notification.
struct tg_chat_notify_slot {
    tg_peer peer;
    bool silent = false;
    bool own = false;
    tg_peer sender;
    tg_utf8_text<48> sender_name;  // in groups
    tg_utf8_text<96> text;
    std::uint32_t topic_id = 0;
    std::uint32_t message_id = 0;
    std::uint32_t count = 1;  // it may stand for others before it, which nobody told
};

// What the files of pictures mean for whoever shows them.
class tg_picture_watcher {
public:
    // One among those of photos has come, changed or gone.
    virtual void on_photo_file(const char* /*path*/) {}
    // There is another picture of this person or chat.
    virtual void on_avatar(const tg_peer&) {}

protected:
    ~tg_picture_watcher() = default;
};

// While a session opens, which may take a while.
enum class tg_opening_step { tries_again, is_connected };

// A front end takes what it has a use for.
class tg_chat_engine_ops : public tg_picture_watcher {
public:
    virtual void on_opening(tg_opening_step) {}
    // What Telegram itself has to tell the user, such as why it refused something.
    virtual void on_service_notice(std::string_view /*text*/) {}

    // --- the open place ---

    // It opens, perhaps once more. Its messages follow.
    virtual void on_place(bool /*is_another*/) {}
    // Nothing new comes there any more, and why; empty when that has changed.
    virtual void on_place_end(std::string_view /*why*/) {}
    virtual void on_message(const tg_chat_message_view& message) = 0;
    virtual void on_sent(const tg_sent_message&) {}
    // One that is there is another now. Its reactions are told for themselves.
    virtual void on_edit(const tg_chat_message_view&) {}
    virtual void on_own_edit(std::uint32_t /*message_id*/, std::string_view /*text*/) {}
    virtual void on_deletion(std::uint32_t /*message_id*/) {}
    virtual void on_pin(std::uint32_t /*message_id*/, bool /*is_pinned*/) {}
    // An edit repeats those that are there.
    virtual void on_reactions(std::uint32_t /*message_id*/, const tg_message_reactions&, bool /*from_edit*/) {}
    virtual void on_poll(std::uint64_t /*poll_id*/, std::string_view /*text*/) {}
    // A link's preview is ready. False when no message waits for it.
    virtual bool on_web_page(const tg_web_page&, bool /*photo_is_here*/) { return false; }
    // The others have read the user's messages up to this one.
    virtual void on_read_by_others(std::uint32_t /*up_to*/) {}
    // How many messages there mention the user, and wait for him.
    virtual void on_unread_mentions(std::uint32_t /*count*/) {}
    // The messages make way for others.
    virtual void on_messages_leave() {}
    // More was written than the page that comes next holds. False where it is wanted all the same, the oldest first.
    virtual bool on_gap() { return false; }

    // --- the chats ---

    // `chats`, `archive`, those that can be picked for a `filter` or as `forward_targets`, or those that Telegram
    // found.
    virtual void on_chat_list_changed(tg_gui_list, std::span<const tg_session_chat_row>) {}
    virtual void on_notification(const tg_chat_notify_slot&) {}
    // How much is unread in a chat, or in a topic of the open forum.
    virtual void on_unread(const tg_row_id&, std::uint32_t /*count*/) {}

protected:
    ~tg_chat_engine_ops() = default;
};

// A topic of a forum, with its last message.
struct tg_gui_topic_row {
    std::uint32_t id = 0;
    std::string_view title;
    std::uint32_t icon_colour = 0;  // 0xRRGGBB
    std::uint32_t unread = 0;
    std::uint32_t mentions = 0;
    bool pinned = false;
    bool closed = false;
    std::string_view draft;  // display text
    tg_chat_message_view last;
};
