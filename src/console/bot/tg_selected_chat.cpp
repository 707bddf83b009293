/*
 * Keeps the selected chat in a file of one line, an index and a chat id with a '|' between them.
 * Loading empties the chat first and fills it only when both parts are there and fit; saving
 * writes the same form, and a failure is both said and returned.
 */
#include "tg_selected_chat.hpp"

#include <algorithm>

#include "tg_bot_say.hpp"
#include "tg_file.hpp"
#include "tg_scan.hpp"

bool tg_text_client_load_selected_chat(const char* path, tg_selected_chat& chat)
{
    chat = {};
    tg_plain_text<128> content;
    const tg_file_status status = tg_file_read_text(path, content);
    if (status == tg_file_status::open_failed)
        return true;
    if (status != tg_file_status::ok) {
        tg_bot_say("telegram selected chat file: read failed: %s\n", tg_file_status_name(status));
        return true;
    }
    const std::string_view line = tg_trimmed(content);
    // Without a '|', `end` is the size of the line, so the chat id comes out empty and the line is
    // refused. From "3|42", `end` is 1 and the parts are "3" and "42".
    const std::size_t end = std::min(line.find('|'), line.size());
    const std::string_view index = line.substr(0, end);
    const std::string_view chat_id = line.substr(std::min(end + 1, line.size()));
    if (index.empty() || index.find_first_not_of("0123456789") != index.npos || index.size() > chat.index.capacity() ||
        chat_id.empty() || chat_id.size() > chat.chat_id.capacity())
        return false;
    chat.index = index;
    chat.chat_id = chat_id;
    return true;
}

bool tg_text_client_save_selected_chat(const char* path, const tg_selected_chat& chat)
{
    tg_plain_text<128> line;
    tg_format(line, "%s|%s\n", chat.index, chat.chat_id);
    const tg_file_status status = tg_file_write_text(path, line);
    if (status != tg_file_status::ok)
        tg_bot_say("telegram selected chat file: write failed: %s\n", tg_file_status_name(status));
    return status == tg_file_status::ok;
}
