// What a window manager tells the programs, without one. To be included last: X11's names are macros.
#pragma once

#include <X11/Xatom.h>
#include <X11/Xlib.h>

#include "host_library.hpp"

// Writes down what it does with the only window.
class test_window_manager {
public:
    test_window_manager()
    {
        ::Window root = 0;
        ::Window parent = 0;
        ::Window* all = nullptr;
        unsigned count = 0;
        x11_.find<decltype(&::XQueryTree)>("XQueryTree")(server_, DefaultRootWindow(server_), &root, &parent, &all,
                                                         &count);
        window_ = count > 0 ? all[count - 1] : 0;
        x11_.find<decltype(&::XFree)>("XFree")(all);
    }
    test_window_manager(const test_window_manager&) = delete;
    test_window_manager& operator=(const test_window_manager&) = delete;
    ~test_window_manager() { x11_.find<decltype(&::XCloseDisplay)>("XCloseDisplay")(server_); }

    void hide() { write("_NET_WM_STATE", XA_ATOM, atom("_NET_WM_STATE_HIDDEN")); }
    void make_icon() { write("WM_STATE", atom("WM_STATE"), iconic); }

private:
    static constexpr unsigned long iconic = 3;

    Atom atom(const char* name) { return x11_.find<decltype(&::XInternAtom)>("XInternAtom")(server_, name, 0); }
    void write(const char* property, Atom kind, unsigned long value)
    {
        x11_.find<decltype(&::XChangeProperty)>("XChangeProperty")(
            server_, window_, atom(property), kind, 32, PropModeReplace, reinterpret_cast<unsigned char*>(&value), 1);
        x11_.find<decltype(&::XSync)>("XSync")(server_, 0);
    }

    host::host_library x11_{"libX11.so.6"};
    ::Display* server_ = x11_.find<decltype(&::XOpenDisplay)>("XOpenDisplay")(nullptr);
    ::Window window_ = 0;
};
