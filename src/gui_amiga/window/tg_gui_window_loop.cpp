#include "tg_gui_window_loop.hpp"

// The window's loop. A pass waits for anything that concerns the window, gives each message to the function
// for its class, and then does a little of all that goes on beside the user.
#include <algorithm>
#include <array>
#include <utility>

#include "tg_guard.hpp"
#include "tg_gui_composer.hpp"
#include "tg_gui_new_versions.hpp"
#include "tg_gui_news.hpp"
#include "tg_gui_paint.hpp"
#include "tg_gui_photo_saving.hpp"
#include "tg_gui_pick_actions.hpp"
#include "tg_gui_rexx.hpp"
#include "tg_gui_sidebar.hpp"
#include "tg_gui_timer.hpp"
#include "tg_gui_typing_ahead.hpp"
#include "tg_gui_window_avatars.hpp"
#include "tg_gui_window_history.hpp"
#include "tg_gui_window_keys.hpp"
#include "tg_gui_window_login.hpp"
#include "tg_gui_window_menu.hpp"
#include "tg_gui_window_mouse.hpp"
#include "tg_gui_window_news.hpp"
#include "tg_gui_window_photos.hpp"
#include "tg_gui_window_poll.hpp"
#include "tg_gui_window_rexx.hpp"
#include "tg_gui_window_settings.hpp"
#include "tg_gui_window_transfer.hpp"
#include "tg_gui_window_viewer.hpp"
#include "tg_gui_workbench_notices.hpp"
#include "tg_log.hpp"
#include "tg_platform.hpp"
#include "tg_session_drafts.hpp"
#include "tg_transfers.hpp"

namespace {

constexpr std::uint32_t timer_interval = 2000;
// The system's own ticks come only to an active window, and its new size may not wait for that, nor may photos.
constexpr std::uint32_t short_interval = 150;
constexpr int ticks_per_blink = 5;  // half a second

// --- messages ---

void begin_resize(tg_gui_chat_window& window, const tg_gui_event&)
{
    if (window.resize_ticks == 0)
        tg_gui_log("resize: begin");
    window.backend.measure_geometry();
    window.backend.resizing = true;
    window.resize_ticks = 1;
}

void refresh(tg_gui_chat_window& window, const tg_gui_event&)
{
    BeginRefresh(window.window);
    window.backend.measure_geometry();
    if (window.resize_ticks > 0)
        window.backend.fill_rect(tg_pen_page, {0, 0, window.backend.width(), window.backend.height()});
    else
        tg_gui_window_refresh(window.state, window.backend);
    EndRefresh(window.window, true);
}

void close_gadget(tg_gui_chat_window& window, const tg_gui_event& event)
{
    if (event.is_iconify_gadget()) {
        tg_gui_log("window: iconify gadget");
        window.end = tg_gui_window_end::park;
    } else if (const char* const cancelled = tg_gui_window_cancel_transfer(window)) {
        tg_gui_log("window: close gadget = cancel %s", cancelled);
    } else {
        tg_gui_log("window: close gadget");
        window.end = tg_gui_window_end::quit;
    }
}

void tick(tg_gui_chat_window& window, const tg_gui_event& event)
{
    tg_gui_state& state = window.state;
    window.pass.tick = true;
    tg_gui_window_track_rmbtrap(state, window.backend, event.x, event.y);
    if (window.shows_chats() && state.keys == tg_gui_keys::nobody)
        return;
    if (++window.caret_ticks < ticks_per_blink)
        return;
    window.caret_ticks = 0;
    state.composer.caret_shown = !state.composer.caret_shown;
    tg_gui_window_paint_caret(state, window.backend);
}

struct message_row {
    std::uint32_t kind;
    void (*handle)(tg_gui_chat_window& window, const tg_gui_event& event);
    bool is_input = false;  // of the user
};
constexpr std::array message_rows{
    message_row{IDCMP_VANILLAKEY, tg_gui_window_vanilla_key, true},
    message_row{IDCMP_RAWKEY, tg_gui_window_raw_key, true},
    message_row{IDCMP_MOUSEBUTTONS, tg_gui_window_button, true},
    message_row{IDCMP_MOUSEMOVE, tg_gui_window_pointer, true},
    message_row{IDCMP_EXTENDEDMOUSE, tg_gui_window_wheel, true},
    message_row{IDCMP_MENUPICK, tg_gui_window_menu_pick},
    message_row{IDCMP_NEWSIZE, begin_resize},
    message_row{IDCMP_REFRESHWINDOW, refresh},
    message_row{IDCMP_CLOSEWINDOW, close_gadget},
    message_row{IDCMP_INTUITICKS, tick},
};

// Nobody can guess when the next one comes.
void feed_random_generator(const tg_gui_event& event)
{
    tg_platform_note_input_event(event.kind ^ (std::uint32_t{event.code} << 16) ^ event.qualifier,
                                 (static_cast<std::uint32_t>(event.x) << 16) ^ static_cast<std::uint32_t>(event.y));
}

// The user is at the keyboard, or at the open chat.
void note_touch(tg_gui_chat_window& window, const tg_gui_event& event)
{
    const bool is_character = event.kind == IDCMP_VANILLAKEY;
    if (is_character || event.kind == IDCMP_RAWKEY)
        window.last.key = tg_platform_milliseconds();
    // What he sees is read now, and the chat's row has no number any more.
    if (is_character || (event.is_press() && event.x >= tg_gui_sidebar_w(window.backend)))
        window.state.unpainted.all |= !std::exchange(window.state.touched, true);
}

void take(tg_gui_chat_window& window, IntuiMessage* message)
{
    tg_gui_event event(*message);
    ReplyMsg(message);
    constexpr std::int32_t slack = 4;
    if (window.hands.drops(event, window.backend.sized(slack)))
        event.kind = 0;
    window.forget_former(event.time);
    const bool is_lost = tg_gui_window_loses(window, event);
    const auto* const row = std::ranges::find(message_rows, event.kind, &message_row::kind);
    if (row == message_rows.end())
        return;
    const bool is_for_transfer = event.is_escape() && window.transfer_request.escapes > 0;
    window.transfer_request.escapes -= is_for_transfer ? 1 : 0;
    // Nothing may be left to cancel.
    if (is_for_transfer && !tg_gui_session_transfer_busy(window.session))
        return;
    if (event.kind != IDCMP_INTUITICKS)
        window.note_input();
    if (is_lost) {
        tg_gui_window_drop_blind(window, event);
        return;
    }
    if (tg_gui_window_stays(window, event))
        return;
    if (row->is_input) {
        feed_random_generator(event);
        note_touch(window, event);
    }
    const tg_gui_unseen before = window.state.unseen;
    if (row->is_input && window.shows_settings() && !event.is_command())
        tg_gui_window_settings_input(window, event);
    else
        row->handle(window, event);
    tg_gui_window_close_late_menu(window, before);
    tg_gui_draft_note(window.session);
}

void take_messages(tg_gui_chat_window& window)
{
    tg_gui_window_take_viewer_messages(window);
    for (;;) {
        // Also behind the last one: a script's line or a pop-up may lead elsewhere next.
        tg_gui_window_note_dropped_files(window, window.shown_place());
        auto* const message = GetMsg<IntuiMessage>(window.window->UserPort);
        if (message == nullptr)
            return;
        take(window, message);
        window.end_waiting();
    }
}

// Each comes behind all that the user did before it, which was meant for the window as he saw it.
void take_lines(tg_gui_chat_window& window)
{
    // What comes behind the last one is for the icon.
    while (window.end == tg_gui_window_end::none && tg_gui_rexx_has_lines()) {
        take_messages(window);
        if (window.end == tg_gui_window_end::none)
            tg_gui_window_take_line(window);
        window.end_waiting();
    }
}

// What changes the composer's text or moves its cursor. A name behind "@" is left out, since Telegram would be asked
// for it, and so are earlier texts, which may hold one.
bool is_plain_writing(const tg_gui_chat_window& window, const tg_gui_event& event)
{
    const tg_gui_state& state = window.state;
    if (state.keys != tg_gui_keys::composer || state.composer.text.view().find('@') != std::string_view::npos)
        return false;
    if (event.kind == IDCMP_RAWKEY)
        return event.code != raw_up && event.code != raw_down;
    return event.kind == IDCMP_VANILLAKEY && !event.is_command() && event.code != '@' &&
           (event.code >= ' ' || event.code == vanilla_backspace);
}

// What needs nobody but the window.
bool is_for_window_alone(const tg_gui_chat_window& window, const tg_gui_event& event)
{
    if (event.kind == 0 || event.kind == IDCMP_INTUITICKS || event.kind == IDCMP_REFRESHWINDOW)
        return true;
    const bool shows_messages = window.shows_chats() && !window.shows_settings() && !window.state.menu.open;
    return shows_messages && (event.kind == IDCMP_MOUSEMOVE || event.kind == IDCMP_EXTENDEDMOUSE ||
                              (!window.state.picking.active && is_plain_writing(window, event)));
}

bool may_go_on_meanwhile(tg_gui_chat_window& window)
{
    const std::vector<tg_gui_event> waiting = window.waiting();
    return !waiting.empty() &&
           (is_for_window_alone(window, waiting.front()) || tg_gui_window_is_blind(window, waiting.front()));
}

// --- what every pass does behind them ---

// Once the user has let go of the border for a moment: until then each size would be painted for nothing.
void rebuild_after_resize(tg_gui_chat_window& window)
{
    if (window.resize_ticks == 0)
        return;
    if (window.pass.tick && !window.pass.input && !window.has_messages())
        --window.resize_ticks;
    if (window.resize_ticks > 0)
        return;
    tg_gui_log("resize: rebuild begin");
    window.backend.measure_geometry();
    window.backend.buffer_alloc();
    window.backend.resizing = false;
    tg_gui_log("resize: repaint begin");
    window.paint();
    window.state.unpainted.all = false;
    tg_gui_log("resize: repaint done");
    RefreshWindowFrame(window.window);
    tg_gui_log("resize: end");
}

// What was picked may have been deleted, or have made way for other messages. All keys but one would do nothing.
void end_empty_picking(tg_gui_chat_window& window)
{
    if (window.state.picking.active && tg_gui_picked_count(window.state) == 0)
        tg_gui_window_end_picking(window);
}

// Whoever types would have to wait for a slow paint, and the news can. Whoever has clicked means what stands there now.
bool may_show_news(const tg_gui_chat_window& window)
{
    if (window.has_orders())
        return false;
    constexpr std::int64_t second = 1000;
    constexpr std::int64_t slow = 300;
    const std::int64_t pause = std::min(window.paint_time / second + 2, std::int64_t{10}) * second;
    return window.state.keys != tg_gui_keys::composer || window.paint_time <= slow ||
           tg_platform_milliseconds() - window.last.key >= pause;
}

void repaint(tg_gui_chat_window& window)
{
    if (window.resize_ticks > 0)
        return;
    const tg_gui_change_bits changes = std::exchange(window.state.unpainted, {});
    if (changes.all || (window.has_news && may_show_news(window)))
        window.paint();
    else if (changes.header)
        tg_gui_window_paint_area(window.state, window.backend, tg_gui_paint_header_area);
}

// Otherwise it would wait for the news, on a slow link for seconds. While a text is held it has to: whoever presses
// Return again, since nothing seems to have happened, would send that.
void show_what_user_did(tg_gui_chat_window& window)
{
    if (!window.pass.tick || window.state.unseen.holds_text)
        return;
    repaint(window);
    // What he has typed during a slow paint would wait for the news, too.
    tg_gui_window_take_typing(window);
}

// What comes up by itself.
void ask_user(tg_gui_chat_window& window)
{
    for (const auto ask :
         {tg_gui_window_offer_found_update, tg_gui_window_tell_closed, tg_gui_window_tell_service_notices}) {
        if (!window.may_ask())
            return;
        // Nothing is painted as long as the question is open.
        repaint(window);
        ask(window);
    }
}

// Before the news are told.
void note_presence(tg_gui_chat_window& window)
{
    window.state.notifications.away = !window.is_looked_at();
}

// Whoever looks at a chat has seen its news.
void forget_seen_news(tg_gui_chat_window& window)
{
    tg_gui_state& state = window.state;
    const tg_peer chat = tg_gui_open_chat_peer(state);
    if (!state.notifications.away && window.shows_chats() && !state.sidebar.lists_found() && chat)
        tg_gui_notify_seen(state, chat);
}

constexpr std::array steps{
    tg_gui_window_open_told,
    rebuild_after_resize,
    tg_gui_window_take_dropped_files,
    tg_gui_window_continue_transfer,
    tg_gui_window_keep_photo_files,
    tg_gui_window_show_photos,
    tg_gui_window_show_viewer,
    tg_gui_window_continue_saving,
    tg_gui_window_fetch_avatar,
    tg_gui_window_load_older,
    tg_gui_window_look_for_scan,
    note_presence,
    tg_gui_window_put_back_chats,
    show_what_user_did,
    tg_gui_window_poll_session,
    end_empty_picking,
    ask_user,
    repaint,
    tg_gui_window_keep_blind_text,
    forget_seen_news,
    tg_gui_window_tell_news,
};

// --- what ends it from outside ---

// While a file is on its way nobody waits, and its next piece follows at once. So do the steps through a drawer.
std::uint32_t wait_for_anything(tg_gui_chat_window& window, std::uint32_t others)
{
    if (tg_gui_session_transfer_busy(window.session) || window.photo_files.is_pending() || window.owes_photos)
        return 0;
    return Wait(window.window->UserPort->signal() | window.viewer.signal() | SIGBREAKF_CTRL_C |
                tg_platform_gui_drop_sigmask() | others);
}

void look_for_workbench(tg_gui_chat_window& window, tg_gui_workbench_notices& notices)
{
    // A script may just have ended it in another way, from which it doesn't come back by itself.
    if (!notices.take(window.own_screen == nullptr) || window.end != tg_gui_window_end::none)
        return;
    tg_gui_log("window: Workbench about to close, closing");
    window.end = tg_gui_window_end::make_way;
}

void look_for_break(tg_gui_chat_window& window, std::uint32_t signals)
{
    if (((signals | SetSignal(0, SIGBREAKF_CTRL_C)) & SIGBREAKF_CTRL_C) == 0)
        return;
    tg_gui_log("window: Ctrl-C");
    window.end = tg_gui_window_end::quit;
}

}  // namespace

void tg_gui_window_take_typing(tg_gui_chat_window& window)
{
    // Whoever waits may have more to show at the end.
    const bool owes_paint = std::exchange(window.state.unpainted.all, false);
    while (may_go_on_meanwhile(window))
        take(window, GetMsg<IntuiMessage>(window.window->UserPort));
    if (window.state.unpainted.all && window.resize_ticks == 0)
        window.paint();
    window.state.unpainted.all |= owes_paint;
}

void tg_gui_window_run(tg_gui_chat_window& window, tg_gui_timer& timer, tg_gui_workbench_notices& notices)
{
    window.last.tick = window.last.receive = window.last.input = tg_platform_milliseconds();
    const tg_at_scope_end keep_text([&window] { tg_gui_window_keep_blind_text(window); });
    while (window.end == tg_gui_window_end::none) {
        window.pass = {};
        tg_gui_window_meet_datacentre(window);
        const bool is_busy = window.resize_ticks > 0 || tg_gui_window_awaits_photos(window);
        timer.set(is_busy ? short_interval : timer_interval);
        const std::uint32_t signals = wait_for_anything(
            window, timer.signal() | notices.signal() | tg_gui_rexx_signal() | tg_gui_notify_signal(window.told_news));
        window.end_waiting();
        window.pass.tick = timer.take();
        take_lines(window);
        look_for_workbench(window, notices);
        look_for_break(window, signals);
        if (window.end == tg_gui_window_end::none)
            take_messages(window);
        if (window.end != tg_gui_window_end::none)
            return;
        for (const auto step : steps) {
            step(window);
            window.end_waiting();
        }
    }
}
