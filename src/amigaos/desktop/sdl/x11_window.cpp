/*
 * Asks and tells the X server about a window, with functions that are looked up by name in the X
 * library for each call. They go over the connection that SDL has opened; only dots_per_inch opens
 * its own. note_input has to see the events first: it keeps the last click, the time of the last
 * input and the keys that were held, which end_click, ask_for_keyboard and was_key_held_before
 * then use. That state, like the two error handlers set here, is one for the whole program and not
 * for a window.
 */
#include "x11_window.hpp"

#include <algorithm>
#include <bitset>
#include <cstdint>
#include <cstdlib>
#include <span>

namespace host {
namespace {

// SDL has loaded it, too.
constexpr const char* library_name = "libX11.so.6";

// lose_desktop calls it unchecked, so on_lost_desktop sets it before it installs that handler.
void (*tell_of_loss)() = nullptr;
XIOErrorHandler end_program = nullptr;

// In any of the program's windows.
XButtonEvent last_click{};
// The server's time in milliseconds; 0 until the first click or key.
Time last_input = 0;

// Which keys were down when a window got the keyboard, by the server's numbers, and haven't come since.
std::bitset<256> held_before;
bool was_held_before = false;  // the last key

void note_key(const XEvent& event)
{
    // The keys come as 32 bytes with one bit for each: key 38 is bit 6 of byte 4.
    if (event.type == KeymapNotify)
        for (std::size_t key = 0; key < held_before.size(); ++key)
            held_before[key] = (event.xkeymap.key_vector[key / 8] >> key % 8 & 1) != 0;
    if (event.type != KeyPress && event.type != KeyRelease)
        return;
    // Read before the bit is cleared: just the first press or release of a key after the keymap
    // came finds it set. A release clears it too, so the next press of that key counts as new.
    was_held_before = held_before[event.xkey.keycode % held_before.size()];
    held_before.reset(event.xkey.keycode % held_before.size());
}

int lose_desktop(Display* connection)
{
    tell_of_loss();
    return end_program(connection);
}

// Whether this number is in a window's property.
bool has(::Display* server, ::Window window, const char* property, unsigned long value)
{
    host_library x11(library_name);
    const auto find_atom = x11.find<decltype(&::XInternAtom)>("XInternAtom");
    const auto read_property = x11.find<decltype(&::XGetWindowProperty)>("XGetWindowProperty");
    const auto free = x11.find<decltype(&::XFree)>("XFree");
    if (!x11.is_whole())
        return false;
    // In units of 32 bits: a value behind the first 64 isn't found.
    constexpr long most = 64;
    constexpr Atom any_kind = 0;
    Atom kind = 0;
    int bits = 0;
    unsigned long count = 0;
    unsigned long rest = 0;
    unsigned char* values = nullptr;
    read_property(server, window, find_atom(server, property, 0), 0, most, 0, any_kind, &kind, &bits, &count, &rest,
                  &values);
    if (values == nullptr)
        return false;
    // Xlib hands over 32-bit values as an array of long, which takes 8 bytes for each on a 64-bit
    // system. With any other width the count is of smaller items, so the list is taken as empty
    // rather than read beyond its end.
    const std::span all(reinterpret_cast<const unsigned long*>(values), bits == 32 ? count : 0);
    const bool is_there = std::ranges::find(all, value) != all.end();
    free(values);
    return is_there;
}

int survive_refusal(Display* connection, XErrorEvent* refusal)
{
    // Returning is enough to go on: it is Xlib's default handler that ends the program over a
    // refused request.
    if (refusal->error_code != BadRequest)
        return 0;
    host_library x11(library_name);
    const auto set_handler = x11.find<decltype(&::XSetErrorHandler)>("XSetErrorHandler");
    // Over ssh, the server refuses shared memory with BadRequest. Not every SDL takes that for a refusal: its own
    // handler, which is set while it asks, then calls this one.
    const XErrorHandler asking = set_handler(nullptr);
    // Xlib tells the present handler only when another one is set, so it goes back at once.
    set_handler(asking);
    XErrorEvent known = *refusal;
    // When no other handler is set, `asking` is this very function. It then returns at the first
    // test, as the code is no longer BadRequest, so the call goes one level deep at most.
    known.error_code = BadAccess;
    return asking(connection, &known);
}

}  // namespace

std::optional<x11_window> x11_window::of(const sdl_library& library, SDL_Window* window)
{
    SDL_SysWMinfo info{};
    // SDL compares this with its own version and fails the call when it doesn't fit, so it has to
    // be filled in before.
    SDL_VERSION(&info.version);
    if (!library.GetWindowWMInfo(window, &info) || info.subsystem != SDL_SYSWM_X11)
        return {};
    // The connection remains SDL's: nothing here closes it, and the object is of use only while it
    // is open.
    return x11_window(info.info.x11.display, info.info.x11.window);
}

bool x11_window::is_iconified() const
{
    host_library x11(library_name);
    const auto find_atom = x11.find<decltype(&::XInternAtom)>("XInternAtom");
    // Each of them alone some window managers also say of windows on another desktop or behind a tab.
    constexpr unsigned long iconic = 3;
    // is_whole() comes first, as find_atom can't be called without the library. The 0 lets the
    // server make the atom if nobody has yet.
    return x11.is_whole() && has(server_, number_, "WM_STATE", iconic) &&
           has(server_, number_, "_NET_WM_STATE", find_atom(server_, "_NET_WM_STATE_HIDDEN", 0));
}

// The property is on the root window, so the answer is the same for every window of that screen.
bool x11_window::is_behind_desktop() const
{
    return has(server_, DefaultRootWindow(server_), "_NET_SHOWING_DESKTOP", 1);
}

void x11_window::keep_in_front(unsigned long dialogue) const
{
    host_library x11(library_name);
    const auto belong_to = x11.find<decltype(&::XSetTransientForHint)>("XSetTransientForHint");
    const auto flush = x11.find<decltype(&::XFlush)>("XFlush");
    if (!x11.is_whole())
        return;
    // The hint is written to the dialogue and names this window as its owner. Numbers are valid
    // across connections, so the dialogue may be another program's.
    belong_to(server_, dialogue, number_);
    flush(server_);
}

void x11_window::go_above(const x11_window& other) const
{
    host_library x11(library_name);
    const auto place = x11.find<decltype(&::XReconfigureWMWindow)>("XReconfigureWMWindow");
    const auto flush = x11.find<decltype(&::XFlush)>("XFlush");
    if (!x11.is_whole())
        return;
    XWindowChanges wanted{};
    wanted.sibling = other.number_;
    wanted.stack_mode = Above;
    // A window manager may have put both windows into frames of its own, and then they are no
    // siblings to the server, which refuses a plain request. This call passes the wish on to the
    // window manager in that case.
    place(server_, number_, DefaultScreen(server_), CWSibling | CWStackMode, &wanted);
    flush(server_);
}

// To be asked while the window exists. 0 means that there is no answer, and free_colours passes
// over it.
unsigned long x11_window::colours() const
{
    host_library x11(library_name);
    const auto ask = x11.find<decltype(&::XGetWindowAttributes)>("XGetWindowAttributes");
    XWindowAttributes found{};
    return x11.is_whole() && ask(server_, number_, &found) != 0 ? found.colormap : 0;
}

void x11_window::free_colours(unsigned long colours) const
{
    host_library x11(library_name);
    const auto free = x11.find<decltype(&::XFreeColormap)>("XFreeColormap");
    // Another SDL may have freed it, which the server then says.
    if (x11.is_whole() && colours != 0)
        free(server_, colours);
}

void x11_window::end_click(const sdl_library& library) const
{
    host_library x11(library_name);
    const auto put_back = x11.find<decltype(&::XPutBackEvent)>("XPutBackEvent");
    // Elsewhere it may be a drag that goes on.
    if (!x11.is_whole() || last_click.window != number_)
        return;
    XEvent event{.xbutton = last_click};
    // The type is the first member of every kind of event, so this alone turns the copied press
    // into a release with the same button and place.
    event.type = ButtonRelease;
    put_back(server_, &event);
    // Makes SDL take the release from the queue now, while it still knows the window.
    library.PumpEvents();
}

void x11_window::ask_for_keyboard() const
{
    host_library x11(library_name);
    const auto find_atom = x11.find<decltype(&::XInternAtom)>("XInternAtom");
    const auto send = x11.find<decltype(&::XSendEvent)>("XSendEvent");
    const auto flush = x11.find<decltype(&::XFlush)>("XFlush");
    // Without a time it would count as now.
    if (!x11.is_whole() || last_input == 0)
        return;
    constexpr long from_program = 1;
    XEvent event{};
    event.xclient.type = ClientMessage;
    event.xclient.window = number_;
    event.xclient.message_type = find_atom(server_, "_NET_ACTIVE_WINDOW", 0);
    event.xclient.format = 32;
    event.xclient.data.l[0] = from_program;
    event.xclient.data.l[1] = static_cast<long>(last_input);
    // The message goes to the root window with these two masks because that is where a window
    // manager listens; the window meant is named inside it.
    send(server_, DefaultRootWindow(server_), 0, SubstructureNotifyMask | SubstructureRedirectMask, &event);
    flush(server_);
}

void x11_window::seize_keyboard() const
{
    host_library x11(library_name);
    const auto focus = x11.find<decltype(&::XSetInputFocus)>("XSetInputFocus");
    const auto flush = x11.find<decltype(&::XFlush)>("XFlush");
    if (!x11.is_whole())
        return;
    // The server refuses this while the window isn't viewable, which ends the program unless
    // survive_refusals was called.
    focus(server_, number_, RevertToNone, CurrentTime);
    flush(server_);
}

// To be called once: a second call would get lose_desktop back as the earlier handler, which would
// then call itself without end.
void x11_window::on_lost_desktop(void (*tell)())
{
    host_library x11(library_name);
    const auto set_handler = x11.find<decltype(&::XSetIOErrorHandler)>("XSetIOErrorHandler");
    if (!x11.is_whole())
        return;
    tell_of_loss = tell;
    end_program = set_handler(lose_desktop);
}

// To be called before SDL asks for shared memory, because SDL's handler passes on to the one that
// it found in place.
void x11_window::survive_refusals()
{
    host_library x11(library_name);
    const auto set_handler = x11.find<decltype(&::XSetErrorHandler)>("XSetErrorHandler");
    if (x11.is_whole())
        set_handler(survive_refusal);
}

void x11_window::note_input(const SDL_SysWMmsg& message)
{
    const XEvent& event = message.msg.x11.event;
    if (message.subsystem != SDL_SYSWM_X11)
        return;
    note_key(event);
    if (event.type == KeyPress)
        last_input = event.xkey.time;
    if (event.type == ButtonPress) {
        last_click = event.xbutton;
        last_input = last_click.time;
    }
}

bool x11_window::was_key_held_before()
{
    return was_held_before;
}

std::optional<SDL_Point> x11_window::drag_place(const SDL_SysWMmsg& message)
{
    const XEvent& event = message.msg.x11.event;
    if (message.subsystem != SDL_SYSWM_X11 || event.type != ClientMessage)
        return {};
    host_library x11(library_name);
    const auto find_atom = x11.find<decltype(&::XInternAtom)>("XInternAtom");
    if (!x11.is_whole() || event.xclient.message_type != find_atom(event.xclient.display, "XdndPosition", 0))
        return {};
    // The upper 16 bits are x and the lower ones y, both signed, as a screen may lie left of or
    // above the first: 0x0064FFF6 is x 100 and y -10.
    const auto place = static_cast<std::uint32_t>(event.xclient.data.l[2]);
    return SDL_Point{static_cast<std::int16_t>(place >> 16), static_cast<std::int16_t>(place)};
}

std::optional<double> x11_window::dots_per_inch()
{
    host_library x11(library_name);
    const auto connect = x11.find<decltype(&::XOpenDisplay)>("XOpenDisplay");
    const auto find_setting = x11.find<decltype(&::XGetDefault)>("XGetDefault");
    const auto disconnect = x11.find<decltype(&::XCloseDisplay)>("XCloseDisplay");
    ::Display* const server = x11.is_whole() ? connect(nullptr) : nullptr;
    if (server == nullptr)
        return {};
    // The text belongs to the connection, so it is turned into a number before that closes. A text
    // that is no number gives 0, and so nothing.
    const char* const setting = find_setting(server, "Xft", "dpi");
    const double dots = setting != nullptr ? std::strtod(setting, nullptr) : 0;
    disconnect(server);
    return dots > 0 ? std::optional(dots) : std::nullopt;
}

}  // namespace host
