// Text on its way to the console. Whoever has something to tell fills a page in memory, and the
// console shows it line by line, wherever it shows lines.
//
//   page.colour(tg_console_role::meta);
//   page.say({2191, "Current chat: "});
//   page.received(title);
//   page.end_line();
#pragma once

#include <cstdint>
#include <cstdio>
#include <string>
#include <string_view>
#include <vector>

#include "tg_console_ui.hpp"
#include "tg_format.hpp"
#include "tg_locale.hpp"
#include "tg_print_text.hpp"

struct tg_console_line {
    std::string text;              // with the control sequences of its colours
    std::uint64_t preview_id = 0;  // of a link's preview that belongs below the line and is still to come
};

class tg_console_page {
public:
    // Our own text, in the console's charset. A line feed in it ends a line.
    void put(std::string_view text);
    template <class... values>
    void print(std::string_view format, const values&... arguments)
    {
        const std::array<tg_format_argument, sizeof...(values)> list{tg_format_argument(arguments)...};
        const auto sink = [](void* page, std::string_view piece) { static_cast<tg_console_page*>(page)->put(piece); };
        tg_format_pieces(sink, this, format, list);
    }
    // From the catalog, with the arguments that it has places for.
    template <class... values>
    void say(const tg_wording& text, const values&... arguments)
    {
        print(tg_console_ui_text(tg_str(text)), arguments...);
    }
    // A text that somebody wrote.
    void received(std::string_view text, tg_line_breaks line_breaks = tg_line_breaks::blank)
    {
        put(tg_console_received(text, line_breaks));
    }
    // In force until the next one.
    void colour(tg_console_role role);
    void end_line(std::uint64_t preview_id = 0);
    // Ends the last line in the usual colour, also where the text has a line end of its own: some have one.
    void finish();

    const std::vector<tg_console_line>& lines() const { return lines_; }
    // What stands behind the last line end.
    const std::string& open_line() const { return open_; }
    bool empty() const { return lines_.empty() && open_.empty(); }

    // Where no layout has to be kept.
    void write_to(std::FILE* stream) const;

private:
    std::vector<tg_console_line> lines_;
    std::string open_;
    tg_console_role role_ = tg_console_role::base;
};
