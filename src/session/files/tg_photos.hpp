// Photos of messages, fetched into the drawer "photos" one request at a time. The window asks for what it paints,
// lets a step happen now and then, and decodes the files.
#pragma once

#include "tg_message_extras.hpp"
#include "tg_photo_files.hpp"
#include "tg_session.hpp"
#include "tg_transfer.hpp"

// --- what the session has seen ---

// Every photo that the window shows.
void tg_gui_photo_catalog_offer(tg_session& session, const tg_photo_ref& photo);
// The same for the photo of a message on its way to the window, which learns whether the picture is there. One that
// can't be fetched isn't shown.
void tg_gui_photo_meet(tg_session& session, const tg_photo_ref& photo, std::optional<tg_message_picture>& picture);
bool tg_gui_photo_is_here(std::uint64_t photo_id);
// The session ends.
void tg_gui_photo_queue_reset(tg_session& session);
// Another chat opens: what was wanted only to show this one isn't wanted any more. What the user asked for is.
void tg_gui_photo_leave_place(tg_session& session);

// --- what the window wants; it comes with one of the next steps ---

enum class tg_photo_there { nothing = 0, thumbnail = 1, photo = 2 };
tg_photo_there tg_gui_session_request_inline_photo(tg_session& session, std::uint64_t photo_id);

struct tg_viewer_photo {
    bool is_known = false;
    bool is_here = false;  // its file, or a decoded one
    // Of the size that will be there; 0 for one that was fetched some other day.
    std::uint32_t width = 0;
    std::uint32_t height = 0;
};
tg_viewer_photo tg_gui_session_request_viewer_photo(tg_session& session, std::uint64_t photo_id);
tg_photo_use tg_gui_session_viewer_photo_kind(const tg_session& session);

// The JPEG file itself, to save it.
enum class tg_photo_jpeg { not_possible = 0, coming = 1, there = 2 };
tg_photo_jpeg tg_gui_session_request_photo_jpeg(tg_session& session, std::uint64_t photo_id, tg_photo_use use);
tg_photo_use tg_gui_session_save_photo_kind(const tg_session& session, std::uint64_t photo_id);

// The window couldn't decode the file: a smaller size follows, if there is one.
void tg_gui_session_photo_decode_failed(tg_session& session, std::uint64_t photo_id,
                                        tg_photo_use use = tg_photo_use::transcript);

// --- on the way ---

// True when a photo has become ready, and the window had better paint.
bool tg_gui_session_photo_step(tg_session& session);
bool tg_gui_session_photo_pending(const tg_session& session);
// In bytes; nothing for one that nobody waits for.
std::optional<tg_transfer_progress> tg_gui_session_photo_fetch_progress(const tg_session& session,
                                                                        std::uint64_t photo_id, tg_photo_use use);

// --- options ---

void tg_gui_session_set_inline_photos(tg_session& session, bool on);
void tg_gui_session_set_photo_full_size(tg_session& session, bool on);

// Between these two the window removes the files.
void tg_gui_session_photo_cache_clear_prepare(tg_session& session);
void tg_gui_session_photo_cache_clear_finish(tg_session& session);
