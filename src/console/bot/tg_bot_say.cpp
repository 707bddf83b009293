#include "tg_bot_say.hpp"

#include "tg_terminal.hpp"

void tg_bot_say_list(std::string_view format, tg_format_arguments arguments)
{
    const auto print = [](void*, std::string_view piece) { tg_terminal_print_foreign(piece); };
    tg_format_pieces(print, nullptr, format, arguments);
}
