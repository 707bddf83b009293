#include "tg_gui_paint.hpp"

#include <gtest/gtest.h>

#include <memory>

#include "test_canvas.hpp"
#include "test_states.hpp"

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
