#include "tg_album.hpp"

#include "tg_ask.hpp"
#include "tg_file_context.hpp"
#include "tg_log.hpp"
#include "tg_send_requests.hpp"
#include "tg_session_drafts.hpp"

namespace {

tg_upload_begun begin(tg_session& session, const char* path, std::string_view caption, tg_upload_kind kind)
{
    if (!session.is_open || !session.transfers.upload.album.in_use || tg_gui_session_transfer_busy(session))
        return tg_upload_begun::not_possible;
    return tg_mtproto_upload_begin(session.transfers.upload, tg_gui_session_file_ctx(session, tg_file_direction::up),
                                   session.utf8_of_typed(caption), path, session.log, kind);
}

tg_upload_result send(tg_session& session, const tg_upload_caption& caption)
{
    std::array<std::uint64_t, std::tuple_size_v<decltype(tg_upload_batch::items)>> random_ids;
    std::ranges::generate(random_ids, tg_random_id);
    const tg_media_target target{session.transfers.upload.album.peer, session.transfers.upload.album.topic, caption};
    tg_mtproto_rpc_result answer;
    const tg_outcome outcome =
        session.ask(answer, "sendMultiMedia", tg_mtproto_build_messages_send_multi_media, target,
                    std::span<const tg_uploaded_media>(session.transfers.upload.album.items)
                        .first(session.transfers.upload.album.count),
                    std::span<const std::uint64_t>(random_ids).first(session.transfers.upload.album.count));
    if (outcome == tg_outcome::no_answer) {
        tg_mtproto_query_fail = tg_upload_not_confirmed;
        return tg_upload_result::unconfirmed;
    }
    return outcome == tg_outcome::answered ? tg_upload_result::sent : tg_upload_result::failed;
}

}  // namespace

bool tg_gui_session_batch_begin(tg_session& session)
{
    const tg_open_place& open = session.open;
    if (!session.is_open || tg_gui_session_transfer_busy(session) || !tg_gui_session_can_write(session) ||
        !open.chat.is_reachable())
        return false;
    session.transfers.upload.album = {.in_use = true, .peer = open.chat, .topic = open.topic};
    return true;
}

tg_upload_begun tg_gui_session_transfer_start_batch_photo(tg_session& session, const char* path)
{
    return begin(session, path, {}, tg_upload_kind::album_photo);
}

tg_upload_begun tg_gui_session_transfer_start_batch_doc(tg_session& session, const char* path)
{
    return begin(session, path, {}, tg_upload_kind::album_file);
}

tg_upload_begun tg_gui_session_transfer_start_batch_file(tg_session& session, const char* path,
                                                         std::string_view caption)
{
    return begin(session, path, caption, tg_upload_kind::captioned);
}

std::uint32_t tg_gui_session_batch_photos(const tg_session& session)
{
    return session.transfers.upload.album.in_use ? session.transfers.upload.album.count : 0;
}

tg_upload_result tg_gui_session_batch_send_album(tg_session& session, std::string_view caption)
{
    if (!session.is_open || tg_gui_session_transfer_busy(session) || tg_gui_session_batch_photos(session) == 0)
        return tg_upload_result::failed;
    tg_mtproto_query_fail.clear();
    const std::optional<tg_upload_caption> below = tg_mtproto_upload_caption(session.utf8_of_typed(caption));
    if (!below)
        tg_mtproto_query_fail = tg_upload_caption_too_long;
    const tg_upload_result result = below ? send(session, *below) : tg_upload_result::failed;
    tg_gui_log("album: send rc=%d, photos %u (%.40s)", static_cast<int>(result), session.transfers.upload.album.count,
               tg_mtproto_query_fail);
    session.transfers.upload.album.count = 0;
    return result;
}

void tg_gui_session_batch_end(tg_session& session)
{
    session.transfers.upload.album = {};
}
