// What a command line asks for. The record holds no text of its own: its words are the
// command line's or constants, and null means that a word wasn't given.
#pragma once

#include <array>
#include <bitset>
#include <cstddef>
#include <cstdint>
#include <cstdio>
#include <string_view>

#include "tg_log.hpp"
#include "tg_platform.hpp"

// What the program can be started for. Several may be asked for at once: the first one in
// this order runs.
enum class tg_mode : std::uint8_t {
    net_test,
    http_test,
    self_test,
    https_test,
    platform_rng_test,

    gui_test,
    gui_live,
    gui_session_tick,
    gui_chats,

    mtproto_2fa_bench,
    mtproto_crypto_bench,
    media_bench,
    mtproto_req_pq_probe,
    mtproto_req_dh_probe,

    mtproto_auth_send_code,
    mtproto_auth_send_code_file,
    mtproto_auth_sign_in,
    mtproto_auth_sign_in_file,
    mtproto_auth_sign_up,
    mtproto_auth_get_config,
    mtproto_auth_get_config_file,
    mtproto_auth_get_password,
    mtproto_auth_get_password_file,
    mtproto_auth_check_password,
    mtproto_auth_check_password_file,
    mtproto_auth_login_wizard_file,
    mtproto_auth_status,
    mtproto_auth_status_file,
    mtproto_auth_inspect,
    mtproto_auth_check_local_files,
    mtproto_auth_get_self,
    mtproto_auth_get_dialogs,
    mtproto_auth_get_dialogs_file,
    mtproto_auth_list_peers_file,
    mtproto_auth_resolve_username_file,
    mtproto_auth_get_history_self,
    mtproto_auth_get_history_self_file,
    mtproto_auth_get_history_peer_file,
    mtproto_auth_send_self,
    mtproto_auth_send_peer_file,
    mtproto_chat_file,
    mtproto_start,
    mtproto_auth_forget,

    telegram_tls_status,
    json_test,
    telegram_json_test,
    telegram_path_test,
    telegram_token_file_path_test,
    telegram_default_token_file_path_test,
    telegram_preflight,
    telegram_getme,
    telegram_getme_default,
    telegram_get_updates,
    telegram_get_updates_default,
    telegram_read_once_state,
    telegram_read_once_state_default,
    telegram_read_loop,
    telegram_read_loop_default,
    telegram_inbox,
    telegram_inbox_default,
    telegram_inbox_loop,
    telegram_inbox_loop_default,
    telegram_session,
    telegram_session_default,
    telegram_session_loop,
    telegram_session_loop_default,
    telegram_manual_client,
    telegram_manual_client_default,
    telegram_client,
    telegram_client_default,
    telegram_client_console,
    telegram_human_chat,
    telegram_chats,
    telegram_chats_default,
    telegram_echo_once,
    telegram_echo_once_default,
    telegram_echo_once_state,
    telegram_echo_once_state_default,
    telegram_echo_loop,
    telegram_echo_loop_default,
    telegram_send_message,
    telegram_send_message_default,
    telegram_send_chat,
    telegram_send_chat_default,
    telegram_reply_default,
    telegram_send_last_default,

    none
};
inline constexpr std::size_t tg_mode_count = static_cast<std::size_t>(tg_mode::none);

// The arguments of modes, by their names in the usage text.
struct tg_mode_arguments {
    const char* host = nullptr;
    const char* port = nullptr;
    const char* path = nullptr;
    const char* text = nullptr;

    // of the MTProto commands
    const char* dc_id = nullptr;
    const char* api_id = nullptr;
    const char* api_hash = nullptr;
    const char* api_file = nullptr;
    const char* auth_file = nullptr;
    const char* phone = nullptr;
    const char* code_hash_file = nullptr;
    const char* code = nullptr;
    const char* first_name = nullptr;
    const char* last_name = nullptr;
    const char* password_file = nullptr;
    const char* limit = nullptr;
    const char* username = nullptr;
    const char* peer_cache_file = nullptr;
    const char* peer_index = nullptr;

    // of the Bot API's
    const char* json = nullptr;
    const char* field = nullptr;
    const char* token = nullptr;
    const char* method = nullptr;
    const char* file = nullptr;  // with the token
    const char* offset = nullptr;
    const char* offset_file = nullptr;
    const char* inbox_log = nullptr;
    const char* chats_file = nullptr;
    const char* poll_seconds = nullptr;
    const char* max_iterations = nullptr;
    const char* chat_id = nullptr;
    const char* index = nullptr;
};

struct tg_config {
    const char* data_dir = tg_platform_default_data_dir();
    const char* token_file = nullptr;
    const char* connect_timeout = nullptr;
    const char* tls_ca_file = nullptr;
    const char* tls_ca_path = nullptr;
    const char* inbox_log_file = nullptr;
    const char* chat_state_file = nullptr;
    const char* ui_color = nullptr;
    const char* ui_charset = nullptr;
    const char* ui_theme = nullptr;
    const char* ui_tui = nullptr;
    tg_log_level log_level = tg_log_level::info;
    bool tls_verify = false;
    bool help = false;
    // The option that parsing ended at.
    const char* mistake = nullptr;

    const char* window_peer_cache = nullptr;
    bool window_refreshes_chats = false;
    bool window_debug_log = false;
    bool window_iconified = false;
    const char* chat_peer_cache = nullptr;
    // What `ui_tui` means, once that is checked.
    bool full_screen_chat = true;
    const char* media_bench_dir = nullptr;

    bool has(tg_mode mode) const { return modes_.test(static_cast<std::size_t>(mode)); }
    void add(tg_mode mode) { modes_.set(static_cast<std::size_t>(mode)); }

    const tg_mode_arguments& arguments(tg_mode mode) const { return arguments_[owner(mode)]; }
    tg_mode_arguments& arguments(tg_mode mode) { return arguments_[owner(mode)]; }
    // Those of the window, the MTProto commands and the console chat.
    tg_mode_arguments& account() { return arguments(tg_mode::mtproto_start); }

private:
    // Modes that work on the user's account share their arguments, and so do the two probes:
    // a later option replaces what an earlier one said. Every other mode has its own.
    static constexpr std::size_t owner(tg_mode mode)
    {
        const bool of_account = (mode >= tg_mode::gui_test && mode <= tg_mode::gui_chats) ||
                                (mode >= tg_mode::mtproto_auth_send_code && mode <= tg_mode::mtproto_auth_forget);
        if (of_account)
            mode = tg_mode::mtproto_start;
        else if (mode == tg_mode::mtproto_req_dh_probe)
            mode = tg_mode::mtproto_req_pq_probe;
        return static_cast<std::size_t>(mode);
    }

    std::bitset<tg_mode_count> modes_;
    std::array<tg_mode_arguments, tg_mode_count> arguments_;
};

// False for an unknown option or one with too few arguments. Files are moved on the way,
// also when a later argument turns out to be wrong.
[[nodiscard]] bool tg_config_parse(tg_config& config, int argc, char* const* argv);
void tg_config_print_usage(std::FILE* stream, std::string_view program);
