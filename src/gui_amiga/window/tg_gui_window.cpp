#include "tg_gui_window.hpp"

#include "tg_guard.hpp"
#include "tg_gui_parked.hpp"
#include "tg_gui_preferences.hpp"
#include "tg_gui_rexx.hpp"
#include "tg_gui_window_lifetime.hpp"
#include "tg_notify_prefs.hpp"
#include "tg_photos.hpp"
#include "tg_platform.hpp"

namespace {

// The display decides later about what the user didn't choose.
tg_gui_option option_in(const char* path)
{
    const tg_gui_choice choice = tg_gui_choice_load(path);
    return {.value = choice.on ? 1 : 0, .chosen = choice.chosen};
}

void load_options(tg_gui_options& options)
{
    options.emoji = option_in("data/telegram-emoji.txt");
    options.stickers = option_in("data/telegram-stickers.txt");
    options.avatars = option_in("data/telegram-avatars.txt");
    options.emoticons = tg_gui_choice_load("data/telegram-emoticons.txt").on;
    options.markdown = tg_gui_choice_load("data/telegram-markdown.txt").on;
    options.typing_notices = tg_gui_choice_load("data/telegram-typing.txt").on;
    options.previews = tg_gui_choice_load("data/telegram-previews.txt").on;
    options.webp_available = false;

    options.media_player = tg_gui_player_load("data/telegram-player.txt");
    options.news_script = tg_gui_player_load("data/telegram-arexx-news.txt");
    const tg_gui_arexx_preferences arexx = tg_gui_arexx_preferences_load("data/telegram-arexx.txt");
    options.arexx_port = arexx.port;
    options.arexx_may_send = arexx.may_send;

    // What the settings offer; anything else is the usual limit.
    constexpr std::uint32_t usual = 50;
    const std::uint32_t limit = options.photo_cache_mb;
    if (limit != 0 && limit != 10 && limit != 200)
        options.photo_cache_mb = usual;
}

void load_notifications(tg_gui_notifications& notifications)
{
    const tg_notify_preferences wanted = tg_notify_preferences_load("data/telegram-notify.txt");
    notifications.chat_file = "data/telegram-chat-notify.txt";
    notifications.mode = wanted.mode;
    notifications.mode_chosen = wanted.mode_chosen;
    notifications.mode_resolved = false;
    notifications.sound_on = wanted.beep;
    notifications.quiet_seconds = wanted.quiet_seconds;
    notifications.sound_file = wanted.sound;
}

}  // namespace

bool tg_gui_run_window(tg_gui_state& state, tg_session& session)
{
    tg_platform_break_own();
    load_options(state.options);
    load_notifications(state.notifications);
    state.composer.emoticon_position = tg_gui_none;
    if (state.options.arexx_port)
        tg_gui_rexx_open();
    const tg_at_scope_end close_port(tg_gui_rexx_close);
    tg_gui_photo_disk_cache photo_files(state.options.photo_cache_mb);
    const tg_at_scope_end fetch_again([&session] { tg_gui_session_photo_cache_clear_finish(session); });
    while (true) {
        const tg_gui_window_end end = tg_gui_run_window_once(state, session, photo_files);
        const bool is_parked = end == tg_gui_window_end::park || end == tg_gui_window_end::fail;
        if (end != tg_gui_window_end::reopen && !(is_parked && tg_gui_window_iconify_wait(state, session)))
            return end != tg_gui_window_end::fail;
    }
}
