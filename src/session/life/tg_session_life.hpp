// A session from its opening to its end.
#pragma once

#include "tg_session.hpp"

// Why a session didn't open, for the user; empty when it did.
using tg_session_open_error = tg_utf8_text<96>;
enum class tg_opening {
    at_start,    // the user waits for it
    beside_him,  // once more after a failure, and no longer than a tick
};
// Its files were set before.
[[nodiscard]] tg_session_open_error tg_gui_session_open(tg_session& session, tg_opening how = tg_opening::at_start);
// Until Telegram has told who is in the chosen folder, the first chat of all is in sight. That folder's first one takes
// its place, unless the user has begun something there. False when all stays as it is.
bool tg_gui_session_begin_in_folder(tg_session& session);
// What a window shows as soon as its session is open: the chat that its sidebar has selected.
void tg_gui_session_show_first_chat(tg_session& session);
// At the end of every session, also of one that never opened. Twice does no harm.
void tg_gui_session_close(tg_session& session);

// Ends the login at Telegram. The account's files go when the session closes. False when Telegram didn't take it.
[[nodiscard]] bool tg_gui_session_log_out(tg_session& session);
// Only on this computer, where Telegram can't be reached.
void tg_gui_session_log_out_local(tg_session& session);

// Why Telegram has ended this login, as it says it; empty while all is well. No request goes out any more then.
std::string_view tg_gui_session_closed_reason();
// Keeps a login that Telegram has ended under another name, so that the next start asks for a new one, unless another
// program has saved one already. One that only its file had lost goes on. False when no login is over, or when it can't
// be moved.
bool tg_gui_session_closed_put_aside(const tg_session& session);

// The window closes, and may open again: the user is no longer there. Files on their way go on.
void tg_gui_session_leave_window(tg_session& session);

// The chat list anew, with all that belongs to it, because the user wants it. Without a link it stays as it is.
tg_outcome tg_gui_session_reload_chat_list(tg_session& session);

// --- what it does while it is open ---

// Takes what Telegram has pushed, and asks for what pushes leave out. Without a connection it doesn't wait for one.
void tg_gui_session_receive_pending(tg_session& session);
// What needs requests: every two seconds.
void tg_gui_session_tick(tg_session& session);
// All that others have written up to now, for whoever can't wait for the next tick.
void tg_gui_session_take_news(tg_session& session);

// --- for whoever calls them ---

// What the user's clock would show if it were right: the chat list's days go by it.
std::int64_t tg_gui_session_display_now(const tg_session& session);
// What has changed since this was asked last, for a window that paints no more than it has to.
tg_gui_change_bits tg_gui_session_take_changes(tg_session& session);
// How many ticks in a row found no connection, or couldn't even open the session. The next one may wait longer then.
std::uint32_t tg_gui_session_link_failures(const tg_session& session);
// The time between two ticks, in milliseconds. Without a link each one takes long, and is tried more and more seldom.
std::int64_t tg_gui_session_tick_pause(const tg_session& session, std::int64_t usual, std::int64_t longest = 60'000);
