/*
 * Puts a question for files to the desktop's dialogue and splits the chosen paths into a drawer
 * and names. AslRequest translates the tags, waits for the answer and writes it into the request;
 * when nothing was chosen, the request keeps its former results. All requests share last_drawer,
 * where a question starts that names no usable drawer.
 */
#include "asl.hpp"

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <iterator>
#include <sstream>

#include "desktop.hpp"
#include "display_charset.hpp"
#include "names.hpp"

namespace {

// The order decides when several are set: a drawer goes before saving, and saving before several
// files.
host::file_wish wish_of(const FileRequestTags& tags)
{
    return tags.ASLFR_DrawersOnly     ? host::file_wish::drawer
           : tags.ASLFR_DoSaveMode    ? host::file_wish::new_file
           : tags.ASLFR_DoMultiSelect ? host::file_wish::several_files
                                      : host::file_wish::file;
}

// As the host has them: "#?.(jpg|png)" is "*.jpg" and "*.png".
std::vector<std::string> patterns_of(const std::string& pattern)
{
    const std::size_t open = pattern.find('(');
    const std::size_t close = pattern.find(')', open);
    // This also covers a pattern without "(", as a search from npos finds nothing.
    if (close == pattern.npos) {
        std::string plain = pattern;
        for (std::size_t any = plain.find("#?"); any != plain.npos; any = plain.find("#?", any))
            plain.replace(any, 2, "*");
        return {plain};
    }
    std::vector<std::string> all;
    std::istringstream choices(pattern.substr(open + 1, close - open - 1));
    // Each round resolves the first group and leaves the others to the call within: "(a|b)(c|d)"
    // becomes "a(c|d)" and "b(c|d)", then "ac", "ad", "bc" and "bd".
    for (std::string choice; std::getline(choices, choice, '|');)
        std::ranges::move(patterns_of(pattern.substr(0, open) + choice + pattern.substr(close + 1)),
                          std::back_inserter(all));
    return all;
}

// Where the user chose a file last; at first his home, and not the program's drawer with the login in it.
std::string& last_drawer()
{
    static std::string drawer = [] {
        const char* const home = std::getenv("HOME");
        return std::string(home != nullptr ? home : "/");
    }();
    return drawer;
}

// A whole path: the desktop's dialogue passes over any other.
std::string first_drawer(const char* wanted)
{
    const std::optional<std::string> path = *wanted != '\0' ? host::path_of(wanted) : std::nullopt;
    std::error_code error;
    return path ? std::filesystem::absolute(*path, error).string() : last_drawer();
}

// The length of the drawer that all are in.
std::size_t drawer_of(const std::vector<std::string>& paths)
{
    const std::string& first = paths.front();
    std::size_t length = first.size();
    for (const std::string& path : paths)
        length = std::min(length, static_cast<std::size_t>(std::ranges::mismatch(first, path).in1 - first.begin()));
    // Names may begin alike, so the common part is cut behind its last slash: "/home/a/pic1" and
    // "/home/a/pic2" share 11 characters, but the drawer is "/home/a/" with 8. The list mustn't be
    // empty.
    return first.substr(0, length).rfind('/') + 1;
}

}  // namespace

FileRequester* AllocAslRequest(const FileRequestTags& tags)
{
    return new FileRequester{tags, {}, {}, {}};
}

bool AslRequest(FileRequester* request)
{
    const FileRequestTags& tags = request->tags;
    host::file_question question;
    question.title = host::to_utf8(tags.ASLFR_TitleText);
    question.drawer = first_drawer(tags.ASLFR_InitialDrawer);
    question.wish = wish_of(tags);
    question.name = tags.ASLFR_InitialFile;
    if (tags.ASLFR_DoPatterns && *tags.ASLFR_InitialPattern != '\0')
        question.patterns = patterns_of(tags.ASLFR_InitialPattern);
    if (tags.ASLFR_Window != nullptr)
        question.parent = static_cast<host::open_window*>(tags.ASLFR_Window)->shown.get();
    const std::vector<std::string> paths = host::the_display()->ask_for_file(question);
    host::desktop::find()->note_closed_dialogue();
    // None may be active yet, and a question that follows would belong to nobody.
    if (tags.ASLFR_Window != nullptr)
        ActivateWindow(tags.ASLFR_Window);
    if (paths.empty())
        return false;
    // A chosen drawer is the whole path, which leaves fr_File empty.
    const std::size_t name = tags.ASLFR_DrawersOnly ? paths.front().size() : drawer_of(paths);
    request->fr_Drawer = paths.front().substr(0, name);
    request->fr_File = paths.front().substr(name);
    // Only opening files moves the place where the next question starts, not saving or choosing a
    // drawer.
    if (!tags.ASLFR_DrawersOnly && !tags.ASLFR_DoSaveMode)
        last_drawer() = request->fr_Drawer;
    request->fr_ArgList.clear();
    // With files from different drawers, these names still contain the part below the common one.
    if (tags.ASLFR_DoMultiSelect)
        for (const std::string& path : paths)
            request->fr_ArgList.push_back(path.substr(name));
    return true;
}

void FreeAslRequest(FileRequester* request)
{
    delete request;
}
