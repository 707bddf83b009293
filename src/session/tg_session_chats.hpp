// What the account's chats are to the user: pinned, archived, hidden, marked, in folders. Each chat itself
// stands in the file of known chats, in the list's order.
#pragma once

#include <cstdint>
#include <vector>

#include "tg_countdown.hpp"
#include "tg_dialogs.hpp"
#include "tg_folders.hpp"
#include "tg_kept_list.hpp"
#include "tg_peer_cache.hpp"
#include "tg_unread_chats.hpp"

// Telegram's two lists of chats, as requests and answers name them.
inline constexpr std::uint32_t tg_main_list = 0;
inline constexpr std::uint32_t tg_archive_list = 1;

struct tg_pinned_chat {
    tg_peer peer;  // `self` for Saved Messages

    bool operator==(const tg_pinned_chat&) const = default;
};
bool tg_read_entry(std::string_view line, tg_pinned_chat& chat);
void tg_write_entry(std::FILE* file, const tg_pinned_chat& chat);

// The file doesn't tell basic groups from channels.
struct tg_archived_chat {
    tg_archived_chat() = default;
    explicit tg_archived_chat(const tg_peer& peer) : is_person(peer.kind == tg_peer_kind::user), id(peer.id) {}
    bool operator==(const tg_archived_chat&) const = default;

    bool is_person = false;
    std::uint64_t id = 0;
};
bool tg_read_entry(std::string_view line, tg_archived_chat& chat);
void tg_write_entry(std::FILE* file, const tg_archived_chat& chat);

// Only here, and not at Telegram. The file has bare ids.
struct tg_hidden_chat {
    tg_hidden_chat() = default;
    explicit tg_hidden_chat(const tg_peer& peer) : id(peer.id) {}
    bool operator==(const tg_hidden_chat& other) const { return id == other.id; }

    std::uint64_t id = 0;
    bool for_comments = false;  // which the user reads there: he isn't in this group until Telegram lists it
};
bool tg_read_entry(std::string_view line, tg_hidden_chat& chat);
void tg_write_entry(std::FILE* file, const tg_hidden_chat& chat);

// In groups and channels, whose ids the file doesn't tell apart.
struct tg_hidden_message {
    std::uint64_t chat_id = 0;
    std::uint32_t id = 0;

    bool operator==(const tg_hidden_message&) const = default;
};
bool tg_read_entry(std::string_view line, tg_hidden_message& message);
void tg_write_entry(std::FILE* file, const tg_hidden_message& message);

// Telegram is asked about one chat at a time whether it is muted.
struct tg_mute_learning {
    bool is_learning = true;
    tg_countdown pause;        // after it was asked last
    tg_peer last;              // about whom
    std::uint32_t listed = 0;  // the state of the mutes that the rows show
    tg_countdown end;          // when the first of those mutes ends by itself
};

// A basic group that became a supergroup.
struct tg_moved_group {
    tg_peer from;
    tg_peer to;

    bool operator==(const tg_moved_group&) const = default;
};

// Where the next page of Telegram's list begins: behind the last one.
struct tg_chat_cursor {
    tg_input_peer last = {};
    std::uint32_t top_message = 0;  // 0 at the list's beginning
    std::uint32_t date = 0;
    bool has_more = true;
    std::uint32_t seen = 0;  // on all pages so far
    bool is_whole = true;    // all that came could be read
    bool is_at_end = false;  // all of the list was seen

    // What the last answer listed. Some 60 KB, so that all readers share it.
    static inline tg_peer_cache page;
};

// Who gets a place in the file of known chats, over all pages of one reading. Whoever was found in it keeps his until
// its end.
struct tg_chat_placing {
    bool is_wanted = false;  // by the user, who opens it
    std::vector<tg_peer> found = {};
    std::vector<tg_peer> listed = {};  // all that Telegram named, with or without a place
    std::size_t joined = 0;
};

// Through Telegram's list, a page at a time: all of it that there is room for, or as far as there is something new.
struct tg_chat_walk {
    bool wants_all = false;
    tg_chat_cursor cursor = {};
    tg_chat_placing placing = {};
    int pages = 0;
    bool has_news = true;  // on the last page

    bool goes_on() const
    {
        constexpr int most_pages = 8;
        return cursor.has_more && pages < most_pages && (wants_all || has_news);
    }
};

struct tg_session_chats {
    tg_kept_list<tg_pinned_chat> pins{"data/telegram-pins.txt"};
    tg_kept_list<tg_archived_chat> archived{"data/telegram-archived.txt"};
    tg_kept_list<tg_hidden_chat> hidden{"data/telegram-hidden.txt"};
    tg_kept_list<tg_hidden_message> hidden_messages{"data/telegram-hidden-msgs.txt"};
    std::vector<tg_pinned_chat> pins_before_move;  // while the user drags one
    std::vector<tg_peer> marked_unread;
    tg_unread_chats unread;

    bool rows_are_old = false;  // and made anew as soon as they may move
    bool is_unsaved = false;    // the list, as it was read last: its rows come from the file
    bool shows_archive = false;
    bool shows_topics = false;       // of the open forum, in the list's place
    bool archive_is_listed = false;  // by Telegram, with something in it
    bool archive_is_pinned = false;  // and so its numbers come with the pinned chats
    tg_archive_unread archive_unread;
    bool archive_is_partial = false;  // more chats are in it than are known here
    tg_chat_cursor archive_end;       // of what the user has seen of all that is in it

    std::vector<tg_moved_group> moved;     // that still have to give way
    std::vector<tg_moved_group> outlived;  // those that did: each is called like the supergroup

    // Whom the user chooses from because he looked for somebody. Many of them aren't known.
    std::vector<tg_peer_cache_entry> found;

    tg_folder_list folders;
    std::uint32_t folder_id = 0;  // the chosen one; 0 for all chats

    bool has_archive() const { return archive_is_listed || !archived.entries().empty(); }

    // The user goes there or writes there, and may have taken it off the list himself.
    void list_again(const tg_peer& chat);
};
