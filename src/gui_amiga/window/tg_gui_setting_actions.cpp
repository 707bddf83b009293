/*
 * Carries out a press on a line of the settings page. The function at the end looks the setting up
 * in a table of functions; one without an entry there has its bool option flipped. The functions
 * change the window's state, pass the new value on to the session, the menu or the photo files
 * where these need it, save it and say the result in the window. The step goes round the choices
 * of a list, forwards or backwards, and means nothing to a switch.
 */
#include "tg_gui_setting_actions.hpp"

#include <algorithm>
#include <array>

#include "tg_avatars.hpp"
#include "tg_charset.hpp"
#include "tg_download_place.hpp"
#include "tg_file.hpp"
#include "tg_gui_file_requester.hpp"
#include "tg_gui_kept_settings.hpp"
#include "tg_gui_new_versions.hpp"
#include "tg_gui_preferences.hpp"
#include "tg_gui_requesters.hpp"
#include "tg_gui_rexx.hpp"
#include "tg_gui_ring.hpp"
#include "tg_gui_shown_path.hpp"
#include "tg_gui_stickers.hpp"
#include "tg_gui_window_menu.hpp"
#include "tg_image_dt.hpp"
#include "tg_list_news.hpp"
#include "tg_photos.hpp"

namespace {

using setting = tg_gui_setting;

// True when it is in its file. Otherwise it holds until the program ends.
bool save(tg_gui_chat_window& window, setting which, const tg_wording& done)
{
    const bool is_saved = tg_gui_save_setting(window.state, which);
    // A failure is told in the words of the setting's own row, in place of the done text.
    window.say(is_saved ? done : tg_gui_settings_row_of(which).not_saved);
    return is_saved;
}

void save_switch(tg_gui_chat_window& window, setting which, bool on)
{
    const tg_gui_settings_row& row = tg_gui_settings_row_of(which);
    save(window, which, on ? row.on : row.off);
}

// Behind the last choice comes the first one again.
template <class number>
number moved(number place, std::int32_t step, std::size_t count)
{
    // The count is added so that a step back from the first choice doesn't go below zero: with 4
    // choices, place 0 and step -1 give (0 - 1 + 4) % 4 = 3, while place 3 and step 1 give 8 % 4 =
    // 0. It is added once, so a step must not be below minus the count.
    const auto all = static_cast<std::int32_t>(count);
    return static_cast<number>((static_cast<std::int32_t>(place) + step + all) % all);
}

// --- on or off ---

// All that most switches need.
void flip(tg_gui_chat_window& window, setting which)
{
    // An option of another type, such as the path of a program, gives a null pointer here, and the
    // press changes nothing.
    const auto* const option = std::get_if<bool tg_gui_options::*>(&tg_gui_settings_row_of(which).option);
    if (option == nullptr)
        return;
    bool& value = window.state.options.*(*option);
    value = !value;
    save_switch(window, which, value);
}

void flip_emoticons(tg_gui_chat_window& window, std::int32_t)
{
    window.state.composer.emoticon_position = tg_gui_none;
    flip(window, setting::emoticons);
}

void flip_previews(tg_gui_chat_window& window, std::int32_t)
{
    flip(window, setting::previews);
    tg_gui_session_set_previews(window.session, window.state.options.previews);
}

void flip_full_size(tg_gui_chat_window& window, std::int32_t)
{
    flip(window, setting::full_size_photos);
    tg_gui_session_set_photo_full_size(window.session, window.state.options.full_size_photos);
}

void flip_photos(tg_gui_chat_window& window, std::int32_t)
{
    // Not flipped in place as flip does it: the new value goes through tg_gui_set_inline_photos,
    // then to the session and to the file.
    const bool on = !window.state.options.inline_photos;
    tg_gui_set_inline_photos(window.state, on);
    tg_gui_session_set_inline_photos(window.session, on);
    window.photos.clear();
    save_switch(window, setting::inline_photos, on);
}

void flip_emoji(tg_gui_chat_window& window, std::int32_t)
{
    const bool on = !window.state.options.emoji;
    tg_gui_set_emoji_enabled(window.state, on);
    tg_gui_menu_set_emoji(window.window, on);
    save_switch(window, setting::emoji, on);
}

void flip_avatars(tg_gui_chat_window& window, std::int32_t)
{
    const bool on = !window.state.options.avatars;
    tg_gui_set_avatars_enabled(window.state, on);
    tg_gui_session_set_avatars(window.session, on);
    if (!on)
        window.backend.avatars.forget_all();
    save_switch(window, setting::avatars, on);
}

// --- news ---

void change_notifications(tg_gui_chat_window& window, std::int32_t step)
{
    // The mode's value is the place in this list, so the order must follow tg_notify_mode. From 3,
    // pop-up with the text, a step forwards leads to 0, off.
    constexpr std::array<tg_wording, 4> texts{{{450, "New messages: off"},
                                               {451, "New messages: count in title"},
                                               {452, "New messages: count and pop-up"},
                                               {453, "New messages: pop-up with the text"}}};
    tg_gui_notifications& news = window.state.notifications;
    news.mode = moved(news.mode, step, texts.size());
    news.mode_chosen = true;
    save(window, setting::notifications, texts[static_cast<std::size_t>(news.mode)]);
}

void flip_beep(tg_gui_chat_window& window, std::int32_t)
{
    tg_gui_notifications& news = window.state.notifications;
    news.sound_on = !news.sound_on;
    save_switch(window, setting::beep, news.sound_on);
    if (news.sound_on)
        tg_gui_notify_sound(news.sound_file);
}

struct pause_row {
    std::uint32_t seconds;
    tg_wording text;
};
// Must stay sorted by seconds and begin with 0: change_pause does a binary search here and relies
// on a row at or below whatever number it has.
constexpr std::array pause_rows{
    pause_row{0, {445, "Pause between sounds: off, every message rings"}},
    pause_row{5, {446, "Pause between sounds: 5 seconds"}},
    pause_row{10, {447, "Pause between sounds: 10 seconds"}},
    pause_row{30, {448, "Pause between sounds: 30 seconds"}},
    pause_row{60, {449, "Pause between sounds: 1 minute"}},
};

// The file may have any number. On the way back it first becomes the choice below it.
void change_pause(tg_gui_chat_window& window, std::int32_t step)
{
    std::uint32_t& seconds = window.state.notifications.quiet_seconds;
    const auto* const above = std::ranges::upper_bound(pause_rows, seconds, {}, &pause_row::seconds);
    // The last row that isn't above the number. For 7 seconds that is place 1, the row for 5: a
    // step back takes this row, a step forwards the one for 10. For 5 itself a step back leads to
    // 0. For 90 it is place 4, so that a step back gives 60 and a step forwards goes round to 0.
    const auto place = static_cast<std::size_t>(above - pause_rows.begin() - 1);
    const bool is_between = seconds != pause_rows[place].seconds;
    const pause_row& row = pause_rows[step < 0 && is_between ? place : moved(place, step, pause_rows.size())];
    seconds = row.seconds;
    save(window, setting::pause, row.text);
}

void use_sound(tg_gui_chat_window& window, std::string_view file)
{
    window.state.notifications.sound_file = file;
    save(window, setting::sound_file, {263, "Notification sound saved"});
    // Tied neither to the saving nor to sound_on: the user is to hear what he has just chosen.
    tg_gui_notify_sound(file);
}

void choose_sound(tg_gui_chat_window& window, std::int32_t)
{
    if (const auto file = tg_gui_window_pick_file(window, {.title = {934, "Notification sound"}}))
        use_sound(window, *file);
}

void use_chime(tg_gui_chat_window& window, std::int32_t)
{
    use_sound(window, "");
}

// --- photos ---

void change_dithering(tg_gui_chat_window& window, std::int32_t step)
{
    constexpr std::array<tg_wording, 3> texts{
        {{270, "Photo dithering: Full"}, {268, "Photo dithering: Light"}, {269, "Photo dithering: Off"}}};
    std::int32_t& dithering = window.state.options.dithering;
    dithering = moved(dithering, step, texts.size());
    window.photos.clear();
    // The photo viewer decodes its photo anew, too.
    if (tg_gui_photo_slot* const viewed = window.photos.viewer.slot)
        window.photos.decoding.clear(*viewed);
    save(window, setting::dithering, texts[static_cast<std::size_t>(dithering)]);
}

void change_cache_limit(tg_gui_chat_window& window, std::int32_t step)
{
    constexpr std::array<std::uint32_t, 4> limits{10, 50, 200, 0};
    std::uint32_t& limit = window.state.options.photo_cache_mb;
    // A limit that isn't among these gives place 4, one past the end, and moved brings it back
    // into range: with 75, a step forwards gives (4 + 1 + 4) % 4 = 1, which is 50 MB, and a step
    // back gives 3, which is unlimited.
    const auto place = static_cast<std::size_t>(std::ranges::find(limits, limit) - limits.begin());
    limit = limits[moved(place, step, limits.size())];
    window.photo_files.set_limit(limit);
    // The text for no limit is said first, whatever the limit. A number replaces it below, but
    // only after a successful save, so that the message about a failure stays.
    const bool is_saved = save(window, setting::cache_limit, {271, "Photo cache limit: Unlimited"});
    if (is_saved && limit != 0)
        window.say_with({412, "Photo cache limit: %lu MB"}, limit);
}

// Also when they are on: then there was no way to show them, and there may be one now.
void press_stickers(tg_gui_chat_window& window, std::int32_t)
{
    tg_gui_state& state = window.state;
    const bool on = tg_gui_stickers_pressed(state);
    tg_gui_set_stickers(state, on);
    // Forgotten before the look, so that a datatype added while the program runs can be found. The
    // look has to come before webp_available is read.
    tg_image_dt_forget_webp();
    tg_gui_window_look_for_stickers(state.options);
    const bool are_pictures = state.options.webp_available;
    // Pictures are wanted and truecolor is there, so the WEBP datatype is what is missing. Only
    // then is it offered at the end.
    const bool could_be = on && !are_pictures && tg_image_dt_truecolor();
    save(window, setting::stickers,
         !on            ? tg_wording{221, "Stickers: shown as their emoji"}
         : are_pictures ? tg_wording{222, "Stickers: pictures from the next chat opened"}
         : could_be     ? tg_wording{223, "No WEBP datatype here: stickers stay emoji"}
                        : tg_wording{224, "Sticker pictures need picture.datatype V43"});
    if (could_be)
        tg_gui_window_offer_webp(window);
}

// --- files and programs ---

void choose_drawer(tg_gui_chat_window& window, std::int32_t)
{
    const auto drawer = tg_gui_window_pick_drawer(
        window, {.title = {923, "Where should downloads go?"}, .drawer = tg_gui_session_download_dir()});
    if (!drawer || drawer->empty())
        return;
    switch (tg_gui_session_set_download_dir(*drawer)) {
        case tg_drawer_choice::stored:
            window.say_with_path({380, "Downloads go to %.30s"}, *drawer);
            break;
        case tg_drawer_choice::not_stored:
            window.say_with_path({381, "Downloads: %.24s (this run only)"}, *drawer);
            break;
        case tg_drawer_choice::refused:
            window.say(343, "That drawer name is not usable");
            break;
    }
    // Read back from the session in each of the three cases, so that the page shows the drawer in
    // use even when the chosen one was refused.
    window.state.options.download_drawer = tg_gui_session_download_dir();
}

// A program or a script that the user may have chosen before.
struct program_row {
    setting which;
    tg_wording title;
    tg_wording shown;
    tg_wording buttons;
    tg_wording chosen;
    tg_wording none;
};
constexpr program_row media_player{setting::media_player,
                                   {634, "Media player"},
                                   {411, "Play hands videos and sounds to\n%s"},
                                   {635, "Choose another...|Use the Workbench|Cancel"},
                                   {261, "Play: media go to that program"},
                                   {262, "Play: the Workbench decides"}};
constexpr program_row news_script{setting::news_script,
                                  {669, "Script for new messages"},
                                  {977, "New messages run\n%s"},
                                  {670, "Choose another...|None|Cancel"},
                                  {561, "New messages run that script"},
                                  {562, "No script for new messages"}};

// The row is a template argument, so that each program gets a plain function of the type that
// setting_rows holds.
template <const program_row& row>
void choose_program(tg_gui_chat_window& window, std::int32_t)
{
    constexpr std::int32_t another = 1;
    constexpr std::int32_t none = 2;
    const auto option = std::get<tg_plain_text<256> tg_gui_options::*>(tg_gui_settings_row_of(row.which).option);
    tg_plain_text<256>& program = window.state.options.*option;
    // With no program chosen yet there is nothing to ask, and the file requester opens at once.
    std::int32_t answer = another;
    if (!program.empty()) {
        tg_plain_text<544> text;
        tg_format(text, tg_str(row.shown), tg_gui_shown_path(program));
        answer = tg_gui_amiga_easyreq_args(window.window, {tg_str(row.title), text.c_str(), tg_str(row.buttons)});
    }
    // No value means cancelled, in either requester, and leaves the program as it is. An empty
    // path means none, and is saved like a chosen one.
    std::optional<tg_gui_path> path;
    if (answer == another)
        path = tg_gui_window_pick_file(window, {.title = row.title});
    else if (answer == none)
        path.emplace();
    if (!path)
        return;
    program = *path;
    save(window, row.which, program.empty() ? row.none : row.chosen);
}

void change_charset(tg_gui_chat_window& window, std::int32_t step)
{
    // The first one is the system's.
    constexpr std::size_t count = 11;
    // Place 0 is the system's set, and places 1 to 10 are the values 0 to 9 of tg_charset, hence
    // the 1 added and taken off again. From value 9, a step forwards goes from place 10 to place 0
    // and so to -1, which becomes no charset below.
    const std::int32_t wanted = moved(std::max(window.state.options.charset, tg_gui_none) + 1, step, count) - 1;
    const std::optional charset = wanted >= 0 ? std::optional(static_cast<tg_charset>(wanted)) : std::nullopt;
    tg_file_make_data_drawer();
    if (!tg_locale_charset_save(charset)) {
        window.say(2420, "Could not save the character set");
        return;
    }
    // Set after the saving, unlike the options that go through save: a failure leaves the old
    // choice in place.
    window.state.options.charset = wanted;
    window.say_with({2419, "Characters: %s from the next start"},
                    charset ? tg_charset_name(*charset) : tg_str(2418, "automatic"));
}

void flip_port(tg_gui_chat_window& window, std::int32_t)
{
    bool& wanted = window.state.options.arexx_port;
    wanted = !wanted;
    // The port opens or closes at once, before the saving. The text at the end tells what has
    // become of it, not what was wanted: when it couldn't be opened it is called closed, although
    // the option is on.
    if (!wanted)
        tg_gui_rexx_close();
    else if (!tg_gui_rexx_is_open())
        tg_gui_rexx_open();
    // All of its names may be taken.
    save(window, setting::arexx_port,
         tg_gui_rexx_is_open() ? tg_wording{229, "ARexx port SORVANE: open"} : tg_wording{230, "ARexx port: closed"});
}

template <tg_gui_window_command command>
void run(tg_gui_chat_window& window, std::int32_t)
{
    tg_gui_window_run_command(window, command);
}

// --- those that do more than to flip their option ---

struct setting_row {
    setting which;
    void (*change)(tg_gui_chat_window& window, std::int32_t step);
};
// A setting belongs here when its press must do more than flip and save a bool. Others need only a
// bool option in their settings row. The order is of no account, since entries are found by their
// setting.
constexpr std::array setting_rows{
    setting_row{setting::notifications, change_notifications},
    setting_row{setting::beep, flip_beep},
    setting_row{setting::pause, change_pause},
    setting_row{setting::sound_file, choose_sound},
    setting_row{setting::chime, use_chime},
    setting_row{setting::inline_photos, flip_photos},
    setting_row{setting::stickers, press_stickers},
    setting_row{setting::full_size_photos, flip_full_size},
    setting_row{setting::dithering, change_dithering},
    setting_row{setting::cache_limit, change_cache_limit},
    setting_row{setting::clear_cache, run<tg_gui_window_command::clear_photos>},
    setting_row{setting::emoji, flip_emoji},
    setting_row{setting::emoticons, flip_emoticons},
    setting_row{setting::avatars, flip_avatars},
    setting_row{setting::previews, flip_previews},
    setting_row{setting::own_screen, run<tg_gui_window_command::own_screen>},
    setting_row{setting::download_drawer, choose_drawer},
    setting_row{setting::media_player, choose_program<media_player>},
    setting_row{setting::language, tg_gui_window_fetch_language},
    setting_row{setting::charset, change_charset},
    setting_row{setting::check_updates, tg_gui_window_flip_update_checks},
    setting_row{setting::install_updates, tg_gui_window_flip_installing},
    setting_row{setting::arexx_port, flip_port},
    setting_row{setting::news_script, choose_program<news_script>},
};

}  // namespace

void tg_gui_window_change_setting(tg_gui_chat_window& window, setting which, std::int32_t step)
{
    // A disabled line is turned away before anything is marked or changed.
    if (tg_gui_settings_disabled(window.state, which))
        return;
    window.state.unpainted.all = true;
    const auto* const row = std::ranges::find(setting_rows, which, &setting_row::which);
    if (row != setting_rows.end())
        row->change(window, step);
    else
        flip(window, which);
}
