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
#include "tg_gui_typing.hpp"
#include "tg_gui_window_menu.hpp"
#include "tg_image_dt.hpp"
#include "tg_list_news.hpp"
#include "tg_photos.hpp"

namespace {

using setting = tg_gui_setting;

// True when it is in its file. Otherwise it holds until the program ends.
bool save(tg_gui_chat_window& window, setting which, const tg_wording& done, const tg_wording& failed)
{
    const bool is_saved = tg_gui_save_setting(window.state, which);
    window.say(is_saved ? done : failed);
    return is_saved;
}

template <class value, std::size_t count>
std::size_t place_in(const std::array<value, count>& choices, const value& shown, std::size_t unless_there)
{
    const auto* const found = std::ranges::find(choices, shown);
    return found != choices.end() ? static_cast<std::size_t>(found - choices.begin()) : unless_there;
}

// Behind the last choice comes the first one again.
template <class number>
number moved(number place, std::int32_t step, std::size_t count)
{
    const auto all = static_cast<std::int32_t>(count);
    return static_cast<number>((static_cast<std::int32_t>(place) + step + all) % all);
}

// --- on or off ---

struct switch_row {
    setting which;
    bool tg_gui_options::*value;
    tg_wording on;
    tg_wording off;
    tg_wording failed;
    void (*tell)(tg_gui_chat_window& window) = [](tg_gui_chat_window&) {};
};

void forget_emoticon(tg_gui_chat_window& window)
{
    window.state.composer.emoticon_position = tg_gui_none;
}

void switch_previews(tg_gui_chat_window& window)
{
    tg_gui_session_set_previews(window.session, window.state.options.previews);
}

void switch_full_size(tg_gui_chat_window& window)
{
    tg_gui_session_set_photo_full_size(window.session, window.state.options.full_size_photos);
}

constexpr tg_wording arexx_not_saved{228, "Could not save the ARexx setting"};
constexpr tg_wording photos_not_saved{255, "Could not save photo setting"};
constexpr tg_wording news_not_saved{265, "Could not save the new-message setting"};

constexpr std::array switch_rows{
    switch_row{setting::emoticons,
               &tg_gui_options::emoticons,
               {247, "Emoticons become emoji"},
               {248, "Emoticons stay text"},
               {246, "Could not save emoticon setting"},
               forget_emoticon},
    switch_row{setting::previews,
               &tg_gui_options::previews,
               {504, "Chats show their last message"},
               {505, "Chats show their name only"},
               {506, "Could not save the previews setting"},
               switch_previews},
    switch_row{setting::markdown,
               &tg_gui_options::markdown,
               {226, "Markdown: **bold** is sent as bold"},
               {227, "Markdown: sent as typed"},
               {225, "Could not save the Markdown setting"}},
    switch_row{setting::typing_notices,
               &tg_gui_options::typing_notices,
               {507, "Others see when you are typing"},
               {508, "Others do not see when you type"},
               {509, "Could not save the typing setting"}},
    switch_row{setting::full_size_photos,
               &tg_gui_options::full_size_photos,
               {256, "Full-size photos on: the viewer and Save photo as... take the largest copy"},
               {257, "Full-size photos off"},
               photos_not_saved,
               switch_full_size},
    switch_row{setting::scripts_may_send,
               &tg_gui_options::arexx_may_send,
               {231, "ARexx scripts may send messages"},
               {232, "ARexx scripts cannot send messages"},
               arexx_not_saved},
};

void flip(tg_gui_chat_window& window, const switch_row& row)
{
    bool& value = window.state.options.*row.value;
    value = !value;
    row.tell(window);
    save(window, row.which, value ? row.on : row.off, row.failed);
}

// --- what the display decides as long as nobody chooses ---

struct look_row {
    setting which;
    tg_gui_option tg_gui_options::*value;
    void (*set)(tg_gui_state& state, bool on);
    tg_wording on;
    tg_wording off;
    tg_wording failed;
    void (*tell)(tg_gui_chat_window& window, bool on);
};

void show_photos(tg_gui_chat_window& window, bool on)
{
    tg_gui_session_set_inline_photos(window.session, on);
    window.photos.clear();
}

void show_avatars(tg_gui_chat_window& window, bool on)
{
    tg_gui_session_set_avatars(window.session, on);
    if (!on)
        window.backend.avatars.forget_all();
}

constexpr std::array look_rows{
    look_row{setting::inline_photos,
             &tg_gui_options::inline_photos,
             tg_gui_set_inline_photos,
             {258, "Inline photos enabled"},
             {259, "Inline photos disabled"},
             photos_not_saved,
             show_photos},
    look_row{setting::emoji,
             &tg_gui_options::emoji,
             tg_gui_set_emoji_enabled,
             {250, "Emoji enabled"},
             {251, "Emoji disabled"},
             {249, "Could not save emoji setting"},
             [](tg_gui_chat_window& window, bool on) { tg_gui_menu_set_emoji(window.window, on); }},
    look_row{setting::avatars,
             &tg_gui_options::avatars,
             tg_gui_set_avatars_enabled,
             {253, "Avatars shown"},
             {254, "Avatars off: initials only, nothing downloaded"},
             {252, "Could not save avatar setting"},
             show_avatars},
};

void flip(tg_gui_chat_window& window, const look_row& row)
{
    const bool on = !(window.state.options.*row.value);
    row.set(window.state, on);
    row.tell(window, on);
    save(window, row.which, on ? row.on : row.off, row.failed);
}

// --- news ---

void change_notifications(tg_gui_chat_window& window, std::int32_t step)
{
    constexpr std::array<tg_wording, 4> texts{{{450, "New messages: off"},
                                               {451, "New messages: count in title"},
                                               {452, "New messages: count and pop-up"},
                                               {453, "New messages: pop-up with the text"}}};
    tg_gui_notifications& news = window.state.notifications;
    news.mode = moved(news.mode, step, texts.size());
    news.mode_chosen = true;
    save(window, setting::notifications, texts[static_cast<std::size_t>(news.mode)], news_not_saved);
}

void flip_beep(tg_gui_chat_window& window, std::int32_t)
{
    tg_gui_notifications& news = window.state.notifications;
    news.sound_on = !news.sound_on;
    save(window, setting::beep,
         news.sound_on ? tg_wording{266, "Beep on new messages: on"} : tg_wording{267, "Beep on new messages: off"},
         news_not_saved);
    if (news.sound_on)
        tg_gui_notify_sound(news.sound_file);
}

struct pause_row {
    std::uint32_t seconds;
    tg_wording text;
};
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
    const auto place = static_cast<std::size_t>(above - pause_rows.begin() - 1);
    const bool is_between = seconds != pause_rows[place].seconds;
    const pause_row& row = pause_rows[step < 0 && is_between ? place : moved(place, step, pause_rows.size())];
    seconds = row.seconds;
    save(window, setting::pause, row.text, {217, "Could not save the pause between sounds"});
}

void use_sound(tg_gui_chat_window& window, std::string_view file)
{
    window.state.notifications.sound_file = file;
    save(window, setting::sound_file, {263, "Notification sound saved"},
         {264, "Could not save the notification sound"});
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
    save(window, setting::dithering, texts[static_cast<std::size_t>(dithering)], photos_not_saved);
}

void change_cache_limit(tg_gui_chat_window& window, std::int32_t step)
{
    constexpr std::array<std::uint32_t, 4> limits{10, 50, 200, 0};
    constexpr std::size_t usual = 1;
    std::uint32_t& limit = window.state.options.photo_cache_mb;
    limit = limits[moved(place_in(limits, limit, usual), step, limits.size())];
    window.photo_files.set_limit(limit);
    const bool is_saved = save(window, setting::cache_limit, {271, "Photo cache limit: Unlimited"}, photos_not_saved);
    if (is_saved && limit != 0)
        window.say_with({412, "Photo cache limit: %lu MB"}, limit);
}

// Also when they are on: then there was no way to show them, and there may be one now.
void press_stickers(tg_gui_chat_window& window, std::int32_t)
{
    tg_gui_state& state = window.state;
    const bool on = tg_gui_stickers_pressed(state);
    tg_gui_set_stickers(state, on);
    tg_image_dt_forget_webp();
    tg_gui_window_look_for_stickers(state.options);
    const bool are_pictures = state.options.webp_available;
    const bool could_be = on && !are_pictures && tg_image_dt_truecolor();
    save(window, setting::stickers,
         !on            ? tg_wording{221, "Stickers: shown as their emoji"}
         : are_pictures ? tg_wording{222, "Stickers: pictures from the next chat opened"}
         : could_be     ? tg_wording{223, "No WEBP datatype here: stickers stay emoji"}
                        : tg_wording{224, "Sticker pictures need picture.datatype V43"},
         {220, "Could not save the sticker setting"});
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
            window.say_with({380, "Downloads go to %.30s"}, tg_gui_shown_path(*drawer));
            break;
        case tg_drawer_choice::not_stored:
            window.say_with({381, "Downloads: %.24s (this run only)"}, tg_gui_shown_path(*drawer));
            break;
        case tg_drawer_choice::refused:
            window.say(343, "That drawer name is not usable");
            break;
    }
    window.state.options.download_drawer = tg_gui_session_download_dir();
}

// A program or a script that the user may have chosen before.
struct program_row {
    setting which;
    tg_plain_text<256> tg_gui_options::*value;
    tg_wording title;
    tg_wording shown;
    tg_wording buttons;
    tg_wording chosen;
    tg_wording none;
    tg_wording failed;
};
constexpr program_row media_player{setting::media_player,
                                   &tg_gui_options::media_player,
                                   {634, "Media player"},
                                   {411, "Play hands videos and sounds to\n%s"},
                                   {635, "Choose another...|Use the Workbench|Cancel"},
                                   {261, "Play: media go to that program"},
                                   {262, "Play: the Workbench decides"},
                                   {260, "Could not save the media player"}};
constexpr program_row news_script{setting::news_script,
                                  &tg_gui_options::news_script,
                                  {669, "Script for new messages"},
                                  {977, "New messages run\n%s"},
                                  {670, "Choose another...|None|Cancel"},
                                  {561, "New messages run that script"},
                                  {562, "No script for new messages"},
                                  {563, "Could not save the script's name"}};

template <const program_row& row>
void choose_program(tg_gui_chat_window& window, std::int32_t)
{
    constexpr std::int32_t another = 1;
    constexpr std::int32_t none = 2;
    tg_plain_text<256>& program = window.state.options.*row.value;
    std::int32_t answer = another;
    if (!program.empty()) {
        tg_plain_text<544> text;
        tg_format(text, tg_str(row.shown), tg_gui_shown_path(program));
        answer = tg_gui_amiga_easyreq_args(window.window, {tg_str(row.title), text.c_str(), tg_str(row.buttons)});
    }
    std::optional<tg_gui_path> path;
    if (answer == another)
        path = tg_gui_window_pick_file(window, {.title = row.title});
    else if (answer == none)
        path.emplace();
    if (!path)
        return;
    program = *path;
    save(window, row.which, program.empty() ? row.none : row.chosen, row.failed);
}

void change_charset(tg_gui_chat_window& window, std::int32_t step)
{
    // The first one is the system's.
    constexpr std::size_t count = 11;
    const std::int32_t wanted = moved(std::max(window.state.options.charset, tg_gui_none) + 1, step, count) - 1;
    const std::optional charset = wanted >= 0 ? std::optional(static_cast<tg_charset>(wanted)) : std::nullopt;
    tg_file_make_data_drawer();
    if (!tg_locale_charset_save(charset)) {
        window.say(2420, "Could not save the character set");
        return;
    }
    window.state.options.charset = wanted;
    window.say_with({2419, "Characters: %s from the next start"},
                    charset ? tg_charset_name(*charset) : tg_str(2418, "automatic"));
}

void flip_port(tg_gui_chat_window& window, std::int32_t)
{
    bool& wanted = window.state.options.arexx_port;
    wanted = !wanted;
    if (!wanted)
        tg_gui_rexx_close();
    else if (!tg_gui_rexx_is_open())
        tg_gui_rexx_open();
    // All of its names may be taken.
    save(window, setting::arexx_port,
         tg_gui_rexx_is_open() ? tg_wording{229, "ARexx port SORVANE: open"} : tg_wording{230, "ARexx port: closed"},
         arexx_not_saved);
}

template <tg_gui_window_command command>
void run(tg_gui_chat_window& window, std::int32_t)
{
    tg_gui_window_run_command(window, command);
}

// --- all of them ---

struct setting_row {
    setting which;
    void (*change)(tg_gui_chat_window& window, std::int32_t step);
};
constexpr std::array setting_rows{
    setting_row{setting::notifications, change_notifications},
    setting_row{setting::beep, flip_beep},
    setting_row{setting::pause, change_pause},
    setting_row{setting::sound_file, choose_sound},
    setting_row{setting::chime, use_chime},
    setting_row{setting::stickers, press_stickers},
    setting_row{setting::dithering, change_dithering},
    setting_row{setting::cache_limit, change_cache_limit},
    setting_row{setting::clear_cache, run<tg_gui_window_command::clear_photos>},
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
    if (tg_gui_settings_disabled(window.state, which))
        return;
    window.pass.repaint = true;
    if (const auto* const row = std::ranges::find(switch_rows, which, &switch_row::which); row != switch_rows.end())
        flip(window, *row);
    else if (const auto* const look = std::ranges::find(look_rows, which, &look_row::which); look != look_rows.end())
        flip(window, *look);
    else if (const auto* const other = std::ranges::find(setting_rows, which, &setting_row::which);
             other != setting_rows.end())
        other->change(window, step);
}
