#include "x11_window.hpp"

#include <algorithm>
#include <span>

namespace host {
namespace {

// SDL has loaded it, too.
constexpr const char* library_name = "libX11.so.6";

}  // namespace

std::optional<x11_window> x11_window::of(const sdl_library& library, SDL_Window* window)
{
    SDL_SysWMinfo info{};
    SDL_VERSION(&info.version);
    if (!library.GetWindowWMInfo(window, &info) || info.subsystem != SDL_SYSWM_X11)
        return {};
    return x11_window(info.info.x11.display, info.info.x11.window);
}

bool x11_window::is_iconified() const
{
    host_library x11(library_name);
    const auto find_atom = x11.find<decltype(&::XInternAtom)>("XInternAtom");
    const auto read_property = x11.find<decltype(&::XGetWindowProperty)>("XGetWindowProperty");
    const auto free = x11.find<decltype(&::XFree)>("XFree");
    if (!x11.is_whole())
        return false;
    constexpr Atom atoms = 4;
    constexpr long most = 64;
    Atom kind = 0;
    int bits = 0;
    unsigned long count = 0;
    unsigned long rest = 0;
    unsigned char* states = nullptr;
    read_property(server_, number_, find_atom(server_, "_NET_WM_STATE", 0), 0, most, 0, atoms, &kind, &bits, &count,
                  &rest, &states);
    if (states == nullptr)
        return false;
    const std::span all(reinterpret_cast<const Atom*>(states), count);
    const bool is_hidden = std::ranges::find(all, find_atom(server_, "_NET_WM_STATE_HIDDEN", 0)) != all.end();
    free(states);
    return is_hidden;
}

void x11_window::keep_in_front(unsigned long dialogue) const
{
    host_library x11(library_name);
    const auto belong_to = x11.find<decltype(&::XSetTransientForHint)>("XSetTransientForHint");
    const auto flush = x11.find<decltype(&::XFlush)>("XFlush");
    if (!x11.is_whole())
        return;
    belong_to(server_, dialogue, number_);
    flush(server_);
}

}  // namespace host
