/*
 * Gathers several uploads into one album and sends them as a single message. Beginning an album
 * fills the session's album state with the open chat and topic; the uploads and the final send
 * then go through one helper, which needs that state and an idle transfer. So the calls come in
 * order: begin, the uploads one after another, the send, the end.
 */
#include "tg_album.hpp"

#include "tg_file_context.hpp"
#include "tg_outgoing_text.hpp"

namespace {

tg_upload_begun begin(tg_session& session, const char* path, tg_upload_kind kind, std::string_view caption = {},
                      std::span<const tg_named_person> named = {})
{
    if (!session.transfers.upload.album.in_use || tg_gui_session_transfer_busy(session))
        return tg_upload_begun::not_possible;
    // The context names the chat that is open now. The one in which the album was begun stays in
    // the album's own peer and topic.
    return tg_mtproto_upload_begin(session.transfers.upload, tg_gui_session_file_ctx(session, tg_file_direction::up),
                                   tg_prepare_text(session, std::string(caption), named), path, session.log, kind);
}

}  // namespace

bool tg_gui_session_batch_begin(tg_session& session)
{
    const tg_open_place& open = session.open;
    if (tg_gui_session_transfer_busy(session) || !open.is_chosen() || !open.chat.is_reachable())
        return false;
    // Replaces the whole record, so the count of an earlier album doesn't carry over.
    session.transfers.upload.album = {.in_use = true, .peer = open.chat, .topic = open.topic};
    return true;
}

tg_upload_begun tg_gui_session_transfer_start_batch_photo(tg_session& session, const char* path)
{
    return begin(session, path, tg_upload_kind::album_photo);
}

tg_upload_begun tg_gui_session_transfer_start_batch_doc(tg_session& session, const char* path)
{
    return begin(session, path, tg_upload_kind::album_file);
}

tg_upload_begun tg_gui_session_transfer_start_batch_file(tg_session& session, const char* path,
                                                         std::string_view caption)
{
    return begin(session, path, tg_upload_kind::captioned, caption);
}

std::uint32_t tg_gui_session_batch_photos(const tg_session& session)
{
    return session.transfers.upload.album.in_use ? session.transfers.upload.album.count : 0;
}

// Gives not_possible while the last upload still runs, so the caller has to wait for its end.
tg_upload_begun tg_gui_session_batch_send_album(tg_session& session, std::string_view caption,
                                                std::span<const tg_named_person> named)
{
    return begin(session, "", tg_upload_kind::album, caption, named);
}

void tg_gui_session_batch_end(tg_session& session)
{
    session.transfers.upload.album = {};
}
