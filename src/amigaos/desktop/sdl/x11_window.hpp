// What SDL neither tells nor does about a window of an X server.
#pragma once

#include <optional>

#include "sdl_library.hpp"

namespace host {

class x11_window {
public:
    // Nothing where the desktop is no X server.
    static std::optional<x11_window> of(const sdl_library& library, SDL_Window* window);

    // Whether its user made it an icon. The window manager also hides the windows of other virtual
    // desktops and behind a tab, and all of them for a moment when it ends, which is the same to SDL.
    bool is_iconified() const;
    // Whether its user has put all windows aside for now, to see the desktop. Some window managers call them icons
    // until they are back, which is a moment after this has ended.
    bool is_behind_desktop() const;
    void keep_in_front(unsigned long dialogue) const;
    // Most other ways to raise a window also give it the keyboard.
    void go_above(const x11_window& other) const;
    // The table of colours that SDL made for it. SDL forgets it, and the server keeps it as long as the program
    // runs: whoever closes the window has to free it behind that.
    unsigned long colours() const;
    void free_colours(unsigned long colours) const;
    // Before it closes: SDL wouldn't hear any more that a button is let go there, and would take the next click for
    // the same one.
    void end_click(const sdl_library& library) const;
    // SDL asks with the time of the last click or key in this window. Some window managers refuse that as too old
    // when the user has just clicked into another one of the program's.
    void ask_for_keyboard() const;
    // Without asking a window manager: there may be none.
    void seize_keyboard() const;
    unsigned long number() const { return number_; }
    int connection() const { return ConnectionNumber(server_); }

    // The X server's library ends the program when the server is gone. It calls this before.
    static void on_lost_desktop(void (*tell)());
    // It also ends it over every request that the server refuses, such as an answer to a program that has
    // just ended.
    static void survive_refusals();
    // Notes when and where the user clicks and types.
    static void note_input(const SDL_SysWMmsg& message);
    // Whether the key that was noted last was already down when its window got the keyboard. SDL takes the first repeat
    // there for a new press.
    static bool was_key_held_before();
    // Where a drag is over the desktop, when this tells of one.
    static std::optional<SDL_Point> drag_place(const SDL_SysWMmsg& message);
    // What the user has set for letters; nothing where he hasn't.
    static std::optional<double> dots_per_inch();

private:
    x11_window(::Display* server, ::Window number) : server_(server), number_(number) {}

    ::Display* server_;
    ::Window number_;
};

}  // namespace host
