// The topics of the open forum, which the sidebar lists in the chats' place.
#pragma once

#include "tg_forum_topics.hpp"
#include "tg_session.hpp"

// The forum's topics as Telegram has them, with how much is unread in each. The console prints this list.
[[nodiscard]] tg_outcome tg_gui_session_read_topics(tg_session& session);
// The same, and lists them in the window.
[[nodiscard]] tg_outcome tg_gui_session_fetch_topics(tg_session& session);
// While they are listed, the forum's own row in the chat list tells what is unread in all its topics but the one that
// the user sees.
void tg_count_forum(tg_session& session);
// Lists those that are known. False where others fill the sidebar, or the open chat has no topics.
bool tg_gui_topics_project(tg_session& session);
// Tells in the header which one is open; nothing of it in other chats.
void tg_gui_topic_subtitle(tg_session& session);

// In the chats' place, and the chats again.
bool tg_gui_session_topics_show(tg_session& session);
void tg_gui_session_topics_leave(tg_session& session);

// Null for one that isn't in the list.
const tg_forum_topic* tg_gui_session_topic(const tg_session& session, std::uint32_t id);

// --- changes. The refusal says why not; titles are in UTF-8 ---

// Gives the new topic's id.
[[nodiscard]] tg_outcome tg_gui_session_topic_create(tg_session& session, std::string_view title, std::uint32_t& id);
[[nodiscard]] tg_outcome tg_gui_session_topic_rename(tg_session& session, std::uint32_t id, std::string_view title);
[[nodiscard]] tg_outcome tg_gui_session_topic_close(tg_session& session, std::uint32_t id, bool is_closed);
