// The user's folders. A "tab" is a folder's place: the first is "All chats", unless Telegram puts it elsewhere.
#pragma once

#include "tg_chat_rows.hpp"
#include "tg_session.hpp"

// --- tabs ---

// 0 as long as there is nothing to choose.
std::size_t tg_gui_session_folder_count(const tg_session& session);
// Empty for "All chats".
std::string_view tg_gui_session_folder_title(const tg_session& session, std::size_t tab);
// The same folder keeps it when the user moves them about; 0 for "All chats".
std::uint32_t tg_gui_session_folder_id(const tg_session& session, std::size_t tab);
std::size_t tg_gui_session_folder_current(const tg_session& session);
// False for a tab that doesn't exist. The choice outlasts the program.
bool tg_gui_session_folder_select(tg_session& session, std::size_t tab);
// As the user chose it in an earlier run.
void tg_gui_folder_load_choice(tg_session& session);

// --- what they show ---

// Null for all chats, and for a folder that is gone.
const tg_folder* tg_gui_folder_chosen(const tg_session& session);
// Whether whoever was read leaves the chosen one.
bool tg_gui_folder_shows_unread(const tg_session& session);
// How many chats the user has put into the chosen one that aren't known here, since all places are taken.
std::size_t tg_gui_folder_older_chats(const tg_session& session);
// Leaves the rows of the chosen folder, its own pinned chats first.
void tg_gui_folder_filter(const tg_session& session, tg_chat_rows& rows);

[[nodiscard]] tg_outcome tg_gui_session_fetch_folders(tg_session& session);
