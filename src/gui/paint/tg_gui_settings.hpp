// The settings page: a list of lines over the transcript. A setting is one row of the table in tg_gui_settings.cpp;
// only what a change does beside it is the window's business.
#pragma once

#include <variant>

#include "tg_gui_primitives.hpp"
#include "tg_locale.hpp"

// In the page's order.
enum class tg_gui_setting {
    none,  // a heading
    notifications,
    beep,
    pause,
    sound_file,
    chime,
    inline_photos,
    stickers,
    full_size_photos,
    dithering,
    cache_limit,
    clear_cache,
    emoji,
    emoticons,
    avatars,
    previews,
    markdown,
    typing_notices,
    own_screen,
    download_drawer,
    media_player,
    language,
    charset,
    check_updates,
    install_updates,
    arexx_port,
    scripts_may_send,
    news_script,
};
enum class tg_gui_setting_kind { heading, toggle, choice, action };

// What a setting changes: a switch, a switch that the display decides about as long as nobody chose, or a program's
// path. What stands elsewhere has a function for its value instead.
using tg_gui_setting_option = std::variant<std::monostate, bool tg_gui_options::*, tg_gui_option tg_gui_options::*,
                                           tg_plain_text<256> tg_gui_options::*>;

struct tg_gui_settings_row {
    tg_wording text;
    tg_gui_setting setting = tg_gui_setting::none;
    tg_gui_setting_kind kind = tg_gui_setting_kind::toggle;
    tg_gui_setting_option option = {};
    const char* file = "";  // that keeps it; several can share one

    // What the status line says when it was switched.
    tg_wording on = {};
    tg_wording off = {};
    tg_wording not_saved = {};

    // What the page shows, where that isn't simply the option.
    tg_display_text<48> (*value)(const tg_gui_state& state) = nullptr;
    // Greyed out unless this holds, because it would change nothing.
    bool (*matters)(const tg_gui_state& state) = nullptr;
};
extern const std::span<const tg_gui_settings_row> tg_gui_settings_table;
const tg_gui_settings_row& tg_gui_settings_row_of(tg_gui_setting setting);

// Files with more than one setting. `tg_gui_notification_file` is another.
inline constexpr const char* tg_gui_photo_file = "data/telegram-photos.txt";
inline constexpr const char* tg_gui_arexx_file = "data/telegram-arexx.txt";

tg_gui_setting_kind tg_gui_settings_kind(tg_gui_setting setting);
bool tg_gui_settings_disabled(const tg_gui_state& state, tg_gui_setting setting);
tg_display_text<48> tg_gui_settings_value(const tg_gui_state& state, tg_gui_setting setting);

void tg_gui_settings_show(tg_gui_state& state, bool on);
// `none` when the page isn't shown.
tg_gui_setting tg_gui_settings_selected(const tg_gui_state& state);
// To the next setting, or by a page; false at the end.
bool tg_gui_settings_move(tg_gui_state& state, std::int32_t direction);
bool tg_gui_settings_page(tg_gui_state& state, std::int32_t direction);

// Where a click went; lines are counted from 0.
enum tg_gui_settings_place : std::int32_t {
    tg_settings_nothing = -1,
    tg_settings_outside = -2,
    tg_settings_title = -3,
    tg_settings_footer = -4,
    tg_settings_close = -5
};
std::int32_t tg_gui_settings_hit(const tg_gui_state& state, std::int32_t x, std::int32_t y);

// Right of the sidebar and above the status line.
void tg_gui_paint_settings(tg_gui_state& state, tg_gui_draw_ops& ops, std::int32_t sidebar, std::int32_t height);
