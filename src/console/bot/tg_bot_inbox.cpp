#include "tg_bot_inbox.hpp"

#include "tg_bot_report.hpp"
#include "tg_bot_say.hpp"
#include "tg_scan.hpp"
#include "tg_time.hpp"

namespace {

const char* name_of_content(tg_bot_message_kind kind)
{
    switch (kind) {
        case tg_bot_message_kind::photo:
            return "<photo>";
        case tg_bot_message_kind::sticker:
            return "<sticker>";
        case tg_bot_message_kind::document:
            return "<document>";
        case tg_bot_message_kind::none:
            return "<no message>";
        default:
            return "<unsupported message>";
    }
}

tg_utf8_text<128> sender_of(const tg_bot_update_summary& update)
{
    tg_utf8_text<128> sender(tg_bot_in_one_line(update.sender.empty() ? "unknown" : update.sender.view()));
    // In the log, the next field would begin there.
    sender.replace_if([](char letter) { return letter == '|'; }, ' ');
    return sender;
}

}  // namespace

std::string tg_inbox_content_text(const tg_bot_update_summary& update)
{
    if (!update.text)
        return name_of_content(update.kind);
    tg_bot_message_text text;
    return tg_bot_message_text_of(update, text) == tg_json_status::ok ? tg_bot_in_one_line(text) : "<decode failed>";
}

tg_plain_text<64> tg_format_inbox_date(const tg_bot_number& date)
{
    tg_plain_text<64> text(date.empty() ? "unknown" : date.view());
    if (const std::optional<std::uint32_t> seconds = tg_parse_decimal_ulong(date)) {
        constexpr std::uint32_t a_day = 24 * 60 * 60;
        const tg_civil_date day = tg_later_civil(*seconds / a_day);
        tg_format(text, "%04d-%02u-%02u %02lu:%02lu:%02lu UTC", day.year, day.month, day.day, *seconds % a_day / 3600,
                  *seconds / 60 % 60, *seconds % 60);
    }
    return text;
}

std::string tg_build_inbox_line(const tg_bot_update_summary& update)
{
    tg_utf8_text<512> line;
    tg_format(line, "%s | %s | chat %s | %s | %s | ", tg_format_inbox_date(update.date), update.update_id,
              update.chat_id, sender_of(update), tg_bot_message_kind_name(update.kind));
    return std::string(line) + tg_inbox_content_text(update);
}

bool tg_append_inbox_log_line_mode(const char* path, const tg_bot_update_summary& update, bool is_told)
{
    // Whatever a full disk or a kill left of the last line stays on a line of its own.
    std::array<char, 1> last;
    std::string_view end;
    tg_file_status status = tg_inbox_log_end(path, last, end);
    const bool is_in_line = !end.empty() && end != "\n";
    if (status == tg_file_status::ok)
        status = tg_file_append_text(path, (is_in_line ? "\n" : "") + tg_build_inbox_line(update) + "\n",
                                     tg_file_access::owner);
    if (status != tg_file_status::ok)
        tg_bot_say("inbox log: write failed: %s\n", tg_file_status_name(status));
    else if (is_told)
        tg_bot_say("inbox log appended: %s\n", path);
    return status == tg_file_status::ok;
}

tg_file_status tg_inbox_log_end(const char* path, std::span<char> room, std::string_view& end)
{
    end = {};
    const tg_open_file file = tg_file_fopen_read(path);
    std::FILE* const log = file.get();
    if (log == nullptr)
        return tg_file_status::ok;
    // A shorter file has no such place.
    if (std::fseek(log, -static_cast<long>(room.size()), SEEK_END) != 0)
        std::rewind(log);
    end = {room.data(), std::fread(room.data(), 1, room.size(), log)};
    return std::ferror(log) == 0 ? tg_file_status::ok : tg_file_status::read_failed;
}

bool tg_update_chat_state_file_mode(const char* path, const tg_bot_update_summary& update, bool is_told)
{
    const tg_client_state_chat chat{tg_plain_text<64>(update.chat_id), sender_of(update),
                                    tg_format_inbox_date(update.date),
                                    tg_utf8_text<512>(tg_inbox_content_text(update))};
    return tg_client_state_update_file_line(path, chat, is_told);
}

void tg_bot_say_message(const tg_bot_update_summary& update)
{
    if (!update.has_message())
        return tg_bot_say("telegram: <update without message>\n");
    tg_bot_message_text line;
    line = tg_bot_in_one_line(update.sender.empty() ? update.chat_id.view() : update.sender.view());
    line.append(": ");
    line.append(tg_inbox_content_text(update));
    tg_bot_say("%s\n", line);
}
