// What the lower folders get from the desktop: sounds for a ring, a window for a QR code, and a way to bring up another
// program's window.
#pragma once

void tg_app_use_desktop();
// For whoever has no console to read it.
void tg_app_tell(const char* text);
