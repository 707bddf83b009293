/*
 * Asks whether photos go out as photos or as files, in a box dialog that names them, gives their
 * total size and has a field for the caption. The field begins with the composer's text, cut to
 * what a caption holds. What stands in it at the end goes back to the caller, even after a cancel.
 */
#include "tg_gui_photos_dialog.hpp"

#include "tg_file.hpp"
#include "tg_file_length.hpp"
#include "tg_gui_box_dialog.hpp"
#include "tg_gui_shown_path.hpp"
#include "tg_session_drafts.hpp"

namespace {

// Nothing of a file that can't be read.
std::uint64_t size_of(const tg_gui_path& path)
{
    const tg_open_file file = tg_file_fopen_read(path.c_str());
    return file != nullptr ? tg_file_length(file.get()).value_or(0) : 0;
}

// There must be at least one photo, since the first one's name is read.
tg_plain_text<64> describe(std::span<const tg_gui_path> photos)
{
    std::uint64_t bytes = 0;
    for (const tg_gui_path& photo : photos)
        bytes += size_of(photo);
    tg_display_text<35> name(tg_gui_shown_name(photos.front()).view());
    if (photos.size() > 1)
        tg_format(name, tg_str(371, "%d photos"), photos.size());
    tg_plain_text<64> line;
    // Rounded to the nearest KB: 1535 bytes give 1, 1536 give 2.
    tg_format(line, "%s (%lu KB)", name, (bytes + 512) / 1024);
    return line;
}

}  // namespace

tg_gui_photos_answer tg_gui_window_send_photos_dialog(tg_gui_chat_window& window, std::span<const tg_gui_path> photos,
                                                      tg_gui_caption& caption)
{
    // It may stay open for long, and the program be killed meanwhile.
    tg_gui_draft_note(window.session);
    tg_keep_drafts(window.session);
    const bool are_several = photos.size() > 1;
    const tg_plain_text<64> prompt = describe(photos);
    tg_gui_box_dialog dialog{
        .title = are_several ? tg_str(932, "Send photos") : tg_str(933, "Send photo"),
        .prompt = prompt,
        .label = "Caption:",
        .buttons = {are_several ? tg_str(950, "Album") : tg_str(951, "Photo"),
                    are_several ? tg_str(952, "Files") : tg_str(953, "File"), tg_str(943, "Cancel")},
        .longest = tg_gui_caption::capacity(),
        .text = std::string(tg_gui_caption_in(window.state.composer).view())};
    const std::int32_t button = tg_gui_window_box_dialog(window, dialog);
    caption = dialog.text;
    // The cast needs 0 for Cancel, 1 for the first button and 2 for the second, the order of the
    // enum.
    return static_cast<tg_gui_photos_answer>(button);
}
