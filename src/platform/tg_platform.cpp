/*
 * Asks AmigaOS for what the program needs at its start and end, for the time and for pauses. The
 * stack is measured before the given function runs, and tooltypes are read from the icon that
 * Workbench names in its startup message. Time has two sources: the date stamp gives the local
 * epoch, and the E-clock measures spans, with the date stamp in its place when the timer doesn't
 * open. Shutdown closes the timer and the sockets.
 */
#include "tg_platform.hpp"

#include <cstdio>

#include "dos.hpp"
#include "exec.hpp"
#include "icon.hpp"
#include "tg_format.hpp"
#include "tg_guard.hpp"
#include "tg_platform_release.hpp"
#include "timer.hpp"
#include "workbench.hpp"

namespace {

// Both Delay and DateStamp count in these ticks, whatever the screen's refresh rate.
constexpr std::int32_t ticks_per_second = 50;

}  // namespace

int tg_platform_run_with_safe_stack(int (*function)(int argc, char** argv), int argc, char** argv)
{
    constexpr std::uintptr_t wanted = 1048576;
    // Less than the message asks for: a stack of 900,000 bytes still runs, one of 800,000 doesn't.
    constexpr std::uintptr_t smallest = 819200;
    const Task* const self = FindTask(nullptr);
    const auto upper = reinterpret_cast<std::uintptr_t>(self->tc_SPUpper);
    const auto lower = reinterpret_cast<std::uintptr_t>(self->tc_SPLower);
    // Where the system gives no bounds there is nothing to measure, and the program runs.
    if (upper != 0 && lower != 0 && upper - lower < smallest) {
        tg_print(stderr,
                 "Sorvane needs a %lu byte stack; this one is %lu.\n"
                 "In a Shell type \"stack %lu\" once, then run it again,\n"
                 "or start it from its icon, which sets the stack for you.\n",
                 wanted, upper - lower, wanted);
        return 20;
    }
    return function(argc, argv);
}

const char* tg_platform_name()
{
    return "AmigaOS 4.x";
}

const char* tg_platform_default_data_dir()
{
    return "PROGDIR:";
}

void tg_platform_workbench_init()
{
    // The drawer stays the current one to the end, and so does its lock.
    if (const BPTR drawer = Lock("PROGDIR:", SHARED_LOCK); drawer != nullptr)
        SetCurrentDir(drawer);
}

std::optional<bool> tg_platform_wb_tooltype(const WBStartup* startup, const char* name)
{
    if (startup == nullptr || startup->sm_ArgList == nullptr || startup->sm_NumArgs < 1)
        return std::nullopt;
    const WBArg& program = startup->sm_ArgList[0];
    if (program.wa_Name == nullptr || *program.wa_Name == '\0')
        return std::nullopt;

    // GetDiskObject looks for a bare name in the current directory, so the program's drawer has to
    // be that during the call.
    const BPTR before = program.wa_Lock != nullptr ? SetCurrentDir(program.wa_Lock) : nullptr;
    DiskObject* const icon = GetDiskObject(program.wa_Name);
    if (before != nullptr)
        SetCurrentDir(before);
    if (icon == nullptr)
        return std::nullopt;
    const tg_at_scope_end free_icon([icon] { FreeDiskObject(icon); });

    const char* const value = FindToolType(icon->do_ToolTypes, name);
    if (value == nullptr)
        return std::nullopt;
    // A tooltype without a value, or with another word, counts as true. MatchToolValue ignores
    // case and knows values joined by "|", so "off" is false as well.
    return !MatchToolValue(value, "NO") && !MatchToolValue(value, "FALSE") && !MatchToolValue(value, "OFF");
}

std::optional<bool> tg_platform_wb_tui_mode(const WBStartup* startup)
{
    return tg_platform_wb_tooltype(startup, "TUI_MODE");
}

void tg_platform_shutdown()
{
    tg_platform_timer_close();
    tg_platform_sockets_close();
}

namespace {

// By the clock that the user sets.
std::int64_t stamped_milliseconds()
{
    constexpr std::int64_t minutes_per_day = 1440;
    DateStamp_t now{};
    DateStamp(&now);
    // Widened before multiplying, since the milliseconds of some 20,000 days are far beyond 32
    // bits. Days count from 1978, minutes from midnight and ticks within the minute: tick 75 adds
    // 1,500 milliseconds.
    const std::int64_t minutes = std::int64_t{now.ds_Days} * minutes_per_day + now.ds_Minute;
    return minutes * 60'000 + now.ds_Tick * 1000 / ticks_per_second;
}

}  // namespace

std::int64_t tg_platform_local_epoch()
{
    // Eight years with two leap days: 2,922 days of 86,400 seconds.
    constexpr std::int64_t seconds_from_1970_to_1978 = 252460800;
    return stamped_milliseconds() / 1000 + seconds_from_1970_to_1978;
}

std::int64_t tg_platform_milliseconds()
{
    constexpr std::uint64_t thousand = 1000;
    if (!tg_platform_timer_open())
        return stamped_milliseconds();
    EClockVal now{};
    const std::uint64_t per_second = ReadEClock(&now);
    const std::uint64_t ticks = (std::uint64_t{now.ev_hi} << 32) | now.ev_lo;
    // Whole seconds and the rest are converted apart, so that a large count times 1,000 can't
    // overflow. With 700,000 ticks a second, 1,750,000 ticks give 2,000 + 500 milliseconds.
    return static_cast<std::int64_t>(ticks / per_second * thousand + ticks % per_second * thousand / per_second);
}

void tg_platform_sleep_seconds(std::uint32_t seconds)
{
    for (; seconds > 0; --seconds)
        Delay(ticks_per_second);
}

void tg_platform_sleep_moment()
{
    // Two ticks, which is 40 milliseconds.
    Delay(ticks_per_second / 25);
}

void tg_platform_log(std::string_view level, std::string_view text)
{
    tg_print(stdout, "[amigaos4:%s] %s\n", level, text);
}

void tg_platform_debug(std::string_view /*text*/) {}
