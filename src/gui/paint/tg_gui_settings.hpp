// The settings page: a list of lines over the transcript. What a setting does when it is changed is the
// window's business.
#pragma once

#include "tg_gui_primitives.hpp"

enum class tg_gui_setting : std::int32_t {
    none = 0,  // a heading
    notifications = 1,
    beep = 2,
    sound_file = 3,
    chime = 4,
    inline_photos = 5,
    full_size_photos = 6,
    dithering = 7,
    cache_limit = 8,
    clear_cache = 9,
    emoji = 10,
    emoticons = 11,
    avatars = 12,
    own_screen = 13,
    download_drawer = 14,
    arexx_port = 15,
    scripts_may_send = 16,
    check_updates = 17,
    markdown = 18,
    stickers = 19,
    media_player = 20,
    pause = 21,
    previews = 22,
    typing_notices = 23,
    news_script = 24,
    install_updates = 25,
    language = 26,
    charset = 27
};
enum class tg_gui_setting_kind { heading, toggle, choice, action };

struct tg_gui_settings_row {
    std::uint32_t text = 0;  // of the catalog
    const char* english = "";
    tg_gui_setting setting = tg_gui_setting::none;
};
extern const std::array<tg_gui_settings_row, 32> tg_gui_settings_table;

tg_gui_setting_kind tg_gui_settings_kind(tg_gui_setting setting);
// Greyed out, because it would change nothing now.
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
