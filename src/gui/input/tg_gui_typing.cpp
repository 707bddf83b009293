/*
 * Works on the text being typed: it puts in emoji from the picker, turns typed emoticons into
 * emoji and back, and finds and walks through mentions; it also prepares text for a requester. An
 * emoji is known by its index in the sheet, in the recent list and its file as well, and is
 * encoded when it enters the text. Changes to the text go through tg_gui_composer_replace, and the
 * caret is moved once that has succeeded. The picker's grid is worked out anew for each action,
 * because the recent ones take up cells before the sheet.
 */
#include "tg_gui_typing.hpp"

#include <algorithm>

#include "tg_file.hpp"
#include "tg_format.hpp"
#include "tg_gui_editing.hpp"
#include "tg_gui_text.hpp"
#include "tg_scan.hpp"

namespace {

constexpr const char* recent_file = "data/telegram-emoji-recent.txt";
constexpr std::size_t most_recent = 12;

struct emoticon {
    std::string_view text;
    char32_t code_point;
};
// Compared as whole words and by exact case, so each spelling needs an entry of its own. The order
// doesn't matter.
constexpr std::array emoticons{
    emoticon{":)", 0x1F642},  emoticon{":-)", 0x1F642}, emoticon{":D", 0x1F603},  emoticon{":-D", 0x1F603},
    emoticon{";)", 0x1F609},  emoticon{";-)", 0x1F609}, emoticon{":P", 0x1F61B},  emoticon{":-P", 0x1F61B},
    emoticon{":p", 0x1F61B},  emoticon{":-p", 0x1F61B}, emoticon{":(", 0x1F641},  emoticon{":-(", 0x1F641},
    emoticon{":'(", 0x1F622}, emoticon{":O", 0x1F62E},  emoticon{":-O", 0x1F62E}, emoticon{":o", 0x1F62E},
    emoticon{":-o", 0x1F62E}, emoticon{":*", 0x1F618},  emoticon{":-*", 0x1F618}, emoticon{"<3", 0x2764},
    emoticon{"xD", 0x1F606},  emoticon{"XD", 0x1F606},
};

bool is_blank(char letter)
{
    return letter == ' ' || letter == '\t' || letter == '\n';
}

void save_recent(const tg_gui_emoji_picker& emoji)
{
    // Large enough for a full list: twelve indices of up to five digits, each with its line break,
    // take 72 bytes.
    tg_plain_text<128> lines;
    for (const std::uint16_t index : emoji.recent) {
        tg_plain_text<8> line;
        tg_format(line, "%u\n", index);
        lines.append(line);
    }
    // Nothing is lost but a little comfort.
    (void)tg_file_write_text(recent_file, lines);
}

void remember(tg_gui_emoji_picker& emoji, std::uint32_t index)
{
    // An emoji that is in the list already moves to the front instead of appearing twice. The
    // oldest one has to go only when nothing was erased and the list is full.
    if (std::erase(emoji.recent, index) == 0 && emoji.recent.size() == most_recent)
        emoji.recent.pop_back();
    emoji.recent.insert(emoji.recent.begin(), static_cast<std::uint16_t>(index));
    save_recent(emoji);
}

}  // namespace

void tg_gui_emoji_open(tg_gui_state& state)
{
    if (!state.options.emoji)
        return;
    // Read when there is nothing in memory; a list that has entries is kept, as each pick writes
    // it to the file.
    if (state.emoji.recent.empty())
        tg_gui_emoji_recent_load(state);
    tg_gui_give_keys(state, tg_gui_keys::composer);
    state.emoji.open = true;
    state.emoji.selected = state.emoji.top = 0;
    state.emoji.by_keyboard = false;
    state.mentions.open = false;
    state.mentions.count = 0;
}

void tg_gui_emoji_close(tg_gui_state& state)
{
    state.emoji.open = false;
}

void tg_gui_emoji_scroll(tg_gui_state& state, tg_gui_draw_ops& ops, std::int32_t rows)
{
    // The first call gives the top row in effect, the second brings the moved one back into range.
    // Storing that keeps steps beyond the end from adding up.
    state.emoji.top = tg_gui_emoji_geometry(state, ops).top + rows;
    state.emoji.top = tg_gui_emoji_geometry(state, ops).top;
}

void tg_gui_emoji_move(tg_gui_state& state, tg_gui_draw_ops& ops, std::int32_t across, std::int32_t down)
{
    tg_gui_emoji_picker& emoji = state.emoji;
    // After opening or a pick, the first arrow key just switches to the keyboard and leaves the
    // selection where it is.
    if (!state.options.emoji || !emoji.open || !std::exchange(emoji.by_keyboard, true))
        return;
    const tg_gui_emoji_grid grid = tg_gui_emoji_geometry(state, ops);
    // Negative among the recent ones, which take the first cells.
    const std::int32_t in_sheet = emoji.selected - grid.recent;
    std::int32_t target = emoji.selected + across;
    // Crossing between the two parts keeps the column where it can. With 5 recent ones and 10
    // columns, down from cell 3 leads to cell 8, in the sheet's first row; up from cell 12, in
    // column 7, leads to cell 4, the last recent one. Within the sheet, a step is a whole row of
    // cells.
    if (in_sheet < 0 && down > 0)
        target = grid.recent + emoji.selected;
    else if (in_sheet >= 0 && in_sheet < grid.columns && down < 0)
        target = grid.recent > 0 ? std::min(in_sheet, grid.recent - 1) : emoji.selected;
    else if (in_sheet >= 0 && in_sheet + down * grid.columns >= 0)
        target += down * grid.columns;
    emoji.selected = std::clamp<std::int32_t>(target, 0, grid.cells - 1);
    const std::int32_t row = grid.row_of(emoji.selected);
    // Scrolls no further than it takes to show the row: with 4 rows in view and row 9 selected,
    // the top is kept between 6 and 9.
    emoji.top = std::clamp(grid.top, row - grid.rows + 1, row);
}

bool tg_gui_emoji_pick(tg_gui_state& state, tg_gui_draw_ops& ops)
{
    tg_gui_emoji_picker& emoji = state.emoji;
    if (!state.options.emoji || !emoji.open)
        return false;
    const tg_gui_emoji_grid grid = tg_gui_emoji_geometry(state, ops);
    if (emoji.selected < 0 || emoji.selected >= grid.cells)
        return false;
    // Noted before remember() changes the order and perhaps the number of recent ones.
    const bool was_recent = emoji.selected < grid.recent;
    const std::uint32_t index = tg_gui_emoji_in_cell(state, grid, emoji.selected);
    if (!tg_gui_composer_insert_emoji(state, index))
        return false;
    remember(emoji, index);
    // The row of recent ones may have grown.
    const tg_gui_emoji_grid now = tg_gui_emoji_geometry(state, ops);
    // A recent one has moved to the front, and the selection follows it. In the sheet, the cell
    // shifts when the recent ones grow: index 40 goes from cell 45 to 46 as five become six.
    emoji.selected = was_recent ? 0 : now.recent + static_cast<std::int32_t>(index);
    emoji.by_keyboard = false;
    return true;
}

void tg_gui_emoji_recent_load(tg_gui_state& state)
{
    tg_gui_emoji_picker& emoji = state.emoji;
    emoji.recent.clear();
    tg_plain_text<256> text;
    (void)tg_file_read_text(recent_file, text);
    std::string_view rest = text;
    std::uint32_t index = 0;
    // Lines without a number, or with one beyond the sheet, are passed over and don't count
    // towards the twelve.
    for (std::string_view line; emoji.recent.size() < most_recent && tg_take_line(rest, line);)
        if (tg_take_fields(line, index) == 1 && index < tg_emoji_sheet_codepoints.size())
            emoji.recent.push_back(static_cast<std::uint16_t>(index));
}

bool tg_gui_composer_insert_emoji(tg_gui_state& state, std::uint32_t sheet_index)
{
    const auto code = tg_gui_emoji_encode(sheet_index);
    if (!state.options.emoji || !code ||
        !tg_gui_composer_replace(state.composer, tg_gui_composer_caret(state.composer), 0,
                                 {code->data(), code->size()}))
        return false;
    // The replacement leaves the caret before the new characters, so their length is added here.
    state.composer.caret = static_cast<std::int32_t>(tg_gui_composer_caret(state.composer) + code->size());
    return true;
}

bool tg_gui_composer_emoticon(tg_gui_state& state)
{
    tg_gui_composer& composer = state.composer;
    if (!state.options.emoji || !state.options.emoticons)
        return false;
    const std::size_t caret = tg_gui_composer_caret(composer);
    std::size_t start = caret;
    // The emoticon has to be the whole word before the caret: "xD" is replaced, but not the end of
    // "maxD".
    while (start > 0 && !is_blank(composer.text.view()[start - 1]))
        --start;
    // A longer word may not fit in here; the search therefore compares the length in the text as
    // well.
    const tg_plain_text<8> word(composer.text.view().substr(start, caret - start));
    const auto* const found = std::ranges::find_if(
        emoticons, [&](const emoticon& each) { return each.text.size() == caret - start && word == each.text; });
    const auto index = found != emoticons.end() ? tg_gui_emoji_index_of(found->code_point) : std::nullopt;
    const auto code = index ? tg_gui_emoji_encode(*index) : std::nullopt;
    if (!code || !tg_gui_composer_replace(composer, start, caret - start, {code->data(), code->size()}))
        return false;
    // Kept for tg_gui_composer_emoticon_undo, which needs the typed letters and their place to put
    // them back.
    composer.emoticon = word;
    composer.emoticon_position = static_cast<std::int32_t>(start);
    composer.caret = static_cast<std::int32_t>(start + code->size());
    return true;
}

bool tg_gui_composer_emoticon_undo(tg_gui_state& state)
{
    tg_gui_composer& composer = state.composer;
    // The position is used up whatever comes of it, so a second call in a row finds nothing to
    // undo.
    const std::int32_t position = std::exchange(composer.emoticon_position, tg_gui_none);
    const auto start = static_cast<std::size_t>(std::max<std::int32_t>(position, 0));
    // The length of an encoded emoji. If the unit at that place has another length, the text has
    // changed since, and it is left alone.
    constexpr std::size_t code = 2;
    if (position < 0 || composer.emoticon.size() < 2 || tg_gui_text_unit_len(composer.text, start) != code ||
        !tg_gui_composer_replace(composer, start, code, composer.emoticon))
        return false;
    // A caret behind the emoji moves along with the text: ":-)" takes 3 bytes instead of 2, so 12
    // becomes 13. One further ahead stays.
    if (composer.caret >= position + static_cast<std::int32_t>(code))
        composer.caret += static_cast<std::int32_t>(composer.emoticon.size() - code);
    return true;
}

std::optional<tg_gui_mention_word> tg_gui_mention_token(std::string_view text, std::size_t caret)
{
    const std::string_view before = text.substr(0, caret);
    // Stops at the nearest sign or blank before the caret; a blank means that this word has no
    // sign. The sign must also open the word: "me@home" gives nothing, while "hi @an" with the
    // caret at its end gives place 3 and "an".
    const std::size_t sign = before.find_last_of("@ \t\n");
    if (sign == before.npos || before[sign] != '@' || (sign > 0 && !is_blank(before[sign - 1])))
        return std::nullopt;
    return tg_gui_mention_word{sign, before.substr(sign + 1)};
}

bool tg_gui_mention_move(tg_gui_state& state, std::int32_t step, bool wrap)
{
    tg_gui_mentions& mentions = state.mentions;
    if (!mentions.open || mentions.count <= 0 || step == 0)
        return false;
    const std::int32_t last = mentions.count - 1;
    std::int32_t target = mentions.selected + step;
    // With `wrap`, a step beyond one end comes out at the other: from 0 back to 4 in a list of
    // five. Without it, the selection stops at the end it ran into.
    if (target < 0 || target > last)
        target = (target < 0) == wrap ? last : 0;
    return std::exchange(mentions.selected, target) != target;
}

std::int32_t tg_gui_mention_click(const tg_gui_state& state, tg_gui_draw_ops& ops, std::int32_t x, std::int32_t y)
{
    const std::optional<tg_gui_mention_list> list = tg_gui_mention_layout(state, ops);
    if (!list)
        return tg_gui_none;
    // The area's first 2 pixels belong to no row. With `top` at 3 and rows of 18 pixels, a click
    // 40 pixels down is on entry 5.
    const tg_gui_rect rows{list->area.x, list->area.y + 2, list->area.width, list->visible * list->row_height};
    return rows.contains(x, y) ? list->top + (y - rows.y) / list->row_height : tg_gui_none;
}

tg_plain_text<4096> tg_gui_requester_text(std::string_view text, std::int32_t most_lines)
{
    constexpr std::string_view more = "...\n";
    tg_plain_text<4096> safe;
    std::int32_t lines = 0;
    for (std::size_t place = 0; place < text.size(); place += tg_gui_text_unit_len(text, place)) {
        // Markers are left out, and an emoji is replaced by text as a whole, since the loop goes
        // on by units and not by bytes.
        const auto emoji = tg_gui_emoji_pair_at(text, place);
        const std::string_view piece = tg_is_marker(text[place]) ? std::string_view()
                                       : emoji                   ? tg_gui_session_emoji_text(*emoji)
                                                                 : text.substr(place, 1);
        const std::size_t room = safe.capacity() - safe.size();
        // Line breaks are counted here, and one that ends the text cuts nothing off. With 2 lines
        // at most, "a\nb\n" stays whole, while "a\nb\nc" becomes "a\nb\n...\n".
        const bool is_over = text[place] == '\n' && ++lines >= most_lines && place + 1 < text.size();
        // A piece is taken when the dots would still fit behind it, so a text that is too long can
        // be marked as cut.
        if (is_over || piece.size() + more.size() > room) {
            if (is_over)
                safe.append("\n");
            safe.append(more);
            break;
        }
        safe.append(piece);
    }
    return safe;
}
