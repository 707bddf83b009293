/*
 * Holds a table of libraries by name, which set_library fills and OpenLibrary searches. Entries
 * are never removed, so that a Library pointer stays valid; a version of 0 marks a library as
 * absent.
 */
#include "libraries.hpp"

#include <functional>
#include <map>
#include <utility>

#include "exec.hpp"

namespace {

struct known_library {
    Library library{};
    std::function<bool()> can_open;
};

using library_list = std::map<std::string, known_library, std::less<>>;

library_list& libraries()
{
    static auto& all = *new library_list;
    return all;
}

}  // namespace

void host::set_library(const std::string& name, std::uint16_t version, std::function<bool()> can_open)
{
    const auto [place, is_new] = libraries().try_emplace(name);
    // A new entry also has version 0, so is_new tells it from one that was taken away. After 0, a
    // later 50 for the same name changes nothing.
    if (version == 0 || is_new || place->second.library.lib_Version > 0)
        place->second = {{version}, std::move(can_open)};
}

Library* OpenLibrary(const char* name, std::uint32_t version)
{
    const auto found = libraries().find(name);
    if (found == libraries().end())
        return nullptr;
    known_library& known = found->second;
    // An empty function means that there is no condition.
    const bool can_open = known.can_open == nullptr || known.can_open();
    return can_open && known.library.lib_Version > 0 && known.library.lib_Version >= version ? &known.library : nullptr;
}

void CloseLibrary(Library* /*library*/) {}
