// The levelled log on standard output, and the chat window's debug log, whose every line
// is on disk before the next thing happens.
#pragma once

#include <string_view>

#include "tg_format.hpp"

enum class tg_log_level { error, warn, info, debug };

const char* tg_log_level_name(tg_log_level level);

void tg_log_set_level(tg_log_level level);
tg_log_level tg_log_get_level();
void tg_log(tg_log_level level, std::string_view text);

void tg_gui_log_enable();
bool tg_gui_log_is_enabled();
void tg_gui_log(std::string_view line);
template <class... values>
requires(sizeof...(values) > 0) void tg_gui_log(std::string_view format, const values&... arguments)
{
    tg_plain_text<160> line;
    tg_format(line, format, arguments...);
    tg_gui_log(line.view());
}
