/*
 * Maps each mode to the function that carries it out. mode_rows pairs a mode with a function of
 * one common signature, and many rows are built from the call templates, which pick members out of
 * the mode's arguments by pointer and pass them on. Wrappers such as with_token first fill in a
 * copy of the arguments and then run the inner function, so they can be nested. tg_app_run_mode
 * goes through the modes that the configuration has, in enum order, and returns what the row's
 * function gives.
 */
#include "tg_app_modes.hpp"

#include <algorithm>
#include <array>
#include <cstdio>

#include "tg_account_files.hpp"
#include "tg_api_credentials.hpp"
#include "tg_app_chat.hpp"
#include "tg_app_login.hpp"
#include "tg_app_window.hpp"
#include "tg_bot_commands.hpp"
#include "tg_bot_say.hpp"
#include "tg_bot_updates.hpp"
#include "tg_config_files.hpp"
#include "tg_console_chat.hpp"
#include "tg_diagnostics.hpp"
#include "tg_login_commands.hpp"
#include "tg_login_end.hpp"
#include "tg_login_exchanges.hpp"
#include "tg_login_wizard.hpp"
#include "tg_media_bench.hpp"
#include "tg_mtproto_probe.hpp"
#include "tg_resolve.hpp"
#include "tg_single_commands.hpp"
#include "tg_text_client.hpp"

namespace {

constexpr int failed = 2;

using words = tg_mode_arguments;

// Calls a function with some of the mode's arguments.
template <auto function, const char* words::*... chosen>
int call(const tg_config&, const words& arguments)
{
    // The pointers set both the choice and the order. For the net_test row this becomes
    // tg_diagnostics_net_test(arguments.host, arguments.port); with no pointers, as for gui_test,
    // it is a call without arguments.
    return function((arguments.*chosen)...);
}

// The same for a function that also takes the stream to print on.
template <auto function, const char* words::*... chosen>
int call_printing(const tg_config&, const words& arguments)
{
    return function((arguments.*chosen)..., stdout);
}

// For functions that give a plain status, which passes through unchanged. If the login turns out
// to be over, the reason goes to stderr. A missing authorization file isn't reported here.
int end(const tg_config&, const words& account, int status)
{
    const tg_login_end over = tg_login_end_of(account.auth_file);
    if (over && !over.has_no_file()) {
        tg_console_ui_say(stderr, tg_login_end_text(over), over.reason);
        tg_print(stderr, "\n");
    }
    return status;
}

// Of a login's step. The last one leaves nobody else's chats to whoever is in the drawer's own login now.
int end(const tg_config& config, const words& account, tg_login_result result)
{
    // computer_known counts as signed in, just as done does; it is also the one result whose
    // number is replaced, by 0, on the way out.
    const bool is_in = result == tg_login_result::done || result == tg_login_result::computer_known;
    // The new login isn't the one that the command has found.
    tg_leave_account();
    // A login in another file than the drawer's own leaves the account files alone. The outcome is
    // discarded, so a takeover that fails doesn't change the login's exit status.
    if (is_in && tg_is_drawer_login(account.auth_file))
        (void)tg_take_over_account_files(tg_mtproto_logged_in_user, account.auth_file, config.chat_peer_cache,
                                         tg_login_age::made_new);
    return result == tg_login_result::computer_known ? 0 : static_cast<int>(result);
}

// Calls a function that asks the service about an account.
template <auto function, const char* words::*... chosen>
int call_on_account(const tg_config& config, const words& arguments)
{
    // The fields are filled by position, so this order has to follow the declaration of
    // tg_mtproto_request_target; auth_file comes before dc_id.
    const tg_mtproto_request_target target{arguments.host, arguments.port, arguments.api_id, arguments.auth_file,
                                           arguments.dc_id};
    if (tg_is_drawer_login(arguments.auth_file))
        tg_use_account(arguments.auth_file, arguments.peer_cache_file);
    // The type that the function returns picks the overload of end: a tg_login_result goes to the
    // one that may take over account files, an int to the one that tells why a login is over. The
    // function has finished by then, as its result is the argument.
    return end(config, arguments, function(target, (arguments.*chosen)..., stdout));
}

// The same when a file holds the program's id and hash.
template <auto function, const char* words::*... chosen>
int call_with_api_file(const tg_config& config, const words& arguments)
{
    // Owns the text that complete.api_id and complete.api_hash point to, so it has to live until
    // call_on_account has returned.
    tg_api_pair api;
    if (!tg_mtproto_api_credentials(arguments.api_file, api, stdout))
        return failed;
    // The arguments belong to the configuration and are const, so the id and hash go into a copy.
    // The chosen pointers are applied to that copy, which is how &words::api_hash in the
    // mtproto_auth_send_code_file row yields the hash from the file.
    words complete = arguments;
    complete.api_id = api.id.c_str();
    complete.api_hash = api.hash.c_str();
    return call_on_account<function, chosen...>(config, complete);
}

// Gives 2, so a caller can't take the run for tests that passed.
int say_self_tests_are_missing(const tg_config&, const words&)
{
    std::puts("Self-tests are not compiled into this build.");
    return failed;
}

// --- the Bot API's ---

using path_room = tg_plain_text<256>;

// In the data directory. Null when the path gets too long, which is said.
const char* default_file(const tg_config& config, std::string_view name, std::string_view what, path_room& room)
{
    // The result points into the caller's room, so it lasts only as long as that room.
    if (tg_build_data_file_path(config.data_dir, name, room))
        return room.c_str();
    tg_bot_say("telegram %s file: default path too long\n", what);
    return nullptr;
}

const char* token_file(const tg_config& config, path_room& room)
{
    // An empty name counts as none. With a name given, the room stays unused and the pointer is
    // the configuration's own.
    const bool is_named = config.token_file != nullptr && *config.token_file != '\0';
    return is_named ? config.token_file : default_file(config, "telegram-token.txt", "token", room);
}

int run_preflight(const tg_config& config, const words&)
{
    path_room room;
    const char* const token = token_file(config, room);
    return token != nullptr ? tg_diagnostics_telegram_preflight(token) : failed;
}

// These run a mode with a file that the user didn't have to name.
template <auto run>
int with_token(const tg_config& config, const words& arguments)
{
    // The path may lie in this local room. That works because run is called, and returns, before
    // the room goes away.
    path_room room;
    words complete = arguments;
    complete.file = token_file(config, room);
    if (complete.file == nullptr)
        return failed;
    tg_bot_say("telegram token file: %s\n", complete.file);
    return run(config, complete);
}

// Puts the default chat state file into a copy, even if the arguments name one. Inside with_token,
// as for telegram_reply_default, the copy starts from arguments that already hold the token, so
// the two wrappers fill in one field each.
template <auto run>
int with_chats(const tg_config& config, const words& arguments)
{
    path_room room;
    words complete = arguments;
    complete.chats_file = default_file(config, "telegram-chats.txt", "chat state", room);
    if (complete.chats_file == nullptr)
        return failed;
    tg_bot_say("telegram chat state file: %s\n", complete.chats_file);
    return run(config, complete);
}

// Takes both files from the configuration as they are, null included. No default path is made for
// either.
template <auto run>
int with_inbox(const tg_config& config, const words& arguments)
{
    words complete = arguments;
    complete.inbox_log = config.inbox_log_file;
    complete.chats_file = config.chat_state_file;
    return run(config, complete);
}

// Calls a function that works on the bot's files.
template <auto function, const char* words::*... chosen>
int call_on_bot(const tg_config&, const words& arguments)
{
    const tg_bot_files files{.token = arguments.file,
                             .offset = arguments.offset_file,
                             .inbox_log = arguments.inbox_log,
                             .chat_state = arguments.chats_file};
    return function(files, (arguments.*chosen)...);
}

// The same with the default files.
template <auto function, const char* words::*... chosen>
int call_with_default_files(const tg_config& config, const words& arguments)
{
    // Each path needs a room of its own, because files keeps pointers into them until the function
    // returns.
    std::array<path_room, 4> rooms;
    const tg_bot_files files{
        .token = arguments.file,
        .offset = default_file(config, "telegram-offset.txt", "offset", rooms[0]),
        .inbox_log = default_file(config, "telegram-inbox.log", "inbox log", rooms[1]),
        .chat_state = default_file(config, "telegram-chats.txt", "chat state", rooms[2]),
        .selected_chat = default_file(config, "telegram-selected-chat.txt", "selected chat", rooms[3]),
    };
    // All four paths have been tried by now, so each one that is too long has been reported. The
    // token isn't checked, since it comes in with the arguments: from the user or from with_token.
    const bool has_all = files.offset != nullptr && files.inbox_log != nullptr && files.chat_state != nullptr &&
                         files.selected_chat != nullptr;
    return has_all ? function(files, (arguments.*chosen)...) : failed;
}

// Binds the kind of reading at compile time. call_on_bot passes on only the files and words of
// text, so an enum value can't come through the argument list.
template <tg_bot_reading reading>
int read_once(const tg_bot_files& files)
{
    return tg_run_telegram_read_once_state_paths(files, reading);
}

// poll_seconds and most arrive as text from the chosen words; here the reading goes in between the
// files and them.
template <tg_bot_reading reading>
int read_loop(const tg_bot_files& files, const char* poll_seconds, const char* most)
{
    return tg_run_telegram_read_loop_paths(files, reading, poll_seconds, most);
}

// Does what send_chat does, with the index fixed at "1" instead of taken from the user.
int send_to_last(const tg_bot_files& files, const char* text)
{
    return tg_run_telegram_send_chat_path(files, "1", text);
}

// The modes below, each of which exists with a token file that the user names and with the default one.
constexpr auto test_token_path = call<tg_run_telegram_token_file_path_test, &words::file, &words::method>;
constexpr auto get_me = call<tg_run_telegram_get_me_path, &words::file>;
constexpr auto get_updates = call<tg_run_telegram_get_updates_paths, &words::file, &words::offset>;
constexpr auto read_plain = call_on_bot<read_once<tg_bot_reading::plain>>;
constexpr auto read_plain_loop =
    call_on_bot<read_loop<tg_bot_reading::plain>, &words::poll_seconds, &words::max_iterations>;
// with_inbox goes around call_on_bot, so the configuration's files are in the copy before
// tg_bot_files is built from it.
constexpr auto read_inbox = with_inbox<call_on_bot<read_once<tg_bot_reading::inbox>>>;
constexpr auto read_inbox_loop =
    with_inbox<call_on_bot<read_loop<tg_bot_reading::inbox>, &words::poll_seconds, &words::max_iterations>>;
constexpr auto session = call_on_bot<tg_run_telegram_session_paths>;
constexpr auto session_loop =
    call_on_bot<tg_run_telegram_session_loop_paths, &words::poll_seconds, &words::max_iterations>;
constexpr auto manual_client =
    call_on_bot<tg_run_telegram_manual_client_paths, &words::poll_seconds, &words::max_iterations>;
// Naming a token file changes only the token: the other four files come from the data directory in
// the default form and in the named one alike.
constexpr auto client =
    call_with_default_files<tg_run_telegram_client_paths, &words::poll_seconds, &words::max_iterations>;
constexpr auto echo_once = call<tg_run_telegram_echo_once_paths, &words::file, &words::offset>;
constexpr auto echo_state = call_on_bot<tg_run_telegram_echo_once_state_paths>;
constexpr auto echo_loop = call_on_bot<tg_run_telegram_echo_loop_paths, &words::poll_seconds, &words::max_iterations>;
constexpr auto send_message = call<tg_run_telegram_send_message_path, &words::file, &words::chat_id, &words::text>;
// Reads the chat state file from the arguments. telegram_send_chat_default leaves that as it is,
// while telegram_reply_default has with_chats put the default there.
constexpr auto send_chat = call_on_bot<tg_run_telegram_send_chat_path, &words::index, &words::text>;

int run_media_bench(const tg_config& config, const words&)
{
    return tg_app_media_bench(config.media_bench_dir, stdout);
}

// log_in is the bare dialogue because tg_app_log_in wraps it on the way. tg_app_login_wizard_file
// has the same signature but goes through tg_app_log_in itself, so here the turn and the key file
// would be handled twice.
constexpr tg_app_chat_steps chat_steps{
    .log_in = tg_mtproto_auth_login_wizard_file,
    .chat = tg_mtproto_auth_chat_file,
};

template <int (*start)(const tg_config& config, const tg_app_chat_steps& steps)>
int run_chat(const tg_config& config, const words&)
{
    tg_console_fills_screen = config.full_screen_chat;
    // Starting from this value makes the first pass happen. When the chat ends with it, start runs
    // again and looks for the login afresh, which leads through the wizard if the file is gone;
    // any other status ends the loop.
    int status = tg_console_wants_login;
    while (status == tg_console_wants_login)
        status = start(config, chat_steps);
    return status;
}

// The windows have a peer cache of their own, window_peer_cache, and don't use the console chat's
// chat_peer_cache.
tg_session_files window_files(const tg_config& config, const words& account)
{
    return {account.api_file, account.auth_file, config.window_peer_cache};
}

int run_live_window(const tg_config& config, const words& account)
{
    return tg_app_gui_live({window_files(config, account), config.window_debug_log, config.window_iconified});
}

int show_cached_chats(const tg_config& config, const words& account)
{
    return tg_app_gui_chats(window_files(config, account), config.window_refreshes_chats);
}

int tick_session(const tg_config& config, const words& account)
{
    return tg_app_gui_session_tick(window_files(config, account));
}

struct mode_row {
    tg_mode mode;
    int (*run)(const tg_config& config, const words& arguments);
};

// A mode must have exactly one row. The order here is free, because run searches by mode; the
// assertion below compares only the counts, which would still match if one mode stood twice and
// another not at all.
constexpr auto mode_rows = std::to_array<mode_row>({
    {tg_mode::net_test, call<tg_diagnostics_net_test, &words::host, &words::port>},
    {tg_mode::http_test, call<tg_diagnostics_http_test, &words::host, &words::port, &words::path>},
    {tg_mode::self_test, say_self_tests_are_missing},
    {tg_mode::https_test, call<tg_diagnostics_https_test, &words::host, &words::port, &words::path>},
    {tg_mode::platform_rng_test, call<tg_diagnostics_rng_test>},

    {tg_mode::gui_test, call<tg_app_gui_test>},
    {tg_mode::gui_live, run_live_window},
    {tg_mode::gui_session_tick, tick_session},
    {tg_mode::gui_chats, show_cached_chats},

    {tg_mode::mtproto_2fa_bench, call_printing<tg_mtproto_2fa_bench>},
    {tg_mode::mtproto_crypto_bench, call_printing<tg_mtproto_crypto_bench>},
    {tg_mode::media_bench, run_media_bench},
    {tg_mode::mtproto_req_pq_probe, call_printing<tg_mtproto_req_pq_probe, &words::host, &words::port>},
    {tg_mode::mtproto_req_dh_probe, call_printing<tg_mtproto_req_dh_probe, &words::host, &words::port, &words::dc_id>},

    {tg_mode::mtproto_auth_send_code,
     call_on_account<tg_mtproto_auth_send_code, &words::api_hash, &words::phone, &words::code_hash_file>},
    {tg_mode::mtproto_auth_send_code_file,
     call_with_api_file<tg_mtproto_auth_send_code, &words::api_hash, &words::phone, &words::code_hash_file>},
    {tg_mode::mtproto_auth_sign_in,
     call_on_account<tg_mtproto_auth_sign_in, &words::phone, &words::code_hash_file, &words::code>},
    {tg_mode::mtproto_auth_sign_in_file,
     call_with_api_file<tg_mtproto_auth_sign_in, &words::phone, &words::code_hash_file, &words::code>},
    {tg_mode::mtproto_auth_sign_up, call_on_account<tg_mtproto_auth_sign_up, &words::phone, &words::code_hash_file,
                                                    &words::first_name, &words::last_name>},
    {tg_mode::mtproto_auth_get_password, call_on_account<tg_mtproto_auth_get_password>},
    {tg_mode::mtproto_auth_get_password_file, call_with_api_file<tg_mtproto_auth_get_password>},
    {tg_mode::mtproto_auth_check_password, call_on_account<tg_mtproto_auth_check_password, &words::password_file>},
    {tg_mode::mtproto_auth_check_password_file,
     call_with_api_file<tg_mtproto_auth_check_password, &words::password_file>},
    {tg_mode::mtproto_auth_login_wizard_file,
     call_printing<tg_app_login_wizard_file, &words::host, &words::port, &words::dc_id, &words::api_file,
                   &words::auth_file, &words::code_hash_file>},
    {tg_mode::mtproto_auth_status, call_on_account<tg_mtproto_auth_status>},
    {tg_mode::mtproto_auth_status_file, call_with_api_file<tg_mtproto_auth_status>},
    {tg_mode::mtproto_auth_inspect, call_printing<tg_mtproto_auth_inspect, &words::auth_file>},
    {tg_mode::mtproto_auth_check_local_files,
     call_printing<tg_mtproto_auth_check_local_files, &words::api_file, &words::auth_file, &words::password_file,
                   &words::code_hash_file>},
    {tg_mode::mtproto_auth_forget, call_printing<tg_mtproto_auth_forget, &words::auth_file, &words::code_hash_file>},
    {tg_mode::mtproto_auth_resolve_username_file,
     call_with_api_file<tg_mtproto_auth_resolve_username, &words::username, &words::peer_cache_file>},

    {tg_mode::mtproto_auth_get_config, call_on_account<tg_mtproto_auth_get_config>},
    {tg_mode::mtproto_auth_get_config_file, call_with_api_file<tg_mtproto_auth_get_config>},
    {tg_mode::mtproto_auth_get_self, call_on_account<tg_mtproto_auth_get_self>},
    {tg_mode::mtproto_auth_get_dialogs, call_on_account<tg_mtproto_auth_get_dialogs, &words::limit>},
    {tg_mode::mtproto_auth_get_dialogs_file, call_with_api_file<tg_mtproto_auth_get_dialogs, &words::limit>},
    {tg_mode::mtproto_auth_list_peers_file,
     call_with_api_file<tg_mtproto_auth_list_peers, &words::limit, &words::peer_cache_file>},
    {tg_mode::mtproto_auth_get_history_self, call_on_account<tg_mtproto_auth_get_history_self, &words::limit>},
    {tg_mode::mtproto_auth_get_history_self_file, call_with_api_file<tg_mtproto_auth_get_history_self, &words::limit>},
    {tg_mode::mtproto_auth_get_history_peer_file,
     call_with_api_file<tg_mtproto_auth_get_history_peer, &words::peer_cache_file, &words::peer_index, &words::limit>},
    {tg_mode::mtproto_auth_send_self, call_on_account<tg_mtproto_auth_send_self, &words::text>},
    {tg_mode::mtproto_auth_send_peer_file,
     call_with_api_file<tg_mtproto_auth_send_peer, &words::peer_cache_file, &words::peer_index, &words::text>},

    {tg_mode::mtproto_chat_file, run_chat<tg_app_mtproto_chat_file>},
    {tg_mode::mtproto_start, run_chat<tg_app_mtproto_start>},

    {tg_mode::telegram_tls_status, call<tg_diagnostics_tls_status>},
    {tg_mode::json_test, call<tg_diagnostics_json_test, &words::json, &words::field>},
    {tg_mode::telegram_json_test, call<tg_diagnostics_telegram_json_test, &words::json>},
    {tg_mode::telegram_path_test, call<tg_diagnostics_telegram_path_test, &words::token, &words::method>},
    {tg_mode::telegram_token_file_path_test, test_token_path},
    {tg_mode::telegram_default_token_file_path_test, with_token<test_token_path>},
    {tg_mode::telegram_preflight, run_preflight},
    {tg_mode::telegram_getme, get_me},
    {tg_mode::telegram_getme_default, with_token<get_me>},
    {tg_mode::telegram_get_updates, get_updates},
    {tg_mode::telegram_get_updates_default, with_token<get_updates>},
    {tg_mode::telegram_read_once_state, read_plain},
    {tg_mode::telegram_read_once_state_default, with_token<read_plain>},
    {tg_mode::telegram_read_loop, read_plain_loop},
    {tg_mode::telegram_read_loop_default, with_token<read_plain_loop>},
    {tg_mode::telegram_inbox, read_inbox},
    {tg_mode::telegram_inbox_default, with_token<read_inbox>},
    {tg_mode::telegram_inbox_loop, read_inbox_loop},
    {tg_mode::telegram_inbox_loop_default, with_token<read_inbox_loop>},
    {tg_mode::telegram_session, session},
    {tg_mode::telegram_session_default, with_token<session>},
    {tg_mode::telegram_session_loop, session_loop},
    {tg_mode::telegram_session_loop_default, with_token<session_loop>},
    {tg_mode::telegram_manual_client, manual_client},
    {tg_mode::telegram_manual_client_default, with_token<manual_client>},
    {tg_mode::telegram_client, client},
    {tg_mode::telegram_client_default, with_token<client>},
    {tg_mode::telegram_client_console, with_token<call_with_default_files<tg_text_client_run, &words::poll_seconds>>},
    {tg_mode::telegram_human_chat, with_token<call_with_default_files<tg_text_client_run_human, &words::poll_seconds>>},
    {tg_mode::telegram_chats, call<tg_run_telegram_chats, &words::chats_file>},
    {tg_mode::telegram_chats_default, with_chats<call<tg_run_telegram_chats_default, &words::chats_file>>},
    {tg_mode::telegram_echo_once, echo_once},
    {tg_mode::telegram_echo_once_default, with_token<echo_once>},
    {tg_mode::telegram_echo_once_state, echo_state},
    {tg_mode::telegram_echo_once_state_default, with_token<echo_state>},
    {tg_mode::telegram_echo_loop, echo_loop},
    {tg_mode::telegram_echo_loop_default, with_token<echo_loop>},
    {tg_mode::telegram_send_message, send_message},
    {tg_mode::telegram_send_message_default, with_token<send_message>},
    {tg_mode::telegram_send_chat, send_chat},
    {tg_mode::telegram_send_chat_default, with_token<send_chat>},
    {tg_mode::telegram_reply_default, with_token<with_chats<send_chat>>},
    {tg_mode::telegram_send_last_default, with_token<with_chats<call_on_bot<send_to_last, &words::text>>>},
});

static_assert(mode_rows.size() == tg_mode_count, "each mode has its row");

int run(tg_mode mode, const tg_config& config)
{
    // The result of find is used without a check for the end, which rests on each mode having a
    // row.
    return std::ranges::find(mode_rows, mode, &mode_row::mode)->run(config, config.arguments(mode));
}

}  // namespace

int tg_app_run_mode(const tg_config& config)
{
    // Goes through the enum, so when several modes are asked for, their declaration order decides
    // and not the command line's. The values must run from 0 without gaps for the cast to reach
    // them all.
    for (std::size_t i = 0; i < tg_mode_count; ++i) {
        const auto mode = static_cast<tg_mode>(i);
        if (!config.has(mode))
            continue;
        const int status = run(mode, config);
        // A net_test status of 0 goes on to the next mode asked for, while 2 ends the run with 2.
        // Every other mode returns at once, even with 0, so nothing runs after it.
        if (mode != tg_mode::net_test || status != 0)
            return status;
    }
    return 0;
}
