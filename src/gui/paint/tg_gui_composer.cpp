#include "tg_gui_composer.hpp"

#include <algorithm>

#include "tg_gui_sidebar.hpp"
#include "tg_gui_text.hpp"
#include "tg_locale.hpp"

namespace {

constexpr std::int32_t most_rows = 4;

// Where the composer's box lies. Everything else is placed by it.
struct composer_frame {
    std::int32_t sidebar = 0;
    std::int32_t line_height = 0;
    tg_gui_rect box;  // with the Send button in it

    std::int32_t text_x() const { return tg_gui_input_text_x(sidebar); }
    std::int32_t rows() const { return (box.height - 10) / line_height; }
};

bool has_reply_bar(const tg_gui_state& state)
{
    return state.reply.id != 0;
}

std::int32_t reply_height(const tg_gui_state& state, std::int32_t line_height)
{
    return has_reply_bar(state) ? line_height + 7 : 0;
}

composer_frame frame_of(const tg_gui_state& state, tg_gui_draw_ops& ops)
{
    const std::int32_t line_height = ops.line_height();
    const std::int32_t sidebar = tg_gui_sidebar_w(ops.width());
    const std::int32_t text_height = line_height * tg_gui_input_rows(state, ops);
    const std::int32_t top = ops.height() - (line_height + 6) - (text_height + 14);
    return {sidebar, line_height, {sidebar + 8, top, ops.width() - sidebar - 16, text_height + 10}};
}

// --- the icons ---

constexpr std::array<std::uint32_t, 16> small_clip{0x0,    0x0,    0x70,   0x88,   0x108,  0x208,  0x490, 0x920,
                                                   0x1248, 0x2490, 0x2320, 0x2040, 0x2080, 0x1100, 0xe00, 0x0};
constexpr std::array<std::uint32_t, 20> large_clip{0x0,     0x0,     0x60,   0x90,   0x108,  0x208,   0x410,
                                                   0x920,   0x1248,  0x2490, 0x4920, 0x9240, 0x11480, 0x10900,
                                                   0x10200, 0x10400, 0x8800, 0x7000, 0x0,    0x0};

void paint_bitmap(tg_gui_draw_ops& ops, std::int32_t pen, std::int32_t x, std::int32_t y,
                  std::span<const std::uint32_t> rows)
{
    const auto width = static_cast<std::int32_t>(rows.size());
    for (const std::uint32_t row : rows) {
        const auto is_set = [&](std::int32_t column) {
            return column < width && (row >> (width - 1 - column) & 1) != 0;
        };
        for (std::int32_t column = 0; column < width; ++column) {
            const std::int32_t start = column;
            while (is_set(column))
                ++column;
            if (column > start)
                ops.fill_rect(pen, {x + start, y, column - start, 1});
        }
        ++y;
    }
}

void paint_attach_button(tg_gui_draw_ops& ops, const composer_frame& frame)
{
    const bool is_small = frame.box.height + 4 < 26;
    const std::span<const std::uint32_t> rows = is_small ? std::span<const std::uint32_t>(small_clip) : large_clip;
    const std::int32_t y = frame.box.y + (frame.box.height - static_cast<std::int32_t>(rows.size())) / 2;
    paint_bitmap(ops, tg_pen_dim, frame.box.x + (is_small ? 3 : 1), y, rows);
}

constexpr std::int32_t send_margin = 8;

const char* send_label()
{
    return tg_str(1416, "Send");
}

void paint_send_button(tg_gui_draw_ops& ops, const composer_frame& frame)
{
    const std::int32_t x = tg_gui_send_button_x(ops);
    const tg_gui_rect button{x, frame.box.y, frame.box.right() - x, frame.box.height};
    ops.fill_rect(tg_pen_accent, button);
    ops.draw_text(tg_pen_on_accent, x + send_margin, tg_gui_centred_baseline(ops, button.y, button.height),
                  send_label());
}

void paint_emoji_button(const tg_gui_state& state, tg_gui_draw_ops& ops, const composer_frame& frame)
{
    constexpr char32_t smile = 0x1F600;
    if (!state.options.emoji)
        return;
    const std::int32_t side = std::clamp<std::int32_t>(frame.box.height - 4, 8, 16);
    const std::int32_t x = tg_gui_send_button_x(ops) - 22 + (22 - side) / 2;
    const std::int32_t y = frame.box.y + (frame.box.height - side) / 2;
    if (state.emoji.open)
        ops.fill_rect(tg_pen_accent, {x - 2, y - 2, side + 4, side + 4});
    if (!ops.glyph_image(tg_gui_emoji_index_of(smile).value_or(0), x, y, side))
        ops.draw_text(tg_pen_text, x, y + side - 2, ":)");
}

// --- the text ---

const char* placeholder(const tg_gui_state& state)
{
    return state.header.bot_to_start ? tg_str(1453, "Press Enter to start the bot")
                                     : tg_str(1415, "Write a message...");
}

class text_painter {
public:
    text_painter(const tg_gui_state& state, tg_gui_draw_ops& ops, const composer_frame& frame)
        : composer_(state.composer), has_keys_(state.keys == tg_gui_keys::composer), ops_(ops), frame_(frame)
    {
    }

    void paint(const tg_gui_lines& lines);

private:
    std::int32_t width_of(std::size_t from, std::size_t to) const
    {
        return to > from ? ops_.text_width(composer_.text.view().substr(from, to - from)) : 0;
    }
    void paint_selection(const tg_gui_line& line, std::int32_t y);

    const tg_gui_composer& composer_;
    const bool has_keys_;
    tg_gui_draw_ops& ops_;
    const composer_frame& frame_;
};

void text_painter::paint_selection(const tg_gui_line& line, std::int32_t y)
{
    if (!has_keys_ || !composer_.selecting)
        return;
    const auto [low, high] = std::minmax(composer_.selection_anchor, composer_.caret);
    const std::size_t from =
        std::max<std::size_t>(static_cast<std::size_t>(std::max<std::int32_t>(low, 0)), line.start);
    const std::size_t to =
        std::min<std::size_t>(static_cast<std::size_t>(std::max<std::int32_t>(high, 0)), line.start + line.length);
    if (from < to)
        ops_.fill_rect(tg_pen_selected, {frame_.text_x() + width_of(line.start, from), y + 6, width_of(from, to),
                                         frame_.line_height - 2});
}

void text_painter::paint(const tg_gui_lines& lines)
{
    const std::size_t rows = std::min<std::size_t>(static_cast<std::size_t>(frame_.rows()), lines.count);
    const std::size_t first = lines.count - rows;
    const auto caret = static_cast<std::size_t>(
        std::clamp<std::int32_t>(composer_.caret, 0, static_cast<std::int32_t>(composer_.text.size())));
    // On the line that begins last before it.
    std::size_t caret_line = lines.count - 1;
    while (caret_line > 0 && lines.list[caret_line].start > caret)
        --caret_line;
    std::int32_t y = frame_.box.y;
    std::int32_t baseline = tg_gui_centred_baseline(ops_, y, frame_.line_height + 10);
    for (std::size_t i = first; i < lines.count; ++i, y += frame_.line_height, baseline += frame_.line_height) {
        const tg_gui_line& line = lines.list[i];
        paint_selection(line, y);
        if (line.length > 0)
            ops_.draw_text(tg_pen_text, frame_.text_x(), baseline,
                           composer_.text.view().substr(line.start, line.length));
        if (i == caret_line && has_keys_ && composer_.caret_shown)
            tg_gui_draw_caret(ops_, frame_.text_x() + width_of(line.start, caret) + 1, baseline);
    }
}

void paint_text(const tg_gui_state& state, tg_gui_draw_ops& ops, const composer_frame& frame)
{
    const std::int32_t baseline = tg_gui_centred_baseline(ops, frame.box.y, frame.line_height + 10);
    if (!state.composer.text.empty()) {
        tg_gui_lines lines;
        tg_gui_input_wrap(state, ops, lines);
        text_painter(state, ops, frame).paint(lines);
    } else if (state.keys != tg_gui_keys::composer) {
        tg_gui_draw_clipped(ops, tg_pen_dim, frame.text_x(), baseline, placeholder(state),
                            tg_gui_send_button_x(ops) - 26 - frame.text_x());
    } else if (state.composer.caret_shown) {
        tg_gui_draw_caret(ops, frame.text_x(), baseline);
    }
}

void paint_reply_bar(const tg_gui_state& state, tg_gui_draw_ops& ops, const composer_frame& frame)
{
    if (!has_reply_bar(state))
        return;
    const tg_gui_rect bar{frame.box.x, frame.box.y - frame.line_height - 7, frame.box.width, frame.line_height + 2};
    ops.fill_rect(tg_pen_panel, bar);
    ops.fill_rect(tg_pen_accent, {bar.x, bar.y, 3, bar.height});
    tg_display_text<148> label(state.reply.sender);
    label.append(": ");
    label.append(state.reply.text);
    const std::int32_t baseline = tg_gui_centred_baseline(ops, bar.y, bar.height);
    tg_gui_draw_clipped(ops, tg_pen_dim, bar.x + 8, baseline, label, bar.width - 26);
    ops.draw_text(tg_pen_text, ops.width() - 22, baseline, "X");
}

// --- picked messages ---

void paint_pick_bar(tg_gui_state& state, tg_gui_draw_ops& ops, const composer_frame& frame, std::int32_t picked)
{
    tg_gui_picking& picking = state.picking;
    picking.forward_button = picking.delete_button = picking.cancel_button = {};
    ops.fill_rect(tg_pen_page, {frame.sidebar, frame.box.y, ops.width() - frame.sidebar, frame.box.height + 4});
    if (frame.box.width < 40 || frame.box.height < 8)
        return;
    ops.fill_rect(tg_pen_panel, frame.box);
    std::int32_t right = frame.box.right() - 6;
    const auto paint_button = [&](tg_gui_rect& place, const char* label) {
        const std::int32_t width = ops.text_width(label) + 16;
        const tg_gui_rect button{right - width, frame.box.y + 3, width, frame.box.height - 6};
        if (button.x <= frame.sidebar + 11)
            return;
        ops.fill_rect(tg_pen_accent, button);
        ops.draw_text(tg_pen_on_accent, button.x + 8, tg_gui_centred_baseline(ops, button.y, button.height), label);
        place = button;
        right = button.x - 8;
    };
    paint_button(picking.cancel_button, tg_str(943, "Cancel"));
    paint_button(picking.delete_button, tg_str(1413, "Delete"));
    paint_button(picking.forward_button, tg_str(1414, "Forward"));
    tg_display_text<32> count;
    tg_format(count, tg_str(1361, "%d selected"), picked);
    tg_gui_draw_clipped(ops, tg_pen_text, frame.box.x + 8,
                        tg_gui_centred_baseline(ops, frame.box.y, frame.line_height + 10), count,
                        right - frame.box.x - 8);
}

// --- what opens above ---

void paint_popup_ground(tg_gui_draw_ops& ops, const tg_gui_rect& area)
{
    const tg_gui_rect frame = tg_gui_popup_frame(area);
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
    state.mentions.top = list->top;
    paint_popup_ground(ops, list->area);
    const bool has_scrollbar = mentions.count > list->visible;
    tg_gui_rect row{list->area.x, list->area.y + 2, list->area.width, list->row_height};
    for (std::int32_t i = list->top; i < list->top + list->visible; ++i, row.y += row.height) {
        const bool is_selected = i == mentions.selected;
        if (is_selected)
            ops.fill_rect(tg_pen_accent, row);
        tg_gui_draw_clipped(ops, is_selected ? tg_pen_on_accent : tg_pen_text, row.x + 8, row.y + ops.line_height(),
                            mentions.names[static_cast<std::size_t>(i)], row.width - 16 - (has_scrollbar ? 6 : 0));
    }
    if (!has_scrollbar)
        return;
    const std::int32_t height = list->visible * list->row_height;
    const std::int32_t thumb = std::max<std::int32_t>(6, list->visible * height / mentions.count);
    const std::int32_t x = list->area.right() - 5;
    ops.fill_rect(tg_pen_page, {x, list->area.y + 2, 3, height});
    ops.fill_rect(tg_pen_dim,
                  {x, list->area.y + 2 + (height - thumb) * list->top / (mentions.count - list->visible), 3, thumb});
}

void paint_emoji(const tg_gui_state& state, tg_gui_draw_ops& ops)
{
    if (!state.options.emoji || !state.emoji.open)
        return;
    const tg_gui_emoji_grid grid = tg_gui_emoji_geometry(state, ops);
    paint_popup_ground(ops, grid.area);
    for (std::int32_t i = 0; i < grid.cells; ++i) {
        const tg_gui_rect cell = grid.place_of(i);
        if (cell.bottom() > grid.area.bottom())
            break;
        if (state.emoji.by_keyboard && i == state.emoji.selected)
            ops.fill_rect(tg_pen_accent, cell);
        if (!ops.glyph_image(tg_gui_emoji_in_cell(state, grid, i), cell.x + 3, cell.y + 3, grid.cell - 6))
            ops.fill_rect(tg_pen_text, {cell.x + grid.cell / 2 - 1, cell.y + grid.cell / 2 - 1, 2, 2});
    }
    if (grid.recent > 0)
        ops.fill_rect(tg_pen_accent, {grid.area.x + 2, grid.area.y + grid.cell + 1, grid.cell * grid.columns, 1});
}

}  // namespace

void tg_gui_input_wrap(const tg_gui_state& state, tg_gui_draw_ops& ops, tg_gui_lines& lines)
{
    constexpr std::size_t wrapped_tail = 1024;
    constexpr std::size_t least_shown = 4;
    constexpr std::size_t most_line_ends = 64;
    const std::string_view text = state.composer.text;
    std::size_t start = 0;
    if (text.size() > wrapped_tail) {
        // From the start of a line, else of a word; one that has just ended would leave nothing to see.
        const std::size_t tail = text.size() - wrapped_tail;
        const std::string_view breakable = text.substr(0, text.size() - least_shown);
        const std::size_t line = breakable.find('\n', tail - 1);
        const std::size_t word = breakable.find(' ', tail);
        const std::size_t unit = tg_cut_display::length(text, tail) == tail ? tail : tail + 1;
        start = line != text.npos ? line + 1 : word != text.npos ? word + 1 : unit;
    }
    std::size_t line_ends = 0;
    for (std::size_t place = text.size(); place-- > start;)
        if (text[place] == '\n' && ++line_ends > most_line_ends) {
            start = place + 1;
            break;
        }
    const std::int32_t sidebar = tg_gui_sidebar_w(ops.width());
    const std::int32_t width = tg_gui_send_button_x(ops) - sidebar - 64 + (state.options.emoji ? 0 : 22);
    tg_gui_wrap(ops, text.substr(start), std::max<std::int32_t>(width, 20), lines);
    for (tg_gui_line& line : std::span(lines.list).first(lines.count))
        line.start += static_cast<std::uint32_t>(start);
    // The caret needs a line to stand on.
    if (text.ends_with('\n') && lines.count < lines.list.size())
        lines.list[lines.count++] = {static_cast<std::uint32_t>(text.size()), 0};
}

std::int32_t tg_gui_input_rows(const tg_gui_state& state, tg_gui_draw_ops& ops)
{
    if (state.mode != tg_gui_mode::chat || state.composer.text.empty())
        return 1;
    tg_gui_lines lines;
    tg_gui_input_wrap(state, ops, lines);
    return std::min(static_cast<std::int32_t>(lines.count), most_rows);
}

std::int32_t tg_gui_input_layout_height(const tg_gui_state& state, tg_gui_draw_ops& ops)
{
    const std::int32_t line_height = ops.line_height();
    return line_height * tg_gui_input_rows(state, ops) + 14 + reply_height(state, line_height);
}

tg_gui_rect tg_gui_composer_box(const tg_gui_state& state, tg_gui_draw_ops& ops)
{
    return frame_of(state, ops).box;
}

std::int32_t tg_gui_send_button_x(tg_gui_draw_ops& ops)
{
    constexpr std::int32_t least_width = 56;
    return ops.width() - 8 - std::max(ops.text_width(send_label()) + 2 * send_margin, least_width);
}

std::int32_t tg_gui_picked_count(const tg_gui_state& state)
{
    if (!state.picking.active)
        return 0;
    return static_cast<std::int32_t>(std::ranges::count(state.messages.rows(), true, &tg_gui_message_row::picked));
}

std::optional<tg_gui_mention_list> tg_gui_mention_layout(const tg_gui_state& state, tg_gui_draw_ops& ops)
{
    constexpr std::int32_t most_visible = 8;
    const tg_gui_mentions& mentions = state.mentions;
    if (state.keys != tg_gui_keys::composer || !mentions.open || mentions.count <= 0 || state.mode != tg_gui_mode::chat)
        return std::nullopt;
    const composer_frame frame = frame_of(state, ops);
    const std::int32_t bottom = frame.box.y - reply_height(state, frame.line_height);
    tg_gui_mention_list list;
    list.row_height = frame.line_height + 4;
    list.visible = std::max<std::int32_t>(std::min({mentions.count, most_visible, (bottom - 6) / list.row_height}), 1);
    const std::int32_t height = list.visible * list.row_height + 4;
    const std::int32_t width = frame.box.x + 300 < ops.width() - 7 ? 300 : frame.box.width;
    list.area = {frame.box.x, std::max<std::int32_t>(bottom - height - 2, 0), width, height};
    list.top =
        std::clamp(mentions.top, mentions.selected - list.visible + 1, std::max<std::int32_t>(mentions.selected, 0));
    list.top = std::clamp<std::int32_t>(list.top, 0, mentions.count - list.visible);
    return list;
}

tg_gui_rect tg_gui_emoji_grid::place_of(std::int32_t index) const
{
    const bool is_recent = index < recent;
    const std::int32_t column = is_recent ? index : (index - recent) % columns;
    const std::int32_t row = is_recent ? 0 : (index - recent) / columns + (recent > 0 ? 1 : 0);
    return {area.x + 2 + column * cell, area.y + 2 + row * cell, cell, cell};
}

tg_gui_emoji_grid tg_gui_emoji_geometry(const tg_gui_state& state, tg_gui_draw_ops& ops)
{
    constexpr std::int32_t smallest_glyph = 16;
    const auto sheet = static_cast<std::int32_t>(tg_emoji_sheet_codepoints.size());
    const composer_frame frame = frame_of(state, ops);
    tg_gui_emoji_grid grid;
    grid.cell = std::max(frame.line_height, smallest_glyph) + 6;
    grid.columns = std::clamp<std::int32_t>(frame.box.width / grid.cell, 4, 16);
    grid.recent = std::min(state.emoji.recent_count, grid.columns);
    grid.cells = grid.recent + sheet;
    const std::int32_t bottom = frame.box.y - reply_height(state, frame.line_height) - 2;
    const std::int32_t all_rows = (sheet + grid.columns - 1) / grid.columns + (grid.recent > 0 ? 1 : 0);
    grid.rows = std::clamp<std::int32_t>((bottom - 4) / grid.cell, 1, all_rows);
    const std::int32_t height = grid.cell * grid.rows + 4;
    grid.area = {frame.box.x, std::max<std::int32_t>(bottom - height, 0), grid.cell * grid.columns + 4, height};
    return grid;
}

std::uint32_t tg_gui_emoji_in_cell(const tg_gui_state& state, const tg_gui_emoji_grid& grid, std::int32_t index)
{
    return index < grid.recent ? state.emoji.recent[static_cast<std::size_t>(index)]
                               : static_cast<std::uint32_t>(index - grid.recent);
}

void tg_gui_paint_input_row(tg_gui_state& state, tg_gui_draw_ops& ops)
{
    if (ops.width() < 1 || ops.height() < 1 || ops.line_height() < 1)
        return;
    const composer_frame frame = frame_of(state, ops);
    if (const std::int32_t picked = tg_gui_picked_count(state); picked > 0) {
        paint_pick_bar(state, ops, frame, picked);
        return;
    }
    paint_reply_bar(state, ops, frame);
    ops.fill_rect(tg_pen_panel, frame.box);
    paint_attach_button(ops, frame);
    paint_text(state, ops, frame);
    paint_send_button(ops, frame);
    paint_emoji_button(state, ops, frame);
    paint_mentions(state, ops);
    paint_emoji(state, ops);
}
