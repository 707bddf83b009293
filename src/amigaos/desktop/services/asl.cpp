#include "asl.hpp"

#include "display_charset.hpp"
#include "names.hpp"
#include "open_window.hpp"

FileRequester* AllocAslRequest(const FileRequestTags& tags)
{
    return new FileRequester{tags, {}, {}};
}

bool AslRequest(FileRequester* request)
{
    const FileRequestTags& tags = request->tags;
    host::file_question question;
    question.title = host::to_utf8(tags.ASLFR_TitleText);
    question.drawer = host::path_of(tags.ASLFR_InitialDrawer).value_or("");
    question.drawers_only = tags.ASLFR_DrawersOnly;
    if (tags.ASLFR_Window != nullptr)
        question.parent = static_cast<host::open_window*>(tags.ASLFR_Window)->shown.get();
    const std::optional<std::string> path = host::the_display()->ask_for_file(question);
    if (!path)
        return false;
    const std::size_t name = tags.ASLFR_DrawersOnly ? path->size() : path->rfind('/') + 1;
    request->fr_Drawer = path->substr(0, name);
    request->fr_File = path->substr(name);
    return true;
}

void FreeAslRequest(FileRequester* request)
{
    delete request;
}
