#include "tg_config_options.hpp"

#include <algorithm>
#include <array>

#include "tg_config_files.hpp"

namespace {

struct argument_word {
    std::string_view name;
    const char* tg_mode_arguments::*word;
};

constexpr auto argument_words = std::to_array<argument_word>({
    {"host", &tg_mode_arguments::host},
    {"port", &tg_mode_arguments::port},
    {"path", &tg_mode_arguments::path},
    {"text", &tg_mode_arguments::text},
    {"dc-id", &tg_mode_arguments::dc_id},
    {"api-id", &tg_mode_arguments::api_id},
    {"api-hash", &tg_mode_arguments::api_hash},
    {"api-file", &tg_mode_arguments::api_file},
    {"auth-file", &tg_mode_arguments::auth_file},
    {"phone", &tg_mode_arguments::phone},
    {"code-hash-file", &tg_mode_arguments::code_hash_file},
    {"code", &tg_mode_arguments::code},
    {"first-name", &tg_mode_arguments::first_name},
    {"last-name", &tg_mode_arguments::last_name},
    {"password-file", &tg_mode_arguments::password_file},
    {"limit", &tg_mode_arguments::limit},
    {"username", &tg_mode_arguments::username},
    {"peer-cache-file", &tg_mode_arguments::peer_cache_file},
    {"peer-index", &tg_mode_arguments::peer_index},
    {"json", &tg_mode_arguments::json},
    {"field", &tg_mode_arguments::field},
    {"token", &tg_mode_arguments::token},
    {"method", &tg_mode_arguments::method},
    {"file", &tg_mode_arguments::file},
    {"offset", &tg_mode_arguments::offset},
    {"offset-file", &tg_mode_arguments::offset_file},
    {"inbox-log", &tg_mode_arguments::inbox_log},
    {"chats-file", &tg_mode_arguments::chats_file},
    {"poll-seconds", &tg_mode_arguments::poll_seconds},
    {"max-iterations", &tg_mode_arguments::max_iterations},
    {"chat-id", &tg_mode_arguments::chat_id},
    {"index", &tg_mode_arguments::index},
});

constexpr const char* tg_mode_arguments::*find_word(std::string_view name)
{
    const auto* const found = std::ranges::find(argument_words, name, &argument_word::name);
    return found != argument_words.end() ? found->word : nullptr;
}

void ask_for_help(tg_config& config)
{
    config.help = true;
}

void log_more(tg_config& config)
{
    config.log_level = tg_log_level::debug;
}

void log_less(tg_config& config)
{
    config.log_level = tg_log_level::warn;
}

void verify_tls(tg_config& config)
{
    config.tls_verify = true;
}

void iconify_window(tg_config& config)
{
    config.window_iconified = true;
}

constexpr const char* default_peer_cache = "data/telegram-peers.txt";

void choose_window_peers(tg_config& config)
{
    static tg_data_path slot;
    const char*& peers = config.window_peer_cache;
    peers = peers != nullptr ? tg_config_adopt_data_path(peers, slot) : default_peer_cache;
}

void choose_chat_peers(tg_config& config)
{
    static tg_data_path slot;
    config.chat_peer_cache = tg_config_adopt_data_path(config.chat_peer_cache, slot);
    // The user may have named a file that this has just moved away.
    config.account().api_file = tg_config_find_moved(config.account().api_file);
}

void use_default_login(tg_config& config)
{
    tg_config_ensure_data_dir();
    config.account().api_file = "data/telegram-api.txt";
    config.account().auth_file = "telegram-auth.bin";
}

void start_live_window(tg_config& config)
{
    choose_window_peers(config);
    use_default_login(config);
}

void start_debugged_window(tg_config& config)
{
    start_live_window(config);
    config.window_debug_log = true;
}

void show_refreshed_chats(tg_config& config)
{
    start_live_window(config);
    config.window_refreshes_chats = true;
}

void smoke_test_session(tg_config& config)
{
    use_default_login(config);
    config.window_peer_cache = default_peer_cache;
}

void start_chat(tg_config& config)
{
    use_default_login(config);
    config.account().code_hash_file = "phone-code-hash.txt";
    config.chat_peer_cache = default_peer_cache;
}

using enum tg_mode;

// One option a row: how it is written, what it is for, its mode, and then what is special
// about it. The texts are what a user reads, so they stand as they are printed.
// clang-format off
constexpr auto options = std::to_array<tg_option>({
    {"-h, --help", "Show this help", none, nullptr, ask_for_help, 24},
    {"-v, --verbose", "Enable debug logging", none, nullptr, log_more, 24},
    {"-q, --quiet", "Show warnings and errors only", none, nullptr, log_less, 24},
    {"--data-dir <path>", "Set application data directory", none, &tg_config::data_dir, nullptr, 24},
    {"--token-file <path>", "Override default Telegram token file", none, &tg_config::token_file},
    {"--connect-timeout <seconds>",
        "Limit TCP connect on supported platforms (0 disables)", none, &tg_config::connect_timeout},
    {"--tls-verify", "Verify TLS certificate chain and hostname", none, nullptr, verify_tls, 25},
    {"--tls-ca-file <path>", "CA bundle file for --tls-verify", none, &tg_config::tls_ca_file},
    {"--tls-ca-path <path>", "CA directory for --tls-verify", none, &tg_config::tls_ca_path},
    {"--inbox-log-file <path>", "Append read-only inbox items to a local text log", none, &tg_config::inbox_log_file},
    {"--chat-state-file <path>",
        "Update one-line-per-chat state during inbox reads", none, &tg_config::chat_state_file},

    {"--net-test <host> <port>", "Test DNS resolution and TCP connect", net_test},
    {"--http-test <host> <port> <path>", "Test TCP send and receive with HTTP/1.0", http_test},
    {"--http-post-self-test", "Run built-in HTTP POST request builder sample", self_test},
    {"--https-test <host> <port> <path>", "Test TLS send and receive with HTTP/1.0", https_test},
    {"--platform-rng-test", "Check whether secure platform RNG is available", platform_rng_test},
    {"--console-ui-test", "Show colour roles, glyphs and emoji mapping", self_test},
    {"--console-tui-test", "Try the full-screen chat layout on this console", self_test},
    {"--chat-engine-self-test", "", self_test},
    {"--chat-render-self-test", "", self_test},
    {"--chat-list-self-test", "", self_test},

    {"--gui-driver-self-test", "", self_test},
    {"--gui-self-test", "Run the portable GUI layout self-test (host-runnable)", self_test},
    {"--gui-test", "Open the native demo GUI window (Amiga; host prints a notice)", gui_test},
    {"--gui-chats [peer-cache-file]",
        "Open the GUI window over a real peer cache (default telegram-peers.txt);\n"
        "the sidebar shows your chats. F1-F10 select (Shift for 11-20), Amiga+Q quits",
        gui_chats, &tg_config::window_peer_cache, choose_window_peers},
    {"--gui-chats-live [peer-cache-file]",
        "Like --gui-chats but first refreshes the cache from the network\n"
        "(telegram-api.txt + telegram-auth.bin), so the sidebar is live",
        gui_chats, &tg_config::window_peer_cache, show_refreshed_chats},
    {"--gui-live [peer-cache-file]",
        "Open the live GUI window: real sidebar + a background poll\n"
        "that flashes a chat's unread badge as messages arrive",
        gui_live, &tg_config::window_peer_cache, start_live_window},
    {"--gui-live-debug [peer-cache-file]",
        "Like --gui-live, plus a crash-safe lifecycle log to\n"
        "tg-gui-debug.log (in the current dir) for diagnosing crashes",
        gui_live, &tg_config::window_peer_cache, start_debugged_window},
    {"--iconify",
        "With --gui-live: once connected, start on the AppIcon\n"
        "(from Workbench: the ICONIFY tooltype of the icon)",
        none, nullptr, iconify_window, 25},
    {"--gui-session-tick-self",
        "Smoke-test the live GUI session: open, run a few notification\n"
        "drains, close (needs telegram-api.txt + telegram-auth.bin)",
        gui_session_tick, nullptr, smoke_test_session},

    {"--ui-color <on|off|auto>", "Console colours (default auto: on in chat)", none, &tg_config::ui_color},
    {"--ui-charset <latin1|utf8>", "Console output charset (default latin1 on Amiga)", none, &tg_config::ui_charset},
    {"--ui-theme <dark|plain>", "Chat colour theme (default dark: black background)", none, &tg_config::ui_theme},
    {"--ui-tui <on|off>", "Full-screen chat layout (default on)", none, &tg_config::ui_tui},

    {"--mtproto-self-test", "Run offline MTProto bootstrap samples", self_test},
    {"--mtproto-self-test-fast", "Run offline MTProto samples excluding slow RSA/SRP checks", self_test},
    {"--mtproto-self-test-heavy", "Run slow offline MTProto RSA, bigint and SRP samples", self_test},
    {"--mtproto-2fa-bench", "", mtproto_2fa_bench},
    {"--mtproto-crypto-bench", "", mtproto_crypto_bench},
    {"--media-bench <directory>", "", media_bench, &tg_config::media_bench_dir},
    {"--mtproto-req-pq-probe <host> <port>", "Send supervised MTProto req_pq_multi TCP probe", mtproto_req_pq_probe},
    {"--mtproto-req-dh-probe <host> <port> <dc-id>",
        "Build auth key then send encrypted ping probe", mtproto_req_dh_probe},

    {"--mtproto-auth-send-code <host> <port> <dc-id> <api-id> <api-hash> <phone> <auth-file> <code-hash-file>",
        "Build auth key, send auth.sendCode and save login state", mtproto_auth_send_code},
    {"--mtproto-auth-send-code-file <host> <port> <dc-id> <api-file> <phone> <auth-file> <code-hash-file>",
        "Send auth.sendCode with api_id/api_hash loaded from file", mtproto_auth_send_code_file},
    {"--mtproto-auth-sign-in <host> <port> <api-id> <auth-file> <phone> <code-hash-file> <code> <dc-id>",
        "Complete auth.signIn using saved login state", mtproto_auth_sign_in},
    {"--mtproto-auth-sign-in-file <host> <port> <api-file> <auth-file> <phone> <code-hash-file> <code> <dc-id>",
        "Complete auth.signIn using local api file", mtproto_auth_sign_in_file},
    {"--mtproto-auth-sign-up <host> <port> <api-id> <auth-file> <phone> <code-hash-file> <first-name> <last-name> <dc-id>",
        "Register a validated test phone after signup-required", mtproto_auth_sign_up},
    {"--mtproto-auth-get-config <host> <port> <api-id> <auth-file> <dc-id>",
        "Call help.getConfig with saved MTProto auth state", mtproto_auth_get_config},
    {"--mtproto-auth-get-config-file <host> <port> <api-file> <auth-file> <dc-id>",
        "Call help.getConfig using local api file", mtproto_auth_get_config_file},
    {"--mtproto-auth-get-password <host> <port> <api-id> <auth-file> <dc-id>",
        "Probe account.getPassword SRP metadata", mtproto_auth_get_password},
    {"--mtproto-auth-get-password-file <host> <port> <api-file> <auth-file> <dc-id>",
        "Probe account.getPassword using local api file", mtproto_auth_get_password_file},
    {"--mtproto-auth-check-password <host> <port> <api-id> <auth-file> <dc-id> <password-file>",
        "Complete SRP 2FA login using a local password file", mtproto_auth_check_password},
    {"--mtproto-auth-check-password-file <host> <port> <api-file> <auth-file> <dc-id> <password-file>",
        "Complete SRP 2FA login using local api and password files", mtproto_auth_check_password_file},
    {"--mtproto-auth-login-wizard-file <host> <port> <dc-id> <api-file> <auth-file> <code-hash-file>",
        "Interactive MTProto phone/code/2FA login wizard", mtproto_auth_login_wizard_file},
    {"--mtproto-auth-status <host> <port> <api-id> <auth-file> <dc-id>",
        "Check saved MTProto auth state without printing user data", mtproto_auth_status},
    {"--mtproto-auth-status-file <host> <port> <api-file> <auth-file> <dc-id>",
        "Check saved MTProto auth state using local api file", mtproto_auth_status_file},
    {"--mtproto-auth-inspect <auth-file>",
        "Inspect a local MTProto auth file without printing secrets", mtproto_auth_inspect},
    {"--mtproto-auth-check-local-files <api-file> <auth-file> [password-file] [code-hash-file]",
        "Validate local MTProto login files before a real test", mtproto_auth_check_local_files},
    {"--mtproto-auth-get-self <host> <port> <api-id> <auth-file> <dc-id>",
        "Call users.getUsers(inputUserSelf) with saved auth state", mtproto_auth_get_self},
    {"--mtproto-auth-get-dialogs <host> <port> <api-id> <auth-file> <dc-id> <limit>",
        "Call messages.getDialogs with saved auth state", mtproto_auth_get_dialogs},
    {"--mtproto-auth-get-dialogs-file <host> <port> <api-file> <auth-file> <dc-id> <limit>",
        "Call messages.getDialogs using local api file", mtproto_auth_get_dialogs_file},
    {"--mtproto-auth-list-peers-file <host> <port> <api-file> <auth-file> <dc-id> <limit> <peer-cache-file>",
        "Save a local cache of dialog peer handles", mtproto_auth_list_peers_file},
    {"--mtproto-auth-resolve-username-file <host> <port> <api-file> <auth-file> <dc-id> <username> <peer-cache-file>",
        "Add one public username to the local peer cache", mtproto_auth_resolve_username_file},
    {"--mtproto-auth-get-history-self <host> <port> <api-id> <auth-file> <dc-id> <limit>",
        "Call messages.getHistory for inputPeerSelf", mtproto_auth_get_history_self},
    {"--mtproto-auth-get-history-self-file <host> <port> <api-file> <auth-file> <dc-id> <limit>",
        "Call messages.getHistory(inputPeerSelf) using local api file", mtproto_auth_get_history_self_file},
    {"--mtproto-auth-get-history-peer-file <host> <port> <api-file> <auth-file> <dc-id> <peer-cache-file> <peer-index> <limit>",
        "Call messages.getHistory for a cached user peer", mtproto_auth_get_history_peer_file},
    {"--mtproto-auth-send-self <host> <port> <api-id> <auth-file> <dc-id> <text>",
        "Send a text message to Saved Messages", mtproto_auth_send_self},
    {"--mtproto-auth-send-peer-file <host> <port> <api-file> <auth-file> <dc-id> <peer-cache-file> <peer-index> <text>",
        "Send a text message to a cached user peer", mtproto_auth_send_peer_file},
    {"--mtproto-chat-file <host> <port> <api-file> <auth-file> <dc-id> <peer-cache-file>",
        "Interactive cached-user MTProto text chat", mtproto_chat_file, &tg_config::chat_peer_cache},
    {"--mtproto-start",
        "Login if needed, then start MTProto text chat using default local files", mtproto_start, nullptr, start_chat},
    {"--mtproto-start-file <api-file> <auth-file> <code-hash-file> <peer-cache-file>",
        "Login if needed, then start MTProto text chat using explicit local files",
        mtproto_start, &tg_config::chat_peer_cache, choose_chat_peers},
    {"--mtproto-auth-forget <auth-file> [code-hash-file]",
        "Delete local MTProto auth test files\n"
        "Test DC ids may be passed as 10000+dc or test:<dc>", mtproto_auth_forget},

    {"--telegram-tls-status", "Print current TLS security status", telegram_tls_status},
    {"--json-test <json> <field>", "Test top-level JSON field lookup", json_test},
    {"--telegram-json-test <json>", "Test Telegram API response parsing", telegram_json_test},
    {"--telegram-json-self-test", "Run built-in Telegram JSON parser samples", self_test},
    {"--telegram-path-test <token> <method>", "Test Telegram Bot API path construction", telegram_path_test},
    {"--telegram-http-self-test", "Run built-in HTTP-to-Telegram parser samples", self_test},
    {"--telegram-token-file-path-test <file> <method>",
        "Load token file and test Bot API path construction", telegram_token_file_path_test},
    {"--telegram-default-token-file-path-test <method>",
        "Load default token file and test Bot API path construction", telegram_default_token_file_path_test},
    {"--telegram-preflight", "Check token path and Telegram HTTPS reachability", telegram_preflight},
    {"--telegram-getme-self-test", "Run built-in Bot API getMe parser sample", self_test},
    {"--telegram-getme <file>", "Call Telegram getMe with token loaded from file", telegram_getme},
    {"--telegram-getme-default", "Call Telegram getMe with default token file", telegram_getme_default},
    {"--telegram-get-updates-self-test", "Run built-in Bot API getUpdates parser sample", self_test},
    {"--telegram-get-updates <file> [offset]", "Call Telegram getUpdates with optional offset", telegram_get_updates},
    {"--telegram-get-updates-default [offset]",
        "Call Telegram getUpdates with default token file", telegram_get_updates_default},
    {"--telegram-read-once-state-self-test", "Run built-in read-only stateful update sample", self_test},
    {"--telegram-read-once-state <file> <offset-file>",
        "Read pending updates and save a persistent offset", telegram_read_once_state},
    {"--telegram-read-once-state-default <offset-file>",
        "Stateful read pending updates with default token file", telegram_read_once_state_default},
    {"--telegram-read-loop <file> <offset-file> <poll-seconds> <max-iterations>",
        "Run bounded stateful read polling", telegram_read_loop},
    {"--telegram-read-loop-default <offset-file> <poll-seconds> <max-iterations>",
        "Run bounded read polling with default token file", telegram_read_loop_default},
    {"--telegram-inbox-self-test", "Run built-in inbox-format update sample", self_test},
    {"--telegram-inbox <file> <offset-file>",
        "Print pending updates in inbox format and save offset", telegram_inbox},
    {"--telegram-inbox-default <offset-file>", "Inbox read using the default token file", telegram_inbox_default},
    {"--telegram-inbox-loop <file> <offset-file> <poll-seconds> <max-iterations>",
        "Run bounded inbox polling", telegram_inbox_loop},
    {"--telegram-inbox-loop-default <offset-file> <poll-seconds> <max-iterations>",
        "Run bounded inbox polling with default token file", telegram_inbox_loop_default},
    {"--telegram-session <file> <offset-file> <inbox-log> <chats-file>",
        "Run one manual-client receive session", telegram_session},
    {"--telegram-session-default <offset-file> <inbox-log> <chats-file>",
        "Manual-client receive session with default token file", telegram_session_default},
    {"--telegram-session-loop <file> <offset-file> <inbox-log> <chats-file> <poll-seconds> <max-iterations>",
        "Run bounded manual-client receive polling", telegram_session_loop},
    {"--telegram-session-loop-default <offset-file> <inbox-log> <chats-file> <poll-seconds> <max-iterations>",
        "Bounded manual-client polling with default token file", telegram_session_loop_default},
    {"--telegram-manual-client <file> <offset-file> <inbox-log> <chats-file> <poll-seconds> <max-iterations>",
        "Poll read-only updates, then list saved chats", telegram_manual_client},
    {"--telegram-manual-client-default <offset-file> <inbox-log> <chats-file> <poll-seconds> <max-iterations>",
        "Manual-client preview with default token file", telegram_manual_client_default},
    {"--telegram-offset-state-self-test", "Run built-in offset persistence sample", self_test},
    {"--telegram-console-self-test", "Run built-in interactive console parser sample", self_test},
    {"--telegram-client-state-self-test", "Run built-in saved-chat state sample", self_test},
    {"--telegram-client-self-test", "Run built-in simplified client state sample", self_test},
    {"--telegram-text-client-self-test", "Run built-in text-client command/state sample", self_test},
    {"--telegram-client <file> [poll-seconds] [max-iterations]",
        "Manual-client preview using default local state files", telegram_client},
    {"--telegram-client-default [poll-seconds] [max-iterations]",
        "Short manual-client preview with default token and state files", telegram_client_default},
    {"--telegram-client-console [poll-seconds] [max-iterations]",
        "Interactive manual console using default files", telegram_client_console},
    {"--telegram-human-chat [poll-seconds]", "Minimal human chat mode using default files", telegram_human_chat},
    {"--telegram-chat [poll-seconds]", "", telegram_human_chat},
    {"--telegram-chats <chats-file>", "List chats saved by manual-client sessions", telegram_chats},
    {"--telegram-chats-default", "List chats from the default chat state file", telegram_chats_default},
    {"--telegram-reply-default <index> <text>",
        "Send to a saved chat index using default files", telegram_reply_default},
    {"--telegram-echo-once-self-test", "Run built-in one-shot echo flow sample", self_test},
    {"--telegram-echo-once <file> [offset]", "Read one update and echo its text back", telegram_echo_once},
    {"--telegram-echo-once-default [offset]",
        "Echo one update using the default token file", telegram_echo_once_default},
    {"--telegram-echo-once-state <file> <offset-file>",
        "Echo pending updates using a persistent offset file", telegram_echo_once_state},
    {"--telegram-echo-once-state-default <offset-file>",
        "Stateful echo pending updates with default token file", telegram_echo_once_state_default},
    {"--telegram-echo-loop <file> <offset-file> <poll-seconds> <max-iterations>",
        "Run bounded stateful echo polling", telegram_echo_loop},
    {"--telegram-echo-loop-default <offset-file> <poll-seconds> <max-iterations>",
        "Run bounded echo polling with default token file", telegram_echo_loop_default},
    {"--telegram-send-message-self-test", "Run built-in Bot API sendMessage parser sample", self_test},
    {"--telegram-send-message <file> <chat-id> <text>",
        "Send a Telegram message with token loaded from file", telegram_send_message},
    {"--telegram-send-message-default <chat-id> <text>",
        "Send a Telegram message with default token file", telegram_send_message_default},
    {"--telegram-send <file> <chat-id> <text>", "Alias for --telegram-send-message", telegram_send_message},
    {"--telegram-send-default <chat-id> <text>",
        "Alias for --telegram-send-message-default", telegram_send_message_default},
    {"--telegram-send-chat <file> <chats-file> <index> <text>",
        "Send to a saved chat by 1-based list index", telegram_send_chat},
    {"--telegram-send-chat-default <chats-file> <index> <text>",
        "Send to a saved chat index with default token file", telegram_send_chat_default},
    {"--telegram-send-last-default <text>",
        "Send to chat index 1 from the default chat state file", telegram_send_last_default},
});
// clang-format on

constexpr bool every_argument_has_its_place(const tg_option& option)
{
    std::string_view rest = option.synopsis;
    for (std::string_view name; !(name = tg_take_argument_name(rest)).empty();) {
        const bool is_the_last = rest.empty() && option.last != nullptr;
        if (!is_the_last && (option.mode == none || find_word(name) == nullptr))
            return false;
    }
    return true;
}
static_assert(std::ranges::all_of(options, every_argument_has_its_place));

}  // namespace

std::span<const tg_option> tg_options()
{
    return options;
}

const char* tg_mode_arguments::*tg_argument_word(std::string_view name)
{
    return find_word(name);
}
