// Ways to a chat that begin with a message: the comments on a post, a link, the sender.
#pragma once

#include "tg_session.hpp"

// Of a post in the open channel.
[[nodiscard]] tg_outcome tg_gui_session_open_comments(tg_session& session, std::uint32_t post_id);
// To the post in its channel. False where no comments are open.
bool tg_gui_session_comments_back(tg_session& session);

enum class tg_way_end { opened, nobody, failed };
// By a username, at one of its messages or the newest ones.
[[nodiscard]] tg_way_end tg_gui_session_open_username(tg_session& session, std::string_view name,
                                                      std::uint32_t message_id = 0);
// The private chat with whoever wrote a message of the open group. `nobody` also for somebody who can't be written to.
// `session.refusal()` says when Telegram didn't want to tell.
[[nodiscard]] tg_way_end tg_gui_session_message_sender(tg_session& session, std::uint32_t message_id);

// Shows the oldest message that mentions the user and that he hasn't seen.
enum class tg_mention_end { shown, none_left, failed };
[[nodiscard]] tg_mention_end tg_gui_session_next_mention(tg_session& session);
