#include "tg_bot_files.hpp"

#include <algorithm>

#include "tg_bot_say.hpp"
#include "tg_scan.hpp"

namespace {

constexpr std::string_view line_ends = "\r\n";

bool fail(std::string_view what, tg_file_status status)
{
    tg_bot_say("%s: %s\n", what, tg_file_status_name(status));
    return false;
}

bool is_line_of(std::string_view line, std::string_view chat_id)
{
    return line.starts_with(chat_id) && line.substr(chat_id.size()).starts_with('|');
}

template <class text>
void append_field(tg_client_state_line& line, text field)
{
    field.replace_if([](char letter) { return tg_is_tab_or_line_end(letter) || letter == '|'; }, ' ');
    line.append("|");
    line.append(field);
}

// Up to the next "|" or the end. False when it doesn't fit.
template <class text>
bool take_field(std::string_view& rest, text& field)
{
    const std::string_view piece = rest.substr(0, rest.find('|'));
    rest.remove_prefix(std::min(piece.size() + 1, rest.size()));
    field.clear();
    return field.append(piece);
}

}  // namespace

bool tg_offset_state_load_file(const char* path, tg_bot_number& offset)
{
    offset.clear();
    tg_bot_number content;
    const tg_file_status status = tg_file_read_text(path, content);
    if (status == tg_file_status::open_failed)
        return true;
    if (status != tg_file_status::ok)
        return fail("telegram offset file: failed", status);
    const std::string_view digits = tg_trimmed(content);
    if (digits.find_first_not_of("0123456789") != digits.npos) {
        tg_bot_say("telegram offset file: invalid offset\n");
        return false;
    }
    offset = digits;
    return true;
}

bool tg_offset_state_save_file(tg_file_replacement file, const tg_bot_number& offset, bool is_told)
{
    if (file)
        tg_print(file.stream(), "%s\n", offset);
    const tg_file_status status = file.commit();
    if (status != tg_file_status::ok)
        return fail("telegram offset file: write failed", status);
    if (is_told)
        tg_bot_say("telegram offset saved: %s\n", offset);
    return true;
}

tg_client_state_line tg_client_state_build_line(const tg_client_state_chat& chat)
{
    tg_client_state_line line(chat.id);
    append_field(line, chat.sender);
    append_field(line, chat.date);
    append_field(line, chat.text);
    line.append("\n");
    return line;
}

bool tg_client_state_parse_line(std::string_view line, tg_client_state_chat& chat)
{
    return take_field(line, chat.id) && take_field(line, chat.sender) && take_field(line, chat.date) &&
           take_field(line, chat.text) && !chat.id.empty();
}

tg_file_status tg_client_state::read(const char* path)
{
    return tg_file_read_text(path, text_);
}

bool tg_client_state::take_line(std::string_view& rest, std::string_view& line)
{
    tg_skip_all(rest, line_ends);
    line = rest.substr(0, rest.find_first_of(line_ends));
    rest.remove_prefix(line.size());
    return !line.empty();
}

std::string_view tg_client_state::line(std::uint32_t number) const
{
    std::string_view found;
    for_each_line([&](std::uint32_t each, std::string_view line) {
        if (each == number)
            found = line;
        return found.empty();
    });
    return found;
}

std::uint32_t tg_client_state::number_of(std::string_view chat_id) const
{
    std::uint32_t found = 0;
    for_each_line([&](std::uint32_t number, std::string_view line) {
        if (is_line_of(line, chat_id))
            found = number;
        return found == 0;
    });
    return found;
}

bool tg_client_state_show(const char* path, tg_client_state_missing missing, tg_client_state& list,
                          bool (*print)(std::uint32_t number, std::string_view line))
{
    const tg_file_status status = list.read(path);
    if (status != tg_file_status::ok &&
        (status != tg_file_status::open_failed || missing == tg_client_state_missing::is_failure))
        return fail("telegram chats: read failed", status);
    if (list.line(1).empty())
        tg_bot_say("telegram chats: none\n");
    return list.for_each_line(print);
}

bool tg_client_state_find_chat_id_by_index(const char* path, std::uint32_t number, tg_plain_text<64>& chat_id,
                                           const tg_client_state* seen)
{
    chat_id.clear();
    tg_client_state list;
    if (const tg_file_status status = list.read(path); status != tg_file_status::ok)
        return fail("telegram chats: read failed", status);
    const std::string_view line = (seen != nullptr ? *seen : list).line(number);
    tg_client_state_chat chat;
    if (!line.empty() && !tg_client_state_parse_line(line, chat)) {
        tg_bot_say("telegram chats: selected line is invalid\n");
        return false;
    }
    if (line.empty() || list.number_of(chat.id) == 0) {
        tg_bot_say("telegram chats: index not found: %lu\n", number);
        return false;
    }
    chat_id = chat.id;
    return true;
}

bool tg_client_state_update_file_line(const char* path, const tg_client_state_chat& chat, bool is_told)
{
    if (path == nullptr || *path == '\0')
        return true;
    // From here on no other program changes the file. It has what people wrote.
    tg_file_replacement file = tg_file_fopen_change(path, tg_file_access::owner);
    tg_client_state old;
    const tg_file_status read = old.read(path);
    if (read != tg_file_status::ok && read != tg_file_status::open_failed)
        return fail("chat state: read failed", read);
    if (!file)
        return fail("chat state: write failed", tg_file_status::open_failed);

    const tg_client_state_line first = tg_client_state_build_line(chat);
    constexpr std::size_t longest_file = 16382;
    std::size_t length = first.size();
    tg_print(file.stream(), "%s", first);
    old.for_each_line([&](std::uint32_t, std::string_view line) {
        if (is_line_of(line, chat.id))
            return true;
        length += line.size() + 1;
        if (length <= longest_file)
            tg_print(file.stream(), "%s\n", line);
        return length <= longest_file;
    });
    const tg_file_status written = file.commit();
    if (written != tg_file_status::ok)
        return fail("chat state: write failed", written);
    if (is_told)
        tg_bot_say("chat state updated: %s\n", path);
    return true;
}
