// The left button over the open chat: its messages, what lies above them, and the composer.
#pragma once

#include "tg_gui_chat_window.hpp"

// What covers the messages: people to mention, the pinned message's bar, and the button for mentions. False when it's
// none of these.
bool tg_gui_window_press_over_messages(tg_gui_chat_window& window, const tg_gui_event& event);
void tg_gui_window_press_message(tg_gui_chat_window& window, const tg_gui_event& event, std::int32_t row);
void tg_gui_window_press_picture(tg_gui_chat_window& window, const tg_gui_event& event, std::int32_t row);
void tg_gui_window_press_composer(tg_gui_chat_window& window, const tg_gui_event& event, std::int32_t);
void tg_gui_window_press_send(tg_gui_chat_window& window, const tg_gui_event& event, std::int32_t);

// Selects text, in the composer or in a message.
void tg_gui_window_drag_over_text(tg_gui_chat_window& window, const tg_gui_event& event);
// What wasn't dragged was a click.
void tg_gui_window_release_text(tg_gui_chat_window& window, const tg_gui_event& event);
