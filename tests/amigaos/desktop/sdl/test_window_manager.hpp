// What a window manager and a file manager tell the programs, without them. To be included last: X11's names are
// macros.
#pragma once

#include <X11/Xatom.h>
#include <X11/Xlib.h>

#include <array>
#include <string>

#include "host_library.hpp"

// Writes down what it does with the only window.
class test_window_manager {
public:
    // Needs the program's window to be open already, for it is looked up just once, here.
    test_window_manager()
    {
        ::Window root = 0;
        ::Window parent = 0;
        ::Window* all = nullptr;
        unsigned count = 0;
        x11_.find<decltype(&::XQueryTree)>("XQueryTree")(server_, DefaultRootWindow(server_), &root, &parent, &all,
                                                         &count);
        // XQueryTree lists the children of the root from the lowest to the topmost, so the last
        // one is the window in front. Without any children it is 0.
        window_ = count > 0 ? all[count - 1] : 0;
        // The list belongs to Xlib's memory and has to be given back through its own function.
        x11_.find<decltype(&::XFree)>("XFree")(all);
    }
    // A copy would close the same connection a second time.
    test_window_manager(const test_window_manager&) = delete;
    test_window_manager& operator=(const test_window_manager&) = delete;
    ~test_window_manager() { x11_.find<decltype(&::XCloseDisplay)>("XCloseDisplay")(server_); }

    // The property is replaced and not added to, so hidden is then the window's only state.
    void hide() { write(window_, "_NET_WM_STATE", XA_ATOM, atom("_NET_WM_STATE_HIDDEN")); }
    // For WM_STATE the type of the property has the same name as the property.
    void make_icon() { write(window_, "WM_STATE", atom("WM_STATE"), iconic); }
    void show_desktop(bool is_shown)
    {
        write(DefaultRootWindow(server_), "_NET_SHOWING_DESKTOP", XA_CARDINAL, is_shown ? 1 : 0);
    }
    // For windows, beside its panels.
    void leave_room(long left, long top, long width, long height)
    {
        // Xlib takes data of format 32 as an array of long, also where a long has 64 bits. An
        // array of 32-bit numbers would be misread there.
        const std::array<long, 4> room{left, top, width, height};
        x11_.find<decltype(&::XChangeProperty)>("XChangeProperty")(
            server_, DefaultRootWindow(server_), atom("_NET_WORKAREA"), XA_CARDINAL, 32, PropModeReplace,
            reinterpret_cast<const unsigned char*>(room.data()), static_cast<int>(room.size()));
        // Waits until the server has worked through the request, so that the change is in place
        // when the test goes on.
        x11_.find<decltype(&::XSync)>("XSync")(server_, 0);
    }
    // As a file manager does, whose answer is there before the question.
    void drop(const std::string& address, int x, int y)
    {
        const Atom kind = atom("text/uri-list");
        x11_.find<decltype(&::XChangeProperty)>("XChangeProperty")(
            server_, window_, XA_PRIMARY, kind, 8, PropModeReplace,
            reinterpret_cast<const unsigned char*>(address.data()), static_cast<int>(address.size()));
        // The protocol's version stands in the highest byte of this word.
        constexpr long version = 5L << 24;
        // The window is named as the source of its own drag, so replies to the source go back to
        // it and nothing here has to read events.
        const auto source = static_cast<long>(window_);
        send("XdndEnter", source, version, static_cast<long>(kind));
        // Both coordinates share one word, counted from the screen's corner: 60 and 90 become
        // 0x3C005A.
        send("XdndPosition", source, 0, long{x} << 16 | y);
        send("XdndDrop", source);
    }
    void close() { send("WM_PROTOCOLS", static_cast<long>(atom("WM_DELETE_WINDOW"))); }

private:
    static constexpr unsigned long iconic = 3;

    // The 0 lets the server make the name if nobody has used it before.
    Atom atom(const char* name) { return x11_.find<decltype(&::XInternAtom)>("XInternAtom")(server_, name, 0); }
    void send(const char* message, long first, long second = 0, long third = 0)
    {
        XEvent event{};
        event.xclient.type = ClientMessage;
        event.xclient.window = window_;
        event.xclient.message_type = atom(message);
        event.xclient.format = 32;
        event.xclient.data.l[0] = first;
        event.xclient.data.l[1] = second;
        event.xclient.data.l[2] = third;
        // With an empty event mask the event goes to the program that created the window.
        x11_.find<decltype(&::XSendEvent)>("XSendEvent")(server_, window_, 0, NoEventMask, &event);
        x11_.find<decltype(&::XSync)>("XSync")(server_, 0);
    }
    void write(::Window window, const char* property, Atom kind, unsigned long value)
    {
        x11_.find<decltype(&::XChangeProperty)>("XChangeProperty")(
            server_, window, atom(property), kind, 32, PropModeReplace, reinterpret_cast<unsigned char*>(&value), 1);
        x11_.find<decltype(&::XSync)>("XSync")(server_, 0);
    }

    // Stays in front of server_, whose initialiser already looks up a function in it. It is also
    // destroyed after the destructor has closed the connection.
    host::host_library x11_{"libX11.so.6"};
    ::Display* server_ = x11_.find<decltype(&::XOpenDisplay)>("XOpenDisplay")(nullptr);
    ::Window window_ = 0;
};
