#include "tg_platform_drops.hpp"

#include <array>

#include "tg_format.hpp"
#include "tg_platform.hpp"
#include "workbench.hpp"

namespace {

struct drop_state {
    const char* text = "not armed";
    std::uint32_t polls = 0;
    std::uint32_t messages = 0;
};

drop_state drops;

bool arm(Window* window, const char* ready)
{
    const bool armed = AddAppWindow(0, window, nullptr) != nullptr;
    drops.text = armed ? ready : "AddAppWindow failed";
    return armed;
}

}  // namespace

bool tg_platform_gui_drop_arm(Window* window)
{
    return window != nullptr && arm(window, "ready (GUI window)");
}

void tg_os4_drop_arm_console()
{
    arm(nullptr, "ready (handler window)");
}

// No window takes drops yet, so there is never one to wait for, to fetch or to refuse.

void tg_platform_gui_drop_disarm() {}

std::uint32_t tg_platform_gui_drop_sigmask()
{
    return 0;
}

bool tg_platform_console_drop_poll(std::span<char> path)
{
    if (!path.empty())
        path.front() = '\0';
    return false;
}

bool tg_platform_console_drop_more(std::span<char> path)
{
    return tg_platform_console_drop_poll(path);
}

const char* tg_platform_console_drop_diag()
{
    static std::array<char, 96> text;
    return tg_locale_format(text, "%s, polls %lu, drops %lu", drops.text, drops.polls, drops.messages);
}
