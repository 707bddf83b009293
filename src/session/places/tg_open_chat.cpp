/*
 * Changes which chat, topic or comment thread is open and fills the window for it. An opening
 * first works out the new place from the old one, keeps the old draft, replaces session.open and
 * the state tied to it, and then loads messages, header and read marks. That order matters, since
 * drafts and earlier marks are found through session.open. An answer may reveal that a channel has
 * gained or lost its topics, and then the chat is opened a second time in its new shape. Failures
 * are remembered with the place so that their status line can be taken back later.
 */
#include "tg_open_chat.hpp"

#include <algorithm>

#include "tg_avatars.hpp"
#include "tg_chat_list.hpp"
#include "tg_chat_room.hpp"
#include "tg_format.hpp"
#include "tg_guard.hpp"
#include "tg_locale.hpp"
#include "tg_log.hpp"
#include "tg_photos.hpp"
#include "tg_place_page.hpp"
#include "tg_presence.hpp"
#include "tg_saving_drafts.hpp"
#include "tg_session_drafts.hpp"
#include "tg_topics.hpp"

namespace {

// --- where the user goes ---

bool is_same(const tg_open_place& one, const tg_open_place& other)
{
    // Only what makes up the place counts. Label, read marks and failure may differ.
    return one.chat == other.chat && one.topic == other.topic && one.is_thread == other.is_thread;
}

// A forum has a list of topics only in a window, and begins with the general one. They are chosen within the forum
// that is open. On a console all of them are one chat, until one is chosen.
std::uint32_t topic_of(const tg_open_place& place, const tg_place_wish& wish, std::uint32_t topic_before)
{
    // Reopening comments without a wish stays with the thread that was open.
    if (place.is_thread)
        return wish.thread != 0 ? wish.thread : topic_before;
    // On a console is_forum is false for forums too, so a wished topic is kept for any channel.
    // Other kinds of chat have none.
    if (!place.is_forum)
        return place.chat.kind == tg_peer_kind::channel ? wish.topic : 0;
    // With topic 7 open, reopening the forum without a wish stays in 7. Coming from another chat,
    // topic_before is 0 and the general topic is taken.
    const std::uint32_t topic = wish.topic != 0 ? wish.topic : topic_before;
    return topic != 0 ? topic : tg_general_topic;
}

tg_open_place place_of(tg_session& session, const tg_peer& chat, const tg_place_wish& wish)
{
    // Empty for another chat, so that neither its topic nor its read marks can pass into the new
    // place.
    const tg_open_place before = session.is_open_chat(chat) ? session.open : tg_open_place();
    tg_open_place place{
        .chat = tg_gui_session_peer(session, chat), .label = before.label, .is_with_bot = before.is_with_bot};
    if (chat.kind == tg_peer_kind::self)
        place.label = tg_locale_utf8(tg_str(1786, "Saved Messages"));
    else if (const tg_peer_cache_entry* const known = session.known.find(chat)) {
        place.label = known->label();
        place.is_with_bot = known->bot;
    }

    const bool is_channel = place.chat.kind == tg_peer_kind::channel;
    // Comments stay comments when their chat is opened again. Whoever wants the group itself has
    // to leave the place first, as a visit does.
    place.is_thread = is_channel && (wish.thread != 0 || before.is_thread);
    place.is_forum = is_channel && !place.is_thread && session.state() != nullptr &&
                     tg_mtproto_channel_is_forum(session.forums, place.chat.id);
    place.topic = topic_of(place, wish, before.topic);
    // The same place keeps what was already told to Telegram, so it isn't told again, and the
    // failure text, so it can still be taken back. Other fields, such as the newest id, start anew
    // in either case.
    if (is_same(place, before)) {
        place.told_read = before.told_read;
        place.unread_mentions = before.unread_mentions;
        place.failure = before.failure;
    }
    return place;
}

void enter(tg_session& session, const tg_open_place& place)
{
    if (!session.is_open_chat(session.chat_with(place.chat)) || !is_same(place, session.open)) {
        // Has to come before session.open is replaced, because the text to take back is stored
        // there.
        tg_take_back_failure(session);
        session.forget<tg_place_memory>();
    }
    session.open = place;
}

// --- what it shows ---

void begin_anew(tg_session& session, bool is_other_place)
{
    // News collected so far is dropped even when the same place is opened again, since its
    // messages are about to be read afresh.
    session.news.pushed.clear();
    session.news.edits.clear();
    session.news.reactions.clear();
    session.news.pages.clear();
    session.news.typing.reset();
    tg_gui_photo_leave_place(session);
    session.mentions.read_again();
    session.readings.forget_place();
    session.read_again(tg_reading::pinned);
    session.front.on_place(is_other_place);
}

void forget_topics(tg_session& session)
{
    session.chats.shows_topics = false;
    session.topics = {};
    // Without a time of reading, show_topics can't take the topics of another forum for fresh
    // ones.
    session.readings[tg_reading::topics] = {};
}

// A forum whose general topic is empty begins with the choice of another one.
void ask_for_topic(tg_session& session)
{
    // The forum stays open with no topic chosen. tg_gui_session_open_chat notices this afterwards
    // and fills the composer anew, as it was filled for the general topic.
    session.open.topic = 0;
    tg_chat_message_view line;
    line.text = tg_locale_utf8(tg_str(1783, "Choose a topic in the list on the left"));
    line.anonymous = line.service = true;
    session.front.on_message(line);
    // The line just shown has no history above it to load.
    if (tg_gui_state* const state = session.state())
        state->messages.more_older = false;
}

// Otherwise it would look as if nobody had written there. The next poll tries again.
void tell_failure(tg_session& session, tg_outcome outcome)
{
    tg_gui_state* const state = session.state();
    // Why there is nothing more to read stands where he would write.
    if (state == nullptr || !session.open.chat || session.open.has_ended || outcome == tg_outcome::answered)
        return;
    // Kept with the place as well as shown, so that tg_take_back_failure can recognise its own
    // text in the status line.
    tg_display_text<80>& failure = session.open.failure;
    if (outcome == tg_outcome::refused)
        tg_format(failure, tg_str(367, "Telegram refused: %.48s"), session.refusal());
    else
        failure = tg_str(908, "No answer from Telegram");
    state->status = failure;
}

void load(tg_session& session)
{
    std::uint32_t shown = 0;
    tg_outcome outcome = tg_outcome::answered;
    // The outcome is also stored outside, because the difference between a refusal and no answer
    // is needed below and read_now doesn't hand it back.
    const auto read = [&](tg_session&) { return outcome = tg_show_newest(session, shown); };
    session.read_now(tg_reading::shown, read);
    const tg_open_place& open = session.open;
    if (shown > 0)
        return;
    // Only an answer without messages shows that the general topic is empty. After a failure the
    // user is told of that instead.
    if (outcome == tg_outcome::answered && open.is_forum && open.topic == tg_general_topic)
        ask_for_topic(session);
    else
        tg_gui_log("open_chat: EMPTY transcript, replaying quiet stream");
    tell_failure(session, outcome);
}

// They are read again when the user comes from elsewhere, or stayed for a while.
void show_topics(tg_session& session, tg_gui_state& state)
{
    constexpr std::int64_t stay_fresh = 10;
    const tg_session_topics& topics = session.topics;
    // Worked out before shows_topics is set below, or its first condition would hold even for a
    // forum just entered.
    const bool are_fresh = session.chats.shows_topics && state.sidebar.shows == tg_gui_list::topics &&
                           topics.list.count > 0 && session.readings[tg_reading::topics].was_read_within(stay_fresh);
    session.chats.shows_topics = true;
    // The rows are made here from the topics already held, when these are fresh or when new ones
    // couldn't be fetched.
    if (are_fresh || tg_gui_session_fetch_topics(session) != tg_outcome::answered)
        tg_gui_topics_project(session);
}

void show_header(tg_session& session)
{
    tg_gui_state* const state = session.state();
    if (state == nullptr)
        return;
    if (session.open.is_forum)
        show_topics(session, *state);
    tg_gui_topic_subtitle(session);
    // Written last, to replace whatever subtitle was set above.
    if (session.open.is_thread)
        state->header.subtitle = tg_str(1457, "Comments on a post");
}

// Mentions below are known to the user, or have a button of their own.
void begin_reading(tg_session& session)
{
    const tg_gui_state* const state = session.state();
    if (state == nullptr)
        return;
    const std::span rows = state->messages.rows();
    // Searched by id, so the result doesn't depend on the order of the rows. Without rows it
    // becomes 0, and then every mention that arrives counts as new.
    const auto newest = std::ranges::max_element(rows, {}, &tg_gui_message_row::id);
    session.open.old_mentions = newest != rows.end() ? newest->id : 0;
}

// The row of the chat that was left shows its draft now.
void refresh_list(tg_session& session)
{
    const tg_gui_state* const state = session.state();
    if (state == nullptr || state->sidebar.lists_found())
        return;
    // A list of topics left over from a forum doesn't belong beside a chat without them.
    const bool shows_old_topics = state->sidebar.shows == tg_gui_list::topics && !session.open.is_forum;
    if (shows_old_topics || !session.drafts.all().empty())
        tg_gui_session_reload_chats(session);
}

}  // namespace

void tg_gui_session_set_out(tg_session& session, const tg_peer& chat, const tg_place_wish& wish)
{
    if (!session.is_open)
        return;
    // Reads the composer and the rows' place, so it comes before anything is cleared.
    tg_gui_draft_leave(session);
    tg_gui_session_clear_rows(session);
    {
        // The new place is open only within this block, so that the composer gets its draft.
        // Afterwards session.open is the old one again.
        const tg_restore_at_scope_end there(session.open, place_of(session, chat, wish));
        tg_gui_draft_enter(session);
    }
    // Makes tg_gui_session_open_chat treat the arrival as another place, even if the user comes
    // back to the same chat.
    session.open.is_left = true;
}

void tg_gui_session_open_chat(tg_session& session, const tg_peer& chat, const tg_place_wish& wish)
{
    constexpr std::uint32_t patience = 10;
    if (!session.is_open || !chat)
        return;
    tg_gui_log("open_chat: start");
    // Worked out before anything is forgotten, because it takes over the topic, thread and marks
    // of the open place.
    const tg_open_place place = place_of(session, chat, wish);
    const bool is_other_chat = !session.is_open_chat(chat);
    const bool is_other_place = is_other_chat || session.open.is_left || !is_same(place, session.open);
    // The composer still holds the old place's text, and session.open still says whose it is.
    // After enter() the text would be kept under the new chat.
    if (is_other_place)
        tg_gui_draft_leave(session);
    if (is_other_chat)
        forget_topics(session);
    enter(session, place);
    begin_anew(session, is_other_place);
    // What is typed from now on is meant for the new place.
    if (is_other_place) {
        tg_gui_draft_enter(session);
        tg_move_drafts(session);
    }
    {
        const tg_session_step step(session, patience, tg_asked_by::user);
        load(session);
        // Telegram tells with the messages whether a channel has topics.
        if (!tg_follow_topics(session)) {
            // Skipped when the topics were followed, since the chat has then been opened again and
            // this was done there.
            show_header(session);
            (void)tg_gui_session_fetch_read_marks(session);
            tg_gui_session_fetch_avatar(session, chat, tg_first_contact::deferred);
        }
        // The user waits for the chat, and not for what he left behind.
        if (is_other_place)
            tg_gui_session_save_drafts(session);
    }
    // Loading may have ended in the choice of a topic. The composer then still has the general
    // topic's draft and is filled again for a forum without a chosen one.
    if (is_other_place && !session.open.is_chosen())
        tg_gui_draft_enter(session);
    // Needs the loaded rows: the highest id among them parts the old mentions from those that
    // arrive while the user looks.
    begin_reading(session);
    if (is_other_chat)
        refresh_list(session);
    tg_gui_log("open_chat: done");
}

void tg_take_back_failure(tg_session& session)
{
    tg_gui_state* const state = session.state();
    // The remembered text is dropped in any case, but the status line is cleared only if it still
    // says the same. Another message that has replaced it stays.
    const tg_display_text<80> failure = std::exchange(session.open.failure, {});
    if (state != nullptr && !failure.empty() && state->status == failure.view()) {
        state->status.clear();
        state->unpainted.all = true;
    }
}

bool tg_follow_topics(tg_session& session)
{
    const tg_open_place& open = session.open;
    const bool is_forum = tg_mtproto_channel_is_forum(session.forums, open.chat.id);
    // Comments keep their shape, and a place already left isn't opened again.
    if (session.state() == nullptr || open.chat.kind != tg_peer_kind::channel || open.is_thread || open.is_left ||
        open.is_forum == is_forum)
        return false;
    tg_gui_log(is_forum ? "open_chat: has topics now" : "open_chat: has no topics any more");
    // A copy, as session.open is replaced by the calls below.
    tg_open_place place = open;
    place.is_forum = is_forum;
    place.topic = is_forum ? tg_general_topic : 0;
    place.told_read = 0;
    // Comes before the opening, which would otherwise keep the text under the old shape of the
    // place and look for a draft in the new one.
    tg_gui_draft_take_along(session, place);
    // This leads back into this function through the opening. It ends there because place_of reads
    // the same list of forums, so that is_forum agrees with it the second time.
    tg_gui_session_open_chat(session, session.chat_with(place.chat));
    if (!is_forum)
        tg_gui_session_topics_leave(session);
    return true;
}

void tg_gui_session_go_to(tg_session& session, const tg_peer& chat, const tg_place_wish& wish)
{
    // Compared before enter() makes the new chat the open one.
    if (!session.is_open_chat(chat))
        forget_topics(session);
    session.chats.list_again(chat);
    enter(session, place_of(session, chat, wish));
}

void tg_gui_session_leave_place(tg_session& session)
{
    constexpr std::uint32_t patience = 3;
    // Needs the place that is still open, so it comes before the place is forgotten.
    tg_gui_draft_leave(session);
    forget_topics(session);
    session.forget<tg_place_memory>();
    begin_anew(session, true);
    tg_gui_draft_enter(session);
    if (tg_gui_state* const state = session.state()) {
        state->header = {};
        state->open_chat = {};
        state->chats.selected = tg_gui_none;
    }
    const tg_session_step step(session, patience);
    tg_gui_session_save_drafts(session);
}

bool tg_gui_session_topic_open(tg_session& session, std::uint32_t topic)
{
    const tg_open_place& open = session.open;
    if (!open.is_forum || topic == 0)
        return false;
    tg_gui_session_open_chat(session, session.chat_with(open.chat), {.topic = topic});
    return true;
}
