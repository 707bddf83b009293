#include "tg_saving_drafts.hpp"

#include <algorithm>
#include <ranges>

#include "tg_dialog_requests.hpp"
#include "tg_gui_markdown.hpp"
#include "tg_known_chats.hpp"
#include "tg_log.hpp"
#include "tg_outgoing_text.hpp"
#include "tg_session_drafts.hpp"
#include "tg_update_walk.hpp"

namespace {

constexpr std::int64_t rest = 60;  // in seconds, after Telegram didn't want to

void log_end(const tg_session& session, tg_outcome outcome, bool is_deleted)
{
    const std::string_view refusal = session.refusal();
    if (outcome != tg_outcome::answered)
        tg_gui_log("draft: save failed (%.48s)", refusal.empty() ? "no answer" : refusal);
    else
        tg_gui_log(is_deleted ? "draft: deleted" : "draft: saved");
}

// Telegram's copy is no longer than a message.
std::string_view first_message(std::string_view text)
{
    const std::size_t length = tg_gui_message_part(text, tg_longest_saved_draft).length;
    if (length < text.size())
        tg_gui_log("draft: a long text keeps its first message");
    return text.substr(0, length);
}

tg_outcome save(tg_session& session, const tg_draft& draft)
{
    tg_draft beginning = draft;
    beginning.text = first_message(draft.text);
    const tg_outgoing_text out = tg_prepare_text(session, tg_gui_draft_utf8(session, beginning), draft.named);
    const tg_send_options options{.topic = draft.topic, .reply_to = draft.reply_to, .entities = out.entities};
    const tg_outcome outcome = session.tell("messages.saveDraft", tg_mtproto_build_messages_save_draft, out.text,
                                            options, tg_gui_session_peer(session, draft.chat));
    log_end(session, outcome, out.text.empty());
    return outcome;
}

// Whether it is known what Telegram has: after a gap, something newer may have been written elsewhere.
bool knows_all(tg_session& session)
{
    const tg_drafts& drafts = session.drafts;
    return (session.context.connected && drafts.read_on == session.context.session.session_id) ||
           tg_gui_session_fetch_drafts(session) == tg_outcome::answered;
}

// It may be for good, or for a minute.
void put_off(tg_draft& draft)
{
    constexpr std::uint32_t most_doublings = 6;
    draft.next_try.start(rest << std::min(draft.refusals, most_doublings));
    ++draft.refusals;
}

// Without an answer, Telegram may have taken it all the same.
void note_end(tg_session& session, const tg_draft& sent, tg_outcome outcome)
{
    // The user may have typed on meanwhile.
    tg_gui_draft_note(session);
    const tg_draft* const now = session.drafts.find_in_place_of(sent);
    if (now == nullptr || (outcome == tg_outcome::refused && !now->says_the_same(sent)))
        return;
    tg_draft draft = *now;
    if (outcome == tg_outcome::refused) {
        put_off(draft);
    } else {
        const bool is_taken = outcome == tg_outcome::answered;
        draft.is_there = !sent.text.empty() || (draft.is_there && !is_taken);
        draft.is_unsaved = draft.is_unsaved && !(is_taken && draft.says_the_same(sent));
    }
    session.drafts.set(std::move(draft));
}

template <class filter>
void save_those(tg_session& session, const filter& is_wanted)
{
    const auto waits = [&](const tg_draft& draft) {
        return draft.is_unsaved && !draft.is_anothers && is_wanted(draft);
    };
    tg_keep_drafts(session);
    if (std::ranges::none_of(session.drafts.all(), waits))
        return;
    // Another program may have a newer one.
    tg_take_kept_drafts(session);
    session.schedule.drafts_pause.start(rest);
    if (!knows_all(session))
        return;
    bool are_saved = true;
    const std::vector<tg_draft> all(session.drafts.all().begin(), session.drafts.all().end());
    for (const tg_draft& draft : all | std::views::reverse | std::views::filter(waits)) {
        const tg_outcome outcome = save(session, draft);
        note_end(session, draft, outcome);
        are_saved = are_saved && outcome == tg_outcome::answered;
        if (!session.context.connected)
            break;
    }
    // Without a connection the next tick finds out when there is one again.
    if (are_saved || !session.context.connected)
        session.schedule.drafts_pause.stop();
    tg_keep_drafts(session);
}

// The user isn't writing it any more.
bool is_done(const tg_session& session, const tg_draft& draft)
{
    return draft.text.empty() || !draft.is_in_place_of(tg_gui_draft_here(session, {}));
}

}  // namespace

void tg_gui_session_save_drafts(tg_session& session)
{
    save_those(session, [&session](const tg_draft& draft) { return is_done(session, draft); });
}

void tg_gui_session_save_all_drafts(tg_session& session)
{
    save_those(session, [](const tg_draft&) { return true; });
}

void tg_gui_session_drafts_tick(tg_session& session)
{
    tg_gui_draft_note(session);
    tg_keep_drafts(session);
    if (!session.schedule.drafts_pause.runs() && session.context.connected)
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
    const std::span all = session.drafts.all();
    std::vector<tg_draft> gone(all.begin(), all.end());
    int count = 0;
    tg_update_walk walk(answer);
    for (tg_update update; walk.next(update);) {
        tg_draft draft;
        if (update.constructor != tg_id::updateDraftMessage ||
            !tg_chat_draft_read(session, update.in, walk.users, draft))
            continue;
        ++count;
        std::erase_if(gone, [&draft](const tg_draft& each) { return each.is_in_place_of(draft); });
        tg_gui_draft_take(session, draft);
    }
    // The others were sent or deleted meanwhile.
    if (!tg_is_whole(answer))
        gone.clear();
    for (const tg_draft& each : gone)
        tg_gui_draft_take(session, each.without_text());
    session.drafts.read_on = session.context.session.session_id;
    tg_gui_log("drafts: %d read", count);
    return outcome;
}
