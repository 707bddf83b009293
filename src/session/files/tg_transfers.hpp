// Files on their way, in either direction: one at a time, in short steps, so that a window can live in between.
//
//   if (tg_gui_session_transfer_start_photo(session, "boat.jpg", caption) == tg_upload_begun::started) {
//       while (tg_gui_session_transfer_step(session) == tg_transfer_step::more)
//           show(tg_gui_session_transfer_progress(session));
//       const tg_ended_transfer end = tg_gui_session_transfer_end(session);
//   }
#pragma once

#include "tg_download.hpp"
#include "tg_session.hpp"
#include "tg_upload.hpp"

// --- the beginning: none begins while another one runs. ---

// The file of a message in the open chat. `session.transfers.download.message` may know why it didn't begin.
[[nodiscard]] tg_download_begun tg_gui_session_transfer_start_download(tg_session& session, std::uint32_t message_id);
// The newest file there.
[[nodiscard]] tg_download_begun tg_gui_session_transfer_start_newest(tg_session& session);
// To the open chat. What can't be sent as a photo because it is too large goes as a file. The caption is in UTF-8,
// formatted as a message is, and mentions whom it names.
[[nodiscard]] tg_upload_begun tg_gui_session_transfer_start_upload(tg_session& session, const char* path,
                                                                   std::string_view caption,
                                                                   std::span<const tg_named_person> named = {});
[[nodiscard]] tg_upload_begun tg_gui_session_transfer_start_photo(tg_session& session, const char* path,
                                                                  std::string_view caption,
                                                                  std::span<const tg_named_person> named = {});
inline constexpr std::uint32_t tg_gui_session_upload_limit_mib = 250;

// --- on the way ---

enum class tg_transfer_way { none = 0, download = 1, upload = 2 };
tg_transfer_way tg_gui_session_transfer_way(const tg_session& session);
bool tg_gui_session_transfer_busy(const tg_session& session);
// Also `finished` for none at all.
tg_transfer_step tg_gui_session_transfer_step(tg_session& session);
// A download's in bytes, an upload's in parts.
tg_transfer_progress tg_gui_session_transfer_progress(const tg_session& session);
std::uint32_t tg_gui_session_transfer_bytes(const tg_session& session);
// The next step is the last one then, and the transfer ends as any other.
void tg_gui_session_transfer_cancel(tg_session& session);

// --- the end ---

struct tg_ended_transfer {
    tg_transfer_way way = tg_transfer_way::none;
    tg_download_result download = tg_download_result::failed;
    tg_upload_result upload = tg_upload_result::failed;
    bool became_file = false;  // a photo that was too large for one
    // Where the file is, or why it couldn't be fetched or sent. May be empty in that case.
    tg_download_text text = {};
};
// Also ends one that isn't finished, and then nothing stays of it.
tg_ended_transfer tg_gui_session_transfer_end(tg_session& session);

// Where the document of a message in the open chat was saved; empty when it isn't there any more.
tg_plain_text<160> tg_gui_session_saved_path(tg_session& session, std::uint32_t message_id, std::uint64_t document_id);
