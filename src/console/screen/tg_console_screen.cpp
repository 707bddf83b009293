/*
 * Draws the status, tabs, messages, separator and composer at fixed rows, and keeps enough state
 * to redraw them. The drawing methods only append to written_; finish then puts the cursor at the
 * caret and sends all of it at once. rows_below_ and covered_ tell which rows of the backlog the
 * region shows: the first counts how far the user has scrolled back, the second what a grown
 * composer hides. Texts and pages are also taken while the screen is closed, and open draws them
 * later.
 */
#include "tg_console_screen.hpp"

#include <algorithm>
#include <utility>

#include "tg_locale.hpp"

namespace {

// With fewer the messages need the tabs' row more.
constexpr std::size_t least_rows_for_tabs = 12;
// What a hint has to leave of the line that it stands in.
constexpr std::size_t least_dashes = 24;

bool fills_rows()
{
    return tg_console_ui_color_active() && tg_console_ui_theme() == tg_console_theme::dark;
}

// Whether the same pieces of text stand in the same rows, but for the last one's end.
bool has_same_rows(const tg_console_composer& one, const tg_console_composer& other)
{
    const auto same_start = [](const tg_console_row& a, const tg_console_row& b) { return a.begin == b.begin; };
    return one.first == other.first && std::ranges::equal(one.rows, other.rows, same_start);
}

void repeat(std::string& text, std::string_view piece, std::size_t times)
{
    for (; times > 0; --times)
        text += piece;
}

}  // namespace

// The composer is laid out before the region is drawn, because the height of the region depends on
// its row count. The view returns to the newest rows, since a new width may wrap the backlog
// differently.
void tg_console_screen::open(tg_console_size size)
{
    size_ = size;
    is_open_ = true;
    backlog_.set_width(width());
    composer_ = tg_console_composer(prompt_, typed_, caret_, width());
    rows_below_ = 0;
    written_ += "\33[0m";
    colour(tg_console_role::base);
    written_ += "\33[H\33[J";
    draw_status();
    if (has_tabs())
        draw_tabs();
    draw_region();
    draw_composer();
    finish();
}

void tg_console_screen::close()
{
    if (!std::exchange(is_open_, false))
        return;
    move_to(size_.rows);
    written_ += "\33[0m\n";
    std::fwrite(written_.data(), 1, written_.size(), out_);
    std::fflush(out_);
    written_.clear();
}

void tg_console_screen::set_status(std::string_view text)
{
    status_ = text;
    if (!is_open_)
        return;
    draw_status();
    finish();
}

// Gives 0 while the screen is closed or too low for the tabs' row. The tabs are kept nevertheless,
// for the next open.
std::size_t tg_console_screen::set_tabs(std::vector<tg_console_tab> tabs)
{
    tabs_ = std::move(tabs);
    if (!is_open_ || !has_tabs())
        return 0;
    draw_tabs();
    finish();
    return tg_console_tabs_fitting(tabs_, width());
}

bool tg_console_screen::has_tabs() const
{
    return size_.rows >= least_rows_for_tabs;
}

// --- writing ---

void tg_console_screen::move_to(std::size_t row, std::size_t column)
{
    written_.append("\33[").append(std::to_string(row)) += ';';
    written_.append(std::to_string(column)) += 'H';
}

void tg_console_screen::colour(tg_console_role role)
{
    written_ += tg_console_ui_role_string(role);
}

// As much as fits, up to the end of the row.
void tg_console_screen::write_text(std::string_view text, std::size_t columns_before)
{
    std::size_t columns = columns_before;
    // A terminal may need fewer columns than were counted, as for a family of emojis. The blanks don't reach the row's
    // end then.
    if (fills_rows() && tg_console_ui_charset() == tg_console_charset::utf8)
        written_ += "\33[K";
    while (!text.empty()) {
        const tg_console_unit unit = tg_take_console_unit(text);
        // A character of two columns isn't split: with one column left the row ends here, and the
        // loop below the limit never writes past width().
        if (columns + unit.columns > width())
            break;
        columns += unit.columns;
        // Control characters are neither sequences nor shown, so they are left out and can't move
        // the cursor.
        if (unit.is_sequence || unit.is_shown)
            written_ += unit.bytes;
    }
    if (fills_rows())
        written_.append(width() - columns, ' ');
    else
        written_ += "\33[K";
}

void tg_console_screen::write_row(std::string_view line, const tg_console_row& row)
{
    // Colours that began in the rows before hold here, too.
    for (std::string_view before = line.substr(0, row.begin); !before.empty();)
        if (const tg_console_unit unit = tg_take_console_unit(before); unit.is_sequence)
            written_ += unit.bytes;
    written_.append(row.indent, ' ');
    write_text(line.substr(row.begin, row.end - row.begin), row.indent);
    colour(tg_console_role::base);
}

void tg_console_screen::finish()
{
    // The caret's row counts from the first row of the whole typed text, of which only count rows
    // from first on are seen. With 24 rows, a count of 2, first 1 and the caret in row 2, this is
    // 24 + 1 - 2 + 2 - 1 = 24, the last row.
    const std::size_t row = size_.rows + 1 - composer_.count + composer_.caret_row - composer_.first;
    move_to(row, composer_.caret_column + 1);
    std::fwrite(written_.data(), 1, written_.size(), out_);
    std::fflush(out_);
    written_.clear();
}

// --- what surrounds the messages ---

void tg_console_screen::draw_status()
{
    move_to(1);
    colour(tg_console_role::status);
    write_text(status_);
    colour(tg_console_role::base);
}

void tg_console_screen::draw_tabs()
{
    move_to(2);
    write_text(tg_console_tabs_bar(tabs_, width()));
}

void tg_console_screen::draw_separator()
{
    move_to(size_.rows - composer_.count);
    colour(tg_console_role::meta);
    const std::size_t hint = tg_console_columns(hint_);
    if (rows_below_ > 0)
        write_text(tg_console_ui_text(
            tg_str(2327, "---- older messages -- Shift+Down: back to live ----------------------------------")));
    else if (hint > 0 && width() >= hint + least_dashes)
        write_text(std::string(width() - hint - 4, '-') + ' ' + hint_ + " --");
    else
        write_text(std::string(width(), '-'));
    colour(tg_console_role::base);
}

// --- the message region ---

void tg_console_screen::draw_region()
{
    // A full redraw shows the newest rows right above the separator, so none are covered any more.
    covered_ = 0;
    const std::size_t rows = backlog_.rows();
    // Scrolling back ends where the oldest row stands at the top: 100 rows in a region of 20 allow
    // at most 80 below. With fewer rows than the region has, the inner min makes this 0 instead of
    // letting the subtraction wrap.
    rows_below_ = std::min(rows_below_, rows - std::min(rows, region_rows()));
    draw_region_rows(0, region_rows());
    draw_separator();
}

void tg_console_screen::draw_region_rows(std::size_t first, std::size_t count)
{
    for (std::size_t place = first; place < first + count; ++place) {
        // Places count from the region's top, the backlog from its newest row. In a region of 20
        // rows with 3 covered, the last place, 19, shows row 3 from the end, and the rows 2, 1 and
        // 0 are hidden.
        const std::size_t from_end = region_rows() - 1 - place + rows_below_ + covered_;
        move_to(region_top() + place);
        if (from_end < backlog_.rows()) {
            const tg_console_backlog::row row = backlog_.at(from_end);
            write_row(row.line, row.part);
        } else {
            write_text("");
        }
    }
}

// The newest rows, below those that are there.
void tg_console_screen::scroll_in(std::size_t rows)
{
    covered_ = rows;
    while (covered_ > 0) {
        // Counted down before drawing, so that the bottom place stands for the next newer row:
        // from 2, rows 1 and 0 from the end are drawn in turn.
        --covered_;
        move_to(region_top());
        // Deleting the top row pulls the separator and the composer up by one. The insertion at
        // the region's bottom pushes them back, so they needn't be drawn again. Both have to reach
        // the terminal together, which the shared buffer sees to.
        written_ += "\33[M";
        move_to(region_bottom());
        written_ += "\33[L";
        draw_region_rows(region_rows() - 1, 1);
    }
}

void tg_console_screen::show(const tg_console_page& page)
{
    std::size_t added = 0;
    bool goes_on = false;
    const auto add = [&](const tg_console_line& line, bool is_open) {
        // The old value tells whether this line continues the last one of the backlog, the new one
        // whether the next may continue this one. It outlives the call, so the first line of a
        // page can go on with the last of the page before.
        if (std::exchange(line_is_open_, is_open)) {
            backlog_.extend(line);
            goes_on = true;
        } else {
            added += backlog_.add(line);
        }
    };
    for (const tg_console_line& line : page.lines())
        add(line, false);
    if (!page.open_line().empty())
        add({page.open_line()}, true);
    if (!is_open_)
        return;

    if (rows_below_ > 0) {
        // What the user reads stays where it is, as long as the backlog has it.
        rows_below_ += added;
        if (rows_below_ + region_rows() > backlog_.rows())
            draw_region();
    } else if (goes_on || covered_ + added >= region_rows()) {
        draw_region();
    } else {
        // Rows that a grown composer hid come in first: with 1 covered and 2 added, the region
        // moves by 3 and nothing stays hidden.
        scroll_in(covered_ + added);
    }
    finish();
}

bool tg_console_screen::complete(std::uint64_t preview_id, const tg_console_page& preview)
{
    // What the user reads stays where it is, also above a composer that has grown.
    std::size_t rows_below = rows_below_ + covered_;
    if (!is_open_ || preview_id == 0 || !backlog_.complete(preview_id, preview.lines(), rows_below))
        return false;
    if (rows_below_ > 0)
        rows_below_ = rows_below - covered_;
    if (rows_below_ > 0 && rows_below_ + region_rows() <= backlog_.rows())
        draw_region_rows(0, region_rows());
    else
        draw_region();
    finish();
    return true;
}

void tg_console_screen::scroll_back()
{
    // May go beyond the oldest row; draw_region brings it back into range.
    scroll_to(rows_below_ + std::max<std::size_t>(region_rows() / 2, 1));
}

void tg_console_screen::scroll_on()
{
    // The inner min stops at the newest rows, where an unsigned subtraction would wrap.
    scroll_to(rows_below_ - std::min(rows_below_, std::max<std::size_t>(region_rows() / 2, 1)));
}

void tg_console_screen::scroll_to(std::size_t rows_below)
{
    if (!is_open_ || rows_below == rows_below_)
        return;
    rows_below_ = rows_below;
    draw_region();
    finish();
}

// --- the prompt and the typed text ---

void tg_console_screen::show_input(std::string_view prompt, std::string_view typed, std::size_t caret)
{
    const bool same_prompt = prompt == prompt_;
    prompt_ = prompt;
    typed_ = typed;
    caret_ = caret;
    if (!is_open_)
        return;
    // The new composer has to be in place before anything is drawn, since the region's height and
    // the cursor's place come from it. The old one serves to find out what changed.
    const tg_console_composer before = std::exchange(composer_, tg_console_composer(prompt_, typed_, caret_, width()));
    if (same_prompt && write_difference(before))
        return;
    if (before.count != composer_.count)
        resize_composer(before.count);
    draw_composer();
    finish();
}

// What is typed or deleted at the end of the text needs no more than that. False when something else
// has changed.
bool tg_console_screen::write_difference(const tg_console_composer& before)
{
    // Once the text wraps or scrolls differently, other rows change as well.
    if (!has_same_rows(before, composer_))
        return false;
    const std::string_view text = composer_.text;
    const std::size_t columns = composer_.caret_column;
    if (text == before.text) {
        if (composer_.caret != before.caret)
            finish();
        return true;
    }
    // The cursor still stands at the old caret. Only with both carets at the end of their texts
    // can the difference be written from there.
    if (composer_.caret < text.size() || before.caret < before.text.size())
        return false;
    if (text.starts_with(before.text)) {
        const std::string_view more = text.substr(before.text.size());
        // The columns must add up, or the caret didn't simply move on by the new text.
        if (columns != before.caret_column + tg_console_columns(more))
            return false;
        written_ += more;
    } else if (before.text.starts_with(text)) {
        const std::size_t less = before.caret_column - columns;
        if (less != tg_console_columns(std::string_view(before.text).substr(text.size())))
            return false;
        // Back over what is deleted, blanks over it, and back again: a character of two columns
        // takes two of each.
        repeat(written_, "\b", less);
        repeat(written_, " ", less);
        repeat(written_, "\b", less);
    } else {
        return false;
    }
    std::fwrite(written_.data(), 1, written_.size(), out_);
    std::fflush(out_);
    written_.clear();
    return true;
}

// One that grows covers the newest rows. When it shrinks they come back, with older ones above when
// others came meanwhile.
void tg_console_screen::resize_composer(std::size_t rows_before)
{
    if (composer_.count > rows_before) {
        covered_ += composer_.count - rows_before;
    } else {
        // From 3 rows to 1 with 1 covered, free is 2 and restored 1. One row is inserted at the
        // top for an older message, and the covered one comes back at the bottom. covered_ is
        // lowered first, because drawing counts from it.
        const std::size_t free = rows_before - composer_.count;
        const std::size_t restored = std::min(free, covered_);
        covered_ -= restored;
        move_to(region_top());
        repeat(written_, "\33[L", free - restored);
        draw_region_rows(0, free - restored);
        draw_region_rows(region_rows() - restored, restored);
    }
    draw_separator();
}

void tg_console_screen::draw_composer()
{
    // The composer takes the last count rows of the screen, and first skips those of its text that
    // have scrolled out above.
    for (std::size_t row = 0; row < composer_.count; ++row) {
        move_to(size_.rows + 1 - composer_.count + row);
        write_row(composer_.text, composer_.rows[composer_.first + row]);
    }
}
