// News in chats that the user doesn't look at: how many, who rings, and what a pop-up says. The window
// asks for all of it.
#pragma once

#include "tg_gui_driver.hpp"
#include "tg_notify.hpp"

// Counts news of a chat and keeps its words for the pop-up.
void tg_gui_driver_notify_tell(tg_gui_state& state, const tg_chat_notify_slot& news, std::string_view chat_title,
                               bool is_muted);

void tg_gui_notify_count(tg_gui_state& state, const tg_chat_notify_slot& news);
// The user looks at the chat.
void tg_gui_notify_seen(tg_gui_state& state, const tg_peer& chat);
// The service says how many are unread. True when that was less than the count.
bool tg_gui_notify_cap(tg_gui_state& state, const tg_peer& chat, std::int32_t unread);
std::uint32_t tg_gui_notify_count_for(const tg_gui_state& state, const tg_peer& chat);
std::uint32_t tg_gui_notify_total(const tg_gui_state& state);

// "Sorvane (5 new)", and "Sorvane (5)" for the icon.
tg_plain_text<64> tg_gui_notify_title(const tg_gui_state& state);
tg_plain_text<64> tg_gui_notify_icon_label(const tg_gui_state& state);
// The chat that a click on the icon opens; null without news.
const tg_gui_notify_tally_entry* tg_gui_notify_pick(const tg_gui_state& state);

struct tg_gui_popup {
    tg_plain_text<128> title;
    tg_plain_text<192> text;
};
tg_gui_popup tg_gui_notify_popup_text(const tg_gui_state& state);

// A chat wants to ring. Whether it does is decided when the window asks.
void tg_gui_notify_ring_note(tg_gui_notifications& news, const tg_peer& peer, bool silent, bool own, std::int64_t now);
// The sound for the next chat that rings: a file, or empty for the chime. Nothing when none does.
std::optional<tg_plain_text<256>> tg_gui_notify_ring_take_sound(tg_gui_notifications& news, const tg_peer& open_chat,
                                                                const tg_known_notify_settings& known,
                                                                std::int64_t server_time, std::int64_t local_time);
