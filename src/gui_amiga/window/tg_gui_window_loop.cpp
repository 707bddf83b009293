#include "tg_gui_window_loop.hpp"

// The window's loop. A pass waits for anything that concerns the window, gives each message to the function
// for its class, and then does a little of all that goes on beside the user.
#include <algorithm>
#include <array>
#include <utility>

#include "tg_guard.hpp"
#include "tg_gui_composer.hpp"
#include "tg_gui_hit.hpp"
#include "tg_gui_new_versions.hpp"
#include "tg_gui_news.hpp"
#include "tg_gui_paint.hpp"
#include "tg_gui_photo_saving.hpp"
#include "tg_gui_pick_actions.hpp"
#include "tg_gui_rexx.hpp"
#include "tg_gui_sidebar.hpp"
#include "tg_gui_timer.hpp"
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
    if (is_character)
        window.mouse.send_press.reset();
    // What he sees has no number any more.
    if (is_character || (event.is_press() && event.x >= tg_gui_sidebar_w(window.backend)))
        window.state.unpainted.all |= !std::exchange(window.state.touched, true);
}

// --- what was meant for something else ---

bool is_at(tg_gui_chat_window& window, const tg_gui_event& event, tg_gui_hit::place place)
{
    return tg_gui_hit_test(window.state, window.backend, event.x, event.y).what == place;
}

bool is_for_rows(tg_gui_chat_window& window, const tg_gui_event& event)
{
    const bool is_over_rows = event.x < tg_gui_sidebar_w(window.backend);
    if (!event.is_key_or_press())
        return false;
    // The search box stands above them, whichever they are.
    const bool are_others = window.state.unseen.what == tg_gui_unseen::change::rows;
    if (event.kind == IDCMP_MOUSEBUTTONS)
        return is_over_rows && !tg_gui_window_is_second_click(window, event) &&
               !(are_others && is_at(window, event, tg_gui_hit::place::search_box));
    const tg_gui_keys keys = window.state.keys;
    return event.kind == IDCMP_RAWKEY && keys != tg_gui_keys::composer &&
           (event.is_function_key() || (is_over_rows && keys == tg_gui_keys::nobody));
}

bool sends_text(tg_gui_chat_window& window, const tg_gui_event& event)
{
    const bool is_return = event.is_return() && !event.is_line_break();
    return window.state.keys == tg_gui_keys::composer &&
           (is_return || (event.is_press() && is_at(window, event, tg_gui_hit::place::send_button)));
}

// Who would have got what the user types behind a click or a key.
tg_gui_keys keys_behind(tg_gui_chat_window& window, const tg_gui_event& event, tg_gui_keys before)
{
    using command = tg_gui_window_command;
    const tg_gui_state& state = window.state;
    const command asked_for = event.is_command() ? tg_gui_window_shortcut(event.code) : command::none;
    if (asked_for == command::find_in_chat || asked_for == command::find_in_all ||
        (event.is_press() && is_at(window, event, tg_gui_hit::place::search_box)))
        return tg_gui_keys::search_box;
    if ((event.is_return() && before == tg_gui_keys::nobody) ||
        (event.is_press() && is_at(window, event, tg_gui_hit::place::composer)))
        return tg_gui_keys::composer;
    // An Escape may only close a list, put an old line or an edit away, or end a transfer.
    const bool is_for_something_else = state.menu.open || state.emoji.open || state.mentions.open ||
                                       tg_gui_is_recalling(state) || state.composer.edited_id != 0 ||
                                       tg_gui_session_transfer_busy(window.session);
    const bool leads_elsewhere = (event.is_escape() && !is_for_something_else) || event.is_function_key() ||
                                 (event.is_press() && event.x < tg_gui_sidebar_w(window.backend));
    return leads_elsewhere ? tg_gui_keys::nobody : before;
}

bool leaves_text(tg_gui_chat_window& window, const tg_gui_event& event)
{
    constexpr tg_gui_keys composer = tg_gui_keys::composer;
    return window.state.keys == composer && keys_behind(window, event, composer) != composer;
}

// The user couldn't see what it would do.
bool is_blind(tg_gui_chat_window& window, const tg_gui_event& event)
{
    using change = tg_gui_unseen::change;
    const change unseen = window.state.unseen.what;
    if (window.state.unseen.holds_text &&
        (sends_text(window, event) || (event.is_escape() && leaves_text(window, event))))
        return true;
    if (unseen == change::none || !event.is_key_or_press())
        return false;
    return unseen == change::all || (unseen == change::rows) == is_for_rows(window, event);
}

// What he types next isn't for this chat where it would have led him elsewhere. What he types now waits to be recalled.
void drop(tg_gui_chat_window& window, const tg_gui_event& event)
{
    auto& dropped = window.dropped_text;
    std::vector<std::string>& lines = dropped.lines;
    dropped.keys = keys_behind(window, event, dropped.keys.value_or(window.state.keys));
    if (leaves_text(window, event))
        window.take_keys_away();
    if (!window.shows_chats() || dropped.is_password || dropped.keys != tg_gui_keys::composer)
        return;
    if (lines.empty())
        lines.emplace_back();
    if (event.is_letter())
        lines.back() += static_cast<char>(event.code);
    else if (event.is_line_break())
        lines.back() += '\n';
    else if (event.kind != IDCMP_VANILLAKEY || event.code != vanilla_backspace)
        lines.emplace_back();
    else if (!lines.back().empty())
        lines.back().pop_back();
}

// Behind the paint that ends it, or before the window closes.
void keep_dropped_text(tg_gui_chat_window& window)
{
    if (window.state.unseen.what != tg_gui_unseen::change::none && window.end == tg_gui_window_end::none)
        return;
    const std::vector<std::string> lines = std::exchange(window.dropped_text, {}).lines;
    for (const std::string& line : lines)
        tg_gui_history_add(window.state.history, line);
    if (std::ranges::any_of(lines, [](const std::string& line) { return !line.empty(); }))
        window.say_beside_transfer({2873, "Typed too early: Up has it"});
}

// --- a chat that didn't open ---

bool opens_another(tg_gui_chat_window& window, const tg_gui_event& event)
{
    const tg_gui_chat_list& chats = window.state.chats;
    if (!window.shows_chats() || window.shows_settings())
        return false;
    std::int32_t row = tg_gui_none;
    if (event.is_function_key() && is_for_rows(window, event))
        row = tg_gui_window_row_of_key(window.state, event);
    else if (event.kind == IDCMP_MOUSEBUTTONS && event.code == SELECTUP && !chats.dragging)
        row = chats.place_of(chats.pressed);
    return row != chats.selected && chats.at(row) != nullptr && chats.at(row)->opens_place();
}

void stay(tg_gui_chat_window& window)
{
    window.state.chats.pressed.reset();
    window.state.unseen.hold_text();
    window.state.unpainted.all = true;
    // Files were for one chat or the other, too.
    if (window.dropped_on)
        window.dropped_on.emplace();
}

// Another click would be for an item of the menu that he expects.
bool has_begun_to_write(tg_gui_chat_window& window)
{
    const std::vector<tg_gui_event> events = window.waiting();
    const auto next = std::ranges::find_if(events, &tg_gui_event::is_key_or_press);
    if (next == events.end())
        return false;
    if (next->is_letter())
        return window.state.keys == tg_gui_keys::composer;
    return next->is_press() && is_at(window, *next, tg_gui_hit::place::composer) &&
           std::ranges::any_of(next, events.end(), &tg_gui_event::is_letter);
}

// Whoever writes already when a menu comes has given it up, and it would take his text.
void close_late_menu(tg_gui_chat_window& window, const tg_gui_unseen& before)
{
    tg_gui_state& state = window.state;
    constexpr auto all = tg_gui_unseen::change::all;
    const bool has_opened = state.menu.open && state.unseen.what == all && before.what != all;
    if (!has_opened || !has_begun_to_write(window))
        return;
    tg_gui_close_menu(state);
    state.unseen = before;
}

void take(tg_gui_chat_window& window, IntuiMessage* message)
{
    tg_gui_event event(*message);
    ReplyMsg(message);
    tg_gui_unseen& unseen = window.state.unseen;
    // Return doesn't send the text then. It begins a line instead, or what is typed behind it would run into this one.
    if (unseen.holds_text && event.is_return() && !window.state.composer.text.empty() && window.has_typing())
        event.qualifier |= IEQUALIFIER_SHIFT;
    // Behind a text that he hasn't seen, keys are lost until his first letter: they would change it.
    if (unseen.holds_text && event.is_letter() && unseen.what == tg_gui_unseen::change::text)
        unseen.what = tg_gui_unseen::change::none;
    const bool is_lost = is_blind(window, event);
    unseen.take(is_for_rows(window, event));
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
        drop(window, event);
        return;
    }
    if (opens_another(window, event) && window.is_given_up(event, window.waiting())) {
        stay(window);
        return;
    }
    if (row->is_input) {
        feed_random_generator(event);
        note_touch(window, event);
    }
    const tg_gui_unseen before = unseen;
    if (row->is_input && window.shows_settings() && !event.is_command())
        tg_gui_window_settings_input(window, event);
    else
        row->handle(window, event);
    close_late_menu(window, before);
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
    if (event.kind == IDCMP_INTUITICKS || event.kind == IDCMP_REFRESHWINDOW)
        return true;
    const bool shows_messages = window.shows_chats() && !window.shows_settings() && !window.state.menu.open;
    return shows_messages && (event.kind == IDCMP_MOUSEMOVE || event.kind == IDCMP_EXTENDEDMOUSE ||
                              (!window.state.picking.active && is_plain_writing(window, event)));
}

bool may_go_on_meanwhile(tg_gui_chat_window& window)
{
    const std::vector<tg_gui_event> waiting = window.waiting();
    return !waiting.empty() && (is_for_window_alone(window, waiting.front()) || is_blind(window, waiting.front()));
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

// A question that opens while the user is elsewhere is hidden by his next click on this window, which seems dead then.
// The chat that he clicks to come back opens first.
bool may_be_asked(const tg_gui_chat_window& window)
{
    const tg_gui_chat_list& chats = window.state.chats;
    return window.is_looked_at() && (!chats.pressed || chats.dragging);
}

// What comes up by itself.
void ask_user(tg_gui_chat_window& window)
{
    for (const auto ask :
         {tg_gui_window_offer_found_update, tg_gui_window_tell_closed, tg_gui_window_tell_service_notices}) {
        if (!may_be_asked(window))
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
    tg_gui_window_poll_session,
    tg_gui_window_put_back_chats,
    end_empty_picking,
    ask_user,
    repaint,
    keep_dropped_text,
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
    const tg_at_scope_end keep_text([&window] { keep_dropped_text(window); });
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
