// Shows how a state of the window looks: paint STATE WIDTH HEIGHT FILE.png
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <memory>

#include "test_canvas.hpp"
#include "test_states.hpp"
#include "tg_gui_paint.hpp"

int main(int argc, char** argv)
{
    const std::span<const test_state> states = test_states();
    const auto found = std::ranges::find(states, std::string_view(argc == 5 ? argv[1] : ""), &test_state::name);
    if (found == states.end()) {
        std::fputs("Usage: paint STATE WIDTH HEIGHT FILE.png\nStates:", stderr);
        for (const test_state& each : states)
            std::fprintf(stderr, " %.*s", static_cast<int>(each.name.size()), each.name.data());
        std::fputs("\n", stderr);
        return EXIT_FAILURE;
    }
    const auto state = std::make_unique<tg_gui_state>();
    found->fill(*state);
    bitmap picture(std::atoi(argv[2]), std::atoi(argv[3]));
    tg_gui_paint(*state, picture, {.clear_background = true});
    std::ofstream(argv[4], std::ios::binary) << picture.png();
    return EXIT_SUCCESS;
}
