/*
 * Paints what stands right of the sidebar: header, pinned bar, messages and input row. The heights
 * of the other parts are worked out first, and the messages get what is left between them. All
 * messages are measured at every paint, the scroll offset is settled, and only then are those in
 * view drawn. The offset counts up from the newest message, so 0 is the end. The positions left in
 * the layout are also what the next paint compares with to keep the reader's place, so they
 * mustn't be cleared in between.
 */
#include "tg_gui_transcript.hpp"

#include <algorithm>

#include "tg_gui_bubble.hpp"
#include "tg_gui_composer.hpp"
#include "tg_locale.hpp"
#include "tg_time.hpp"

namespace {

// In calendar order, as the month's number less one is the index. Each has its number in the
// catalogue and the English word.
constexpr std::array<std::pair<std::uint32_t, const char*>, 12> months{{
    {1399, "January"},
    {1400, "February"},
    {1401, "March"},
    {1402, "April"},
    {1403, "May"},
    {1404, "June"},
    {1405, "July"},
    {1406, "August"},
    {1407, "September"},
    {1408, "October"},
    {1409, "November"},
    {1410, "December"},
}};

// "Today", "3 May", "3 May 2024"
tg_display_text<40> day_text(std::uint32_t day, std::uint32_t today)
{
    tg_display_text<40> text;
    // A `today` of 0 means that the date isn't known. Then no day is called by a word, and the
    // year is always written.
    if (today != 0 && (day == today || day + 1 == today)) {
        text = day == today ? tg_str(1411, "Today") : tg_str(1412, "Yesterday");
        return text;
    }
    // Day numbers here are one higher than what the conversion takes: day 1 is its day 0.
    const tg_civil_date date = tg_later_civil(std::int64_t{day} - 1);
    const auto& [id, english] = months[date.month - 1];
    if (today != 0 && tg_later_civil(std::int64_t{today} - 1).year == date.year)
        tg_format(text, "%u %s", date.day, tg_str(id, english));
    else
        tg_format(text, "%u %s %d", date.day, tg_str(id, english), date.year);
    return text;
}

// Made for a single paint. settle_scroll() has to run first, since it fills the sums and places
// that the other methods go by. The column is only referred to and has to outlive the painter.
class transcript_painter {
public:
    transcript_painter(tg_gui_state& state, tg_gui_draw_ops& ops, const tg_gui_column& column, tg_gui_clip clip)
        : state_(state), ops_(ops), column_(column), clip_(clip), key_(tg_gui_measure_key(ops, column))
    {
    }

    void paint();

private:
    std::int32_t button_gap() const { return ops_.sized(4); }
    std::int32_t button_side() const { return column_.line_height + ops_.sized(8); }
    std::int32_t rim() const { return ops_.sized(2); }
    // How far a button's number stands out above it.
    std::int32_t number_rise() const { return tg_gui_navigation_line_height(ops_) - ops_.sized(6); }
    // Includes the line for a new day above the message, where there is one. Every call passes the
    // one key made at construction, so that all heights in a paint belong to the same font and
    // column.
    std::int32_t height_of(std::size_t index) { return tg_gui_message_height_kept(state_, ops_, index, column_, key_); }
    // How far up the row has to be scrolled to stand in the middle. A text that is higher than the view begins in it.
    std::int32_t centred(std::size_t index);
    void settle_scroll();
    void stay_with_reader();
    void paint_scrollbar();
    void paint_buttons();
    void paint_round(std::int32_t pen, const tg_gui_rect& area);
    tg_gui_rect paint_button(const tg_gui_rect& button, std::uint32_t count);
    void paint_row(std::size_t index, std::int32_t y, std::int32_t height);
    void paint_highlight(std::int32_t y, std::int32_t height);

    tg_gui_state& state_;
    tg_gui_draw_ops& ops_;
    const tg_gui_column& column_;
    tg_gui_clip clip_;
    std::uint32_t key_;
    // The height of all rows, with the free room below the newest one.
    std::int32_t total_ = 0;
    std::int32_t overflow_ = 0;  // what doesn't fit
    std::int32_t range_ = 0;     // how far one can scroll
    // One for each row, in the same order.
    std::vector<tg_gui_placed_message> placed_;
};

std::int32_t transcript_painter::centred(std::size_t index)
{
    // The result can be negative near the end; settle_scroll() brings it into range.
    const std::int32_t height = height_of(index);
    // How much lies below the row: its upper edge, with the day line added back, less its height.
    // With 300 below, a row of 40 and a view of 200, the result is 300 + 20 - 100 = 220. A text of
    // 500 without a picture gives 300 + 300 instead, which puts its first line at the view's top.
    const std::int32_t below = placed_[index].to_end + tg_gui_message_head_height(state_, ops_, index) - height;
    const std::int32_t visible = clip_.bottom - clip_.top;
    tg_gui_bubble bubble;
    tg_gui_bubble_geometry(ops_, state_.messages.rows()[index], column_, tg_gui_message_grouped(state_, index), bubble);
    // No more than the picture is above the view.
    return std::min(below + std::max(height / 2 - visible / 2, height - visible - bubble.box_height), overflow_);
}

// What the user reads stays where it is: messages come and go above and below, and reactions make them higher.
// Only at the end he sees what is new.
void transcript_painter::stay_with_reader()
{
    // Both edges of the view as distances from the end, in the layout of the last paint.
    const std::int32_t bottom = state_.messages.scroll_offset;
    const std::int32_t top = bottom + clip_.bottom - clip_.top;
    // At the end nothing is corrected, and so new messages come into view.
    if (bottom <= 0)
        return;
    // By the first message that begins in view and is still there, or else the last one above.
    std::int32_t moved = 0;
    // The old places run from the oldest to the newest, so their distance from the end falls.
    for (const tg_gui_placed_message& each : state_.layout.placed) {
        // This message and those after it begin below the view.
        if (each.to_end <= bottom)
            break;
        // An id of 0 identifies no message and is never looked up.
        const auto same =
            each.id != 0 ? std::ranges::find(placed_, each.id, &tg_gui_placed_message::id) : placed_.end();
        if (same == placed_.end())
            continue;
        // With an offset of 100 and a message that began 250 from the end, a new one of 30 below
        // it makes that 280, and the offset has to become 130. Messages above the view overwrite
        // this one by one until the first that begins inside it.
        moved = same->to_end - each.to_end;
        if (each.to_end <= top)
            break;
    }
    state_.messages.scroll_offset += moved;
}

// Measures everything, then chooses the offset in one of three ways: a jump centres its target, a
// target that is still held is centred again, and otherwise the reader's place is kept.
void transcript_painter::settle_scroll()
{
    tg_gui_transcript& messages = state_.messages;
    const std::span rows = messages.rows();
    const std::int32_t visible = clip_.bottom - clip_.top;
    // The newest message can't be scrolled away from under the button for mentions, and its number.
    total_ = messages.unread_mentions > 0 && !rows.empty() ? button_gap() + button_side() + number_rise() + rim() : 0;
    placed_.resize(rows.size());
    // From the newest to the oldest, because distances are counted from the end.
    for (std::size_t i = rows.size(); i-- > 0;) {
        total_ += height_of(i);
        // The place is that of the message without its day line, so a day line that comes or goes
        // above it doesn't count as a movement.
        placed_[i] = {.id = rows[i].id, .to_end = total_ - tg_gui_message_head_height(state_, ops_, i)};
    }
    overflow_ = std::max<std::int32_t>(total_ - visible, 0);
    // One step more, with which the window asks for what is older.
    range_ = overflow_ > 0 ? overflow_ : messages.more_older && !rows.empty() ? column_.line_height : 0;

    // The selected place may lie outside the rows, in which case there is nothing to centre or
    // hold.
    const bool has_target = messages.selected >= 0 && messages.selected < messages.count;
    const auto target = static_cast<std::size_t>(std::max<std::int32_t>(messages.selected, 0));
    // A jump is carried out once. Its message is then held by id, until the selection leaves it or
    // the offset is no longer the one that the last paint left.
    if (std::exchange(messages.jump, false)) {
        messages.held_id = has_target ? rows[target].id : 0;
        if (has_target)
            messages.scroll_offset = centred(target);
    } else if (messages.held_id != 0 && has_target && rows[target].id == messages.held_id &&
               messages.scroll_offset == messages.seen_offset) {
        // Pictures that arrive don't move it. The user does.
        messages.scroll_offset = centred(target);
    } else {
        // Once let go, a message isn't held again until the next jump.
        messages.held_id = 0;
        stay_with_reader();
    }
    // Both centring and the correction for the reader can lead beyond either end.
    messages.scroll_offset = std::clamp<std::int32_t>(messages.scroll_offset, 0, range_);
    // At the end new messages should be followed, which a held one would prevent.
    if (messages.scroll_offset == 0)
        messages.held_id = 0;
    // Taken after the clamping; with the value from before, the next paint would take the
    // difference for the user's scrolling.
    messages.seen_offset = messages.scroll_offset;
}

void transcript_painter::paint_scrollbar()
{
    tg_gui_scrollbar& bar = state_.layout.scrollbar;
    // Cleared first, so that nothing remains of it when there is nowhere to scroll.
    bar = {};
    if (range_ <= 0)
        return;
    const std::int32_t visible = clip_.bottom - clip_.top;
    // The bar counts from the top and the offset from the end, hence the difference: with a range
    // of 300, an offset of 0 puts the bar at 300, its lowest place. The range is used rather than
    // the overflow, so the extra step for older messages has a bar too.
    bar = tg_gui_paint_scrollbar(ops_, ops_.width() - tg_gui_scrollbar_width(ops_), clip_.top, visible,
                                 visible + range_, visible, range_ - state_.messages.scroll_offset);
    bar.largest = range_;
}

// With a rim, which keeps it apart from what lies below.
void transcript_painter::paint_round(std::int32_t pen, const tg_gui_rect& area)
{
    ops_.background_pen = tg_pen_page;
    ops_.fill_pill(tg_pen_page, area.widened(rim()));
    ops_.fill_pill(pen, area);
}

// A number stands on its upper edge. Gives the place of both.
tg_gui_rect transcript_painter::paint_button(const tg_gui_rect& button, std::uint32_t count)
{
    paint_round(tg_pen_accent, button);
    if (count == 0)
        return button;
    // Only one digit has room: 9 is shown as it is, and 10 or more as "9+".
    const char digit = static_cast<char>('0' + std::min<std::uint32_t>(count, 9U));
    const std::array letters{digit, '+'};
    const std::string_view text(letters.data(), count > 9 ? 2 : 1);
    const std::int32_t text_width = ops_.text_width(text);
    const std::int32_t height = tg_gui_navigation_line_height(ops_);
    const std::int32_t width = std::max(text_width + ops_.sized(10), height);
    // Centred on the button, with its lower part over the button's upper edge.
    const tg_gui_rect badge{button.x + (button.width - width) / 2, button.y - number_rise(), width, height};
    paint_round(tg_pen_badge, badge);
    ops_.draw_text(tg_pen_on_badge, badge.x + (width - text_width) / 2,
                   tg_gui_navigation_baseline(ops_, badge.y, height), text);
    // Reaches from the number's top to the button's bottom, so that both can be clicked as one and
    // the next button can be stacked above the number.
    return {button.x, badge.y, button.width, button.bottom() - badge.y};
}

// The one that leads to the end stands lowest. The one for mentions goes above it, or takes its
// place when it isn't there.
void transcript_painter::paint_buttons()
{
    const tg_gui_transcript& messages = state_.messages;
    tg_gui_transcript_layout& layout = state_.layout;
    const std::int32_t side = button_side();
    const std::int32_t right = ops_.width() - tg_gui_scrollbar_width(ops_) - button_gap();
    tg_gui_rect button{std::max(right - side, column_.x), clip_.bottom - side - button_gap(), side, side};
    // Cleared first, because a button that isn't painted must not keep a place.
    layout.to_bottom_button = layout.mentions_button = {};
    // Also shown at offset 0 when newer messages were cut from the list, as the last row isn't the
    // newest message then.
    if (overflow_ > 0 && (messages.scroll_offset > 0 || messages.newer_cut)) {
        layout.to_bottom_button = paint_button(button, messages.new_below);
        // With a side of 24 the arrow has 7 rows and starts 3 above the centre.
        tg_gui_draw_arrow_down(ops_, tg_pen_on_accent, button.x + side / 2, button.y + side / 2 - side / 8,
                               side / 4 + 1);
        button.y = layout.to_bottom_button.y - side - ops_.sized(6);
    }
    // Asks for a whole side of free room above the button, so that its number stays in view too.
    if (messages.unread_mentions == 0 || button.y - side <= clip_.top)
        return;
    layout.mentions_button = paint_button(button, messages.unread_mentions);
    ops_.draw_text(tg_pen_on_accent, button.x + (side - ops_.text_width("@")) / 2,
                   tg_gui_centred_baseline(ops_, button.y, side), "@");
}

void transcript_painter::paint_highlight(std::int32_t y, std::int32_t height)
{
    // Cut to the view, since a row can reach beyond it at both ends. The caller has made sure that
    // some of it is inside, so the height is positive.
    const std::int32_t top = std::max(y, clip_.top);
    const std::int32_t bottom = std::min(y + height, clip_.bottom);
    const std::int32_t margin = ops_.sized(6);
    ops_.fill_rect(tg_pen_selected, {column_.x - margin, top, column_.width + margin, bottom - top});
    ops_.fill_rect(tg_pen_accent, {column_.x - margin, top, margin / 2, bottom - top});
}

void transcript_painter::paint_row(std::size_t index, std::int32_t y, std::int32_t height)
{
    const tg_gui_message_row& row = state_.messages.rows()[index];
    tg_gui_transcript_layout& layout = state_.layout;
    // The day line is part of the row's height. After it, `y` and `height` stand for the message
    // alone.
    if (tg_gui_message_day_break(state_, index)) {
        const std::int32_t day_height = tg_gui_service_line_height(ops_);
        tg_gui_paint_system_line(ops_, day_text(row.day, state_.messages.today), column_, y, clip_);
        y += day_height;
        height -= day_height;
    }
    // Checked again, because perhaps only the day line was in view.
    if (y + height <= clip_.top || y >= clip_.bottom)
        return;
    if (row.service) {
        tg_gui_paint_system_line(ops_, row.text, column_, y, clip_);
        return;
    }
    const bool is_target = static_cast<std::int32_t>(index) == state_.messages.selected;
    const bool is_highlighted = is_target || (state_.picking.active && row.picked);
    if (is_highlighted)
        paint_highlight(y, height);
    // Has to match the ground that the bubble is painted on.
    ops_.background_pen = is_highlighted ? tg_pen_selected : tg_pen_page;
    // An empty range for all messages but the one with the selection.
    const tg_gui_text_range selected =
        state_.selection.is_in(row) ? tg_gui_selected_range(state_.selection) : tg_gui_text_range();
    const tg_gui_painted_bubble bubble =
        tg_gui_paint_bubble(ops_, row, column_, tg_gui_message_grouped(state_, index), y, clip_, selected);
    // The entries were made by paint() before the first row, so the index is valid here.
    layout.placed[index].bubble_x = bubble.x;
    layout.placed[index].picture = bubble.picture;
}

void transcript_painter::paint()
{
    // Has to come before the layout is replaced below, since it reads the places of the last
    // paint.
    settle_scroll();
    tg_gui_transcript_layout& layout = state_.layout;
    layout.placed = placed_;
    // The extra step for older messages is left out, so it moves nothing on the screen. With the
    // view's bottom at 400, an overflow of 300 and an offset of 120, the content ends at 520.
    layout.end = clip_.bottom + std::min(overflow_, state_.messages.scroll_offset);
    // When everything fits, the messages stand at the bottom and the free room is above them.
    std::int32_t y = layout.end - total_;
    for (std::size_t i = 0; i < placed_.size(); ++i) {
        const std::int32_t height = height_of(i);
        // Set for rows out of view as well, and with the day line included.
        layout.placed[i].top = y;
        if (y + height > clip_.top && y < clip_.bottom)
            paint_row(i, y, height);
        y += height;
    }
    // Above the messages.
    paint_scrollbar();
    // After the rows, which would otherwise cover them.
    paint_buttons();
}

// Gives how high it is; 0 when there is nothing pinned, or no room for it.
std::int32_t place_pinned_bar(tg_gui_pinned_bar& pinned, tg_gui_draw_ops& ops, const tg_gui_rect& area,
                              std::int32_t lowest)
{
    // `lowest` leaves room for some lines of messages under the bar.
    const bool has_room = area.bottom() < lowest && area.width > ops.sized(60);
    const bool is_shown = pinned.present && !pinned.text.empty() && has_room;
    // An empty area is what tells paint_pinned_bar() that there is nothing to paint.
    pinned.area = is_shown ? area : tg_gui_rect();
    pinned.painted_id = pinned.message_id;
    // With the gap below the bar, so the caller can simply add it to the top of the messages.
    return is_shown ? area.height + ops.sized(4) : 0;
}

void paint_pinned_bar(const tg_gui_pinned_bar& pinned, tg_gui_draw_ops& ops)
{
    constexpr std::int32_t most_counted = 999;
    const tg_gui_rect& area = pinned.area;
    if (area.width == 0)
        return;
    tg_display_text<32> label(tg_str(1345, "Pinned: "));
    // The place is only named when there are several and the numbers agree, as in "Pinned 2/5: ".
    // Otherwise the plain label stays.
    if (pinned.count >= 2 && pinned.count <= most_counted && pinned.index >= 1 && pinned.index <= pinned.count)
        tg_format(label, tg_str(1362, "Pinned %d/%d: "), pinned.index, pinned.count);
    ops.fill_rect(tg_pen_panel, area);
    tg_gui_draw_frame(ops, tg_pen_dim, area);
    ops.fill_rect(tg_pen_accent, {area.x + 1, area.y + 1, ops.sized(3), area.height - 2});
    const std::int32_t baseline = tg_gui_navigation_baseline(ops, area.y, area.height);
    std::int32_t x = area.x + ops.sized(10);
    const std::int32_t label_width = ops.text_width(label);
    // Without room for the label the text starts in its place.
    if (x + label_width < area.right()) {
        ops.draw_text(tg_pen_heading, x, baseline, label);
        x += label_width;
    }
    tg_gui_draw_clipped(ops, tg_pen_text, x, baseline, pinned.text, area.right() - ops.sized(7) - x);
}

// In a message that isn't there any more, or has another text.
void drop_stale_marks(tg_gui_state& state)
{
    // Runs before the painting, which goes by the selection. A message's id alone is enough to
    // keep the press.
    const std::span rows = state.messages.rows();
    tg_gui_text_selection& selection = state.selection;
    selection.active =
        std::ranges::any_of(rows, [&selection](const tg_gui_message_row& row) { return selection.is_in(row); });
    if (state.messages.place_of(state.press.message_id) == tg_gui_none)
        state.press = {};
}

}  // namespace

tg_gui_text_range tg_gui_selected_range(const tg_gui_text_selection& selection)
{
    if (!selection.active)
        return {};
    const std::string_view text = selection.text;
    // The user may have dragged either way, so the ends are put in order first.
    const auto [low, high] = std::minmax(selection.anchor, selection.end);
    // Keeps a stored place inside the text.
    const auto place = [&text](std::int32_t wanted) {
        return std::min<std::size_t>(static_cast<std::size_t>(std::max<std::int32_t>(wanted, 0)), text.size());
    };
    // The character at the higher end belongs to the selection, so the range goes past its whole
    // unit. In "hello" an anchor of 4 and an end of 1 give bytes 1 to 5, which is "ello".
    return {place(low), std::min(place(high) + tg_gui_text_unit_len(text, place(high)), text.size())};
}

std::int32_t tg_gui_header_height(tg_gui_draw_ops& ops)
{
    return 3 * tg_gui_navigation_line_height(ops) + ops.sized(14);
}

tg_gui_column tg_gui_transcript_column(const tg_gui_state& state, tg_gui_draw_ops& ops, std::int32_t sidebar)
{
    const std::int32_t margin = ops.sized(12);
    // The scrollbar's width is always taken off, whether there is one or not, so the text isn't
    // wrapped anew when it appears.
    const std::int32_t width = ops.width() - sidebar - 2 * margin - tg_gui_scrollbar_width(ops);
    return {sidebar + margin, std::max(width, ops.sized(40)), ops.line_height(), bool(state.options.inline_photos)};
}

void tg_gui_paint_header(const tg_gui_state& state, tg_gui_draw_ops& ops, const tg_gui_rect& area)
{
    const std::int32_t font = tg_gui_font_height(ops);
    const tg_gui_chat_row* const chat = tg_gui_open_chat_row(state);
    std::int32_t x = area.x;
    // Without an open chat there is no avatar, and the title starts at the left edge.
    if (chat != nullptr) {
        const std::int32_t side = 2 * font + 2;
        const tg_gui_rect avatar{area.x, area.y + (area.height - side) / 2, side, side};
        ops.background_pen = tg_pen_page;
        tg_gui_draw_avatar(ops, state.options, *chat, avatar);
        x += side + ops.sized(8);
    }
    const std::int32_t width = area.right() - x;
    const std::int32_t band = font + ops.sized(8);
    // Title and subtitle each have a band, and the two together are centred in the header.
    const std::int32_t top = area.y + (area.height - 2 * band) / 2;
    const tg_gui_header& header = state.header;
    tg_gui_draw_clipped(ops, tg_pen_text, x, tg_gui_navigation_baseline(ops, top, band), header.title, width);
    // While something is going on in the chat, it takes the subtitle's place.
    const bool is_active = !header.activity.empty();
    tg_gui_draw_clipped(ops, is_active ? tg_pen_accent : tg_pen_dim, x,
                        tg_gui_navigation_baseline(ops, top + band, band),
                        is_active ? header.activity : header.subtitle, width);
}

void tg_gui_paint_main(tg_gui_state& state, tg_gui_draw_ops& ops, std::int32_t sidebar, std::int32_t height)
{
    const std::int32_t width = ops.width() - sidebar;
    const tg_gui_column column = tg_gui_transcript_column(state, ops, sidebar);
    state.layout.x = column.x;
    state.layout.width = column.width;
    drop_stale_marks(state);

    const std::int32_t header = tg_gui_header_height(ops);
    // Needed before anything else is placed, because the messages end above the composer and it
    // can change its height.
    state.composer.area_height = tg_gui_input_layout_height(state, ops);
    const std::int32_t bottom = height - state.composer.area_height - ops.sized(4);
    const std::int32_t margin = ops.sized(6);
    const tg_gui_rect bar{sidebar + margin, header, width - 2 * margin, tg_gui_font_height(ops) + ops.sized(10)};
    // The bar gives way when fewer than two lines would be left for messages below it.
    const std::int32_t top = header + place_pinned_bar(state.pinned, ops, bar, bottom - 2 * ops.line_height());
    state.layout.top = top;
    ops.fill_rect(tg_pen_page, {sidebar, top, width, bottom - top});
    // Paints whole bubbles at the view's edges; the fills after it cover what sticks out.
    transcript_painter(state, ops, column, {top, bottom}).paint();

    // Over the messages that are only partly in view.
    ops.fill_rect(tg_pen_page, {sidebar, 0, width, top});
    ops.fill_rect(tg_pen_page, {sidebar, bottom, width, height - bottom});
    // Header, bar and input row come after those fills, which would wipe them out.
    tg_gui_paint_header(state, ops, {column.x, 0, column.width, header});
    paint_pinned_bar(state.pinned, ops);
    tg_gui_paint_input_row(state, ops);
}
