/*
 * Runs the program between one set-up and one clean-up. A positive argc means a command line,
 * which goes on as it is; otherwise argv is the Workbench's message, and a fixed argument list for
 * a console or a window takes its place. Each of these ways calls the given run function through
 * run_in_memory, so a failed allocation becomes an exit status and the sound and the platform are
 * still shut down.
 */
#include "tg_main.hpp"

#include <algorithm>
#include <array>
#include <cstdio>
#include <new>
#include <span>
#include <string_view>

#include "newlib.hpp"
#include "tg_app.hpp"
#include "tg_app_desktop.hpp"
#include "tg_charset.hpp"
#include "tg_format.hpp"
#include "tg_locale.hpp"
#include "tg_log.hpp"
#include "tg_notify_player.hpp"
#include "tg_platform.hpp"
#include "workbench.hpp"

namespace {

using run_function = int (*)(int argc, char** argv);

constexpr std::array console_start{"Sorvane",           "--mtproto-start-file",     "data/telegram-api.txt",
                                   "telegram-auth.bin", "data/phone-code-hash.txt", "data/telegram-peers.txt"};
// "--iconify" has to stay last: start_window takes only the first three words when the icon
// doesn't ask for it.
constexpr std::array window_start{"Sorvane", "--gui-live", "data/telegram-peers.txt", "--iconify"};

// start_window compares the exit status with this to know that the message has to be shown again.
constexpr int out_of_memory = 20;
constexpr const char* no_memory = "There is not enough memory for Sorvane to go on.";

// A failed allocation comes as far as this. What was open has been closed on its way.
int run_in_memory(run_function run, int argc, char** argv)
{
    try {
        return run(argc, argv);
    } catch (const std::bad_alloc&) {
        tg_gui_log("main: out of memory");
        tg_print(stderr, "%s\n", no_memory);
        return out_of_memory;
    }
}

int run_with(run_function run, std::span<const char* const> arguments)
{
    // Arguments are only read.
    return run_in_memory(run, static_cast<int>(arguments.size()), const_cast<char**>(arguments.data()));
}

// The samples of the self-tests are written in Latin-1.
void choose_charset(std::span<char* const> options)
{
    const auto is_self_test = [](std::string_view option) {
        constexpr std::string_view ending = "-self-test";
        // The ending alone isn't enough: "--x-self-test" counts, "-self-test" doesn't.
        return option.size() > ending.size() && option.ends_with(ending);
    };
    if (std::any_of(options.begin(), options.end(), is_self_test))
        tg_charset_select(tg_charset::iso_8859_1);
}

// Finds the letters anywhere in the name and in either case, so "Sorvane-TUI" matches, and
// "Tuition" does too.
bool names_console(std::string_view icon)
{
    constexpr std::string_view letters = "tui";
    const auto same = [](char one, char letter) { return tg_ascii_lower(one) == letter; };
    return std::search(icon.begin(), icon.end(), letters.begin(), letters.end(), same) != icon.end();
}

// The program's icon decides; where it doesn't, the names of all icons that were clicked do.
bool wants_console(const WBStartup* startup)
{
    if (const std::optional<bool> mode = tg_platform_wb_tui_mode(startup))
        return *mode;
    if (startup == nullptr || startup->sm_ArgList == nullptr || startup->sm_NumArgs <= 0)
        return false;
    const std::span icons(startup->sm_ArgList, static_cast<std::size_t>(startup->sm_NumArgs));
    return std::any_of(icons.begin(), icons.end(),
                       [](const WBArg& icon) { return icon.wa_Name != nullptr && names_console(icon.wa_Name); });
}

int start_console(run_function run)
{
    tg_platform_workbench_init();
    // Without a console the program isn't run at all, and the start still gives 0.
    if (!tg_platform_workbench_tui_console())
        return 0;
    tg_print(stdout, "[file drag-and-drop: %s]\n", tg_platform_console_drop_diag());
    const int status = run_with(run, console_start);
    tg_print(stdout, "\n--- Sorvane closed. Press RETURN to dismiss this window. ---\n");
    // The closing line has to be out before the console is closed, as it tells the user what to
    // press.
    std::fflush(stdout);
    tg_platform_workbench_tui_console_close();
    return status;
}

int start_window(run_function run, const WBStartup* startup)
{
    // An icon has no console to print to.
    for (std::FILE* const stream : {stdout, stderr})
        newlib::freopen("NIL:", "w", stream);
    tg_platform_workbench_init();
    // The tooltype may be absent; only a present and true one iconifies the window.
    const bool iconified = tg_platform_wb_tooltype(startup, "ICONIFY") == true;
    const int status = run_with(run, std::span(window_start).first(iconified ? 4 : 3));
    // run_in_memory printed this to stderr, which leads to NIL: here, so a requester has to say
    // it.
    if (status == out_of_memory)
        tg_app_tell(no_memory);
    return status;
}

int start(int argc, char** argv, run_function run)
{
    if (argc > 0) {
        // The program's own name is skipped, which argc > 0 makes possible.
        choose_charset(std::span(argv, static_cast<std::size_t>(argc)).subspan(1));
        return run_in_memory(run, argc, argv);
    }
    const auto* const startup = reinterpret_cast<const WBStartup*>(argv);
    return wants_console(startup) ? start_console(run) : start_window(run, startup);
}

}  // namespace

int tg_main_start(int argc, char** argv, run_function run)
{
    // Comes before the start because it fills in tg_notify_sound, whose shutdown is called below.
    tg_app_use_desktop();
    tg_locale_open();
    const int status = start(argc, argv, run);
    tg_notify_sound.shutdown();
    tg_platform_shutdown();
    return status;
}

int tg_main_body(int argc, char** argv)
{
    return tg_main_start(argc, argv, tg_app_run);
}
