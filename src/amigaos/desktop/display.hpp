// What shows the program's windows and tells what the user does. There are two displays: SDL's
// (sdl/) with real windows, and a script for tests, which has none. Everything else is above
// this interface and doesn't know which it is: what windows look like, menus, requesters, and
// what becomes of a key.
#pragma once

#include <chrono>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "events.hpp"
#include "surface.hpp"

namespace host {

// --- windows ---

enum class frame_kind {
    window,    // with a title, borders and gadgets around it
    notice,    // without any, above all others, and it never takes the keyboard
    backdrop,  // as large as the desktop and behind the program's other windows
};

class frame;

struct frame_wish {
    frame_kind kind = frame_kind::window;
    std::string title;        // all texts here are UTF-8
    std::optional<int> left;  // of the outer corner; without one the desktop finds a place
    std::optional<int> top;
    int width = 0;  // of what is inside the borders, like all sizes here
    int height = 0;
    int least_width = 0;
    int least_height = 0;
    bool can_be_sized = false;
    const frame* parent = nullptr;  // stays in front of this one
};

// It is on the display as long as it exists. The keyboard stays where it is until somebody says so.
class frame {
public:
    virtual ~frame() = default;

    // Brings a part of the picture to the user's eyes. The picture has the frame's size.
    virtual void show(const surface& picture, const area& part) = 0;
    // Where it is now: the outer corner, the inner size.
    virtual area place() const = 0;
    // Without its borders: positions in the frame begin there.
    virtual area inside() const = 0;
    virtual void move(int left, int top) = 0;
    virtual void set_title(const std::string& title) = 0;
    virtual void to_front() = 0;
    // Just above another one, and without getting the keyboard.
    virtual void go_above(const frame& other) = 0;
    // As if it had opened with this parent.
    virtual void belong_to(const frame& parent) = 0;
    virtual void take_keyboard() = 0;
    virtual bool has_keyboard() const = 0;
};

// --- what the user does ---

enum class held_key : std::uint32_t {
    none = 0,
    shift = 1,
    alt = 2,
    ctrl = 4,
    super = 8,
};
constexpr held_key operator|(held_key one, held_key other)
{
    return static_cast<held_key>(static_cast<std::uint32_t>(one) | static_cast<std::uint32_t>(other));
}
constexpr bool is_held(held_key all, held_key key)
{
    return (static_cast<std::uint32_t>(all) & static_cast<std::uint32_t>(key)) != 0;
}

// Keys that give no character, or one that isn't printed. `character` is any other.
enum class key {
    character,
    enter,
    backspace,
    tab,
    escape,
    del,
    up,
    down,
    left,
    right,
    f1,
    f2,
    f3,
    f4,
    f5,
    f6,
    f7,
    f8,
    f9,
    f10
};

enum class mouse_button { left, middle, right };

// Characters come in two ways, and the layer above takes each only once: as a text, which is
// what the keyboard, its dead keys or an input method made, and as the key that was pressed.
struct typed_text {
    std::string text;
};
struct pressed_key {
    key code = key::character;
    char32_t character = 0;  // what stands on the key, small
    held_key held = held_key::none;
    bool repeats = false;  // it is still down, maybe since another window had the keyboard
};
struct moved_pointer {
    int x = 0;
    int y = 0;
};
struct used_button {
    mouse_button button = mouse_button::left;
    bool is_down = false;
    int x = 0;
    int y = 0;
    held_key held = held_key::none;
};
struct turned_wheel {
    int up = 0;  // notches, below 0 towards the user
};
struct placed_frame {};     // moved or resized: `place` tells
struct uncovered_frame {};  // everything has to be shown again
struct changed_focus {
    bool has_keyboard = false;
};
struct closed_frame {
    int x = 0;  // where the pointer is, mostly on the frame's border
    int y = 0;
};
struct iconified_frame {};
struct dropped_files {
    std::vector<std::string> paths;  // all that were dropped together
    int x = 0;
    int y = 0;
};
// The Workbench is about to close (8), waits for others to close their windows (0), or has opened again (4). Only a
// script says so.
struct workbench_notice {
    std::uint32_t which = 0;
};

struct happening {
    frame* where = nullptr;  // null when it concerns no window
    std::variant<typed_text, pressed_key, moved_pointer, used_button, turned_wheel, placed_frame, uncovered_frame,
                 changed_focus, closed_frame, iconified_frame, dropped_files, workbench_notice>
        what;
};

// --- the display ---

// What a screen is like. A script can have any of the Amiga's.
struct screen_kind {
    int width = 0;
    int height = 0;
    int depth = 24;                        // bits of a pixel
    bool is_cybergraphics = true;          // whether RGB values can be read and written
    std::vector<std::uint32_t> palette{};  // with a depth of up to 8: the colours, which nobody changes
    int pixel_ratio = 10;                  // a pixel's height in tenths of its width
    double dots_per_inch = 96;             // by which letters are larger or smaller than usual
};

enum class file_wish { file, several_files, drawer, new_file };

struct file_question {
    std::string title;
    std::string drawer{};                 // where the user begins to look, as a whole path
    std::string name{};                   // of a new file, as a proposal
    std::vector<std::string> patterns{};  // such as "*.jpg": what is shown at first; none for everything
    file_wish wish = file_wish::file;
    const frame* parent = nullptr;
};

class display {
public:
    virtual ~display() = default;

    virtual screen_kind screen() const = 0;
    // Null when it doesn't open: a script can refuse.
    virtual std::unique_ptr<frame> open(const frame_wish& wish) = 0;
    // The next thing that has happened. It doesn't wait.
    virtual std::optional<happening> next() = 0;
    virtual int descriptor() const = 0;
    // How long it may go without being asked, where the descriptor doesn't tell of everything.
    virtual std::optional<std::chrono::milliseconds> patience() const { return {}; }

    // UTF-8, empty when there is no text.
    virtual std::string clipboard() = 0;
    virtual bool set_clipboard(const std::string& text) = 0;

    // Whether the user can be asked for a file at all, and for which. The answer is paths with
    // their bytes as they are, none when the user chose nothing. The program's windows are still
    // served meanwhile (`serve_sources`).
    virtual bool can_ask_for_file() const = 0;
    virtual std::vector<std::string> ask_for_file(const file_question& question) = 0;
};

// Null when there is none, as in a plain terminal. It stays for the whole run. The program gets
// SDL's (sdl/open_display.cpp); one that links a function of this name itself gets what that gives.
display* open_display();

// The program's one display, opened when somebody asks for it first. Null when there is none.
display* the_display();

}  // namespace host
