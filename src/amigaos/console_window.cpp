/*
 * Moves a program that was started from an icon into an xterm window, by running it again there.
 * remember_start has to come first, while relative paths still lead to the right place; without an
 * icon, move_to_console_window does nothing. When it succeeds it doesn't return: xterm takes over
 * the process, and the icon's path is passed on in SORVANE_ICON. When it fails, the program goes
 * on where it is.
 */
#include "console_window.hpp"

#include <unistd.h>

#include <algorithm>
#include <array>
#include <charconv>
#include <cstdlib>
#include <filesystem>
#include <iterator>
#include <string>
#include <system_error>
#include <vector>

#include "processes.hpp"

namespace host {
namespace {

struct icon_start {
    std::string icon;
    std::vector<std::string> passed;
};

// Empty for a start from a shell.
icon_start& start()
{
    // Never deleted, so that it can still be used while the program ends.
    static auto& remembered = *new icon_start;
    return remembered;
}

struct window {
    std::array<unsigned, 4> numbers{};  // left, top, width, height
    std::string title;
};

window parse(std::string_view description)
{
    window result;
    const auto next = [&description] {
        const std::string_view part = description.substr(0, description.find('/'));
        description.remove_prefix(std::min(part.size() + 1, description.size()));
        return part;
    };
    // "0/20/640/200/Chat" gives 0, 20, 640, 200 and the title "Chat", and geometry makes
    // "80x12+0+20" of it. A part that is missing or no number leaves its 0.
    for (unsigned& number : result.numbers) {
        const std::string_view part = next();
        std::from_chars(part.data(), part.data() + part.size(), number);
    }
    result.title = next();
    return result;
}

std::string geometry(const window& wanted)
{
    // A usual character's size in pixels.
    constexpr unsigned cell_width = 8;
    constexpr unsigned cell_height = 16;
    const auto [left, top, width, height] = wanted.numbers;
    return std::to_string(width / cell_width) + "x" + std::to_string(height / cell_height) + "+" +
           std::to_string(left) + "+" + std::to_string(top);
}

}  // namespace

void remember_start(std::string_view icon, std::span<char* const> passed)
{
    // The program changes its drawer soon.
    const auto whole_path = [](std::string_view path) {
        std::error_code none;
        return std::filesystem::absolute(path, none).string();
    };
    start() = {whole_path(icon), {}};
    std::transform(passed.begin(), passed.end(), std::back_inserter(start().passed), whole_path);
}

void move_to_console_window(std::string_view description)
{
    if (start().icon.empty())
        return;
    std::error_code none;
    const window wanted = parse(description);
    // Black on grey, as a console window is on AmigaOS.
    std::vector<std::string> words{"xterm",     "-u8",
                                   "-fg",       "black",
                                   "-bg",       "gray67",
                                   "-xrm",      "*backarrowKey: true",
                                   "-tm",       "erase ^H",
                                   "-T",        wanted.title,
                                   "-geometry", geometry(wanted),
                                   "-e",        std::filesystem::read_symlink("/proc/self/exe", none)};
    // These have to follow the program's own path at the end, since xterm takes everything after
    // -e as the command. The pointers below lead into words, which mustn't change after this.
    words.insert(words.end(), start().passed.begin(), start().passed.end());
    const std::vector<char*> arguments = pointers_to(words);

    setenv("SORVANE_ICON", start().icon.c_str(), 1);
    execvp(arguments[0], arguments.data());
    // Reached only when xterm couldn't be started.
    unsetenv("SORVANE_ICON");
}

}  // namespace host
