/*
 * Holds the settings page as one table of rows and does everything with it: the text at a row's
 * right, whether the row is greyed, moving the selection, finding the row under the mouse, and
 * painting. The selection and the scroll place are indexes into that table, kept in
 * state.settings. Painting notes there where the lines and the close button are and how many lines
 * fit; paging and hit testing read these, so they depend on the last paint. Moving the selection
 * doesn't scroll, as the next paint brings the selected row into view. Changing or saving the
 * settings themselves isn't done here.
 */
#include "tg_gui_settings.hpp"

#include <algorithm>

#include "tg_charset.hpp"
#include "tg_format.hpp"
#include "tg_gui_preferences.hpp"
#include "tg_gui_shown_path.hpp"
#include "tg_locale.hpp"

namespace {

using enum tg_gui_setting;

using tg_gui_setting_kind::action;
using tg_gui_setting_kind::choice;
using value_text = tg_display_text<48>;

// --- what the lines show at their right ---

const char* switched(bool on)
{
    return on ? "[x]" : "[ ]";
}

value_text named_file(std::string_view path, std::uint32_t text, const char* unless_set)
{
    // An unset path shows the wording given by the caller, such as "(none)", instead of an empty
    // space.
    return value_text(path.empty() ? tg_str(text, unless_set) : tg_gui_shown_name(path).view());
}

value_text notification_mode(const tg_gui_state& state)
{
    // Indexed by the mode's value, so the order must follow that enumeration, and a new mode needs
    // an entry here.
    constexpr std::array<tg_wording, 4> texts{{{1379, "< Off >"},
                                               {1380, "< Count in title >"},
                                               {1381, "< Count and pop-up >"},
                                               {1382, "< Pop-up with the text >"}}};
    return value_text(tg_str(texts[static_cast<std::size_t>(state.notifications.mode)]));
}

value_text beep_value(const tg_gui_state& state)
{
    return value_text(switched(state.notifications.sound_on));
}

value_text pause_value(const tg_gui_state& state)
{
    // Limits what is shown, not the setting: a pause of 7200 reads as 3600 seconds.
    constexpr std::uint32_t longest = 3600;
    const std::uint32_t seconds = state.notifications.quiet_seconds;
    value_text text(seconds == 0 ? tg_str(1379, "< Off >") : tg_str(1383, "< 1 minute >"));
    // Only 0 and 60 have wordings of their own; 30 gives "< 30 seconds >".
    if (seconds != 0 && seconds != 60)
        tg_format(text, tg_str(1389, "< %lu seconds >"), std::min(seconds, longest));
    return text;
}

value_text sound_value(const tg_gui_state& state)
{
    return named_file(state.notifications.sound_file, 1387, "(built-in chime)");
}

value_text sticker_value(const tg_gui_state& state)
{
    // Ticked only if the pictures can be decoded too. That is why this row has a function although
    // it also names its option.
    return value_text(switched(state.options.stickers && state.options.webp_available));
}

value_text dithering_value(const tg_gui_state& state)
{
    const std::int32_t dithering = state.options.dithering;
    // Any value but 1 and 2 reads as full.
    return value_text(dithering == 1   ? tg_str(1384, "< Light >")
                      : dithering == 2 ? tg_str(1379, "< Off >")
                                       : tg_str(1385, "< Full >"));
}

value_text cache_value(const tg_gui_state& state)
{
    const std::uint32_t megabytes = state.options.photo_cache_mb;
    // A limit other than 0, 10 and 200 reads as 50 MB, whatever the number is.
    return value_text(megabytes == 0     ? tg_str(1386, "< Unlimited >")
                      : megabytes == 10  ? "< 10 MB >"
                      : megabytes == 200 ? "< 200 MB >"
                                         : "< 50 MB >");
}

value_text drawer_value(const tg_gui_state& state)
{
    return value_text(tg_gui_shown_path(state.options.download_drawer).view());
}

value_text player_value(const tg_gui_state& state)
{
    return named_file(state.options.media_player, 1388, "(the Workbench)");
}

value_text script_value(const tg_gui_state& state)
{
    return named_file(state.options.news_script, 1467, "(none)");
}

value_text language_value(const tg_gui_state&)
{
    const std::string_view name = tg_locale_language();
    return value_text(name.empty() ? tg_str(2402, "English") : name);
}

value_text charset_value(const tg_gui_state& state)
{
    const std::int32_t chosen = state.options.charset;
    value_text text;
    // A negative number means that no set was chosen, and the line then names the one in use.
    // Other numbers must be valid tg_charset values, since they are cast unchecked.
    if (chosen < 0)
        tg_format(text, tg_str(2417, "< Auto (%s) >"), tg_charset_name(tg_charset_current()));
    else
        tg_format(text, "< %s >", tg_charset_name(static_cast<tg_charset>(chosen)));
    return text;
}

// --- what they depend on ---

bool port_is_open(const tg_gui_state& state)
{
    return state.options.arexx_port;
}

bool can_update(const tg_gui_state& state)
{
    return state.options.updates_possible;
}

// These conditions build on each other: installing needs checking, and checking needs updates to
// be possible. Where they aren't possible, both lines show "[ ]" even if their options are on.
bool looks_for_updates(const tg_gui_state& state)
{
    return can_update(state) && state.options.check_updates;
}

value_text check_value(const tg_gui_state& state)
{
    return value_text(switched(looks_for_updates(state)));
}

value_text install_value(const tg_gui_state& state)
{
    return value_text(switched(looks_for_updates(state) && state.options.install_updates));
}

// --- the page ---

constexpr tg_wording photos_not_saved{255, "Could not save photo setting"};
constexpr tg_wording news_not_saved{265, "Could not save the new-message setting"};
constexpr tg_wording arexx_not_saved{228, "Could not save the ARexx setting"};

constexpr std::array rows{
    tg_gui_settings_row{.text = {1348, "New messages"}},
    tg_gui_settings_row{.text = {1349, "Notifications"},
                        .setting = notifications,
                        .kind = choice,
                        .file = tg_gui_notification_file,
                        .not_saved = news_not_saved,
                        .value = notification_mode},
    tg_gui_settings_row{.text = {1350, "Beep"},
                        .setting = beep,
                        .file = tg_gui_notification_file,
                        .on = {266, "Beep on new messages: on"},
                        .off = {267, "Beep on new messages: off"},
                        .not_saved = news_not_saved,
                        .value = beep_value},
    tg_gui_settings_row{.text = {1351, "Pause between sounds"},
                        .setting = pause,
                        .kind = choice,
                        .file = tg_gui_notification_file,
                        .not_saved = {217, "Could not save the pause between sounds"},
                        .value = pause_value,
                        .matters = [](const tg_gui_state& state) { return state.notifications.sound_on; }},
    tg_gui_settings_row{.text = {1352, "Sound file..."},
                        .setting = sound_file,
                        .kind = action,
                        .file = tg_gui_notification_file,
                        .not_saved = {264, "Could not save the notification sound"},
                        .value = sound_value},
    tg_gui_settings_row{.text = {1353, "Built-in chime"}, .setting = chime, .kind = action},

    tg_gui_settings_row{.text = {1354, "Photos and emoji"}},
    tg_gui_settings_row{.text = {1355, "Show inline photos"},
                        .setting = inline_photos,
                        .option = &tg_gui_options::inline_photos,
                        .file = tg_gui_photo_file,
                        .on = {258, "Inline photos enabled"},
                        .off = {259, "Inline photos disabled"},
                        .not_saved = photos_not_saved},
    tg_gui_settings_row{.text = {1356, "Sticker pictures"},
                        .setting = stickers,
                        .option = &tg_gui_options::stickers,
                        .file = "data/telegram-stickers.txt",
                        .not_saved = {220, "Could not save the sticker setting"},
                        .value = sticker_value,
                        .matters = [](const tg_gui_state& state) { return bool(state.options.inline_photos); }},
    tg_gui_settings_row{.text = {1357, "Full-size photos"},
                        .setting = full_size_photos,
                        .option = &tg_gui_options::full_size_photos,
                        .file = tg_gui_photo_file,
                        .on = {256, "Full-size photos on: the viewer and Save photo as... take the largest copy"},
                        .off = {257, "Full-size photos off"},
                        .not_saved = photos_not_saved},
    tg_gui_settings_row{.text = {1358, "Photo dithering"},
                        .setting = dithering,
                        .kind = choice,
                        .file = tg_gui_photo_file,
                        .not_saved = photos_not_saved,
                        .value = dithering_value},
    tg_gui_settings_row{.text = {1359, "Photo cache limit"},
                        .setting = cache_limit,
                        .kind = choice,
                        .file = tg_gui_photo_file,
                        .not_saved = photos_not_saved,
                        .value = cache_value},
    tg_gui_settings_row{.text = {1365, "Clear cache..."}, .setting = clear_cache, .kind = action},
    tg_gui_settings_row{.text = {1366, "Enable emoji"},
                        .setting = emoji,
                        .option = &tg_gui_options::emoji,
                        .file = "data/telegram-emoji.txt",
                        .on = {250, "Emoji enabled"},
                        .off = {251, "Emoji disabled"},
                        .not_saved = {249, "Could not save emoji setting"}},
    tg_gui_settings_row{.text = {1367, "Emoticons become emoji"},
                        .setting = emoticons,
                        .option = &tg_gui_options::emoticons,
                        .file = "data/telegram-emoticons.txt",
                        .on = {247, "Emoticons become emoji"},
                        .off = {248, "Emoticons stay text"},
                        .not_saved = {246, "Could not save emoticon setting"},
                        .matters = [](const tg_gui_state& state) { return bool(state.options.emoji); }},
    tg_gui_settings_row{.text = {1368, "Show avatars"},
                        .setting = avatars,
                        .option = &tg_gui_options::avatars,
                        .file = "data/telegram-avatars.txt",
                        .on = {253, "Avatars shown"},
                        .off = {254, "Avatars off: initials only, nothing downloaded"},
                        .not_saved = {252, "Could not save avatar setting"}},
    tg_gui_settings_row{.text = {1438, "Previews in the chat list"},
                        .setting = previews,
                        .option = &tg_gui_options::previews,
                        .file = tg_gui_previews_file,
                        .on = {504, "Chats show their last message"},
                        .off = {505, "Chats show their name only"},
                        .not_saved = {506, "Could not save the previews setting"}},

    tg_gui_settings_row{.text = {1369, "Writing"}},
    tg_gui_settings_row{.text = {1370, "Markdown formatting"},
                        .setting = markdown,
                        .option = &tg_gui_options::markdown,
                        .file = "data/telegram-markdown.txt",
                        .on = {226, "Markdown: **bold** is sent as bold"},
                        .off = {227, "Markdown: sent as typed"},
                        .not_saved = {225, "Could not save the Markdown setting"}},
    tg_gui_settings_row{.text = {1448, "Show others when I type"},
                        .setting = typing_notices,
                        .option = &tg_gui_options::typing_notices,
                        .file = "data/telegram-typing.txt",
                        .on = {507, "Others see when you are typing"},
                        .off = {508, "Others do not see when you type"},
                        .not_saved = {509, "Could not save the typing setting"}},

    tg_gui_settings_row{.text = {1371, "Window and files"}},
    tg_gui_settings_row{.text = {1372, "Use own screen"}, .setting = own_screen, .option = &tg_gui_options::own_screen},
    tg_gui_settings_row{
        .text = {1373, "Download drawer..."}, .setting = download_drawer, .kind = action, .value = drawer_value},
    tg_gui_settings_row{.text = {1374, "Media player..."},
                        .setting = media_player,
                        .kind = action,
                        .option = &tg_gui_options::media_player,
                        .file = "data/telegram-player.txt",
                        .not_saved = {260, "Could not save the media player"},
                        .value = player_value},
    tg_gui_settings_row{.text = {2401, "Language..."},
                        .setting = language,
                        .kind = action,
                        .value = language_value,
                        .matters = can_update},
    tg_gui_settings_row{.text = {2416, "Character set"}, .setting = charset, .kind = choice, .value = charset_value},
    tg_gui_settings_row{
        .text = {1375, "Check for updates"}, .setting = check_updates, .value = check_value, .matters = can_update},
    tg_gui_settings_row{.text = {1468, "Install updates by themselves"},
                        .setting = install_updates,
                        .value = install_value,
                        .matters = looks_for_updates},

    tg_gui_settings_row{.text = {1376, "ARexx"}},
    tg_gui_settings_row{.text = {1377, "ARexx port"},
                        .setting = arexx_port,
                        .option = &tg_gui_options::arexx_port,
                        .file = tg_gui_arexx_file,
                        .not_saved = arexx_not_saved},
    tg_gui_settings_row{.text = {1378, "Scripts may send messages"},
                        .setting = scripts_may_send,
                        .option = &tg_gui_options::arexx_may_send,
                        .file = tg_gui_arexx_file,
                        .on = {231, "ARexx scripts may send messages"},
                        .off = {232, "ARexx scripts cannot send messages"},
                        .not_saved = arexx_not_saved,
                        .matters = port_is_open},
    tg_gui_settings_row{.text = {1466, "Script for new messages..."},
                        .setting = news_script,
                        .kind = action,
                        .option = &tg_gui_options::news_script,
                        .file = "data/telegram-arexx-news.txt",
                        .not_saved = {563, "Could not save the script's name"},
                        .value = script_value,
                        .matters = port_is_open},
};

constexpr auto line_count = static_cast<std::int32_t>(rows.size());

// Doesn't check its argument: the line must be from 0 to line_count - 1. Lines that may lie
// outside go through is_setting first.
const tg_gui_settings_row& line_at(std::int32_t line)
{
    return rows[static_cast<std::size_t>(line)];
}

bool is_setting(std::int32_t line)
{
    // The range is tested before the table is read, so any number may be asked about, even the
    // line before the first.
    return line >= 0 && line < line_count && line_at(line).setting != none;
}

}  // namespace

constinit const std::span<const tg_gui_settings_row> tg_gui_settings_table(rows);

// The setting must be in the table, for the result of the search is used without a check. A
// setting added to the enumeration therefore needs a row before anything asks for it. For none it
// finds the first heading.
const tg_gui_settings_row& tg_gui_settings_row_of(tg_gui_setting setting)
{
    return *std::ranges::find(rows, setting, &tg_gui_settings_row::setting);
}

tg_gui_setting_kind tg_gui_settings_kind(tg_gui_setting setting)
{
    // Answers for none without a lookup, so callers may pass the result of
    // tg_gui_settings_selected as it is.
    return setting == none ? tg_gui_setting_kind::heading : tg_gui_settings_row_of(setting).kind;
}

bool tg_gui_settings_disabled(const tg_gui_state& state, tg_gui_setting setting)
{
    const tg_gui_settings_row& row = tg_gui_settings_row_of(setting);
    // A row without a condition is never greyed. The pause between sounds, for one, is greyed
    // while the sound is off.
    return row.matters != nullptr && !row.matters(state);
}

tg_display_text<48> tg_gui_settings_value(const tg_gui_state& state, tg_gui_setting setting)
{
    const tg_gui_settings_row& row = tg_gui_settings_row_of(setting);
    // The function comes before the option, or the sticker line would be ticked from its option
    // alone.
    if (row.value != nullptr)
        return row.value(state);
    // An option is a pointer to a member of one of several types, and get_if gives null for the
    // types it isn't. The two kinds of switches are tried in turn.
    if (const auto* const option = std::get_if<bool tg_gui_options::*>(&row.option))
        return value_text(switched(state.options.*(*option)));
    if (const auto* const option = std::get_if<tg_gui_option tg_gui_options::*>(&row.option))
        return value_text(switched(bool(state.options.*(*option))));
    // Actions without a value end here, and so would an option that is neither kind of switch,
    // such as a path without a value function.
    return {};
}

void tg_gui_settings_show(tg_gui_state& state, bool on)
{
    constexpr std::int32_t first_setting = 1;
    // Clears the scroll place and what the last paint noted, on closing as well as on opening.
    state.settings = {};
    state.settings.shown = on;
    state.settings.selected = first_setting;
    const std::optional<tg_charset> choice = tg_locale_charset_choice();
    // Taken afresh at each opening, so that the character set line starts from the locale's
    // choice. Closing leaves the option alone.
    if (on)
        state.options.charset = choice ? static_cast<std::int32_t>(*choice) : tg_gui_none;
}

tg_gui_setting tg_gui_settings_selected(const tg_gui_state& state)
{
    // Gives none while the page is hidden, and also when the selection rests on a heading, as it
    // can after paging.
    return state.settings.shown && is_setting(state.settings.selected) ? line_at(state.settings.selected).setting
                                                                       : none;
}

bool tg_gui_settings_move(tg_gui_state& state, std::int32_t direction)
{
    if (!state.settings.shown || direction == 0)
        return false;
    const std::int32_t step = direction > 0 ? 1 : -1;
    for (std::int32_t line = state.settings.selected + step; line >= 0 && line < line_count; line += step)
        if (is_setting(line)) {
            state.settings.selected = line;
            return true;
        }
    return false;
}

bool tg_gui_settings_page(tg_gui_state& state, std::int32_t direction)
{
    tg_gui_settings_page_state& page = state.settings;
    // The highest line that can stand at the top with the page still full. Zero or less means that
    // all lines fit and there is nowhere to go.
    const std::int32_t last_top = line_count - page.visible;
    if (!page.shown || page.visible <= 0 || last_top <= 0)
        return false;
    // Moves by a whole page and stops at the ends. With 32 lines and 12 visible, paging down goes
    // from 0 to 12 to 20. A direction of 0 counts as up.
    const std::int32_t top =
        std::clamp<std::int32_t>(page.top + (direction < 1 ? -page.visible : page.visible), 0, last_top);
    if (top == page.top)
        return false;
    page.top = page.selected = top;
    while (!is_setting(page.selected) && page.selected < top + page.visible - 1)
        ++page.selected;
    return true;
}

// Gives the index of a setting's row, or one of the tg_settings_ values for the other places. It
// measures against the last paint, so the mouse hits what was drawn.
std::int32_t tg_gui_settings_hit(const tg_gui_state& state, std::int32_t x, std::int32_t y)
{
    const tg_gui_settings_page_state& page = state.settings;
    // Without a line height the page hasn't been painted, and the division below would fail.
    if (!page.shown || page.line_height <= 0 || x < page.lines.x || x >= page.lines.right())
        return tg_settings_outside;
    // Only the column is compared for the close button, so it reaches over the full height of the
    // title band.
    if (y < page.lines.y)
        return x >= page.close_button.x && x < page.close_button.right() ? tg_settings_close : tg_settings_title;
    if (y >= page.lines.bottom())
        return tg_settings_footer;
    // With lines from 20 on, each 14 high, a click at 50 is in (50 - 20) / 14 = 2, the third
    // visible line; with 12 at the top, that is row 14.
    const std::int32_t line = (y - page.lines.y) / page.line_height;
    // The space under the last whole line is less than a line high but still within the rectangle,
    // and gives nothing, as headings do.
    return line < page.visible && is_setting(page.top + line) ? page.top + line : tg_settings_nothing;
}

namespace {

void scroll_into_view(tg_gui_settings_page_state& page)
{
    if (page.selected < page.top)
        page.top = page.selected - (page.selected > 0 && !is_setting(page.selected - 1) ? 1 : 0);
    else if (page.selected >= page.top + page.visible)
        page.top = page.selected - page.visible + 1;
    // Also pulls the page down when the window has grown and leaves fewer lines to scroll. The
    // visible count must not exceed line_count, since clamp needs its limits in order; the painter
    // sees to that.
    page.top = std::clamp<std::int32_t>(page.top, 0, line_count - page.visible);
}

void paint_line(const tg_gui_state& state, tg_gui_draw_ops& ops, std::int32_t line, const tg_gui_rect& area)
{
    const tg_gui_settings_row& row = line_at(line);
    const std::int32_t baseline = tg_gui_navigation_baseline(ops, area.y, area.height);
    const char* const label = tg_str(row.text);
    // Headings are done with before any lookup by setting, which for none would find the first
    // heading whichever one is being painted.
    if (row.setting == none) {
        const std::int32_t margin = ops.sized(12);
        tg_gui_draw_clipped(ops, tg_pen_heading, area.x + margin, baseline, label, area.width - 2 * margin);
        return;
    }
    const std::int32_t edge = ops.sized(6);
    const bool is_selected = line == state.settings.selected;
    // The bar goes first, as the text is drawn over it.
    if (is_selected)
        ops.fill_rect(tg_pen_accent, {area.x + edge, area.y, area.width - 2 * edge, area.height});
    // The selection wins over greying, so a greyed row looks like any other while it is selected.
    const std::int32_t pen = is_selected                                    ? tg_pen_on_accent
                             : tg_gui_settings_disabled(state, row.setting) ? tg_pen_dim
                                                                            : tg_pen_text;
    const tg_display_text<48> value = tg_gui_settings_value(state, row.setting);
    const std::int32_t label_x = area.x + ops.sized(22);
    const std::int32_t right = area.right() - ops.sized(16);
    // The value ends at the right margin but leaves the label a least width. Were sized() to give
    // its argument back, an area 300 wide at 0 would have right = 284 and label_x = 22: a value of
    // 96 starts at 188, and one of 260 at 62 instead of 24, clipped to 222.
    const std::int32_t value_x = std::max(right - ops.text_width(value), label_x + ops.sized(40));
    tg_gui_draw_clipped(ops, pen, label_x, baseline, label, value_x - ops.sized(8) - label_x);
    tg_gui_draw_clipped(ops, pen, value_x, baseline, value, right - value_x);
}

}  // namespace

void tg_gui_paint_settings(tg_gui_state& state, tg_gui_draw_ops& ops, std::int32_t sidebar, std::int32_t height)
{
    const std::int32_t narrowest = ops.sized(80);
    tg_gui_settings_page_state& page = state.settings;
    const std::int32_t edge = ops.sized(6);
    const std::int32_t margin = 2 * edge;
    const std::int32_t row_height = tg_gui_font_height(ops) + edge;
    const std::int32_t width = ops.width() - sidebar;
    // The lines lie between the title band and the footer: they end 2 pixels above the last
    // row_height of the page. With a row of 14, an edge of 6 and a height of 220, they start at 20
    // and are 184 high, enough for 13 rows.
    const tg_gui_rect lines{sidebar, row_height + edge, width, height - row_height - 2 - (row_height + edge)};
    // Too small a page draws nothing and leaves the noted places as they were. Past this, at least
    // one line is visible.
    if (width < narrowest || lines.height < row_height)
        return;
    page.lines = lines;
    page.line_height = row_height;
    // Must be set before scroll_into_view, which works with it. The limit keeps paint_line within
    // the table when the window is higher than the page needs.
    page.visible = std::min(lines.height / row_height, line_count);
    scroll_into_view(page);

    // Covers what was there before, so everything else on the page has to come after it.
    ops.fill_rect(tg_pen_page, {sidebar, 0, width, height});
    const std::int32_t title = tg_gui_navigation_baseline(ops, 2, row_height);
    ops.draw_text(tg_pen_text, sidebar + margin, title, tg_str(1390, "Settings"));
    const std::string_view close = tg_str(1391, "Close");
    const std::int32_t close_width = ops.text_width(close) + 2 * ops.sized(8);
    // Noted for the mouse as well as for drawing; tg_gui_settings_hit compares with it.
    page.close_button = {ops.width() - close_width - margin, 1, close_width, row_height};
    ops.fill_rect(tg_pen_accent, page.close_button);
    ops.draw_text(tg_pen_on_accent, page.close_button.x + ops.sized(8), tg_gui_navigation_baseline(ops, 1, row_height),
                  close);
    if (page.top > 0) {
        const std::string_view more = tg_str(1392, "more above");
        // Ends a little to the left of the close button, on the title's baseline.
        ops.draw_text(tg_pen_dim, page.close_button.x - ops.sized(10) - ops.text_width(more), title, more);
    }
    ops.fill_rect(tg_pen_panel, {sidebar + edge, row_height + 2, width - margin, 1});
    for (std::int32_t i = 0; i < page.visible; ++i)
        paint_line(state, ops, page.top + i, {lines.x, lines.y + i * row_height, width, row_height});

    // Drawn in the 2 pixels left free between the lines and the footer.
    ops.fill_rect(tg_pen_panel, {sidebar + edge, lines.bottom(), width - margin, 1});
    // While lines remain below, the hint says so; at the end of the page there is room to name the
    // other keys.
    const char* const hint = page.top < line_count - page.visible
                                 ? tg_str(1393, "more below - Up/Down, SPACE changes")
                                 : tg_str(1394, "Up/Down move, SPACE or a click changes, ESC closes");
    tg_gui_draw_clipped(ops, tg_pen_dim, sidebar + margin,
                        tg_gui_navigation_baseline(ops, height - row_height, row_height), hint, width - 2 * margin);
}
