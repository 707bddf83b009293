/*
 * Reads the settings at the start and writes a single one back when it changes. A table row names
 * the setting's file: some files hold one setting and are handled by the type of option the row
 * points to, others are shared and go through the functions in `shared_files`. A save to a shared
 * file loads it again, replaces the one setting and writes the whole.
 */
#include "tg_gui_kept_settings.hpp"

#include <algorithm>
#include <array>

#include "tg_file.hpp"
#include "tg_gui_preferences.hpp"
#include "tg_list_news.hpp"
#include "tg_new_versions.hpp"
#include "tg_notify_prefs.hpp"

namespace {

// --- files of one setting: a word, or the name of a program ---

void load_own_file(tg_gui_options& options, const tg_gui_settings_row& row)
{
    // The row's member pointer decides the format: a path is read as text, the other two kinds as
    // a choice. A path must leave here, before its file is read as one.
    if (const auto* const path = std::get_if<tg_plain_text<256> tg_gui_options::*>(&row.option)) {
        options.*(*path) = tg_gui_player_load(row.file);
        return;
    }
    const tg_gui_choice choice = tg_gui_choice_load(row.file);
    if (const auto* const option = std::get_if<bool tg_gui_options::*>(&row.option))
        options.*(*option) = choice.on;
    else if (const auto* const look = std::get_if<tg_gui_option tg_gui_options::*>(&row.option))
        options.*(*look) = {.value = choice.on ? 1 : 0, .chosen = choice.chosen};
}

bool save_own_file(const tg_gui_options& options, const tg_gui_settings_row& row)
{
    if (const auto* const path = std::get_if<tg_plain_text<256> tg_gui_options::*>(&row.option))
        return tg_gui_player_save(row.file, options.*(*path));
    // A plain bool can't say whether the user chose it, so a saved one counts as chosen.
    if (const auto* const option = std::get_if<bool tg_gui_options::*>(&row.option))
        return tg_gui_choice_save(row.file, {options.*(*option), true});
    // An option of none of the three kinds gives null here, and the save fails.
    const auto* const look = std::get_if<tg_gui_option tg_gui_options::*>(&row.option);
    return look != nullptr && tg_gui_choice_save(row.file, {bool(options.*(*look)), (options.*(*look)).chosen});
}

// --- files of several: what another window has changed there stays ---

bool save_notifications(const tg_gui_state& state, tg_gui_setting setting)
{
    const tg_gui_notifications& news = state.notifications;
    tg_notify_preferences kept = tg_notify_preferences_load(tg_gui_notification_file);
    // The mode travels with whether it was chosen; the other settings here are a value alone.
    if (setting == tg_gui_setting::notifications) {
        kept.mode = news.mode;
        kept.mode_chosen = news.mode_chosen;
    } else if (setting == tg_gui_setting::beep) {
        kept.beep = news.sound_on;
    } else if (setting == tg_gui_setting::pause) {
        kept.quiet_seconds = news.quiet_seconds;
    } else {
        // The last branch takes whatever else is kept in this file: a new setting there needs its
        // own branch, or it would save the sound.
        kept.sound = news.sound_file;
    }
    return tg_notify_preferences_save(tg_gui_notification_file, kept);
}

bool save_photos(const tg_gui_state& state, tg_gui_setting setting)
{
    const tg_gui_options& options = state.options;
    tg_gui_photo_preferences kept = tg_gui_photo_preferences_load(tg_gui_photo_file);
    if (setting == tg_gui_setting::inline_photos)
        kept.inline_photos = {bool(options.inline_photos), options.inline_photos.chosen};
    else if (setting == tg_gui_setting::dithering)
        kept.dithering = options.dithering;
    else if (setting == tg_gui_setting::cache_limit)
        kept.cache_megabytes = options.photo_cache_mb;
    else
        kept.full_size = options.full_size_photos;
    return tg_gui_photo_preferences_save(tg_gui_photo_file, kept);
}

bool save_arexx(const tg_gui_state& state, tg_gui_setting setting)
{
    tg_gui_arexx_preferences kept = tg_gui_arexx_preferences_load(tg_gui_arexx_file);
    if (setting == tg_gui_setting::arexx_port)
        kept.port = state.options.arexx_port;
    else
        kept.may_send = state.options.arexx_may_send;
    return tg_gui_arexx_preferences_save(tg_gui_arexx_file, kept);
}

struct shared_file {
    std::string_view path;
    bool (*save)(const tg_gui_state& state, tg_gui_setting setting);
};
// A file listed here is skipped by the loop in `load_options` and needs a reader of its own. One
// that isn't listed is read and written as a file of one setting.
constexpr std::array shared_files{
    shared_file{tg_gui_notification_file, save_notifications},
    shared_file{tg_gui_photo_file, save_photos},
    shared_file{tg_gui_arexx_file, save_arexx},
};

const shared_file* shared_file_of(const tg_gui_settings_row& row)
{
    // Compares the text of the paths, not the pointers.
    const auto* const found = std::ranges::find(shared_files, std::string_view(row.file), &shared_file::path);
    return found != shared_files.end() ? found : nullptr;
}

// --- the start ---

void load_options(tg_gui_options& options)
{
    // Rows with an empty file name have nothing to load here.
    for (const tg_gui_settings_row& row : tg_gui_settings_table)
        if (*row.file != '\0' && shared_file_of(row) == nullptr)
            load_own_file(options, row);
    options.webp_available = false;
    options.photo_cache_mb = tg_gui_photo_preferences_load(tg_gui_photo_file).cache_megabytes;
    const tg_gui_arexx_preferences arexx = tg_gui_arexx_preferences_load(tg_gui_arexx_file);
    options.arexx_port = arexx.port;
    options.arexx_may_send = arexx.may_send;
    options.updates_possible = tg_gui_session_update_possible();
    options.check_updates = tg_gui_session_update_enabled();
    options.install_updates = tg_gui_session_update_auto();
}

}  // namespace

void tg_gui_load_settings(tg_gui_state& state, tg_session& session)
{
    // Comes first, as the previews passed on below are read from these options.
    load_options(state.options);
    tg_notify_preferences_take(state.notifications);
    // The chats may be listed already.
    tg_gui_session_set_previews(session, state.options.previews);
}

bool tg_gui_save_setting(const tg_gui_state& state, tg_gui_setting setting)
{
    const tg_gui_settings_row& row = tg_gui_settings_row_of(setting);
    const shared_file* const shared = shared_file_of(row);
    tg_file_make_data_drawer();
    if (shared == nullptr)
        return save_own_file(state.options, row);
    // A shared file that counts as unreadable is left alone: the save starts from what it loads,
    // and could write over the other settings in there.
    return !tg_file_is_unreadable(row.file) && shared->save(state, setting);
}
