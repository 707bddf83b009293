/*
 * Plays the sounds that are due and shows, renews or closes the pop-up. tg_gui_notify_news does
 * this by comparing the count of news with the one in told, which also carries the place, the time
 * and the window from call to call. It has to run without fresh news too, since it polls the
 * player and ends the pop-up after its time. A click ends it earlier and yields the place that was
 * shown when the button went down.
 */
#include "tg_gui_news.hpp"

#include <algorithm>
#include <ctime>
#include <utility>

#include "tg_gui_ring.hpp"
#include "tg_log.hpp"
#include "tg_notify_player.hpp"
#include "tg_platform.hpp"

namespace {

// What is said of the latest one.
tg_gui_popup_content content_of(const tg_gui_state& state)
{
    const tg_gui_notifications& news = state.notifications;
    tg_gui_popup_content content{.text = tg_gui_notify_popup_text(state),
                                 .is_count = news.mode == tg_notify_mode::popup || news.last_text.empty()};
    // A chat that isn't among the rows leaves the colour empty, and the pop-up uses its default
    // for the name.
    if (const tg_gui_chat_row* const row = state.chats.at(state.chats.place_of(tg_row_of_chat(news.last_peer))))
        content.avatar_colour = row->colour;
    return content;
}

void show_popup(tg_gui_told_news& told, const tg_gui_state& state, Screen* wanted)
{
    const tg_gui_told_place before =
        std::exchange(told.place, {state.notifications.last_peer, state.notifications.last_topic});
    told.time = tg_platform_milliseconds();
    Screen* const screen = wanted != nullptr ? wanted : LockPubScreen(nullptr);
    if (screen == nullptr)
        return;
    const tg_gui_popup_content content = content_of(state);
    if (told.popup != nullptr && told.popup->is_on(*screen)) {
        told.popup->show(content);
        // The same window now shows another message. The former place and the moment of the change
        // let tg_gui_notify_clicked judge a press that was meant for the old text.
        told.former = before;
        told.changed_at = tg_gui_press_time::now().microseconds();
    } else {
        told.popup.reset();
        told.popup = tg_gui_popup_window::open(*screen, content);
    }
    // Only a screen that was locked here is unlocked, and not before the window is open, as the
    // lock keeps the screen from closing until then.
    if (screen != wanted)
        UnlockPubScreen(nullptr, screen);
}

}  // namespace

void tg_gui_notify_news(tg_gui_told_news& told, tg_gui_state& state, const tg_session& session, Screen* screen)
{
    constexpr std::int64_t shown_for = 10'000;
    const tg_gui_notifications& news = state.notifications;
    const bool wants_popup = news.away && news.mode >= tg_notify_mode::popup;
    tg_notify_sound.poll();
    if (const char* const note = tg_notify_sound.news())
        tg_gui_log("notify: %.100s", note);
    // Ends a pop-up as soon as the user is back or turns them off, or 10 seconds after the latest
    // news.
    if (!wants_popup || tg_platform_milliseconds() - told.time >= shown_for)
        told.popup.reset();
    // The count is taken over even when no pop-up is wanted, so that news which came while the
    // user was there isn't shown once he leaves.
    if (std::exchange(told.count, news.told) == news.told)
        return;
    const std::int64_t now = std::max<std::int64_t>(std::time(nullptr), 0);
    while (const auto sound = tg_gui_notify_ring_take_sound(state.notifications, tg_gui_open_chat_peer(state),
                                                            session.notify_settings, session.server_time(), now))
        tg_gui_notify_sound(*sound);
    if (wants_popup)
        show_popup(told, state, screen);
}

std::uint32_t tg_gui_notify_signal(const tg_gui_told_news& told)
{
    return told.popup != nullptr ? told.popup->signal() : 0;
}

tg_gui_told_place tg_gui_notify_clicked(tg_gui_told_news& told)
{
    const std::optional click = told.popup != nullptr ? told.popup->take_click() : std::nullopt;
    if (!click)
        return {};
    told.popup.reset();
    return click->is_too_soon_after(told.changed_at) ? told.former : told.place;
}
