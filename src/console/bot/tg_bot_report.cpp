#include "tg_bot_report.hpp"

#include <array>

#include "tg_bot_say.hpp"
#include "tg_display.hpp"

void tg_print_bot_error(std::string_view caller, const tg_bot_call_result& call)
{
    tg_bot_say("%s %s: failed: %s", caller, call.method, tg_bot_status_name(call.status));
    switch (call.status) {
        case tg_bot_status::token_error:
        case tg_bot_status::path_error:
        case tg_bot_status::telegram_error:
            tg_bot_say(" / %s", tg_telegram_status_name(call.telegram_status));
            if (call.telegram_status == tg_telegram_status::file_error)
                tg_bot_say(" / %s", tg_file_status_name(call.file_status));
            break;
        case tg_bot_status::https_error:
            tg_bot_say(" / ");
            return tg_https_print_failure(call.https);
        default:
            break;
    }
    tg_bot_say("\n");
}

bool tg_bot_tell(std::string_view caller, const tg_bot_call_result& call)
{
    if (call.status != tg_bot_status::ok) {
        tg_print_bot_error(caller, call);
        return false;
    }
    tg_bot_say("%s %s: received %lu bytes\ntelegram http status: %d\n", caller, call.method, call.answer.text().size(),
               call.http_status_code);
    tg_print_telegram_response(call.response);
    return call.is_done();
}

bool tg_bot_tell_failure(std::string_view caller, const tg_bot_call_result& call)
{
    if (call.status != tg_bot_status::ok) {
        tg_print_bot_error(caller, call);
    } else if (!call.is_done()) {
        tg_bot_say("%s %s: http status %d\n", caller, call.method, call.http_status_code);
        tg_print_telegram_response(call.response);
    }
    return call.is_done();
}

tg_json_status tg_bot_message_text_of(const tg_bot_update_summary& update, tg_bot_message_text& text)
{
    std::array<char, tg_bot_message_text::capacity() + 1> decoded;
    std::uint32_t length = 0;
    const tg_json_status status = tg_json_string_decode(update.text.value_or(""), decoded, length);
    text = std::string_view(decoded.data(), length);
    return status;
}

std::string tg_bot_in_one_line(std::string_view text)
{
    const auto is_control = [](char32_t character) {
        return character < 0x20 || (character >= 0x7F && character < 0xA0);
    };
    std::string line;
    while (!text.empty()) {
        const std::string_view from = text;
        const char32_t character = tg_mtproto_utf8_read_codepoint(text);
        line += is_control(character) ? " " : from.substr(0, from.size() - text.size());
    }
    return line;
}

void tg_print_update_summary(const tg_bot_update_summary& update)
{
    tg_bot_say("telegram update id: %s\n", update.update_id);
    if (!update.has_message())
        return tg_bot_say("telegram update message: none\n");
    tg_bot_say("telegram update chat id: %s\n", update.chat_id);
    tg_bot_message_text text;
    if (!update.text)
        text = "none";
    else if (const tg_json_status status = tg_bot_message_text_of(update, text); status != tg_json_status::ok)
        tg_format(text, "<decode failed: %s>", tg_json_status_name(status));
    tg_bot_say("telegram update text: %s\n", tg_bot_in_one_line(text));
}
