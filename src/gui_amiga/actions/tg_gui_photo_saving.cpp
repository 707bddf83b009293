/*
 * Saves a photo from the session's cache under a name the user picks, and waits for the photo
 * first when no readable copy is there. A save that has to wait is kept in window.transfer.saving
 * as photo id, use and last percentage. While that record is set, a second save is refused, and
 * tg_gui_window_continue_saving asks the session about the photo on each call. The record is
 * cleared when the photo is there and may be saved, when it can't be had, or when the user
 * cancels.
 */
#include "tg_gui_photo_saving.hpp"

#include <algorithm>

#include "tg_download_place.hpp"
#include "tg_file.hpp"
#include "tg_gui_file_requester.hpp"
#include "tg_gui_photo_file.hpp"
#include "tg_gui_requesters.hpp"
#include "tg_path.hpp"
#include "tg_photos.hpp"
#include "tg_platform.hpp"
#include "tg_transfers.hpp"

namespace {

constexpr tg_wording not_available{929, "That photo is not available now"};
constexpr tg_wording cancelled{344, "Photo save cancelled"};

// An empty path stands for a copy that isn't in the cache or can't be read;
// tg_gui_window_save_photo tests for it with empty().
tg_picture_path jpeg_of(std::uint64_t photo_id, tg_photo_use use)
{
    const tg_picture_path path = tg_gui_session_photo_cache_path(photo_id, use);
    return tg_file_is_readable(path.c_str()) ? path : tg_picture_path();
}

// --- the copy ---

bool copy_all(std::FILE* from, std::FILE* to)
{
    std::array<char, 8192> block;
    // fread gives 0 at the end of the file and after a read error alike, so the loop ends on both
    // and ferror tells them apart below. A photo of 20000 bytes passes as 8192, 8192 and 3616.
    while (const std::size_t length = std::fread(block.data(), 1, block.size(), from))
        if (std::fwrite(block.data(), 1, length, to) != length)
            return false;
    return std::ferror(from) == 0;
}

// An older file with the name stays as it is unless the new one is whole.
bool copy(const char* photo, const tg_gui_path& path)
{
    // When the user picks the cached photo itself as the target, there is nothing to do. Going on
    // would replace the very file that is being read.
    if (tg_file_is_same(photo, path.c_str()))
        return true;
    const tg_open_file from = tg_file_fopen_read(photo);
    if (from == nullptr)
        return false;
    const tg_gui_path drawer(tg_drawer_of(path));
    tg_file_arrival to;
    // The order of the chain matters: settle gives the file its final name, and is reached just
    // when the drawer could be opened and copy_all has returned true.
    return to.open(drawer.c_str()) && copy_all(from.get(), to.stream()) &&
           to.settle(path.c_str(), tg_file_taken::replaced) == tg_file_settled::yes;
}

bool may_replace(Window* asks, const tg_gui_path& path)
{
    // The buttons of a requester count from 1 at the left, and the rightmost one is 0: "Replace"
    // gives 1, "Cancel" gives 0.
    constexpr std::int32_t replace = 1;
    const bool is_there = tg_file_exists(path.c_str());
    // The question is put just when the file exists, as is_there stands before the && and cuts the
    // requester off otherwise.
    return tg_gui_photo_save_allowed(
        is_there, is_there && tg_gui_amiga_easyreq_args(asks, {tg_str(613, "Replace photo"),
                                                               tg_str(614, "That file already exists. Replace it?"),
                                                               tg_str(615, "Replace|Cancel")}) == replace);
}

// Asks where, and copies it there.
void save(tg_gui_chat_window& window, const char* photo, std::uint64_t photo_id)
{
    // The name comes from the photo file as well as its id. No name means that the format wasn't
    // recognised, and the save ends before any requester opens.
    const auto name = tg_gui_photo_default_filename(photo, photo_id);
    if (name.empty()) {
        window.say(345, "Could not read that photo's format");
        return;
    }
    const char* const drawer = tg_gui_session_download_dir();
    tg_file_make_drawer(drawer);
    tg_platform_ensure_drawer_icon(drawer);
    // Both the save requester and the question about replacing belong over the window the user is
    // looking at, which is the viewer's while that is active.
    Window* const asks = window.viewer.is_active() ? window.viewer.window() : window.window;
    constexpr tg_wording no_requester{346, "Could not open the save requester"};
    const std::optional<tg_gui_path> path = tg_gui_window_pick_new_file(window, {.title = {924, "Save photo as"},
                                                                                 .drawer = drawer,
                                                                                 .name = name.c_str(),
                                                                                 .pattern = "#?.(jpg|jpeg|png)",
                                                                                 .over = asks,
                                                                                 .no_requester = no_requester,
                                                                                 .bad_name = no_requester,
                                                                                 .cancelled = cancelled});
    // Nothing is said here, as the request above already carries the wordings for a requester that
    // doesn't open, a bad name and a cancel.
    if (!path)
        return;
    if (!may_replace(asks, *path))
        window.say(cancelled);
    else if (copy(photo, *path))
        window.say_with_path({382, "Saved: %.180s"}, *path);
    else
        window.say(347, "Could not save that photo");
}

// --- until it is there ---

void show_progress(tg_gui_chat_window& window)
{
    auto& saving = *window.transfer.saving;
    const auto progress = tg_gui_session_photo_fetch_progress(window.session, saving.photo_id, saving.use);
    // A total of 0 would be a division by zero below.
    if (!progress || progress->total == 0)
        return;
    // Multiplied in 64 bits, since done * 100 would pass 32 bits from about 43 million bytes on.
    // 300 of 1200 gives 25, and a done beyond the total is held at 100.
    const auto percent =
        static_cast<std::uint32_t>(std::min<std::uint64_t>(std::uint64_t{progress->done} * 100 / progress->total, 100));
    // exchange stores the new value and returns the old one, so the line is written just when the
    // number changes. The record starts with nullopt, which differs from 0, and so 0% is shown as
    // well.
    if (std::exchange(saving.percent, percent) != percent)
        window.say_progress({383, "Fetching photo... %lu%% (ESC cancels)"}, percent);
}

}  // namespace

void tg_gui_window_save_photo(tg_gui_chat_window& window, std::uint64_t photo_id)
{
    if (window.transfer.saving) {
        window.say(928, "A photo save is already running");
        return;
    }
    if (tg_gui_session_transfer_busy(window.session)) {
        window.say({137, "A transfer is already running"});
        return;
    }
    const tg_photo_use use = tg_gui_session_save_photo_kind(window.session, photo_id);
    // For the viewer's use, a transcript copy already in the cache is taken rather than waiting.
    // If that is missing too, the request below still asks for the viewer's.
    tg_picture_path photo = jpeg_of(photo_id, use);
    if (photo.empty() && use == tg_photo_use::viewer)
        photo = jpeg_of(photo_id, tg_photo_use::transcript);
    if (!photo.empty()) {
        save(window, photo.c_str(), photo_id);
    } else if (tg_gui_session_request_photo_jpeg(window.session, photo_id, use) == tg_photo_jpeg::not_possible) {
        window.say(not_available);
    } else {
        // Set for any answer but not_possible. Even a photo that is there by now is saved by the
        // next call of tg_gui_window_continue_saving.
        window.transfer.saving = {photo_id, use, std::nullopt};
        window.say(930, "Fetching photo... (ESC cancels)");
    }
}

void tg_gui_window_continue_saving(tg_gui_chat_window& window)
{
    if (!window.transfer.saving)
        return;
    // A copy, because the record is reset below while its id and use are still needed for the
    // save.
    const auto saving = *window.transfer.saving;
    switch (tg_gui_session_request_photo_jpeg(window.session, saving.photo_id, saving.use)) {
        case tg_photo_jpeg::coming:
            show_progress(window);
            return;
        case tg_photo_jpeg::there:
            // As long as the window may not ask, the record stays, and a later pass comes here
            // again.
            if (!window.may_ask())
                return;
            // Cleared before the requesters open, so a save that fails or is cancelled isn't tried
            // again on the next pass.
            window.transfer.saving.reset();
            save(window, tg_gui_session_photo_cache_path(saving.photo_id, saving.use).c_str(), saving.photo_id);
            break;
        case tg_photo_jpeg::not_possible:
            window.transfer.saving.reset();
            window.say(not_available);
            break;
    }
}

bool tg_gui_window_cancel_saving(tg_gui_chat_window& window)
{
    if (!window.transfer.saving)
        return false;
    // With the record gone, the next pass returns at once, and a new save may begin.
    window.transfer.saving.reset();
    window.say(cancelled);
    return true;
}
