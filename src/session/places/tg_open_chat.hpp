// Going to a chat, and about in its history.
#pragma once

#include <optional>

#include "tg_session.hpp"
#include "tg_time.hpp"

// Where in the chat; nothing for where the user was, or for a forum's general topic.
struct tg_place_wish {
    std::uint32_t topic = 0;
    std::uint32_t thread = 0;  // the comments' first message
};
// The user is on his way to another place, which takes a moment. Nothing of the last one is there to be seen, and what
// he has typed for this one is.
void tg_gui_session_set_out(tg_session& session, const tg_peer& chat, const tg_place_wish& wish = {});
// Shows the newest messages there. They may be none; what is open is the chat all the same.
void tg_gui_session_open_chat(tg_session& session, const tg_peer& chat, const tg_place_wish& wish = {});
// The status line may say that its messages didn't come. Now there are some.
void tg_take_back_failure(tg_session& session);
// Shows the open chat's topics once Telegram has told that it has some, and all of it when it has given them up. What
// the user is typing there stays. False where nothing has changed.
bool tg_follow_topics(tg_session& session);
// Only goes there: a console shows what it likes of it.
void tg_gui_session_go_to(tg_session& session, const tg_peer& chat, const tg_place_wish& wish = {});
// To nowhere.
void tg_gui_session_leave_place(tg_session& session);
// In the forum that is open. False in any other chat.
bool tg_gui_session_topic_open(tg_session& session, std::uint32_t topic);

// --- in the open chat ---

enum class tg_when_full { drop_older, drop_newest };
// How many older messages came above the rows; nothing when that couldn't be asked.
std::optional<std::size_t> tg_gui_session_load_older(tg_session& session, tg_when_full when_full);

enum class tg_jump { failed, not_there, found };
// Shows the messages around this one, which is selected then.
tg_jump tg_gui_session_jump_to_message(tg_session& session, std::uint32_t id);
// To the first message of that day, or of a later one.
tg_jump tg_gui_session_jump_to_date(tg_session& session, const tg_civil_date& date);
