// The terminals of the host that the program is built on show UTF-8, and this tells them what
// the program's text is. On AmigaOS the console shows the display charset by itself.
#pragma once

#include "tg_console_ui.hpp"

// Latin-1 stands for the display charset, whichever that is: text is converted both ways.
// UTF-8 passes as it is.
void tg_terminal_set_charset(tg_console_charset charset);
