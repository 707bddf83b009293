// The console chat's full-screen layout:
//
//    Sorvane - Anna                      what is open
//   [F1 Anna ]|  F2 Harbour news*        tabs, where there is room for them
//   [14:02] Anna: Are you there?         the message region
//   --------------- /sendfile path: ... --
//   [Anna] > Almo                        the prompt and what is typed, one to three rows
//
// The console has no region that scrolls by itself. The row at its top is deleted and one at its
// bottom inserted, so that everything below comes back to its place. Nothing is ever written into
// the last column: the console would begin a new row, and scroll all of them.
#pragma once

#include <cstddef>
#include <cstdio>
#include <string>
#include <string_view>
#include <vector>

#include "tg_console_backlog.hpp"
#include "tg_console_composer.hpp"
#include "tg_console_page.hpp"
#include "tg_console_tabs.hpp"

struct tg_console_size {
    std::size_t rows = 0;
    std::size_t columns = 0;

    bool operator==(const tg_console_size&) const = default;
};

class tg_console_screen {
public:
    explicit tg_console_screen(std::FILE* out) : out_(out) {}

    // Draws everything, also when it is open and only the size is another one. What was shown and
    // set before is still there.
    void open(tg_console_size size);
    // Leaves the cursor below it, and the terminal's own colours.
    void close();
    bool is_open() const { return is_open_; }
    tg_console_size size() const { return size_; }

    void set_status(std::string_view text);
    // Gives how many of them are seen.
    std::size_t set_tabs(std::vector<tg_console_tab> tabs);
    // Stands in the line above the prompt.
    void set_hint(std::string_view text) { hint_ = text; }

    void show(const tg_console_page& page);
    // What a link leads to, below each message that waits for it. False when none does.
    bool complete(std::uint64_t preview_id, const tg_console_page& preview);
    void scroll_back();
    void scroll_on();
    // To the newest lines.
    void scroll_home() { scroll_to(0); }

    void show_input(std::string_view prompt, std::string_view typed, std::size_t caret);

private:
    std::size_t width() const { return size_.columns - 1; }
    bool has_tabs() const;
    std::size_t region_top() const { return has_tabs() ? 3 : 2; }
    std::size_t region_rows() const { return size_.rows - composer_.count - region_top(); }
    std::size_t region_bottom() const { return region_top() + region_rows() - 1; }

    void move_to(std::size_t row, std::size_t column = 1);
    void colour(tg_console_role role);
    void write_text(std::string_view text, std::size_t columns_before = 0);
    void write_row(std::string_view line, const tg_console_row& row);

    void draw_status();
    void draw_tabs();
    void draw_separator();
    void draw_region();
    void draw_region_rows(std::size_t first, std::size_t count);
    void scroll_in(std::size_t rows);
    void scroll_to(std::size_t rows_below);

    void draw_composer();
    bool write_difference(const tg_console_composer& before);
    void resize_composer(std::size_t rows_before);

    // Every operation ends with the cursor at the caret.
    void finish();

    std::FILE* out_;
    std::string written_;
    bool is_open_ = false;
    tg_console_size size_{};

    std::string status_;
    std::vector<tg_console_tab> tabs_;
    std::string hint_;

    tg_console_backlog backlog_;
    bool line_is_open_ = false;   // the last line of the backlog may go on
    std::size_t rows_below_ = 0;  // the region, when it was scrolled back
    std::size_t covered_ = 0;     // rows of the region under a composer that has grown

    std::string prompt_;
    std::string typed_;
    std::size_t caret_ = 0;
    tg_console_composer composer_;
};
