// A window that only shows a QR code, for a login on the console.
#pragma once

#include "intuition.hpp"
#include "tg_qr.hpp"

// At the right edge of the Workbench's screen. Also shows another code in the place of the last one.
// False, and nothing stays open, when there is no desktop for it.
bool tg_qr_view_show(const tg_qr_symbol& symbol);
// Harmless when nothing is shown.
void tg_qr_view_close();

// A pixel's height in tenths of its width: 5 to 40, and 10 when the screen doesn't say.
int tg_qr_screen_ratio(const Screen& screen);
