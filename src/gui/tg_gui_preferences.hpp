// What the user chose for the window, in small files of a word or a few lines each; and what the display
// decides as long as nobody chose. Reading never fails: what is missing or wrong is the default. A file that
// can't be written stays as it was.
#pragma once

#include "tg_gui_state.hpp"

// --- a word: "on", "off", or "auto" for the display's choice ---

struct tg_gui_choice {
    bool on = true;
    bool chosen = false;
};
tg_gui_choice tg_gui_choice_load(const char* path);
[[nodiscard]] bool tg_gui_choice_save(const char* path, const tg_gui_choice& choice);

// Files that consoles go by, too: how the program tells of news, and whether the chat list shows messages. Where it
// shows none, no program keeps them on the disk.
inline constexpr const char* tg_gui_notification_file = "data/telegram-notify.txt";
inline constexpr const char* tg_gui_previews_file = "data/telegram-previews.txt";

// --- pictures ---

struct tg_gui_photo_preferences {
    tg_gui_choice inline_photos;
    std::int32_t dithering = 0;          // 0 full, 1 light, 2 off
    std::uint32_t cache_megabytes = 50;  // 0 for no limit
    bool full_size = false;
};
tg_gui_photo_preferences tg_gui_photo_preferences_load(const char* path);
[[nodiscard]] bool tg_gui_photo_preferences_save(const char* path, const tg_gui_photo_preferences& preferences);

// --- other programs ---

struct tg_gui_arexx_preferences {
    bool port = true;
    bool may_send = false;
};
tg_gui_arexx_preferences tg_gui_arexx_preferences_load(const char* path);
[[nodiscard]] bool tg_gui_arexx_preferences_save(const char* path, const tg_gui_arexx_preferences& preferences);

// The path of a program or a script; without one, saving removes the file.
tg_plain_text<256> tg_gui_player_load(const char* path);
[[nodiscard]] bool tg_gui_player_save(const char* path, std::string_view program);
// What to run for a file. Nothing for names that could say something else to the system.
std::optional<tg_plain_text<1024>> tg_gui_player_command(std::string_view player, std::string_view file);

// --- what the display decides ---

void tg_gui_graphics_preferences_resolve(tg_gui_state& state, bool true_colour);
// Choosing what the display would choose anyway leaves the choice to the display.
void tg_gui_set_inline_photos(tg_gui_state& state, bool on);
void tg_gui_set_emoji_enabled(tg_gui_state& state, bool on);
void tg_gui_set_avatars_enabled(tg_gui_state& state, bool on);
void tg_gui_set_stickers(tg_gui_state& state, bool on);
// What pressing the settings page's line for stickers makes of them: on, unless they are shown.
bool tg_gui_stickers_pressed(const tg_gui_state& state);

// --- the start ---

// As an icon nobody would see what the login asks for.
constexpr bool tg_gui_may_start_iconified(bool needs_login, bool wants_icon)
{
    return wants_icon && !needs_login;
}

// --- fonts: emoji need 16 pixels ---

std::int32_t tg_gui_emoji_inline_size(const tg_gui_state& state, std::int32_t font_height);
std::int32_t tg_gui_font_line_height(const tg_gui_state& state, std::int32_t font_height);
std::int32_t tg_gui_font_cell_ascent(const tg_gui_state& state, std::int32_t font_height, std::int32_t ascent);
// Of a notification's window; 0 for a screen whose font nobody knows.
std::int32_t tg_gui_popup_font_size(std::int32_t font_height, std::int32_t screen_height);
