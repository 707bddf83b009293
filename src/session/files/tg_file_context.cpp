/*
 * Chooses the connection for a file transfer. The result is a copy of the session's target for the
 * open chat, to which a separate file connection is attached when one is open or can be opened.
 * Uploads and downloads have a connection each but share the media address and the pause after a
 * failure. The address is asked for when first needed and kept until the connections are closed.
 */
#include "tg_file_context.hpp"

#include "tg_account_requests.hpp"
#include "tg_log.hpp"
#include "tg_mtproto_quiet_stream.hpp"

namespace {

constexpr std::int64_t pause_after_failure = 60;

const tg_media_address& media_address(tg_session& session)
{
    static constexpr tg_media_address unknown;
    std::optional<tg_media_address>& known = session.transfers.address;
    if (known)
        return *known;
    tg_mtproto_rpc_result answer;
    tg_media_address address;
    if (session.ask(answer, "help.getConfig", tg_mtproto_build_help_get_config) != tg_outcome::answered) {
        session.transfers.address_pause.start(pause_after_failure);
        // Not kept, unlike an answer that can't be parsed: that one is stored as an empty address
        // and not asked for again.
        return unknown;
    }
    if (tg_mtproto_parse_media_address(answer, session.target.dc(), address) != tg_mtproto_tl_status::ok)
        address = {};
    return known.emplace(address);
}

bool open(tg_session& session, tg_file_connection& files)
{
    const tg_session_transfers& transfers = session.transfers;
    // One unwanted connection rules out both directions, even where the other is still connected.
    if (transfers.uploads.context.is_unwanted || transfers.downloads.context.is_unwanted)
        return false;
    // Comes before the pause, which holds back only new connections; an open one stays in use.
    if (files.context.connected)
        return true;
    if (transfers.address_pause.runs())
        return false;
    const tg_media_address& address = media_address(session);
    if (address.host.empty())
        return false;
    files.target = session.target;
    files.target.host = address.host;
    files.target.port = address.port;
    // The target points into its own tg_file_connection, so that object has to stay where it is.
    files.target.context = &files.context;
    files.target.only_files = true;
    const tg_mtproto_quiet_stream quiet(session.log);
    if (tg_mtproto_ensure_saved_auth_context(files.target, {quiet, "mtproto file-channel"}) ==
        tg_mtproto_open_status::open)
        return true;
    session.transfers.address_pause.start(pause_after_failure);
    return false;
}

}  // namespace

tg_mtproto_op_context tg_gui_session_file_ctx(tg_session& session, tg_file_direction direction)
{
    tg_session_transfers& transfers = session.transfers;
    tg_file_connection& files = direction == tg_file_direction::up ? transfers.uploads : transfers.downloads;
    tg_mtproto_op_context target = session.target;
    target.peer = session.open.chat;
    target.topic = session.open.topic;
    const bool was_open = files.context.connected;
    if (open(session, files))
        target.files = &files.target;
    if (target.files == nullptr)
        tg_gui_log("file-ctx: open failed, falling back to live session");
    else if (!was_open)
        tg_gui_log("file-ctx: own socket open");
    return target;
}

void tg_leave_file_address(tg_session& session)
{
    tg_mtproto_close_auth_context(session.transfers.downloads.context);
    // Without the pause, the next file_ctx for a download would open the same connection again at
    // once.
    session.transfers.address_pause.start(pause_after_failure);
}

bool tg_is_foreign(const tg_session& session, std::uint32_t dc)
{
    const std::uint32_t home = session.target.dc();
    // Zero on either side means that the data centre isn't known, and counts as not foreign. With
    // home 2, a file at 4 is foreign, and one at 0 is not.
    return home != 0 && dc != 0 && dc != home;
}

void tg_close_file_connections(tg_session& session)
{
    for (tg_file_connection* const files : {&session.transfers.uploads, &session.transfers.downloads}) {
        tg_mtproto_clear_auth_context(files->context);
        // Lifts the bar that open() checks, so file connections can be tried again afterwards.
        files->context.is_unwanted = false;
    }
    session.transfers.address.reset();
    session.transfers.address_pause.stop();
}
