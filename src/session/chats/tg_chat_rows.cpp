/*
 * Marks a hidden chat's title, shortening it at a whole character so that title and mark fit into
 * 46 bytes.
 */
#include "tg_chat_rows.hpp"

#include "tg_locale.hpp"

void tg_mark_hidden(tg_session_chat_row& row)
{
    constexpr std::size_t shown = 46;
    const std::string_view mark = tg_locale_utf8(tg_str(1775, " (hidden)"));
    if (mark.size() >= shown)
        return;
    row.title = row.title.view().substr(0, tg_cut_utf8::length(row.title, shown - mark.size()));
    row.title.append(mark);
}
