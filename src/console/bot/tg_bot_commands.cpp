#include "tg_bot_commands.hpp"

#include "tg_bot_report.hpp"
#include "tg_bot_say.hpp"
#include "tg_bot_updates.hpp"
#include "tg_scan.hpp"

namespace {

constexpr int done = 0;
constexpr int failed = 2;

bool tg_print_chat_line(std::uint32_t number, std::string_view line)
{
    tg_client_state_chat chat;
    if (tg_client_state_parse_line(line, chat))
        tg_bot_say("%lu | chat %s | %s | %s | last: %s\n", number, chat.id, chat.sender, chat.date, chat.text);
    else
        tg_bot_say("%lu | <invalid chat state line>\n", number);
    return true;
}

int show_chats(const char* path, tg_client_state_missing missing)
{
    tg_client_state list;
    return tg_client_state_show(path, missing, list, tg_print_chat_line) ? done : failed;
}

void say_files(const tg_bot_files& files)
{
    tg_bot_say("telegram inbox log file: %s\ntelegram chat state file: %s\n", files.inbox_log, files.chat_state);
}

}  // namespace

int tg_run_telegram_token_file_path_test(const char* token_file, std::string_view method)
{
    tg_telegram_token token;
    tg_file_status file_status = tg_file_status::ok;
    tg_telegram_status status = tg_telegram_load_token_file(token_file, token, file_status);
    if (status != tg_telegram_status::ok) {
        tg_bot_say("telegram token file test: failed: %s", tg_telegram_status_name(status));
        if (status == tg_telegram_status::file_error)
            tg_bot_say(" / %s", tg_file_status_name(file_status));
        tg_bot_say("\n");
        return failed;
    }
    tg_telegram_path path;
    status = tg_telegram_build_bot_path(token, method, path);
    if (status != tg_telegram_status::ok) {
        tg_bot_say("telegram token file path test: failed: %s\n", tg_telegram_status_name(status));
        return failed;
    }
    tg_bot_say(
        "telegram host: %s\n"
        "telegram method: %s\n"
        "telegram token length: %lu\n"
        "telegram path length: %lu\n"
        "telegram path: <redacted>\n",
        tg_telegram_api_host(), method, token.size(), path.size());
    return done;
}

int tg_run_telegram_get_me_path(const char* token_file)
{
    return tg_bot_tell("telegram", tg_bot_get_me_from_token_file(token_file)) ? done : failed;
}

int tg_run_telegram_send_message_path(const char* token_file, std::string_view chat_id, std::string_view text)
{
    return tg_bot_tell("telegram", tg_bot_send_message_from_token_file(token_file, chat_id, text)) ? done : failed;
}

int tg_run_telegram_send_chat_path(const tg_bot_files& files, std::string_view index, std::string_view text)
{
    const std::uint32_t number = tg_parse_decimal_ulong(index).value_or(0);
    if (number == 0) {
        tg_bot_say("telegram send chat: invalid chat index\n");
        return failed;
    }
    tg_plain_text<64> chat_id;
    if (!tg_client_state_find_chat_id_by_index(files.chat_state, number, chat_id))
        return failed;
    tg_bot_say("telegram send chat index: %lu\ntelegram send chat id: %s\n", number, chat_id);
    return tg_run_telegram_send_message_path(files.token, chat_id, text);
}

int tg_run_telegram_chats(const char* chat_state_file)
{
    return show_chats(chat_state_file, tg_client_state_missing::is_failure);
}

int tg_run_telegram_chats_default(const char* chat_state_file)
{
    return show_chats(chat_state_file, tg_client_state_missing::is_empty);
}

int tg_run_telegram_session_paths(const tg_bot_files& files)
{
    tg_bot_say("telegram manual session: receive only\n");
    say_files(files);
    return tg_run_telegram_read_once_state_paths(files, tg_bot_reading::inbox);
}

int tg_run_telegram_session_loop_paths(const tg_bot_files& files, std::string_view poll_seconds, std::string_view most)
{
    tg_bot_say("telegram manual session loop: receive only\n");
    say_files(files);
    return tg_run_telegram_read_loop_paths(files, tg_bot_reading::inbox, poll_seconds, most);
}

int tg_run_telegram_manual_client_paths(const tg_bot_files& files, std::string_view poll_seconds, std::string_view most)
{
    tg_bot_say("telegram manual client: receive-only preview\n");
    if (const int status = tg_run_telegram_session_loop_paths(files, poll_seconds, most); status != done)
        return status;
    tg_bot_say("telegram manual client chats:\n");
    if (const int status = tg_run_telegram_chats_default(files.chat_state); status != done)
        return status;
    tg_bot_say(
        "telegram manual client reply commands:\n"
        "  Sorvane --telegram-reply-default 1 \"Hello from Amiga\"\n"
        "  Sorvane --telegram-send-last-default \"Hello from Amiga\"\n");
    return done;
}

int tg_run_telegram_client_paths(const tg_bot_files& files, const char* poll_seconds, const char* most)
{
    tg_bot_say("telegram offset file: %s\n", files.offset);
    say_files(files);
    return tg_run_telegram_manual_client_paths(files, poll_seconds != nullptr ? poll_seconds : "5",
                                               most != nullptr ? most : "10");
}
