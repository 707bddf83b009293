#include "tg_transfers.hpp"

#include <algorithm>

#include "tg_file.hpp"
#include "tg_file_context.hpp"
#include "tg_outgoing_text.hpp"
#include "tg_transfer_outage.hpp"

namespace {

constexpr std::uint32_t upload_part = 65536;

bool can_begin(const tg_session& session)
{
    return session.is_open && !tg_gui_session_transfer_busy(session);
}

tg_download_begun begin_download(tg_session& session, std::uint32_t message_id)
{
    if (!can_begin(session))
        return tg_download_begun::not_found;
    const tg_download_begun begun = tg_mtproto_download_begin(
        session.transfers.download, tg_gui_session_file_ctx(session, tg_file_direction::down), message_id, session.log);
    if (begun == tg_download_begun::started)
        session.transfers.fetched = {session.peer_in(session.open.chat),
                                     tg_mtproto_download_message_id(session.transfers.download)};
    return begun;
}

tg_upload_begun begin_upload(tg_session& session, const char* path, std::string_view caption,
                             std::span<const tg_named_person> named, tg_upload_kind kind)
{
    if (!can_begin(session) || !session.open.is_chosen())
        return tg_upload_begun::not_possible;
    return tg_mtproto_upload_begin(session.transfers.upload, tg_gui_session_file_ctx(session, tg_file_direction::up),
                                   tg_prepare_text(session, std::string(caption), named), path, session.log, kind);
}

// --- where files were saved ---

constexpr auto is_about(const tg_saved_file& wanted)
{
    return [&wanted](const tg_saved_file& each) { return each.is_about(wanted); };
}

void remember(tg_session& session, std::string_view path)
{
    constexpr std::size_t most_files = 48;
    tg_saved_file saved = session.transfers.fetched;
    const bool fits = path.size() <= saved.path.capacity() && path.find_first_of("\r\n") == path.npos;
    if (saved.message_id == 0 || path.empty() || !fits)
        return;
    saved.path = path;
    session.saved_files.change([saved](std::vector<tg_saved_file>& files) {
        std::erase_if(files, is_about(saved));
        // Whatever was there has been moved away.
        std::erase_if(files, [&saved](const tg_saved_file& each) {
            return tg_file_is_same(each.path.c_str(), saved.path.c_str());
        });
        files.push_back(saved);
        if (files.size() > most_files)
            files.erase(files.begin(), files.end() - most_files);
        return true;
    });
}

}  // namespace

tg_download_begun tg_gui_session_transfer_start_download(tg_session& session, std::uint32_t message_id)
{
    return message_id != 0 ? begin_download(session, message_id) : tg_download_begun::not_found;
}

tg_download_begun tg_gui_session_transfer_start_newest(tg_session& session)
{
    constexpr std::uint32_t newest = 0;
    return begin_download(session, newest);
}

tg_upload_begun tg_gui_session_transfer_start_upload(tg_session& session, const char* path, std::string_view caption,
                                                     std::span<const tg_named_person> named)
{
    return begin_upload(session, path, caption, named, tg_upload_kind::file);
}

tg_upload_begun tg_gui_session_transfer_start_photo(tg_session& session, const char* path, std::string_view caption,
                                                    std::span<const tg_named_person> named)
{
    return begin_upload(session, path, caption, named, tg_upload_kind::photo);
}

tg_transfer_way tg_gui_session_transfer_way(const tg_session& session)
{
    return tg_mtproto_upload_runs(session.transfers.upload)       ? tg_transfer_way::upload
           : tg_mtproto_download_runs(session.transfers.download) ? tg_transfer_way::download
                                                                  : tg_transfer_way::none;
}

bool tg_gui_session_transfer_busy(const tg_session& session)
{
    return tg_gui_session_transfer_way(session) != tg_transfer_way::none;
}

tg_transfer_step tg_gui_session_transfer_step(tg_session& session)
{
    // A window lives on between the steps, and its ticks find out when there is a link again.
    if (session.window != nullptr) {
        const bool has_link = session.link_failures == 0;
        tg_transfer_note_link(session.transfers.upload, has_link);
        tg_transfer_note_link(session.transfers.download, has_link);
    }
    return tg_mtproto_upload_runs(session.transfers.upload) ? tg_mtproto_upload_step(session.transfers.upload)
                                                            : tg_mtproto_download_step(session.transfers.download);
}

tg_transfer_progress tg_gui_session_transfer_progress(const tg_session& session)
{
    return tg_mtproto_upload_runs(session.transfers.upload) ? tg_mtproto_upload_progress(session.transfers.upload)
                                                            : tg_mtproto_download_progress(session.transfers.download);
}

std::uint32_t tg_gui_session_transfer_bytes(const tg_session& session)
{
    const std::uint32_t done = tg_gui_session_transfer_progress(session).done;
    return tg_mtproto_upload_runs(session.transfers.upload) ? done * upload_part : done;
}

void tg_gui_session_transfer_cancel(tg_session& session)
{
    if (tg_mtproto_upload_runs(session.transfers.upload))
        tg_mtproto_upload_cancel(session.transfers.upload);
    else
        tg_mtproto_download_cancel(session.transfers.download);
}

tg_ended_transfer tg_gui_session_transfer_end(tg_session& session)
{
    tg_ended_transfer end{.way = tg_gui_session_transfer_way(session)};
    if (end.way == tg_transfer_way::upload) {
        end.became_file = tg_mtproto_upload_became_file(session.transfers.upload);
        end.upload = tg_mtproto_upload_end(session.transfers.upload);
        // Its message is news for the chat list. What waits for its album has none yet.
        if (end.upload != tg_upload_result::sent)
            end.text = tg_mtproto_upload_failure_text();
        else if (session.transfers.upload.album.count == 0)
            session.read_again(tg_reading::missed);
    } else if (end.way == tg_transfer_way::download) {
        session.transfers.fetched.document_id = tg_mtproto_download_document_id(session.transfers.download);
        end.download = tg_mtproto_download_end(session.transfers.download, end.text);
        if (end.download == tg_download_result::complete)
            remember(session, end.text);
        session.transfers.fetched = {};
    }
    return end;
}

tg_plain_text<160> tg_gui_session_saved_path(tg_session& session, std::uint32_t message_id, std::uint64_t document_id)
{
    const tg_saved_file wanted(session.peer_in(session.open.chat), message_id);
    if (message_id == 0 || wanted.chat_id == 0)
        return {};
    auto& saved = session.saved_files;
    saved.load();
    const auto found = std::ranges::find_if(saved.entries(), is_about(wanted));
    if (found == saved.entries().end() || (found->document_id != 0 && found->document_id != document_id))
        return {};
    const tg_plain_text<160> path = found->path;
    if (tg_file_is_readable(path.c_str()))
        return path;
    saved.change([wanted](std::vector<tg_saved_file>& files) { return std::erase_if(files, is_about(wanted)) > 0; });
    return {};
}
