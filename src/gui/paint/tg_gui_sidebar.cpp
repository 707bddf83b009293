/*
 * Paints the column at the left from top to bottom: the search box, the bands for folders and the
 * archive, and then the chat rows. The height functions below give 0 for a band that isn't shown,
 * and the painters, the top of the list and the drop target all go by them, so they agree on where
 * things stand. The scroll position is settled before the first row is painted, because the rows,
 * the recorded layout, the scrollbar and the drop line read it. What was painted is left in the
 * sidebar's layout and the list's scrollbar.
 */
#include "tg_gui_sidebar.hpp"

#include <algorithm>

#include "tg_gui_text.hpp"
#include "tg_locale.hpp"

namespace {

// A count above this is shown as this number, without a plus: 1500 unread give 999. It also keeps
// the text short enough for the badge's small buffer.
constexpr std::int32_t highest_count = 999;

// Of one line with room around it.
std::int32_t band_height(tg_gui_draw_ops& ops)
{
    // A chat row is two of these high, one for each of its lines, so a change here moves the rows
    // as well as the bands.
    return tg_gui_navigation_line_height(ops) + ops.sized(6);
}

// A number, or nothing, between round ends.
struct badge {
    // Stays empty for a chat that is marked unread but has no count; then only the pill is
    // painted.
    tg_plain_text<8> text;
    // Kept from measuring, because centring the number needs it again.
    std::int32_t text_width = 0;
    std::int32_t width = 0;
};
// The least width is a band's height. Both users of the result paint the badge a little lower than
// that, so even a single digit gets a pill that isn't narrower than it is high.
badge badge_of(tg_gui_draw_ops& ops, std::uint32_t count)
{
    badge made;
    tg_format(made.text, "%lu", std::min(count, static_cast<std::uint32_t>(highest_count)));
    made.text_width = ops.text_width(made.text);
    made.width = std::max(made.text_width + ops.sized(10), band_height(ops));
    return made;
}

// The caller sets the background pen to what lies beneath before it comes here.
void paint_badge(tg_gui_draw_ops& ops, const badge& shown, const tg_gui_rect& area, std::int32_t pen,
                 std::int32_t text_pen)
{
    ops.fill_pill(pen, area);
    if (!shown.text.empty())
        ops.draw_text(text_pen, area.x + (area.width - shown.text_width) / 2,
                      tg_gui_navigation_baseline(ops, area.y, area.height), shown.text);
}

void paint_folder_band(const tg_gui_state& state, tg_gui_draw_ops& ops, std::int32_t width)
{
    // A band that isn't shown has no height, which makes the rectangle empty and ends the painting
    // here.
    const tg_gui_rect band{0, tg_gui_search_box_h(ops), width, tg_gui_folder_band_h(state, ops)};
    if (band.is_empty())
        return;
    ops.fill_rect(tg_pen_panel, band);
    tg_display_text<96> label(tg_str(1472, "All chats"));
    if (!state.sidebar.folder.empty())
        tg_format(label, tg_str(1471, "Folder: %s"), state.sidebar.folder);
    // The text starts at 10 and the arrow stands 15 from the right. In a band 200 wide, unscaled,
    // the label gets 164, so it ends at 174 at the latest, before the arrow at 185.
    const std::int32_t room = width - ops.sized(36);
    if (room > 0)
        tg_gui_draw_clipped(ops, tg_pen_dim, ops.sized(10), tg_gui_navigation_baseline(ops, band.y, band.height), label,
                            room);
    const std::int32_t rows = ops.sized(4);
    tg_gui_draw_arrow_down(ops, tg_pen_dim, width - ops.sized(15), band.y + (band.height - rows) / 2, rows);
    ops.fill_rect(tg_pen_selected, {0, band.bottom() - 1, width, 1});
}

void paint_archive_band(const tg_gui_state& state, tg_gui_draw_ops& ops, std::int32_t width)
{
    // Right below the folder band, or in its place when that one has no height.
    const tg_gui_rect band{0, tg_gui_search_box_h(ops) + tg_gui_folder_band_h(state, ops), width,
                           tg_gui_archive_band_h(state, ops)};
    if (band.is_empty())
        return;
    ops.fill_rect(tg_pen_panel, band);
    const tg_gui_sidebar& sidebar = state.sidebar;
    const std::int32_t margin = ops.sized(8);
    std::int32_t room = width - 2 * margin;
    // The count belongs to the way into the archive; on the way back there is only the label.
    if (!sidebar.is_in_archive() && sidebar.archive_unread > 0) {
        const badge unread = badge_of(ops, sidebar.archive_unread);
        const std::int32_t height = tg_gui_navigation_line_height(ops) + ops.sized(2);
        const tg_gui_rect area{width - margin - unread.width, band.y + (band.height - height) / 2, unread.width,
                               height};
        // One unmuted chat with something unread is enough for the loud pens; otherwise the badge
        // is as dim as that of a muted chat.
        const bool is_loud = sidebar.archive_unread_unmuted;
        ops.background_pen = tg_pen_panel;
        paint_badge(ops, unread, area, is_loud ? tg_pen_badge : tg_pen_dim, is_loud ? tg_pen_on_badge : tg_pen_page);
        // With a width of 200, a margin of 8 and a badge of 24, unscaled, 184 becomes 152. The
        // label then ends at 162 at the latest and the badge starts at 168.
        room -= unread.width + margin;
    }
    const char* const label = sidebar.is_in_archive() ? tg_str(1325, "Back to chats") : tg_str(17, "Archived chats");
    tg_gui_draw_clipped(ops, tg_pen_dim, ops.sized(10), tg_gui_navigation_baseline(ops, band.y, band.height), label,
                        room);
    ops.fill_rect(tg_pen_selected, {0, band.bottom() - 1, width, 1});
}

// A loudspeaker and a cross, ending left of `right`. Gives its left edge.
std::int32_t paint_mute_mark(tg_gui_draw_ops& ops, std::int32_t pen, std::int32_t right, std::int32_t centre_y,
                             std::int32_t nav)
{
    // The mark is drawn in square cells, 8 across and 7 down. A small font gets cells of a single
    // pixel.
    const std::int32_t unit = nav > 13 ? ops.sized(2) : 1;
    // The gap to what stands at the right is part of this. With cells of one pixel and `right` at
    // 100, unscaled, the mark goes from 88 to 96.
    const std::int32_t x = right - (8 * unit + ops.sized(4));
    const std::int32_t top = centre_y - 7 * unit / 2;
    const auto fill = [&](std::int32_t column, std::int32_t row, std::int32_t columns, std::int32_t rows) {
        ops.fill_rect(pen, {x + column * unit, top + row * unit, columns * unit, rows * unit});
    };
    // Three blocks of growing height, 3, 5 and 7 cells, make the loudspeaker in columns 0 to 3.
    fill(0, 2, 2, 3);
    fill(2, 1, 1, 5);
    fill(3, 0, 1, 7);
    // The cross takes columns 5 to 7; column 4 stays free to keep the two apart.
    for (const auto& [column, row] : {std::pair{5, 2}, {7, 2}, {6, 3}, {5, 4}, {7, 4}})
        fill(column, row, 1, 1);
    return x;
}

// One painter serves all rows of a pass. What depends on the row is set anew by each call of
// paint(), and the private steps can't be used before it.
class chat_row_painter {
public:
    // The width is that of a row, without the scrollbar. Font height and margin are measured once
    // for all rows.
    chat_row_painter(tg_gui_state& state, tg_gui_draw_ops& ops, std::int32_t width)
        : state_(state), ops_(ops), width_(width), nav_(tg_gui_navigation_line_height(ops)), margin_(ops.sized(8))
    {
    }

    void paint(std::int32_t index, std::int32_t top);

private:
    void paint_ground(std::int32_t index);
    void paint_avatar();
    // Pin, mute mark and badge. Gives where the text has to end.
    std::int32_t paint_marks();
    // Gives the left edge of the pin, from which the next mark or the text is measured.
    std::int32_t paint_pin(std::int32_t right);
    void paint_texts(std::int32_t limit);
    std::int32_t half() const { return band_height(ops_); }
    // The middle of the lower line, or of the whole row when there is no preview. With halves of
    // 20 that is 30 or 20 below the row's top.
    std::int32_t marks_y() const { return top_ + half() + (row_->preview.empty() ? 0 : half() / 2); }

    tg_gui_state& state_;
    tg_gui_draw_ops& ops_;
    std::int32_t width_;
    std::int32_t nav_;
    std::int32_t margin_;

    // Points into the chat list and is null until the first row is painted.
    const tg_gui_chat_row* row_ = nullptr;
    std::int32_t top_ = 0;
    std::int32_t text_x_ = 0;
    bool is_marked_ = false;  // selected, under the cursor, or dragged
};

// The order counts: the ground decides whether the row is marked, which the later steps need for
// their pens; the avatar sets where the text begins; and the marks at the right give where it
// ends. The index must be one of the list's rows, as the pointer is used without a check.
void chat_row_painter::paint(std::int32_t index, std::int32_t top)
{
    row_ = state_.chats.at(index);
    top_ = top;
    paint_ground(index);
    paint_avatar();
    paint_texts(paint_marks());
}

void chat_row_painter::paint_ground(std::int32_t index)
{
    const tg_gui_chat_list& list = state_.chats;
    const tg_gui_rect area{0, top_, width_, tg_gui_chat_row_h(ops_)};
    const bool is_dragged = list.dragging && list.pressed == *row_;
    // The cursor and the dragged chat are compared with the row itself, the selected one by its
    // place.
    const bool is_under_cursor = list.cursor == *row_;
    is_marked_ = index == list.selected || is_under_cursor || is_dragged;
    // The ground is already there: the whole column was filled before the rows.
    if (!is_marked_)
        return;
    ops_.fill_rect(tg_pen_selected, area);
    // The open chat's strip comes first, so a row that is both selected and under the cursor gets
    // no frame.
    if (index == list.selected)
        ops_.fill_rect(tg_pen_accent, {0, area.y, ops_.sized(3), area.height});
    else if (is_under_cursor && list.cursor_frame)
        tg_gui_draw_frame(ops_, tg_pen_dim, area);
}

void chat_row_painter::paint_avatar()
{
    // Two lines of text high. With a line of 14, unscaled, the row is 40 and the avatar 28, which
    // leaves 6 above and below, and the text starts at 44.
    const std::int32_t side = 2 * nav_;
    const tg_gui_rect area{margin_, top_ + (tg_gui_chat_row_h(ops_) - side) / 2, side, side};
    text_x_ = side + 2 * margin_;
    ops_.background_pen = is_marked_ ? tg_pen_selected : tg_pen_panel;
    tg_gui_draw_avatar(ops_, state_.options, *row_, area);
}

std::int32_t chat_row_painter::paint_pin(std::int32_t right)
{
    const std::int32_t x = right - tg_gui_pin_mark_width(nav_);
    tg_gui_draw_pin_mark(ops_, is_marked_ ? tg_pen_text : tg_pen_dim, x, marks_y(), nav_);
    return x;
}

// Works from the right edge to the left, each mark starting where the last one ended. A row with a
// badge gets no mute mark, since the badge's pens tell of it.
std::int32_t chat_row_painter::paint_marks()
{
    const bool is_loud = row_->fresh || !row_->muted;
    const std::int32_t count = tg_gui_unread_in(state_, *row_);
    // A chat marked unread by hand has no count, but still goes on to the badge.
    if (count < 1 && !row_->marked_unread) {
        std::int32_t limit = row_->pinned ? paint_pin(width_ - margin_) : width_ - ops_.sized(6);
        if (row_->muted)
            limit = paint_mute_mark(ops_, is_marked_ ? tg_pen_text : tg_pen_dim, limit, marks_y(), nav_);
        return limit;
    }
    badge unread;
    const std::int32_t height = nav_ + ops_.sized(4);
    // As wide as high, which gives a plain dot; a count replaces it with a badge that fits the
    // number.
    unread.width = height;
    if (count > 0)
        unread = badge_of(ops_, static_cast<std::uint32_t>(count));
    // Centred in the lower line, or in the whole row without a preview. With halves of 20 and a
    // height of 18 it starts 21 or 11 below the row's top.
    const std::int32_t y =
        row_->preview.empty() ? top_ + (2 * half() - height) / 2 : top_ + half() + (half() - height) / 2;
    const tg_gui_rect area{width_ - margin_ - unread.width, y, unread.width, height};
    ops_.background_pen = is_marked_ ? tg_pen_selected : tg_pen_panel;
    // `fresh` goes before `muted`, so a muted chat can have the accent too.
    const std::int32_t pen = row_->fresh ? tg_pen_accent : row_->muted ? tg_pen_dim : tg_pen_badge;
    paint_badge(ops_, unread, area, pen, is_loud ? tg_pen_on_badge : tg_pen_page);
    return row_->pinned ? paint_pin(area.x - ops_.sized(4)) : area.x;
}

// The limit from the marks holds for the lower line, or for the title when it is alone. Beside a
// preview the title ends at the time instead.
void chat_row_painter::paint_texts(std::int32_t limit)
{
    const std::int32_t gap = ops_.sized(6);
    if (row_->preview.empty()) {
        // A limit this far right means that no mark was painted. The text then ends 10 before the
        // edge, unscaled; otherwise it stays 6 away from the mark.
        const std::int32_t end = limit >= width_ - gap ? limit - ops_.sized(4) : limit - gap;
        tg_gui_draw_clipped(ops_, tg_pen_text, text_x_, tg_gui_navigation_baseline(ops_, top_, tg_gui_chat_row_h(ops_)),
                            row_->title, end - text_x_);
        return;
    }
    const std::int32_t pen = is_marked_ ? tg_pen_text : tg_pen_dim;
    const std::int32_t upper = tg_gui_navigation_baseline(ops_, top_, half());
    const std::int32_t lower = tg_gui_navigation_baseline(ops_, top_ + half(), half());
    // Without a time this is the right margin, and the title gets the whole line.
    const std::int32_t time_x = width_ - margin_ - (row_->time.empty() ? 0 : ops_.text_width(row_->time));
    tg_gui_draw_clipped(ops_, tg_pen_text, text_x_, upper, row_->title, time_x - gap - text_x_);
    if (!row_->time.empty())
        ops_.draw_text(pen, time_x, upper, row_->time);

    std::int32_t x = text_x_;
    if (row_->draft_shown) {
        const std::string_view label = tg_str(1398, "Draft: ");
        const std::int32_t label_width = ops_.text_width(label);
        // The label is left out when it would fill the line by itself; the preview then starts in
        // its place.
        if (x + label_width < limit - ops_.sized(4)) {
            ops_.draw_text(tg_pen_heading, x, lower, label);
            x += label_width;
        }
    }
    tg_gui_draw_clipped(ops_, pen, x, lower, row_->preview, limit - ops_.sized(4) - x);
}

// Brings the scroll position into range and, when that was asked for, moves it just far enough to
// show the cursor's row, or the selected one if the cursor is on none.
void scroll_into_view(tg_gui_chat_list& list, std::int32_t visible)
{
    const std::int32_t last = std::max<std::int32_t>(list.count - visible, 0);
    list.top = std::clamp<std::int32_t>(list.top, 0, last);
    const std::int32_t cursor = list.place_of(list.cursor);
    const std::int32_t target = cursor != tg_gui_none ? cursor : list.selected;
    // The request is used up here even if there is no row to show, so it can't pull the list back
    // after a later scroll. With 10 rows in view and row 25 wanted, a top of 3 becomes 16; with
    // row 2 wanted, a top of 8 becomes 2.
    if (std::exchange(list.bring_into_view, false) && target >= 0)
        list.top = std::clamp(list.top, target - visible + 1, target);
    // Needed when the selected place lies past the rows: of 10 rows with 4 in view, place 12 would
    // give a top of 9, and this makes it 6.
    list.top = std::clamp<std::int32_t>(list.top, 0, last);
}

// The first case that fits wins, so choosing a destination goes before a search in messages, and
// both before the archive's hint.
const char* search_hint(const tg_gui_state& state)
{
    if (state.sidebar.shows == tg_gui_list::forward_targets)
        return tg_str(1300, "Choose destination...");
    if (state.search.messages)
        return state.search.all_chats ? tg_str(13, "Find in all chats...") : tg_str(1301, "Find in this chat...");
    if (state.keys == tg_gui_keys::search_box)
        return tg_str(1302, "Type a name...");
    return state.sidebar.is_in_archive() ? tg_str(236, "Archive - ESC goes back") : tg_str(1303, "Search chats...");
}

// The same margin is kept at both sides. The cut at the front and the one at the end both use this
// room.
std::int32_t search_text_room(tg_gui_draw_ops& ops)
{
    return tg_gui_sidebar_w(ops) - 2 * tg_gui_search_text_x(ops);
}

// The stored caret may lie outside the text; this keeps it between 0 and the text's size.
std::size_t search_caret(const tg_gui_state& state)
{
    return static_cast<std::size_t>(
        std::clamp<std::int32_t>(state.search.caret, 0, static_cast<std::int32_t>(state.search.text.size())));
}

}  // namespace

std::int32_t tg_gui_sidebar_w(tg_gui_draw_ops& ops)
{
    const std::int32_t window = ops.width();
    const std::int32_t least = ops.sized(120);
    // 280 is the sum of the least widths of both sides, 120 and 160. Below it neither can be kept
    // and the sidebar gets a third. Unscaled, a window of 240 gives 80, one of 300 gives 120 and
    // one of 640 gives 230.
    if (window < ops.sized(280))
        return std::max<std::int32_t>(window / 3, 1);
    return std::min(std::max(36 * window / 100, least), std::max(window - ops.sized(160), least));
}

std::int32_t tg_gui_search_text_x(tg_gui_draw_ops& ops)
{
    return ops.sized(10);
}

std::int32_t tg_gui_search_box_h(tg_gui_draw_ops& ops)
{
    return tg_gui_navigation_line_height(ops) + ops.sized(10);
}

std::size_t tg_gui_search_first_shown(const tg_gui_state& state, tg_gui_draw_ops& ops)
{
    // Only the text up to the caret has to fit. Whole units are dropped from its front, so that a
    // character of several bytes isn't split.
    const std::string_view before = state.search.text.view().substr(0, search_caret(state));
    std::size_t first = 0;
    while (first < before.size() && ops.text_width(before.substr(first)) > search_text_room(ops))
        first += tg_gui_text_unit_len(before, first);
    return first;
}

std::int32_t tg_gui_folder_band_h(const tg_gui_state& state, tg_gui_draw_ops& ops)
{
    const tg_gui_sidebar& sidebar = state.sidebar;
    const bool is_shown = state.mode == tg_gui_mode::chat && sidebar.has_folders && sidebar.shows == tg_gui_list::chats;
    return is_shown ? band_height(ops) : 0;
}

std::int32_t tg_gui_archive_band_h(const tg_gui_state& state, tg_gui_draw_ops& ops)
{
    using enum tg_gui_list;
    const tg_gui_sidebar& sidebar = state.sidebar;
    // The band has two uses: it leads into the archive from the chat list, and back from it.
    // Topics and forward targets have no way back here.
    const bool leads_there = sidebar.archive_available && sidebar.shows == chats;
    const bool leads_back = sidebar.is_in_archive() && sidebar.shows != topics && sidebar.shows != forward_targets;
    return state.mode == tg_gui_mode::chat && (leads_there || leads_back) ? band_height(ops) : 0;
}

std::int32_t tg_gui_sidebar_list_top(const tg_gui_state& state, tg_gui_draw_ops& ops)
{
    return tg_gui_search_box_h(ops) + tg_gui_folder_band_h(state, ops) + tg_gui_archive_band_h(state, ops);
}

std::int32_t tg_gui_chat_row_h(tg_gui_draw_ops& ops)
{
    return 2 * band_height(ops);
}

// The result is a place between rows, from 0 to the count, where the count means after the last
// one.
std::int32_t tg_gui_chat_drop_target(const tg_gui_state& state, tg_gui_draw_ops& ops, std::int32_t y)
{
    const tg_gui_chat_list& list = state.chats;
    const std::int32_t row_height = tg_gui_chat_row_h(ops);
    // Half a row is added so that the nearest edge between rows wins. With rows of 40 and the list
    // starting at 60, a y of 130 gives 90 and so edge 2, which is 80 into the list.
    const std::int32_t below = y + row_height / 2 - tg_gui_sidebar_list_top(state, ops);
    const std::int32_t target = std::clamp(std::max<std::int32_t>(below / row_height, 0) + list.top, 0, list.count);
    // Without a drag, or when the dragged chat has left the list, the rules for pinned rows don't
    // apply.
    const std::int32_t source = list.place_of(list.pressed);
    if (!list.dragging || source == tg_gui_none)
        return target;
    const std::span rows = list.rows();
    // This counts the pinned rows at the front, and relies on the list having them there.
    const auto unpinned = std::ranges::find(rows, false, &tg_gui_chat_row::pinned);
    const auto pinned = static_cast<std::int32_t>(unpinned - rows.begin());
    if (source < pinned)
        return std::min(target, pinned);
    // Saved messages at the end of the unpinned rows keep the last place, and nothing can be
    // dropped below them. With 3 pinned among 10 rows, an unpinned chat can then go to 3 up to 9.
    const bool ends_in_notes = pinned < list.count && rows.back().kind == tg_row_kind::saved_messages;
    return std::clamp(target, pinned, std::max(pinned, list.count - (ends_in_notes ? 1 : 0)));
}

void tg_gui_paint_sidebar(tg_gui_state& state, tg_gui_draw_ops& ops, std::int32_t width, std::int32_t height)
{
    tg_gui_chat_list& list = state.chats;
    const std::int32_t top = tg_gui_sidebar_list_top(state, ops);
    const std::int32_t row_height = tg_gui_chat_row_h(ops);
    // Only whole rows count. At least 1 is kept for the scrolling even when the window is too low,
    // though the loop below then paints none.
    const std::int32_t visible = std::max<std::int32_t>((height - top) / row_height, 1);
    const bool has_scrollbar = list.count > visible;
    ops.fill_rect(tg_pen_panel, {0, 0, width, height});
    tg_gui_paint_search_box(state, ops);
    paint_folder_band(state, ops, width);
    paint_archive_band(state, ops, width);

    scroll_into_view(list, visible);
    const std::int32_t scrollbar_width = has_scrollbar ? tg_gui_scrollbar_width(ops) : 0;
    const std::int32_t row_width = width - scrollbar_width;
    chat_row_painter painter(state, ops, row_width);
    tg_gui_sidebar_layout& layout = state.sidebar.layout;
    // Starts with no rows; the loop adds one for each that it paints, so the first entry belongs
    // to the row at the list's top.
    layout = {tg_gui_search_box_h(ops) + tg_gui_folder_band_h(state, ops), top, {}, list.top};
    std::int32_t y = top;
    for (std::int32_t index = list.top; index < list.count && y + row_height <= height; ++index, y += row_height) {
        painter.paint(index, y);
        layout.rows.push_back(*list.at(index));
    }

    // Cleared first, so that no old scrollbar remains when everything fits.
    list.scrollbar = {};
    if (has_scrollbar) {
        list.scrollbar = tg_gui_paint_scrollbar(ops, row_width, top, height - top, list.count, visible, list.top);
        list.scrollbar.largest = list.count - visible;
    }
    if (list.dragging) {
        // The target counts from the start of the list, the line from the first row in view. The
        // rules for pinned rows can put the target out of view, and then the line stays at the
        // nearest end.
        const std::int32_t line =
            std::clamp<std::int32_t>(tg_gui_chat_drop_target(state, ops, list.drag_y) - list.top, 0, visible);
        ops.fill_rect(tg_pen_accent, {0, top + line * row_height - 1, row_width, 2});
    }
}

// Fills its own ground and takes its width from the window, so it can also be painted without the
// rest of the sidebar.
void tg_gui_paint_search_box(tg_gui_state& state, tg_gui_draw_ops& ops)
{
    const std::int32_t text_x = tg_gui_search_text_x(ops);
    const std::int32_t width = tg_gui_sidebar_w(ops);
    const tg_gui_rect box{0, 0, width, tg_gui_search_box_h(ops)};
    const std::int32_t baseline = tg_gui_navigation_baseline(ops, box.y, box.height);
    ops.fill_rect(tg_pen_panel, box);
    const std::string_view text = state.search.text;
    const std::size_t first = tg_gui_search_first_shown(state, ops);
    const std::string_view shown = text.substr(first);
    const std::int32_t room = search_text_room(ops);
    const bool is_typing = state.keys == tg_gui_keys::search_box;
    // With nothing typed the caret stands where the hint would begin, so the hint moves aside for
    // it.
    const std::int32_t beside_caret = is_typing ? ops.sized(5) : 0;
    if (!text.empty())
        ops.draw_text(tg_pen_text, text_x, baseline, shown.substr(0, tg_gui_fit(ops, shown, room)));
    else
        tg_gui_draw_clipped(ops, tg_pen_dim, text_x + beside_caret, baseline, search_hint(state), room - beside_caret);
    // The caret blinks by the composer's flag; there is none of its own for this box.
    if (!is_typing || !state.composer.caret_shown)
        return;
    // Counted from the first byte in view: a caret at 12 with 4 bytes cut off stands after 8 shown
    // ones.
    const std::size_t before = search_caret(state) - first;
    tg_gui_draw_caret(ops, text_x + (before > 0 ? ops.text_width(shown.substr(0, before)) : 0) + 1, baseline);
}

void tg_gui_chat_set_search_result(tg_gui_chat_row& row, std::string_view title, std::int32_t index)
{
    row.title = title;
    // Remains when the title has no usable letter or digit.
    row.initials = "?";
    for (std::size_t place = 0; place < title.size(); place += tg_gui_text_unit_len(title, place)) {
        const char letter = tg_gui_ascii_upper(title[place]);
        const bool is_letter = (letter >= 'A' && letter <= 'Z') || (letter >= '0' && letter <= '9') ||
                               static_cast<unsigned char>(letter) > 191;
        // Units of several bytes are passed over, because the initial is a single byte. "#42 Club"
        // gives 4.
        if (tg_gui_text_unit_len(title, place) == 1 && is_letter) {
            row.initials = {&letter, 1};
            break;
        }
    }
    // The colour goes by the place among the finds and repeats after `tg_gui_colours` of them.
    row.colour = index % tg_gui_colours;
}
