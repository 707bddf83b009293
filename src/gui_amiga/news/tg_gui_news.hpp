// Tells the user of news in chats that he doesn't look at: by a sound and a pop-up.
#pragma once

#include "tg_gui_popup_window.hpp"
#include "tg_session.hpp"

// To be called often. Whoever is there gets no pop-up; without a screen it is on the Workbench.
void tg_gui_notify_news(tg_gui_told_news& told, tg_gui_state& state, const tg_session& session, Screen* screen);
// What to wait for; 0 without a pop-up.
std::uint32_t tg_gui_notify_signal(const tg_gui_told_news& told);
// Where the message was written whose pop-up the user has clicked, which closes it; nobody's chat when he hasn't.
[[nodiscard]] tg_gui_told_place tg_gui_notify_clicked(tg_gui_told_news& told);
