/*
 * Checks what a click, a caret or a selection means in a window that was painted, and how the
 * typing aids and the window's preferences behave. Painting stores the layout in the state, and
 * the hit functions read it from there, so a change to the state counts for the pointer mostly
 * after the next paint. One test depends on just that: clicks have to mean what the user saw. The
 * coordinates are those of a window of 820 by 560 with the recorder's letters, so other sizes or
 * letters would need other numbers. Offsets into texts are in bytes, and an emoji takes two.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <memory>

#include "test_canvas.hpp"
#include "test_drawer.hpp"
#include "test_states.hpp"
#include "tg_gui_composer.hpp"
#include "tg_gui_driver.hpp"
#include "tg_gui_hit.hpp"
#include "tg_gui_paint.hpp"
#include "tg_gui_preferences.hpp"
#include "tg_gui_selection.hpp"
#include "tg_gui_sending.hpp"
#include "tg_gui_sidebar.hpp"
#include "tg_gui_typing.hpp"

namespace {

using place = tg_gui_hit::place;

// Starts with the test state "rich", painted once. Without that paint there would be no layout for
// hit() to look at. Whoever changes the state and wants to see the effect under the pointer has to
// call paint() again.
class window_input : public testing::Test {
protected:
    window_input()
    {
        for (const test_state& each : test_states())
            if (each.name == "rich")
                each.fill(*state);
        paint();
    }
    void paint() { tg_gui_paint(*state, window); }
    tg_gui_hit hit(std::int32_t x, std::int32_t y) { return tg_gui_hit_test(*state, window, x, y); }

    test_drawer drawer;
    std::unique_ptr<tg_gui_state> state = std::make_unique<tg_gui_state>();
    recorder window{820, 560};
};

}  // namespace

TEST_F(window_input, knows_what_is_under_a_point)
{
    const std::int32_t row = tg_gui_navigation_line_height(window);
    EXPECT_EQ((tg_gui_hit{place::search_box}), hit(20, 5));
    EXPECT_EQ((tg_gui_hit{place::folder_band}), hit(20, row + 12));
    EXPECT_EQ((tg_gui_hit{place::archive_band}), hit(20, 2 * row + 18));
    // The rows are 48 high and begin at 76, so 90 is in the first and 90 + 2 * 48 = 186 in the
    // third.
    EXPECT_EQ((tg_gui_hit{place::chat, 0}), hit(20, 90));
    EXPECT_EQ((tg_gui_hit{place::chat, 2}), hit(20, 90 + 2 * 48));
    EXPECT_EQ((tg_gui_hit{}), hit(20, 550));
    // The ninth row ends before 76 + 9 * 48 = 508. A tenth would need the room up to 556, so from
    // 508 on there is nothing to click.
    EXPECT_EQ((tg_gui_hit{place::chat, 8}), hit(20, 76 + 9 * 48 - 1));
    EXPECT_EQ((tg_gui_hit{}), hit(20, 76 + 9 * 48)) << "no room for the tenth row";

    const auto last = static_cast<std::size_t>(state->messages.count - 1);
    // The places in the layout have the same indexes as the messages, so the index of a hit can be
    // used for either.
    EXPECT_EQ((tg_gui_hit{place::message, static_cast<std::int32_t>(last)}),
              hit(700, state->layout.placed[last].top + 5));
    EXPECT_EQ((tg_gui_hit{}), hit(700, 30)) << "under the header";
    EXPECT_EQ((tg_gui_hit{}), hit(700, state->pinned.area.y + 3));
    // Scrolled back to bring pictures into sight. Those that begin at or above the top of the
    // transcript are skipped, as that corner can't be clicked.
    state->messages.scroll_offset = 500;
    paint();
    for (std::size_t i = 0; i <= last; ++i) {
        const tg_gui_rect& picture = state->layout.placed[i].picture;
        if (picture.is_empty() || picture.y <= state->layout.top)
            continue;
        EXPECT_EQ((tg_gui_hit{place::photo, static_cast<std::int32_t>(i)}), hit(picture.x + 3, picture.y + 3));
    }

    EXPECT_EQ((tg_gui_hit{place::send_button}), hit(810, 515));
    EXPECT_EQ((tg_gui_hit{place::emoji_button}), hit(745, 515));
    EXPECT_EQ((tg_gui_hit{place::attach_button}), hit(310, 515));
    EXPECT_EQ((tg_gui_hit{place::composer}), hit(tg_gui_sidebar_w(window) + 7, 515)) << "left of the box";
    EXPECT_EQ((tg_gui_hit{place::composer}), hit(500, 515));
    // A reply puts a strip above the typed text. Its right end closes it, and the rest of it still
    // counts as the composer.
    state->reply.id = 3;
    paint();
    EXPECT_EQ((tg_gui_hit{place::reply_close}), hit(800, 490));
    EXPECT_EQ((tg_gui_hit{place::composer}), hit(745, 490));
}

// On a slow screen, news wait for the next paint.
TEST_F(window_input, clicks_what_was_painted)
{
    constexpr std::uint32_t deleted = 1;
    constexpr std::uint32_t below_deleted = 2;
    // Far enough back to have the second message in sight, which is checked below, so that the
    // deletion happens among painted messages.
    state->messages.scroll_offset = 9000;
    state->reply.id = deleted;
    paint();
    // Holds ids instead of indexes, because the rows are moved and removed below and an index
    // would then mean another row. An empty one means that there is nothing to click.
    struct what_is_there {
        std::optional<tg_row_id> chat;
        std::uint32_t message = 0;
        std::int32_t letter = tg_gui_none;
        bool operator==(const what_is_there&) const = default;
    };
    const auto look = [this](std::int32_t x, std::int32_t y) {
        const auto [what, index] = hit(x, y);
        what_is_there found;
        if (what == place::chat)
            found.chat = state->chats.rows()[static_cast<std::size_t>(index)];
        else if (what == place::message || what == place::photo)
            found = {{},
                     state->messages.rows()[static_cast<std::size_t>(index)].id,
                     tg_gui_transcript_char_at(*state, window, index, x, y)};
        return found;
    };
    std::vector<std::pair<tg_gui_rect, what_is_there>> before;
    // One column in the list of chats and one in the transcript, each with 57 points from 80 to
    // 472. The rectangles serve as points.
    for (const std::int32_t x : {20, 340})
        for (std::int32_t y = 80; y < 475; y += 7)
            before.emplace_back(tg_gui_rect{x, y, 0, 0}, look(x, y));
    EXPECT_TRUE(std::ranges::any_of(before, [](const auto& each) { return each.second.message == below_deleted; }));

    // The next message begins the day now, and has its sender's name.
    tg_gui_driver_remove_by_id(*state, deleted);
    // The strip of the reply is still on the screen, so its button still has to work.
    EXPECT_EQ(tg_gui_hit{place::reply_close}, hit(800, 490));
    const tg_row_id gone = state->chats.rows()[1];
    // Of rows 0, 1, 2, 3 this makes 2, 3, 0, 1, and the smaller count then cuts off row 1, the one
    // kept in "gone". The new top and the missing archive band would shift the rows as well, if
    // hits went by the new state.
    std::ranges::rotate(state->chats.rows(), state->chats.rows().begin() + 2);
    --state->chats.count;
    state->chats.top = 3;
    state->sidebar.archive_available = false;
    // What is gone answers with nothing at its old place, not with its neighbour. Everything else
    // has to be found where it was painted, down to the letter.
    const auto expect_the_same = [&] {
        for (const auto& [at, what] : before)
            EXPECT_TRUE(look(at.x, at.y) == (what.chat == gone || what.message == deleted ? what_is_there() : what))
                << at.x << ',' << at.y;
    };
    expect_the_same();
    // Also behind that paint, until the user has noticed it.
    state->former.push_back({state->layout, state->sidebar.layout});
    paint();
    expect_the_same();

    // The message is still found, but an offset measured in the old text would point to some other
    // letter of the new one, so there is none.
    tg_gui_driver_update_text(*state, below_deleted, "https://example.org/elsewhere");
    for (const auto& [at, what] : before)
        EXPECT_TRUE(what.message != below_deleted || look(at.x, at.y).letter == tg_gui_none) << "another text";
    EXPECT_EQ(place::message, hit(340, 470).what);
    // Four lines make the composer higher. Once it is painted over the transcript, the point where
    // a message was belongs to it.
    state->composer.text = "1\n2\n3\n4";
    tg_gui_paint_caret(*state, window);
    EXPECT_EQ(place::composer, hit(340, 470).what) << "it lies over the messages";
    // The new list isn't painted yet, so a click on the old chats must not choose a target to
    // forward to. The first point looked at was 20, 80, and it had a chat.
    tg_gui_show_list(*state, tg_gui_list::forward_targets).add(*before.front().second.chat);
    EXPECT_EQ(tg_gui_hit(), hit(20, 80)) << "he would get a message";
}

TEST_F(window_input, finds_the_same_with_letters_twice_as_large_in_a_window_twice_as_large)
{
    const auto other = std::make_unique<tg_gui_state>();
    std::ranges::find(test_states(), "rich", &test_state::name)->fill(*other);
    recorder large(1640, 1120, 2);
    tg_gui_paint(*other, large);
    // Starts at 3, so that the neighbours 3 pixels away, which are tried below, are still inside
    // of the window.
    for (std::int32_t y = 3; y < 560; y += 5)
        for (std::int32_t x = 3; x < 820; x += 11) {
            const tg_gui_hit found = hit(x, y);
            // An edge may be a pixel further.
            const bool is_near_edge =
                hit(x - 3, y) != found || hit(x + 3, y) != found || hit(x, y - 3) != found || hit(x, y + 3) != found;
            // Sizes that are rounded don't double exactly. A point therefore counts only if the
            // four around it hit the same thing.
            EXPECT_TRUE(is_near_edge || found == tg_gui_hit_test(*other, large, 2 * x, 2 * y)) << x << "," << y;
        }
}

TEST_F(window_input, never_puts_a_caret_into_an_emoji)
{
    state->composer.text = "a\x80!b";
    const std::int32_t text = 295 + 34;
    // The caret goes to the nearer edge of a character: 15 is before the middle of the emoji and
    // gives 1, 17 is behind it and gives 3. Offset 2, between its two bytes, doesn't come out.
    for (const auto& [x, caret] : {std::pair{-5, 0}, std::pair{3, 0}, std::pair{5, 1}, std::pair{15, 1},
                                   std::pair{17, 3}, std::pair{27, 3}, std::pair{90, 4}})
        EXPECT_EQ(caret, tg_gui_input_click_caret(*state, window, text + x, 515)) << x;
    state->composer.text = "a\nb";
    // The border between the two lines is at 510. The second one begins at offset 2, behind the
    // line end.
    EXPECT_EQ(0, tg_gui_input_click_caret(*state, window, text, 509));
    EXPECT_EQ(2, tg_gui_input_click_caret(*state, window, text, 510));
    state->search.text = "\x80!";
    EXPECT_EQ(0, tg_gui_search_click_caret(*state, window, 15, 5));
    EXPECT_EQ(2, tg_gui_search_click_caret(*state, window, 20, 5));
    EXPECT_EQ(tg_gui_none, tg_gui_search_click_caret(*state, window, 20, 60));
    // Of a long one the end is shown, where the caret is.
    state->search.text = std::string(50, 'a') + "zebra";
    // The text has 55 letters, and the box shows the last 34 of them, so a click at its left edge
    // gives 55 - 34 = 21.
    state->search.caret = 55;
    EXPECT_EQ(55 - 34, tg_gui_search_click_caret(*state, window, 10, 5));
    window.take();
    paint();
    EXPECT_NE(std::string::npos, window.take_texts().find("zebra"));
}

TEST_F(window_input, keeps_the_typed_lines_still_under_the_pointer)
{
    // Nine lines are more than the box shows, so it scrolls with the caret. If a click scrolled
    // the text, the next click at the same place would mean another line.
    state->composer.text = "1\n2\n3\n4\n5\n6\n7\n8\n9";
    tg_gui_give_keys(*state, tg_gui_keys::composer);
    // The text's end, the start of the fifth line and the start of the text: scrolled down, in
    // between and not at all.
    for (const std::int32_t start : {17, 8, 0}) {
        state->composer.caret = start;
        paint();
        const tg_gui_rect box = tg_gui_composer_box(*state, window);
        for (std::int32_t y = box.y; y < box.bottom(); ++y) {
            const std::int32_t caret = tg_gui_input_click_caret(*state, window, 400, y);
            state->composer.caret = caret;
            paint();
            // The caret was set by the first click and painted, and the same point must give it
            // again.
            EXPECT_EQ(caret, tg_gui_input_click_caret(*state, window, 400, y)) << start << " " << y;
        }
    }
    // The last line that is shown ends within a word, and with an emoji.
    std::string word;
    // 500 emoji without a blank can't be broken between words, so the line ends in the middle of
    // the word. An even offset is a border between two of them.
    for (int i = 0; i < 500; ++i)
        word += "\x80!";
    state->composer.text = word;
    state->composer.caret = 0;
    paint();
    const std::int32_t last = tg_gui_composer_box(*state, window).bottom() - 10;
    const std::int32_t caret = tg_gui_input_click_caret(*state, window, 780, last);
    EXPECT_EQ(0, caret % 2);
    state->composer.caret = caret;
    paint();
    EXPECT_EQ(caret, tg_gui_input_click_caret(*state, window, 780, last));
}

TEST_F(window_input, selects_a_part_of_a_message_and_quotes_it)
{
    const auto last = state->messages.count - 1;
    const auto index = static_cast<std::size_t>(last);
    // The literal is in two parts because a "c" right behind \x1C would be read as one more
    // hexadecimal digit. The offsets are a 0, b 1, mark 2, emoji 3, mark 5 and c 6. The marks take
    // no room, so the emoji begins right behind the b.
    state->messages.row_list[index].text =
        "ab\x1C\x80!\x1C"
        "c";
    state->messages.row_list[index].own = true;
    paint();
    const std::int32_t x = state->layout.placed[index].bubble_x + 8;
    const std::int32_t y = state->layout.placed[index].top + 8;
    EXPECT_EQ(0, tg_gui_transcript_char_at(*state, window, last, x - 4, y));
    EXPECT_EQ(1, tg_gui_transcript_char_at(*state, window, last, x + 9, y));
    EXPECT_EQ(3, tg_gui_transcript_char_at(*state, window, last, x + 25, y));
    tg_gui_message_row& message = state->messages.row_list[index];
    // The reactions make the bubble wider, but it is still painted as before, so the same point
    // keeps its letter.
    message.reactions = {.item_list = {{{0x1F44D, 100}, {0x2764, 100}, {0x1F525, 100}, {0x1F44F, 100}}}, .count = 4};
    EXPECT_EQ(1, tg_gui_transcript_char_at(*state, window, last, x + 9, y)) << "it will be wider with the next paint";
    message.sent = "ab\x1C☺\x1Cć";
    // The anchor may lie behind the end. Both characters at the ends belong to the selection, the
    // emoji at 3 with both of its bytes.
    state->selection = {.active = true, .message_id = message.id, .text = message.text, .anchor = 3, .end = 1};
    EXPECT_EQ("b\x1C\x80!", tg_gui_selection_get(*state));
    EXPECT_TRUE(tg_gui_reply_quote_take(*state, last));
    // The quote is there, but the reply isn't to this message yet, so nothing of it would be sent.
    EXPECT_EQ("", tg_gui_reply_quote_for_send(*state));
    state->reply.id = state->messages.row_list[index].id;
    // Taken from the text as it was sent, without the marks: the two bytes of the emoji become its
    // UTF-8 again, and below the shown "c" becomes "ć".
    EXPECT_EQ("b☺", tg_gui_reply_quote_for_send(*state));
    state->selection.anchor = 6;
    EXPECT_TRUE(tg_gui_reply_quote_take(*state, last));
    EXPECT_EQ("b☺ć", tg_gui_reply_quote_for_send(*state));
    std::string letters;
    for (int i = 0; i < 600; ++i)
        letters += "ć";
    message.sent = "b" + letters;
    message.text = std::string(601, 'c');
    state->selection = {.active = true, .message_id = message.id, .text = message.text, .anchor = 1, .end = 600};
    EXPECT_TRUE(tg_gui_reply_quote_take(*state, last));
    // Each "ć" has two bytes, so 600 of them are 1200. The quote ends after 510, which is 255
    // whole letters.
    EXPECT_EQ(letters.substr(0, 510), tg_gui_reply_quote_for_send(*state));
    EXPECT_FALSE(tg_gui_reply_quote_take(*state, 0));
    // The selection still holds the old text. Its offsets mean nothing in "Others", so no quote is
    // taken.
    message.text = "Others";
    EXPECT_FALSE(tg_gui_reply_quote_take(*state, last));
    EXPECT_TRUE(tg_gui_message_reveal_spoiler(state->messages.row_list[1]));
    EXPECT_FALSE(tg_gui_message_reveal_spoiler(state->messages.row_list[1]));
}

TEST_F(window_input, copies_no_address_of_somebody_else)
{
    tg_gui_message_row& message = state->messages.row_list[static_cast<std::size_t>(state->messages.count) - 1];
    message.text = "Via Ann\nsee https://prezident.rf, \x1Ch\xE9!\x1C";
    // Skips "Via Ann" and its line end, 8 bytes that are shown but aren't part of the text that
    // was sent.
    message.body_offset = 8;
    message.sent = "see https://президент.рф, \x1Ché!\x1C";
    const std::string address = "https://%D0%BF%D1%80%D0%B5%D0%B7%D0%B8%D0%B4%D0%B5%D0%BD%D1%82.%D1%80%D1%84";
    // The shown address has Latin letters in place of the Cyrillic ones and would lead to another
    // host. The copy takes the sent one, percent-encoded, so the letters that can be shown are
    // enough to write it.
    EXPECT_EQ("Via Ann\nsee " + address + ", \x1Ch\xE9!\x1C", tg_gui_copied_text(*state, message));
    // The address has 20 letters and goes from 12 to 31, both included.
    state->selection = {.active = true, .message_id = message.id, .text = message.text, .anchor = 31, .end = 12};
    EXPECT_EQ(address, tg_gui_copied_text(*state, message));
    // As it is shown, where nothing is lost.
    message.sent = "see https://prezident.rf, \x1Ché!\x1C";
    EXPECT_EQ("https://prezident.rf", tg_gui_copied_text(*state, message));
}

TEST_F(window_input, picks_messages)
{
    const std::int32_t last = state->messages.count - 1;
    tg_gui_emoji_open(*state);
    tg_gui_pick_begin(*state, last);
    EXPECT_FALSE(state->emoji.open);
    // From the last message back to the one four before it are five rows, of which four can be
    // picked: one of the user's own and three of others.
    EXPECT_EQ(4, tg_gui_pick_toggle(*state, last - 4, true)) << "one of the five is no message";
    EXPECT_EQ(1U, tg_gui_pick_ids(*state, tg_gui_pick_filter::own).size());
    const std::vector<std::uint32_t> others = tg_gui_pick_ids(*state, tg_gui_pick_filter::others);
    EXPECT_EQ(3U, others.size());
    EXPECT_LT(others[0], others[1]);
    // Unpicks all but the last one. Picking goes on while one is left and ends by itself with that
    // one.
    for (std::int32_t i = last - 4; i < last; ++i)
        if (state->messages.rows()[static_cast<std::size_t>(i)].picked)
            tg_gui_pick_toggle(*state, i, false);
    EXPECT_TRUE(state->picking.active);
    EXPECT_EQ(0, tg_gui_pick_toggle(*state, last, false));
    EXPECT_FALSE(state->picking.active);
}

TEST_F(window_input, puts_emoji_into_the_text)
{
    state->composer.text = "hi :-)";
    state->composer.caret = 6;
    EXPECT_TRUE(tg_gui_composer_emoticon(*state));
    // Three letters become two bytes, so the caret goes from 6 to 5. The undo works once, as there
    // is nothing left to take back after it.
    EXPECT_EQ("hi \x80#", state->composer.text);
    EXPECT_EQ(5, state->composer.caret);
    EXPECT_TRUE(tg_gui_composer_emoticon_undo(*state));
    EXPECT_EQ("hi :-)", state->composer.text);
    EXPECT_FALSE(tg_gui_composer_emoticon_undo(*state));
    state->composer.text = "hi:-)";
    // Without a blank before it, ":-)" stays as it was typed.
    state->composer.caret = 5;
    EXPECT_FALSE(tg_gui_composer_emoticon(*state));

    // Picking an emoji writes the recent ones into this directory, so it has to be there first.
    std::filesystem::create_directory("data");
    tg_gui_emoji_open(*state);
    tg_gui_emoji_move(*state, window, 1, 0);  // shows the cursor
    // The first move made the cursor appear on cell 0, and this one goes to cell 1. That number is
    // what the file of recent ones gets.
    tg_gui_emoji_move(*state, window, 1, 0);
    EXPECT_TRUE(tg_gui_emoji_pick(*state, window));
    EXPECT_EQ("hi:-)\x80\"", state->composer.text);
    EXPECT_EQ("1\n", read_file("data/telegram-emoji-recent.txt"));
    tg_gui_emoji_recent_load(*state);
    EXPECT_EQ(1U, state->emoji.recent.size());
    const tg_gui_rect cell = tg_gui_emoji_geometry(*state, window).place_of(1);
    EXPECT_EQ((tg_gui_hit{place::emoji, 1}), hit(cell.x + 5, cell.y + 5));

    recorder low(820, 200);
    const tg_gui_emoji_grid grid = tg_gui_emoji_geometry(*state, low);
    // In a window this low the grid can't show all of its cells. The tests of scrolling below mean
    // nothing otherwise.
    ASSERT_LT(grid.rows * grid.columns, grid.cells);
    EXPECT_EQ(place::emoji, tg_gui_hit_test(*state, low, cell.x, grid.area.bottom() - 3).what);
    EXPECT_EQ(place::popup, tg_gui_hit_test(*state, low, cell.x, grid.area.bottom() - 1).what) << "a row out of sight";
    EXPECT_EQ(place::popup, tg_gui_hit_test(*state, low, grid.area.x - 1, grid.area.y + 20).what) << "its frame";

    // The last one can be reached, too.
    tg_gui_emoji_scroll(*state, low, 99);
    EXPECT_TRUE(tg_gui_emoji_geometry(*state, low).shows(grid.cells - 1));
    EXPECT_FALSE(tg_gui_emoji_geometry(*state, low).shows(0));
    tg_gui_emoji_scroll(*state, low, -99);
    // Moving down goes past the cells that fit, and the grid scrolls along, so the selected cell
    // stays in sight.
    for (int row = 0; row < 20; ++row)
        tg_gui_emoji_move(*state, low, 0, 1);
    EXPECT_GT(state->emoji.selected, grid.rows * grid.columns);
    EXPECT_TRUE(tg_gui_emoji_geometry(*state, low).shows(state->emoji.selected));
}

TEST_F(window_input, lists_people_to_mention)
{
    EXPECT_EQ("ann", tg_gui_mention_token("hello @ann", 10)->name);
    // The token starts at its "@", behind the six bytes of "hello ". An "@" right behind a letter,
    // as in a mail address, starts none, and a blank ends it.
    EXPECT_EQ(6U, tg_gui_mention_token("hello @ann", 10)->start);
    EXPECT_FALSE(tg_gui_mention_token("mail@host", 9));
    EXPECT_FALSE(tg_gui_mention_token("@ann and", 8));
    state->keys = tg_gui_keys::composer;
    state->mentions.open = true;
    state->mentions.count = 20;
    // With true the selection wraps from the first to the last, 19. With false it stays at the end
    // and says so.
    EXPECT_TRUE(tg_gui_mention_move(*state, -1, true));
    EXPECT_EQ(19, state->mentions.selected);
    EXPECT_FALSE(tg_gui_mention_move(*state, 1, false));
    const auto list = tg_gui_mention_layout(*state, window);
    ASSERT_TRUE(list);
    // Entry 19 has to be in sight, so the list shows 12 to 19. Its second line is therefore entry
    // 13.
    EXPECT_EQ(12, list->top);
    EXPECT_EQ(13, tg_gui_mention_click(*state, window, list->area.x + 5, list->area.y + 2 + list->row_height));
    EXPECT_EQ((tg_gui_hit{place::popup}), hit(list->area.x + 5, list->area.y + 5));
    // Two lines are kept, and dots stand for the rest. The mark is dropped and the percent sign
    // stays single. The literal is split since "a" is a hexadecimal digit, too.
    EXPECT_EQ("100%\na\n...\n", tg_gui_requester_text("100%\n\x1C"
                                                      "a\nb",
                                                      2));
}

TEST(poll_draft, closes_its_gaps)
{
    tg_gui_poll_draft draft;
    std::size_t count = 0;
    EXPECT_EQ(tg_gui_poll_check::no_question, tg_gui_poll_draft_tidy(draft, count));
    draft.question = "  Lunch? ";
    draft.options[1] = " Soup";
    draft.options[3] = "Salad ";
    draft.right_answer = 3;
    draft.quiz = draft.several_answers = true;
    // The options at 1 and 3 move up to 0 and 1, and the right answer moves along from 3 to 1.
    // Blanks at the ends are cut off, and a quiz can't have several answers.
    EXPECT_EQ(tg_gui_poll_check::ok, tg_gui_poll_draft_tidy(draft, count));
    EXPECT_EQ("Lunch?", draft.question);
    EXPECT_EQ("Salad", draft.options[1]);
    EXPECT_EQ(1, draft.right_answer);
    EXPECT_FALSE(draft.several_answers);
    // Only two options are left, so 5 points to none of them.
    draft.right_answer = 5;
    EXPECT_EQ(tg_gui_poll_check::no_right_answer, tg_gui_poll_draft_tidy(draft, count));
}

TEST(window_preferences, are_read_as_they_were_written)
{
    const test_drawer drawer;
    const auto photos = [](const std::string& text) {
        write_file("photos.txt", text);
        const tg_gui_photo_preferences found = tg_gui_photo_preferences_load("photos.txt");
        return std::string(found.inline_photos.on ? "on" : "off") + (found.inline_photos.chosen ? "! " : " ") +
               std::to_string(found.dithering) + " " + std::to_string(found.cache_megabytes) +
               (found.full_size ? " full" : "");
    };
    EXPECT_EQ("on 0 50", photos(""));
    EXPECT_EQ("off! 1 10 full", photos("OFF\r\ndither=Light\ncache_limit=10\nfull_size=ON\n"));
    // The mode is read from the first line, so the "on" below "auto" counts for nothing.
    EXPECT_EQ("on 0 50", photos("auto\non\ndither=none\ncache_limit=UNLIMITED\n"));
    tg_gui_photo_preferences wanted = tg_gui_photo_preferences_load("photos.txt");
    wanted.cache_megabytes = 0;
    EXPECT_TRUE(tg_gui_photo_preferences_save("photos.txt", wanted));
    // The defaults are written out in words: a limit of 0 megabytes as "unlimited" and a dithering
    // of 0 as "full".
    EXPECT_EQ("auto\ndither=full\ncache_limit=unlimited\nfull_size=off\n", read_file("photos.txt"));

    // The two values differ, so the test would notice if they changed places.
    EXPECT_TRUE(tg_gui_arexx_preferences_save("arexx.txt", {false, true}));
    EXPECT_FALSE(tg_gui_arexx_preferences_load("arexx.txt").port);
    EXPECT_TRUE(tg_gui_arexx_preferences_load("arexx.txt").may_send);
    EXPECT_TRUE(tg_gui_player_save("player.txt", "SYS:Play"));
    EXPECT_EQ("SYS:Play", tg_gui_player_load("player.txt"));
    // An empty name removes the file. That there is none to remove, as in the second call, is no
    // failure.
    EXPECT_TRUE(tg_gui_player_save("player.txt", ""));
    EXPECT_EQ("", tg_gui_player_load("player.txt"));
    EXPECT_TRUE(tg_gui_player_save("player.txt", "")) << "there was none";
    const std::string longest(255, 'p');
    EXPECT_TRUE(tg_gui_player_save("player.txt", longest));
    // One letter more than the 255 that fit is refused, and the name saved before it stays in the
    // file.
    EXPECT_FALSE(tg_gui_player_save("player.txt", longest + "q"));
    EXPECT_EQ(longest, tg_gui_player_load("player.txt"));
    EXPECT_FALSE(tg_gui_player_save("NIL:", "")) << "it can't be removed";
    EXPECT_EQ("\"SYS:Play\" \"a b.mp3\"", *tg_gui_player_command("SYS:Play", "a b.mp3"));
    // A quote within the file's name would end the argument early and let the rest be read as
    // further words, so there is no command at all.
    EXPECT_FALSE(tg_gui_player_command("SYS:Play", "a\" quit \"b"));
}

TEST(graphics_options, follow_the_display_until_somebody_chooses)
{
    const auto state = std::make_unique<tg_gui_state>();
    tg_gui_graphics_preferences_resolve(*state, true);
    EXPECT_TRUE(state->options.inline_photos);
    EXPECT_EQ(tg_notify_mode::popup_with_text, state->notifications.mode);
    tg_gui_set_inline_photos(*state, false);
    // Off differs from what the display suggests, so it counts as a choice. Going back to on means
    // following the display again.
    EXPECT_TRUE(state->options.inline_photos.chosen);
    tg_gui_set_inline_photos(*state, true);
    EXPECT_FALSE(state->options.inline_photos.chosen);
    EXPECT_TRUE(tg_gui_stickers_pressed(*state)) << "nothing here can read them";
    state->options.webp_available = true;
    EXPECT_FALSE(tg_gui_stickers_pressed(*state));
    EXPECT_TRUE(tg_gui_may_start_iconified(false, true));
    EXPECT_FALSE(tg_gui_may_start_iconified(true, true)) << "the login has questions";
    EXPECT_FALSE(tg_gui_may_start_iconified(false, false));
    EXPECT_EQ(18, tg_gui_font_line_height(*state, 8));
    // A quarter is added: 8 gives 10 and 20 gives 25. Without a size to start from, the result
    // here is 16.
    EXPECT_EQ(10, tg_gui_popup_font_size(8, 480));
    EXPECT_EQ(25, tg_gui_popup_font_size(20, 1080));
    EXPECT_EQ(16, tg_gui_popup_font_size(0, 1080));
}

TEST(unseen, ends_with_what_waited_behind_the_first_paint_that_showed_it)
{
    tg_gui_unseen unseen;
    unseen.note(tg_gui_unseen::change::all);
    unseen.paint(1);
    // The user has clicked since.
    unseen.paint(3);
    unseen.take(false);
    EXPECT_EQ(tg_gui_unseen::change::none, unseen.what);
}
