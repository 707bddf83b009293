// What the program's end gives back to the system. Each opens again by itself when needed.
#pragma once

void tg_platform_timer_close();
// Connections must be closed before.
void tg_platform_sockets_close();
