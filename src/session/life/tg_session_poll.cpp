#include "tg_apply_news.hpp"
#include "tg_catch_up.hpp"
#include "tg_chat_reading.hpp"
#include "tg_known_chats.hpp"
#include "tg_list_news.hpp"
#include "tg_log.hpp"
#include "tg_look_again.hpp"
#include "tg_message_pins.hpp"
#include "tg_open_chat.hpp"
#include "tg_place_page.hpp"
#include "tg_presence.hpp"
#include "tg_reacting.hpp"
#include "tg_saving_drafts.hpp"
#include "tg_session_life.hpp"
#include "tg_topics.hpp"
#include "tg_writing_rights.hpp"

namespace {

constexpr std::uint32_t patience_for_news = 3;

// --- what a full poll asks for ---

void refresh_topics(tg_session& session)
{
    constexpr std::int64_t usual_pause = 30;
    constexpr std::int64_t with_news = 5;
    const tg_gui_state* const state = session.state();
    if (state == nullptr || !tg_is_list_idle(session) || !session.open.is_forum)
        return;
    const bool are_listed = state->sidebar.shows == tg_gui_list::topics;
    // Somebody may open the closed one again.
    if (!are_listed && tg_gui_session_refusal_here(session) != "TOPIC_CLOSED")
        return;
    if (!session.readings[tg_reading::topics].was_read_within(usual_pause))
        session.read_again(tg_reading::topics);
    if (session.readings[tg_reading::topics].is_due(are_listed ? with_news : usual_pause))
        (void)tg_gui_session_fetch_topics(session);
}

void read_newer(tg_session& session)
{
    std::uint32_t shown = 0;
    if (!session.open.is_chosen() || session.open.has_ended)
        return;
    // What else is said of the place stays.
    const bool may_have_failed = session.open.newest_id == 0;
    const auto read = [&shown](tg_session& open) { return tg_gui_session_read_newer(open, shown); };
    session.read_again(tg_reading::newest);
    if (session.read_when_due(tg_reading::newest, read) != tg_reading_end::read)
        return;
    if (may_have_failed)
        tg_take_back_failure(session);
    if (tg_is_list_idle(session))
        tg_follow_topics(session);
}

// The others read what the user wrote just now. Otherwise it's enough to look now and then.
void read_marks(tg_session& session)
{
    constexpr std::uint32_t every = 5;
    const tg_gui_state* const state = session.state();
    if (state == nullptr || !session.open.is_chosen() || session.open.has_ended)
        return;
    const bool is_fifth = ++session.schedule.read_mark_polls % every == 0;
    if (is_fifth || tg_gui_driver_has_unseen_own(*state))
        session.read_again(tg_reading::read_marks);
    session.read_when_due(tg_reading::read_marks, tg_gui_session_fetch_read_marks);
}

// What it finds is only noted.
void read_missed(tg_session& session)
{
    if (session.schedule.catches_up && session.readings[tg_reading::missed].is_due())
        (void)tg_gui_session_catch_up(session);
}

// The user waits for the news after an outage, and so it also looks for a connection.
void catch_up(tg_session& session)
{
    constexpr std::uint32_t every = 30;
    for (const tg_reading what : {tg_reading::missed, tg_reading::chats})
        session.read_on_each_connection(what);
    if (++session.schedule.polls % every == 0 || !session.context.connected || session.updates.has_gap())
        session.read_again(tg_reading::missed);
    read_missed(session);
}

// With each message, all of the file would be written.
void save_unread(tg_session& session)
{
    constexpr std::int64_t pause = 30;
    tg_countdown& rest = session.schedule.unread_pause;
    if (rest.runs())
        return;
    rest.start(pause);
    tg_save_unread(session);
}

// What found no room on the disk. Drafts see to it themselves.
void save_lists_again(tg_session& session)
{
    tg_session_chats& chats = session.chats;
    const auto save = [](auto&... lists) { (lists.save_again(), ...); };
    save(chats.pins, chats.archived, chats.hidden, chats.hidden_messages, session.saved_files);
}

// The difference tells the news one by one, and so before an answer that only says how many they are.
constexpr std::array poll_steps{refresh_topics,
                                read_newer,
                                tg_look_again,
                                catch_up,
                                read_marks,
                                tg_gui_session_refresh_reactions,
                                tg_gui_session_pinned_step,
                                tg_read_more_chats,
                                tg_gui_session_drafts_tick,
                                save_unread,
                                save_lists_again};

// Without waiting for more than is there.
void receive(tg_session& session)
{
    constexpr std::uint32_t longest = 1;
    if (!session.context.connected)
        return;
    const tg_net_patience patience(longest);
    tg_mtproto_close_when_ended(session.context, {session.log, "gui receive"});
    if (!session.context.connected)
        tg_gui_log("receive_pending: frame failed; reconnect on full tick");
}

}  // namespace

void tg_gui_session_receive_pending(tg_session& session)
{
    if (!session.is_open)
        return;
    receive(session);
    tg_session_step step(session, patience_for_news);
    step.keep_link();
    // Whoever types has no tick for minutes, and some messages only the difference tells.
    read_missed(session);
    tg_gui_session_apply_pushes(session);
}

void tg_gui_session_tick(tg_session& session)
{
    if (!session.is_open)
        return;
    tg_gui_log("tick: begin");
    // What Telegram still tells belongs to nobody in this drawer any more.
    if (!tg_mtproto_still_keeps_login())
        return;
    // Without a connection its first request is the last one, also of those that the news ask for.
    const tg_session_step step(session, patience_for_news);
    for (const auto ask : poll_steps)
        ask(session);
    // Where no chat is open, or nothing new comes in it, nobody has asked for anything.
    receive(session);
    tg_gui_log("tick: end");
    tg_gui_session_apply_pushes(session);
    if (const std::optional<bool> has_link = step.has_link())
        session.count_link(*has_link);
}

void tg_gui_session_take_news(tg_session& session)
{
    tg_gui_session_receive_pending(session);
    // Nobody pushes what was written during an outage, which may only show here.
    const tg_mtproto_auth_context& context = session.context;
    if (!context.connected || !session.readings[tg_reading::missed].was_read_on(context.session.session_id))
        tg_gui_session_tick(session);
}

std::int64_t tg_gui_session_display_now(const tg_session& session)
{
    return session.local_now();
}

tg_gui_change_bits tg_gui_session_take_changes(tg_session& session)
{
    tg_gui_state* const state = session.state();
    return state != nullptr ? std::exchange(state->unpainted, {}) : tg_gui_change_bits();
}

std::uint32_t tg_gui_session_link_failures(const tg_session& session)
{
    return session.link_failures;
}

std::int64_t tg_gui_session_tick_pause(const tg_session& session, std::int64_t usual, std::int64_t longest)
{
    constexpr std::int64_t shortest = 5'000;
    constexpr std::uint32_t most_doublings = 4;
    const std::uint32_t failures = tg_gui_session_link_failures(session);
    if (failures < 2)
        return usual;
    return std::max(usual, std::min(shortest << std::min(failures - 2, most_doublings), longest));
}
