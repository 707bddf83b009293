// Requesters, for whoever has to find their buttons.
#pragma once

#include <string>
#include <vector>

#include "intuition.hpp"
#include "surface.hpp"

struct SysRequest {
    struct button {
        std::string label;
        std::int32_t answer;
        host::area place;
    };

    Window* window = nullptr;
    std::string title;
    std::vector<std::string> lines;
    std::vector<button> buttons;
    const button* pressed = nullptr;  // under the pointer, or marked by Tab
    bool closes_by_any_key = false;
};
