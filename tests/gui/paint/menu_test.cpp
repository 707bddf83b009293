/*
 * Checks labels, places and hits of the context menu, the settings page and the composer. The menu
 * works in two steps: a fill stores its entries in the state, then box, index and hit read those
 * entries together with a window, so a test that changes the state fills again when the entries
 * are to follow. For the settings page it is painting that sets the rectangles which the hit tests
 * use.
 */
#include "tg_gui_menu.hpp"

#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <memory>
#include <set>

#include "test_canvas.hpp"
#include "tg_gui_composer.hpp"
#include "tg_gui_settings.hpp"

namespace {

// Opens the menu on one message, with three chats that tests choose by index: 0 is a user, 1 a
// channel and 2 the chat with oneself.
class menu : public testing::Test {
protected:
    menu()
    {
        for (const tg_peer& chat :
             {tg_peer{tg_peer_kind::user, 1}, tg_peer{tg_peer_kind::channel, 1}, tg_peer{tg_peer_kind::self}})
            state->chats.add(tg_row_of_chat(chat));
        tg_gui_message_row& row = state->messages.row_list[0];
        row.id = state->menu.message_id = 7;
        row.text = "hello";
        row.sender = "Ann";
        row.sender_peer = {tg_peer_kind::user, 9};
        state->messages.count = 1;
        state->menu.message = 0;
        state->menu.open = true;
    }
    // Fills anew at each call, so a change to the state shows in the next list.
    std::string labels()
    {
        tg_gui_context_menu_fill(*state, window);
        std::string all;
        for (const tg_gui_context_item& item : state->menu.content.items)
            all += std::string(item.label) + "|";
        return all;
    }

    std::unique_ptr<tg_gui_state> state = std::make_unique<tg_gui_state>();
    recorder window{400, 300};
};

}  // namespace

TEST_F(menu, offers_what_can_be_done_with_a_message)
{
    const std::string rest = "Copy text|Translate|Select|Pin|Forward to Saved|Forward to...|";
    EXPECT_EQ("React...|Reply|Delete|" + rest, labels());
    // In the channel, Hide message takes the place of Delete. The sender's label is renewed after
    // the selection has changed and before the fill that uses it.
    state->chats.selected = 1;
    tg_gui_context_sender_label(*state);
    EXPECT_EQ("React...|Reply|Message Ann|Hide message|" + rest, labels());
    state->chats.selected = 2;
    tg_gui_context_sender_label(*state);
    state->messages.row_list[0].extras.document = tg_document_kind::file;
    EXPECT_EQ("React...|Reply|Edit|Delete|Download|Copy text|Select|Pin|Forward to Saved|Forward to...|", labels());
    state->messages.row_list[0].service = true;
    EXPECT_EQ("Reply|", labels());
}

TEST_F(menu, offers_what_can_be_done_with_a_chat)
{
    state->menu.row = state->chats.rows()[0];
    state->menu.block_known = true;
    EXPECT_EQ(
        "Pin|Archive|Mark as unread|Remove chat|Mute...|Sound...|Default sound|Contact...|Block...|Delete chat...|",
        labels());
    state->menu.row = state->chats.rows()[1];
    // Set in the list after the menu's row was chosen. The label still turns to "Mark as read", so
    // the count must come from the list.
    state->chats.row_list[1].unread = 2;
    EXPECT_EQ("Pin|Archive|Mark as read|Remove chat|Mute...|Enable ring|Sound...|Default sound|Leave...|", labels());
    state->menu.row = state->chats.rows()[2];
    EXPECT_EQ("Pin|Remove chat|Mute|Sound...|Default sound|", labels());
    state->menu.row = state->chats.rows()[0] = tg_gui_chat_row({tg_row_kind::person, {tg_peer_kind::user, 1}});
    EXPECT_EQ("Open chat|Contact...|Block...|", labels());
}

TEST_F(menu, follows_its_message)
{
    state->messages.row_list[2] = state->messages.row_list[0];
    state->messages.row_list[0].id = 5;
    state->messages.count = 3;
    EXPECT_TRUE(tg_gui_context_follow(*state));
    EXPECT_EQ(2, state->menu.message);
    // The row is still in the array at index 2 but no longer counted, so its message is gone and
    // the menu closes.
    state->messages.count = 2;
    EXPECT_FALSE(tg_gui_context_follow(*state));
    EXPECT_FALSE(state->menu.open);
}

TEST_F(menu, holds_what_it_held_when_it_opened)
{
    state->messages.row_list[0].extras.buttons = 2;
    tg_gui_context_menu_fill(*state, window);
    const tg_gui_rect box = tg_gui_context_box(*state, window);
    // Changed without another fill: height and hit must come from the stored entries, or a click
    // would meet another entry than the one shown.
    state->messages.row_list[0].extras.buttons = 0;
    EXPECT_EQ(box.height, tg_gui_context_box(*state, window).height);
    EXPECT_EQ(tg_gui_action::buttons, tg_gui_context_menu_hit(*state, window, box.x, box.y + box.height / 7).action);
}

TEST_F(menu, stays_in_the_window_and_knows_what_is_clicked)
{
    // Too near the corner of a window of 400 by 300, so the box is moved back until its edges are
    // at 399 and 299.
    state->menu.x = 390;
    state->menu.y = 290;
    tg_gui_context_menu_fill(*state, window);
    const tg_gui_rect box = tg_gui_context_box(*state, window);
    EXPECT_EQ(399, box.right());
    EXPECT_EQ(299, box.bottom());
    EXPECT_EQ(tg_gui_action::react, tg_gui_context_menu_hit(*state, window, box.x, box.y).action);
    EXPECT_EQ(tg_gui_action::forward, tg_gui_context_menu_hit(*state, window, box.x, box.bottom() - 1).action);
    EXPECT_EQ(tg_gui_action::none, tg_gui_context_menu_hit(*state, window, box.x - 1, box.y).action);

    tg_allowed_reactions allowed{tg_allowed_reactions::kind::listed, {}, 0};
    for (std::size_t i = 0; i < 7; ++i)
        allowed.list[allowed.count++] = tg_reaction_standard_table[i].code_point;
    tg_gui_react_set_choices(*state, &allowed);
    state->reactions.open = true;
    tg_gui_context_menu_fill(*state, window);
    EXPECT_EQ(7U, state->menu.content.items.size());
    const tg_gui_rect grid = tg_gui_context_box(*state, window);
    // The grid has six reactions in a row, so index 6 is the first of the second row. The right
    // end of that row is empty and gives tg_gui_none.
    EXPECT_EQ(6, tg_gui_context_menu_index(*state, window, grid.x + 30, grid.y + 30));
    EXPECT_EQ(tg_gui_none, tg_gui_context_menu_index(*state, window, grid.right() - 3, grid.y + 30));
}

TEST_F(menu, takes_a_second_column_where_the_window_is_too_low)
{
    tg_gui_context_menu_fill(*state, window);
    for (const std::int32_t height : {300, 150, 80}) {
        recorder low(400, height);
        const tg_gui_rect box = tg_gui_context_box(*state, low);
        EXPECT_LT(box.bottom(), height);
        // Collects the index under points all over the box. Each entry must be hit somewhere, so
        // none is lost even at a height of 80; tg_gui_none from the gaps does not count.
        std::set<std::int32_t> found;
        for (std::int32_t y = box.y; y < box.bottom(); ++y)
            for (std::int32_t x = box.x; x < box.right(); x += 5)
                found.insert(tg_gui_context_menu_index(*state, low, x, y));
        found.erase(tg_gui_none);
        EXPECT_EQ(state->menu.content.items.size(), found.size()) << height;
    }
}

TEST_F(menu, shows_more_reactions_when_asked)
{
    EXPECT_EQ(tg_gui_react_result::offered, tg_gui_react_set_choices(*state, nullptr));
    EXPECT_EQ(0x1F44DU, tg_gui_react_choice_at(*state, 0));
    // Index 9 is past the short list and gives 0; once expanded, the same index holds a reaction.
    EXPECT_EQ(0U, tg_gui_react_choice_at(*state, 9));
    state->reactions.expanded = true;
    EXPECT_NE(0U, tg_gui_react_choice_at(*state, 9));
    const tg_allowed_reactions none{tg_allowed_reactions::kind::none, {}, 0};
    EXPECT_EQ(tg_gui_react_result::none_allowed, tg_gui_react_set_choices(*state, &none));
}

TEST(requester_name, holds_nothing_that_a_requester_would_read)
{
    // In a requester, | would part the buttons and % begin a format, so they become a slash and a
    // blank, while the \x80 sign and the newline vanish. If nothing is left, the name is "them". A
    // limit of 7 leaves six characters, two of them dots.
    EXPECT_EQ("a/b c", tg_gui_requester_name("a|b%c\x80!\n"));
    EXPECT_EQ("them", tg_gui_requester_name("\x80!"));
    EXPECT_EQ("abcd..", tg_gui_requester_name("abcdefgh", 7));
}

TEST(settings, move_over_headings_and_show_their_values)
{
    const auto state = std::make_unique<tg_gui_state>();
    tg_gui_settings_show(*state, true);
    EXPECT_EQ(tg_gui_setting::notifications, tg_gui_settings_selected(*state));
    EXPECT_FALSE(tg_gui_settings_move(*state, -1));
    for (int i = 0; i < 5; ++i)
        EXPECT_TRUE(tg_gui_settings_move(*state, 1));
    EXPECT_EQ(tg_gui_setting::inline_photos, tg_gui_settings_selected(*state));

    // 5000 and 75 are not among the values the page shows: they appear as 3600 and 50. Of the
    // sound's path only the part after the slash is shown.
    state->notifications.quiet_seconds = 5000;
    state->notifications.sound_file = "Work:Sounds/bell.iff";
    state->options.photo_cache_mb = 75;
    using enum tg_gui_setting;
    EXPECT_EQ("< 3600 seconds >", tg_gui_settings_value(*state, pause));
    EXPECT_EQ("bell.iff", tg_gui_settings_value(*state, sound_file));
    EXPECT_EQ("< 50 MB >", tg_gui_settings_value(*state, cache_limit));
    EXPECT_TRUE(tg_gui_settings_disabled(*state, check_updates));

    recorder window(500, 300);
    // Has to come before the hits, as it sets the button and line rectangles they are compared
    // with. The page begins at x 180, so 179 is outside.
    tg_gui_paint_settings(*state, window, 180, 276);
    const tg_gui_settings_page_state& page = state->settings;
    EXPECT_EQ(tg_settings_close, tg_gui_settings_hit(*state, page.close_button.x, 3));
    EXPECT_EQ(tg_settings_title, tg_gui_settings_hit(*state, page.close_button.right(), 3));
    EXPECT_EQ(tg_settings_outside, tg_gui_settings_hit(*state, 179, 100));
    EXPECT_EQ(tg_settings_nothing, tg_gui_settings_hit(*state, 200, page.lines.y));
    EXPECT_EQ(1, tg_gui_settings_hit(*state, 200, page.lines.y + page.line_height));
    EXPECT_TRUE(tg_gui_settings_page(*state, 1));
    EXPECT_EQ(page.visible, page.top);

    // A long value is cut, and begins where its name still has some room.
    state->notifications.mode = tg_notify_mode::popup_with_text;
    tg_gui_settings_show(*state, true);
    recorder narrow(420, 300);
    tg_gui_paint_settings(*state, narrow, 180, 276);
    const std::vector<std::string> calls = narrow.take();
    EXPECT_TRUE(std::ranges::any_of(calls, [](const std::string& call) { return call.starts_with("text 5 242,"); }));
}

TEST(composer, shows_the_last_lines)
{
    const auto state = std::make_unique<tg_gui_state>();
    recorder window(500, 300);
    EXPECT_EQ(18 + 14, tg_gui_input_layout_height(*state, window));
    state->composer.text = "one\ntwo\nthree\nfour\nfive\n";
    // 24 is the end of the text, on the empty line after "five". That line takes one of the four
    // places, which leaves three for words.
    state->composer.caret = 24;
    state->keys = tg_gui_keys::composer;
    EXPECT_EQ(4 * 18 + 14, tg_gui_input_layout_height(*state, window));
    tg_gui_paint_input_row(*state, window);
    EXPECT_EQ("three four five Send ", window.take_texts());
    // Until the caret goes above them.
    state->composer.caret = 9;
    tg_gui_paint_input_row(*state, window);
    EXPECT_EQ("three four five Send ", window.take_texts());
    // 5 is inside "two", one line above the view, so the view moves up by one and the empty line
    // drops out.
    state->composer.caret = 5;
    tg_gui_paint_input_row(*state, window);
    EXPECT_EQ("two three four five Send ", window.take_texts());
}

TEST(composer, tells_what_the_user_answers)
{
    const auto state = std::make_unique<tg_gui_state>();
    recorder window(500, 300);
    state->reply.id = 3;
    state->reply.text = "coming?";
    // Without a sender the colon goes too.
    for (const auto& [sender, bar] : {std::pair{"Ann", "Ann: coming? X "}, std::pair{"", "coming? X "}}) {
        state->reply.sender = sender;
        tg_gui_paint_input_row(*state, window);
        const std::string texts = window.take_texts();
        EXPECT_TRUE(texts.starts_with(bar)) << texts;
    }
}

// A press would select what moves under the pointer otherwise.
TEST(composer, breaks_a_long_text_alike_wherever_the_caret_is)
{
    const auto state = std::make_unique<tg_gui_state>();
    recorder window(500, 300);
    std::string words;
    // Length and separator depend on the size so far, so each run gets the same text: at size 0
    // one letter and a newline, at 2 three letters and a blank.
    while (words.size() < 4000)
        words += std::string(words.size() % 11 + 1, 'a') + (words.size() % 97 == 0 ? '\n' : ' ');
    for (const std::string& text : {words, std::string(3000, 'a'), std::string(1999, 'a') + '\n', words + "\n\n"}) {
        state->composer.text = text;
        std::map<std::uint32_t, std::uint32_t> all;
        for (std::size_t caret = 0; caret <= text.size(); caret += 17) {
            state->composer.caret = static_cast<std::int32_t>(caret);
            // Gives only the lines around the caret, at most 2100 bytes of them, so the breaks
            // must not depend on where that part begins.
            const tg_gui_lines lines = tg_gui_input_wrap(*state, window);
            const std::size_t place = tg_gui_input_caret_line(*state, lines);
            const tg_gui_line& line = lines[place];
            EXPECT_LE(line.start, caret);
            EXPECT_GE(line.start + line.length, caret);
            // At least three lines lie above the caret unless the part begins with the text. The
            // same is asked below, where the + 1 allows for a newline at the end.
            EXPECT_TRUE(lines[0].start == 0 || place > 2) << "nothing above " << caret;
            const tg_gui_line& last = lines.back();
            EXPECT_TRUE(last.start + last.length + 1 >= text.size() || place + 3 < lines.size()) << caret;
            EXPECT_GE(2100U, last.start + last.length - lines[0].start);
            // The map keeps the first length seen for a start; a wrap with another caret must find
            // the same one there.
            for (const tg_gui_line& each : lines)
                EXPECT_EQ(each.length, all.try_emplace(each.start, each.length).first->second) << each.start;
        }
        // Each letter is in one line.
        std::uint32_t end = 0;
        // The map is sorted by start. A line begins where the last one ended or one byte further,
        // where a blank or newline was left out, so lines neither overlap nor leave a larger gap.
        for (const auto& [start, length] : all) {
            EXPECT_LE(end, start);
            EXPECT_GE(end + 1, start);
            end = start + length;
        }
    }
}
