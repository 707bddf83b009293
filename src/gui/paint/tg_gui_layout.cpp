/*
 * Works out how the transcript's message rows lie and how high each is. A height request goes
 * through tg_gui_message_height_kept, which builds a key from the row, its grouping and the
 * caller's measure key, and runs tg_gui_bubble_geometry only when that key differs from the one
 * kept in the row. The geometry sizes the picture box first, then wraps the text, then settles the
 * bubble's width, and last breaks the reactions into rows at that width. Measuring and painting
 * reactions share one walk over the pills, so both break rows at the same places when given the
 * same width.
 */
#include "tg_gui_layout.hpp"

#include <algorithm>

#include "tg_display.hpp"
#include "tg_gui_text.hpp"
#include "tg_locale.hpp"

namespace {

struct size {
    std::int32_t width = 0;
    std::int32_t height = 0;
};

// The width is the least of three quarters of the room, the largest picture, the sticker limit and
// the picture's own width; the height follows from the proportions. With sizes unscaled and room
// for 400, a picture of 500 by 2000 starts 300 wide and 1200 high, which is over 448, so it
// becomes 112 by 448. An unknown size or no room gives an empty box.
size picture_size(tg_gui_draw_ops& ops, const tg_gui_message_row& row, std::int32_t most_width)
{
    const tg_message_picture& picture = *row.extras.picture;
    if (picture.width == 0 || picture.height == 0 || most_width <= 0)
        return {};
    const std::int32_t largest_picture = ops.sized(448);
    std::int32_t width = std::clamp<std::int32_t>(3 * most_width / 4, 1, largest_picture);
    if (tg_gui_message_is_sticker_still(row))
        width = std::min(width, ops.sized(160));
    // Capped before the cast, as a huge unsigned width could turn negative or overflow when
    // scaled.
    constexpr std::uint32_t beyond_reason = 4096;
    width = std::min(width, ops.sized(static_cast<std::int32_t>(std::min(picture.width, beyond_reason))));
    // In 64 bits, because a 32-bit height times the width may not fit in 32. Both results are kept
    // at 1 or more, so a very flat or very narrow picture still has a box.
    const auto height = static_cast<std::int64_t>(picture.height) * width / picture.width;
    if (height <= largest_picture)
        return {width, std::max<std::int32_t>(static_cast<std::int32_t>(height), 1)};
    return {std::max<std::int32_t>(static_cast<std::int32_t>(std::int64_t{width} * largest_picture / height), 1),
            largest_picture};
}

// Without inline photos the box is one line high and as wide as the label. A picture of unknown
// size leaves the box 0 high and without a gap, which makes set_lines wrap the whole text instead.
void set_box(tg_gui_draw_ops& ops, const tg_gui_message_row& row, const tg_gui_column& column, std::int32_t most_width,
             tg_gui_bubble& bubble)
{
    if (!row.extras.picture)
        return;
    const size box = column.inline_photos ? picture_size(ops, row, most_width)
                                          : size{ops.text_width(tg_gui_picture_label(row)), column.line_height};
    bubble.box_width = box.width;
    bubble.box_height = box.height;
    bubble.box_gap = box.height > 0 ? ops.sized(4) : 0;
}

// Must run after set_box, since the box's height decides which part is wrapped. When the picture
// replaces the text, only what comes before body_offset is kept; with an offset of 0 there are no
// lines at all, not even an empty one.
void set_lines(tg_gui_draw_ops& ops, const tg_gui_message_row& row, std::int32_t width, tg_gui_bubble& bubble)
{
    const std::string_view text = row.text;
    // The picture stands for its label. One that expired has only the label left.
    if (bubble.box_height == 0 || !row.extras.picture->replaces_text)
        bubble.text = tg_gui_wrap(ops, text, width);
    else if (row.body_offset > 0)
        bubble.text = tg_gui_wrap(ops, text.substr(0, row.body_offset), width);
}

// The lines have to be offsets into this same text. Those of set_lines are, even where it wrapped
// only the beginning, because that part starts at byte 0.
std::int32_t widest_line(tg_gui_draw_ops& ops, std::string_view text, const tg_gui_lines& lines)
{
    std::int32_t widest = 0;
    for (const tg_gui_line& line : lines)
        widest = std::max(widest, tg_gui_marked_width(ops, text.substr(line.start, line.length)));
    return widest;
}

bool shows_delivery(const tg_gui_message_row& row)
{
    return row.own && row.delivery != tg_gui_delivery::none;
}

std::int32_t footer_width_of(tg_gui_draw_ops& ops, const tg_gui_message_row& row, std::int32_t line_height)
{
    std::int32_t width = tg_gui_views_mark_width(ops, row);
    if (!row.time_line.empty())
        width += ops.text_width(row.time_line);
    // A read message takes half a check more, rounded up: a line height of 14 gives a check of 7,
    // and 7 + 4 = 11 when read. The gap before it is there only if a time precedes it.
    const std::int32_t check = tg_gui_check_size(row, line_height);
    if (check > 0)
        width += (row.time_line.empty() ? 0 : ops.sized(4)) + check +
                 (row.delivery == tg_gui_delivery::read ? (check + 1) / 2 : 0);
    return width;
}

// A word that differs whenever one of the values does.
class mixer {
public:
    // The multiplier below, and the seed that tg_gui_measure_key passes, are those of the 32-bit
    // FNV-1a hash.
    explicit mixer(std::uint32_t seed) : value_(seed) {}

    void add(std::string_view bytes)
    {
        // Each byte goes through an unsigned type, since a negative char would otherwise set the
        // upper bits of the word as well.
        for (const char byte : bytes)
            value_ = (value_ ^ static_cast<std::uint8_t>(byte)) * 16777619U;
    }
    // Lowest byte first by shifting, so the result doesn't depend on the machine's byte order.
    void add(std::uint32_t word)
    {
        for (int shift = 0; shift < 32; shift += 8)
            value_ = (value_ ^ (word >> shift & 0xFF)) * 16777619U;
    }
    std::uint32_t value() const { return value_; }

private:
    std::uint32_t value_;
};

// It goes on from measure_key, so a new column or font changes every row's key without touching
// the rows. The kept height is used as long as this word stays the same, so a new value that the
// height depends on has to be added here too.
std::uint32_t row_key(const tg_gui_message_row& row, const tg_gui_grouping& grouping, std::uint32_t measure_key)
{
    mixer key(measure_key);
    std::uint32_t shape = 0;
    // A row without a picture adds the default's values, and a bit of its own in the shape tells
    // the two cases apart.
    const tg_message_picture picture = row.extras.picture.value_or(tg_message_picture());
    for (const bool bit :
         {row.own, row.sender.empty(), grouping.same_sender, grouping.joined_above, grouping.joined_below,
          !row.reply_quote.empty(), row.extras.picture.has_value(), picture.replaces_text, shows_delivery(row)})
        shape = shape << 1 | (bit ? 1U : 0U);
    key.add(shape);
    key.add(picture.width);
    key.add(picture.height);
    // The shift frees the lowest bit for the choice, which matters because a chosen reaction has a
    // "+" and is wider.
    for (const tg_reaction_item& item : row.reactions.items()) {
        key.add(static_cast<std::uint32_t>(item.code_point) << 1 | (item.chosen ? 1U : 0U));
        key.add(item.count);
    }
    key.add(row.text);
    // It can be the widest line, and decides how many reactions stand side by side.
    key.add(row.time_line);
    // 0 stands for a row that has to be measured.
    return std::max<std::uint32_t>(key.value(), 1U);
}

// One and a half lines, so 21 for a line height of 14. Both the bubble's geometry and
// tg_gui_message_head_height take it from here.
std::int32_t name_height_of(const tg_gui_message_row& row, const tg_gui_grouping& grouping, std::int32_t line_height)
{
    const bool has_name = !row.own && !row.sender.empty() && !grouping.same_sender && !grouping.joined_above;
    return has_name ? line_height + line_height / 2 : 0;
}

// With the gap to the next one.
std::int32_t height_of(tg_gui_draw_ops& ops, const tg_gui_bubble& bubble, const tg_gui_grouping& grouping,
                       std::int32_t line_height)
{
    // The reactions stand below the coloured part and so are added to it. Joined parts of an album
    // are only 1 apart.
    return bubble.fill_bottom(line_height) + bubble.reactions_height + (grouping.joined_below ? 1 : ops.sized(6));
}

// --- reactions ---

struct pill {
    tg_display_text<40> text;
    // The place is relative to the area's top left corner; the inset is the room on each side of
    // the text.
    std::int32_t x = 0;
    std::int32_t y = 0;
    std::int32_t width = 0;
    std::int32_t inset = 0;
};

// A star stands in for code point 0 and for whatever comes out empty, so a pill has something
// before its count.
tg_display_text<8> emoji_of(char32_t code_point)
{
    tg_display_text<8> shown;
    if (const auto index = tg_gui_emoji_index_of(code_point)) {
        if (const auto code = tg_gui_emoji_encode(*index))
            shown = {code->data(), code->size()};
    } else if (code_point != 0) {
        shown = tg_mtproto_display_codepoint_to_latin1(code_point).view();
    }
    return shown.empty() ? tg_display_text<8>("*") : shown;
}

// As much of "emoji count" as the width lets through.
pill pill_of(tg_gui_draw_ops& ops, const tg_reaction_item& item, std::int32_t most_width, std::int32_t inset)
{
    const std::int32_t least_inset = ops.sized(4);
    const char* const suffix = item.chosen ? "+" : "";
    // Three tries, each narrower. If the full text is 30 wide with an inset of 6, it needs 42;
    // with only 40 allowed, the star takes the emoji's place. If that is still too wide, the inset
    // shrinks and the width is cut to the limit, so the result is never wider than most_width.
    pill made;
    made.inset = inset;
    tg_format(made.text, "%s %lu%s", emoji_of(item.code_point), item.count, suffix);
    made.width = ops.text_width(made.text) + 2 * inset;
    if (made.width <= most_width)
        return made;
    tg_format(made.text, "* %lu%s", item.count, suffix);
    made.width = ops.text_width(made.text) + 2 * inset;
    if (made.width <= most_width)
        return made;
    made.inset = least_inset;
    made.width = std::min(ops.text_width(made.text) + 2 * least_inset, most_width);
    return made;
}

// In rows, one after the other.
template <class function>
tg_gui_reactions_size for_each_pill(tg_gui_draw_ops& ops, const tg_message_reactions& reactions, std::int32_t width,
                                    std::int32_t line_height, function use)
{
    if (reactions.count == 0 || width < 1)
        return {};
    const std::int32_t gap = ops.sized(4);
    const std::int32_t radius = (line_height + gap) / 2;
    const std::int32_t step = line_height + ops.sized(6);
    // The height counts whole rows and starts with one, as there is at least one pill from here
    // on. A row's step is a little more than a pill's height, which keeps the rows apart.
    tg_gui_reactions_size all{0, step};
    std::int32_t x = 0;
    for (const tg_reaction_item& item : reactions.items()) {
        pill next = pill_of(ops, item, width, radius > 6 ? radius - ops.sized(2) : 5);
        // The first pill of a row stays where it is, or an empty row would come before it. With a
        // width of 100, a gap of 4 and pills of 40, two stand at 0 and 44; the third would end at
        // 128 and begins the next row.
        if (x > 0 && x + next.width > width) {
            x = 0;
            all.height += step;
        }
        next.x = x;
        next.y = all.height - step;
        use(item, next);
        all.width = std::max(all.width, x + next.width);
        x += next.width + gap;
    }
    return all;
}

}  // namespace

tg_gui_lines tg_gui_wrap(tg_gui_draw_ops& ops, std::string_view text, std::int32_t width)
{
    // With room for four bytes, "ab cd\nef" gives the lines (0, 2), (3, 2) and (6, 2): the space
    // and the line break where it was split belong to no line. A break at the very end adds no
    // empty line, but two in a row leave one between them.
    tg_gui_lines lines;
    std::size_t start = 0;
    const auto add = [&lines](std::size_t from, std::size_t length) {
        lines.push_back({static_cast<std::uint32_t>(from), static_cast<std::uint32_t>(length)});
    };
    // The test comes last so that an empty text still gets its one line; the continue below goes
    // to that test, too.
    do {
        const std::size_t end = std::min(text.find('\n', start), text.size());
        const std::string_view rest = text.substr(start, end - start);
        const std::size_t fitting = rest.size() < 2 ? rest.size() : tg_gui_fit(ops, rest, width);
        if (fitting == rest.size()) {
            add(start, rest.size());
            start = end + 1;
            continue;
        }
        // A line takes something in any case, or there would be no end.
        const std::size_t whole = std::max(fitting, tg_gui_text_unit_len(rest, 0));
        // One right behind the line ends it, too.
        const std::size_t space = rest.rfind(' ', whole);
        // A space at the very start doesn't count, as breaking there would give an empty line.
        // Without a usable space the word itself is cut after what fits.
        const bool has_space = space != rest.npos && space > 0;
        add(start, has_space ? space : whole);
        start += has_space ? space + 1 : whole;
    } while (start < text.size());
    return lines;
}

// Rows whose day is 0 are passed over on the way back, and the first row that has a day gets a
// break. For the days 5, 0, 5, 6 only the first and the last row have one.
bool tg_gui_message_day_break(const tg_gui_state& state, std::size_t index)
{
    const std::span rows = state.messages.rows();
    if (index >= rows.size() || rows[index].day == 0)
        return false;
    for (std::size_t before = index; before-- > 0;)
        if (rows[before].day != 0)
            return rows[before].day != rows[index].day;
    return true;
}

tg_gui_grouping tg_gui_message_grouped(const tg_gui_state& state, std::size_t index)
{
    const std::span rows = state.messages.rows();
    // Looks at a row and the one below it, so the upper one's joined_below and the lower one's
    // joined_above come from the same test. The caller makes sure that upper + 1 exists.
    const auto is_joined = [&](std::size_t upper) {
        const tg_gui_message_row& one = rows[upper];
        const tg_gui_message_row& other = rows[upper + 1];
        return one.extras.album_id != 0 && one.extras.album_id == other.extras.album_id && !one.service &&
               !other.service && one.own == other.own && !tg_gui_message_day_break(state, upper + 1);
    };
    tg_gui_grouping grouping;
    grouping.joined_below = index + 1 < rows.size() && is_joined(index);
    if (index == 0)
        return grouping;
    const tg_gui_message_row& row = rows[index];
    const tg_gui_message_row& before = rows[index - 1];
    grouping.joined_above = is_joined(index - 1);
    // Both the name and the peer have to match, so two people with the same name keep their own
    // headings. A day line in between brings the name back.
    grouping.same_sender = !row.own && !row.service && !before.own && !before.service && !row.sender.empty() &&
                           row.sender == before.sender.view() && row.sender_peer == before.sender_peer &&
                           !tg_gui_message_day_break(state, index);
    return grouping;
}

bool tg_gui_message_is_sticker_still(const tg_gui_message_row& row)
{
    return row.extras.document && row.extras.picture && row.extras.picture->replaces_text;
}

std::string_view tg_gui_picture_label(const tg_gui_message_row& row)
{
    // A longer body, or one without the bracket, gives way to the general label. This matters for
    // the width, since set_box takes the label's width without limiting it.
    constexpr std::size_t longest = 23;
    const std::string_view body = row.body();
    const bool is_label =
        row.extras.picture && row.extras.picture->replaces_text && body.starts_with('[') && body.size() <= longest;
    return is_label ? body : tg_str(1600, "[Photo]");
}

std::int32_t tg_gui_check_size(const tg_gui_message_row& row, std::int32_t line_height)
{
    return shows_delivery(row) ? std::max<std::int32_t>(line_height / 2, 5) : 0;
}

std::int32_t tg_gui_views_mark_width(tg_gui_draw_ops& ops, const tg_gui_message_row& row)
{
    return row.extras.views && !row.time_line.empty() ? ops.sized(12) : 0;
}

// The order counts: the box before the lines, and the final width before the height of the
// reactions.
void tg_gui_bubble_geometry(tg_gui_draw_ops& ops, const tg_gui_message_row& row, const tg_gui_column& column,
                            const tg_gui_grouping& grouping, tg_gui_bubble& bubble)
{
    // Cleared first, because set_box and set_lines leave fields untouched when there is nothing to
    // put in them.
    bubble = {};
    bubble.padding = ops.sized(8);
    bubble.below_text = ops.sized(3);
    const std::int32_t sides = 2 * bubble.padding;
    const std::int32_t line_height = column.line_height;
    const std::int32_t share = 78 * column.width;
    // Normally 78 percent of the column, so 312 of 400. Below a width of 52 it is the column less
    // 16, and below 17 the whole column.
    const std::int32_t most = share > 3999 ? share / 100 : column.width < 17 ? column.width : column.width - 16;
    set_box(ops, row, column, most - sides, bubble);
    set_lines(ops, row, most - sides, bubble);

    bubble.has_footer = (!row.time_line.empty() || shows_delivery(row)) && !grouping.joined_below;
    bubble.footer_width = footer_width_of(ops, row, line_height);
    std::int32_t content = std::max({bubble.box_width, widest_line(ops, row.text, bubble.text), bubble.footer_width});
    // In an album, the first one shows it for all.
    if (!row.reply_quote.empty() && !grouping.joined_above) {
        content = std::max(content, ops.text_width("> ") + tg_gui_marked_width(ops, row.reply_quote));
        bubble.reply_height = line_height;
    }
    // Measured twice: here to learn how wide the reactions would like to be, and again once the
    // width is settled, because that decides how many rows they take.
    const tg_gui_reactions_size widest = tg_gui_reactions_layout(ops, row.reactions, most - sides, line_height);
    // Texts are wrapped, but the line below them is whole as long as the column has room.
    const std::int32_t footer = bubble.has_footer ? std::min(sides + bubble.footer_width, column.width) : 0;
    // In a column of 100 the limit is 78. With sides of 16 and a footer of 70, the bubble may grow
    // to 86 so that the footer stays whole; longer content doesn't widen it further.
    bubble.width = std::min(sides + std::max(content, widest.width), std::max(most, footer));
    bubble.reactions_height = tg_gui_reactions_layout(ops, row.reactions, bubble.width - sides, line_height).height;
    bubble.x = row.own ? column.x + column.width - bubble.width : column.x;
    bubble.name_height = name_height_of(row, grouping, line_height);

    // Lines that are higher than their font need less room around them.
    const std::int32_t nav = tg_gui_navigation_line_height(ops);
    const std::int32_t spare = line_height - nav;
    // For 1, 2 or 3 spare the top is 3, 2 and 2; from 4 on it is 1.
    bubble.top = spare <= 0 ? ops.sized(3) : spare > 3 ? 1 : 3 - spare / 2;
    bubble.footer_extra = spare < 2 ? ops.sized(1) : 0;
    bubble.footer_height = nav;
}

tg_gui_reactions_size tg_gui_reactions_layout(tg_gui_draw_ops& ops, const tg_message_reactions& reactions,
                                              std::int32_t width, std::int32_t line_height)
{
    return for_each_pill(ops, reactions, width, line_height, [](const tg_reaction_item&, const pill&) {});
}

void tg_gui_paint_reactions(tg_gui_draw_ops& ops, const tg_message_reactions& reactions, const tg_gui_rect& area,
                            std::int32_t line_height, std::int32_t clip_top, std::int32_t clip_bottom)
{
    // The area has to be as wide as the width the reactions were measured with, or the pills break
    // into other rows than the height allows for. The area's own height isn't used.
    for_each_pill(ops, reactions, area.width, line_height, [&](const tg_reaction_item& item, const pill& each) {
        const tg_gui_rect shape{area.x + each.x, area.y + each.y, each.width, line_height + ops.sized(4)};
        // Skips just this pill; the walk goes on. One that only touches an edge counts as outside.
        if (shape.bottom() <= clip_top || shape.y >= clip_bottom)
            return;
        ops.fill_pill(item.chosen ? tg_pen_accent : tg_pen_panel, shape);
        tg_gui_draw_clipped(ops, item.chosen ? tg_pen_on_accent : tg_pen_text, shape.x + each.inset,
                            tg_gui_centred_baseline(ops, shape.y, shape.height), each.text,
                            each.width - 2 * each.inset);
    });
}

std::int32_t tg_gui_service_line_height(tg_gui_draw_ops& ops)
{
    return ops.line_height() + ops.sized(6);
}

// The index has to be that of an existing row. A service row has no sender's name, so only the day
// can stand above it.
std::int32_t tg_gui_message_head_height(const tg_gui_state& state, tg_gui_draw_ops& ops, std::size_t index)
{
    const tg_gui_message_row& row = state.messages.rows()[index];
    const std::int32_t day = tg_gui_message_day_break(state, index) ? tg_gui_service_line_height(ops) : 0;
    return row.service ? day : day + name_height_of(row, tg_gui_message_grouped(state, index), ops.line_height());
}

std::uint32_t tg_gui_measure_key(tg_gui_draw_ops& ops, const tg_gui_column& column)
{
    mixer key(2166136261U);
    key.add(static_cast<std::uint32_t>(column.width));
    key.add(static_cast<std::uint32_t>(column.line_height));
    key.add(column.inline_photos ? 1U : 0U);
    // Another font, or emoji that are drawn in another way, change these.
    for (const std::string_view probe : {"M", "abcdefghij klmnopqrstuvwxyz ABCDEFGHIJ", "\x80!"})
        key.add(static_cast<std::uint32_t>(ops.text_width(probe)));
    return key.value();
}

std::int32_t tg_gui_message_height_kept(tg_gui_state& state, tg_gui_draw_ops& ops, std::size_t index,
                                        const tg_gui_column& column, std::uint32_t measure_key)
{
    tg_gui_message_row& row = state.messages.rows()[index];
    const std::int32_t service = tg_gui_service_line_height(ops);
    // Added anew on each call and never part of the kept height, since it depends on the rows
    // before this one.
    const std::int32_t day = tg_gui_message_day_break(state, index) ? service : 0;
    if (row.service)
        return day + service;
    const tg_gui_grouping grouping = tg_gui_message_grouped(state, index);
    const std::uint32_t key = row_key(row, grouping, measure_key);
    // Height and key are written together, so a kept height belongs to the key beside it. Setting
    // the key to 0 forces a new measurement, as row_key never returns 0.
    if (row.layout_key != key) {
        tg_gui_bubble bubble;
        tg_gui_bubble_geometry(ops, row, column, grouping, bubble);
        row.layout_height = static_cast<std::uint32_t>(height_of(ops, bubble, grouping, column.line_height));
        row.layout_key = key;
    }
    return day + static_cast<std::int32_t>(row.layout_height);
}
