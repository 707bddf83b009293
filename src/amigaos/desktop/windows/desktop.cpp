#include "desktop.hpp"

#include <algorithm>

namespace host {
namespace {

constexpr std::chrono::milliseconds tick_length{100};
constexpr std::chrono::seconds trust_in_activation{1};
// On whichever monitor.
constexpr int far = 1 << 15;
constexpr area everywhere{-far, -far, 2 * far, 2 * far};

}  // namespace

desktop::desktop(host::display& shown) : display_(shown)
{
    add_source(*this);
}

desktop* desktop::find()
{
    static desktop* const only = the_display() != nullptr ? new desktop(*the_display()) : nullptr;
    return only;
}

void desktop::add(open_window& window)
{
    windows_.push_back(&window);
    note_change(window);
}

void desktop::remove(open_window& window)
{
    std::erase(windows_, &window);
    note_change(window);
}

// A pop-up of news comes and goes by itself: it only matters to a click at its place.
void desktop::note_change(const open_window& window)
{
    last_.has_changed_windows |= window.takes_keyboard || !last_.click.meeting(window.shown->place()).is_empty();
}

void desktop::note_closed_dialogue()
{
    last_ = {now(), everywhere, true, true};
}

void desktop::activate(open_window& window)
{
    note_focus(window, true);
    focus_counts_ = now() + trust_in_activation;
    window.shown->take_keyboard();
}

const open_window* desktop::active() const
{
    const auto found = std::ranges::find_if(windows_, &open_window::is_active);
    return found != windows_.end() ? *found : nullptr;
}

void desktop::serve()
{
    // What is shown may bring new events along, and the other way round.
    bool has_happened = true;
    while (has_happened) {
        show_changes();
        has_happened = false;
        while (const std::optional<happening> one = display_.next()) {
            route(*one);
            has_happened = true;
        }
    }
    // How large the host's frame is around a window may be known only after it has told where the window is.
    for (open_window* const window : windows_)
        note_corner(*window);
    if (focus_counts_ && now() >= *focus_counts_)
        ask_for_focus();
    tick();
}

std::optional<moment> desktop::next() const
{
    moment first = focus_counts_.value_or(moment::max());
    if (active() != nullptr && active()->waits_for_tick())
        first = std::min(first, next_tick_);
    if (const auto patience = display_.patience())
        first = std::min(first, now() + *patience);
    return first != moment::max() ? std::optional(first) : std::nullopt;
}

void desktop::show_changes()
{
    for (open_window* const window : windows_)
        window->show_changes();
}

void desktop::route(const happening& one)
{
    if (const auto* const notice = std::get_if<workbench_notice>(&one.what))
        tell_of_workbench(notice->which);
    const auto found = std::find_if(windows_.begin(), windows_.end(),
                                    [&one](const open_window* window) { return window->shown.get() == one.where; });
    if (found == windows_.end())
        return;
    if (const auto* const focus = std::get_if<changed_focus>(&one.what)) {
        if (!focus_counts_ || focus->has_keyboard)
            note_focus(**found, focus->has_keyboard);
    } else {
        if (const auto* const used = std::get_if<used_button>(&one.what)) {
            if (used->is_down)
                raise_later_ones(**found);
            // Some hosts tell only by the release who has the keyboard.
            pass_keyboard_on(**found);
        }
        if (!is_second_of_two(**found, one.what))
            handle(**found, one.what);
    }
}

// Whoever double-clicks, or presses Return twice, doesn't mean a window that the first one has opened or brought to
// light.
bool desktop::is_second_of_two(const open_window& window, const decltype(happening::what)& what)
{
    constexpr std::chrono::milliseconds half_a_second{500};
    constexpr int slack = 4;
    const auto* const used = std::get_if<used_button>(&what);
    const auto* const closed = std::get_if<closed_frame>(&what);
    const auto* const pressed = std::get_if<pressed_key>(&what);
    const auto* const moved = std::get_if<moved_pointer>(&what);
    const area frame = window.shown->inside();
    const auto around = [&frame](int x, int y) { return area{frame.x + x, frame.y + y, slack + 1, slack + 1}; };
    // Only now does the host tell where the pointer was in its dialogue.
    if (moved != nullptr && last_.click == everywhere)
        last_.click = around(moved->x, moved->y);
    stroke next{now()};
    if (closed != nullptr)
        next.click = around(closed->x, closed->y);
    else if (used != nullptr && used->is_down && used->button == mouse_button::left)
        next.click = around(used->x, used->y);
    else if (pressed != nullptr || std::holds_alternative<typed_text>(what))
        next.is_return = pressed != nullptr && pressed->code == key::enter;
    else
        return false;
    const bool is_alike = (next.is_return && last_.is_return) || !next.click.meeting(last_.click).is_empty();
    if (is_alike && last_.has_changed_windows && next.time - last_.time < half_a_second)
        return true;
    last_ = next;
    return false;
}

// Most hosts raise a window at each click. A dialogue would hide a question that opened later, and the program seem
// dead.
void desktop::raise_later_ones(const open_window& clicked)
{
    // The lowest dialogue is in its place: it was clicked, or stays in front of the window that was.
    const open_window* below = nullptr;
    for (auto one = std::ranges::find(windows_, &clicked); one != windows_.end(); ++one)
        if ((*one)->is_dialogue) {
            if (below != nullptr)
                (*one)->shown->go_above(*below->shown);
            below = *one;
        }
}

// Some hosts bring a window forward only with the keyboard. It stays with the chat window and with other programs,
// where their user may be typing by now, and with a dialogue that hides nothing.
void desktop::pass_keyboard_on(const open_window& clicked)
{
    if (!clicked.is_dialogue || !clicked.shown->has_keyboard())
        return;
    const open_window& last = **std::find_if(windows_.rbegin(), windows_.rend(),
                                             [](const open_window* window) { return window->is_dialogue; });
    if (&last != &clicked && !clicked.shown->place().meeting(last.shown->place()).is_empty())
        last.shown->take_keyboard();
}

void desktop::note_focus(open_window& window, bool has_keyboard)
{
    // Without a window manager, the host gives the keyboard to whatever opens.
    if (window.is_active() == has_keyboard || !window.takes_keyboard)
        return;
    if (!has_keyboard) {
        window.Flags &= ~WFLG_WINDOWACTIVE;
        return;
    }
    for (open_window* const other : windows_)
        other->Flags &= ~WFLG_WINDOWACTIVE;
    window.Flags |= WFLG_WINDOWACTIVE;
    next_tick_ = now() + tick_length;
    tell(window, {IDCMP_ACTIVEWINDOW});
    take_late_dialogues(window);
}

// The window that their user comes back to would cover them, and the program seem dead. They can't belong to it from
// the start: the host would give it the keyboard when they close, and with that what he types elsewhere.
void desktop::take_late_dialogues(open_window& parent)
{
    const open_window* highest = &parent;
    bool is_late = false;
    for (auto later = std::ranges::find(windows_, &parent) + 1; later != windows_.end(); ++later) {
        open_window& window = **later;
        if (!window.takes_keyboard)
            continue;
        // What opened behind a late one may belong to it. Some hosts forget that as soon as the late one gets a parent.
        is_late = is_late || window.is_late;
        window.is_late = is_late;
        if (is_late) {
            window.shown->belong_to(*parent.shown);
            window.shown->go_above(*highest->shown);
        }
        highest = &window;
    }
}

void desktop::ask_for_focus()
{
    focus_counts_.reset();
    for (open_window* const window : windows_)
        note_focus(*window, window->shown->has_keyboard());
}

void desktop::tick()
{
    const moment time = now();
    if (time < next_tick_)
        return;
    for (open_window* const window : windows_)
        if (window->is_active() && window->waits_for_tick()) {
            next_tick_ = time + tick_length;
            tell(*window, {IDCMP_INTUITICKS});
        }
}

}  // namespace host
