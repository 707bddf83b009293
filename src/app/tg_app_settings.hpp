// The settings of a command line that go with any mode.
#pragma once

#include "tg_config.hpp"

// False when a word isn't one that its option knows. The words before it have taken effect
// then, and standard error says what was wrong.
[[nodiscard]] bool tg_app_apply_settings(tg_config& config);
