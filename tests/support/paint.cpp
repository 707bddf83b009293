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
    const std::span states = test_states();
    const auto found =
        argc == 5 ? std::ranges::find(states, std::string_view(argv[1]), &test_state::name) : states.end();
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
    std::ofstream file(argv[4], std::ios::binary);
    if (file << picture.png() << std::flush)
        return EXIT_SUCCESS;
    std::fprintf(stderr, "Can't write %s\n", argv[4]);
    return EXIT_FAILURE;
}
