// What the Bot API side prints on standard output: English lines in UTF-8, which repeat what the
// user typed and what strangers wrote.
#pragma once

#include "tg_format.hpp"

void tg_bot_say_list(std::string_view format, tg_format_arguments arguments);

template <class... values>
void tg_bot_say(std::string_view format, const values&... arguments)
{
    const std::array<tg_format_argument, sizeof...(values)> list{tg_format_argument(arguments)...};
    tg_bot_say_list(format, list);
}
