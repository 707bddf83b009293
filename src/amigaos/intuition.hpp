// What the program calls of intuition.
#pragma once

struct Screen;

// Null means all screens. Here it is the terminal's bell, when there is a terminal.
void DisplayBeep(Screen* screen);
