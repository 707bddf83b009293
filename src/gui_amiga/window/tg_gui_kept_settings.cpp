#include "tg_gui_kept_settings.hpp"

#include <algorithm>
#include <array>

#include "tg_file.hpp"
#include "tg_gui_preferences.hpp"
#include "tg_list_news.hpp"
#include "tg_new_versions.hpp"
#include "tg_notify_prefs.hpp"

namespace {

using setting = tg_gui_setting;

// Those with a file of their own, which holds a word.
struct word_row {
    setting which;
    bool tg_gui_options::*value;
    const char* path;
};
constexpr std::array word_rows{
    word_row{setting::emoticons, &tg_gui_options::emoticons, "data/telegram-emoticons.txt"},
    word_row{setting::markdown, &tg_gui_options::markdown, "data/telegram-markdown.txt"},
    word_row{setting::typing_notices, &tg_gui_options::typing_notices, "data/telegram-typing.txt"},
    word_row{setting::previews, &tg_gui_options::previews, "data/telegram-previews.txt"},
};
// The display decides about these as long as the user didn't.
struct look_row {
    setting which;
    tg_gui_option tg_gui_options::*value;
    const char* path;
};
constexpr std::array look_rows{
    look_row{setting::emoji, &tg_gui_options::emoji, "data/telegram-emoji.txt"},
    look_row{setting::stickers, &tg_gui_options::stickers, "data/telegram-stickers.txt"},
    look_row{setting::avatars, &tg_gui_options::avatars, "data/telegram-avatars.txt"},
};
// And these hold the name of a program.
struct path_row {
    setting which;
    tg_plain_text<256> tg_gui_options::*value;
    const char* path;
};
constexpr std::array path_rows{
    path_row{setting::media_player, &tg_gui_options::media_player, "data/telegram-player.txt"},
    path_row{setting::news_script, &tg_gui_options::news_script, "data/telegram-arexx-news.txt"},
};
constexpr const char* arexx_file = "data/telegram-arexx.txt";
constexpr const char* notification_file = "data/telegram-notify.txt";
constexpr const char* photo_file = "data/telegram-photos.txt";

void load_options(tg_gui_options& options)
{
    for (const word_row& row : word_rows)
        options.*row.value = tg_gui_choice_load(row.path).on;
    for (const look_row& row : look_rows) {
        const tg_gui_choice choice = tg_gui_choice_load(row.path);
        options.*row.value = {.value = choice.on ? 1 : 0, .chosen = choice.chosen};
    }
    for (const path_row& row : path_rows)
        options.*row.value = tg_gui_player_load(row.path);
    options.webp_available = false;
    const tg_gui_arexx_preferences arexx = tg_gui_arexx_preferences_load(arexx_file);
    options.arexx_port = arexx.port;
    options.arexx_may_send = arexx.may_send;
    options.updates_possible = tg_gui_session_update_possible();
    options.check_updates = tg_gui_session_update_enabled();
    options.install_updates = tg_gui_session_update_auto();

    // What the settings offer; anything else is the usual limit.
    constexpr std::uint32_t usual = 50;
    const std::uint32_t limit = options.photo_cache_mb;
    if (limit != 0 && limit != 10 && limit != 200)
        options.photo_cache_mb = usual;
}

void load_notifications(tg_gui_notifications& notifications)
{
    const tg_notify_preferences wanted = tg_notify_preferences_load(notification_file);
    notifications.chat_file = "data/telegram-chat-notify.txt";
    notifications.mode = wanted.mode;
    notifications.mode_chosen = wanted.mode_chosen;
    notifications.mode_resolved = false;
    notifications.sound_on = wanted.beep;
    notifications.quiet_seconds = wanted.quiet_seconds;
    notifications.sound_file = wanted.sound;
}

bool save_choice(const char* path, const tg_gui_option& option)
{
    return tg_gui_choice_save(path, {option.value != 0, option.chosen});
}

bool save_notifications(const tg_gui_notifications& news)
{
    return tg_notify_preferences_save(notification_file, {.mode = news.mode,
                                                          .mode_chosen = news.mode_chosen,
                                                          .beep = news.sound_on,
                                                          .quiet_seconds = news.quiet_seconds,
                                                          .sound = news.sound_file});
}

bool save_photos(const tg_gui_options& options)
{
    return tg_gui_photo_preferences_save(photo_file,
                                         {.inline_photos = {bool(options.inline_photos), options.inline_photos.chosen},
                                          .dithering = options.dithering,
                                          .cache_megabytes = options.photo_cache_mb,
                                          .full_size = options.full_size_photos});
}

}  // namespace

void tg_gui_load_settings(tg_gui_state& state, tg_session& session)
{
    load_options(state.options);
    load_notifications(state.notifications);
    // The chats may be listed already.
    tg_gui_session_set_previews(session, state.options.previews);
}

bool tg_gui_save_setting(const tg_gui_state& state, setting which)
{
    const tg_gui_options& options = state.options;
    tg_file_make_data_drawer();
    if (const auto* const row = std::ranges::find(word_rows, which, &word_row::which); row != word_rows.end())
        return tg_gui_choice_save(row->path, {options.*row->value, true});
    if (const auto* const row = std::ranges::find(look_rows, which, &look_row::which); row != look_rows.end())
        return save_choice(row->path, options.*row->value);
    if (const auto* const row = std::ranges::find(path_rows, which, &path_row::which); row != path_rows.end())
        return tg_gui_player_save(row->path, options.*row->value);
    switch (which) {
        case setting::notifications:
        case setting::beep:
        case setting::pause:
        case setting::sound_file:
        case setting::chime:
            return save_notifications(state.notifications);
        case setting::inline_photos:
        case setting::full_size_photos:
        case setting::dithering:
        case setting::cache_limit:
            return save_photos(options);
        case setting::arexx_port:
        case setting::scripts_may_send:
            return tg_gui_arexx_preferences_save(arexx_file, {options.arexx_port, options.arexx_may_send});
        default:
            return false;
    }
}
