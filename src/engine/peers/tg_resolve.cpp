#include "tg_resolve.hpp"

#include <algorithm>

tg_plain_text<128> tg_mtproto_normalize_username(std::string_view text)
{
    text.remove_prefix(std::min(text.find_first_not_of(" \t@"), text.size()));
    for (const std::string_view prefix : {"https://t.me/", "http://t.me/", "t.me/"})
        if (text.starts_with(prefix)) {
            text.remove_prefix(prefix.size());
            break;
        }
    return tg_plain_text<128>(text.substr(0, text.find_first_of("\t\n\r /?")));
}
