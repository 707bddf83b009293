#pragma once

#include <string_view>

// Rings once, with a sound file or, for an empty path, with the chime. The log tells what was to be heard.
void tg_gui_notify_sound(std::string_view file);
