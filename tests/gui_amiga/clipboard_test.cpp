/*
 * Checks both ways between the program's display text and the clipboard that it shares with
 * others. Writing turns display bytes into plain text and refuses what is empty or too long;
 * reading evens out foreign line ends and cuts to the buffer.
 */
#include "tg_gui_clipboard.hpp"

#include <gtest/gtest.h>

#include <string>

#include "display.hpp"
#include "play_script.hpp"

TEST(clipboard, takes_display_text_as_other_programs_write_it)
{
    play_script("");
    const auto copied = [](const std::string& text) {
        EXPECT_TRUE(tg_gui_clip_write_text(text));
        return host::the_display()->clipboard();
    };
    EXPECT_EQ("Ahoy", copied("Ahoy"));
    EXPECT_EQ("Zo\u00EB", copied("Zo\xEB"));
    // Style markers vanish, and an emoji pair is written out as characters.
    EXPECT_EQ("bold :)", copied("\x17"
                                "bold\x18 \x80\x23"));
    EXPECT_EQ(16894U, copied(std::string(16894, 'x')).size());

    EXPECT_FALSE(tg_gui_clip_write_text(""));
    EXPECT_FALSE(tg_gui_clip_write_text(std::string(16895, 'x')));
    // A refused write leaves the earlier clip of 16894 bytes in place.
    EXPECT_EQ(16894U, host::the_display()->clipboard().size());
}

TEST(clipboard, gives_what_other_programs_have_copied)
{
    play_script("");
    tg_plain_text<16384> text;
    std::size_t length = 0;
    const auto pasted = [&](const std::string& copied) {
        EXPECT_TRUE(tg_gui_clip_write_text_raw(copied));
        length = tg_gui_clip_read_text(text);
        return text.view();
    };
    EXPECT_EQ("a\nb\nc d", pasted("a\r\nb\rc\td\x01"));
    EXPECT_EQ("odd", pasted("odd"));
    EXPECT_EQ(16383U, pasted(std::string(20000, 'x')).size());
    // The returned length is that of the whole clip, although the buffer took only 16383 bytes. A
    // caller can tell from this that something was cut.
    EXPECT_EQ(20000U, length);
    // Nothing of the long clip may remain behind a shorter one.
    EXPECT_EQ("again", pasted("again"));
}
