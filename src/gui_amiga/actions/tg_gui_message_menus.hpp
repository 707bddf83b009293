// Items of a message's menu that open another one in its place, or end with a text to read: reactions, polls, buttons
// of bots, readers and translations.
#pragma once

#include "tg_gui_chat_window.hpp"
#include "tg_gui_menu.hpp"

void tg_gui_window_offer_reactions(tg_gui_chat_window& window, const tg_gui_message_row& message);
void tg_gui_window_offer_more_reactions(tg_gui_chat_window& window, const tg_gui_message_row& message);
void tg_gui_window_react(tg_gui_chat_window& window, std::uint32_t message_id, std::int32_t cell);

void tg_gui_window_offer_answers(tg_gui_chat_window& window, const tg_gui_message_row& message);
void tg_gui_window_send_vote(tg_gui_chat_window& window, const tg_gui_message_row& message);
void tg_gui_window_take_back_vote(tg_gui_chat_window& window, const tg_gui_message_row& message);
void tg_gui_window_stop_poll(tg_gui_chat_window& window, const tg_gui_message_row& message);
void tg_gui_window_poll_voters(tg_gui_chat_window& window, const tg_gui_message_row& message);

void tg_gui_window_offer_buttons(tg_gui_chat_window& window, const tg_gui_message_row& message);
void tg_gui_window_show_readers(tg_gui_chat_window& window, const tg_gui_message_row& message);
void tg_gui_window_translate(tg_gui_chat_window& window, const tg_gui_message_row& message);

// An item of the list that one of these has opened.
void tg_gui_window_pick_listed(tg_gui_chat_window& window, const tg_gui_message_row& message, tg_gui_menu_kind list,
                               std::int32_t place);
