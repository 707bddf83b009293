#include "tg_gui_settings.hpp"

#include <algorithm>

#include "tg_charset.hpp"
#include "tg_format.hpp"
#include "tg_gui_shown_path.hpp"
#include "tg_locale.hpp"

namespace {

using enum tg_gui_setting;

constexpr auto line_count = static_cast<std::int32_t>(tg_gui_settings_table.size());

const tg_gui_settings_row& line_at(std::int32_t line)
{
    return tg_gui_settings_table[static_cast<std::size_t>(line)];
}

bool is_setting(std::int32_t line)
{
    return line >= 0 && line < line_count && line_at(line).setting != none;
}

const char* switched(bool on)
{
    return on ? "[x]" : "[ ]";
}

tg_display_text<48> named_file(std::string_view path, std::uint32_t text, const char* unless_set)
{
    return tg_display_text<48>(path.empty() ? tg_str(text, unless_set) : tg_gui_shown_name(path).view());
}

const char* notification_mode(tg_notify_mode mode)
{
    switch (mode) {
        case tg_notify_mode::off:
            return tg_str(1379, "< Off >");
        case tg_notify_mode::title:
            return tg_str(1380, "< Count in title >");
        case tg_notify_mode::popup:
            return tg_str(1381, "< Count and pop-up >");
        default:
            return tg_str(1382, "< Pop-up with the text >");
    }
}

tg_display_text<48> pause_text(std::uint32_t seconds)
{
    constexpr std::uint32_t longest = 3600;
    tg_display_text<48> text(seconds == 0 ? tg_str(1379, "< Off >") : tg_str(1383, "< 1 minute >"));
    if (seconds != 0 && seconds != 60)
        tg_format(text, tg_str(1389, "< %lu seconds >"), std::min(seconds, longest));
    return text;
}

const char* cache_text(std::uint32_t megabytes)
{
    if (megabytes == 0)
        return tg_str(1386, "< Unlimited >");
    return megabytes == 10 ? "< 10 MB >" : megabytes == 200 ? "< 200 MB >" : "< 50 MB >";
}

tg_display_text<48> charset_text(std::int32_t choice)
{
    tg_display_text<48> text;
    if (choice < 0)
        tg_format(text, tg_str(2417, "< Auto (%s) >"), tg_charset_name(tg_charset_current()));
    else
        tg_format(text, "< %s >", tg_charset_name(static_cast<tg_charset>(choice)));
    return text;
}

}  // namespace

const std::array<tg_gui_settings_row, 32> tg_gui_settings_table{{
    {1348, "New messages"},
    {1349, "Notifications", notifications},
    {1350, "Beep", beep},
    {1351, "Pause between sounds", pause},
    {1352, "Sound file...", sound_file},
    {1353, "Built-in chime", chime},
    {1354, "Photos and emoji"},
    {1355, "Show inline photos", inline_photos},
    {1356, "Sticker pictures", stickers},
    {1357, "Full-size photos", full_size_photos},
    {1358, "Photo dithering", dithering},
    {1359, "Photo cache limit", cache_limit},
    {1365, "Clear cache...", clear_cache},
    {1366, "Enable emoji", emoji},
    {1367, "Emoticons become emoji", emoticons},
    {1368, "Show avatars", avatars},
    {1438, "Previews in the chat list", previews},
    {1369, "Writing"},
    {1370, "Markdown formatting", markdown},
    {1448, "Show others when I type", typing_notices},
    {1371, "Window and files"},
    {1372, "Use own screen", own_screen},
    {1373, "Download drawer...", download_drawer},
    {1374, "Media player...", media_player},
    {2401, "Language...", language},
    {2416, "Character set", charset},
    {1375, "Check for updates", check_updates},
    {1468, "Install updates by themselves", install_updates},
    {1376, "ARexx"},
    {1377, "ARexx port", arexx_port},
    {1378, "Scripts may send messages", scripts_may_send},
    {1466, "Script for new messages...", news_script},
}};

tg_gui_setting_kind tg_gui_settings_kind(tg_gui_setting setting)
{
    switch (setting) {
        case none:
            return tg_gui_setting_kind::heading;
        case sound_file:
        case chime:
        case clear_cache:
        case download_drawer:
        case media_player:
        case news_script:
        case language:
            return tg_gui_setting_kind::action;
        case notifications:
        case dithering:
        case cache_limit:
        case pause:
        case charset:
            return tg_gui_setting_kind::choice;
        default:
            return tg_gui_setting_kind::toggle;
    }
}

bool tg_gui_settings_disabled(const tg_gui_state& state, tg_gui_setting setting)
{
    const tg_gui_options& options = state.options;
    switch (setting) {
        case emoticons:
            return !options.emoji;
        case pause:
            return !state.notifications.sound_on;
        case stickers:
            return !options.inline_photos;
        case scripts_may_send:
        case news_script:
            return !options.arexx_port;
        case check_updates:
        case language:
            return !options.updates_possible;
        case install_updates:
            return !options.updates_possible || !options.check_updates;
        default:
            return false;
    }
}

tg_display_text<48> tg_gui_settings_value(const tg_gui_state& state, tg_gui_setting setting)
{
    const tg_gui_options& options = state.options;
    const tg_gui_notifications& news = state.notifications;
    const bool checks = options.updates_possible && options.check_updates;
    const auto text = [](std::string_view value) { return tg_display_text<48>(value); };
    switch (setting) {
        case notifications:
            return text(notification_mode(news.mode));
        case beep:
            return text(switched(news.sound_on));
        case pause:
            return pause_text(news.quiet_seconds);
        case sound_file:
            return named_file(news.sound_file, 1387, "(built-in chime)");
        case inline_photos:
            return text(switched(bool(options.inline_photos)));
        case stickers:
            return text(switched(options.stickers && options.webp_available));
        case full_size_photos:
            return text(switched(options.full_size_photos));
        case dithering:
            return text(options.dithering == 1   ? tg_str(1384, "< Light >")
                        : options.dithering == 2 ? tg_str(1379, "< Off >")
                                                 : tg_str(1385, "< Full >"));
        case cache_limit:
            return text(cache_text(options.photo_cache_mb));
        case emoji:
            return text(switched(bool(options.emoji)));
        case emoticons:
            return text(switched(options.emoticons));
        case avatars:
            return text(switched(bool(options.avatars)));
        case previews:
            return text(switched(options.previews));
        case markdown:
            return text(switched(options.markdown));
        case typing_notices:
            return text(switched(options.typing_notices));
        case own_screen:
            return text(switched(options.own_screen));
        case download_drawer:
            return text(tg_gui_shown_path(options.download_drawer));
        case media_player:
            return named_file(options.media_player, 1388, "(the Workbench)");
        case news_script:
            return named_file(options.news_script, 1467, "(none)");
        case arexx_port:
            return text(switched(options.arexx_port));
        case scripts_may_send:
            return text(switched(options.arexx_may_send));
        case check_updates:
            return text(switched(checks));
        case install_updates:
            return text(switched(checks && options.install_updates));
        case language: {
            const std::string_view name = tg_locale_language();
            return text(name.empty() ? tg_str(2402, "English") : name);
        }
        case charset:
            return charset_text(options.charset);
        default:
            return {};
    }
}

void tg_gui_settings_show(tg_gui_state& state, bool on)
{
    constexpr std::int32_t first_setting = 1;
    state.settings = {};
    state.settings.shown = on;
    state.settings.selected = first_setting;
    const std::optional<tg_charset> choice = tg_locale_charset_choice();
    if (on)
        state.options.charset = choice ? static_cast<std::int32_t>(*choice) : tg_gui_none;
}

tg_gui_setting tg_gui_settings_selected(const tg_gui_state& state)
{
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
    const std::int32_t last_top = line_count - page.visible;
    if (!page.shown || page.visible <= 0 || last_top <= 0)
        return false;
    const std::int32_t top =
        std::clamp<std::int32_t>(page.top + (direction < 1 ? -page.visible : page.visible), 0, last_top);
    if (top == page.top)
        return false;
    page.top = page.selected = top;
    while (!is_setting(page.selected) && page.selected < top + page.visible - 1)
        ++page.selected;
    return true;
}

std::int32_t tg_gui_settings_hit(const tg_gui_state& state, std::int32_t x, std::int32_t y)
{
    const tg_gui_settings_page_state& page = state.settings;
    if (!page.shown || page.line_height <= 0 || x < page.lines.x || x >= page.lines.right())
        return tg_settings_outside;
    if (y < page.lines.y)
        return x >= page.close_button.x && x < page.close_button.right() ? tg_settings_close : tg_settings_title;
    if (y >= page.lines.bottom())
        return tg_settings_footer;
    const std::int32_t line = (y - page.lines.y) / page.line_height;
    return line < page.visible && is_setting(page.top + line) ? page.top + line : tg_settings_nothing;
}

namespace {

void scroll_into_view(tg_gui_settings_page_state& page)
{
    if (page.selected < page.top)
        page.top = page.selected - (page.selected > 0 && !is_setting(page.selected - 1) ? 1 : 0);
    else if (page.selected >= page.top + page.visible)
        page.top = page.selected - page.visible + 1;
    page.top = std::clamp<std::int32_t>(page.top, 0, line_count - page.visible);
}

void paint_line(const tg_gui_state& state, tg_gui_draw_ops& ops, std::int32_t line, const tg_gui_rect& area)
{
    const tg_gui_settings_row& row = line_at(line);
    const std::int32_t baseline = tg_gui_navigation_baseline(ops, area.y, area.height);
    const char* const label = tg_str(row.text, row.english);
    if (row.setting == none) {
        tg_gui_draw_clipped(ops, tg_pen_heading, area.x + 12, baseline, label, area.width - 24);
        return;
    }
    const bool is_selected = line == state.settings.selected;
    if (is_selected)
        ops.fill_rect(tg_pen_accent, {area.x + 6, area.y, area.width - 12, area.height});
    const std::int32_t pen = is_selected                                    ? tg_pen_on_accent
                             : tg_gui_settings_disabled(state, row.setting) ? tg_pen_dim
                                                                            : tg_pen_text;
    const tg_display_text<48> value = tg_gui_settings_value(state, row.setting);
    const std::int32_t value_x = std::max(area.right() - ops.text_width(value) - 16, area.x + 62);
    tg_gui_draw_clipped(ops, pen, area.x + 22, baseline, label, value_x - area.x - 30);
    tg_gui_draw_clipped(ops, pen, value_x, baseline, value, area.right() - value_x - 16);
}

}  // namespace

void tg_gui_paint_settings(tg_gui_state& state, tg_gui_draw_ops& ops, std::int32_t sidebar, std::int32_t height)
{
    constexpr std::int32_t narrowest = 80;
    tg_gui_settings_page_state& page = state.settings;
    const std::int32_t row_height = tg_gui_font_height(ops) + 6;
    const std::int32_t width = ops.width() - sidebar;
    const tg_gui_rect lines{sidebar, row_height + 6, width, height - row_height - 2 - (row_height + 6)};
    if (width < narrowest || lines.height < row_height)
        return;
    page.lines = lines;
    page.line_height = row_height;
    page.visible = std::min(lines.height / row_height, line_count);
    scroll_into_view(page);

    ops.fill_rect(tg_pen_page, {sidebar, 0, width, height});
    const std::int32_t title = tg_gui_navigation_baseline(ops, 2, row_height);
    ops.draw_text(tg_pen_text, sidebar + 12, title, tg_str(1390, "Settings"));
    const std::string_view close = tg_str(1391, "Close");
    const std::int32_t close_width = ops.text_width(close) + 16;
    page.close_button = {ops.width() - close_width - 12, 1, close_width, row_height};
    ops.fill_rect(tg_pen_accent, page.close_button);
    ops.draw_text(tg_pen_on_accent, page.close_button.x + 8, tg_gui_navigation_baseline(ops, 1, row_height), close);
    if (page.top > 0) {
        const std::string_view more = tg_str(1392, "more above");
        ops.draw_text(tg_pen_dim, page.close_button.x - 10 - ops.text_width(more), title, more);
    }
    ops.fill_rect(tg_pen_panel, {sidebar + 6, row_height + 2, width - 12, 1});
    for (std::int32_t i = 0; i < page.visible; ++i)
        paint_line(state, ops, page.top + i, {lines.x, lines.y + i * row_height, width, row_height});

    ops.fill_rect(tg_pen_panel, {sidebar + 6, lines.bottom(), width - 12, 1});
    const char* const hint = page.top < line_count - page.visible
                                 ? tg_str(1393, "more below - Up/Down, SPACE changes")
                                 : tg_str(1394, "Up/Down move, SPACE or a click changes, ESC closes");
    tg_gui_draw_clipped(ops, tg_pen_dim, sidebar + 12, tg_gui_navigation_baseline(ops, height - row_height, row_height),
                        hint, width - 24);
}
