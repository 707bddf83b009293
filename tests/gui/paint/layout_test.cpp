/*
 * Paints chats into a recorder, which notes the drawing calls as text, and checks how text is
 * wrapped and how messages are grouped, measured, placed and drawn. The transcript tests add rows
 * to the state of their fixture, set fields such as the scroll offset, paint, and read the
 * recorded calls or the layout that painting left in the state. Tests of kept heights and of
 * bubbles call the layout functions directly, with a column of fixed size.
 */
#include "tg_gui_layout.hpp"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdio>
#include <functional>
#include <memory>

#include "test_canvas.hpp"
#include "tg_gui_driver.hpp"
#include "tg_gui_paint.hpp"
#include "tg_gui_sidebar.hpp"

namespace {

// Lines of up to ten letters, with "|" between them.
std::string wrapped(std::string_view text)
{
    // Ten letters in a width of 80 make each 8 wide. The bar after each line lets empty lines show
    // as well.
    recorder window(400, 300);
    std::string result;
    for (const tg_gui_line& line : tg_gui_wrap(window, text, 80))
        result += std::string(text.substr(line.start, line.length)) + "|";
    return result;
}

tg_message_picture square(std::uint32_t side)
{
    tg_message_picture picture;
    picture.width = picture.height = side;
    return picture;
}

// Scroll offset, held message and layout stay in the state from one paint to the next, while the
// paint helpers start with a new recorder at each call.
class transcript : public testing::Test {
protected:
    // Takes the next free row. The count after the increment is the id, so the row at index 0 has
    // id 1. A test may go on changing the row through the reference.
    tg_gui_message_row& add(std::string_view text, std::string_view sender = "Ann")
    {
        tg_gui_message_row& row = state->messages.row_list[static_cast<std::size_t>(state->messages.count++)];
        row.id = static_cast<std::uint32_t>(state->messages.count);
        row.text = text;
        row.sender = sender;
        row.time_line = "12:30";
        row.day = 100;
        return row;
    }
    std::string painted(std::int32_t width = 500, std::int32_t height = 400)
    {
        recorder window(width, height);
        tg_gui_paint(*state, window);
        return window.take_texts();
    }
    // What is written on the accent colour, and in which style.
    std::string painted_runs(std::int32_t width, std::int32_t height)
    {
        recorder window(width, height);
        tg_gui_paint(*state, window);
        std::string runs;
        // Cuts the place out of a text call: the search from index 8 passes the blank before the
        // coordinates and finds the one after them, so "text 5 242,30 Send" becomes "text 5Send".
        for (const std::string& call : window.take())
            if (call.starts_with("style "))
                runs += call + "|";
            else if (call.starts_with("text 5") || call.starts_with("text 9"))
                runs += call.substr(0, 6) + call.substr(call.find(' ', 8) + 1) + "|";
        return runs;
    }

    std::unique_ptr<tg_gui_state> state = std::make_unique<tg_gui_state>();
};

}  // namespace

TEST(wrap, breaks_between_words_and_never_in_an_emoji)
{
    // An empty text still has one line, yet the newline at the end of "abc" adds none.
    EXPECT_EQ("|", wrapped(""));
    EXPECT_EQ("a||b|", wrapped("a\n\nb"));
    EXPECT_EQ("abc|", wrapped("abc\n"));
    EXPECT_EQ("see you|tomorrow|", wrapped("see you tomorrow"));
    EXPECT_EQ("ten widths|of letters|", wrapped("ten widths of letters"));
    EXPECT_EQ("abcdefghij|klm|", wrapped("abcdefghijklm"));
    // Nine letters leave room for one more, but \x80 and the byte after it are one sign and move
    // down together.
    EXPECT_EQ("abcdefghi|\x80!x|", wrapped("abcdefghi\x80!x"));
    EXPECT_TRUE(wrapped(std::string(4000, '\n') + "end").ends_with("||end|"));
    // The \x1C marks take no width, so ten letters between them still fit in one line. The literal
    // is split because the hex escape would take the "a" as another digit.
    EXPECT_EQ(
        "\x1C"
        "abcdefghij\x1C|",
        wrapped("\x1C"
                "abcdefghij\x1C"));
}

TEST(sidebar, is_as_wide_as_the_window_lets_it)
{
    // 279 gives a third, 400 and 1000 give 36 percent, and 280 and 333 are held at 120, as 36
    // percent of them is less (119.88 for 333). A width of 1 gives 1, where a third would round to
    // 0.
    for (const auto& [width, sidebar] : {std::pair{279, 93}, std::pair{280, 120}, std::pair{333, 120},
                                         std::pair{400, 144}, std::pair{1000, 360}, std::pair{1, 1}}) {
        recorder window(width, 560);
        EXPECT_EQ(sidebar, tg_gui_sidebar_w(window));
    }
}

TEST_F(transcript, names_a_sender_once_and_each_day)
{
    add("one");
    add("two");
    add("three", "Bob");
    add("four", "Bob").day = 101;
    // Makes day 100 yesterday and day 101 today. Bob is named twice because a new day begins
    // between his two messages.
    state->messages.today = 101;
    const std::string texts = painted(500, 700);
    EXPECT_NE(texts.npos, texts.find("Yesterday Ann one 12:30 two 12:30 Bob three 12:30 Today Bob four 12:30 "))
        << texts;
}

TEST_F(transcript, leaves_no_room_for_the_name_of_a_channel_that_posts)
{
    tg_gui_message_row& row = add("post", "");
    const tg_gui_column column{160, 300, 18, true};
    recorder window(500, 700);
    // The key is 1 in both calls, so it is the new sender that must make the kept height invalid,
    // not the key.
    const auto height = [&] { return tg_gui_message_height_kept(*state, window, 0, column, 1); };
    const std::int32_t of_post = height();
    row.sender = "Ann";
    EXPECT_EQ(of_post + 18 + 9, height());
}

TEST_F(transcript, shows_all_lines_of_the_longest_message_in_a_narrow_window)
{
    std::string text;
    for (int word = 0; word < 1000; ++word)
        text += "letters ";
    // 8000 letters and blanks come before the last word, so finding it shows that the list of
    // lines was not cut short.
    add(text + "end");
    recorder window(300, 400);
    tg_gui_paint(*state, window);
    EXPECT_NE(std::string::npos, window.take_texts().find(" end "));
}

TEST_F(transcript, joins_an_album)
{
    for (int i = 0; i < 3; ++i) {
        tg_gui_message_row& row = add("");
        row.extras.album_id = 7;
        row.extras.picture = square(100);
        row.reply_quote = "Ann: More?";
    }
    add("other");
    const std::string texts = painted(500, 700);
    EXPECT_EQ(texts.find("Ann: More?"), texts.rfind("Ann: More?"));
    std::size_t times = 0;
    for (std::size_t at = texts.find("12:30"); at != texts.npos; at = texts.find("12:30", at + 1))
        ++times;
    // One time for the three rows of the album together, and one for the row after it.
    EXPECT_EQ(2U, times);
    EXPECT_TRUE(tg_gui_message_grouped(*state, 1).joined_above);
    EXPECT_TRUE(tg_gui_message_grouped(*state, 1).joined_below);
    EXPECT_FALSE(tg_gui_message_grouped(*state, 2).joined_below);
}

TEST_F(transcript, names_whoever_writes_next_even_if_he_is_called_the_same)
{
    // All three rows are called Ann. The peer decides, so the third, from 8 after 7, counts as
    // another sender.
    for (const std::uint64_t person : {7U, 7U, 8U})
        add("hello").sender_peer = {tg_peer_kind::user, person};
    EXPECT_TRUE(tg_gui_message_grouped(*state, 1).same_sender);
    EXPECT_FALSE(tg_gui_message_grouped(*state, 2).same_sender);
}

TEST_F(transcript, shows_a_label_only_for_a_picture_that_is_not_there)
{
    state->options.inline_photos.value = 1;
    tg_gui_message_row& row = add("[Photo]");
    const auto lines = [&] {
        recorder window(500, 400);
        tg_gui_bubble bubble;
        tg_gui_bubble_geometry(window, row, {160, 300, 18, true}, {}, bubble);
        return bubble.text.size();
    };
    EXPECT_EQ(1U, lines());
    EXPECT_NE(std::string::npos, painted().find("[Photo]"));
    row.extras.picture = square(100);
    row.extras.picture->replaces_text = true;
    EXPECT_EQ(0U, lines());
    row.text =
        "\x1D"
        "From Ann\x1D\n[Photo]";
    // The body begins at byte 11, after two marks, the eight bytes of "From Ann" and a newline.
    // Only the label behind that gives way to the picture, so the line with the name stays.
    row.body_offset = 11;
    EXPECT_EQ(1U, lines());
}

TEST_F(transcript, measures_only_what_has_changed)
{
    for (int i = 0; i < 100; ++i)
        add("A message that is long enough to be broken into a few lines, whatever the window's width may be");
    recorder window(500, 400);
    const tg_gui_column column{160, 300, 18, true};
    const auto measure_all = [&] {
        const int before = window.measured();
        const std::uint32_t key = tg_gui_measure_key(window, column);
        for (std::size_t i = 0; i < 100; ++i)
            tg_gui_message_height_kept(*state, window, i, column, key);
        return window.measured() - before;
    };
    // The first pass takes more than five measurements a message. The second takes three for all
    // hundred rows, so at least 97 heights are kept ones. After one text has changed, fewer than
    // 20 are needed, so the change does not spread to the other rows.
    EXPECT_GT(measure_all(), 500);
    EXPECT_EQ(3, measure_all());
    state->messages.row_list[50].text = "short";
    EXPECT_LT(measure_all(), 20);
}

TEST_F(transcript, keeps_the_line_below_a_message_in_its_bubble)
{
    tg_gui_message_row& row = add("Storm");
    row.reactions.count = 4;
    for (tg_reaction_item& item : row.reactions.item_list)
        item = {0x1F44D, 5, false};
    recorder window(500, 400);
    const tg_gui_column column{160, 285, 18, true};
    const auto height = [&] { return tg_gui_message_height_kept(*state, window, 0, column, 1); };
    const std::int32_t with_time_alone = height();
    row.time_line = "15K  14 comments  edited 08:40";
    // The longer time line widens the bubble, so the reactions need fewer rows and the height
    // drops.
    EXPECT_GT(with_time_alone, height()) << "there is room for more reactions in a row";

    tg_gui_bubble bubble;
    tg_gui_bubble_geometry(window, row, column, {}, bubble);
    EXPECT_LE(bubble.footer_width + 2 * bubble.padding, bubble.width);
    EXPECT_NE(std::string::npos, painted(500).find(row.time_line.view()));
    EXPECT_NE(std::string::npos, painted(320).find("15K  14 "));
    // In the narrow window the line is cut at its end: the counts stay and the time goes.
    EXPECT_EQ(std::string::npos, painted(320).find("08:40"));
    // A star that was paid for is no emoji.
    row.reactions.item_list[0].code_point = 0;
    EXPECT_NE(std::string::npos, painted(500).find("* 5"));
}

TEST_F(transcript, keeps_a_message_in_the_middle_until_the_user_scrolls)
{
    for (int i = 0; i < 40; ++i)
        add("message");
    // Reads the layout of the last paint, so painted() has to come first.
    const auto top_of = [this](std::size_t index) { return state->layout.placed[index].top; };
    state->messages.selected = 20;
    state->messages.jump = true;
    painted();
    const std::int32_t centred = top_of(20);
    EXPECT_NEAR((state->layout.top + 400 - 24 - 36) / 2, centred, 40);
    // A picture arrives below.
    state->messages.row_list[30].extras.picture = square(400);
    // The picture makes row 30 higher. The scroll offset counts from the newest message, so
    // without the hold row 20 would be pushed up.
    state->options.inline_photos.value = 1;
    painted();
    EXPECT_EQ(centred, top_of(20));
    state->messages.scroll_offset += 10;
    painted();
    EXPECT_EQ(0U, state->messages.held_id);
}

TEST_F(transcript, goes_to_the_beginning_of_a_text_that_is_higher_than_the_window)
{
    std::string rules = "Rules:";
    for (int i = 1; i <= 60; ++i)
        rules += "\nRule " + std::to_string(i);
    for (int i = 0; i < 20; ++i)
        add(i == 10 ? rules : "message");
    state->messages.selected = 10;
    // Their button has room below the newest message.
    state->messages.unread_mentions = 1;
    // The order matters: a picture once set on row 10 is not taken off again, so the cases without
    // one come first.
    for (const std::uint32_t picture : {0U, 250U})
        for (const bool shows_photos : {false, true}) {
            if (picture > 0)
                state->messages.row_list[10].extras.picture = square(picture);
            state->options.inline_photos.value = shows_photos ? 1 : 0;
            state->messages.jump = true;
            const std::string shown = painted();
            EXPECT_NE(shown.npos, shown.find("Rules:")) << picture << shown;
            EXPECT_NE(shown.npos, shown.find("Rule 3")) << picture << shown;
        }
}

TEST_F(transcript, stays_where_the_user_reads)
{
    tg_gui_chat_driver driver(*state);
    const auto receive = [&driver](std::uint32_t id, std::string_view text) {
        // Fifty ids make a day: 200 to 249 share one and 250 begins the next, so one of the two
        // messages read below is the first of its day.
        driver.on_message({.id = id, .text = text, .date = 86400 * (id / 50), .sender_name = "Ann"});
    };
    const auto load_older = [&] {
        // Puts the older page in front of the list. The reset afterwards lets the next messages go
        // to the end again.
        driver.insertion = 0;
        driver.older_page = true;
        for (std::uint32_t id = 170; id < 200; ++id)
            receive(id, "older");
        driver.insertion.reset();
    };
    const auto react_to = [this](std::uint32_t id) {
        tg_message_reactions reactions;
        reactions.count = 1;
        reactions.item_list[0] = {0x1F44D, 1, false};
        EXPECT_TRUE(tg_gui_driver_update_reactions(*state, id, reactions));
    };
    // "Above" holds for message 250. For 203, the other one tried, id 210 lies below, so its
    // reaction and its removal are tested from both sides.
    struct {
        const char* what;
        std::function<void()> happens;
        std::int32_t scrolled = 0;  // by the user, in the same moment
    } const cases[]{
        {"a new message", [&] { receive(300, "new"); }},
        {"a reaction below", [&] { react_to(290); }},
        {"a reaction above", [&] { react_to(210); }},
        {"a message above is deleted", [&] { tg_gui_driver_remove_by_id(*state, 210); }},
        {"older messages push the newest out", load_older},
        {"and so they do while the user scrolls up", load_older, 20},
    };
    // Paints, then returns the baseline of the text "here", or -1 if it is out of sight. The scan
    // skips x and reads y.
    const auto place_of_text = [this] {
        recorder window(500, 400);
        tg_gui_paint(*state, window);
        for (const std::string& call : window.take())
            if (int baseline = 0; call.ends_with(" here") && std::sscanf(call.c_str(), "text 2 %*d,%d", &baseline) == 1)
                return baseline;
        return -1;
    };
    for (const auto& [what, happens, scrolled] : cases)
        for (const std::uint32_t read : {203U, 250U}) {
            // The cases share one state, so what the last one left in the list is cleared before
            // it is filled again.
            state->messages.count = 0;
            state->messages.newer_cut = false;
            for (std::uint32_t id = 200; id < 300; ++id)
                receive(id, id == read ? "here" : "a message of quite a few words, which need two lines there");
            state->messages.selected = tg_gui_driver_index_of(*state, read);
            state->messages.jump = true;
            place_of_text();
            // The user looks around a little, so that nothing holds the message.
            state->messages.scroll_offset -= 100;
            const std::int32_t place = place_of_text();
            // Without this, a text out of sight before and after would compare equal, -1 to -1.
            ASSERT_GT(place, 0);
            happens();
            // Comes before the next paint, so the event and the scrolling reach the layout
            // together. Scrolling up by 20 moves the text down by 20, hence the sum below.
            state->messages.scroll_offset += scrolled;
            EXPECT_EQ(place + scrolled, place_of_text()) << what << read;
        }
}

TEST_F(transcript, keeps_what_was_pressed_and_selected_as_long_as_it_is_there)
{
    add("message");
    add("another one");
    std::span rows = state->messages.rows();
    rows[0].id = 5;
    state->press = {.pending = true, .message_id = 5};
    state->selection = {.active = true, .message_id = 5, .text = rows[0].text, .anchor = 0, .end = 3};
    // Message 5 is now at index 1. Press and selection go by its id, so both outlive the move.
    std::swap(rows[0], rows[1]);
    painted();
    EXPECT_TRUE(state->press.pending && state->selection.active);
    // The offsets 0 to 3 belong to the old words, so the selection ends, while the press needs
    // only the message.
    rows[1].text = "other words";
    painted();
    EXPECT_TRUE(state->press.pending && !state->selection.active);
    rows[1].id = 6;
    painted();
    EXPECT_FALSE(state->press.pending);
}

TEST_F(transcript, has_buttons_with_room_for_their_signs_and_numbers)
{
    for (int i = 0; i < 40; ++i)
        add("message");
    state->messages.scroll_offset = 300;
    state->messages.new_below = 12;
    state->messages.unread_mentions = 3;
    recorder window(500, 400);
    tg_gui_paint(*state, window);
    std::vector<tg_gui_rect> badges;
    // Relies on the order of drawing: a badge's pill comes before its number and before the @, so
    // the last badge stored is the one to compare with. Ten above the baseline is taken as the top
    // of the sign.
    for (const std::string& call : window.take()) {
        tg_gui_rect area;
        int baseline = 0;
        if (std::sscanf(call.c_str(), "pill 7 %d,%d %dx%d", &area.x, &area.y, &area.width, &area.height) == 4) {
            badges.push_back(area);
        } else if (call.ends_with(" 9+")) {
            EXPECT_GT(badges.back().width, window.text_width("9+"));
        } else if (call.ends_with(" @") && std::sscanf(call.c_str(), "text 5 %*d,%d", &baseline) == 1) {
            EXPECT_GE(baseline - 10, badges.back().bottom());
        }
    }
    ASSERT_EQ(2U, badges.size());
    const tg_gui_transcript_layout& layout = state->layout;
    EXPECT_GE(layout.to_bottom_button.y, layout.mentions_button.bottom());
    for (const tg_gui_rect& badge : badges)
        EXPECT_TRUE(layout.to_bottom_button.contains(badge.x + badge.width / 2, badge.y) ||
                    layout.mentions_button.contains(badge.x + badge.width / 2, badge.y));

    // The newest message ends above them.
    state->messages.scroll_offset = 0;
    tg_gui_paint(*state, window);
    const std::int32_t newest = layout.placed[39].top;
    // The rows are alike, so the distance between the last two tops serves as the height of the
    // newest, and added to its top gives its lower end.
    EXPECT_LT(newest + (newest - layout.placed[38].top), layout.mentions_button.y);
}

TEST_F(transcript, draws_styles_and_links_run_by_run)
{
    // The message is an own one because painted_runs reads what stands on the accent colour. A
    // mark begins a new run: h sets style 16 again, although g had it already.
    add("a\x1C"
        "b\x1C c https://d.e f \x17g \x18h\x18\x17")
        .own = true;
    EXPECT_EQ(
        "text 5a|style 1|text 5b|text 5 c |style 16|text 9https://d.e|text 5 f |style 16|text 5g |style 16|text 5h|"
        "text 512:30|text 5Send|",
        painted_runs(700, 300));
}

TEST_F(transcript, goes_on_with_a_link_whose_start_is_out_of_sight)
{
    // The link is too long for a window 200 high, and its start is scrolled out. The first run in
    // sight must still have the style and colour of a link, and no later piece may fall back to
    // colour 5.
    add("https://example.org/" + std::string(2000, 'a')).own = true;
    const std::string runs = painted_runs(500, 200);
    EXPECT_TRUE(runs.starts_with("style 16|text 9aaa")) << runs;
    EXPECT_EQ(runs.npos, runs.find("text 5a")) << runs;
}
