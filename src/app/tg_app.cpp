/*
 * Takes one run from the raw arguments to its exit status. Parsing fills a tg_config, the settings
 * step puts it into effect and may still change it, and then the banner and the modes read the
 * result. A stage that fails ends the run with its own status: 1 from parsing, 2 from the
 * settings.
 */
#include "tg_app.hpp"

#include <cstdio>

#include "tg_app_modes.hpp"
#include "tg_app_settings.hpp"
#include "tg_config.hpp"
#include "tg_config_files.hpp"
#include "tg_format.hpp"
#include "tg_log.hpp"
#include "tg_platform.hpp"
#include "tg_release.hpp"
#include "tg_terminal.hpp"

namespace {

constexpr int command_line_makes_no_sense = 1;
constexpr int setting_is_invalid = 2;

// A chat that talks to the user begins without it.
void print_banner(const tg_config& config)
{
    if (config.has(tg_mode::telegram_human_chat) || config.has(tg_mode::mtproto_chat_file) ||
        config.has(tg_mode::mtproto_start))
        return;
    tg_print(stdout, "tessivor %s bootstrap\nplatform: %s\n", tg_version, tg_platform_name());
    tg_log(tg_log_level::info, "core initialized");
    const tg_terminal_utf8 words;
    tg_print(stdout, "data dir: %s\n", config.data_dir);
}

}  // namespace

int tg_app_run(int argc, char** argv)
{
    std::setvbuf(stdout, nullptr, _IONBF, 0);
    tg_config_remove_superseded();
    std::setvbuf(stderr, nullptr, _IONBF, 0);

    const char* const program = argc >= 1 && argv[0] != nullptr ? argv[0] : "Sorvane";
    tg_config config;
    if (!tg_config_parse(config, argc, argv)) {
        tg_config_print_usage(stderr, program);
        const tg_terminal_utf8 words;
        // Whoever mistyped something would look for the reason above.
        tg_print(stderr, "\nYou see this because \"%s\" is no option or lacks some of its arguments.\n",
                 config.mistake);
        return command_line_makes_no_sense;
    }
    // Help comes before the settings, so a bad timeout or color word doesn't keep the usage from
    // being shown.
    if (config.help) {
        tg_config_print_usage(stdout, program);
        return 0;
    }
    if (!tg_app_apply_settings(config))
        return setting_is_invalid;
    // The settings go first because the banner writes an info line to the log, whose level they
    // set.
    print_banner(config);
    return tg_app_run_mode(config);
}
