// Sending a file: in parts, eight of them on their way at once. An upload runs in steps, so that a
// window can live in between.
//
//   tg_upload upload;
//   if (tg_mtproto_upload_begin(upload, target, caption, path, log, tg_upload_kind::photo) == tg_upload_begun::started)
//   {
//       while (tg_mtproto_upload_step(upload) == tg_transfer_step::more)
//           ...
//       const tg_upload_result result = tg_mtproto_upload_end(upload);
//   }
#pragma once

#include <array>
#include <cstdint>
#include <cstdio>
#include <memory>

#include "tg_media.hpp"
#include "tg_op_context.hpp"
#include "tg_peer.hpp"
#include "tg_send_requests.hpp"
#include "tg_transfer.hpp"

// The album that is being put together: each file is uploaded by itself, and one message shows all
// of them.
struct tg_upload_batch {
    bool in_use = false;
    tg_input_peer peer;
    std::uint32_t topic = 0;
    std::uint32_t count = 0;
    std::array<tg_uploaded_media, 10> items{};
};

struct tg_upload_state;
struct tg_upload {
    tg_upload();
    ~tg_upload();

    std::unique_ptr<tg_upload_state> running;  // null when none is
    tg_upload_batch album;
};

enum class tg_upload_kind {
    file = 0,
    photo = 1,
    album_photo = 2,  // added to the album
    captioned = 3,    // a file of its own to the album's chat
    album_file = 4,   // added to the album
    album = 5         // the message with all that was added, and no file of its own
};

// The numbers are the console's and the window's, which have a text for each.
enum class tg_upload_begun {
    started = 0,
    not_possible = 1,  // another one runs, or there is nobody or no album to send it to
    too_large = 2,
    unreadable = 3,
    caption_too_long = 4,
    empty = 5,
    photo_refused = 7  // `tg_mtproto_query_fail` says why
};
enum class tg_upload_result {
    sent = 0,
    failed = 1,
    unconfirmed = 3,  // it may be in the chat
    cancelled = 6
};

[[nodiscard]] tg_upload_begun tg_mtproto_upload_begin(tg_upload& upload, const tg_mtproto_op_context& target,
                                                      const tg_outgoing_text& caption, const char* path, std::FILE* log,
                                                      tg_upload_kind kind);
tg_transfer_step tg_mtproto_upload_step(tg_upload& upload);
// The next step is the last one then.
void tg_mtproto_upload_cancel(tg_upload& upload);
// Also ends one that isn't finished.
tg_upload_result tg_mtproto_upload_end(tg_upload& upload);
bool tg_mtproto_upload_runs(const tg_upload& upload);
// Whether the running one was to be a photo, and is too large for one.
bool tg_mtproto_upload_became_file(const tg_upload& upload);
// Of the running one, in parts.
tg_transfer_progress tg_mtproto_upload_progress(const tg_upload& upload);
// All steps in one call, and the end.
tg_upload_result tg_mtproto_file_send(tg_upload& upload, const tg_transfer_watcher& watcher);

// Reasons in `tg_mtproto_query_fail` that aren't the service's.
inline constexpr std::string_view tg_upload_caption_too_long = "MEDIA_CAPTION_TOO_LONG";
inline constexpr std::string_view tg_upload_file_changed = "FILE_CHANGED";
inline constexpr std::string_view tg_upload_not_confirmed = "not confirmed";
// Why the last upload failed, in words for the user.
const char* tg_mtproto_upload_failure_text();
