// What a request tells its caller's log: lines that begin with the request's label.
#pragma once

#include <cstdio>
#include <string_view>

#include "tg_format.hpp"

struct tg_mtproto_report {
    std::FILE* log;  // null when nobody reads it
    std::string_view label;

    template <class... values>
    void line(std::string_view format, const values&... arguments) const
    {
        if (log == nullptr)
            return;
        tg_print(log, "%s: ", label);
        tg_print(log, format, arguments...);
        tg_print(log, "\n");
    }
};
