#include "tg_list_news.hpp"

#include <algorithm>

#include "tg_account_files.hpp"
#include "tg_account_requests.hpp"
#include "tg_chat_archive.hpp"
#include "tg_chat_folders.hpp"
#include "tg_chat_leaving.hpp"
#include "tg_chat_list.hpp"
#include "tg_chat_marks.hpp"
#include "tg_chat_pages.hpp"
#include "tg_chat_pins.hpp"
#include "tg_log.hpp"
#include "tg_open_chat.hpp"
#include "tg_saving_drafts.hpp"
#include "tg_session_dialog.hpp"
#include "tg_session_drafts.hpp"

namespace {

// One for a row of the list stays under the pointer until the user has picked something in it.
bool has_menu(const tg_session& session)
{
    const tg_gui_state* const state = session.state();
    return state != nullptr && state->menu.open;
}

// --- lists that Telegram keeps ---

struct kept_list {
    bool tg_session_news::*is_stale;
    tg_outcome (*fetch)(tg_session& session);
};
constexpr std::array kept_lists{
    kept_list{&tg_session_news::pins_stale, tg_gui_session_fetch_pins},
    kept_list{&tg_session_news::marks_stale, tg_gui_session_fetch_marks},
    kept_list{&tg_session_news::drafts_stale, tg_gui_session_fetch_drafts},
    kept_list{&tg_session_news::folders_stale, tg_gui_session_fetch_folders},
};

void mark_lists_as_stale(tg_session& session)
{
    for (const kept_list& list : kept_lists)
        session.news.*list.is_stale = true;
}

// Whether it has to be asked for once more. An answer that can't be read, or a refusal, would come again and again.
bool is_still_stale(tg_session& session, tg_outcome outcome)
{
    constexpr int most_tries = 3;
    int& unanswered = session.schedule.unanswered_lists;
    const bool may_be_better_soon = outcome == tg_outcome::no_answer || outcome == tg_outcome::refused;
    if (may_be_better_soon && ++unanswered < most_tries)
        return true;
    if (outcome != tg_outcome::failed)
        unanswered = 0;
    return outcome == tg_outcome::failed || session.has_to_wait();
}

// True when one was read.
bool read_stale_lists(tg_session& session)
{
    tg_session_news& news = session.news;
    const auto is_stale = [&news](const kept_list& list) { return news.*list.is_stale; };
    if (std::ranges::none_of(kept_lists, is_stale))
        return false;
    // On a silent line this is asked again and again, and none of the lists is given up for it.
    tg_learn_own_id(session);
    if (session.own_id == 0 && !session.context.connected)
        return false;
    bool has_changed = false;
    for (const kept_list& list : kept_lists) {
        if (!std::exchange(news.*list.is_stale, false))
            continue;
        // The line may have died meanwhile.
        if (is_still_stale(session, list.fetch(session)))
            news.*list.is_stale = true;
        else
            has_changed = true;
    }
    return has_changed;
}

// False when it has to be asked again.
bool ask_unread(tg_session& session, const tg_peer& chat)
{
    const tg_input_peer peer = tg_gui_session_peer(session, chat);
    if (!peer)
        return true;
    tg_dialog_row dialog;
    const tg_outcome outcome = tg_gui_session_ask_dialog(session, peer, dialog);
    return outcome == tg_outcome::answered || (outcome == tg_outcome::refused && !session.has_to_wait());
}

// The archive's numbers come with the pinned chats, or else with the top of the list.
void plan_archive_numbers(tg_session& session)
{
    constexpr std::int64_t pause = 20;
    tg_session_news& news = session.news;
    const bool are_due = news.archive_counts_stale && !session.schedule.pins_pause.runs();
    if (are_due)
        (session.chats.archive_is_pinned ? news.pins_stale : news.chats_stale) = true;
    if (!are_due && !(news.pins_stale && session.chats.archive_is_pinned))
        return;
    news.archive_counts_stale = false;
    session.schedule.pins_pause.start(pause);
}

}  // namespace

bool tg_is_list_free(const tg_session& session)
{
    const tg_gui_state* const state = session.state();
    return state == nullptr || !state->sidebar.lists_found();
}

bool tg_is_list_idle(const tg_session& session)
{
    return tg_is_list_free(session) && !has_menu(session);
}

void tg_apply_drafts(tg_session& session)
{
    tg_drafts& drafts = session.drafts;
    tg_gui_draft_follow(session);
    if (!has_menu(session) && std::exchange(drafts.have_changed, false) && tg_is_list_free(session))
        tg_gui_session_reload_chats(session);
}

void tg_apply_lists(tg_session& session)
{
    if (!tg_is_list_idle(session))
        return;
    plan_archive_numbers(session);
    if (!read_stale_lists(session))
        return;
    tg_gui_log("list: pins, marks, drafts or folders changed, read again");
    tg_gui_session_reload_chats(session);
}

void tg_learn_own_id(tg_session& session)
{
    if (session.own_id != 0)
        return;
    tg_mtproto_rpc_result answer;
    tg_user_record user;
    const bool is_told =
        session.ask(answer, "users.getSelf", tg_mtproto_build_users_get_self) == tg_outcome::answered &&
        tg_mtproto_parse_user_vector_first(answer, user) == tg_mtproto_tl_status::ok && user.is(tg_user_is_self);
    tg_gui_log(is_told ? "self: known" : "self: not known");
    if (!is_told)
        return;
    const bool is_another =
        tg_take_over_account_files(user, session.files.auth, session.files.peer_cache, tg_login_age::known);
    session.own_id = user.id;
    if (!is_another || !session.is_open)
        return;
    // His lists were shown, as long as nobody knew better. Nor is it for him what was typed there.
    session.forget<tg_place_memory>();
    tg_gui_session_leave_place(session);
    session.own_name = tg_user_name(user);
    tg_gui_session_make_chat_list(session);
    mark_lists_as_stale(session);
}

void tg_read_all_lists(tg_session& session)
{
    constexpr std::uint32_t patience = 10;
    const tg_session_step step(session, patience);
    mark_lists_as_stale(session);
    (void)read_stale_lists(session);
}

void tg_apply_archive_moves(tg_session& session)
{
    if (has_menu(session))
        return;
    bool has_changed = false;
    for (const tg_archive_move& move : session.news.archive_moves.items()) {
        if (!tg_gui_archived_set(session, move.chat, move.archived))
            continue;
        has_changed = true;
        // What the main list didn't tell of the chat any more is there.
        if (move.archived)
            session.schedule.archive.until.start(0);
    }
    // Who moves between the lists loses his pin.
    session.news.pins_stale = session.news.pins_stale || !session.news.archive_moves.items().empty();
    session.news.archive_moves.clear();
    if (!has_changed)
        return;
    tg_gui_log("archive: changed elsewhere");
    if (tg_is_list_free(session))
        tg_gui_session_reload_chats(session);
}

void tg_reread_archive(tg_session& session)
{
    const auto read = [&session] {
        tg_gui_log("archive: read again after the start");
        return tg_gui_session_archive_refresh(session).has_value();
    };
    if (!tg_is_list_idle(session) || !tg_read_when_due(session.schedule.archive, read))
        return;
    session.news.archive_counts_stale = true;
    session.schedule.pins_pause.stop();
    tg_gui_session_reload_chats(session);
}

void tg_apply_read_elsewhere(tg_session& session)
{
    for (const tg_read_elsewhere& news : session.news.read_elsewhere.take()) {
        if (!ask_unread(session, news.chat))
            session.news.read_elsewhere.note(news);
        if (session.chats.archived.contains(tg_archived_chat(news.chat)))
            session.news.archive_counts_stale = true;
        if (session.state() != nullptr && session.is_open_chat(news.chat))
            session.state()->sidebar.topics_need_refresh = true;
    }
}

void tg_apply_channels(tg_session& session)
{
    if (tg_is_list_idle(session))
        tg_look_at_channels(session);
}

void tg_gui_session_set_previews(tg_session& session, bool on)
{
    session.wishes.previews = on;
    if (!on)
        session.last_messages.remove_file();
    if (session.window != nullptr)
        tg_gui_driver_refresh_previews(*session.window);
}

void tg_apply_previews(tg_session& session)
{
    if (session.last_messages.take_changes() && session.window != nullptr)
        tg_gui_driver_refresh_previews(*session.window);
}
