// Opening what others open, through the desktop's own programs. No name here ever reaches a shell.
#include <dirent.h>
#include <strings.h>
#include <sys/stat.h>

#include <algorithm>
#include <array>
#include <cstdio>
#include <filesystem>
#include <string>
#include <string_view>
#include <system_error>
#include <utility>
#include <vector>

#include "newlib.hpp"
#include "processes.hpp"
#include "workbench_icons.hpp"

namespace {

std::string beginning_of(const char* name)
{
    std::string text(512, '\0');
    std::FILE* const file = newlib::fopen(name, "r");
    text.resize(file != nullptr ? std::fread(text.data(), 1, text.size(), file) : 0);
    if (file != nullptr)
        std::fclose(file);
    return text;
}

// The desktop knows them by their first letters, too, and Wine runs them. A text that begins so has no zero byte.
bool is_windows_program(std::string_view beginning)
{
    return beginning.starts_with("MZ") && beginning.find('\0') != std::string_view::npos;
}

bool is_called_like_a_program(std::string_view name)
{
    constexpr std::array<std::string_view, 6> endings{".desktop", ".kdelnk", ".jar", ".exe", ".msi", ".lnk"};
    return std::ranges::any_of(endings, [name](std::string_view ending) {
        return name.size() >= ending.size() && strcasecmp(&name[name.size() - ending.size()], ending.data()) == 0;
    });
}

// What was saved from a message can't be started yet.
void allow_start(const char* name)
{
    struct stat found {};
    if (stat(name, &found) == 0 && (found.st_mode & S_IXUSR) == 0)
        chmod(name, found.st_mode | S_IXUSR);
}

std::string address_of(std::string_view path)
{
    constexpr std::string_view plain = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-._~/";
    constexpr std::string_view digits = "0123456789ABCDEF";
    std::string address = "file://";
    for (const char letter : path) {
        const auto byte = static_cast<unsigned char>(letter);
        if (plain.find(letter) != std::string_view::npos)
            address += letter;
        else
            address += {'%', digits[byte >> 4], digits[byte & 15]};
    }
    return address;
}

std::vector<std::string> names_in(const char* drawer)
{
    std::vector<std::string> names;
    DIR* const directory = opendir(drawer);
    if (directory == nullptr)
        return names;
    while (const dirent* const entry = readdir(directory))
        names.emplace_back(entry->d_name);
    closedir(directory);
    return names;
}

bool ask_file_manager(const std::vector<std::string>& call)
{
    std::vector<std::string> words{"dbus-send", "--session", "--print-reply", "--dest=org.freedesktop.FileManager1",
                                   "/org/freedesktop/FileManager1"};
    words.insert(words.end(), call.begin(), call.end());
    return host::run_program(std::move(words)) == 0;
}

// It gives up before `run_program` does, which would take its silence for an answer.
bool has_file_manager()
{
    return ask_file_manager({"--reply-timeout=2000", "org.freedesktop.DBus.Peer.Ping"});
}

}  // namespace

bool OpenWorkbenchObject(const char* name, const OpenTags& /*tags*/)
{
    const std::string beginning = beginning_of(name);
    if (beginning.starts_with("\x7F"
                              "ELF")) {
        allow_start(name);
        return host::run_program({name}, 0) == 0;
    }
    // Some openers run what such a file says, whatever its name is.
    if (beginning.find("Desktop Entry]") != std::string::npos || is_windows_program(beginning) ||
        is_called_like_a_program(name))
        return false;
    // A file manager opens a window of its own for the selection that follows.
    if (std::error_code ignored; std::filesystem::is_directory(name, ignored) && has_file_manager())
        return true;
    return host::run_program({"xdg-open", name}) == 0;
}

bool ChangeWorkbenchSelection(const char* drawer, const icon_hook& hook)
{
    std::string selected;
    for (const std::string& name : names_in(drawer))
        if (hook(name.c_str()) == icon_pick::select)
            selected += (selected.empty() ? "" : ",") + address_of(std::string(drawer) + "/" + name);
    if (selected.empty())
        return false;
    return ask_file_manager({"org.freedesktop.FileManager1.ShowItems", "array:string:" + selected, "string:"});
}
