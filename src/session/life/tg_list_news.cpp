#include "tg_list_news.hpp"

#include "tg_account_files.hpp"
#include "tg_account_requests.hpp"
#include "tg_chat_archive.hpp"
#include "tg_chat_folders.hpp"
#include "tg_chat_leaving.hpp"
#include "tg_chat_list.hpp"
#include "tg_chat_marks.hpp"
#include "tg_chat_pins.hpp"
#include "tg_chat_reading.hpp"
#include "tg_log.hpp"
#include "tg_open_chat.hpp"
#include "tg_saving_drafts.hpp"
#include "tg_session_dialog.hpp"
#include "tg_session_life.hpp"

namespace {

// --- lists that Telegram keeps ---

struct kept_list {
    tg_reading what;
    tg_outcome (*fetch)(tg_session& session);
};
constexpr std::array kept_lists{
    kept_list{tg_reading::pins, tg_gui_session_fetch_pins},
    kept_list{tg_reading::marks, tg_gui_session_fetch_marks},
    kept_list{tg_reading::drafts, tg_gui_session_fetch_drafts},
    kept_list{tg_reading::folders, tg_gui_session_fetch_folders},
};

void read_lists_again(tg_session& session)
{
    for (const kept_list& list : kept_lists)
        session.read_again(list.what);
}

// True when one was read.
bool read_due_lists(tg_session& session)
{
    bool has_changed = false;
    for (const kept_list& list : kept_lists)
        has_changed |= session.read_when_due(list.what, list.fetch) == tg_reading_end::read;
    return has_changed;
}

tg_outcome ask_own_id(tg_session& session)
{
    tg_mtproto_rpc_result answer;
    tg_user_record user;
    const tg_outcome outcome = session.ask(answer, "users.getSelf", tg_mtproto_build_users_get_self);
    const bool is_told = outcome == tg_outcome::answered &&
                         tg_mtproto_parse_user_vector_first(answer, user) == tg_mtproto_tl_status::ok &&
                         user.is(tg_user_is_self);
    tg_gui_log(is_told ? "self: known" : "self: not known");
    if (!is_told)
        return outcome != tg_outcome::answered ? outcome : tg_outcome::no_answer;
    const bool is_another =
        tg_take_over_account_files(user, session.files.auth, session.files.peer_cache, tg_login_age::known);
    session.own_id = user.id;
    if (!is_another || !session.is_open)
        return outcome;
    // His lists were shown, as long as nobody knew better. Nor is it for him what was typed there.
    session.forget<tg_place_memory>();
    tg_gui_session_leave_place(session);
    session.own_name = tg_user_name(user);
    tg_gui_session_make_chat_list(session);
    read_lists_again(session);
    return outcome;
}

// --- what is unread ---

tg_outcome ask_unread(tg_session& session, const tg_peer& chat)
{
    const tg_input_peer peer = tg_gui_session_peer(session, chat);
    if (!peer)
        return tg_outcome::answered;
    tg_dialog_row dialog;
    const tg_outcome outcome = tg_ask_listed(session, peer, dialog);
    if (outcome == tg_outcome::answered && dialog.top_message == 0) {
        // All of it was deleted, perhaps with its place in Telegram's list.
        tg_take_unread(session, chat, 0, 0);
        session.schedule.gone.note(chat);
    }
    return outcome;
}

// The archive's numbers come with the pinned chats, or else with the top of the list.
void plan_archive_numbers(tg_session& session)
{
    constexpr std::int64_t pause = 20;
    const auto plan = [](tg_session& here) {
        here.read_again(here.chats.archive_is_pinned ? tg_reading::pins : tg_reading::chats);
        return tg_outcome::answered;
    };
    session.read_when_due(tg_reading::archive_numbers, plan, pause);
}

}  // namespace

bool tg_is_list_held(const tg_session& session)
{
    const tg_gui_state* const state = session.state();
    return state != nullptr && (state->menu.open || state->chats.dragging);
}

bool tg_is_list_free(const tg_session& session)
{
    const tg_gui_state* const state = session.state();
    return state == nullptr || !state->sidebar.lists_found();
}

bool tg_is_list_idle(const tg_session& session)
{
    return tg_is_list_free(session) && !tg_is_list_held(session);
}

void tg_renew_rows(tg_session& session)
{
    if (!tg_is_list_held(session) && std::exchange(session.chats.rows_are_old, false) && tg_is_list_free(session))
        tg_gui_session_reload_chats(session);
}

void tg_apply_lists(tg_session& session)
{
    if (!tg_is_list_idle(session))
        return;
    tg_learn_own_id(session);
    plan_archive_numbers(session);
    // Until then nobody knows beside which texts the user types.
    if (!session.readings[tg_reading::drafts].was_read())
        session.read_again(tg_reading::drafts);
    // Only behind what the user did until they were told: that was for the chat that he saw.
    if (std::exchange(session.schedule.folders_were_late, false) && tg_gui_session_begin_in_folder(session))
        tg_gui_session_show_first_chat(session);
    const bool knew_folders = session.readings[tg_reading::folders].was_read();
    if (!read_due_lists(session))
        return;
    tg_gui_log("list: pins, marks, drafts or folders changed, read again");
    tg_gui_session_reload_chats(session);
    session.schedule.folders_were_late = !knew_folders && session.readings[tg_reading::folders].was_read();
}

void tg_learn_own_id(tg_session& session)
{
    if (session.own_id != 0)
        return;
    session.read_again(tg_reading::own_id);
    session.read_when_due(tg_reading::own_id, ask_own_id);
}

void tg_read_all_lists(tg_session& session)
{
    constexpr std::uint32_t patience = 10;
    const tg_session_step step(session, patience);
    read_lists_again(session);
    (void)read_due_lists(session);
}

void tg_apply_archive_moves(tg_session& session)
{
    const std::vector<tg_archive_move> moves = session.news.archive_moves.take();
    for (const tg_archive_move& move : moves) {
        if (!tg_gui_archived_set(session, move.chat, move.archived))
            continue;
        tg_gui_log("archive: changed elsewhere");
        session.chats.rows_are_old = true;
        if (!move.archived && session.news.unheard.has(move.chat))
            tg_put_on_top(session, move.chat);
    }
    // Who moves between the lists loses his pin. What the main list doesn't tell of a chat any more is in the archive,
    // which may be empty now: it can hold more chats than are known here.
    if (!moves.empty())
        session.read_again(tg_reading::pins, tg_reading::archive);
}

void tg_reread_archive(tg_session& session)
{
    constexpr std::int64_t pause = 20;
    if (!session.chats.archived.entries().empty())
        session.read_on_each_connection(tg_reading::archive);
    if (!tg_is_list_idle(session) ||
        session.read_when_due(tg_reading::archive, tg_gui_session_archive_refresh, pause) != tg_reading_end::read)
        return;
    session.read_again(tg_reading::archive_numbers);
    tg_gui_session_reload_chats(session);
}

void tg_apply_read_elsewhere(tg_session& session)
{
    for (const tg_peer& chat : session.news.read_elsewhere.take()) {
        session.read_again(tg_reading::unread);
        const auto ask = [&chat](tg_session& here) { return ask_unread(here, chat); };
        if (session.read_when_due(tg_reading::unread, ask) == tg_reading_end::later)
            session.news.read_elsewhere.note(chat);
        if (session.chats.archived.contains(tg_archived_chat(chat)))
            session.read_again(tg_reading::archive_numbers);
        if (session.is_open_chat(chat))
            session.read_again(tg_reading::topics);
    }
}

void tg_apply_channels(tg_session& session)
{
    if (tg_is_list_idle(session))
        tg_look_at_channels(session);
}

void tg_gui_session_set_previews(tg_session& session, bool on)
{
    if (std::exchange(session.wishes.previews, on) == on)
        return;
    if (!on)
        session.last_messages.remove_file();
    session.refresh_previews();
}

void tg_apply_previews(tg_session& session)
{
    if (session.last_messages.take_changes())
        session.refresh_previews();
}
