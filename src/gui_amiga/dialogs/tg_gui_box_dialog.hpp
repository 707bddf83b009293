// A small window that asks for a line of text, over the chat window and in its look. Nothing else goes on meanwhile.
#pragma once

#include <string>

#include "tg_gui_chat_window.hpp"

struct tg_gui_box_dialog {
    const char* title = "";
    std::string_view prompt = {};
    std::string_view label = {};           // above the text
    std::array<const char*, 3> buttons{};  // the last one cancels, and may be the second
    std::size_t longest = 0;               // text
    std::string text = {};                 // display text, which stands there at first
};
// Gives the button: 0 for the one that cancels, the others from 1 at the left. ENTER is the first one.
std::int32_t tg_gui_window_box_dialog(tg_gui_chat_window& window, tg_gui_box_dialog& dialog);

// A text that Telegram has already, in UTF-8. What the user leaves as it is stays as it came.
enum class tg_gui_edited { cancelled, unchanged, changed };
// With one button beside "Cancel". `longest` counts what is shown.
tg_gui_edited tg_gui_window_edit_dialog(tg_gui_chat_window& window, const tg_wording& title, const tg_wording& prompt,
                                        const tg_wording& label, const tg_wording& confirm, std::size_t longest,
                                        std::string& text);
// A new one, as it is typed: false when the user thinks better of it, or leaves nothing.
template <std::size_t room>
bool tg_gui_window_text_dialog(tg_gui_chat_window& window, const tg_wording& title, const tg_wording& prompt,
                               const tg_wording& label, const tg_wording& confirm, tg_display_text<room>& text)
{
    tg_gui_box_dialog dialog{.title = tg_str(title),
                             .prompt = tg_str(prompt),
                             .label = tg_str(label),
                             .buttons = {tg_str(confirm), tg_str(943, "Cancel")},
                             .longest = text.capacity(),
                             .text = std::string(text.view())};
    const bool is_confirmed = tg_gui_window_box_dialog(window, dialog) == 1;
    text = dialog.text;
    return is_confirmed && !text.empty();
}
