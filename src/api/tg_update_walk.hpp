// The updates in a push or an answer: each once, whole, and in its order. What stands inside of
// one, such as the data of a button, is never taken for another. One that the definitions don't
// know ends the walk.
//
//   tg_update_walk walk(pushed);
//   for (tg_update update; walk.next(update);)
//       if (update.constructor == tg_id::updateMessagePoll)
//           poll = tg_mtproto_read_update_message_poll(polls, update.in);
//
// It goes through `updates`, `updatesCombined`, `updateShort` and the differences. All others have
// none: the short forms of messages are for their own readers.
#pragma once

#include "tg_api_objects.hpp"

struct tg_update {
    std::uint32_t constructor = 0;
    tg_mtproto_tl_reader in;  // behind the constructor; ends with the update
};

class tg_update_walk {
public:
    explicit tg_update_walk(const tg_mtproto_rpc_result& answer);
    // An object that begins with its constructor.
    explicit tg_update_walk(tg_bytes_in pushed);

    // The new messages of a difference come first, each as an `updateNewMessage` without what
    // stands behind the message there.
    [[nodiscard]] bool next(tg_update& update);

    // Whom the updates name, and how far a difference leads: for those who read such things out of
    // an answer. Empty where there are none, or where they stand behind something unknown.
    //
    //   tg_mtproto_find_user(walk.users, id, user)
    tg_mtproto_rpc_result users;
    tg_mtproto_rpc_result chats;
    tg_mtproto_rpc_result state;

private:
    // A vector whose items are taken later.
    struct list {
        tg_mtproto_tl_reader in;
        std::uint32_t left = 0;
    };
    friend tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, list& items);

    void begin(std::uint32_t constructor, tg_mtproto_tl_reader in);

    list messages_;
    list updates_;
};
