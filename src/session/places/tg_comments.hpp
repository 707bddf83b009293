// Ways to a chat that begin with a message: the comments on a post, a link, the sender. The refusal says when Telegram
// doesn't want to tell.
#pragma once

#include "tg_open_chat.hpp"

enum class tg_way_end { opened, nobody, refused, failed };

// On a post of the open channel. `nobody` for one without a place for comments.
[[nodiscard]] tg_way_end tg_gui_session_open_comments(tg_session& session, std::uint32_t post_id);
// To the post in its channel. False where no comments are open.
bool tg_gui_session_comments_back(tg_session& session);

// Asks Telegram who has a username: `opened` when somebody does, who is `chat` then. `nobody` only when Telegram says
// so, and not for a flood limit.
[[nodiscard]] tg_way_end tg_gui_session_find_username(tg_session& session, std::string_view name,
                                                      tg_peer_cache_entry& chat);
// By a username, at one of its messages or the newest ones.
[[nodiscard]] tg_way_end tg_gui_session_open_username(tg_session& session, std::string_view name,
                                                      std::uint32_t message_id = 0);
// The private chat with whoever wrote a message of the open group. `nobody` also for somebody who can't be written to.
[[nodiscard]] tg_way_end tg_gui_session_message_sender(tg_session& session, std::uint32_t message_id);
