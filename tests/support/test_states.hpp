// States of the window that are worth a look, each by its name.
#pragma once

#include <span>
#include <string_view>

#include "tg_gui_state.hpp"

struct test_state {
    std::string_view name;
    void (*fill)(tg_gui_state& state);
};
std::span<const test_state> test_states();
