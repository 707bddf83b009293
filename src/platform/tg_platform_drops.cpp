/*
 * Takes the files that Workbench reports as dropped on a window and hands out their paths one at a
 * time. Arming opens the library, makes a port and registers the window; disarming undoes as much
 * of that as was done. A poll takes one message, copies its paths, replies and gives the first
 * path, and tg_platform_console_drop_more gives the others. All this shares one state, so one
 * window at a time can be armed.
 */
#include "tg_platform_drops.hpp"

#include <algorithm>
#include <array>
#include <span>
#include <string_view>
#include <vector>

#include "dos.hpp"
#include "exec.hpp"
#include "tg_format.hpp"
#include "tg_platform.hpp"
#include "tg_text.hpp"
#include "workbench.hpp"

namespace {

using path_text = tg_plain_text<256>;
constexpr std::size_t most_paths = 30;  // of one drop

struct drop_state {
    const char* text = "not armed";
    std::uint32_t polls = 0;
    std::uint32_t messages = 0;
    std::size_t files = 0;  // in the last one
    tg_drop_place place;    // of that one

    Library* workbench = nullptr;
    MsgPort* port = nullptr;
    AppWindow* window = nullptr;
    // Copies, because the message's names and locks are Workbench's again after the reply.
    std::vector<path_text> paths;
    // The first path not yet looked at; it moves past those that don't fit the caller's buffer
    // too.
    std::size_t next_path = 0;
};

drop_state drops;

// Stops at the first failure and leaves what it has got in `drops`, for
// tg_platform_gui_drop_disarm to free. Null means that all went well.
const char* what_fails(Window* window)
{
    drops.workbench = OpenLibrary("workbench.library", 44);
    if (drops.workbench == nullptr)
        return "workbench.library open failed";
    drops.port = CreateMsgPort();
    if (drops.port == nullptr)
        return "message port failed";
    drops.window = AddAppWindow(0, window, drops.port);
    return drops.window == nullptr ? "AddAppWindow failed" : nullptr;
}

// Empty when it is too long.
path_text path_of(const WBArg& file)
{
    std::array<char, path_text::capacity() + 1> path{};
    const std::string_view name = file.wa_Name != nullptr ? file.wa_Name : "";
    // Without a lock, or when its path can't be had, the bare name has to do.
    if (file.wa_Lock == nullptr || !NameFromLock(file.wa_Lock, path.data(), std::ssize(path)))
        return path_text(name.size() < path.size() ? name : "");
    // A dropped drawer has an empty name, and its lock alone gives the path. AddPart puts in a
    // slash where one is needed: "RAM:" and "a" make "RAM:a", "Work:Docs" and "a" make
    // "Work:Docs/a".
    const bool fits = name.empty() || AddPart(path.data(), file.wa_Name, path.size());
    return path_text(fits ? path.data() : "");
}

}  // namespace

bool tg_platform_gui_drop_arm(Window* window)
{
    if (window == nullptr)
        return false;
    // Already armed: the first window stays registered, even if this is another one.
    if (drops.port != nullptr)
        return true;
    const char* const failure = what_fails(window);
    drops.text = failure != nullptr ? failure : "ready (GUI window)";
    // Frees what was made before the failure. The text set above survives it, so the diagnosis
    // still tells what went wrong.
    if (failure != nullptr)
        tg_platform_gui_drop_disarm();
    return failure == nullptr;
}

void tg_os4_drop_arm_console()
{
    // No desktop tells what is dropped on a terminal.
    if (AddAppWindow(0, nullptr, nullptr) == nullptr)
        drops.text = "AddAppWindow failed";
}

void tg_platform_gui_drop_disarm()
{
    // The order matters. The window goes first, so that no new message comes; those waiting are
    // answered before their port is deleted; the library that did the registering is closed last.
    // The null checks let this run half armed or twice.
    if (drops.window != nullptr)
        RemoveAppWindow(drops.window);
    drops.window = nullptr;
    if (drops.port != nullptr) {
        while (Message* const message = GetMsg(drops.port))
            ReplyMsg(message);
        DeleteMsgPort(drops.port);
    }
    drops.port = nullptr;
    if (drops.workbench != nullptr)
        CloseLibrary(drops.workbench);
    drops.workbench = nullptr;
}

std::uint32_t tg_platform_gui_drop_sigmask()
{
    // 0 adds no signal to a mask that the caller waits for.
    return drops.port != nullptr ? drops.port->signal() : 0;
}

bool tg_platform_gui_has_drops()
{
    return drops.port != nullptr && !drops.port->mp_MsgList.empty();
}

bool tg_platform_console_drop_poll(std::span<char> path)
{
    if (path.empty())
        return false;
    path.front() = '\0';
    if (drops.port == nullptr)
        return false;
    // Paths of the last drop that nobody took are given up, even when no new message waits.
    drops.paths.clear();
    drops.next_path = 0;
    drops.files = 0;
    ++drops.polls;
    // The next one may have been meant for something else.
    if (AppMessage* const message = GetMsg<AppMessage>(drops.port)) {
        ++drops.messages;
        // Of 40 dropped files this keeps 40, while `paths` gets 30 at most.
        drops.files = static_cast<std::size_t>(message->am_NumArgs);
        drops.place = {message->am_MouseX, message->am_MouseY};
        for (const WBArg& file : std::span(message->am_ArgList, drops.files))
            if (const path_text dropped = path_of(file); !dropped.empty() && drops.paths.size() < most_paths)
                drops.paths.push_back(dropped);
        // Not before the loop is done, since path_of reads the message's arguments.
        ReplyMsg(message);
    }
    return tg_platform_console_drop_more(path);
}

bool tg_platform_console_drop_more(std::span<char> path)
{
    if (path.empty())
        return false;
    path.front() = '\0';
    while (drops.next_path < drops.paths.size()) {
        const std::string_view one = drops.paths[drops.next_path++].view();
        // The zero byte needs room too: a buffer of 256 takes 255 letters. A longer path is
        // skipped for good, not cut, as a cut one would name another file.
        if (one.size() >= path.size())
            continue;
        *std::copy(one.begin(), one.end(), path.begin()) = '\0';
        return true;
    }
    return false;
}

std::size_t tg_platform_console_drop_count()
{
    return drops.files;
}

tg_drop_place tg_platform_gui_drop_place()
{
    return drops.place;
}

const char* tg_platform_console_drop_diag()
{
    // One buffer for all calls: the next call overwrites the text that this one gave.
    static std::array<char, 96> text;
    return tg_locale_format(text, "%s, polls %lu, drops %lu", drops.text, drops.polls, drops.messages);
}
