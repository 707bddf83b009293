// The terminals of the host that the program is built on show UTF-8, and this tells them what
// the program's text is. On AmigaOS the console shows the display charset by itself.
#pragma once

#include <string_view>

#include "tg_console_ui.hpp"

// Latin-1 stands for the display charset, whichever that is: text is converted both ways.
// UTF-8 passes as it is.
void tg_terminal_set_charset(tg_console_charset charset);

// Whether the program prints on a console that shows UTF-8, as every terminal of this host does. The Amiga's own
// console knows the display charset alone.
bool tg_terminal_shows_utf8();

// Words of the command line are UTF-8 here, whatever the display charset. As long as this exists,
// text on terminals is UTF-8, so that a mode can repeat such words; in files and pipes they appear
// as they are. All other text of the line must be ASCII or UTF-8.
class [[nodiscard]] tg_terminal_utf8 {
public:
    tg_terminal_utf8();
    tg_terminal_utf8(const tg_terminal_utf8&) = delete;
    tg_terminal_utf8& operator=(const tg_terminal_utf8&) = delete;
    ~tg_terminal_utf8();

private:
    const void* before_ = nullptr;
};

// Prints text that somebody on the network wrote: in a file or a pipe byte for byte. On a terminal, as
// UTF-8, it can neither move the cursor nor clear the screen.
void tg_terminal_print_foreign(std::string_view text);

// A request for reports, which come among the keys: "0 q" asks how large the console is, "6n" where
// the cursor is, and "12{" to be told when the size changes, until "12}". No text that is printed
// can make one.
void tg_terminal_ask(std::string_view request);
