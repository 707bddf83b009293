// Photos beside the user: a little at each tick, and nothing while he does something.
#include "tg_guard.hpp"
#include "tg_gui_window_events.hpp"
#include "tg_photos.hpp"

namespace {

// One request to Telegram, which a key ends.
bool fetch(tg_gui_chat_window& window)
{
    const tg_restore_at_scope_end polling(window.polls, true);
    return !window.has_messages() && tg_gui_session_photo_step(window.session);
}

}  // namespace

void tg_gui_window_show_photos(tg_gui_chat_window& window)
{
    if (!window.pass.tick || !window.shows_chats())
        return;
    const bool has_come = fetch(window);
    const bool has_preview = window.photos.prepare();
    const bool is_finer = window.photos.decode([&window] { return window.has_messages(); });
    if (has_come || has_preview || is_finer)
        window.has_news = true;
}

bool tg_gui_window_awaits_photos(const tg_gui_chat_window& window)
{
    return tg_gui_session_photo_pending(window.session) || window.photos.is_pending();
}
