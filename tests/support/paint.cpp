// Shows how a state of the window looks: paint [plain] STATE WIDTH HEIGHT FILE.png
//
// It is drawn as on the user's screen. `plain` is the drawing of the painter's own tests, which also has
// something to show for photos.
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <memory>
#include <vector>

#include "page.hpp"
#include "shown_window.hpp"
#include "test_canvas.hpp"
#include "test_states.hpp"
#include "tg_gui_paint.hpp"

namespace {

std::string plain_picture(const test_state& shown, int width, int height)
{
    const auto state = std::make_unique<tg_gui_state>();
    shown.fill(*state);
    bitmap picture(width, height);
    tg_gui_paint(*state, picture);
    return picture.png();
}

std::string picture_of(const test_state& shown, int width, int height)
{
    shown_window window("24", width, height);
    window.open();
    shown.fill(*window.state);
    window.paint();
    return png_of(window.bitmap());
}

}  // namespace

int main(int argc, char** argv)
{
    std::vector<std::string> words(argv + 1, argv + argc);
    const bool is_plain = !words.empty() && words.front() == "plain";
    if (is_plain)
        words.erase(words.begin());
    const std::span states = test_states();
    const auto found = words.size() == 4 ? std::ranges::find(states, words[0], &test_state::name) : states.end();
    if (found == states.end()) {
        std::fputs("Usage: paint [plain] STATE WIDTH HEIGHT FILE.png\nStates:", stderr);
        for (const test_state& each : states)
            std::fprintf(stderr, " %.*s", static_cast<int>(each.name.size()), each.name.data());
        std::fputs("\n", stderr);
        return EXIT_FAILURE;
    }
    const auto paint = is_plain ? plain_picture : picture_of;
    std::ofstream file(words[3], std::ios::binary);
    if (file << paint(*found, std::atoi(words[1].c_str()), std::atoi(words[2].c_str())) << std::flush)
        return EXIT_SUCCESS;
    std::fprintf(stderr, "Can't write %s\n", words[3].c_str());
    return EXIT_FAILURE;
}
