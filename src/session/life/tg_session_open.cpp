#include "tg_session_life.hpp"

#include "tg_account_files.hpp"
#include "tg_avatar_store.hpp"
#include "tg_catch_up.hpp"
#include "tg_chat_archive.hpp"
#include "tg_chat_list.hpp"
#include "tg_chat_reading.hpp"
#include "tg_known_chats.hpp"
#include "tg_list_news.hpp"
#include "tg_locale.hpp"
#include "tg_log.hpp"
#include "tg_mtproto_quiet_stream.hpp"
#include "tg_mtproto_saved_query.hpp"
#include "tg_open_chat.hpp"
#include "tg_resolve.hpp"
#include "tg_session_updates.hpp"

namespace {

// --- opening ---

constexpr tg_wording not_reached{1792, "cannot reach Telegram"};
constexpr tg_wording dropped{1794, "the connection dropped"};

struct failure {
    std::string_view sign;  // in what the log was told
    tg_wording text;
};
constexpr std::array failures{
    failure{"auth-file-load-failed", {1791, "cannot read telegram-auth.bin"}},
    failure{"connect-failed", not_reached},
    failure{"resolve-failed", not_reached},
    failure{"imeout", {1793, "Telegram did not answer"}},
    failure{"transport-init", dropped},
    failure{"closed", dropped},
    failure{"recv-failed", dropped},
    failure{"send-failed", dropped},
};

tg_session_open_error reason_in(const tg_wording& text)
{
    return tg_session_open_error(tg_locale_utf8(tg_str(text)));
}

// Never empty: there may be no room for a log.
tg_session_open_error reason_from(std::string_view complaint)
{
    constexpr std::size_t longest = 40;
    if (complaint.empty())
        return reason_in(not_reached);
    for (const failure& each : failures)
        if (complaint.find(each.sign) != complaint.npos)
            return reason_in(each.text);
    // Behind the label.
    const std::size_t label = complaint.find(": ");
    return tg_session_open_error(complaint.substr(label != complaint.npos ? label + 2 : 0).substr(0, longest));
}

// The texts name the drawer's own login, and a command may be told another one.
tg_session_open_error with_login_named(const tg_session_open_error& reason, std::string_view auth_file)
{
    constexpr std::string_view usual = tg_drawer_auth_file;
    std::string text(reason.view());
    if (const std::size_t place = text.find(usual); place != text.npos)
        text.replace(place, usual.size(), auth_file);
    return tg_session_open_error(text);
}

// Where the account lives. Nothing for a data centre that doesn't exist.
bool aim(tg_session& session)
{
    tg_mtproto_session saved;
    tg_mtproto_auth_key key;
    if (tg_mtproto_session_load_authorization(session.files.auth, saved, key) != tg_mtproto_session_status::ok)
        return false;
    if (!session.target.aim_at(saved.dc_id))
        return false;
    if (session.address && session.address->dc_id == saved.dc_id) {
        session.target.host = session.address->host;
        session.target.port = session.address->port;
    }
    session.target.auth_file = session.files.auth;
    return true;
}

// In seconds, for each answer.
struct patience {
    std::uint32_t connecting;
    int tries;
    std::uint32_t reading;
};
constexpr patience at_start{.connecting = 20, .tries = 2, .reading = 10};
constexpr patience beside_user{.connecting = 3, .tries = 1, .reading = 3};

tg_session_open_error connect(tg_session& session, const patience& limits)
{
    const tg_mtproto_quiet_stream quiet(session.log);
    if (!aim(session))
        return reason_from("auth-file-load-failed");
    if (!tg_mtproto_load_api_id_file(session.files.api, session.api.id, quiet))
        return reason_from(quiet.capture_error());
    session.target.api_id = session.api.id;
    const tg_net_patience patient(limits.connecting);
    const tg_mtproto_report report{quiet, "gui session"};
    for (int tries = 0; tries < limits.tries; ++tries) {
        if (tries > 0)
            session.front.on_opening(tg_opening_step::tries_again);
        if (tg_mtproto_ensure_saved_auth_context(session.target, report) == tg_mtproto_open_status::open)
            return {};
    }
    return reason_from(quiet.capture_error());
}

// It is asked for once.
void load_own_name(tg_session& session, const patience& limits)
{
    const tg_net_patience patient(limits.reading);
    tg_mtproto_request_target target = session.target;
    target.idle_limit = 2 * limits.reading;
    session.own_name = tg_mtproto_chat_load_own_label(target, session.files.peer_cache);
}

// A new user would see nobody but himself. Where one of the first answers was lost, another connection may bring it.
bool make_chat_list(tg_session& session)
{
    const bool is_first = tg_gui_session_make_chat_list(session);
    if (is_first && !session.readings[tg_reading::chats].was_read()) {
        tg_session_step again(session, beside_user.reading);
        again.seek_link();
        (void)tg_gui_session_make_chat_list(session);
    }
    return is_first;
}

void read_lists(tg_session& session)
{
    constexpr std::int64_t pause = 8;
    tg_read_all_lists(session);
    session.chats.rows_are_old = false;
    tg_gui_session_reload_chats(session);
    // That takes its time, and the user waits for his first chat.
    if (session.chats.has_archive())
        session.read_again(tg_reading::archive);
    session.readings[tg_reading::archive].wait(pause);
}

void begin_anew(tg_session& session)
{
    session.forget<tg_opening_memory>();
    session.forget<tg_place_memory>();
    if (const tg_gui_state* const state = session.state())
        session.wishes.inline_photos = static_cast<bool>(state->options.inline_photos);
    // Whoever is logged in now.
    session.context.session = {};
    tg_use_account(session.files.auth, session.files.peer_cache);
    tg_mtproto_avatar_store_load();
    // What is pushed from now on is news.
    tg_gui_session_load_known(session);
}

// The chat that stands open in the window, from the last run's list. There is none behind the login pages.
tg_gui_kept_chat chat_in_sight(const tg_session& session)
{
    const tg_gui_state* const state = session.state();
    return state != nullptr && state->mode == tg_gui_mode::chat ? state->open_chat : tg_gui_kept_chat();
}

// What the user has typed meanwhile is meant for the chat that he saw, wherever its row is by now.
void choose_first_chat(tg_gui_state& state, const tg_gui_kept_chat& seen, bool is_still_there)
{
    if (!is_still_there) {
        tg_gui_title_from_selection(state);
        // Saved Messages stay open where there is no other chat.
        const bool is_same = state.open_chat.valid && state.open_chat.row.peer == seen.row.peer;
        if (seen.valid)
            state.unseen.note(is_same ? tg_gui_unseen::change::rows : tg_gui_unseen::change::all);
        return;
    }
    state.chats.selected = state.chats.place_of(tg_row_of_chat(seen.row.peer));
    state.open_chat = seen;
    tg_gui_note_open_chat(state);
    state.header.title = state.open_chat.row.title;
}

tg_session_open_error give_up(tg_session& session, const tg_session_open_error& reason)
{
    session.listen(nullptr);
    tg_mtproto_close_auth_context(session.context);
    session.count_link(false);
    return reason;
}

}  // namespace

tg_session_open_error tg_gui_session_open(tg_session& session, tg_opening how)
{
    const patience& limits = how == tg_opening::at_start ? at_start : beside_user;
    // The window may have shown this person's chats for hours, without a connection.
    if (!tg_mtproto_still_keeps_login())
        return give_up(session, reason_in({3021, "another Sorvane has logged out here, or in"}));
    const tg_gui_kept_chat seen = chat_in_sight(session);
    begin_anew(session);
    session.listen(tg_session_hear);
    if (const tg_session_open_error reason = connect(session, limits); !reason.empty())
        return give_up(session, with_login_named(reason, session.files.auth));
    tg_gui_log("open: connected");
    session.front.on_opening(tg_opening_step::is_connected);
    // The first request without an answer is the last one.
    const tg_session_step step(session, limits.reading);
    tg_learn_own_id(session);
    if (!tg_gui_closed_reason.empty())
        return give_up(session, reason_in({3022, "Telegram has ended this login"}));
    load_own_name(session, limits);
    // What comes from here on is known to be missing when it is.
    (void)tg_gui_session_catch_up(session);
    session.schedule.began = tg_mtproto_context_time(session.context);
    // Before there was one, Saved Messages only stood in its place.
    const bool is_first_list = make_chat_list(session);
    tg_gui_session_project_cached(session);
    session.is_open = true;
    read_lists(session);
    if (tg_gui_state* const state = session.state())
        choose_first_chat(*state, seen, !is_first_list && tg_gui_session_peer(session, seen.row.peer));
    session.count_link(step.has_link().value_or(true));
    tg_gui_log("open: ready");
    return {};
}

bool tg_gui_session_begin_in_folder(tg_session& session)
{
    tg_gui_state* const state = session.state();
    if (state == nullptr || state->touched || state->sidebar.folder.empty() || state->chats.selected != tg_gui_none)
        return false;
    if (session.open.chat)
        tg_gui_session_leave_place(session);
    state->chats.selected = state->chats.count > 0 ? 0 : tg_gui_none;
    tg_gui_title_from_selection(*state);
    state->unseen.note(tg_gui_unseen::change::all);
    return true;
}

void tg_gui_session_show_first_chat(tg_session& session)
{
    tg_gui_state* const state = session.state();
    if (state == nullptr)
        return;
    // Seen with the next paint, unless the chat can't be read.
    state->status.clear();
    state->unpainted.all = true;
    if (!state->open_chat.valid)
        return;
    tg_gui_log("open: first chat");
    // Who has waited in vain doesn't wait as long once more.
    const tg_session_step step(session, (session.link_failures == 0 ? at_start : beside_user).reading);
    tg_gui_session_open_chat(session, state->open_chat.row.peer);
    tg_gui_log("open: first chat done");
}

tg_outcome tg_gui_session_reload_chat_list(tg_session& session)
{
    if (!session.is_open)
        return tg_outcome::failed;
    if (const tg_outcome outcome = tg_gui_session_read_all_chats(session); outcome != tg_outcome::answered)
        return outcome;
    tg_read_all_lists(session);
    session.read_now(tg_reading::archive, tg_gui_session_archive_refresh);
    tg_gui_session_reload_chats(session);
    return tg_outcome::answered;
}
