#include "tg_account_files.hpp"
#include "tg_album.hpp"
#include "tg_avatar_store.hpp"
#include "tg_chat_reading.hpp"
#include "tg_file_context.hpp"
#include "tg_foreign_channel.hpp"
#include "tg_known_chats.hpp"
#include "tg_log.hpp"
#include "tg_log_out.hpp"
#include "tg_mtproto_saved_query.hpp"
#include "tg_photos.hpp"
#include "tg_presence.hpp"
#include "tg_saving_drafts.hpp"
#include "tg_session_drafts.hpp"
#include "tg_session_life.hpp"
#include "tg_transfers.hpp"

namespace {

// The user has closed the window, and waits for the program's end.
constexpr std::uint32_t patience_at_end = 2;

// What stands unsent in the composer is kept as the chat's draft. The link may be back before any poll has found out.
void leave_chat(tg_session& session, bool leaves_drawer = false)
{
    tg_gui_draft_leave(session);
    const tg_session_step step(session, patience_at_end);
    tg_gui_session_save_all_drafts(session, leaves_drawer);
}

void disconnect(tg_session& session)
{
    tg_gui_log("close: closing context");
    tg_gui_photo_queue_reset(session);
    tg_gui_session_transfer_end(session);
    tg_gui_session_batch_end(session);
    tg_close_file_connections(session);
    tg_mtproto_close_auth_context(session.context);
    tg_gui_session_close_foreign_channel();
    session.avatars.waiting_dc = 0;
    tg_gui_log("close: context closed");
}

}  // namespace

void tg_gui_session_leave_window(tg_session& session)
{
    const tg_session_step step(session, patience_at_end);
    if (!session.is_logged_out && session.link_failures == 0 && tg_gui_session_presence_online(session))
        (void)tg_gui_session_presence(session, false);
}

void tg_gui_session_close(tg_session& session)
{
    if (session.is_open && !session.is_logged_out)
        leave_chat(session);
    if (!session.is_logged_out && tg_mtproto_login_in_file() == tg_login_in_file::own) {
        const tg_session_step step(session, patience_at_end);
        tg_change_numbers(session);
        tg_save_unread(session);
        tg_mtproto_avatar_store_save();
        session.last_messages.save(tg_gui_session_load_known(session));
    }
    if (session.is_open)
        disconnect(session);
    session.is_open = false;
    session.listen(nullptr);
    session.chats.shows_topics = false;
    session.count_link(true);
    const bool leaves_drawer = session.is_logged_out && tg_mtproto_login_in_file() != tg_login_in_file::anothers;
    tg_leave_account();
    session.forget<tg_opening_memory>();
    session.forget<tg_place_memory>();
    if (leaves_drawer)
        tg_mtproto_logout_remove_files(session.files.auth, session.files.peer_cache);
}

bool tg_gui_session_log_out(tg_session& session)
{
    if (!session.is_open)
        return session.is_logged_out;
    leave_chat(session, true);
    if (tg_mtproto_log_out_on_context(session.target, session.log))
        session.is_logged_out = true;
    return session.is_logged_out;
}

void tg_gui_session_log_out_local(tg_session& session)
{
    session.is_logged_out = true;
    tg_gui_log("logout: on this computer only, Telegram not reached");
}

std::string_view tg_gui_session_closed_reason()
{
    return tg_gui_closed_reason;
}

bool tg_gui_session_closed_put_aside(const tg_session& session)
{
    const std::string_view path = session.files.auth;
    if (tg_gui_closed_reason.empty() || tg_gui_closed_auth_file != path)
        return false;
    // No other program logs in meanwhile.
    const tg_file_replacement turn = tg_file_fopen_replace(session.files.auth, tg_file_access::owner);
    const bool is_useless =
        tg_gui_closed_reason != tg_mtproto_login_removed && tg_mtproto_login_in_file() == tg_login_in_file::own;
    if (turn && !is_useless)
        return true;
    const tg_plain_text<160> aside = tg_closed_auth_file(session.files.auth);
    if (!turn || aside == path || !tg_file_move(session.files.auth, aside.c_str()))
        return false;
    tg_gui_log("session: auth file put aside");
    return true;
}
