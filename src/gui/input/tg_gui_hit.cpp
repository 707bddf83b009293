/*
 * Turns a point of the window into the thing painted there, and a click or a step up or down into
 * a place for the caret. tg_gui_hit_test asks the popups first, then divides the window into
 * status line, sidebar, transcript and composer, and hands the point to the helper for that part.
 * The helpers aim at stored layouts and look up what stood there in the lists as they are now,
 * since rows may have moved in between. Nothing here changes the state, and an index in a hit is
 * good until its list changes.
 */
#include "tg_gui_hit.hpp"

#include <algorithm>

#include "tg_gui_composer.hpp"
#include "tg_gui_sidebar.hpp"
#include "tg_gui_text.hpp"

namespace {

using place = tg_gui_hit::place;

// The right edge is outside, so two buttons that touch don't share a pixel. The height is not
// looked at.
bool spans(const tg_gui_rect& area, std::int32_t x)
{
    return x >= area.x && x < area.right();
}

// The boundary between two characters that is nearest to a point, in pixels from the text's start.
std::size_t caret_at(tg_gui_draw_ops& ops, std::string_view text, std::int32_t x)
{
    std::int32_t before = 0;
    for (std::size_t at = 0; at < text.size();) {
        const std::size_t next = at + tg_gui_text_unit_len(text, at);
        const std::int32_t behind = ops.text_width(text.substr(0, next));
        // Compares with the middle of the unit, rounded up. For one from 10 to 17 pixels that is
        // 14: x = 13 gives the boundary before it, x = 14 goes on to the next unit. A negative x
        // gives 0.
        if (x < (before + behind + 1) / 2)
            return at;
        before = behind;
        at = next;
    }
    return text.size();
}

tg_gui_hit in_sidebar(const tg_gui_state& state, tg_gui_draw_ops& ops, std::int32_t y)
{
    const tg_gui_sidebar_layout& layout = state.former.empty() ? state.sidebar.layout : state.former.front().sidebar;
    // The bands are tested downwards, so each test relies on y being below the band before it. A
    // band whose lower edge equals the one above it can't be hit.
    if (y < tg_gui_search_box_h(ops))
        return {place::search_box};
    if (y < layout.archive_band)
        return {place::folder_band};
    if (y < layout.top)
        return {place::archive_band};
    const auto line = static_cast<std::size_t>((y - layout.top) / tg_gui_chat_row_h(ops));
    const std::int32_t row = line < layout.rows.size() ? state.chats.place_of(layout.rows[line]) : tg_gui_none;
    return row != tg_gui_none ? tg_gui_hit{place::chat, row} : tg_gui_hit{};
}

tg_gui_hit in_composer(const tg_gui_state& state, tg_gui_draw_ops& ops, const tg_gui_rect& box, std::int32_t x,
                       std::int32_t y)
{
    // While messages are picked, their buttons take over the whole area: the text can't be hit,
    // nor the space between the buttons.
    if (tg_gui_picked_count(state) > 0) {
        const tg_gui_picking& picking = state.picking;
        return spans(picking.forward_button, x)  ? tg_gui_hit{place::pick_forward}
               : spans(picking.delete_button, x) ? tg_gui_hit{place::pick_delete}
               : spans(picking.cancel_button, x) ? tg_gui_hit{place::pick_cancel}
                                                 : tg_gui_hit{};
    }
    if (y < box.y)
        return {x >= tg_gui_reply_close_x(ops) ? place::reply_close : place::composer};
    const std::int32_t send = tg_gui_send_button_x(ops);
    const std::int32_t icon = tg_gui_composer_icon_w(ops);
    // One icon wide, straight left of the send button: with send at 500 and icons of 24, x from
    // 476 to 499. Without the option, these pixels go on to the tests below.
    if (state.options.emoji && x >= send - icon && x < send)
        return {place::emoji_button};
    if (x >= box.x && x < box.x + icon)
        return {place::attach_button};
    return {x >= send ? place::send_button : place::composer};
}

tg_gui_hit in_transcript(const tg_gui_state& state, std::int32_t x, std::int32_t y)
{
    const tg_gui_transcript_layout& layout = tg_gui_aimed_layout(state);
    if (y < layout.top)
        return {};
    const std::span painted(layout.placed);
    std::size_t line = painted.size();
    // Searches upwards for the lowest message that starts at or above y, so a gap below a message
    // counts as part of it. `line` ends one past the match, and 0 means that y is above them all.
    while (line > 0 && y < painted[line - 1].top)
        --line;
    if (line-- == 0)
        return {};
    // A demonstration's messages have no ids, and stay where they are.
    const std::span rows = state.messages.rows();
    // The same place is tried first, as a search for the id 0 couldn't tell such rows apart. For
    // the others it saves the search while no rows have come or gone.
    const bool has_stayed = line < rows.size() && rows[line].id == painted[line].id;
    const std::int32_t index = has_stayed ? static_cast<std::int32_t>(line) : state.messages.place_of(painted[line].id);
    const tg_gui_message_row* const row = state.messages.at(index);
    if (row == nullptr)
        return {};
    // Comes before the check for service messages and missing ids, so a picture can be hit where
    // the rest of its message can't.
    if (painted[line].picture.contains(x, y))
        return {place::photo, index};
    return row->service || row->id == 0 ? tg_gui_hit{} : tg_gui_hit{place::message, index};
}

tg_gui_hit in_popup(const tg_gui_state& state, tg_gui_draw_ops& ops, std::int32_t x, std::int32_t y)
{
    if (state.options.emoji && state.emoji.open) {
        const tg_gui_emoji_grid grid = tg_gui_emoji_geometry(state, ops);
        for (std::int32_t i = 0; i < grid.cells; ++i)
            if (grid.shows(i) && grid.place_of(i).contains(x, y))
                return {place::emoji, i};
        // Widened by one, so that a click on the edge stays with the popup and doesn't reach what
        // is painted beneath it.
        if (grid.area.widened(1).contains(x, y))
            return {place::popup};
    }
    const std::optional<tg_gui_mention_list> list = tg_gui_mention_layout(state, ops);
    return list && list->area.widened(1).contains(x, y) ? tg_gui_hit{place::popup} : tg_gui_hit{};
}

}  // namespace

std::int32_t tg_gui_row_seen_at(const tg_gui_state& state, std::int32_t place)
{
    const tg_gui_sidebar_layout& layout = state.sidebar.layout;
    const std::int32_t line = place - layout.first;
    const bool was_in_view = line >= 0 && line < std::ssize(layout.rows);
    return was_in_view ? state.chats.place_of(layout.rows[static_cast<std::size_t>(line)]) : place;
}

tg_gui_hit tg_gui_hit_test(const tg_gui_state& state, tg_gui_draw_ops& ops, std::int32_t x, std::int32_t y)
{
    // Negative coordinates have to stop here: a negative x would pass for the sidebar, and a
    // negative y there for the search box.
    if (ops.width() < 1 || ops.height() < 1 || ops.line_height() < 1 || x < 0 || y < 0)
        return {};
    if (const tg_gui_hit hit = in_popup(state, ops, x, y); hit.what != place::nothing)
        return hit;
    const std::int32_t bottom = ops.height() - tg_gui_status_h(ops);
    if (y >= bottom)
        return {};
    if (x < tg_gui_sidebar_w(ops))
        return in_sidebar(state, ops, y);
    // Counted up from the status line: in a window of 600 with a status line of 20 and an area of
    // 80, the transcript ends at 500.
    const std::int32_t composer = bottom - state.composer.area_height;
    if (y < composer)
        return in_transcript(state, x, y);
    return y < bottom - tg_gui_composer_gap(ops) ? in_composer(state, ops, tg_gui_composer_box(state, ops), x, y)
                                                 : tg_gui_hit{};
}

bool tg_gui_has_menu(const tg_gui_state& state, const tg_gui_hit& hit)
{
    // The index is used without another check, so the hit has to be from the lists as they are
    // now.
    if (hit.what == place::chat) {
        using enum tg_row_kind;
        const tg_row_kind kind = state.chats.at(hit.index)->kind;
        const bool is_chat = kind == chat || kind == saved_messages;
        return kind == topic || kind == person || (is_chat && state.sidebar.lists_chats());
    }
    if (hit.what != place::message && hit.what != place::photo)
        return false;
    const tg_gui_message_row& message = *state.messages.at(hit.index);
    // Asked again because a hit on a photo may belong to a service message or to one without an
    // id.
    return !message.service && message.id != 0;
}

std::int32_t tg_gui_search_click_caret(const tg_gui_state& state, tg_gui_draw_ops& ops, std::int32_t x, std::int32_t y)
{
    const tg_gui_rect box{0, 0, tg_gui_sidebar_w(ops), tg_gui_search_box_h(ops)};
    if (!box.contains(x, y))
        return tg_gui_none;
    // A long text may be shown from its middle on. The caret is found in the shown part and then
    // moved by its first byte: shown from byte 12, boundary 5 gives 17.
    const std::size_t first = tg_gui_search_first_shown(state, ops);
    const std::string_view shown = state.search.text.view().substr(first);
    return static_cast<std::int32_t>(first + caret_at(ops, shown, x - tg_gui_search_text_x(ops)));
}

std::int32_t tg_gui_input_click_caret(const tg_gui_state& state, tg_gui_draw_ops& ops, std::int32_t x, std::int32_t y)
{
    if (state.mode != tg_gui_mode::chat || ops.width() < 1 || ops.height() < 1 || ops.line_height() < 1)
        return tg_gui_none;
    const std::string_view text = state.composer.text;
    if (text.empty())
        return 0;
    const tg_gui_lines lines = tg_gui_input_wrap(state, ops);
    const auto count = static_cast<std::int32_t>(lines.size());
    const auto first = static_cast<std::int32_t>(tg_gui_input_first_shown(state, lines));
    const std::int32_t last = std::min(first + tg_gui_input_rows(state, ops), count) - 1;
    const std::int32_t below = y - tg_gui_composer_box(state, ops).y - ops.sized(6);
    const std::int32_t index = std::clamp(first + std::max<std::int32_t>(below, 0) / ops.line_height(), first, last);
    const tg_gui_line& line = lines[static_cast<std::size_t>(index)];
    // When the next line starts exactly where this one ends, both share one boundary, and the last
    // visible line gives up its final character. Where a character between them is skipped, the
    // caret may stand behind the last letter.
    std::string_view reach = text.substr(line.start, line.length);
    // Behind its last letter, the cursor would stand on the next line, and the text scroll.
    if (index == last && last + 1 < count &&
        lines[static_cast<std::size_t>(last) + 1].start == line.start + line.length)
        reach = reach.substr(0, tg_cut_display::length(reach, reach.size() - 1));
    return static_cast<std::int32_t>(line.start + caret_at(ops, reach, x - tg_gui_input_text_x(ops)));
}

std::int32_t tg_gui_input_caret_beside(const tg_gui_state& state, tg_gui_draw_ops& ops, tg_gui_side side)
{
    const std::string_view text = state.composer.text;
    if (text.empty())
        return tg_gui_none;
    const tg_gui_lines lines = tg_gui_input_wrap(state, ops);
    const std::size_t caret = tg_gui_composer_caret(state.composer);
    const std::size_t line = tg_gui_input_caret_line(state, lines);
    const bool is_last = side == tg_gui_side::before ? line == 0 : line + 1 == lines.size();
    const std::size_t start = lines[line].start;
    // The lengths are unsigned, so a caret before the line's start would make the subtraction
    // below wrap around.
    if (is_last || caret < start)
        return tg_gui_none;
    const tg_gui_line& beside = lines[side == tg_gui_side::before ? line - 1 : line + 1];
    // Pixels are carried over to the other line, not a count of letters, so the caret stays in its
    // column on the screen. A shorter line gives its end, and the next step is measured from
    // there.
    const std::int32_t x = ops.text_width(text.substr(start, caret - start));
    return static_cast<std::int32_t>(beside.start + caret_at(ops, text.substr(beside.start, beside.length), x));
}
