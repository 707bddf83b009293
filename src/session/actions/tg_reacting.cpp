/*
 * Sends the user's reaction to a message and keeps the reactions on the screen up to date. Both
 * ways meet in `session.news.reactions`: answers put their updates there, and
 * tg_chat_reactions_apply() brings them to the messages. When the user reacts, older news is
 * applied first, so that what is found there afterwards belongs to the answer; if nothing is, the
 * message is asked for on its own. What a chat allows is kept in `session.lists.reactions` for an
 * hour.
 */
#include "tg_reacting.hpp"

#include <algorithm>

#include "tg_dialog_requests.hpp"
#include "tg_locale.hpp"
#include "tg_log.hpp"
#include "tg_message_news.hpp"
#include "tg_message_requests.hpp"
#include "tg_send_requests.hpp"
#include "tg_session_updates.hpp"

namespace {

// --- what the user is told ---

struct failure {
    std::string_view error;
    std::uint32_t text;
    const char* english;
};
// Compared with the whole refusal. Different refusals may share a text number where the user needs
// to know no more.
constexpr std::array failures{
    failure{"REACTION_INVALID", 465, "This chat does not allow that reaction."},
    failure{"REACTION_EMPTY", 465, "This chat does not allow that reaction."},
    failure{"REACTIONS_TOO_MANY", 466, "This message has too many different reactions."},
    failure{"CHAT_WRITE_FORBIDDEN", 467, "You cannot react in this chat."},
    failure{"USER_BANNED_IN_CHANNEL", 467, "You cannot react in this chat."},
    failure{"MESSAGE_ID_INVALID", 468, "This message is no longer available."},
    failure{"MSG_ID_INVALID", 468, "This message is no longer available."},
    failure{"PREMIUM_ACCOUNT_REQUIRED", 469, "That reaction requires Telegram Premium."},
};

void say(tg_session& session, const char* text)
{
    if (session.state() != nullptr)
        session.window->state.status = text;
}

// --- how messages stand ---

tg_outcome ask_for(tg_session& session, std::span<const std::uint32_t> message_ids)
{
    // The reactions aren't returned: they go into the session's news, and the caller has to apply
    // them.
    tg_mtproto_rpc_result answer;
    const tg_outcome outcome =
        session.ask(answer, "messages.getMessagesReactions", tg_mtproto_build_messages_get_messages_reactions,
                    session.open.chat, message_ids);
    if (outcome == tg_outcome::answered)
        tg_session_take_updates(session, answer);
    return outcome;
}

tg_outcome read_shown(tg_session& session)
{
    // One poll covers at most 16 messages. The window must exist here, which
    // tg_gui_session_refresh_reactions() checks before it starts the reading.
    std::array<std::uint32_t, 16> room;
    tg_gui_state& state = session.window->state;
    const std::span<const std::uint32_t> ids = std::span(room).first(tg_gui_driver_reaction_poll_ids(state, room));
    // Without ids there is nothing to ask, and that counts as answered.
    const tg_outcome outcome = ids.empty() ? tg_outcome::answered : ask_for(session, ids);
    if (outcome == tg_outcome::answered) {
        // Noted only after an answer, so a failed request doesn't pass for a poll of these
        // messages.
        tg_gui_driver_reactions_asked(state, ids);
        tg_chat_reactions_apply(session);
    }
    return outcome;
}

// What to send for a reaction that the user picks.
char32_t choice(const tg_session& session, std::uint32_t message_id, char32_t reaction)
{
    const tg_gui_state* const state = session.state();
    // The row tells whether the user has chosen this reaction already, in which case 0 is sent to
    // take it back. If the message isn't loaded, that can't be known, and the reaction goes out as
    // picked.
    const tg_gui_message_row* const row =
        state != nullptr ? state->messages.at(state->messages.place_of(message_id)) : nullptr;
    return row != nullptr ? tg_reaction_choice_cp(row->reactions, reaction) : reaction;
}

// Not every answer says how the message stands now.
void learn_result(tg_session& session, const tg_mtproto_rpc_result& answer, std::uint32_t message_id)
{
    tg_session_take_updates(session, answer);
    // Saves a second request where the answer spoke of this message. It holds only because
    // tg_gui_session_react() applied older news before it sent anything.
    if (session.news.reactions.find(tg_place_of(session.open.chat, message_id)) == nullptr &&
        ask_for(session, {&message_id, 1}) == tg_outcome::answered)
        tg_gui_log("react: polled msg %lu, %u queued", message_id, session.news.reactions.items().size());
    tg_chat_reactions_apply(session);
}

}  // namespace

tg_wording tg_mtproto_reaction_failure_text(std::string_view refusal)
{
    const auto* const known = std::ranges::find(failures, refusal, &failure::error);
    if (known != failures.end())
        return {known->text, known->english};
    // These refusals have no entry in the table: a wait gets its own text, and anything else a
    // general one.
    return tg_forced_wait(refusal) ? tg_wording{470, "Please wait before reacting again."}
                                   : tg_wording{471, "Could not change the reaction. Please try again."};
}

tg_outcome tg_gui_session_react(tg_session& session, std::uint32_t message_id, char32_t reaction)
{
    if (!session.open.chat || message_id == 0)
        return tg_outcome::failed;
    // What came before would be taken for the answer.
    tg_chat_reactions_apply(session);
    // Comes after the news was applied, as the choice depends on the reactions that the row has
    // now.
    const char32_t chosen = choice(session, message_id, reaction);
    tg_mtproto_rpc_result answer;
    const tg_outcome outcome = session.set(answer, "messages.sendReaction", tg_mtproto_build_messages_send_reaction,
                                           session.open.chat, message_id, chosen);
    if (outcome != tg_outcome::answered) {
        tg_gui_log("react: failed rc %d (%.48s)", static_cast<int>(outcome), session.refusal());
        // Without an answer the reaction may have arrived all the same, so the user reads that it
        // isn't confirmed, not that it failed.
        say(session, tg_str(outcome == tg_outcome::no_answer ? tg_not_confirmed
                                                             : tg_mtproto_reaction_failure_text(session.refusal())));
        return outcome;
    }
    learn_result(session, answer, message_id);
    // What was sent decides, not what was picked: picking a chosen reaction again sends 0 and
    // reads as removed.
    say(session, chosen != 0 ? tg_str(473, "Reaction sent") : tg_str(472, "Reaction removed"));
    return tg_outcome::answered;
}

tg_outcome tg_gui_session_allowed_reactions(tg_session& session, tg_allowed_reactions& allowed)
{
    constexpr std::int64_t an_hour = 3600;
    const tg_input_peer& chat = session.open.chat;
    // The default allows all. It stands for private chats, which are never asked about, and for
    // whatever the answer leaves open.
    allowed = {};
    if (!chat.is_group())
        return tg_outcome::answered;
    const tg_chat_reactions* const known = session.lists.reactions.find<tg_peer>(chat);
    if (known != nullptr && known->holds.runs()) {
        allowed = known->allowed;
        return tg_outcome::answered;
    }
    tg_mtproto_rpc_result answer;
    const tg_outcome outcome = session.ask(answer, "getFullChat (reactions)", tg_mtproto_build_get_full_chat, chat);
    if (outcome == tg_outcome::answered)
        (void)tg_mtproto_scan_chat_reactions(answer, allowed);
    tg_gui_log("react: chat allows mode %d, %d listed (rc %d)", static_cast<int>(allowed.mode), allowed.count,
               static_cast<int>(outcome));
    // Where Telegram doesn't tell, the user may try.
    if (outcome != tg_outcome::answered && outcome != tg_outcome::refused)
        return outcome;
    session.lists.reactions.note({chat, allowed, tg_countdown(an_hour)});
    return tg_outcome::answered;
}

void tg_gui_session_refresh_reactions(tg_session& session)
{
    constexpr std::int64_t pause = 20;
    if (session.state() == nullptr || !session.open.chat)
        return;
    // Each call wants a fresh reading; the pause handed over below is there to space the requests.
    session.read_again(tg_reading::reactions);
    session.read_when_due(tg_reading::reactions, read_shown, pause);
}
