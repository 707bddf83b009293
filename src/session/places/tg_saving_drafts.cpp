#include "tg_saving_drafts.hpp"

#include <algorithm>
#include <ranges>

#include "tg_dialog_requests.hpp"
#include "tg_known_chats.hpp"
#include "tg_live_program.hpp"
#include "tg_log.hpp"
#include "tg_mtproto_saved_query.hpp"
#include "tg_outgoing_text.hpp"
#include "tg_platform.hpp"
#include "tg_scan.hpp"
#include "tg_session_drafts.hpp"
#include "tg_update_walk.hpp"

namespace {

tg_outcome save(tg_session& session, const tg_draft& draft)
{
    const std::string text = tg_first_message(draft.text);
    if (text.size() < draft.text.utf8().size())
        tg_gui_log("draft: a long text keeps its first message");
    const tg_outgoing_text out = tg_prepare_text(session, text, draft.named);
    const tg_send_options options{.topic = draft.topic, .reply_to = draft.reply_to, .entities = out.entities};
    const tg_outcome outcome = session.tell("messages.saveDraft", tg_mtproto_build_messages_save_draft, out.text,
                                            options, tg_gui_session_peer(session, draft.chat));
    const std::string_view refusal = session.refusal();
    if (outcome != tg_outcome::answered)
        tg_gui_log("draft: save failed (%.48s)", refusal.empty() ? "no answer" : refusal);
    else
        tg_gui_log(out.text.empty() ? "draft: deleted" : "draft: saved");
    return outcome;
}

// Whether it is known what Telegram has: after a gap, something newer may have been written elsewhere.
bool knows_all(tg_session& session)
{
    const tg_mtproto_auth_context& context = session.context;
    const tg_planned_reading& drafts = session.readings[tg_reading::drafts];
    return (context.connected && !drafts.is_due() && drafts.is_known_on(context.session.session_id)) ||
           session.read_now(tg_reading::drafts, tg_gui_session_fetch_drafts) == tg_reading_end::read;
}

void note_end(tg_session& session, const tg_draft& sent, tg_outcome outcome)
{
    constexpr std::int64_t rest = 60;
    constexpr std::uint32_t most_doublings = 6;
    // The user may have typed on meanwhile.
    tg_gui_draft_note(session);
    tg_draft draft = session.drafts.in_place_of(sent);
    if (outcome == tg_outcome::answered) {
        draft.is_there = !sent.text.empty();
        draft.is_unsaved = draft.is_unsaved && !draft.says_the_same(sent);
    } else {
        // Without an answer, Telegram may have taken it all the same.
        draft.is_there = draft.is_there || (outcome != tg_outcome::refused && !sent.text.empty());
        // It may be for good, or for a minute. Otherwise the next tick finds out when there is a connection again.
        if (session.context.connected)
            draft.next_try.start(rest << std::min(draft.refusals++, most_doublings));
    }
    session.drafts.set(std::move(draft));
}

// After Ctrl-C nobody hears any more that Telegram has taken them, and the next start would give it old words. Beside a
// window, that one takes them out of the drawer. On a full disk they aren't there.
bool stay_in_drawer(const tg_session& session)
{
    return session.drafts.kept.is_saved() &&
           (tg_platform_break_pending() || (session.state() == nullptr && tg_other_live_program()));
}

template <class filter>
void save_those(tg_session& session, const filter& is_wanted)
{
    const auto waits = [&](const tg_draft& draft) {
        return draft.is_unsaved && !draft.is_anothers && is_wanted(draft);
    };
    tg_keep_drafts(session);
    if (std::ranges::none_of(session.drafts.all(), waits) || stay_in_drawer(session))
        return;
    // Another program may have a newer one.
    tg_take_kept_drafts(session);
    if (!knows_all(session))
        return;
    for (const tg_draft& draft : std::vector(session.drafts.all()) | std::views::reverse | std::views::filter(waits)) {
        note_end(session, draft, save(session, draft));
        if (!session.context.connected)
            break;
    }
    tg_keep_drafts(session);
}

// The whole text had no answer when it was sent, and beside the message his phone would offer it once more. Whoever
// goes to that chat finds out, and until then the drawer has it, unless the disk is full.
bool is_left_to_drawer(const tg_session& session, const tg_draft& draft)
{
    return draft.may_have_arrived() && draft.tried == tg_trimmed(draft.text.utf8()) && session.drafts.kept.is_saved();
}

// The user isn't writing it any more, and it isn't left to the drawer.
bool is_done(const tg_session& session, const tg_draft& draft)
{
    return draft.text.empty() ||
           !(draft.is_in_place_of(tg_gui_draft_here(session, {})) || is_left_to_drawer(session, draft));
}

}  // namespace

void tg_gui_session_catch_up_with_drafts(tg_session& session)
{
    constexpr std::uint32_t longest = 1;
    {
        const tg_net_patience patience(longest);
        tg_mtproto_close_when_ended(session.context, {session.log, "drafts"});
    }
    (void)knows_all(session);
}

void tg_gui_session_save_drafts(tg_session& session)
{
    save_those(session, [&session](const tg_draft& draft) { return is_done(session, draft); });
}

void tg_gui_session_save_all_drafts(tg_session& session, bool leaves_drawer)
{
    // Telegram had them, and the next start would offer them again.
    if (std::ranges::any_of(session.drafts.arrived_blindly, &tg_draft::is_there))
        (void)knows_all(session);
    save_those(session, [&](const tg_draft& draft) { return leaves_drawer || !is_left_to_drawer(session, draft); });
}

void tg_gui_session_drafts_tick(tg_session& session)
{
    session.drafts.has_typed_ahead = false;
    tg_gui_draft_note(session);
    tg_keep_drafts(session);
    // A console leaves there what its user typed, and in the window he would type over it.
    if (session.state() != nullptr && session.drafts.kept.is_saved())
        tg_take_kept_drafts(session);
    if (session.context.connected && !session.readings[tg_reading::drafts].rests())
        save_those(session,
                   [&session](const tg_draft& draft) { return is_done(session, draft) && !draft.next_try.runs(); });
}

tg_outcome tg_gui_session_fetch_drafts(tg_session& session)
{
    tg_take_kept_drafts(session);
    tg_mtproto_rpc_result answer;
    const tg_outcome outcome = session.ask(answer, "messages.getAllDrafts", tg_mtproto_build_messages_get_all_drafts);
    if (outcome != tg_outcome::answered) {
        tg_gui_log("drafts: fetch failed");
        return outcome;
    }
    tg_gui_draft_note(session);
    std::vector<tg_draft> told;
    tg_update_walk walk(answer);
    for (tg_update update; walk.next(update);) {
        tg_draft draft;
        if (update.constructor != tg_id::updateDraftMessage ||
            !tg_chat_draft_read(session, update.in, walk.users, draft))
            continue;
        tg_gui_draft_take(session, draft);
        told.push_back(std::move(draft));
    }
    const auto is_gone = [&told](const tg_draft& draft) {
        return draft.is_for_telegram() &&
               std::ranges::none_of(told, [&draft](const tg_draft& each) { return each.is_in_place_of(draft); });
    };
    // The others were sent or deleted meanwhile.
    if (tg_is_whole(answer))
        for (const tg_draft& each : std::vector(session.drafts.all()) | std::views::filter(is_gone))
            tg_gui_draft_take(session, each.without_text());
    session.drafts.arrived_blindly.clear();
    tg_gui_log("drafts: %lu read", told.size());
    return outcome;
}
