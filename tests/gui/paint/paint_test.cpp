/*
 * Paints GUI states either into a bitmap, whose pixels can be compared, or into a recorder, which
 * hands back the drawing calls as lines of text. The tests fill a fresh state, paint it and pick
 * positions and words out of those lines with sscanf. The lines come in drawing order, which some
 * tests need in order to tell what covers what.
 */
#include "tg_gui_paint.hpp"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdio>
#include <memory>
#include <set>

#include "test_canvas.hpp"
#include "test_states.hpp"
#include "tg_gui_driver.hpp"
#include "tg_gui_sidebar.hpp"

TEST(paint, shows_the_same_twice)
{
    for (const test_state& each : test_states())
        for (const auto& [width, height] :
             {std::pair{820, 560}, std::pair{320, 200}, std::pair{1000, 700}, std::pair{60, 40}}) {
            const auto state = std::make_unique<tg_gui_state>();
            each.fill(*state);
            bitmap first(width, height);
            bitmap second(width, height);
            // Both paintings share one state, so whatever the first leaves in it must not change
            // what the second shows.
            tg_gui_paint(*state, first);
            tg_gui_paint(*state, second);
            EXPECT_TRUE(first.rgb() == second.rgb()) << each.name << width;
        }
}

TEST(paint, looks_the_same_with_letters_twice_as_large_in_a_window_twice_as_large)
{
    struct drawn_text {
        int x = 0;
        int baseline = 0;
        std::string text;
    };
    // The menu's place and the scrolling are in pixels of the window, so they have to grow with
    // it, or the two paintings would show different things.
    const auto texts_of = [](const test_state& which, std::int32_t times) {
        const auto state = std::make_unique<tg_gui_state>();
        which.fill(*state);
        state->menu.x *= times;
        state->menu.y *= times;
        state->menu.width *= times;
        state->messages.scroll_offset *= times;
        recorder window(820 * times, 560 * times, times);
        tg_gui_paint(*state, window);
        std::vector<drawn_text> texts;
        for (const std::string& call : window.take()) {
            drawn_text drawn;
            int begin = 0;
            // Neither %*d nor %n counts, so 2 means that x and the baseline were read; other calls
            // already fail at the first word. From "text 3 10,20 Garden" come 10, 20 and a begin
            // of 13, where the words start.
            if (std::sscanf(call.c_str(), "text %*d %d,%d %n", &drawn.x, &drawn.baseline, &begin) != 2)
                continue;
            drawn.text = call.substr(static_cast<std::size_t>(begin));
            texts.push_back(drawn);
        }
        return texts;
    };
    // A fraction lost in the usual window counts double: 10.5 cut to 10 becomes 20, where the
    // large window has 21.
    constexpr int rounding = 2;
    for (const test_state& each : test_states()) {
        const std::vector<drawn_text> usual = texts_of(each, 1);
        const std::vector<drawn_text> large = texts_of(each, 2);
        // The loop below indexes both lists by the length of the first, so a difference has to end
        // the test here.
        ASSERT_EQ(usual.size(), large.size()) << each.name;
        for (std::size_t i = 0; i < usual.size(); ++i) {
            EXPECT_EQ(usual[i].text, large[i].text) << each.name;
            EXPECT_NEAR(2 * usual[i].x, large[i].x, rounding) << each.name << ": " << usual[i].text;
            EXPECT_NEAR(2 * usual[i].baseline, large[i].baseline, rounding) << each.name << ": " << usual[i].text;
        }
    }
}

TEST(paint, keeps_the_lines_of_the_login_pages_apart)
{
    for (const tg_gui_mode mode : {tg_gui_mode::phone, tg_gui_mode::code, tg_gui_mode::password, tg_gui_mode::qr})
        for (const std::string_view hint : {"", "That was wrong"}) {
            const auto state = std::make_unique<tg_gui_state>();
            state->mode = mode;
            state->status = "Status";
            state->login.hint = hint;
            state->login.next_route = "by SMS";
            state->login.qr_link = "tg://login?token=AQIDBAUGBwg";
            recorder window(820, 560);
            tg_gui_paint(*state, window);
            // A set sorts the baselines and merges equal ones, so texts beside each other count as
            // one line, and neighbours in the set are neighbours on the screen.
            std::set<int> baselines;
            for (const std::string& call : window.take()) {
                int baseline = 0;
                if (std::sscanf(call.c_str(), "text %*d %*d,%d", &baseline) == 1)
                    baselines.insert(baseline);
            }
            for (auto line = baselines.begin(), next = std::next(line); next != baselines.end(); ++line, ++next)
                EXPECT_GE(*next - *line, window.font_height()) << static_cast<int>(mode) << hint;
            EXPECT_LT(*baselines.rbegin(), window.height());
        }
}

TEST(paint, leaves_room_below_the_code_for_all_lines)
{
    constexpr int tails = 5;  // of letters such as g
    // The heights run from 200 to 599, so that the layout is tried both cramped and with room to
    // spare.
    for (std::int32_t height = 200; height < 600; height += 7) {
        const auto state = std::make_unique<tg_gui_state>();
        state->mode = tg_gui_mode::qr;
        state->status = "Status";
        state->login.qr_link = "tg://login?token=AQIDBAUGBwg";
        recorder window(820, height);
        tg_gui_paint(*state, window);
        for (const std::string& call : window.take()) {
            int baseline = 0;
            // Calls that draw no text leave the baseline at 0 and pass, as 0 + 5 is below every
            // height tried.
            std::ignore = std::sscanf(call.c_str(), "text %*d %*d,%d", &baseline);
            EXPECT_LE(baseline + tails, height) << call;
        }
    }
}

TEST(paint, keeps_the_chat_in_the_header_while_its_topics_are_listed)
{
    const auto state = std::make_unique<tg_gui_state>();
    const tg_peer forum{tg_peer_kind::channel, 1};
    state->chats.add(tg_row_of_chat(forum))->initials = "BB";
    // The chat is noted before the topics are listed. The one topic is given no initials, so "BB"
    // can't come from its row.
    tg_gui_note_open_chat(*state);
    tg_gui_topic_row topic;
    topic.title = "Sails";
    tg_gui_driver_show_topics(*state, forum, {&topic, 1});
    recorder window(820, 560);
    tg_gui_paint(*state, window);
    EXPECT_NE(std::string::npos, window.take_texts().find("BB"));
}

TEST(paint, shows_lines_that_the_edge_cuts_below_the_header)
{
    const auto state = std::make_unique<tg_gui_state>();
    state->header.title = "Title";
    tg_gui_chat_driver driver(*state);
    std::string text;
    for (int line = 0; line < 60; ++line)
        text += "line\n";
    driver.on_message({.id = 1, .text = text});
    recorder window(820, 560);
    // Twenty positions, one pixel apart, let the upper edge cut the lines at different places.
    for (state->messages.scroll_offset = 100; state->messages.scroll_offset < 120; ++state->messages.scroll_offset) {
        tg_gui_paint(*state, window);
        const std::vector<std::string> calls = window.take();
        // Finds the first call that ends with the word and returns its place among the calls and
        // its baseline. If there is none, the place is the end and the baseline 0.
        const auto baseline_of = [&](std::string_view word) {
            const auto call =
                std::ranges::find_if(calls, [&](const std::string& each) { return each.ends_with(word); });
            int baseline = 0;
            if (call != calls.end())
                std::sscanf(call->c_str(), "text %*d %*d,%d", &baseline);
            return std::pair(call, baseline);
        };
        const auto [line, baseline] = baseline_of(" line");
        // The first line drawn has to be so near the top that no gap is left where a cut line was
        // skipped.
        EXPECT_LT(baseline, state->layout.top + window.line_height());
        // What is drawn later covers what was drawn before, so the title has to follow the line
        // that sticks out into the header. A missing line fails here too, as its place is then the
        // end.
        EXPECT_LT(line, baseline_of(" Title").first);
    }
}

TEST(paint, shows_when_somebody_wrote_in_narrow_windows_too)
{
    const auto state = std::make_unique<tg_gui_state>();
    state->chats.count = 1;
    state->chats.row_list[0].title = "Garden";
    state->chats.row_list[0].preview = "Yes";
    state->chats.row_list[0].time = "12:30";
    // At 320 pixels only the time is required, as a text of its own; at 480 the whole title has to
    // stand right before it.
    for (const auto& [width, shown] : {std::pair{320, " 12:30 "}, {480, "Garden 12:30 "}}) {
        recorder window(width, 200);
        tg_gui_paint(*state, window);
        EXPECT_NE(std::string::npos, window.take_texts().find(shown)) << width;
    }
}

TEST(paint, shows_what_to_search_beside_the_caret)
{
    const auto state = std::make_unique<tg_gui_state>();
    tg_gui_give_keys(*state, tg_gui_keys::search_box);
    state->composer.caret_shown = true;
    recorder window(820, 560);
    tg_gui_paint_search_box(*state, window);
    const std::vector<std::string> calls = window.take();
    int hint = 0;
    int caret = 0;
    int width = 0;
    // With fewer than two calls, size() - 2 below would wrap round to a huge index.
    ASSERT_LE(2U, calls.size());
    EXPECT_EQ(1, std::sscanf(calls[calls.size() - 2].c_str(), "text 3 %d,%*d Type a name...", &hint));
    EXPECT_EQ(2, std::sscanf(calls.back().c_str(), "fill 2 %d,%*d %dx", &caret, &width));
    // The hint has to start to the right of the caret's right edge, or the caret would hide its
    // first letter.
    EXPECT_GT(hint, caret + width);

    // A window may have no room for what was typed.
    state->search.text = "Ann";
    state->search.caret = 3;
    recorder narrow(30, 560);
    tg_gui_paint_search_box(*state, narrow);
    EXPECT_EQ(" ", narrow.take_texts());
}
