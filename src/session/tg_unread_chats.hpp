// How much is unread in each chat, and up to which message that is known. Telegram says it now and then, and each
// message that comes later counts. Rows only show it.
#pragma once

#include <cstdint>
#include <vector>

#include "tg_peer_cache.hpp"
#include "tg_session_news.hpp"

// Nobody counts further in a chat.
inline constexpr std::uint32_t tg_most_unread = 99'999;

class tg_unread_chats {
public:
    std::uint32_t in(const tg_peer& chat) const;

    // One that was pushed. False when it is known: an update and the difference may both tell it, and an answer has
    // what came before.
    [[nodiscard]] bool add(const tg_peer& chat, std::uint32_t message);
    void drop(const tg_message_place& message);
    // Whether Telegram may have counted before the last message came, or before the user read what is there.
    bool is_outdated(const tg_peer& chat, std::uint32_t newest, std::uint32_t unread) const;
    // Telegram's own number, and the newest message then. Gives how many nobody has told yet.
    std::uint32_t set(const tg_peer& chat, std::uint32_t newest, std::uint32_t unread);
    // The user has read it up to here.
    void read(const tg_peer& chat, std::uint32_t up_to);
    // What the file of known chats has kept, where nobody has told more yet: other programs write there, too.
    void learn(const tg_peer_cache& stored);

    // Those with another number than the front end shows, and than the file has.
    tg_news_of<tg_peer> changed;
    tg_news_of<tg_peer> unsaved;

private:
    struct number {
        tg_peer chat;
        std::uint32_t told = 0;                 // by Telegram
        std::uint32_t newest = 0;               // those up to this one are in that
        std::vector<std::uint32_t> since = {};  // and these came later
        bool was_doubted = false;               // what Telegram says next counts, or it would be asked for ever

        std::uint32_t count() const;
        std::uint32_t last() const;
    };
    number& of(const tg_peer& chat);
    void note_change(const tg_peer& chat);

    std::vector<number> numbers_;
};
