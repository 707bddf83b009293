#include "tg_chat_leaving.hpp"

#include <algorithm>
#include <limits>

#include "tg_chat_archive.hpp"
#include "tg_chat_list.hpp"
#include "tg_chat_marks.hpp"
#include "tg_chat_reader.hpp"
#include "tg_dialog_requests.hpp"
#include "tg_known_chats.hpp"
#include "tg_log.hpp"
#include "tg_message_answers.hpp"
#include "tg_open_chat.hpp"
#include "tg_session_dialog.hpp"
#include "tg_session_drafts.hpp"

namespace {

// Telegram refuses to speak of a chat to whoever isn't in there any more.
bool has_left(const tg_session& session, tg_outcome outcome)
{
    constexpr std::array<std::string_view, 3> signs{"NOT_PARTICIPANT", "CHANNEL_PRIVATE", "PEER_ID_INVALID"};
    const std::string_view refusal = session.refusal();
    return outcome == tg_outcome::refused &&
           std::ranges::any_of(signs, [refusal](std::string_view sign) { return refusal.find(sign) != refusal.npos; });
}

tg_outcome leave(tg_session& session, const tg_input_peer& chat)
{
    const tg_outcome outcome = session.set("leave", tg_mtproto_build_leave_peer, chat);
    return has_left(session, outcome) ? tg_outcome::answered : outcome;
}

// Telegram deletes a long history piece by piece, and tells how much is left.
tg_outcome delete_history(tg_session& session, const tg_input_peer& chat, bool for_both)
{
    std::uint32_t rest = std::numeric_limits<std::uint32_t>::max();
    while (rest != 0) {
        const std::uint32_t before = rest;
        tg_mtproto_rpc_result answer;
        const tg_outcome outcome =
            session.set(answer, "messages.deleteHistory", tg_mtproto_build_messages_delete_history, chat, for_both);
        if (outcome != tg_outcome::answered)
            return outcome;
        if (tg_mtproto_parse_affected_history_offset(answer, rest) != tg_mtproto_tl_status::ok || rest >= before)
            return tg_outcome::no_answer;
    }
    return tg_outcome::answered;
}

// Unlike a hidden chat it comes back when somebody writes there.
void forget_chat(tg_session& session, const tg_peer& chat)
{
    tg_gui_draft_shut_out(session, chat);
    tg_gui_mark_set(session, chat, false);
    tg_gui_archived_set(session, chat, false);
    session.chats.pins.set({chat}, false);
    if (const tg_last_message* const last = session.last_messages.find(chat))
        session.last_messages.drop(tg_place_of(chat, last->id));
    tg_known_chats_change change(session);
    tg_leave_out(change.cache, [&chat](const tg_peer_cache_entry& each) { return each.peer == chat; });
    change.cache.recount();
    (void)change.save();
    session.last_messages.save(change.cache);
}

// Nothing when it can't be known.
std::optional<bool> is_member(tg_session& session, const tg_peer& channel)
{
    tg_mtproto_rpc_result answer;
    const tg_outcome outcome =
        session.ask(answer, "messages.getPeerDialogs", tg_mtproto_build_messages_get_peer_dialogs,
                    tg_gui_session_peer(session, channel));
    if (has_left(session, outcome))
        return false;
    if (outcome != tg_outcome::answered)
        return std::nullopt;
    tg_api_visitor chats(answer, {tg_id::channel, tg_id::channelForbidden});
    tg_chat_record chat;
    for (tg_api_found found; chats.next(found);) {
        if (tg_mtproto_tl_read(found.in, chat) != tg_mtproto_tl_status::ok || chat.peer != channel)
            continue;
        // It may have got topics, or given them up.
        if (!chat.is_closed())
            tg_mtproto_channel_note_forum(session.forums, channel.id, chat.is(tg_chat_is_forum));
        return !chat.is_closed() && !chat.is(tg_chat_was_left);
    }
    return std::nullopt;
}

// What the user only visited never was in Telegram's list.
bool may_go(const tg_peer_cache_entry& chat)
{
    return !chat.self && chat.top_message != 0;
}

// On a console it keeps its number for now. In a window the open chat stays until the user leaves it, and so do chats
// that he may be about to pick among found ones.
void let_go(tg_session& session, const tg_peer& chat)
{
    const tg_gui_state* const state = session.state();
    if (state == nullptr || state->sidebar.lists_found() || session.is_open_chat(chat))
        session.schedule.gone.note(chat);
    else
        forget_chat(session, chat);
}

// The list is read for those whose rows nobody needs any more.
void look_at_gone_chats(tg_session& session)
{
    tg_news_of<tg_peer>& gone = session.schedule.gone;
    const auto is_open = [&session](const tg_peer& chat) { return session.is_open_chat(chat); };
    if (session.window == nullptr || std::ranges::all_of(gone.items(), is_open))
        return;
    gone.clear();
    session.read_all_chats_again();
}

std::vector<tg_peer> missing_chats(tg_session& session, std::span<const tg_peer> listed)
{
    std::vector<tg_peer> missing;
    for (const tg_peer_cache_entry& chat : tg_gui_session_load_known(session).entries())
        if (may_go(chat) && std::ranges::find(listed, chat.peer) == listed.end() &&
            !session.chats.archived.contains(tg_archived_chat(chat.peer)) && !session.news.unheard.has(chat.peer))
            missing.push_back(chat.peer);
    return missing;
}

// Also true when nobody can say it.
bool is_in_any_list(tg_session& session, const tg_peer& chat)
{
    if (chat.kind == tg_peer_kind::channel && !is_member(session, chat).value_or(true))
        return false;
    tg_dialog_row row;
    if (tg_ask_listed(session, tg_gui_session_peer(session, chat), row) != tg_outcome::answered)
        return true;
    if (row.folder == tg_archive_list)
        tg_gui_archived_set(session, chat, true);
    return row.top_message != 0;
}

}  // namespace

tg_outcome tg_ask_listed(tg_session& session, const tg_input_peer& chat, tg_dialog_row& row)
{
    const tg_outcome outcome = tg_gui_session_ask_dialog(session, chat, row);
    return has_left(session, outcome) ? tg_outcome::answered : outcome;
}

void tg_look_at_channels(tg_session& session)
{
    look_at_gone_chats(session);
    bool has_changed = false;
    for (const tg_peer& chat : session.news.channels.take()) {
        const tg_peer_cache_entry* const known = tg_gui_session_load_known(session).find(chat);
        if (session.is_open_chat(chat))
            session.open.has_ended = false;  // the next poll finds out
        if (known == nullptr || !may_go(*known)) {
            session.read_all_chats_again();
        } else if (!is_member(session, chat).value_or(true)) {
            let_go(session, chat);
            has_changed = true;
        } else if (session.is_open_chat(chat)) {
            tg_follow_topics(session);
        }
    }
    if (!has_changed)
        return;
    tg_gui_log("list: left on another device");
    tg_gui_session_reload_chats(session);
}

void tg_forget_gone_chats(tg_session& session, std::span<const tg_peer> listed)
{
    for (const tg_peer& chat : missing_chats(session, listed)) {
        if (is_in_any_list(session, chat))
            continue;
        tg_gui_log("list: a chat is gone at Telegram");
        let_go(session, chat);
    }
}

void tg_ask_about_noted_chats(tg_session& session)
{
    for (const tg_peer& chat : session.schedule.gone.take())
        if (!is_in_any_list(session, chat))
            session.schedule.gone.note(chat);
}

void tg_forget_noted_chats(tg_session& session)
{
    for (const tg_peer& chat : session.schedule.gone.take())
        forget_chat(session, chat);
}

bool tg_gui_session_remove_chat(tg_session& session, const tg_peer& chat)
{
    const tg_hidden_chat entry(chat);
    if (entry.id == 0)
        return false;
    const bool is_noted = session.chats.hidden.set(entry, true);
    tg_gui_session_reload_chats(session);
    return is_noted;
}

void tg_gui_session_unhide_chat(tg_session& session, const tg_peer& chat)
{
    session.chats.hidden.set(tg_hidden_chat(chat), false);
    session.chats.archived.load();
    tg_gui_session_set_archive_view(session, session.chats.archived.contains(tg_archived_chat(chat)));
}

tg_outcome tg_gui_session_leave_chat(tg_session& session, const tg_peer& chat, bool for_both)
{
    const tg_input_peer peer = tg_gui_session_other_chat(session, chat);
    const bool is_person = chat.kind == tg_peer_kind::user;
    tg_outcome outcome = is_person ? tg_outcome::answered : leave(session, peer);
    if (outcome == tg_outcome::answered && chat.kind != tg_peer_kind::channel)
        outcome = delete_history(session, peer, is_person && for_both);
    if (outcome != tg_outcome::answered)
        return outcome;
    forget_chat(session, chat);
    tg_gui_draft_give_up(session, chat);
    if (session.is_open_chat(chat))
        tg_gui_session_leave_place(session);
    tg_gui_session_reload_chats(session);
    return outcome;
}
