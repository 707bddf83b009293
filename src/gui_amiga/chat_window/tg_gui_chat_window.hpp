// One life of the chat window, from its opening to its closing, as all who serve it see it: the keys, the
// mouse, the menus and what they begin.
#pragma once

#include <bitset>
#include <span>
#include <utility>
#include <vector>

#include "intuition.hpp"
#include "tg_countdown.hpp"
#include "tg_gui_event.hpp"
#include "tg_gui_photo_disk_cache.hpp"
#include "tg_gui_photo_viewer.hpp"
#include "tg_gui_photos.hpp"
#include "tg_gui_popup_window.hpp"
#include "tg_gui_press_notes.hpp"
#include "tg_gui_program.hpp"
#include "tg_gui_quick_hands.hpp"
#include "tg_gui_window_geometry.hpp"
#include "tg_platform.hpp"

enum class tg_gui_window_end {
    none,      // it stays open
    quit,      // the program ends
    park,      // as an icon on the Workbench
    reopen,    // at once, since it belongs on another screen
    make_way,  // the Workbench closes, and opens again
    fail,      // it didn't open
};

// What several requests may end with.
inline constexpr tg_wording tg_gui_no_link{177, "Could not reach Telegram"};
inline constexpr tg_wording tg_gui_not_loaded{214, "Could not load it (network?)"};
inline constexpr tg_wording tg_gui_refused{396, "Telegram refused: %.28s"};

// Closing the viewer takes it back.
inline constexpr tg_wording tg_gui_viewer_is_open{323, "Photo viewer open"};

struct tg_gui_chat_window final : tg_gui_program, tg_picture_watcher {
    tg_gui_chat_window(tg_gui_state& its_state, tg_session& its_session, tg_gui_photo_disk_cache& its_photo_files,
                       tg_gui_transfer_notes& its_transfer)
        : tg_gui_program(its_state, its_session, its_transfer),
          photo_files(its_photo_files),
          backend(its_state),
          photos(its_session, backend),
          viewer(its_state, its_session, backend, photos)
    {
    }

    void on_photo_file(const char* path) override { photo_files.note(path); }
    void on_avatar(const tg_peer& peer) override { backend.avatars.forget(peer.id); }

    tg_gui_photo_disk_cache& photo_files;
    tg_gui_amiga_backend backend;
    tg_gui_photos photos;
    tg_gui_photo_viewer viewer;
    tg_gui_told_news told_news{state};
    tg_plain_text<64> title;  // as it stands above the window
    Window* window = nullptr;
    Screen* own_screen = nullptr;  // null on the Workbench
    tg_gui_window_end end = tg_gui_window_end::none;

    // What one pass of the loop brought.
    struct {
        bool input = false;  // anything but ticks
        bool tick = false;
        bool looks_back = false;  // the user scrolled towards older messages
        // What is said again behind the next message, if that is written in the same place.
        tg_display_text<256> said_again{};
        std::optional<tg_gui_told_place> said_again_in{};
    } pass;

    tg_gui_press_notes mouse;
    tg_gui_quick_hands hands;
    // When that happened last, in milliseconds.
    struct {
        std::int64_t tick = 0;     // of the session; its end
        std::int64_t receive = 0;  // what Telegram had pushed
        std::int64_t key = 0;
        std::int64_t input = 0;    // anything but ticks
        std::int64_t keeping = 0;  // of the drafts, in the drawer
    } last;
    std::int64_t next_avatar = 0;     // when another one may be fetched for the sidebar
    std::int64_t paint_time = 0;      // of the last paint of all
    bool has_news = false;            // which are painted when that doesn't stop the user
    bool has_unsaved_drafts = false;  // and the user knows it
    bool has_unsaved_chats = false;   // the same
    bool polls = false;               // now: the user's keys end it
    // Since when the user waits for the window, in milliseconds. Nothing where it says itself what it does: during the
    // start, an announced request and what goes on for longer.
    std::optional<std::int64_t> busy_since;
    bool says_waiting = false;  // the status line, unless something else was painted there since
    bool owes_photos = false;   // the user was faster than their tick
    // How the open place's older messages come.
    struct {
        tg_peer chat;
        std::uint32_t topic = 0;
        int pause = 0;  // in passes
        bool are_over = false;
    } older;
    // Where the user was when he dropped the files that nobody has taken yet.
    std::optional<tg_gui_told_place> dropped_on;
    // What the user typed blindly, as long as more of it is dropped.
    struct {
        std::vector<std::string> lines{""};  // he is at the last one
        std::optional<tg_gui_keys> keys;     // who would have them by then
        bool is_password = false;            // it may be one
    } blind_text;
    std::vector<std::uint32_t> forwarded;  // messages, while the user picks a chat for them
    // In a poll with several answers, as long as its menu is open.
    std::bitset<12> chosen_answers;
    struct {
        std::int64_t next_look = 0;  // for a scan of the QR code, in milliseconds
        bool has_failed = false;     // the last one
        bool is_unsaved = false;     // Telegram has let the user in, and the disk hasn't
        bool has_told_closed = false;
    } login;
    // A request of a transfer.
    struct {
        bool is_waited_for = false;  // now: Escape ends it
        std::ptrdiff_t escapes = 0;  // that were pressed meanwhile, and the window hasn't taken yet
    } transfer_request;
    // What was said has to be read although a transfer goes on.
    struct {
        tg_countdown is_told;               // and what is said of the transfer waits
        tg_display_text<256> transfer_end;  // told behind it
    } beside_transfer;
    // In milliseconds.
    struct {
        std::int64_t opened = tg_platform_milliseconds();  // the window
        std::int64_t next_look = 0;                        // for a new version of the program
    } versions;
    tg_display_text<256> status_before;  // an announcement
    int resize_ticks = 0;                // quiet ones until it is rebuilt; 0 when its size is settled
    int caret_ticks = 0;

    void say_with_path(const tg_wording& text, std::string_view path) override;
    // Before a request: it is on the screen while that lasts.
    template <class... values>
    void announce(const tg_wording& text, const values&... arguments)
    {
        status_before = state.status;
        say_with(text, arguments...);
        paint();
        busy_since.reset();
    }
    // Of something that goes on: only the status line is painted, and only when it says something else.
    template <class... values>
    void say_progress(const tg_wording& text, const values&... arguments)
    {
        busy_since.reset();
        const auto before = state.status;
        state.status = filled(text, arguments...);
        if (state.status != before)
            tg_gui_window_paint_area(state, backend, tg_gui_paint_status_bar);
    }
    // The user types on, and may not have read it before his next message is sent.
    void say_again_behind_next()
    {
        pass.said_again = state.status;
        pass.said_again_in = shown_place();
    }
    // What was announced is over. A question or a menu follows, and behind it only stands what was said of a text that
    // the user is writing.
    void end_announcement()
    {
        if (state.keys == tg_gui_keys::nobody)
            say_ready();
        else
            say_text(status_before);
        paint();
        end_waiting();
    }
    // Telegram keeps the user waiting. It is only painted: what the line has to say is still in the state.
    void say_waiting();
    // Behind whatever may have waited, and before the next.
    void end_waiting()
    {
        if (std::exchange(says_waiting, false))
            tg_gui_window_paint_area(state, backend, tg_gui_paint_status_bar);
        busy_since = tg_platform_milliseconds();
    }
    void paint();
    // What news have moved so long ago that the user has seen it.
    void forget_former(const tg_gui_press_time& now) const;
    // Keys and clicks from before the next paint were meant for something else: a chat that hasn't opened, or what
    // stood where a list is now.
    void drop_typed_ahead() const { state.unseen.note(tg_gui_unseen::change::all); }
    void note_input();
    // Whatever the left button holds. The window doesn't see it come up over a menu, a requester or the
    // settings page.
    void let_go()
    {
        mouse = {};
        state.press.pending = false;
        state.chats.pressed.reset();
        state.unpainted.all |= std::exchange(state.chats.dragging, false);
    }

    // As it is now, for its next opening.
    tg_gui_window_geometry geometry();

    // The user does something, or the system wants something of it.
    bool has_messages() const { return (SetSignal(0, 0) & (window->UserPort->signal() | viewer.signal())) != 0; }
    // What nobody has taken yet, the oldest first.
    std::vector<tg_gui_event> waiting() const;
    // How often the user has pressed Escape there.
    std::ptrdiff_t escapes() const;
    // The window did nothing about a chat's row or its key for so long that he goes on in the chat that he sees: so say
    // the events behind it. Whoever types ahead at once means the chat that he has clicked.
    bool is_given_up(const tg_gui_event& opening, std::span<const tg_gui_event> behind);
    // Whether he has typed on there, and not for another chat or into the search box.
    bool has_typing();
    // Whether something there means what stands in the window now. Only a text goes on as it is, whatever comes.
    bool has_orders() const;
    // The user has it in front, or the photo viewer.
    bool is_looked_at() const { return (window->Flags & WFLG_WINDOWACTIVE) != 0 || viewer.is_active(); }
    tg_gui_told_place shown_place() const { return {tg_gui_open_chat_peer(state), state.open_topic}; }
    // A question that opens while the user is elsewhere could get what he types there. The chat that he clicks to come
    // back opens first.
    bool may_ask() const { return is_looked_at() && (!state.chats.pressed || state.chats.dragging); }
    bool shows_settings() const { return shows_chats() && state.settings.shown; }
};

// A request of a transfer, as long as this exists: Escape ends it, and is for nobody else then, least of all for the
// text beside it.
class [[nodiscard]] tg_gui_transfer_request {
public:
    explicit tg_gui_transfer_request(tg_gui_chat_window& window) : window_(window)
    {
        window.transfer_request.is_waited_for = true;
    }
    tg_gui_transfer_request(const tg_gui_transfer_request&) = delete;
    tg_gui_transfer_request& operator=(const tg_gui_transfer_request&) = delete;
    ~tg_gui_transfer_request();

private:
    tg_gui_chat_window& window_;
};

// --- what several of them do ---

// The chats or topics that found rows stand in the place of.
void tg_gui_window_list_chats(tg_gui_chat_window& window);
// The same as soon as the search that found them doesn't have the keys any more.
void tg_gui_window_put_back_chats(tg_gui_chat_window& window);
// Whoever goes elsewhere from what he has found writes there next, and not into the search box.
void tg_gui_window_leave_search(tg_gui_chat_window& window);
// What a row of the sidebar leads to: a chat, a topic, or back from the topics. Found rows are none of these.
void tg_gui_window_open_selection(tg_gui_chat_window& window, std::int32_t row);
// Also one that the sidebar has no row for. A forum that is open shows its topics again.
void tg_gui_window_open_chat(tg_gui_chat_window& window, const tg_peer& chat);
// Of the forum that is open.
void tg_gui_window_open_topic(tg_gui_chat_window& window, std::uint32_t topic);
// Lists by rows, lines and positions. What doesn't exist isn't reached.
void tg_gui_window_scroll_chats(tg_gui_chat_window& window, std::int32_t rows);
void tg_gui_window_scroll_messages(tg_gui_chat_window& window, std::int32_t lines);
// Of one of the two bars; the messages' positions count from the newest, at the bottom.
void tg_gui_window_scroll_to(tg_gui_chat_window& window, const tg_gui_scrollbar& bar, std::int32_t position);
// An address in UTF-8 opens in the user's browser, or else is copied; the status line says which. What is no page and
// no mail is only copied.
void tg_gui_window_open_url(tg_gui_chat_window& window, std::string_view url);
