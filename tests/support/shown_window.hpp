// A window on a display of the test's choice, and what is painted there.
#pragma once

#include <algorithm>
#include <memory>
#include <string>

#include "bitmap.hpp"
#include "play_script.hpp"
#include "test_states.hpp"
#include "tg_gui_amiga_backend.hpp"
#include "window_libraries.hpp"

class shown_window {
public:
    // The screen as a script says it: "24", "8 native". There is one for each test.
    explicit shown_window(const std::string& depth = "24", int width = 820, int height = 560)
    {
        play_script("screen 2000 1200 depth " + depth);
        host::add_window_libraries();
        for (const char* const library : {"intuition.library", "graphics.library"})
            OpenLibrary(library, 39);
        WindowTags tags;
        tags.WA_InnerWidth = width;
        tags.WA_InnerHeight = height;
        window_ = OpenWindowTagList(tags);
        state->options.emoji = {1, true, true};
    }
    shown_window(const shown_window&) = delete;
    shown_window& operator=(const shown_window&) = delete;
    ~shown_window()
    {
        backend.close();
        CloseWindow(window_);
    }

    // To be called before anything is drawn.
    void open() { backend.open(window_); }
    void fill(std::string_view name) { std::ranges::find(test_states(), name, &test_state::name)->fill(*state); }
    void paint() { tg_gui_window_paint(*state, backend); }

    Window* operator->() { return window_; }
    BitMap& bitmap() { return *window_->RPort->BitMap; }
    std::uint32_t at(int x, int y) { return bitmap().row(y)[static_cast<std::size_t>(x)]; }

    std::unique_ptr<tg_gui_state> state = std::make_unique<tg_gui_state>();
    tg_gui_amiga_backend backend{*state};

private:
    Window* window_ = nullptr;
};
