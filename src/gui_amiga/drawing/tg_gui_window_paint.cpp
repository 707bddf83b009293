// When what is painted, and how much of it is shown.
#include <algorithm>

#include "tg_gui_amiga_backend.hpp"
#include "tg_gui_composer.hpp"
#include "tg_gui_hit.hpp"
#include "tg_gui_sidebar.hpp"
#include "tg_log.hpp"
#include "tg_platform.hpp"

namespace {

// --- slow paints ---

// Tells the log about what took too long, but not for ever.
class slow_log {
public:
    explicit slow_log(std::int64_t longest) : longest_(longest) {}

    // How long it took, where that is worth a line.
    std::optional<std::int64_t> since(std::int64_t start)
    {
        constexpr int most_lines = 40;
        const std::int64_t taken = tg_platform_milliseconds() - start;
        // Only what gets through this uses up one of the lines. With a limit of 1000, a paint of
        // 999 ms is passed over and one of 1000 ms is told.
        if (taken < longest_ || !tg_gui_log_is_enabled() || lines_ == most_lines)
            return std::nullopt;
        ++lines_;
        return taken;
    }

private:
    std::int64_t longest_;
    int lines_ = 0;
};

void log_slow_paint(const tg_gui_amiga_backend::text_counts& texts, std::int64_t start)
{
    // Static, so that the lines are counted over the whole run and not for each paint.
    static slow_log paints(1000);
    if (const std::optional<std::int64_t> taken = paints.since(start))
        tg_gui_log("paint: %lu ms, measured %lu texts (%lu chars), drew %lu (%lu chars)", *taken, texts.measured,
                   texts.measured_characters, texts.drawn, texts.drawn_characters);
}

// --- the whole window ---

// A run's first paint tells how far it got: graphics drivers differ most there.
bool is_first = true;

void log_first(std::string_view step)
{
    if (is_first)
        tg_gui_log(step);
}

void paint_directly(tg_gui_state& state, tg_gui_amiga_backend& backend)
{
    log_first("paint1: direct render start (no buffer)");
    tg_gui_paint_trail_off();
    {
        // The layer is locked up to the closing brace; report writes to the log and has to wait
        // until then.
        const tg_gui_amiga_backend::painting directly(backend);
        tg_gui_paint(state, backend);
    }
    backend.report();
    log_first("paint1: direct render done");
}

void paint_through_buffer(tg_gui_state& state, tg_gui_amiga_backend& backend)
{
    {
        const tg_gui_amiga_backend::painting behind(backend);
        log_first("paint1: off-screen render start");
        tg_gui_prim_trail(is_first);
        // Popups of the paint before would otherwise be copied over photos that now lie free of
        // them.
        backend.forget_popups();
        tg_gui_paint(state, backend);
        tg_gui_prim_trail(false);
    }
    log_first("paint1: blit start");
    // The painting behind has ended by now; copy takes the window's lock itself, and only for as
    // long as the transfer lasts.
    backend.copy(backend.whole());
    backend.report();
    log_first("paint1: blit done");
}

// The user may have clicked one that stood elsewhere.
void note_moved_rows(tg_gui_state& state)
{
    const tg_gui_sidebar_layout& seen = state.sidebar.layout;
    // The minimum keeps subspan within the list. When it has shrunk to 5 rows and the first one
    // seen was 8, nothing is left to compare, and any row that was seen counts as moved.
    const std::span rows =
        state.chats.rows().subspan(static_cast<std::size_t>(std::min(seen.first, state.chats.count)));
    // Only the rows that were on the screen matter, so those that were added below them are no
    // change.
    if (std::ranges::mismatch(seen.rows, rows).in1 != seen.rows.end())
        state.unseen.note(tg_gui_unseen::change::rows);
}

// Since the last paint.
bool has_scrolled(const tg_gui_state& state)
{
    const tg_gui_transcript& messages = state.messages;
    return messages.jump || messages.scroll_offset != messages.seen_offset ||
           state.chats.top != state.sidebar.layout.first;
}

// --- around the caret ---

// What a paint of the caret may have changed.
tg_gui_rect caret_region(const tg_gui_state& state, tg_gui_amiga_backend& backend)
{
    if (state.mode != tg_gui_mode::chat)
        return tg_gui_login_input_rect(backend);
    const std::int32_t sidebar = tg_gui_sidebar_w(backend);
    const bool is_searching = state.keys == tg_gui_keys::search_box;
    // Mentions and emoji count only while the search box doesn't have the keys, the menu in any
    // case. They may reach beyond the input row, so the whole window is copied.
    const bool has_popups = state.menu.open || (!is_searching && (state.mentions.open || state.emoji.open));
    if (has_popups)
        return backend.whole();
    if (is_searching)
        return {0, 0, sidebar, tg_gui_search_box_h(backend)};
    const std::int32_t height = tg_gui_input_layout_height(state, backend);
    const std::int32_t bottom = backend.height() - tg_gui_status_h(backend);
    // The composer stands on the status line, right of the sidebar. In 640 by 400, with a sidebar
    // of 200, a status line of 20 and an input height of 50, this is 200, 330 with a size of 440
    // by 50.
    return {sidebar, bottom - height, backend.width() - sidebar, height};
}

}  // namespace

void tg_gui_window_paint(tg_gui_state& state, tg_gui_amiga_backend& backend)
{
    if (backend.window() == nullptr)
        return;
    const std::int64_t start = tg_platform_milliseconds();
    backend.texts = {};
    // Photos of the last paint have to go before new ones are queued, or the copy would write them
    // over the new picture.
    backend.forget_photos();
    backend.avatars.begin_paint();
    // This and has_scrolled compare the state with what the last paint left, so both come before
    // the new one.
    note_moved_rows(state);
    if (has_scrolled(state))
        state.former.clear();
    backend.has_buffer() ? paint_through_buffer(state, backend) : paint_directly(state, backend);
    // Only after the painting, whose steps are logged for as long as this is true.
    is_first = false;
    tg_gui_window_note_seen(state, backend);
    log_slow_paint(backend.texts, start);
}

void tg_gui_window_note_seen(tg_gui_state& state, const tg_gui_amiga_backend& backend)
{
    // Spares every other paint from stopping the system's multitasking below.
    if (state.unseen.what == tg_gui_unseen::change::none && !state.unseen.holds_text)
        return;
    // Whatever the user did until now is in the port behind this.
    SetSignal(0, 0);
    // Intuition adds messages to this port from its own task, so the list must not change while it
    // is counted. Nothing that waits may be put between here and Permit.
    Forbid();
    state.unseen.paint(backend.window()->UserPort->mp_MsgList.size());
    Permit();
}

// The painter returns the area that it has painted, which alone is then copied. When it returns
// nothing, the whole window is painted instead. Both happen after the braces, when the painter's
// own painting has ended.
void tg_gui_window_paint_area(tg_gui_state& state, tg_gui_amiga_backend& backend, tg_gui_area_painter painter)
{
    if (backend.window() == nullptr)
        return;
    std::optional<tg_gui_rect> painted;
    {
        const tg_gui_amiga_backend::painting painting(backend);
        painted = painter(state, backend);
    }
    if (painted)
        backend.copy(*painted);
    else
        tg_gui_window_paint(state, backend);
}

void tg_gui_window_paint_caret(tg_gui_state& state, tg_gui_amiga_backend& backend)
{
    if (backend.window() == nullptr)
        return;
    {
        const tg_gui_amiga_backend::painting painting(backend);
        // With the keys in the search box the noted popups are kept, since copy may have to put
        // them back over the photos.
        if (state.mode == tg_gui_mode::chat && state.keys != tg_gui_keys::search_box)
            backend.forget_popups();
        tg_gui_paint_caret(state, backend);
    }
    const tg_gui_rect region = caret_region(state, backend);
    // A tall composer in a low window may begin above it: a height of 100, less a status line of
    // 20 and an input of 90, gives a top of -10. Such a region, like an empty one, is replaced by
    // the whole window.
    const bool is_inside = !region.is_empty() && region.meeting(backend.whole()) == region;
    backend.copy(is_inside ? region : backend.whole());
    backend.report();
}

void tg_gui_window_paint_composer_edit(tg_gui_state& state, tg_gui_amiga_backend& backend, std::int32_t height_before,
                                       bool layout_changed)
{
    const std::int64_t start = tg_platform_milliseconds();
    const std::int32_t height = tg_gui_input_layout_height(state, backend);
    // The input row alone will do only if nothing else has moved. A composer that grows from 40 to
    // 52 shifts what stands above it, and a height of 0 says nothing about the state before, so
    // both lead to a whole paint.
    const bool row_only = !layout_changed && !state.mentions.open && height_before >= 1 && height_before == height;
    row_only ? tg_gui_window_paint_caret(state, backend) : tg_gui_window_paint(state, backend);

    static slow_log keys(200);
    if (const std::optional<std::int64_t> taken = keys.since(start))
        tg_gui_log("key paint: %lu ms (%s)", *taken, row_only ? "input row" : "whole window");
}

void tg_gui_window_refresh(tg_gui_state& state, tg_gui_amiga_backend& backend)
{
    // The buffer still has the last picture, so it is only copied again; without one the window
    // has to be painted anew.
    if (!backend.has_buffer()) {
        tg_gui_window_paint(state, backend);
        return;
    }
    backend.copy(backend.whole());
    backend.report();
}

void tg_gui_window_track_rmbtrap(tg_gui_state& state, tg_gui_amiga_backend& backend, std::int32_t x, std::int32_t y)
{
    if (backend.window() == nullptr || state.mode != tg_gui_mode::chat || state.menu.open)
        return;
    // The settings page lies over rows that have one, and has none itself.
    const bool is_reachable = backend.whole().contains(x, y) && !state.settings.shown;
    // With the trap set, the right button is reported to the program instead of opening the
    // system's menus. That is decided at the press, so the flag has to follow the pointer
    // beforehand.
    tg_gui_amiga_set_rmbtrap(backend.window(),
                             is_reachable && tg_gui_has_menu(state, tg_gui_hit_test(state, backend, x, y)));
}

void tg_gui_amiga_set_rmbtrap(Window* window, bool trapped)
{
    if (((window->Flags & WFLG_RMBTRAP) != 0) == trapped)
        return;
    // Intuition changes other bits of the same word. Reading, flipping and storing it must not be
    // interrupted by another task.
    Forbid();
    // Flipping is right only because the test above has returned where the flag already was as
    // wanted.
    window->Flags ^= WFLG_RMBTRAP;
    Permit();
}
