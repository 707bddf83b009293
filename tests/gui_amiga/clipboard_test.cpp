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
    EXPECT_EQ("bold :)", copied("\x17"
                                "bold\x18 \x80\x23"));
    EXPECT_EQ(16894U, copied(std::string(16894, 'x')).size());

    EXPECT_FALSE(tg_gui_clip_write_text(""));
    EXPECT_FALSE(tg_gui_clip_write_text(std::string(16895, 'x')));
    EXPECT_EQ(16894U, host::the_display()->clipboard().size());
}
