#include "tg_app_modes.hpp"

#include <algorithm>
#include <array>
#include <cstdio>

#include "tg_api_credentials.hpp"
#include "tg_app_chat.hpp"
#include "tg_app_login.hpp"
#include "tg_config_files.hpp"
#include "tg_diagnostics.hpp"
#include "tg_login_commands.hpp"
#include "tg_login_exchanges.hpp"
#include "tg_mtproto_probe.hpp"
#include "tg_resolve.hpp"
#ifdef SORVANE_DESKTOP
#include "tg_app_window.hpp"
#endif

namespace {

constexpr int failed = 2;

using words = tg_mode_arguments;

// Calls a function with some of the mode's arguments.
template <auto function, const char* words::*... chosen>
int call(const tg_config&, const words& arguments)
{
    return function((arguments.*chosen)...);
}

// The same for a function that also takes the stream to print on.
template <auto function, const char* words::*... chosen>
int call_printing(const tg_config&, const words& arguments)
{
    return function((arguments.*chosen)..., stdout);
}

constexpr int exit_status(int status)
{
    return status;
}

constexpr int exit_status(tg_login_result result)
{
    return result == tg_login_result::computer_known ? 0 : static_cast<int>(result);
}

// The same for a function that asks the service about an account.
template <auto function, const char* words::*... chosen>
int call_on_account(const tg_config&, const words& arguments)
{
    const tg_mtproto_request_target target{arguments.host, arguments.port, arguments.api_id, arguments.auth_file,
                                           arguments.dc_id};
    return exit_status(function(target, (arguments.*chosen)..., stdout));
}

// The same when a file holds the program's id and hash.
template <auto function, const char* words::*... chosen>
int call_with_api_file(const tg_config& config, const words& arguments)
{
    tg_api_pair api;
    if (!tg_mtproto_api_credentials(arguments.api_file, api, stdout))
        return failed;
    words complete = arguments;
    complete.api_id = api.id.c_str();
    complete.api_hash = api.hash.c_str();
    return call_on_account<function, chosen...>(config, complete);
}

int say_self_tests_are_missing(const tg_config&, const words&)
{
    std::puts("Self-tests are not compiled into this build.");
    return failed;
}

int run_preflight(const tg_config& config, const words&)
{
    if (config.token_file != nullptr && *config.token_file != '\0')
        return tg_diagnostics_telegram_preflight(config.token_file);
    tg_plain_text<256> default_file;
    if (tg_build_data_file_path(config.data_dir, "telegram-token.txt", default_file))
        return tg_diagnostics_telegram_preflight(default_file.c_str());
    std::puts("telegram token file: default path too long");
    return failed;
}

int say_not_built_yet()
{
    std::puts("This mode is not in this build yet.");
    return failed;
}

// Null as long as a step is still to be built.
constexpr tg_app_chat_steps chat_steps{
    .log_in = nullptr,
    .chat = nullptr,
};

template <int (*start)(const tg_config& config, const tg_app_chat_steps& steps)>
int run_chat(const tg_config& config, const words&)
{
    // Nobody should go through a login to learn that there is no chat behind it.
    if (chat_steps.log_in == nullptr || chat_steps.chat == nullptr)
        return say_not_built_yet();
    return start(config, chat_steps);
}

struct mode_row {
    tg_mode mode;
    int (*run)(const tg_config& config, const words& arguments);
};

// A mode that is still to be built has no row.
constexpr auto mode_rows = std::to_array<mode_row>({
    {tg_mode::net_test, call<tg_diagnostics_net_test, &words::host, &words::port>},
    {tg_mode::http_test, call<tg_diagnostics_http_test, &words::host, &words::port, &words::path>},
    {tg_mode::self_test, say_self_tests_are_missing},
    {tg_mode::https_test, call<tg_diagnostics_https_test, &words::host, &words::port, &words::path>},
    {tg_mode::platform_rng_test, call<tg_diagnostics_rng_test>},

#ifdef SORVANE_DESKTOP
    {tg_mode::gui_test, call<tg_app_gui_test>},
#endif

    {tg_mode::mtproto_2fa_bench, call_printing<tg_mtproto_2fa_bench>},
    {tg_mode::mtproto_crypto_bench, call_printing<tg_mtproto_crypto_bench>},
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
     call_printing<tg_mtproto_auth_resolve_username_file, &words::host, &words::port, &words::api_file,
                   &words::auth_file, &words::dc_id, &words::username, &words::peer_cache_file>},

    {tg_mode::mtproto_chat_file, run_chat<tg_app_mtproto_chat_file>},
    {tg_mode::mtproto_start, run_chat<tg_app_mtproto_start>},

    {tg_mode::telegram_tls_status, call<tg_diagnostics_tls_status>},
    {tg_mode::json_test, call<tg_diagnostics_json_test, &words::json, &words::field>},
    {tg_mode::telegram_json_test, call<tg_diagnostics_telegram_json_test, &words::json>},
    {tg_mode::telegram_path_test, call<tg_diagnostics_telegram_path_test, &words::token, &words::method>},
    {tg_mode::telegram_preflight, run_preflight},
});

int run(tg_mode mode, const tg_config& config)
{
    const auto* const row = std::ranges::find(mode_rows, mode, &mode_row::mode);
    return row != mode_rows.end() ? row->run(config, config.arguments(mode)) : say_not_built_yet();
}

}  // namespace

int tg_app_run_mode(const tg_config& config)
{
    for (std::size_t i = 0; i < tg_mode_count; ++i) {
        const auto mode = static_cast<tg_mode>(i);
        if (!config.has(mode))
            continue;
        const int status = run(mode, config);
        if (mode != tg_mode::net_test || status != 0)
            return status;
    }
    return 0;
}
