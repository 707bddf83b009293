/*
 * Brings up the host libraries in a fixed order, has the platform run tg_main_body on a safe
 * stack, and closes the locale only after that has returned, keeping its status for the exit.
 */
#include "service_libraries.hpp"
#include "start.hpp"
#include "tg_locale.hpp"
#include "tg_main.hpp"
#include "tg_platform.hpp"
#include "tg_release.hpp"
#include "window_libraries.hpp"

// The system reads these from the program file.
[[gnu::used]] static const char version_cookie[] = "$VER: Sorvane " TG_VERSION " (" TG_VERSION_DATE ")";
[[gnu::used]] static const char stack_cookie[] = "$STACK:1048576";

int main(int argc, char** argv)
{
    host::start();
    host::add_window_libraries();
    host::add_service_libraries();
    host::start_from_icon(argc, argv);
    const int status = tg_platform_run_with_safe_stack(tg_main_body, argc, argv);
    tg_locale_close();
    return status;
}
