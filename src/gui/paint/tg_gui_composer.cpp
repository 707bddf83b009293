/*
 * Lays out and paints the row where a message is written, with the reply bar and the lists that
 * open above it. The frame is worked out from the window's bottom upwards, and its height comes
 * from wrapping the text, so wrapping must not depend on the frame. The painters share the
 * geometry functions that are also offered to other code, which keeps what is drawn and what is
 * computed elsewhere in the same place. Painting also writes to the state: the first shown line,
 * the top of the mention list, the height of the area and the places of the buttons for picked
 * messages.
 */
#include "tg_gui_composer.hpp"

#include <algorithm>

#include "tg_emoji.hpp"
#include "tg_gui_editing.hpp"
#include "tg_gui_sidebar.hpp"
#include "tg_locale.hpp"

namespace {

// The box grows up to this many lines; beyond that, tg_gui_input_first_shown chooses which of them
// are seen.
constexpr std::int32_t most_rows = 4;

// Left and right of the box, and of the words on its buttons.
std::int32_t margin_of(tg_gui_draw_ops& ops)
{
    return ops.sized(8);
}

// Above and below its text.
std::int32_t padding_of(tg_gui_draw_ops& ops)
{
    return ops.sized(5);
}

// Where the composer's box lies. Everything else is placed by it.
struct composer_frame {
    // The width of the sidebar, and so the x where the chat's side of the window begins.
    std::int32_t sidebar = 0;
    std::int32_t line_height = 0;
    std::int32_t padding = 0;
    std::int32_t text_x = 0;
    tg_gui_rect box;  // with the Send button in it

    // Undoes the sum in frame_of: a height of 58 with a padding of 5 and lines of 16 gives 3 rows.
    // The line height must not be 0, which tg_gui_paint_input_row checks before it paints.
    std::int32_t rows() const { return (box.height - 2 * padding) / line_height; }
    // Of the first line, with the padding around it.
    std::int32_t line_band() const { return line_height + 2 * padding; }
};

// An id of 0 stands for no reply.
bool has_reply_bar(const tg_gui_state& state)
{
    return state.reply.id != 0;
}

// Gives 0 without a reply, so callers can subtract it without asking first. It is a little more
// than the painted bar, which leaves a gap between the bar and the box.
std::int32_t reply_height(const tg_gui_state& state, tg_gui_draw_ops& ops)
{
    return has_reply_bar(state) ? ops.line_height() + ops.sized(7) : 0;
}

// Wraps the text to count its rows, so the result is good until the text or the window changes.
// Painters take it once and hand it on.
composer_frame frame_of(const tg_gui_state& state, tg_gui_draw_ops& ops)
{
    const std::int32_t line_height = ops.line_height();
    const std::int32_t sidebar = tg_gui_sidebar_w(ops);
    const std::int32_t padding = padding_of(ops);
    const std::int32_t margin = margin_of(ops);
    const std::int32_t height = line_height * tg_gui_input_rows(state, ops) + 2 * padding;
    // The box stands above the status line and the gap, so more rows move its top up while its
    // bottom stays. Two rows of 16 with a padding of 5 make a height of 42.
    const std::int32_t top = ops.height() - tg_gui_status_h(ops) - tg_gui_composer_gap(ops) - height;
    return {sidebar,
            line_height,
            padding,
            tg_gui_input_text_x(ops),
            {sidebar + margin, top, ops.width() - sidebar - 2 * margin, height}};
}

// --- the icons ---

struct point {
    std::int32_t x;
    std::int32_t y;
};
// The wire that a paper clip is bent from, in a square.
using paper_clip = std::array<point, 13>;
// The points are joined in this order, so moving one bends two pieces of the wire. They are given
// before scaling, in a square of 16.
constexpr paper_clip small_clip{point{8, 6},  point{5, 9},  point{6, 10}, point{7, 10}, point{12, 5},
                                point{12, 3}, point{11, 2}, point{9, 2},  point{2, 9},  point{2, 12},
                                point{4, 14}, point{6, 14}, point{12, 8}};
// The same shape drawn for a square of 20, not an enlarged copy of the small one.
constexpr paper_clip large_clip{point{11, 7}, point{7, 11}, point{7, 12}, point{8, 13}, point{16, 5},
                                point{16, 4}, point{14, 2}, point{13, 2}, point{3, 12}, point{3, 15},
                                point{5, 17}, point{7, 17}, point{16, 8}};

void paint_attach_button(tg_gui_draw_ops& ops, const composer_frame& frame)
{
    // Compared in pixels of the box: a single line of 8 with a padding of 5 makes 18 and takes the
    // small clip.
    const bool is_small = frame.box.height < 22;
    const paper_clip& clip = is_small ? small_clip : large_clip;
    const std::int32_t side = ops.sized(is_small ? 16 : 20);
    const std::int32_t x = frame.box.x + (tg_gui_composer_icon_w(ops) - side) / 2;
    const std::int32_t y = frame.box.y + (frame.box.height - side) / 2;
    // Starts at the second point, since a segment needs the one before it: 13 points make 12
    // segments.
    for (std::size_t i = 1; i < clip.size(); ++i) {
        const auto& [from_x, from_y] = clip[i - 1];
        const auto& [to_x, to_y] = clip[i];
        tg_gui_draw_seg(ops, tg_pen_dim, x + ops.sized(from_x), y + ops.sized(from_y), x + ops.sized(to_x),
                        y + ops.sized(to_y), ops.sized(1));
    }
}

// The button's width is measured from this label too, so measuring and painting must take it from
// the same place.
const char* send_label()
{
    return tg_str(1416, "Send");
}

void paint_send_button(tg_gui_draw_ops& ops, const composer_frame& frame)
{
    const std::int32_t x = tg_gui_send_button_x(ops);
    // Reaches to the right edge of the box, so its width is the one that tg_gui_send_button_x
    // reserved.
    const tg_gui_rect button{x, frame.box.y, frame.box.right() - x, frame.box.height};
    ops.fill_rect(tg_pen_accent, button);
    ops.draw_text(tg_pen_on_accent, x + (button.width - ops.text_width(send_label())) / 2,
                  tg_gui_centred_baseline(ops, button.y, button.height), send_label());
}

void paint_emoji_button(const tg_gui_state& state, tg_gui_draw_ops& ops, const composer_frame& frame)
{
    constexpr char32_t smile = 0x1F600;
    if (!state.options.emoji)
        return;
    const std::int32_t rim = ops.sized(2);
    // Fits the glyph and its rim into the box. At a scale of 1, a box of 26 leaves 22, which is
    // limited to 16; a very low box still gets 8.
    const std::int32_t side = std::clamp<std::int32_t>(frame.box.height - 2 * rim, 8, ops.sized(16));
    const std::int32_t button = tg_gui_composer_icon_w(ops);
    // Centred in the icon column just left of the Send button, the same column that wrapping keeps
    // free of text.
    const std::int32_t x = tg_gui_send_button_x(ops) - button + (button - side) / 2;
    const std::int32_t y = frame.box.y + (frame.box.height - side) / 2;
    if (state.emoji.open)
        ops.fill_rect(tg_pen_accent, {x - rim, y - rim, side + 2 * rim, side + 2 * rim});
    // When the glyph cannot be drawn, two letters stand in for it, so the button remains visible.
    if (!ops.glyph_image(tg_gui_emoji_index_of(smile).value_or(0), x, y, side))
        ops.draw_text(tg_pen_text, x, y + side - 2, ":)");
}

// --- the text ---

const char* placeholder(const tg_gui_state& state)
{
    return state.header.bot_to_start ? tg_str(1453, "Press Enter to start the bot")
                                     : tg_str(1415, "Write a message...");
}

// Paints the visible lines with selection and caret. It keeps references to the state and the
// frame, so it is made for one call and then dropped.
class text_painter {
public:
    text_painter(const tg_gui_state& state, tg_gui_draw_ops& ops, const composer_frame& frame)
        : state_(state),
          composer_(state.composer),
          has_keys_(state.keys == tg_gui_keys::composer),
          ops_(ops),
          frame_(frame)
    {
    }

    void paint(const tg_gui_lines& lines);

private:
    // Takes places in the whole text, not in a line. An empty or reversed range has no width.
    std::int32_t width_of(std::size_t from, std::size_t to) const
    {
        return to > from ? ops_.text_width(composer_.text.view().substr(from, to - from)) : 0;
    }
    void paint_selection(const tg_gui_line& line, std::int32_t y);

    const tg_gui_state& state_;
    const tg_gui_composer& composer_;
    const bool has_keys_;
    tg_gui_draw_ops& ops_;
    const composer_frame& frame_;
};

// Without the keyboard in the composer, a selection is kept but not shown.
void text_painter::paint_selection(const tg_gui_line& line, std::int32_t y)
{
    if (!has_keys_ || !composer_.selecting)
        return;
    const std::string_view selected = tg_gui_composer_selected(composer_);
    // The selection is a view into the composer's own text, so the distance between the pointers
    // is its place there. A copy of the text would break this.
    const auto begin = static_cast<std::size_t>(selected.data() - composer_.text.view().data());
    // Cuts the selection to this line, as a selection may run over several; a line outside of it
    // gets no rectangle.
    const std::size_t from = std::max<std::size_t>(begin, line.start);
    const std::size_t to = std::min<std::size_t>(begin + selected.size(), line.start + line.length);
    if (from < to)
        ops_.fill_rect(tg_pen_selected, {frame_.text_x + width_of(line.start, from), y + frame_.padding + 1,
                                         width_of(from, to), frame_.line_height - 2});
}

void text_painter::paint(const tg_gui_lines& lines)
{
    // The same function decides what paint_text stores as the top, so what is drawn and what is
    // remembered agree.
    const std::size_t first = tg_gui_input_first_shown(state_, lines);
    const std::size_t end = std::min(first + static_cast<std::size_t>(frame_.rows()), lines.size());
    const std::size_t caret = tg_gui_composer_caret(composer_);
    // A caret at the point where a line was wrapped belongs to the later line, because line_at
    // takes the last one that begins there.
    const std::size_t caret_line = tg_gui_input_caret_line(state_, lines);
    std::int32_t y = frame_.box.y;
    // Centred in the first line with both paddings around it. Further lines just add the line
    // height, so the padding counts once.
    std::int32_t baseline = tg_gui_centred_baseline(ops_, y, frame_.line_band());
    for (std::size_t i = first; i < end; ++i, y += frame_.line_height, baseline += frame_.line_height) {
        const tg_gui_line& line = lines[i];
        paint_selection(line, y);
        // An empty line draws no text but may still carry the caret, so the loop goes on below.
        if (line.length > 0)
            ops_.draw_text(tg_pen_text, frame_.text_x, baseline, composer_.text.view().substr(line.start, line.length));
        if (i == caret_line && has_keys_ && composer_.caret_shown)
            tg_gui_draw_caret(ops_, frame_.text_x + width_of(line.start, caret) + 1, baseline);
    }
}

// Text is painted whether or not the composer has the keyboard. An empty composer shows the hint
// without it, and just the caret with it.
void paint_text(tg_gui_state& state, tg_gui_draw_ops& ops, const composer_frame& frame)
{
    const std::int32_t baseline = tg_gui_centred_baseline(ops, frame.box.y, frame.line_band());
    if (!state.composer.text.empty()) {
        const tg_gui_lines lines = tg_gui_input_wrap(state, ops);
        text_painter(state, ops, frame).paint(lines);
        // Kept as a place in the text and not as a line number, since line numbers change when the
        // window is resized or another piece is wrapped.
        state.composer.top = lines[tg_gui_input_first_shown(state, lines)].start;
    } else if (state.keys != tg_gui_keys::composer) {
        // The hint ends before the emoji column, even when that button is switched off.
        const std::int32_t right = tg_gui_send_button_x(ops) - tg_gui_composer_icon_w(ops) - ops.sized(4);
        tg_gui_draw_clipped(ops, tg_pen_dim, frame.text_x, baseline, placeholder(state), right - frame.text_x);
    } else if (state.composer.caret_shown) {
        tg_gui_draw_caret(ops, frame.text_x, baseline);
    }
}

void paint_reply_bar(const tg_gui_state& state, tg_gui_draw_ops& ops, const composer_frame& frame)
{
    if (!has_reply_bar(state))
        return;
    const tg_gui_rect bar{frame.box.x, frame.box.y - reply_height(state, ops), frame.box.width,
                          frame.line_height + ops.sized(2)};
    ops.fill_rect(tg_pen_panel, bar);
    // Painted over the panel, as a strip at the left edge of the bar.
    ops.fill_rect(tg_pen_accent, {bar.x, bar.y, ops.sized(3), bar.height});
    tg_display_text<148> label(state.reply.sender);
    // Without a sender the quote stands alone, with no colon before it.
    if (!label.empty())
        label.append(": ");
    label.append(state.reply.text);
    const std::int32_t baseline = tg_gui_centred_baseline(ops, bar.y, bar.height);
    const std::int32_t close_x = tg_gui_reply_close_x(ops);
    const std::int32_t text_x = bar.x + margin_of(ops);
    // The label ends where the closing "X" has its field, so a long quote cannot run under it.
    tg_gui_draw_clipped(ops, tg_pen_dim, text_x, baseline, label, close_x - text_x);
    ops.draw_text(tg_pen_text, close_x + ops.sized(4), baseline, "X");
}

// --- picked messages ---

void paint_pick_bar(tg_gui_state& state, tg_gui_draw_ops& ops, const composer_frame& frame, std::int32_t picked)
{
    tg_gui_picking& picking = state.picking;
    // Emptied before anything is painted, so a button that finds no room now does not keep its
    // place from an earlier pass.
    picking.forward_button = picking.delete_button = picking.cancel_button = {};
    // Covers the row from the sidebar to the window's edge, and the gap below the box too.
    ops.fill_rect(tg_pen_page, {frame.sidebar, frame.box.y, ops.width() - frame.sidebar,
                                frame.box.height + tg_gui_composer_gap(ops)});
    if (frame.box.width < 40 || frame.box.height < 8)
        return;
    ops.fill_rect(tg_pen_panel, frame.box);
    const std::int32_t margin = margin_of(ops);
    const std::int32_t edge = ops.sized(3);
    std::int32_t right = frame.box.right() - 2 * edge;
    // Sets buttons from right to left. With right at 400, a label of 40 and margins of 8, the
    // button begins at 344 and the next one ends at 336. One that would reach the left edge is
    // left out; its place stays empty and right does not move.
    const auto paint_button = [&](tg_gui_rect& place, const char* label) {
        const std::int32_t width = ops.text_width(label) + 2 * margin;
        const tg_gui_rect button{right - width, frame.box.y + edge, width, frame.box.height - 2 * edge};
        if (button.x <= frame.box.x + edge)
            return;
        ops.fill_rect(tg_pen_accent, button);
        ops.draw_text(tg_pen_on_accent, button.x + margin, tg_gui_centred_baseline(ops, button.y, button.height),
                      label);
        place = button;
        right = button.x - margin;
    };
    // The order of the calls is the order of importance when room is short: Cancel is tried first
    // and stands furthest right.
    paint_button(picking.cancel_button, tg_str(943, "Cancel"));
    paint_button(picking.delete_button, tg_str(1413, "Delete"));
    paint_button(picking.forward_button, tg_str(1414, "Forward"));
    tg_display_text<32> count;
    tg_format(count, tg_str(1361, "%d selected"), picked);
    // The count gets what the buttons have left over, since right now stands before the last
    // painted one.
    tg_gui_draw_clipped(ops, tg_pen_text, frame.box.x + margin,
                        tg_gui_centred_baseline(ops, frame.box.y, frame.line_band()), count,
                        right - frame.box.x - margin);
}

// --- what opens above ---

void paint_popup_ground(tg_gui_draw_ops& ops, const tg_gui_rect& area)
{
    // The popup is announced with its border included. The accent goes down first and the panel
    // over it, which leaves a frame one pixel wide.
    const tg_gui_rect frame = area.widened(1);
    ops.popup_area(frame);
    ops.fill_rect(tg_pen_accent, frame);
    ops.fill_rect(tg_pen_panel, area);
}

void paint_mentions(tg_gui_state& state, tg_gui_draw_ops& ops)
{
    const std::optional<tg_gui_mention_list> list = tg_gui_mention_layout(state, ops);
    if (!list)
        return;
    const tg_gui_mentions& mentions = state.mentions;
    // Written back, because the layout may have moved the top to keep the selected name in view,
    // and the next layout starts from it.
    state.mentions.top = list->top;
    paint_popup_ground(ops, list->area);
    const bool has_scrollbar = mentions.count > list->visible;
    const std::int32_t margin = margin_of(ops);
    const std::int32_t edge = ops.sized(2);
    const std::int32_t thumb_width = ops.sized(3);
    tg_gui_rect row{list->area.x, list->area.y + edge, list->area.width, list->row_height};
    // Runs over the names in view alone. The layout keeps top plus visible within the count, so
    // the index stays in the list.
    for (std::int32_t i = list->top; i < list->top + list->visible; ++i, row.y += row.height) {
        const bool is_selected = i == mentions.selected;
        if (is_selected)
            ops.fill_rect(tg_pen_accent, row);
        tg_gui_draw_clipped(ops, is_selected ? tg_pen_on_accent : tg_pen_text, row.x + margin,
                            tg_gui_centred_baseline(ops, row.y, row.height),
                            mentions.names[static_cast<std::size_t>(i)],
                            row.width - 2 * margin - (has_scrollbar ? 2 * thumb_width : 0));
    }
    if (!has_scrollbar)
        return;
    const std::int32_t height = list->visible * list->row_height;
    // The thumb has the share of the height that the visible names have of all. With 8 of 20 names
    // and a height of 160 it is 64, but it does not get shorter than twice its width.
    const std::int32_t thumb = std::max(2 * thumb_width, list->visible * height / mentions.count);
    const std::int32_t x = list->area.right() - edge - thumb_width;
    const std::int32_t y = list->area.y + edge;
    ops.fill_rect(tg_pen_page, {x, y, thumb_width, height});
    // Spreads the free height over the possible tops: 96 over 12 steps in that example, so the
    // last top brings the thumb to the bottom. The divisor is above 0, because without a scrollbar
    // the function has returned.
    ops.fill_rect(tg_pen_dim,
                  {x, y + (height - thumb) * list->top / (mentions.count - list->visible), thumb_width, thumb});
}

void paint_emoji(const tg_gui_state& state, tg_gui_draw_ops& ops)
{
    if (!state.options.emoji || !state.emoji.open)
        return;
    const tg_gui_emoji_grid grid = tg_gui_emoji_geometry(state, ops);
    paint_popup_ground(ops, grid.area);
    const std::int32_t margin = ops.sized(3);
    for (std::int32_t i = 0; i < grid.cells; ++i) {
        // Cells scrolled out of view have places outside the grid, so they must be skipped before
        // place_of is used.
        if (!grid.shows(i))
            continue;
        const tg_gui_rect cell = grid.place_of(i);
        // The mark belongs to the keyboard; picking by pointer shows none.
        if (state.emoji.by_keyboard && i == state.emoji.selected)
            ops.fill_rect(tg_pen_accent, cell);
        // A glyph that cannot be drawn leaves a small dot, so its cell does not look empty.
        if (!ops.glyph_image(tg_gui_emoji_in_cell(state, grid, i), cell.x + margin, cell.y + margin,
                             grid.cell - 2 * margin))
            ops.fill_rect(tg_pen_text, {cell.x + grid.cell / 2 - 1, cell.y + grid.cell / 2 - 1, 2, 2});
    }
    // A line under the latest ones. They fill the first row, so it is drawn just when that row is
    // in view.
    if (grid.recent > 0 && grid.top == 0)
        ops.fill_rect(tg_pen_accent,
                      {grid.area.x + grid.edge, grid.area.y + grid.edge + grid.cell - 1, grid.cell * grid.columns, 1});
}

// --- the lines of its text ---

// The one that begins last before a place.
std::size_t line_at(const tg_gui_lines& lines, std::size_t place)
{
    // Goes back from the last line, and needs at least one. With lines at 0, 12 and 25, place 12
    // gives the second line and place 11 the first.
    std::size_t line = lines.size() - 1;
    while (line > 0 && lines[line].start > place)
        --line;
    return line;
}

// A long text is wrapped in pieces: the first word behind each 512 letters begins a line, wherever the caret is. So a
// key wraps no more than what is around it, and a press moves nothing under the pointer.
constexpr std::size_t piece_length = 512;

// Depends on the text alone and not on the caret, which keeps line breaks still while the caret
// moves. The text's size as a result means that no such piece begins.
std::size_t piece_start(std::string_view text, std::size_t piece)
{
    constexpr std::size_t longest_in_one = 1024;
    constexpr std::size_t longest_word = 64;
    const std::size_t first = piece * piece_length;
    if (first == 0)
        return 0;
    // A text of up to 1024 bytes is one piece, so short messages are wrapped as a whole.
    if (text.size() <= longest_in_one || first >= text.size())
        return text.size();
    // Begins one byte early, so a blank right before the border counts and the piece begins at the
    // border itself. For piece 1, a blank at 515 is found at index 4 and gives 516, the place
    // behind it.
    const std::string_view around = text.substr(first - 1, longest_word);
    if (const std::size_t blank = around.find_first_of(" \n"); blank != around.npos)
        return first + blank;
    // The user is still writing it.
    if (around.size() < longest_word)
        return text.size();
    // A word with no blank within reach is cut through: at the border if tg_cut_display allows a
    // cut there, else one byte later.
    return tg_cut_display::length(text, first) == first ? first : first + 1;
}

// No more line ends above the caret than this.
std::size_t without_many_lines(std::string_view text, std::size_t start, std::size_t caret)
{
    constexpr std::size_t most_line_ends = 64;
    std::size_t line_ends = 0;
    // Goes back from the caret and stops at the 65th line end, so 64 remain above. This bounds the
    // work for a text of many short or empty lines, which the length of the pieces does not.
    for (std::size_t place = caret; place-- > start;)
        if (text[place] == '\n' && ++line_ends > most_line_ends)
            return place + 1;
    return start;
}

}  // namespace

// Gives the lines around the caret, not of the whole text. Their starts are places in the whole
// text, but an index into the result is no line number of the message.
tg_gui_lines tg_gui_input_wrap(const tg_gui_state& state, tg_gui_draw_ops& ops)
{
    // Enough for the lines that are shown above it, or below.
    constexpr std::size_t reach = 768;
    const std::string_view text = state.composer.text;
    const std::size_t caret = tg_gui_composer_caret(state.composer);
    const std::int32_t icon = state.options.emoji ? tg_gui_composer_icon_w(ops) : 0;
    // What lies between the text's left edge and the Send button, less the emoji column and a
    // margin. The lower limit keeps the width usable in a very narrow window.
    const std::int32_t width =
        std::max(tg_gui_send_button_x(ops) - tg_gui_input_text_x(ops) - icon - margin_of(ops), ops.sized(20));
    // Subtracts without going below 0. A caret at 2000 begins with piece 2, and the loop runs to
    // piece 5, since 2560 is not beyond 2768. A caret at 100 begins with piece 0.
    std::size_t piece = (std::max(caret, reach) - reach) / piece_length;
    std::size_t start = without_many_lines(text, piece_start(text, piece), caret);
    tg_gui_lines lines;
    for (; piece * piece_length <= caret + reach; ++piece) {
        // A piece ends where the next one begins, so no letter is left out or wrapped twice.
        const std::size_t end = piece_start(text, piece + 1);
        // Nothing is left to wrap when the text has ended, or when the limit on line ends has
        // moved the start behind this piece.
        if (start < end)
            for (const tg_gui_line& line : tg_gui_wrap(ops, text.substr(start, end - start), width))
                lines.push_back({static_cast<std::uint32_t>(start) + line.start, line.length});
        // Keeps a start that is already further on, or lines that were left out above would come
        // back.
        start = std::max(start, end);
    }
    // The caret needs a line to stand on.
    if (start == text.size() && (text.empty() || text.ends_with('\n')))
        lines.push_back({static_cast<std::uint32_t>(start), 0});
    return lines;
}

// The index is valid for the lines that were passed in, so they must come from the same text and
// caret.
std::size_t tg_gui_input_caret_line(const tg_gui_state& state, const tg_gui_lines& lines)
{
    return line_at(lines, tg_gui_composer_caret(state.composer));
}

// Moves the remembered top no further than needed to have the caret in view, so the text does not
// jump while the caret walks within the box.
std::size_t tg_gui_input_first_shown(const tg_gui_state& state, const tg_gui_lines& lines)
{
    const std::size_t rows = std::min(lines.size(), std::size_t{most_rows});
    const std::size_t caret_line = tg_gui_input_caret_line(state, lines);
    // The highest top that still has the caret in the last row, or 0 when all lines above it fit.
    const std::size_t least = caret_line + 1 > rows ? caret_line + 1 - rows : 0;
    return std::min(std::clamp(line_at(lines, state.composer.top), least, caret_line), lines.size() - rows);
}

// frame_of takes its height from here, so nothing that is called from here may ask for the frame.
// Outside of a chat the text is not wrapped, and one row is enough.
std::int32_t tg_gui_input_rows(const tg_gui_state& state, tg_gui_draw_ops& ops)
{
    if (state.mode != tg_gui_mode::chat || state.composer.text.empty())
        return 1;
    return std::min(static_cast<std::int32_t>(tg_gui_input_wrap(state, ops).size()), most_rows);
}

// The height of all that belongs to the row, without the status line. It has to add up the same
// parts as frame_of, with the reply bar on top.
std::int32_t tg_gui_input_layout_height(const tg_gui_state& state, tg_gui_draw_ops& ops)
{
    return ops.line_height() * tg_gui_input_rows(state, ops) + 2 * padding_of(ops) + tg_gui_composer_gap(ops) +
           reply_height(state, ops);
}

std::int32_t tg_gui_composer_gap(tg_gui_draw_ops& ops)
{
    return ops.sized(4);
}

// Used for the paper clip at the left and for the emoji button at the right, so a change moves
// both and the text between them.
std::int32_t tg_gui_composer_icon_w(tg_gui_draw_ops& ops)
{
    return ops.sized(22);
}

// The text begins behind the paper clip. Wrapping, painting and the frame all take the place from
// here.
std::int32_t tg_gui_input_text_x(tg_gui_draw_ops& ops)
{
    return tg_gui_sidebar_w(ops) + margin_of(ops) + tg_gui_composer_icon_w(ops) + ops.sized(4);
}

std::int32_t tg_gui_reply_close_x(tg_gui_draw_ops& ops)
{
    return ops.width() - ops.sized(26);
}

// Wraps the text anew to find the height, so one result is better kept than asked for repeatedly.
tg_gui_rect tg_gui_composer_box(const tg_gui_state& state, tg_gui_draw_ops& ops)
{
    return frame_of(state, ops).box;
}

// A label wider than the minimum moves the button's left edge: a label of 60 with margins of 8
// needs 76. The text's width follows, as wrapping measures up to this edge.
std::int32_t tg_gui_send_button_x(tg_gui_draw_ops& ops)
{
    const std::int32_t margin = margin_of(ops);
    return ops.width() - margin - std::max(ops.text_width(send_label()) + 2 * margin, ops.sized(56));
}

// Marks on the rows count while picking is active; otherwise the answer is 0 whatever they say.
std::int32_t tg_gui_picked_count(const tg_gui_state& state)
{
    if (!state.picking.active)
        return 0;
    return static_cast<std::int32_t>(std::ranges::count(state.messages.rows(), true, &tg_gui_message_row::picked));
}

// Places the list above the box and the reply bar. Changes nothing in the state: the painter
// stores the new top itself.
std::optional<tg_gui_mention_list> tg_gui_mention_layout(const tg_gui_state& state, tg_gui_draw_ops& ops)
{
    constexpr std::int32_t most_visible = 8;
    const tg_gui_mentions& mentions = state.mentions;
    if (state.keys != tg_gui_keys::composer || !mentions.open || mentions.count <= 0 || state.mode != tg_gui_mode::chat)
        return std::nullopt;
    const composer_frame frame = frame_of(state, ops);
    const std::int32_t bottom = frame.box.y - reply_height(state, ops);
    const std::int32_t edges = 2 * ops.sized(2);
    tg_gui_mention_list list;
    list.row_height = frame.line_height + ops.sized(4);
    // The number of names, the limit of 8 and the free height all restrict it, but one row is kept
    // even without room for it.
    list.visible =
        std::max<std::int32_t>(std::min({mentions.count, most_visible, (bottom - edges - 2) / list.row_height}), 1);
    const std::int32_t height = list.visible * list.row_height + edges;
    list.area = {frame.box.x, std::max<std::int32_t>(bottom - height - 2, 0), std::min(ops.sized(300), frame.box.width),
                 height};
    // Scrolls just far enough to show the selected name: with 8 visible, a top of 0 and name 12
    // selected, the top becomes 5. With nothing selected, a negative index still leaves the lower
    // limit below the upper one, as clamp requires.
    list.top =
        std::clamp(mentions.top, mentions.selected - list.visible + 1, std::max<std::int32_t>(mentions.selected, 0));
    // Comes last, so the list has no empty rows at its end even if it has become shorter since the
    // top was stored.
    list.top = std::clamp<std::int32_t>(list.top, 0, mentions.count - list.visible);
    return list;
}

// The latest ones fill the first row from the left, and the sheet starts again at the first column
// below them. A row above the scrolled top gives a place outside the area.
tg_gui_rect tg_gui_emoji_grid::place_of(std::int32_t index) const
{
    const std::int32_t column = index < recent ? index : (index - recent) % columns;
    return {area.x + edge + column * cell, area.y + edge + (row_of(index) - top) * cell, cell, cell};
}

// With 10 columns and 3 latest ones, cell 3 is the first of row 1 and cell 13 the first of row 2.
// Without latest ones the sheet begins in row 0.
std::int32_t tg_gui_emoji_grid::row_of(std::int32_t index) const
{
    return index < recent ? 0 : (index - recent) / columns + (recent > 0 ? 1 : 0);
}

tg_gui_emoji_grid tg_gui_emoji_geometry(const tg_gui_state& state, tg_gui_draw_ops& ops)
{
    constexpr std::int32_t smallest_glyph = 16;
    const auto sheet = static_cast<std::int32_t>(tg_emoji_sheet_codepoints.size());
    const composer_frame frame = frame_of(state, ops);
    tg_gui_emoji_grid grid;
    grid.edge = ops.sized(2);
    // The glyph with 3 units around it, the same margin that paint_emoji takes off again.
    grid.cell = std::max(frame.line_height, smallest_glyph) + 2 * ops.sized(3);
    grid.columns = std::clamp<std::int32_t>(frame.box.width / grid.cell, 4, 16);
    // No more than one row of them, since row_of counts them as a single row.
    grid.recent = std::min(static_cast<std::int32_t>(state.emoji.recent.size()), grid.columns);
    grid.cells = grid.recent + sheet;
    const std::int32_t bottom = frame.box.y - reply_height(state, ops) - 2;
    // Rounded up for a last row that is not full: 100 emoji in 16 columns take 7 rows, and the
    // latest ones add another.
    const std::int32_t all_rows = (sheet + grid.columns - 1) / grid.columns + (grid.recent > 0 ? 1 : 0);
    const std::int32_t edges = 2 * grid.edge;
    grid.rows = std::clamp<std::int32_t>((bottom - edges) / grid.cell, 1, all_rows);
    // A top stored for a larger grid is brought back here, so the last page stays full. The state
    // itself is not changed.
    grid.top = std::clamp<std::int32_t>(state.emoji.top, 0, all_rows - grid.rows);
    const std::int32_t height = grid.cell * grid.rows + edges;
    grid.area = {frame.box.x, std::max<std::int32_t>(bottom - height, 0), grid.cell * grid.columns + edges, height};
    return grid;
}

// Both ways lead to an index in the sheet: the latest ones store it, and for other cells it is the
// distance behind them. With 3 latest ones, cell 3 is sheet index 0.
std::uint32_t tg_gui_emoji_in_cell(const tg_gui_state& state, const tg_gui_emoji_grid& grid, std::int32_t index)
{
    return index < grid.recent ? state.emoji.recent[static_cast<std::size_t>(index)]
                               : static_cast<std::uint32_t>(index - grid.recent);
}

// Paints one of three forms: the bar for picked messages, the notice of a closed chat, or the
// composer with what opens above it. Picked messages go before a closed chat, so they can be
// handled there too.
void tg_gui_paint_input_row(tg_gui_state& state, tg_gui_draw_ops& ops)
{
    // The rows are found by dividing by the line height, and a window without size has no place
    // for the box.
    if (ops.width() < 1 || ops.height() < 1 || ops.line_height() < 1)
        return;
    // What came from another device may be higher, and lies over the messages until all is painted.
    state.composer.area_height = std::max(state.composer.area_height, tg_gui_input_layout_height(state, ops));
    const composer_frame frame = frame_of(state, ops);
    if (const std::int32_t picked = tg_gui_picked_count(state); picked > 0) {
        paint_pick_bar(state, ops, frame, picked);
        return;
    }
    if (state.composer.is_closed()) {
        ops.fill_rect(tg_pen_panel, frame.box);
        tg_gui_draw_clipped(ops, tg_pen_dim, frame.box.x + margin_of(ops),
                            tg_gui_centred_baseline(ops, frame.box.y, frame.line_band()), state.composer.closed,
                            frame.box.width - 2 * margin_of(ops));
        return;
    }
    // The bar and the box come first, since the icons, the text and the Send button stand on the
    // box.
    paint_reply_bar(state, ops, frame);
    ops.fill_rect(tg_pen_panel, frame.box);
    paint_attach_button(ops, frame);
    paint_text(state, ops, frame);
    if (!state.composer.is_read_only())
        paint_send_button(ops, frame);
    paint_emoji_button(state, ops, frame);
    // The lists come last because they lie over what is above the box, the reply bar included. If
    // both are open, the emoji lie on top.
    paint_mentions(state, ops);
    paint_emoji(state, ops);
}
