/*
 * Prints texts as others might send them through tg_mtproto_print_cache_text, for a UTF-8 console
 * and then for a Latin-1 one, and compares what a captured stream took. The charset is a setting
 * of the console and not an argument, so it is set again before a print. A last loop covers
 * tg_console_received, which returns its text instead of printing it.
 */
#include "tg_print_text.hpp"

#include <gtest/gtest.h>

#include "test_drawer.hpp"
#include "tg_console_ui.hpp"

TEST(received_text, shows_on_a_console_and_never_drives_it)
{
    const struct {
        std::string_view text, utf8, latin1;
    } cases[] = {
        {"Zo\u00eb  K.", "Zo\u00eb  K.", "Zo\xeb  K."},
        {"a\x1b[31mb\x7f\u009b2J\x9b"
         "c",
         "a [31mb  2J c", "a [31mb  2J c"},
        {"\xc0\x9b[1m", " [1m", " [1m"},  // an escape in two bytes
        {"\x1c"
         "bold\x1c \x1d\x1e\x1f\x1a\x17\x18\x19",
         "*bold* _`~|", "*bold* _`~|"},
        {"one\ttwo\nthree\r", "one two three ", "one two three"},
        {"\u4f60\u597d", "\u4f60\u597d", "(another alphabet)"},
        {"A\u4f60\u597d \u4f60", "A\u4f60\u597d \u4f60", "A? ?"},
        {"\U0001F9A9\uFE0F", "\U0001F9A9\uFE0F", "(emoji)"},
        {"hi \U0001F9A9", "hi \U0001F9A9", "hi"},
        // Names don't turn round what stands behind them.
        {"\u202Eevil\u2066\u2069 \u200Fname\u2028two", "evil \u200Fname two", "evil name two"},
        {"Zoe\u0308", "Zoe\u0308", "Zo\xeb"},
        {"trailing   ", "trailing   ", "trailing  "},
        {"", "", ""},
    };
    captured_stream out;
    for (const auto& c : cases) {
        tg_console_ui_set_charset(tg_console_charset::utf8);
        tg_mtproto_print_cache_text(out, c.text);
        EXPECT_EQ(c.utf8, out.take());
        tg_console_ui_set_charset(tg_console_charset::latin1);
        tg_mtproto_print_cache_text(out, c.text);
        EXPECT_EQ(c.latin1, out.take()) << c.text;
    }
    for (const tg_console_charset charset : {tg_console_charset::latin1, tg_console_charset::utf8}) {
        tg_console_ui_set_charset(charset);
        EXPECT_EQ("one\n  two\n  ", tg_console_received("one\r\ntwo\n", tg_line_breaks::kept));
    }
}
