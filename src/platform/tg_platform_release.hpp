// What the program's end gives back to the system. Each opens again by itself when needed.
#pragma once

// False when the system has no timer.
[[nodiscard]] bool tg_platform_timer_open();
void tg_platform_timer_close();
// Connections must be closed before.
void tg_platform_sockets_close();
