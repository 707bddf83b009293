// The one call of intuition that needs no desktop. The others are in desktop/windows/.
#pragma once

struct Screen;

// Null means all screens. Here it is the terminal's bell, when there is a terminal.
void DisplayBeep(Screen* screen);
