// Several files in one message: each is uploaded by itself, as any other transfer, and then they go out together.
// An album goes to the chat and the topic in which it was begun.
#pragma once

#include "tg_transfers.hpp"

[[nodiscard]] bool tg_gui_session_batch_begin(tg_session& session);
// Ten at most.
[[nodiscard]] tg_upload_begun tg_gui_session_transfer_start_batch_photo(tg_session& session, const char* path);
[[nodiscard]] tg_upload_begun tg_gui_session_transfer_start_batch_doc(tg_session& session, const char* path);
// To the same chat, as a message of its own.
[[nodiscard]] tg_upload_begun tg_gui_session_transfer_start_batch_file(tg_session& session, const char* path,
                                                                       std::string_view caption);
// How many are ready to go.
std::uint32_t tg_gui_session_batch_photos(const tg_session& session);
// Their message is the next transfer. Those that are uploaded after it make another album.
[[nodiscard]] tg_upload_begun tg_gui_session_batch_send_album(tg_session& session, std::string_view caption,
                                                              std::span<const tg_named_person> named = {});
void tg_gui_session_batch_end(tg_session& session);
