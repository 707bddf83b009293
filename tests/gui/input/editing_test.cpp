// What somebody types into the composer, key by key.
#include "tg_gui_editing.hpp"

#include <gtest/gtest.h>

#include <memory>

#include "tg_gui_typing.hpp"

namespace {

constexpr auto before = tg_gui_side::before;
constexpr auto behind = tg_gui_side::behind;

}  // namespace

TEST(editing, moves_and_deletes_by_whole_characters)
{
    tg_gui_composer composer;
    const std::string_view smile = "\x80\x23";
    // The answer is in bytes: 2 for "ab", 2 for the emoji and 1 for "c". Two moves back go from 5
    // to 4 and then over both bytes to 2.
    EXPECT_EQ(5U, tg_gui_composer_insert(composer, "ab" + std::string(smile) + "c"));
    tg_gui_composer_move(composer, before, false);
    tg_gui_composer_move(composer, before, false);
    EXPECT_EQ(2, composer.caret);
    EXPECT_TRUE(tg_gui_composer_erase(composer, behind));
    EXPECT_EQ("abc", composer.text);
    EXPECT_TRUE(tg_gui_composer_erase(composer, before));
    EXPECT_EQ("ac", composer.text);

    // Back onto its anchor a selection ends.
    EXPECT_TRUE(tg_gui_composer_move(composer, behind, true));
    EXPECT_EQ("c", tg_gui_composer_selected(composer));
    EXPECT_FALSE(tg_gui_composer_move(composer, behind, true));
    EXPECT_TRUE(tg_gui_composer_move(composer, before, true));
    EXPECT_FALSE(composer.selecting);
    tg_gui_composer_move(composer, before, true);
    tg_gui_composer_insert(composer, "xy");
    EXPECT_EQ("xyc", composer.text);
    EXPECT_EQ(2, composer.caret);
}

TEST(editing, cuts_what_does_not_fit_between_characters)
{
    tg_gui_composer composer;
    // The composer holds 16383 bytes, so one is free. An emoji of two isn't split, of "ab" the "a"
    // goes in, and then a replacement that needs more room changes nothing.
    composer.text = std::string(16382, 'x');
    EXPECT_EQ(0U, tg_gui_composer_insert(composer, "\x80\x23"));
    EXPECT_EQ(1U, tg_gui_composer_insert(composer, "ab"));
    EXPECT_FALSE(tg_gui_composer_replace(composer, 0, 0, "a"));
    EXPECT_EQ('a', composer.text.view().front());
}

TEST(editing, recalls_what_was_sent_and_gives_the_draft_back)
{
    const auto state = std::make_unique<tg_gui_state>();
    // Gives 0, 0, 2, 2 and so on up to 16, 16: a line equal to the one before it isn't added,
    // which leaves nine.
    for (int i = 0; i < 18; ++i)
        tg_gui_history_add(state->history, std::to_string(i / 2 * 2));
    EXPECT_EQ(9, state->history.count);
    for (int i = 20; i < 30; ++i)
        tg_gui_history_add(state->history, std::to_string(i));
    // Nineteen lines went in and 16 are kept, so 0, 2 and 4 are gone and "6" is the oldest.
    EXPECT_EQ(16, state->history.count);
    EXPECT_EQ("6", state->history.lines[0]);

    tg_gui_composer_set(*state, "draft");
    // Going behind the newest line brings back the draft, and it stays there. In the other
    // direction the oldest line is the end.
    for (const auto& [side, text] : {std::pair{before, "29"}, std::pair{before, "28"}, std::pair{behind, "29"},
                                     std::pair{behind, "draft"}, std::pair{behind, "draft"}}) {
        tg_gui_history_recall(*state, side);
        EXPECT_EQ(text, state->composer.text.view());
    }
    for (int i = 0; i < 20; ++i)
        tg_gui_history_recall(*state, before);
    EXPECT_EQ("6", state->composer.text);

    // As much as the composer holds.
    const std::string longest(16383, 'x');
    tg_gui_history_add(state->history, longest);
    tg_gui_composer_set(*state, {});
    tg_gui_history_recall(*state, before);
    EXPECT_EQ(longest, state->composer.text.view());
}
