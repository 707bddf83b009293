// Which chats are muted. Telegram's lists tell it; about all others it's asked, one at a time.
#pragma once

#include "tg_session.hpp"

inline constexpr std::uint32_t tg_muted_for_ever = 0x7FFFFFFF;

// Until a moment of the service's clock; 0 ends it.
[[nodiscard]] tg_outcome tg_gui_session_mute_until(tg_session& session, const tg_peer& chat, std::uint32_t time);
// For so many seconds, up to a year and a day.
[[nodiscard]] tg_outcome tg_gui_session_mute_for(tg_session& session, const tg_peer& chat, std::uint32_t seconds);

// Asks Telegram, unless it is known. A chat that can't be asked about counts as not muted: false.
bool tg_gui_session_learn_peer_notify(tg_session& session, const tg_peer& chat);
// Whether it is muted now; asks, if need be.
bool tg_gui_session_chat_muted(tg_session& session, const tg_peer& chat);

// Lists the chats anew when a mute has changed since they were listed.
void tg_gui_session_apply_mute_updates(tg_session& session);
// Now and then, while the user does nothing: asks about one more chat of the list, also how much is unread in it.
void tg_gui_session_mutes_step(tg_session& session);
