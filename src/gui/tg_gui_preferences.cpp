/*
 * Reads and writes small settings files, and works out the settings and sizes that depend on the
 * display. Loading is lenient: lines with unknown keys are passed over, and values that aren't
 * understood fall back to a usual one. Options that the user hasn't chosen are settled by the kind
 * of display, once; the setters mark theirs as settled, so that a later resolve leaves them alone.
 * The size functions at the end build on each other, and line height and ascent have to agree on
 * the room that emoji need.
 */
#include "tg_gui_preferences.hpp"

#include <algorithm>

#include "tg_charset.hpp"
#include "tg_file.hpp"
#include "tg_format.hpp"
#include "tg_scan.hpp"

namespace {

constexpr std::int32_t smallest_emoji = 16;
constexpr std::int32_t unless_known = 8;

const char* word_of(bool on)
{
    return on ? "on" : "off";
}

// The beginning of a small file. Anything longer isn't ours.
tg_plain_text<512> text_of(const char* path)
{
    tg_plain_text<512> text;
    (void)tg_file_read_text(path, text);
    return text;
}

// Only "on" and "off" are a choice. Anything else, such as "auto" or an empty line, counts as on
// but not chosen. The view is a copy, so the caller's place in the text doesn't move.
tg_gui_choice choice_in(std::string_view text)
{
    std::string_view line;
    (void)tg_take_line(text, line);
    const bool is_off = tg_ascii_same(line, "off");
    return {!is_off, is_off || tg_ascii_same(line, "on")};
}

const char* choice_word(const tg_gui_choice& choice)
{
    return choice.chosen ? word_of(choice.on) : "auto";
}

// Without a path nothing is written, and the answer is false.
bool save(const char* path, std::string_view text)
{
    return path != nullptr && *path != '\0' && tg_file_write_text(path, text) == tg_file_status::ok;
}

// Two letters decide, so "light" is 1, "off" is 2, and "full" or anything unknown is 0. The words
// that are saved stand in the same order.
std::int32_t dithering_of(std::string_view word)
{
    const auto begins = [word](std::string_view letters) {
        return word.size() >= 2 && tg_ascii_same(word.substr(0, 2), letters);
    };
    return begins("li") ? 1 : begins("of") ? 2 : 0;
}

// 0 means no limit, and only the word "unlimited" leads to it. A number other than 10 or 200
// becomes 50, also "75" and "0".
std::uint32_t cache_of(std::string_view word)
{
    constexpr std::uint32_t usual = 50;
    if (word == "unlimited")
        return 0;
    const std::uint32_t megabytes = tg_parse_decimal_ulong(word).value_or(usual);
    return megabytes == 10 || megabytes == 200 ? megabytes : usual;
}

// Some characters would end the quotes, or begin something else.
bool is_plain(std::string_view name)
{
    return !name.empty() && name.find_first_of("\r\n\"*`") == name.npos;
}

// The first call decides and later ones change nothing. A chosen value is kept, but brought to 0
// or 1.
void settle(tg_gui_option& option, bool by_display)
{
    if (std::exchange(option.resolved, true))
        return;
    option.value = (option.chosen ? option.value != 0 : by_display) ? 1 : 0;
}

// What agrees with the display's default isn't counted as chosen: on a capable display "on" stays
// unchosen and "off" is chosen. While the display is unknown there is no default to compare with,
// so either is a choice.
void choose(tg_gui_option& option, bool on, tg_gui_display_class display)
{
    option.value = on ? 1 : 0;
    option.chosen = display == tg_gui_display_class::unknown || on != (display == tg_gui_display_class::capable);
    option.resolved = true;
}

}  // namespace

tg_gui_choice tg_gui_choice_load(const char* path)
{
    return choice_in(text_of(path));
}

bool tg_gui_choice_save(const char* path, const tg_gui_choice& choice)
{
    tg_plain_text<8> text(choice_word(choice));
    text.append("\n");
    return save(path, text);
}

tg_gui_photo_preferences tg_gui_photo_preferences_load(const char* path)
{
    const tg_plain_text<512> text = text_of(path);
    tg_gui_photo_preferences found;
    found.inline_photos = choice_in(text);
    // The loop starts again at the first line, which holds the choice and matches none of the
    // keys. The others may come in any order; a missing one keeps its default, and of repeated
    // ones the last counts.
    std::string_view rest = text;
    for (std::string_view line; tg_take_line(rest, line);) {
        if (tg_take_piece(line, "dither="))
            found.dithering = dithering_of(line);
        else if (tg_take_piece(line, "cache_limit="))
            found.cache_megabytes = cache_of(line);
        else if (tg_take_piece(line, "full_size="))
            found.full_size = tg_ascii_same(line, "on");
    }
    return found;
}

bool tg_gui_photo_preferences_save(const char* path, const tg_gui_photo_preferences& preferences)
{
    constexpr std::array<const char*, 3> dithering{"full", "light", "off"};
    tg_plain_text<16> limit("unlimited");
    // A written "0" would be read back as 50, so no limit needs its word.
    if (preferences.cache_megabytes != 0)
        tg_format(limit, "%lu", preferences.cache_megabytes);
    tg_plain_text<128> text;
    // The clamp keeps a dithering value outside 0 to 2 from reaching past the three words.
    tg_format(text, "%s\ndither=%s\ncache_limit=%s\nfull_size=%s\n", choice_word(preferences.inline_photos),
              dithering[static_cast<std::size_t>(std::clamp<std::int32_t>(preferences.dithering, 0, 2))], limit,
              word_of(preferences.full_size));
    return save(path, text);
}

tg_gui_arexx_preferences tg_gui_arexx_preferences_load(const char* path)
{
    const tg_plain_text<512> text = text_of(path);
    tg_gui_arexx_preferences found;
    std::string_view rest = text;
    for (std::string_view line; tg_take_line(rest, line);) {
        // The two lean opposite ways: the port stays on unless its value begins with "off", while
        // sending needs exactly "on".
        if (tg_take_piece(line, "port="))
            found.port = !line.starts_with("off");
        else if (tg_take_piece(line, "send="))
            found.may_send = line == "on";
    }
    return found;
}

bool tg_gui_arexx_preferences_save(const char* path, const tg_gui_arexx_preferences& preferences)
{
    tg_plain_text<32> text;
    tg_format(text, "port=%s\nsend=%s\n", word_of(preferences.port), word_of(preferences.may_send));
    return save(path, text);
}

tg_plain_text<256> tg_gui_player_load(const char* path)
{
    const tg_plain_text<512> text = text_of(path);
    std::string_view rest = text;
    std::string_view line;
    (void)tg_take_line(rest, line);
    // For a line of nothing but spaces, `npos + 1` is 0 and the result is empty.
    return tg_plain_text<256>(line.substr(0, line.find_last_not_of(' ') + 1));
}

bool tg_gui_player_save(const char* path, std::string_view program)
{
    // No program means no file. If removing fails because there was none, that is a success as
    // well.
    if (program.empty())
        return tg_file_remove(path) || !tg_file_is_readable(path);
    // What would be cut off when it is read again names another program.
    tg_plain_text<257> line;
    // The buffer has one byte more than `tg_gui_player_load` returns, for the line end. If either
    // part doesn't fit, nothing is written.
    return line.append(program) && line.append("\n") && save(path, line);
}

std::optional<tg_plain_text<1024>> tg_gui_player_command(std::string_view player, std::string_view file)
{
    tg_plain_text<1024> command;
    // Four quotes and the space between the names. The length is checked before formatting, since
    // a command cut short would lose its closing quote.
    constexpr std::size_t around = 5;
    if (!is_plain(player) || !is_plain(file) || player.size() + file.size() + around > command.capacity())
        return std::nullopt;
    tg_format(command, "\"%s\" \"%s\"", player, file);
    return command;
}

void tg_gui_graphics_preferences_resolve(tg_gui_state& state, bool true_colour)
{
    tg_gui_options& options = state.options;
    if (options.display == tg_gui_display_class::unknown)
        options.display = true_colour ? tg_gui_display_class::capable : tg_gui_display_class::limited;
    // These go by `true_colour` itself, not by `options.display`, which may have been known
    // before.
    for (tg_gui_option* const option : {&options.inline_photos, &options.emoji, &options.avatars})
        settle(*option, true_colour);
    // Stickers are small enough for any screen.
    if (options.sticker_display == tg_gui_display_class::unknown)
        options.sticker_display = tg_gui_display_class::capable;
    // The sticker display has to be known by now, or unchosen stickers would be settled as off.
    settle(options.stickers, options.sticker_display == tg_gui_display_class::capable);

    tg_gui_notifications& news = state.notifications;
    // The exchange stands first, so that the mode counts as resolved even when the user has chosen
    // it.
    if (!std::exchange(news.mode_resolved, true) && !news.mode_chosen)
        news.mode = true_colour ? tg_notify_mode::popup_with_text : tg_notify_mode::title;
    // Only after `settle` is it certain whether there are emoji to pick from.
    if (!options.emoji)
        state.emoji.open = false;
}

void tg_gui_set_inline_photos(tg_gui_state& state, bool on)
{
    choose(state.options.inline_photos, on, state.options.display);
}

void tg_gui_set_emoji_enabled(tg_gui_state& state, bool on)
{
    choose(state.options.emoji, on, state.options.display);
    // Switching emoji off closes the picker, but switching them on doesn't open it.
    state.emoji.open = state.emoji.open && on;
}

void tg_gui_set_avatars_enabled(tg_gui_state& state, bool on)
{
    choose(state.options.avatars, on, state.options.display);
}

void tg_gui_set_stickers(tg_gui_state& state, bool on)
{
    choose(state.options.stickers, on, state.options.sticker_display);
}

// True stands for stickers being off, and without `webp_available` it is true whatever the option
// says.
bool tg_gui_stickers_pressed(const tg_gui_state& state)
{
    return !state.options.webp_available || !state.options.stickers;
}

// 0 when emoji are off. Otherwise they are as high as the font but at least 16: a font of 11 gives
// 16, one of 20 gives 20.
std::int32_t tg_gui_emoji_inline_size(const tg_gui_state& state, std::int32_t font_height)
{
    return state.options.emoji ? std::max(font_height > 0 ? font_height : unless_known, smallest_emoji) : 0;
}

std::int32_t tg_gui_font_line_height(const tg_gui_state& state, std::int32_t font_height)
{
    const std::int32_t font = font_height > 0 ? font_height : unless_known;
    // A font of 11 gives 16 + 2 = 18 with emoji and 13 without.
    return std::max(font, tg_gui_emoji_inline_size(state, font)) + tg_gui_sized(2, font);
}

std::int32_t tg_gui_font_cell_ascent(const tg_gui_state& state, std::int32_t font_height, std::int32_t ascent)
{
    const std::int32_t font = font_height > 0 ? font_height : unless_known;
    // Half of what an emoji is higher than the font goes above the letters, to centre them: (16 -
    // 11) / 2 = 2. With emoji off the difference is negative, and the maximum makes it 0.
    const std::int32_t above = std::max<std::int32_t>(tg_gui_emoji_inline_size(state, font) - font, 0) / 2;
    // An ascent that is missing or larger than the font is replaced by the font's height.
    return (ascent > 0 && ascent <= font ? ascent : font) + above;
}

std::int32_t tg_gui_popup_font_size(std::int32_t font_height, std::int32_t screen_height)
{
    const std::int32_t part = screen_height * 19 / 1000;
    if (font_height == 0)
        return std::clamp<std::int32_t>(part, 10, 16);
    // At least a quarter larger than the font, rounded up, but the upper limit wins: on 1080 lines
    // `part` is 20, so a font of 11 gives 20, while one of 8 stops at 16. A font of 40 stays at
    // 40.
    return std::min(std::max(part, font_height + (font_height + 3) / 4), std::min<std::int32_t>(2 * font_height, 40));
}
