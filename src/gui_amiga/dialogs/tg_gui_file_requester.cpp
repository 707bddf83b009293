/*
 * Shows the system's file requester over a window and turns the user's choice into full paths. The
 * four public functions differ in the tags they hand to one common routine, which fills in the
 * rest from the question, allocates the request, runs it and joins the drawer with the names.
 * Three of them take the first path of the list, so an empty list becomes no answer.
 */
#include "tg_gui_file_requester.hpp"

#include <algorithm>
#include <array>

#include "asl.hpp"
#include "dos.hpp"
#include "tg_guard.hpp"
#include "tg_gui_library.hpp"
#include "tg_gui_open_question.hpp"

namespace {

// Empty when it is too long, or no line of a file could hold it.
tg_gui_path joined(const std::string& drawer, const std::string& name)
{
    // One byte more than a path may have, for the zero at the end. The zeros it is filled with
    // also end the drawer once that is copied in.
    std::array<char, tg_gui_path::capacity() + 1> path{};
    if (drawer.size() >= path.size())
        return {};
    std::ranges::copy(drawer, path.begin());
    // AddPart sets the separator where one is needed and fails when the whole doesn't fit. Without
    // a name the drawer stays as it is.
    if (!name.empty() && !AddPart(path.data(), name.c_str(), static_cast<std::uint32_t>(path.size())))
        return {};
    const std::string_view whole = path.data();
    return tg_gui_path(whole.find_first_of("\r\n") == whole.npos ? whole : "");
}

std::vector<tg_gui_path> paths_in(const FileRequester& request)
{
    if (request.tags.ASLFR_DrawersOnly)
        return {joined(request.fr_Drawer, "")};
    std::vector<tg_gui_path> paths;
    for (const std::string& name : request.fr_ArgList)
        paths.push_back(joined(request.fr_Drawer, name));
    // The single name counts only when the list of names is empty. With neither, no path comes
    // back and nothing is said.
    if (paths.empty() && !request.fr_File.empty())
        paths.push_back(joined(request.fr_Drawer, request.fr_File));
    return paths;
}

std::vector<tg_gui_path> ask(tg_gui_chat_window& window, const tg_gui_file_question& question, FileRequestTags tags)
{
    tags.ASLFR_Window = question.over != nullptr ? question.over : window.window;
    tags.ASLFR_TitleText = tg_str(question.title);
    tags.ASLFR_InitialDrawer = question.drawer;
    tags.ASLFR_InitialFile = question.name;
    tags.ASLFR_InitialPattern = question.pattern;
    tags.ASLFR_DoPatterns = *question.pattern != '\0';

    const auto give_up = [&window](const tg_wording& reason) {
        window.say(reason);
        return std::vector<tg_gui_path>();
    };
    const tg_gui_library asl("asl.library", 38);
    FileRequester* const request = asl ? AllocAslRequest(tags) : nullptr;
    if (request == nullptr)
        return give_up(question.no_requester);
    // Declared after the library, so the request is freed before `asl` goes.
    const tg_at_scope_end free_request([request] { FreeAslRequest(request); });
    // The menu that led here goes first.
    window.paint();
    const tg_gui_open_question is_open;
    if (!AslRequest(request))
        return question.cancelled ? give_up(*question.cancelled) : std::vector<tg_gui_path>();
    std::vector<tg_gui_path> paths = paths_in(*request);
    // Only a lone bad path is reported. Among several, the empty ones stay in their places, so a
    // caller has to check each.
    if (paths.size() == 1 && paths.front().empty())
        return give_up(question.bad_name);
    return paths;
}

std::optional<tg_gui_path> only(const std::vector<tg_gui_path>& paths)
{
    return paths.empty() ? std::nullopt : std::optional(paths.front());
}

}  // namespace

std::optional<tg_gui_path> tg_gui_window_pick_file(tg_gui_chat_window& window, const tg_gui_file_question& question)
{
    return only(ask(window, question, {}));
}

std::vector<tg_gui_path> tg_gui_window_pick_files(tg_gui_chat_window& window, const tg_gui_file_question& question)
{
    return ask(window, question, {.ASLFR_DoMultiSelect = true});
}

std::optional<tg_gui_path> tg_gui_window_pick_drawer(tg_gui_chat_window& window, const tg_gui_file_question& question)
{
    return only(ask(window, question, {.ASLFR_DrawersOnly = true}));
}

std::optional<tg_gui_path> tg_gui_window_pick_new_file(tg_gui_chat_window& window, const tg_gui_file_question& question)
{
    return only(ask(window, question, {.ASLFR_DoSaveMode = true}));
}
