// What the lower folders get from the desktop: sounds for a ring, and a window for a QR code.
#pragma once

void tg_app_use_desktop();
// For whoever has no console to read it.
void tg_app_tell(const char* text);
