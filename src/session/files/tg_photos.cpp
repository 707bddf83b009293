/*
 * Answers the window when it wants a photo: the picture is here, a tiny one stands for it, or it
 * has to be fetched. Photos that were met are kept in `seen`, and only these can be queued,
 * because an id alone doesn't tell where a photo lies. A missing one gets a size for its use and
 * goes into the queue, which the photo step works off. A failed decoding comes back here, rules
 * out the size and queues a smaller one. While the cache is being cleared, `is_paused` holds up
 * the fetching.
 */
#include "tg_photos.hpp"

#include "tg_avatar.hpp"
#include "tg_file.hpp"
#include "tg_log.hpp"
#include "tg_photo_queue.hpp"
#include "tg_photo_sizes.hpp"

namespace {

bool has_jpeg(std::uint64_t photo_id, tg_photo_use use)
{
    return tg_file_is_readable(tg_gui_session_photo_cache_path(photo_id, use).c_str());
}

bool has_picture(std::uint64_t photo_id, tg_photo_use use)
{
    // A decoded picture is enough to show, even when the file it was made from is gone. Id 0 means
    // no photo.
    return photo_id != 0 && (has_jpeg(photo_id, use) ||
                             tg_file_is_readable(tg_gui_session_photo_canonical_cache_path(photo_id, use).c_str()));
}

// The tiny picture that comes with the photo is there before the photo. Not before somebody looks, since a chat full
// of photos would open slowly.
void tg_gui_photo_store_stripped(tg_session& session, const tg_photo_ref& photo)
{
    const tg_picture_path path = tg_gui_session_photo_thumb_cache_path(photo.id);
    std::array<std::uint8_t, 900> room;
    // The path is empty for no photo. A preview that is there already isn't written again, so
    // repeated paints cost only this look.
    if (path.empty() || photo.stripped.empty() || tg_file_is_readable(path.c_str()))
        return;
    const tg_bytes_in jpeg = tg_avatar_expand_stripped(photo.stripped, room);
    if (jpeg.empty())
        return;
    tg_file_make_own_drawer("photos");
    tg_file_replacement file = tg_file_fopen_replace(path.c_str());
    // The order matters: the commit is tried only when all bytes have been written, so a short
    // write doesn't replace anything.
    if (!file || std::fwrite(jpeg.data(), 1, jpeg.size(), file.stream()) != jpeg.size() ||
        file.commit() != tg_file_status::ok)
        tg_gui_log("photo: stripped preview cache write failed");
    session.front.on_photo_file(path.c_str());
}

void want(tg_session& session, const tg_photo_ref& photo, tg_photo_use use)
{
    // Comes before the checks, so that even a photo that can't be fetched, or not now, gets its
    // preview.
    tg_gui_photo_store_stripped(session, photo);
    if (!photo.usable || session.photos.is_paused)
        return;
    if (const std::optional<tg_wanted_photo> wanted = tg_gui_photo_prepare_queue_entry(session.photos, photo, use))
        tg_gui_photo_queue_insert(session, *wanted, tg_decoded_picture::is_enough);
}

// Of those that nobody opened.
void stop_inline(tg_session& session)
{
    tg_session_photos& photos = session.photos;
    std::erase_if(photos.wanted, [](const tg_wanted_photo& each) { return each.use == tg_photo_use::transcript; });
    // What has arrived of it is given up; a later wish starts again at the first byte.
    if (photos.fetch && photos.fetch->wanted.use == tg_photo_use::transcript)
        photos.fetch.reset();
}

tg_photo_size size_in_viewer(const tg_session& session, const tg_photo_ref& photo)
{
    // Only the large viewer asks for the largest size, and progressive ones don't count for it.
    // Without one it falls back on the usual viewer's size.
    const tg_photo_size* const largest =
        session.wishes.full_size_photos ? tg_gui_photo_largest_variant(photo, tg_progressive_sizes::left_out) : nullptr;
    if (largest != nullptr)
        return *largest;
    return photo.full_usable ? photo.full : photo.display;
}

// Which size the file held that couldn't be decoded; empty for one from an earlier run.
tg_utf8_text<8> take_cached_type(tg_session_photos& photos, const tg_photo_file& file)
{
    const tg_photo_variant* const cached = photos.cached.find(file);
    if (cached == nullptr)
        return {};
    // Copied before the next line, which notes the same file anew and may overwrite what `cached`
    // points to. The empty type noted there keeps a second report from blaming this size again.
    const tg_utf8_text<8> type = cached->type;
    photos.cached.note({file});
    return type;
}

}  // namespace

// --- what the session has seen ---

void tg_gui_photo_catalog_offer(tg_session& session, const tg_photo_ref& photo)
{
    if (photo.id != 0)
        session.photos.seen.note(photo);
}

void tg_gui_photo_meet(tg_session& session, const tg_photo_ref& photo, std::optional<tg_message_picture>& picture)
{
    if (!picture)
        return;
    picture->ready = tg_gui_photo_is_here(photo.id);
    // With neither a file nor a size to fetch, the message shows no picture at all. The photo may
    // still be noted below, since another use can have a size of its own.
    if (!picture->ready && !tg_gui_photo_prepare_queue_entry(session.photos, photo, tg_photo_use::transcript))
        picture.reset();
    if (photo.usable)
        tg_gui_photo_catalog_offer(session, photo);
}

bool tg_gui_photo_is_here(std::uint64_t photo_id)
{
    return photo_id != 0 && has_jpeg(photo_id, tg_photo_use::transcript);
}

void tg_gui_photo_queue_reset(tg_session& session)
{
    // Everything goes at once: the fetch, the queue, the photos seen, the failures and also a
    // pause.
    session.photos = {};
}

void tg_gui_photo_leave_place(tg_session& session)
{
    // Photos that the user opened stay in the queue and go on. Forgetting the failures lets the
    // others be tried again without waiting for their pause to end.
    stop_inline(session);
    session.photos.failed.clear();
    session.photos.expired = 0;
}

// --- what the window wants ---

tg_photo_there tg_gui_session_request_inline_photo(tg_session& session, std::uint64_t photo_id)
{
    if (!session.wishes.inline_photos)
        return tg_photo_there::nothing;
    if (has_picture(photo_id, tg_photo_use::transcript))
        return tg_photo_there::photo;
    if (const tg_photo_ref* const photo = session.photos.seen.find(photo_id))
        want(session, *photo, tg_photo_use::transcript);
    // Has to be looked up after want(), which may just have written the preview.
    return photo_id != 0 && tg_file_is_readable(tg_gui_session_photo_thumb_cache_path(photo_id).c_str())
               ? tg_photo_there::thumbnail
               : tg_photo_there::nothing;
}

tg_viewer_photo tg_gui_session_request_viewer_photo(tg_session& session, std::uint64_t photo_id)
{
    const tg_photo_use use = tg_gui_session_viewer_photo_kind(session);
    const bool is_here = has_picture(photo_id, use);
    const tg_photo_ref* const photo = session.photos.seen.find(photo_id);
    // Without an entry in `seen` the photo can't be fetched and its sides aren't known, but a
    // picture from before can still be shown.
    if (photo == nullptr)
        return {.is_known = is_here, .is_here = is_here};
    if (!is_here)
        want(session, *photo, use);
    const tg_photo_size size = size_in_viewer(session, *photo);
    return {true, is_here, size.width, size.height};
}

tg_photo_use tg_gui_session_viewer_photo_kind(const tg_session& session)
{
    return session.wishes.full_size_photos ? tg_photo_use::large_viewer : tg_photo_use::viewer;
}

tg_photo_jpeg tg_gui_session_request_photo_jpeg(tg_session& session, std::uint64_t photo_id, tg_photo_use use)
{
    // The caller needs the file itself, so a decoded picture doesn't count, here or in the queue
    // below.
    if (photo_id != 0 && has_jpeg(photo_id, use))
        return tg_photo_jpeg::there;
    // Asked before the queue, so that a photo on its way keeps its place. One whose reference
    // expired counts as coming too, although nothing is queued for it at this point.
    if (tg_gui_session_photo_fetch_progress(session, photo_id, use) ||
        (photo_id != 0 && session.photos.expired == photo_id))
        return tg_photo_jpeg::coming;
    const tg_photo_ref* const photo = session.photos.is_paused ? nullptr : session.photos.seen.find(photo_id);
    const std::optional<tg_wanted_photo> wanted =
        photo != nullptr ? tg_gui_photo_prepare_queue_entry(session.photos, *photo, use) : std::nullopt;
    return wanted && tg_gui_photo_queue_insert(session, *wanted, tg_decoded_picture::is_not_enough)
               ? tg_photo_jpeg::coming
               : tg_photo_jpeg::not_possible;
}

tg_photo_use tg_gui_session_save_photo_kind(const tg_session& session, std::uint64_t photo_id)
{
    const tg_photo_use shown = tg_gui_session_viewer_photo_kind(session);
    const tg_photo_ref* const photo = session.photos.seen.find(photo_id);
    if (photo == nullptr)
        return photo_id != 0 && has_jpeg(photo_id, tg_photo_use::saving) ? tg_photo_use::saving : shown;
    // A file can be of use to other programs, whatever this one makes of it.
    tg_wanted_photo in_viewer{*photo, shown};
    // tg_is_undecodable() tests `display`, so the size that the viewer would show has to be put
    // there first.
    in_viewer.photo.display = size_in_viewer(session, *photo);
    if (tg_is_undecodable(session.photos, in_viewer))
        return tg_photo_use::saving;
    if (!session.wishes.full_size_photos)
        return shown;
    const tg_photo_size* const largest = tg_gui_photo_largest_variant(*photo, tg_progressive_sizes::taken);
    const tg_photo_size* const decodable = tg_gui_photo_largest_variant(*photo, tg_progressive_sizes::left_out);
    // When the largest size of all is also the largest that isn't progressive, the viewer's file
    // serves for saving and no second fetch is needed. With a progressive 2560 and a plain 1280
    // the two differ, and saving gets a file of its own.
    const bool is_same = largest != nullptr && decodable != nullptr && largest->type == decodable->type;
    return is_same ? tg_photo_use::large_viewer : tg_photo_use::saving;
}

void tg_gui_session_photo_decode_failed(tg_session& session, std::uint64_t photo_id, tg_photo_use use)
{
    if (photo_id == 0)
        return;
    tg_session_photos& photos = session.photos;
    const tg_picture_path path = tg_gui_session_photo_cache_path(photo_id, use);
    // The file must go before the queue is asked, which refuses a photo whose file is there.
    tg_file_remove(path.c_str());
    session.front.on_photo_file(path.c_str());

    const tg_photo_file file{photo_id, use};
    const tg_photo_variant failed{file, take_cached_type(photos, file)};
    // Without a type nobody knows which size the old file held. None is ruled out then, and the
    // same size may be fetched afresh.
    if (!failed.type.empty())
        photos.undecodable.note(failed);
    const tg_photo_ref* const photo = session.photos.seen.find(photo_id);
    // Chosen only after the failed size was noted, or the same one would come out again.
    const std::optional<tg_wanted_photo> next =
        photo != nullptr && photo->usable ? tg_gui_photo_prepare_queue_entry(photos, *photo, use) : std::nullopt;
    if (next && tg_gui_photo_queue_insert(session, *next, tg_decoded_picture::is_enough))
        tg_gui_log(failed.type.empty() ? "photo: old cache rejected; retry %s" : "photo: decode reject; fallback %s",
                   next->photo.display.type);
    else
        tg_gui_log("photo: decode reject; baseline sizes exhausted");
}

// --- on the way ---

bool tg_gui_session_photo_pending(const tg_session& session)
{
    const tg_session_photos& photos = session.photos;
    // During a pause nothing counts as pending, even if something is queued, because the photo
    // step does nothing then.
    return !photos.is_paused && (photos.fetch || !photos.wanted.empty());
}

std::optional<tg_transfer_progress> tg_gui_session_photo_fetch_progress(const tg_session& session,
                                                                        std::uint64_t photo_id, tg_photo_use use)
{
    const tg_session_photos& photos = session.photos;
    const tg_photo_file file{photo_id, use};
    // `display` holds the chosen size, so both numbers belong to the same file: after two parts of
    // a photo with 150000 bytes it is 131072 of 150000. One that still waits has 0.
    if (photos.fetch && photos.fetch->wanted.file() == file)
        return tg_transfer_progress{photos.fetch->done, photos.fetch->wanted.photo.display.bytes};
    for (const tg_wanted_photo& wanted : photos.wanted)
        if (wanted.file() == file)
            return tg_transfer_progress{0, wanted.photo.display.bytes};
    return std::nullopt;
}

// --- options ---

void tg_gui_session_set_inline_photos(tg_session& session, bool on)
{
    session.wishes.inline_photos = on;
    if (!on)
        stop_inline(session);
}

void tg_gui_session_set_photo_full_size(tg_session& session, bool on)
{
    // Wishes in the queue keep the use they were made for; the next request from the viewer takes
    // the new one.
    session.wishes.full_size_photos = on;
}

void tg_gui_session_photo_cache_clear_prepare(tg_session& session)
{
    tg_session_photos& photos = session.photos;
    // Ends the fetch before the files are cleared. tg_gui_session_photo_cache_clear_finish() has
    // to follow, or no photo is fetched any more.
    photos.fetch.reset();
    photos.is_paused = true;
    photos.wanted.clear();
    photos.undecodable.clear();
    // These types describe files that are about to go. `seen` stays, so that the photos can be
    // asked for again afterwards.
    photos.cached.clear();
}

void tg_gui_session_photo_cache_clear_finish(tg_session& session)
{
    session.photos.is_paused = false;
}
