// What the user does while the window waits for an answer, and what it changes meanwhile: some of his keys and clicks
// were meant for something else then (`tg_gui_unseen`).
#pragma once

#include "tg_gui_chat_window.hpp"

// He couldn't see what it would do.
bool tg_gui_window_is_blind(tg_gui_chat_window& window, const tg_gui_event& event);
// The same of each event as the window takes it. Where a text is held, a Return may begin a line from now on.
bool tg_gui_window_loses(tg_gui_chat_window& window, tg_gui_event& event);
// What he types next isn't for this chat where it would have led him elsewhere. What he types now waits to be recalled.
void tg_gui_window_drop_blind(tg_gui_chat_window& window, const tg_gui_event& event);
// To be recalled: behind the paint that shows him where he is, or before the window closes.
void tg_gui_window_keep_blind_text(tg_gui_chat_window& window);
// Whether he has given up the chat that this would open. Then it doesn't.
bool tg_gui_window_stays(tg_gui_chat_window& window, const tg_gui_event& event);
// Whoever already writes when a menu comes, or has pressed Escape, has given it up: it would take his text, or that
// key. `before` is from before the menu.
void tg_gui_window_close_late_menu(tg_gui_chat_window& window, const tg_gui_unseen& before);
