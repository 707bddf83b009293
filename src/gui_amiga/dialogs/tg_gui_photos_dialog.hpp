// Before photos go out: whether they go as photos or as files, and what stands below them.
#pragma once

#include <span>

#include "tg_gui_chat_window.hpp"

enum class tg_gui_photos_answer { cancelled, photos, files };

using tg_gui_caption = tg_display_text<512>;
// As much of the composer's text as a caption holds.
inline tg_gui_caption tg_gui_caption_in(const tg_gui_composer& composer)
{
    return tg_gui_caption(composer.text.view());
}

// The caption is at first what stands in the composer, which stays as it is.
tg_gui_photos_answer tg_gui_window_send_photos_dialog(tg_gui_chat_window& window, std::span<const tg_gui_path> photos,
                                                      tg_gui_caption& caption);
