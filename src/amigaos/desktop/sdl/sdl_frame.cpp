#include "sdl_frame.hpp"

#include <algorithm>
#include <utility>

#include "x11_window.hpp"

namespace host {
namespace {

constexpr const char* behind_window = "frame";

std::uint32_t flags_of(const frame_wish& wish)
{
    const unsigned flags = SDL_WINDOW_HIDDEN | (wish.can_be_sized ? unsigned{SDL_WINDOW_RESIZABLE} : 0U);
    switch (wish.kind) {
        case frame_kind::window:
            return flags;
        case frame_kind::notice:
            return flags | SDL_WINDOW_BORDERLESS | SDL_WINDOW_ALWAYS_ON_TOP;
        case frame_kind::backdrop:
            // Some window managers let a window of a fixed size float in front of all others.
            return flags | SDL_WINDOW_BORDERLESS | SDL_WINDOW_RESIZABLE;
    }
    return flags;
}

// Not by SDL_WINDOW_TOOLTIP: SDL 3 opens such a window only while the program has the keyboard or the pointer.
void choose_kind(const sdl_library& sdl, frame_kind kind)
{
    const bool is_notice = kind == frame_kind::notice;
    sdl.SetHint(SDL_HINT_X11_FORCE_OVERRIDE_REDIRECT, is_notice ? "1" : "0");
    sdl.SetHint(SDL_HINT_X11_WINDOW_TYPE, is_notice ? "_NET_WM_WINDOW_TYPE_TOOLTIP" : nullptr);
}

}  // namespace

sdl_frame::sdl_frame(const sdl_library& library, const frame_wish& wish) : sdl_(library)
{
    choose_kind(sdl_, wish.kind);
    const auto somewhere = static_cast<int>(SDL_WINDOWPOS_UNDEFINED);
    window_ = sdl_.CreateWindow(wish.title.c_str(), wish.left.value_or(somewhere), wish.top.value_or(somewhere),
                                wish.width, wish.height, flags_of(wish));
    if (window_ != nullptr && sdl_.GetWindowSurface(window_) == nullptr)
        // It would stay black.
        sdl_.DestroyWindow(std::exchange(window_, nullptr));
    if (window_ == nullptr)
        return;
    sdl_.SetWindowData(window_, behind_window, this);
    if (wish.can_be_sized)
        sdl_.SetWindowMinimumSize(window_, std::max(wish.least_width, 1), std::max(wish.least_height, 1));
    if (wish.parent != nullptr)
        belong_to(*wish.parent);
    sdl_.ShowWindow(window_);
    if (wish.left && wish.top) {
        int border = 0;
        sdl_.GetWindowBordersSize(window_, &border, nullptr, nullptr, nullptr);
        // Where SDL 3 knows the borders by now, it has put the window's inside where the corner belongs. Some window
        // managers take no notice when the corner then asks for the same place.
        if (border != 0)
            move(*wish.left + 1, *wish.top);
        move(*wish.left, *wish.top);
    }
}

sdl_frame::~sdl_frame()
{
    if (window_ == nullptr || desktop_is_gone)
        return;
    const std::optional<x11_window> on_x11 = x11_window::of(sdl_, window_);
    const unsigned long colours = on_x11 ? on_x11->colours() : 0;
    if (on_x11)
        on_x11->end_click(sdl_);
    const bool had_keyboard = has_keyboard();
    sdl_.DestroyWindow(window_);
    if (on_x11)
        on_x11->free_colours(colours);
    // Without a window manager nobody would have it now.
    if (const auto parent = x11_window::of(sdl_, sdl_.GetWindowFromID(parent_)); parent && had_keyboard)
        parent->seize_keyboard();
}

sdl_frame* sdl_frame::find(const sdl_library& library, std::uint32_t window)
{
    SDL_Window* const found = library.GetWindowFromID(window);
    return found != nullptr ? static_cast<sdl_frame*>(library.GetWindowData(found, behind_window)) : nullptr;
}

void sdl_frame::show(const surface& picture, const area& part)
{
    SDL_Surface* const target = sdl_.GetWindowSurface(window_);
    if (target == nullptr)
        return;
    // A new size may not have reached the picture yet.
    const area both = part.meeting({0, 0, target->w, target->h});
    if (both.is_empty())
        return;
    // From the left edge: where both pictures are equally wide, SDL 3 copies as many bytes as whole rows have, and from
    // further right it would write beyond the last one.
    auto* const start = static_cast<std::uint8_t*>(target->pixels) + both.y * target->pitch;
    constexpr int pixel = sizeof(std::uint32_t);
    sdl_.ConvertPixels(both.x + both.width, both.height, SDL_PIXELFORMAT_RGB888, picture.row(both.y).data(),
                       picture.width() * pixel, target->format->format, start, target->pitch);
    const SDL_Rect changed{both.x, both.y, both.width, both.height};
    sdl_.UpdateWindowSurfaceRects(window_, &changed, 1);
}

// SDL places what is inside the borders.
area sdl_frame::place() const
{
    const area place = inside();
    int top = 0;
    int left = 0;
    sdl_.GetWindowBordersSize(window_, &top, &left, nullptr, nullptr);
    return {place.x - left, place.y - top, place.width, place.height};
}

area sdl_frame::inside() const
{
    area inside;
    sdl_.GetWindowPosition(window_, &inside.x, &inside.y);
    sdl_.GetWindowSize(window_, &inside.width, &inside.height);
    return inside;
}

void sdl_frame::move(int left, int top)
{
    int border_top = 0;
    int border_left = 0;
    sdl_.GetWindowBordersSize(window_, &border_top, &border_left, nullptr, nullptr);
    sdl_.SetWindowPosition(window_, left + border_left, top + border_top);
}

void sdl_frame::set_title(const std::string& title)
{
    sdl_.SetWindowTitle(window_, title.c_str());
}

void sdl_frame::to_front()
{
    sdl_.RaiseWindow(window_);
}

void sdl_frame::go_above(const frame& other)
{
    const std::optional<x11_window> on_x11 = x11_window::of(sdl_, window_);
    const std::optional<x11_window> below = x11_window::of(sdl_, static_cast<const sdl_frame&>(other).window_);
    if (on_x11 && below)
        on_x11->go_above(*below);
}

void sdl_frame::belong_to(const frame& parent)
{
    SDL_Window* const window = static_cast<const sdl_frame&>(parent).window_;
    parent_ = sdl_.GetWindowID(window);
    // Not by SDL_SetWindowModalFor: over SDL 3, the parent couldn't have the keyboard any more.
    const std::optional<x11_window> on_x11 = x11_window::of(sdl_, window_);
    const std::optional<x11_window> behind = x11_window::of(sdl_, window);
    if (on_x11 && behind)
        behind->keep_in_front(on_x11->number());
}

void sdl_frame::take_keyboard()
{
    sdl_.RaiseWindow(window_);
    if (const std::optional<x11_window> on_x11 = x11_window::of(sdl_, window_))
        on_x11->ask_for_keyboard();
}

bool sdl_frame::has_keyboard() const
{
    return (sdl_.GetWindowFlags(window_) & SDL_WINDOW_INPUT_FOCUS) != 0;
}

}  // namespace host
