/*
 * Shows news in the window title, in notices and to ARexx, and opens the chat or topic that a
 * clicked notice names. A click brings the window to the front in any case, but changes the chat
 * only if that interrupts neither writing nor a search. Opening a place first clears away the menu
 * and the settings, then opens the chat, its topic if it is a forum, and goes to the newest
 * messages.
 */
#include "tg_gui_window_news.hpp"

// How the window tells of news while the user is elsewhere, and brings him to them.
#include "tg_gui_commands.hpp"
#include "tg_gui_composer_actions.hpp"
#include "tg_gui_news.hpp"
#include "tg_gui_requesters.hpp"
#include "tg_gui_rexx.hpp"
#include "tg_gui_settings.hpp"
#include "tg_gui_typing.hpp"
#include "tg_known_chats.hpp"

namespace {

// What he is in the middle of stays as it is.
bool may_leave_chat(const tg_gui_state& state)
{
    // An empty composer doesn't hold him back, but the search box does even while it is empty.
    const bool is_writing = state.keys == tg_gui_keys::composer && !state.composer.text.empty();
    return !is_writing && state.keys != tg_gui_keys::search_box && !state.sidebar.lists_found();
}

void show_title(tg_gui_chat_window& window)
{
    const tg_plain_text<64> title = tg_gui_notify_title(window.state);
    // An unchanged title isn't set again, which spares a redraw of the title bar.
    if (title.view() == window.window->Title)
        return;
    // Intuition keeps the pointer and not a copy, so the text has to live in the window object and
    // not in the local variable.
    window.title = title;
    SetWindowTitles(window.window, window.title.c_str(), nullptr);
}

}  // namespace

void tg_gui_window_come_forward(tg_gui_chat_window& window)
{
    ScreenToFront(window.window->WScreen);
    WindowToFront(window.window);
    ActivateWindow(window.window);
}

void tg_gui_window_open_told(tg_gui_chat_window& window)
{
    const tg_gui_told_place place = tg_gui_notify_clicked(window.told_news);
    if (!place.chat)
        return;
    tg_gui_window_come_forward(window);
    if (window.shows_chats() && may_leave_chat(window.state))
        tg_gui_window_open_place(window, place);
}

void tg_gui_window_open_place(tg_gui_chat_window& window, const tg_gui_told_place& place)
{
    // A chat that is neither in the list nor known to the session can't be opened, so everything
    // stays as it is.
    const bool is_listed = window.state.chats.find(tg_row_of_chat(place.chat)) != nullptr;
    if (!is_listed && !tg_gui_session_peer(window.session, place.chat))
        return;
    tg_gui_give_keys(window.state, tg_gui_keys::nobody);
    // As long as its messages are on their way, he sees what covered it, and clicks there.
    if (window.state.menu.open || window.shows_settings())
        window.drop_typed_ahead();
    tg_gui_close_menu(window.state);
    if (window.shows_settings()) {
        tg_gui_settings_show(window.state, false);
        window.say_ready();
    }
    tg_gui_window_open_chat(window, place.chat);
    // Asked after the chat was opened, because session.open tells of the chat that is open now.
    if (window.session.open.is_forum && place.topic != 0)
        tg_gui_window_open_topic(window, place.topic);
    tg_gui_window_jump_to_bottom(window);
}

void tg_gui_window_tell_service_notices(tg_gui_chat_window& window)
{
    constexpr std::size_t width = 60;
    static tg_gui_reply_text text;
    // Leaves before the notices are taken, so they wait for a later call.
    if (window.state.keys != tg_gui_keys::nobody || !window.shows_chats())
        return;
    // The list is emptied before the first requester, so notices that arrive while one is up are
    // kept for the next call and don't disturb this loop.
    for (const auto& notice : std::exchange(window.state.service_notices, {})) {
        window.let_go();
        tg_gui_wrap_text(text, notice, width);
        const auto shown = tg_gui_requester_text(text, tg_gui_requester_lines(*window.window->WScreen));
        tg_gui_amiga_easyreq_args(window.window, {"Telegram", shown.c_str(), tg_str(600, "OK")});
    }
}

void tg_gui_window_tell_news(tg_gui_chat_window& window)
{
    Screen* const workbench = window.own_screen == nullptr ? window.window->WScreen : nullptr;
    tg_gui_notify_news(window.told_news, window.state, window.session, workbench);
    tg_gui_rexx_tell_news(window.state);
    show_title(window);
}
