/*
 * Hands files to the program as Workbench does: in a startup message that takes the place of the
 * arguments, and in messages to the ports of windows on which files were dropped. Both get their
 * entries from `icon_at`, which locks the drawer and points into the path for the name. The path
 * strings therefore have to live as long as the entries.
 */
#include "workbench.hpp"

#include <cstdlib>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "console_window.hpp"
#include "start.hpp"

namespace {

WBArg icon_at(const char* path)
{
    const std::string_view whole = path;
    // Without a slash `rfind` gives `npos`, and adding 1 wraps to 0: the whole path is the name,
    // in the current drawer. "Work/Edit" gives 5, thus "Work/" and "Edit".
    const std::size_t name = whole.rfind('/') + 1;
    const std::string drawer = name > 0 ? std::string(whole.substr(0, name)) : ".";
    return {Lock(drawer.c_str(), SHARED_LOCK), path + name};
}

}  // namespace

void host::start_from_icon(int& argc, char**& argv)
{
    // The message stays valid to the very end of the program.
    static std::string program;
    static auto& icons = *new std::vector<WBArg>;
    static WBStartup message;

    const char* const setting = std::getenv("SORVANE_ICON");
    // Copied before the variable is removed, as the text from `getenv` needn't survive that.
    program = setting != nullptr ? setting : "";
    // Programs that this one starts have no part in it.
    unsetenv("SORVANE_ICON");
    if (program.empty())
        return;
    remember_start(program, std::span(argv, static_cast<std::size_t>(argc)).subspan(argc > 0 ? 1 : 0));

    icons = {icon_at(program.c_str())};
    for (int index = 1; index < argc; ++index)
        icons.push_back(icon_at(argv[index]));
    // Only now, since adding icons could still move the array.
    message = {static_cast<std::int32_t>(icons.size()), icons.data()};
    SetCurrentDir(icons.front().wa_Lock);
    // An argument count of 0 tells an Amiga program that `argv` is really the Workbench message.
    argc = 0;
    argv = reinterpret_cast<char**>(&message);
}

// --- dropped files ---

struct AppWindow {
    std::uint32_t id;
    const Window* window;
    MsgPort* port;
};

namespace {

std::vector<AppWindow*>& app_windows()
{
    static auto& all = *new std::vector<AppWindow*>;
    return all;
}

// Owns its paths and locks until the receiver replies, which deletes it; nothing in it may be used
// after that.
class drop final : public AppMessage {
public:
    drop(std::uint32_t id, std::vector<std::string> paths, int x, int y) : paths_(std::move(paths))
    {
        for (const std::string& path : paths_)
            files_.push_back(icon_at(path.c_str()));
        am_ID = id;
        am_NumArgs = static_cast<std::int32_t>(files_.size());
        am_ArgList = files_.data();
        am_MouseX = static_cast<std::int16_t>(x);
        am_MouseY = static_cast<std::int16_t>(y);
    }
    ~drop() override
    {
        for (const WBArg& file : files_)
            UnLock(file.wa_Lock);
    }

    void reply() override { delete this; }

private:
    std::vector<std::string> paths_;
    std::vector<WBArg> files_;
};

}  // namespace

AppWindow* AddAppWindow(std::uint32_t id, Window* window, MsgPort* port)
{
    if (window == nullptr)
        return nullptr;
    return app_windows().emplace_back(new AppWindow{id, window, port});
}

void RemoveAppWindow(AppWindow* window)
{
    std::erase(app_windows(), window);
    delete window;
}

void host::drop_files(const Window* window, const std::vector<std::string>& paths, int x, int y)
{
    // Each registration of the window gets a message of its own, with its own copy of the paths.
    for (const AppWindow* const one : app_windows())
        if (one->window == window)
            PutMsg(one->port, new drop(one->id, paths, x, y));
}
