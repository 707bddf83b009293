#include "tg_gui_paint.hpp"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdio>
#include <memory>
#include <set>

#include "test_canvas.hpp"
#include "test_states.hpp"
#include "tg_gui_driver.hpp"

TEST(paint, shows_the_same_twice)
{
    for (const test_state& each : test_states())
        for (const auto& [width, height] :
             {std::pair{820, 560}, std::pair{320, 200}, std::pair{1000, 700}, std::pair{60, 40}}) {
            const auto state = std::make_unique<tg_gui_state>();
            each.fill(*state);
            bitmap first(width, height);
            bitmap second(width, height);
            tg_gui_paint(*state, first, {.clear_background = true});
            tg_gui_paint(*state, second, {.clear_background = true});
            EXPECT_TRUE(first.rgb() == second.rgb()) << each.name << width;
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

TEST(paint, keeps_the_chat_in_the_header_while_its_topics_are_listed)
{
    const auto state = std::make_unique<tg_gui_state>();
    const tg_peer forum{tg_peer_kind::channel, 1};
    state->chats.add(tg_row_of_chat(forum))->initials = "BB";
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
    for (state->messages.scroll_offset = 100; state->messages.scroll_offset < 120; ++state->messages.scroll_offset) {
        tg_gui_paint(*state, window);
        const std::vector<std::string> calls = window.take();
        const auto baseline_of = [&](std::string_view word) {
            const auto call =
                std::ranges::find_if(calls, [&](const std::string& each) { return each.ends_with(word); });
            int baseline = 0;
            if (call != calls.end())
                std::sscanf(call->c_str(), "text %*d %*d,%d", &baseline);
            return std::pair(call, baseline);
        };
        const auto [line, baseline] = baseline_of(" line");
        EXPECT_LT(baseline, state->layout.top + window.line_height());
        EXPECT_LT(line, baseline_of(" Title").first);
    }
}

TEST(paint, names_the_chats_in_the_smallest_window)
{
    const auto state = std::make_unique<tg_gui_state>();
    state->chats.count = 1;
    state->chats.row_list[0].title = "Ada";
    state->chats.row_list[0].preview = "Yes";
    state->chats.row_list[0].time = "12:30";
    recorder window(320, 200);
    tg_gui_paint(*state, window);
    EXPECT_NE(std::string::npos, window.take_texts().find("Ada"));
}
