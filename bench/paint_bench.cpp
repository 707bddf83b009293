// Painting the demonstration window and showing it: less than 5 milliseconds, a large window takes no more
// than its larger area, and a key only paints the row that it is typed into. Without a desktop SDL
// shows it to nobody.
#include <algorithm>
#include <cstdlib>
#include <memory>

#include "comparison.hpp"
#include "tg_gui_amiga_backend.hpp"
#include "tg_gui_composer.hpp"
#include "tg_gui_demo.hpp"
#include "window_libraries.hpp"

namespace {

template <typename function>
microseconds best_of(int turns, function work)
{
    microseconds best = std::numeric_limits<double>::max();
    for (int turn = 0; turn < turns; ++turn)
        best = std::min(best, time_of(work));
    return best;
}

// Both times stay 0 when the window can't be opened, and main takes that as a failure.
struct result {
    microseconds whole = 0;
    microseconds key = 0;
};

result measure(int width, int height)
{
    constexpr int turns = 50;
    WindowTags tags;
    tags.WA_InnerWidth = width;
    tags.WA_InnerHeight = height;
    Window* const window = OpenWindowTagList(tags);
    if (window == nullptr)
        return {};
    const auto state = std::make_unique<tg_gui_state>();
    tg_gui_demo_state(*state);
    state->options.emoji = {1, true, true};
    tg_gui_amiga_backend backend(*state);
    backend.open(window);
    result times;
    times.whole = best_of(turns, [&] { tg_gui_window_paint(*state, backend); });
    const std::int32_t row = tg_gui_input_layout_height(*state, backend);
    times.key = best_of(turns, [&] {
        // Switches between "See you" and nothing, so each turn after the first has a changed row
        // to paint. The best time may come from either.
        state->composer.text = state->composer.text.empty() ? "See you" : "";
        tg_gui_window_paint_composer_edit(*state, backend, row, false);
    });
    std::printf("%dx%d %8.0f us, a key %6.0f us\n", window->Width, window->Height, times.whole, times.key);
    backend.close();
    CloseWindow(window);
    return times;
}

}  // namespace

int main()
{
    constexpr microseconds limit = 5000;
    // 2,073,600 pixels to 459,200, about 4.5: when the usual window takes 2 ms, the large one has
    // to stay below about 9 ms.
    constexpr double larger = 1920.0 * 1080 / (820 * 560);
    // The last argument, 0, keeps a video driver that the caller has already chosen. The variable
    // has to be set before SDL starts its video.
    if (std::getenv("DISPLAY") == nullptr)
        setenv("SDL_VIDEODRIVER", "dummy", 0);
    host::add_window_libraries();
    Library* const intuition = OpenLibrary("intuition.library", 39);
    if (intuition == nullptr) {
        std::puts("There is no display.");
        return EXIT_FAILURE;
    }
    const result usual = measure(820, 560);
    const result large = measure(1920, 1080);
    CloseLibrary(intuition);
    // The comparisons are strict, so a window that didn't open fails: for the usual one whole > 0
    // doesn't hold, and for the large one key < whole / 2 becomes 0 < 0.
    const bool is_fine = usual.whole > 0 && usual.whole < limit && large.whole < usual.whole * larger &&
                         usual.key < usual.whole / 2 && large.key < large.whole / 2;
    return is_fine ? EXIT_SUCCESS : EXIT_FAILURE;
}
