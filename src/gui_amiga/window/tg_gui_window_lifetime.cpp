/*
 * Opens the chat window, sets up all that depends on it, runs its loop and gives everything back,
 * with a result that tells the caller what comes next. State and session belong to the caller and
 * outlive the window, so an opening first clears what was passing in the last one. Wishes for an
 * opening are kept in `now` and taken out when used, so they count once. While the window lives,
 * `now` also lets long network requests and the start-up task reach it.
 */
#include "tg_gui_window_lifetime.hpp"

#include <algorithm>
#include <cstdio>

#include "cybergraphics.hpp"
#include "dos.hpp"
#include "tg_avatars.hpp"
#include "tg_format.hpp"
#include "tg_guard.hpp"
#include "tg_gui_library.hpp"
#include "tg_gui_open_question.hpp"
#include "tg_gui_preferences.hpp"
#include "tg_gui_stickers.hpp"
#include "tg_gui_timer.hpp"
#include "tg_gui_window.hpp"
#include "tg_gui_window_loop.hpp"
#include "tg_gui_window_menu.hpp"
#include "tg_gui_window_news.hpp"
#include "tg_gui_window_poll.hpp"
#include "tg_gui_window_transfer.hpp"
#include "tg_gui_workbench_notices.hpp"
#include "tg_log.hpp"
#include "tg_net.hpp"
#include "tg_photos.hpp"
#include "tg_platform.hpp"
#include "tg_qr_view.hpp"
#include "tg_session_life.hpp"

namespace {

// --- what the start-up task and a long request see of the window ---

struct {
    // Set from outside before an opening, which takes it and leaves null. A reopened window
    // doesn't run the task again.
    tg_gui_startup_task startup = nullptr;
    bool start_iconified = false;
    tg_gui_told_place wanted;                // for the next opening
    tg_gui_chat_window* starting = nullptr;  // as long as the task runs
    // Set for as long as the break check is installed, which uses it without a test for null.
    tg_gui_chat_window* open = nullptr;
    const tg_gui_workbench_notices* notices = nullptr;
} now;

bool ends_request(const tg_gui_event& event)
{
    constexpr std::uint32_t of_user = IDCMP_VANILLAKEY | IDCMP_RAWKEY | IDCMP_MOUSEBUTTONS;
    // The close gadget ends a request at any time. Keys and mouse buttons do so only while the
    // window polls, as what the user asked for himself shouldn't be broken off by his next click.
    return event.kind == IDCMP_CLOSEWINDOW || (now.open->polls && (event.kind & of_user) != 0);
}

// Somebody wants the window to close, or to do something in it while it only polls, and a request shouldn't keep him.
// The message stays where it is.
int tg_gui_window_break_check()
{
    now.open->say_waiting();
    if (now.open->transfer_request.is_waited_for) {
        // During a transfer, typing is taken out of the queue here, so Escape has to be looked for
        // in what was taken: the search through the waiting messages below wouldn't find it.
        tg_gui_window_take_typing(*now.open);
        if (now.open->escapes() > 0)
            return 1;
    }
    return now.notices->has_some() || std::ranges::any_of(now.open->waiting(), ends_request);
}

// --- the screen and the window ---

constexpr std::uint32_t window_classes = IDCMP_NEWSIZE | IDCMP_REFRESHWINDOW | IDCMP_MOUSEBUTTONS | IDCMP_MOUSEMOVE |
                                         IDCMP_MENUPICK | IDCMP_CLOSEWINDOW | IDCMP_RAWKEY | IDCMP_VANILLAKEY |
                                         IDCMP_INTUITICKS | IDCMP_EXTENDEDMOUSE;

// Gives null when it fails, and the window then opens on the default screen.
Screen* open_own_screen()
{
    std::uint32_t error = 0;
    Screen* const screen = OpenScreenTagList({.SA_Title = "Sorvane", .SA_ErrorCode = &error});
    if (screen == nullptr)
        tg_print(stdout, "gui window: own screen failed (err %lu) - using default\n", error);
    return screen;
}

void close_own_screen(Screen* screen)
{
    constexpr int most_tries = 10;
    constexpr std::uint32_t ticks_between = 10;
    // A window of another program may still be open there.
    for (int i = 0; i < most_tries; ++i) {
        if (CloseScreen(screen))
            return;
        // Ten tries with 10 ticks after each make about two seconds, at 50 ticks a second. After
        // that the screen stays open.
        Delay(ticks_between);
    }
    tg_print(stdout, "gui window: own screen close blocked (leaked)\n");
}

// A window that has this size with the usual letters is as large as the user's ask for, and the Workbench has room for.
tg_gui_window_geometry fit_letters(tg_gui_window_geometry usual)
{
    Screen* const screen = LockPubScreen(nullptr);
    // With no public screen to measure, the usual size has to do.
    if (screen == nullptr)
        return usual;
    const tg_at_scope_end unlock([screen] { UnlockPubScreen(nullptr, screen); });
    const auto enlarge = [screen](std::int32_t& side, std::int32_t room) {
        const std::int32_t wanted = tg_gui_sized(side, screen->Font->ta_YSize);
        // Growth ends at nine tenths of the screen, but that limit doesn't press a side below its
        // usual length. If the letters ask for 900 and the usual side is 640, a screen of 800
        // gives 720, and one of 640 gives 640.
        side = std::min(wanted, std::max(side, room * 9 / 10));
    };
    enlarge(usual.width, screen->Width);
    enlarge(usual.height, screen->Height);
    return usual;
}

Window* open_on(Screen* screen, const tg_gui_window_geometry& geometry)
{
    WindowTags tags;
    if (geometry.at) {
        tags.WA_Left = geometry.at->left;
        tags.WA_Top = geometry.at->top;
    }
    // The least size grows with the letters as well, so the window can't be made too small for
    // them.
    const tg_gui_window_geometry least = fit_letters({.width = 320, .height = 200});
    tags.WA_InnerWidth = geometry.width;
    tags.WA_InnerHeight = geometry.height;
    tags.WA_MinWidth = least.width;
    tags.WA_MinHeight = least.height;
    tags.WA_Title = "Sorvane";
    tags.WA_IDCMP = window_classes;
    tags.WA_CustomScreen = screen;
    tags.WA_DragBar = tags.WA_DepthGadget = tags.WA_CloseGadget = tags.WA_IconifyGadget = tags.WA_SizeGadget = true;
    tags.WA_ReportMouse = true;
    Window* const window = OpenWindowTagList(tags);
    if (window != nullptr || !geometry.at)
        return window;
    // A saved place may not suit the screen of today. The second try leaves it out and lets the
    // system choose; having no place, it can't lead to a third.
    tg_gui_window_geometry anywhere = geometry;
    anywhere.at.reset();
    return open_on(screen, anywhere);
}

void open_window(tg_gui_chat_window& window)
{
    tg_gui_window_geometry geometry = tg_gui_window_load_geom(fit_letters({}));
    // The option shows what was saved, even if the screen then fails to open, so a failure doesn't
    // change the user's choice.
    window.state.options.own_screen = geometry.own_screen;
    if (geometry.own_screen)
        window.own_screen = open_own_screen();
    if (window.own_screen != nullptr) {
        tg_gui_window_geometry inside = geometry;
        // Borders and title need room around the inner size: a screen of 640x256 leaves at most
        // 632x224.
        inside.width = std::min(geometry.width, window.own_screen->Width - 8);
        inside.height = std::min(geometry.height, window.own_screen->Height - 32);
        window.window = open_on(window.own_screen, inside);
        if (window.window != nullptr) {
            SetFont(window.window->RPort, window.own_screen->RastPort.Font);
            return;
        }
        // The pointer is cleared along with the screen. Otherwise close_window would close it a
        // second time, after the window had opened elsewhere.
        close_own_screen(std::exchange(window.own_screen, nullptr));
    }
    window.window = open_on(nullptr, geometry);
}

void close_window(tg_gui_chat_window& window)
{
    // Place and size have to be read while the window is still open.
    tg_gui_window_geometry geometry = window.geometry();
    // Another window may have chosen the other screen since.
    geometry.own_screen = tg_gui_window_load_geom().own_screen;
    // Otherwise the next one opens where the last one that could be saved was.
    (void)tg_gui_window_save_geom(geometry);
    tg_gui_log("window: CloseWindow");
    CloseWindow(window.window);
    // A screen can't close while a window is on it, so it comes after the window.
    if (window.own_screen != nullptr)
        close_own_screen(window.own_screen);
}

// --- the first look ---

bool shows_many_colours(const BitMap* bitmap)
{
    constexpr std::uint32_t bits_of_pens = 8;
    // More than 8 bits a pixel means more than 256 colours. A bitmap of 8 bits or fewer still
    // counts as rich when it belongs to cybergraphics.
    if (GetBitMapAttr(bitmap, BMA_DEPTH) > bits_of_pens)
        return true;
    const tg_gui_library cybergraphics("cybergraphics.library", 40);
    return cybergraphics && GetCyberMapAttr(bitmap, CYBRMATTR_ISCYBERGFX) != 0;
}

void log_defaults(const tg_gui_state& state)
{
    const tg_gui_options& options = state.options;
    // Only what is off without the user having chosen it gets a line, so that the log explains why
    // a feature is missing.
    for (const auto& [option, line] : {
             std::pair{&options.inline_photos, "photo: inline default off (no RTG)"},
             std::pair{&options.emoji, "emoji: default off (native screen or cpu < 040)"},
             std::pair{&options.avatars, "avatars: default off (native screen or cpu < 040)"},
         })
        if (!option->chosen && !*option)
            tg_gui_log(line);
    if (!state.notifications.mode_chosen)
        tg_gui_log(state.notifications.mode == tg_notify_mode::popup_with_text
                       ? "notify: default pop-up with the text"
                       : "notify: default count in title (native screen or cpu < 040)");
}

// What nobody chose depends on what the first screen can show.
void resolve_graphics(tg_gui_chat_window& window)
{
    tg_gui_state& state = window.state;
    // Once this is settled, later openings keep it, even on a screen of another kind.
    if (state.notifications.mode_resolved)
        return;
    const bool is_rich = shows_many_colours(window.window->RPort->BitMap);
    tg_gui_log(is_rich ? "graphics: RTG screen" : "graphics: native screen");
    tg_gui_graphics_preferences_resolve(state, is_rich);
    // The session gets its copies after the defaults are resolved; earlier it would work with
    // values that may still change.
    tg_gui_session_set_avatars(window.session, static_cast<bool>(state.options.avatars));
    tg_gui_session_set_inline_photos(window.session, bool(state.options.inline_photos));
    tg_gui_window_look_for_stickers(state.options);
    log_defaults(state);
}

void watch_pictures(tg_gui_chat_window& window, tg_picture_watcher* watcher)
{
    // The session may have no window part, and then nobody watches. Null as the watcher ends the
    // watching before the window goes.
    if (window.session.window != nullptr)
        window.session.window->pictures = watcher;
}

// A QR code is square on every screen.
void measure_pixels(tg_gui_chat_window& window)
{
    const Screen& screen = *window.window->WScreen;
    window.state.login.pixel_ratio_tenths = tg_qr_screen_ratio(screen);
    tg_gui_log("window: mode %08lx, pixel ratio %d/10", GetVPModeID(&screen.ViewPort),
               window.state.login.pixel_ratio_tenths);
}

// What belonged to the last opening.
void forget_the_passing(tg_gui_chat_window& window)
{
    tg_gui_state& state = window.state;
    state.unseen = {};
    // No field has the keys at first, so they work on the list until the user clicks or begins to
    // write.
    tg_gui_give_keys(state, tg_gui_keys::nobody);
    tg_gui_window_put_back_chats(window);
    state.messages.scroll_offset = 0;
    window.let_go();
    tg_gui_close_menu(window.state);
    state.composer.caret_shown = !window.shows_chats();
}

void show(tg_gui_chat_window& window, std::uint32_t memory_before)
{
    // The first paint comes before the screen is brought to the front, so the user doesn't see an
    // empty window.
    window.paint();
    tg_gui_log("window: first paint done");
    if (window.own_screen != nullptr)
        ScreenToFront(window.own_screen);
    tg_gui_log("window: activating");
    ActivateWindow(window.window);

    constexpr std::uint32_t pens = 28;
    const std::uint32_t memory = AvailMem(MEMF_ANY);
    const TextFont* const font = window.window->RPort->Font;
    // Memory was measured before the screen and the window were opened, so both are in the
    // footprint. If more is free now than then, it is given as 0, since the unsigned difference
    // would wrap to a huge number.
    tg_print(stdout, "gui window: open %dx%d, font %s %dpx, %lu pens; window footprint ~%lu KB\n",
             window.backend.width(), window.backend.height(), font->ln_Name, window.backend.line_height(), pens,
             memory_before > memory ? (memory_before - memory) / 1024 : 0);
    tg_print(stdout, "gui window: close gadget, Amiga+Q or Ctrl-C to quit.\n");
    tg_gui_log("window: opened");
}

void run_startup(tg_gui_chat_window& window)
{
    // Taken out before it runs, so that it can't run twice.
    const tg_gui_startup_task task = std::exchange(now.startup, nullptr);
    if (task == nullptr)
        return;
    tg_gui_log("window: startup task begin");
    const tg_peer shown = tg_gui_open_chat_peer(window.state);
    {
        // Status texts reach the window only inside this block; afterwards
        // tg_gui_window_startup_status does nothing.
        const tg_restore_at_scope_end starting(now.starting, &window);
        task(window.state, window.session);
    }
    tg_gui_log("window: startup task end");
    // The task may have opened another chat. Files dropped until now were meant for the one that
    // was shown, so they are noted with that one.
    if (shown != tg_gui_open_chat_peer(window.state))
        tg_gui_window_note_dropped_files(window, {shown});
    // What the user has clicked meanwhile, he has seen where it stood until now.
    window.state.unpainted.all = window.has_orders();
    // With orders waiting, the new picture is held back and stays marked as unpainted, so that a
    // click still meets the rows the user aimed at.
    if (!window.state.unpainted.all)
        window.paint();
}

void open_requested_chat(tg_gui_chat_window& window)
{
    // The wish is cleared even when the login page is shown and nothing can be opened, so it
    // doesn't surprise the user at a later opening.
    const tg_gui_told_place wanted = std::exchange(now.wanted, {});
    if (!wanted.chat || !window.shows_chats())
        return;
    tg_gui_window_open_place(window, wanted);
    window.paint();
}

bool starts_as_icon(tg_gui_chat_window& window)
{
    const bool needs_login = !window.shows_chats() || !tg_gui_goes_on(window.session);
    // The flag is taken whatever the answer, so a window that comes back from its icon doesn't
    // turn into one again.
    if (!tg_gui_may_start_iconified(needs_login, std::exchange(now.start_iconified, false)))
        return false;
    tg_gui_log("window: starting iconified");
    return true;
}

// Everything is given back in the opposite order.
tg_gui_window_end live(tg_gui_chat_window& window, tg_gui_workbench_notices& notices, bool has_menus)
{
    // Each guard is made right after what it undoes, so a return at any point gives back just what
    // was set up. On the way out the break check goes first, then drops, the session's window,
    // menus and timer; the pens are released before the window closes. A new step belongs after
    // those it depends on.
    const std::uint32_t memory = AvailMem(MEMF_ANY);
    open_window(window);
    if (window.window == nullptr) {
        tg_print(stdout, "gui window: cannot open window\n");
        return tg_gui_window_end::fail;
    }
    // Made only once there is a window: the failed return above must not reach close_window, which
    // reads the window's geometry.
    const tg_at_scope_end close([&window] { close_window(window); });
    const tg_restore_at_scope_end beside_questions(tg_gui_open_question::beside, {window.window, &window.state});
    measure_pixels(window);
    resolve_graphics(window);
    window.backend.open(window.window);
    const tg_at_scope_end put_down_pens([&window] { window.backend.close(); });
    // Viewer and pop-up are closed ahead of the pens and the main window, because this guard is
    // made after theirs.
    const tg_at_scope_end close_others([&window] {
        window.viewer.close();
        window.told_news.popup.reset();
    });
    watch_pictures(window, &window);
    const tg_at_scope_end watch_no_more([&window] { watch_pictures(window, nullptr); });
    tg_gui_timer timer;
    std::optional<tg_gui_menu_strip> menus;
    if (has_menus)
        menus.emplace(window.window, window.state.options);
    const tg_at_scope_end leave([&window] { tg_gui_session_leave_window(window.session); });
    tg_gui_log(tg_platform_gui_drop_arm(window.window) ? "window: drag-and-drop armed"
                                                       : "window: drag-and-drop NOT armed");
    const tg_at_scope_end take_no_drops(tg_platform_gui_drop_disarm);
    tg_gui_log("window: setup done");

    forget_the_passing(window);
    show(window, memory);
    notices.start();
    now.open = &window;
    now.notices = &notices;
    // From here on a request may call the check, so both pointers it uses are set before this. The
    // start-up task below already relies on it to let the user break in.
    tg_net_set_break_check(tg_gui_window_break_check);
    const tg_at_scope_end ask_no_more([] {
        tg_net_set_break_check(nullptr);
        now.open = nullptr;
    });
    run_startup(window);
    open_requested_chat(window);
    // The task and the requested chat have had their turn by now, so the window comes back from
    // its icon with the right chat open.
    if (starts_as_icon(window))
        return tg_gui_window_end::park;
    tg_gui_window_run(window, timer, notices);
    return window.end;
}

}  // namespace

tg_gui_window_end tg_gui_run_window_once(tg_gui_state& state, tg_session& session, tg_gui_photo_disk_cache& photo_files,
                                         tg_gui_transfer_notes& transfer)
{
    // Made before the libraries, so it runs after they have been closed, on the failed return as
    // well.
    const tg_at_scope_end say_closed([] { tg_gui_log("window: libraries closed"); });
    const tg_gui_core_libraries libraries;
    if (!libraries) {
        tg_print(stdout, "gui window: cannot open core GUI libraries\n");
        return tg_gui_window_end::fail;
    }
    tg_gui_workbench_notices notices;
    const auto window = std::make_unique<tg_gui_chat_window>(state, session, photo_files, transfer);
    // Menus need gadtools; without it the window opens all the same, with no menu strip.
    const tg_gui_window_end end = live(*window, notices, static_cast<bool>(libraries.gadtools));
    // The next window says it.
    if (const auto& transfer_end = window->beside_transfer.transfer_end; !transfer_end.empty()) {
        tg_gui_give_keys(state, tg_gui_keys::nobody);
        window->say_text(transfer_end);
    }
    // For the other ends the caller decides what to do. Making way for the Workbench is finished
    // here, now that live() has closed the window and its screen.
    if (end != tg_gui_window_end::make_way)
        return end;
    notices.let_close();
    // True from the wait leads to a new opening, false ends the program.
    return notices.wait_for_workbench() ? tg_gui_window_end::reopen : tg_gui_window_end::quit;
}

// The task runs in the next opening, after the first paint. Null means that there is none.
void tg_gui_window_set_startup(tg_gui_startup_task task)
{
    now.startup = task;
}

void tg_gui_window_startup_status(std::string_view text)
{
    if (now.starting == nullptr)
        return;
    now.starting->state.status = text;
    // What the user types from now on is for the chat that opens.
    if (now.starting->state.unseen.what == tg_gui_unseen::change::all)
        now.starting->paint();
    else
        tg_gui_window_paint_area(now.starting->state, now.starting->backend, tg_gui_paint_status_bar);
}

// False when no window is open, so it can be asked at any time.
bool tg_gui_window_has_orders()
{
    return now.open != nullptr && now.open->has_orders();
}

void tg_gui_window_start_iconified(bool wanted)
{
    now.start_iconified = wanted;
}

// A later call replaces the place of an earlier one. It is opened after the start-up task, so it
// wins over the chat which that has opened.
void tg_gui_window_show_first(const tg_gui_told_place& place)
{
    now.wanted = place;
}
