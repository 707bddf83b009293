// The composer's text: how the user comes to write one, and how it leaves for Telegram.
#pragma once

#include "tg_gui_chat_window.hpp"
#include "tg_writing_rights.hpp"

// The keys are for the composer, with the caret at the text's end.
void tg_gui_window_write(tg_gui_chat_window& window, const tg_wording& status = {});
// The emoji picker for it, or no longer.
void tg_gui_window_toggle_emoji(tg_gui_chat_window& window);
// Nothing is answered or edited any more, and a draft that had to give way to an edited message is back.
void tg_gui_window_end_edit(tg_gui_chat_window& window);

// --- sending ---

// Says why nothing can be sent to the open place, if so: of a forum no topic is chosen, or Telegram wouldn't take it.
[[nodiscard]] bool tg_gui_window_cannot_write(tg_gui_chat_window& window, tg_sent_kind kind = tg_sent_kind::any);

// A longer text goes out as several messages.
inline constexpr std::size_t tg_gui_longest_message = 4095;

struct tg_gui_send_manner {
    bool silent = false;
    std::uint32_t schedule_date = 0;  // by the service's clock; 0 for now
};
enum class tg_gui_send_result { failed, sent, sent_without_quote };
// In several messages where it is too long for one. What wasn't sent stays in the composer, and the status line says
// why.
tg_gui_send_result tg_gui_window_send_parts(tg_gui_chat_window& window, const tg_gui_send_manner& manner);

// What ENTER and the Send button do: saves the edited message, starts a bot, or sends the text.
void tg_gui_window_send_input(tg_gui_chat_window& window, bool silent);
// The newest messages of the open chat.
void tg_gui_window_jump_to_bottom(tg_gui_chat_window& window);
// Says how it ended that something else than a text was sent to the open place. What has gone out comes into view.
void tg_gui_window_end_sending(tg_gui_chat_window& window, tg_outcome outcome, const tg_wording& sent,
                               const tg_wording& not_sent = {573, "Could not send it now"},
                               const tg_wording& refused = {367, "Telegram refused: %.48s"});

// --- people to mention ---

// After every change of the text, since the word before the caret says who is offered.
void tg_gui_window_mention_refresh(tg_gui_chat_window& window);
// The selected one takes the place of that word.
void tg_gui_window_mention_complete(tg_gui_chat_window& window);
