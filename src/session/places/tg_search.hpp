// The search box.
#pragma once

#include "tg_open_chat.hpp"

// --- messages: they become rows of the sidebar, which lists `hits`, with a last row for more ---

enum class tg_search_end { done, failed, outdated };
struct tg_search_page {
    tg_search_end end = tg_search_end::failed;
    std::size_t hits = 0;
};
tg_search_page tg_gui_session_search_messages(tg_session& session, std::string_view words);
// Older ones, below the rows. `outdated` when there is nothing to go on with, or another chat is open now.
tg_search_page tg_gui_session_search_messages_more(tg_session& session);

// The same in all chats.
tg_search_page tg_gui_session_search_global(tg_session& session, std::string_view words);
tg_search_page tg_gui_session_search_global_more(tg_session& session);
// Opens a hit's chat at the message. The rows stay.
tg_jump tg_gui_session_search_global_open(tg_session& session, const tg_row_id& hit);

// --- chats: they are in `session.chats.found` then ---

// By their name: the user's own, archived ones too, and his contacts; where no chat of his fits, also among all that
// Telegram knows. Without a name all of his newest, and with "@" in front only whoever has that username. Gives how
// many, which may be more than the sidebar has rows for; nothing when Telegram hasn't told of all whom he may mean.
std::optional<std::size_t> tg_gui_session_search_run(tg_session& session, std::string_view name);
// The same, but always also among all that Telegram knows. It is answered when there is somebody.
[[nodiscard]] tg_outcome tg_gui_session_search_anywhere(tg_session& session, std::string_view name);
// One of them is known from now on. Nobody when there is no room for it.
tg_peer tg_gui_session_search_keep_result(tg_session& session, const tg_peer& chat);
// The first one with this name.
bool tg_gui_session_search_open(tg_session& session, std::string_view name);
