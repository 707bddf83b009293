#include "tg_gui_window_poll.hpp"

// The session beside the user: what came, and what it asks by itself. A request stops the whole window, so they are
// short and rare while he types.
#include <algorithm>

#include "tg_chat_mutes.hpp"
#include "tg_guard.hpp"
#include "tg_gui_menu.hpp"
#include "tg_gui_new_versions.hpp"
#include "tg_gui_window.hpp"
#include "tg_list_news.hpp"
#include "tg_log.hpp"
#include "tg_message_pins.hpp"
#include "tg_platform.hpp"
#include "tg_presence.hpp"
#include "tg_session_drafts.hpp"
#include "tg_session_life.hpp"
#include "tg_topics.hpp"
#include "tg_transfers.hpp"

namespace {

constexpr std::int64_t second = 1000;

tg_gui_startup_task reconnect = nullptr;

bool has_passed(std::int64_t since, std::int64_t time)
{
    return tg_platform_milliseconds() - since >= time;
}

// Also in the search box.
bool is_writing(const tg_gui_chat_window& window)
{
    return window.state.keys != tg_gui_keys::nobody;
}

// --- steps: when they are due, and what they do ---

void begin_day(tg_gui_chat_window& window)
{
    constexpr std::int64_t day = 86400;
    // New rows would close a menu that is open for one of them.
    if (window.state.menu.open)
        return;
    const auto today = static_cast<std::uint32_t>(tg_gui_session_display_now(window.session) / day + 1);
    if (std::exchange(window.state.messages.today, today) == today)
        return;
    // Chats and topics show the time for today, and the date for other days.
    window.session.refresh_previews();
    (void)tg_gui_topics_project(window.session);
    window.state.unpainted.all = true;
}

void tell_presence(tg_gui_chat_window& window)
{
    (void)tg_gui_session_presence(window.session, !window.state.notifications.away);
}

void read_pinned(tg_gui_chat_window& window)
{
    tg_gui_session_pinned_step(window.session);
}

void learn_mutes(tg_gui_chat_window& window)
{
    if (!is_writing(window) && !window.state.menu.open && !window.shows_settings())
        tg_gui_session_mutes_step(window.session);
}

// Only what the user can have seen: on a slow screen, news wait while he types.
void mark_as_read(tg_gui_chat_window& window)
{
    if (tg_gui_sees_newest(window.state) && !window.has_news)
        tg_gui_session_read_step(window.session);
}

void tell_typing(tg_gui_chat_window& window)
{
    const tg_gui_state& state = window.state;
    if (state.keys == tg_gui_keys::composer && state.options.typing_notices && !state.composer.text.empty() &&
        !tg_gui_session_transfer_busy(window.session))
        (void)tg_gui_session_typing_step(window.session);
}

// At other times it waits for the tick.
void receive(tg_gui_chat_window& window)
{
    const bool is_busy = is_writing(window) || tg_gui_session_transfer_busy(window.session);
    if (!is_busy || !has_passed(window.last.receive, second))
        return;
    window.last.receive = tg_platform_milliseconds();
    tg_gui_session_receive_pending(window.session);
}

void tick(tg_gui_chat_window& window)
{
    constexpr std::int64_t quiet = 2 * second;
    if (is_writing(window) && !has_passed(window.last.key, quiet + 1))
        return;
    // An opening fills the chat list.
    if (!window.session.is_open && !tg_is_list_idle(window.session))
        return;
    const std::int64_t usual = (tg_gui_session_transfer_busy(window.session) ? 10 : 2) * second;
    tg_gui_tick_if_due(window.session, usual, window.last.tick);
}

// Once, until it can be saved again.
void tell_unsaved(tg_gui_chat_window& window, bool is_unsaved, bool& is_told, const tg_wording& text)
{
    if (!std::exchange(is_told, is_unsaved) && is_unsaved)
        window.say(text);
}

// What was typed outlives a program that is killed. Not each letter goes to the disk, but nobody has to pause for it.
void keep_drafts(tg_gui_chat_window& window)
{
    constexpr std::int64_t quiet = 2 * second;
    constexpr std::int64_t longest = 10 * second;
    if (!has_passed(window.last.key, quiet) && !has_passed(window.last.keeping, longest))
        return;
    window.last.keeping = tg_platform_milliseconds();
    tg_gui_draft_note(window.session);
    tg_keep_drafts(window.session);
    tell_unsaved(window, !window.session.drafts.kept.is_saved(), window.has_unsaved_drafts,
                 {2860, "Could not save what you type: is the disk full?"});
}

void tell_unsaved_chats(tg_gui_chat_window& window)
{
    tell_unsaved(window, window.session.chats.is_unsaved, window.has_unsaved_chats,
                 {2862, "Could not save the chat list: is the disk full?"});
}

struct poll_step {
    void (*run)(tg_gui_chat_window& window);
    bool needs_link = true;  // and would keep the user waiting for nothing
};
constexpr std::array steps{poll_step{begin_day, false}, poll_step{tell_presence}, poll_step{read_pinned},
                           poll_step{learn_mutes}, poll_step{mark_as_read}, poll_step{tg_gui_window_look_for_updates},
                           poll_step{tell_typing}, poll_step{tell_unsaved_chats, false}, poll_step{keep_drafts, false},
                           poll_step{receive, false},
                           // It finds out when there is a link again.
                           poll_step{tick, false}};

}  // namespace

void tg_gui_window_set_reconnect(tg_gui_startup_task task)
{
    reconnect = task;
}

bool tg_gui_goes_on(const tg_session& session)
{
    const tg_gui_state* const state = session.state();
    const bool may_open = reconnect != nullptr && state != nullptr && state->mode == tg_gui_mode::chat &&
                          !session.is_logged_out && tg_gui_session_closed_reason().empty();
    return session.is_open || may_open;
}

void tg_gui_tick_if_due(tg_session& session, std::int64_t usual, std::int64_t& last)
{
    if (!tg_gui_goes_on(session) || !has_passed(last, tg_gui_session_tick_pause(session, usual)))
        return;
    if (session.is_open)
        tg_gui_session_tick(session);
    else
        reconnect(*session.state(), session);
    last = tg_platform_milliseconds();
    if (const std::uint32_t failures = tg_gui_session_link_failures(session); failures > 0)
        tg_gui_log("tick: link lost %lu in a row, next try in %lu s", std::min<std::uint32_t>(failures, 999U),
                   tg_gui_session_tick_pause(session, usual) / second);
}

void tg_gui_window_poll_session(tg_gui_chat_window& window)
{
    if (!window.pass.tick || !window.shows_chats() || !tg_gui_goes_on(window.session))
        return;
    const tg_restore_at_scope_end polling(window.polls, true);
    const tg_gui_change_bits by_user = tg_gui_session_take_changes(window.session);
    for (const poll_step& step : steps)
        if (!step.needs_link || tg_gui_session_link_failures(window.session) == 0)
            step.run(window);
    // What comes by itself waits for whoever types.
    tg_gui_change_bits& unpainted = window.state.unpainted;
    window.has_news = std::exchange(unpainted.all, by_user.all) || window.has_news;
    unpainted.header |= by_user.header;
    (void)tg_gui_context_follow(window.state);
}
