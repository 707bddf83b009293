/*
 * Holds the modes that work on a window's state and a session. Each runs inside with_session,
 * which makes both anew and closes the session afterwards. The live window shows saved chats first
 * and leaves connecting to a function that the window calls once it is up; without a saved login
 * it starts a login instead. The chat list mode clears the login before its window opens, and the
 * tick test runs a session with no window at all.
 */
#include "tg_app_window.hpp"

#include <cstdio>
#include <memory>
#include <new>

#include "tg_chat_list.hpp"
#include "tg_format.hpp"
#include "tg_guard.hpp"
#include "tg_gui_demo.hpp"
#include "tg_gui_other_program.hpp"
#include "tg_gui_preferences.hpp"
#include "tg_gui_settings.hpp"
#include "tg_gui_text.hpp"
#include "tg_gui_window.hpp"
#include "tg_live_program.hpp"
#include "tg_locale.hpp"
#include "tg_log.hpp"
#include "tg_login_end.hpp"
#include "tg_login_pages.hpp"
#include "tg_photos.hpp"
#include "tg_session_life.hpp"

namespace {

constexpr int failed = 2;

// The program has one, which is too large for the stack. Null when there is no memory for it.
tg_gui_state* tg_app_gui_state_zeroed()
{
    // The old state is released before the new one is allocated, so two of them never need memory
    // at the same time.
    static std::unique_ptr<tg_gui_state> state;
    state.reset();
    state.reset(new (std::nothrow) tg_gui_state());
    return state.get();
}

int tg_app_gui_no_memory()
{
    tg_print(stdout, "%s\n", tg_str(2325, "Not enough free memory for the window."));
    return failed;
}

// Every mode begins with an empty state, and a session for it.
template <class function>
int with_session(const tg_session_files& files, const function& run)
{
    tg_gui_state* const state = tg_app_gui_state_zeroed();
    if (state == nullptr)
        return tg_app_gui_no_memory();
    // The order of these objects matters: the driver works on the state and the session on the
    // driver, so they go away in reverse.
    tg_gui_chat_driver driver(*state);
    const auto session = std::make_unique<tg_session>(driver, &driver);
    session->files = files;
    session->log = stdout;
    // Declared last and so run first, while the session and its driver still exist, also when run
    // throws. Some modes have closed the session themselves by then, so tg_gui_session_close has
    // to bear a second call.
    const tg_at_scope_end close([&session] {
        tg_gui_session_close(*session);
        tg_gui_log("live: session_close done");
    });
    return run(*state, *session);
}

int run_window(tg_gui_state& state, tg_session& session)
{
    return tg_gui_run_window(state, session) ? 0 : failed;
}

// Where the user's own choice isn't read.
void show_photos(tg_gui_options& options)
{
    options.inline_photos.value = 1;
}

// --- the live window ---

void take_photo_preferences(tg_gui_options& options)
{
    // Photos are on or off in the preferences but a number in the options, hence the 1 or 0.
    const tg_gui_photo_preferences wanted = tg_gui_photo_preferences_load(tg_gui_photo_file);
    options.inline_photos = {.value = wanted.inline_photos.on ? 1 : 0, .chosen = wanted.inline_photos.chosen};
    options.dithering = wanted.dithering;
    options.full_size_photos = wanted.full_size;
}

template <class... values>
void show_status(std::uint32_t text, const char* english, const values&... arguments)
{
    // The arguments go into whichever text tg_str gives, so a translation needs the same
    // placeholders as the English one.
    tg_plain_text<96> status;
    tg_format(status, tg_str(text, english), arguments...);
    tg_gui_window_startup_status(status);
}

// In the chosen folder, unless the user has clicked or typed by then: he did so for the chat that he saw.
void open_first_chat(const tg_gui_state& state, tg_session& session)
{
    if (!tg_gui_window_has_orders())
        tg_gui_session_begin_in_folder(session);
    // Said before the chat is loaded, so that the user sees what he is waiting for.
    if (state.open_chat.valid)
        show_status(497, "Opening %.40s...", state.header.title);
    tg_gui_session_show_first_chat(session);
}

// Once the window has painted itself.
void connect(tg_gui_state& state, tg_session& session)
{
    tg_gui_log("live: session open start");
    // A failure leaves the window open with the saved chats and only changes the status. The
    // reason is UTF-8 and is converted for the display first.
    if (const tg_session_open_error reason = tg_gui_session_open(session); !reason.empty()) {
        tg_gui_log("live: session open FAIL");
        tg_display_text<96> shown;
        tg_gui_driver_text_from_utf8(shown, reason);
        show_status(495, "Offline: %.38s", shown);
        return;
    }
    tg_gui_log("live: session open OK");
    open_first_chat(state, session);
}

// Where that failed. The user doesn't wait for it.
void connect_later(tg_gui_state& state, tg_session& session)
{
    constexpr std::uint32_t patience = 3;
    // Held until the function returns, so it covers loading the first chat as well as opening the
    // session. A failed attempt says nothing and leaves the window as it is.
    const tg_session_step step(session, patience);
    if (!tg_gui_session_open(session, tg_opening::beside_him).empty())
        return;
    tg_gui_log("live: session open OK, later");
    open_first_chat(state, session);
}

// With a saved login the chats are there at once, and the connection follows. Without one the window asks for it.
void begin(tg_gui_state& state, tg_session& session, bool iconified)
{
    // Also after a login whose session doesn't open.
    tg_gui_window_set_reconnect(connect_later);
    // The saved chats have to be in the state before the title is taken from the selection. The
    // connection is only registered here and made later by connect.
    if (!tg_login_end_of(session.files.auth).has_no_file()) {
        tg_gui_session_project_cached(session);
        tg_gui_title_from_selection(state);
        state.status = tg_str(503, "Connecting to Telegram...");
        tg_gui_window_set_startup(connect);
        tg_gui_window_start_iconified(iconified);
        return;
    }
    // The wish to start iconified is not passed on here, because the user has to see the code. The
    // result of beginning the login isn't looked at; the window opens in its code mode either way.
    tg_gui_log("live: no auth -> login flow");
    (void)tg_gui_session_login_begin(session);
    state.mode = tg_gui_mode::qr;
    state.header.title = "Sorvane";
    state.status = tg_str(502, "Getting a code from Telegram...");
}

}  // namespace

int tg_app_gui_test()
{
    // The empty set of files is enough, as the demo state fills the window and no session is
    // opened.
    return with_session({}, [](tg_gui_state& state, tg_session& session) {
        tg_gui_demo_state(state);
        return run_window(state, session);
    });
}

int tg_app_gui_live(const tg_app_live_start& start)
{
    // Lives until the window has closed, and is made before the question about other programs.
    const tg_live_program live;
    // Asked only where there is a saved login. A no ends the program with 0, since it is the
    // user's choice and not a failure.
    if (!tg_login_end_of(start.files.auth).has_no_file() && !tg_gui_may_open_beside_others(nullptr))
        return 0;
    return with_session(start.files, [&start](tg_gui_state& state, tg_session& session) {
        // The preferences have to be loaded first: the session takes its photo size from the
        // options that they fill.
        take_photo_preferences(state.options);
        tg_gui_session_set_photo_full_size(session, state.options.full_size_photos);
        state.messages.selected = tg_gui_none;
        // Comes before the first log line of this mode, so that "live: start" is in the log too.
        if (start.with_debug_log)
            tg_gui_log_enable();
        tg_gui_log("live: start");
        begin(state, session, start.iconified);
        tg_gui_log("live: run_window start");
        const int status = run_window(state, session);
        tg_gui_log("live: run_window returned");
        return status;
    });
}

int tg_app_gui_chats(const tg_session_files& files, bool refreshed)
{
    return with_session(files, [refreshed](tg_gui_state& state, tg_session& session) {
        show_photos(state.options);
        // The session is closed again before the list is shown. When it can't be opened, the list
        // is shown all the same.
        if (refreshed && tg_gui_session_open(session).empty())
            tg_gui_session_close(session);
        // Without a login, nothing in the window can ask Telegram.
        session.files.auth = "";
        tg_gui_session_show_filterable_chats(session, tg_gui_list::chats);
        tg_gui_title_from_selection(state);
        state.status = tg_str(499, "Read-only - F1-F10 chats, Amiga+Q quits");
        return run_window(state, session);
    });
}

int tg_app_gui_session_tick(const tg_session_files& files)
{
    return with_session(files, [](tg_gui_state& state, tg_session& session) {
        constexpr int ticks = 35;
        show_photos(state.options);
        // Needs a real login; without one the test prints why and gives 2.
        if (!tg_gui_session_open(session).empty()) {
            tg_print(stdout,
                     "gui session tick self-test: open failed (needs a live telegram-api.txt + telegram-auth.bin)\n");
            return failed;
        }
        tg_print(stdout, "gui session tick self-test: open ok, %d chats; ticking...\n", state.chats.count);
        // The ticks follow each other without a pause, and the loop doesn't look at what they
        // bring.
        for (int i = 0; i < ticks; ++i)
            tg_gui_session_tick(session);
        // Closed here and not left to with_session, so that the last line is printed only after
        // closing has worked.
        tg_gui_session_close(session);
        tg_print(stdout, "gui session tick self-test: done\n");
        return 0;
    });
}
