/*
 * The player set at start ignores its path and reports a beep.
 */
#include "tg_notify_player.hpp"

#include "tg_platform.hpp"

tg_notify_player tg_notify_sound{[](const char*) {
    tg_platform_display_beep();
    return tg_notify_played::beep;
}};
