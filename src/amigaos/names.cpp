/*
 * Turns the names that the program uses into paths of the host. path_of lets resolve replace a
 * leading "PROGDIR:", "RAM:", "T:" or system drawer, then looks whether the result exists, and
 * tries the name in UTF-8 if it doesn't. The program's drawer is shared state: "PROGDIR:", "SYS:"
 * and "DEVS:" all follow set_program_drawer.
 */
#include "names.hpp"

#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cerrno>
#include <climits>
#include <cstdlib>
#include <filesystem>
#include <string_view>

#include "amiga_files.hpp"
#include "display_charset.hpp"

namespace host {
namespace {

std::string drawer_of_program_file()
{
    std::array<char, PATH_MAX> path;
    const ssize_t length = readlink("/proc/self/exe", path.data(), path.size());
    // readlink writes no ending null, so its length has to bound the view. A failure leaves the
    // view empty and gives ".".
    const std::string_view file(path.data(), length > 0 ? static_cast<std::size_t>(length) : 0);
    const std::size_t slash = file.rfind('/');
    return slash == std::string_view::npos ? "." : std::string(file.substr(0, slash));
}

std::string& program_drawer_state()
{
    static std::string drawer = drawer_of_program_file();
    return drawer;
}

// Such a place can be somebody else's trap, so it has to be the user's own and closed to others.
bool make_private_drawer(const std::string& path)
{
    struct stat found {};
    // lstat doesn't follow links, so a link with this name is refused even when it leads to a
    // fitting drawer. One that exists already with other rights, such as 0755, is refused too.
    return (mkdir(path.c_str(), 0700) == 0 || errno == EEXIST) && lstat(path.c_str(), &found) == 0 &&
           S_ISDIR(found.st_mode) && found.st_uid == getuid() && (found.st_mode & 0777) == 0700;
}

bool is_own_drawer(const std::string& path)
{
    struct stat found {};
    return stat(path.c_str(), &found) == 0 && S_ISDIR(found.st_mode) && found.st_uid == getuid();
}

// All programs of a user have to find the same one.
std::optional<std::string> temporary_drawer()
{
    const std::string user = std::to_string(getuid());
    const char* const told = std::getenv("XDG_RUNTIME_DIR");
    // Under `su` the first can be another user's, and cron tells none.
    for (const std::string& runtime : {std::string(told != nullptr ? told : ""), "/run/user/" + user})
        if (is_own_drawer(runtime))
            if (std::string path = runtime + "/sorvane"; make_private_drawer(path))
                return path;
    std::string path = "/tmp/sorvane-" + user;
    return make_private_drawer(path) ? std::optional(std::move(path)) : std::nullopt;
}

// "PROGDIR:" alone is the drawer itself.
std::string inside(const std::string& drawer, std::string_view rest)
{
    return rest.empty() ? drawer : drawer + "/" + std::string(rest);
}

// The system's own drawers, with those in them that every system has.
struct system_drawer {
    std::string_view name;
    std::string_view place;
    std::string_view inner;
};
constexpr std::array system_drawers{
    system_drawer{"SYS:", "SYS", "Classes/DataTypes"},
    system_drawer{"DEVS:", "DEVS", "DataTypes"},
};

std::string inside(const system_drawer& drawer, std::string_view rest)
{
    const std::string path = inside(program_drawer(), drawer.place);
    std::error_code ignored;
    // Happens each time such a name is resolved, even if only to look. An error is left to show
    // when the path is used.
    std::filesystem::create_directories(inside(path, drawer.inner), ignored);
    return inside(path, rest);
}

// Gives nothing for an empty name, or for "T:" when no private drawer can be had. Case counts in
// the prefixes, and a name without one of them stays as it is.
std::optional<std::string> resolve(std::string_view text)
{
    constexpr std::string_view program = "PROGDIR:";
    constexpr std::string_view memory = "RAM:";
    constexpr std::string_view temporary = "T:";
    if (text.empty())
        return std::nullopt;
    if (text == "NIL:")
        return "/dev/null";
    if (text == "*")
        return "/dev/tty";
    if (text.starts_with(program))
        return inside(program_drawer(), text.substr(program.size()));
    if (text.starts_with(memory))
        return inside("/dev/shm", text.substr(memory.size()));
    if (text.starts_with(temporary)) {
        const std::optional<std::string> drawer = temporary_drawer();
        return drawer ? std::optional(inside(*drawer, text.substr(temporary.size()))) : std::nullopt;
    }
    for (const system_drawer& drawer : system_drawers)
        if (text.starts_with(drawer.name))
            return inside(drawer, text.substr(drawer.name.size()));
    return std::string(text);
}

bool exists(const std::optional<std::string>& path)
{
    struct stat found {};
    // lstat counts a link as there even when its target is missing.
    return path && lstat(path->c_str(), &found) == 0;
}

// For a file that isn't there yet.
std::optional<std::string> unless_too_long(std::optional<std::string> path)
{
    // Measures only the last part: "/dev/shm/ab" has 11 letters and its last slash at 8, so 11 - 9
    // = 2. Without a slash, npos + 1 wraps to 0 and the whole path counts.
    if (!has_amiga_files() || !path || path->size() - (path->rfind('/') + 1) <= longest_amiga_name)
        return path;
    // Set by hand, so that the caller finds the reason where a failed open would have left it.
    errno = ENAMETOOLONG;
    return std::nullopt;
}

}  // namespace

const std::string& program_drawer()
{
    return program_drawer_state();
}

void set_program_drawer(std::string path)
{
    program_drawer_state() = std::move(path);
}

std::optional<std::string> path_of(const char* name)
{
    const std::string_view text = name != nullptr ? name : "";
    // The name goes first as it was given, so that a file with exactly these bytes wins over its
    // UTF-8 twin.
    std::optional<std::string> path = resolve(text);
    const bool is_ascii = std::all_of(text.begin(), text.end(), [](char letter) { return (letter & 0x80) == 0; });
    if (exists(path))
        return path;
    // Plain ASCII is the same in UTF-8, so a second look would find nothing new.
    if (is_ascii)
        return unless_too_long(std::move(path));
    // Typed names are in the display charset, and the files of this host in UTF-8.
    std::optional<std::string> typed = resolve(to_utf8(text));
    // When neither exists, the path keeps the bytes that the caller gave, and a file created there
    // gets those and not the UTF-8 ones.
    return exists(typed) ? typed : unless_too_long(std::move(path));
}

}  // namespace host
