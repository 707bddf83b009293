// A window as this host keeps it, for those who make windows and fill their ports.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

#include "bitmap.hpp"
#include "display.hpp"
#include "events.hpp"
#include "graphics.hpp"
#include "intuition.hpp"

namespace host {

class menu_strip;

struct open_window final : Window, Layer {
    std::unique_ptr<frame> shown;
    std::unique_ptr<BitMap> picture;
    ::RastPort port;

    bool takes_keyboard = true;
    bool is_dialogue = false;
    bool is_late = false;  // a dialogue that opened while its user was elsewhere, or what opened behind one
    bool can_be_iconified = false;
    bool tells_all_moves = false;
    bool tells_refresh = true;
    // Whether a tick waits for its reply: no other is sent before. The message may outlive the window.
    std::shared_ptr<bool> has_tick_out = std::make_shared<bool>(false);
    held_key held = held_key::none;
    std::uint32_t buttons_down = 0;
    std::optional<area> grabbed;        // where the user holds a title bar of ours
    std::unique_ptr<menu_strip> menus;  // while they are to be seen

    open_window();
    ~open_window();
    open_window(const open_window&) = delete;
    open_window& operator=(const open_window&) = delete;

    // Brings what was painted to the display.
    void show_changes() override;
    bool is_active() const { return (Flags & WFLG_WINDOWACTIVE) != 0; }
    bool waits_for_tick() const { return wants(IDCMP_INTUITICKS) && !*has_tick_out; }
    bool wants(std::uint32_t classes) const { return UserPort != nullptr && (IDCMPFlags & classes) != 0; }
};

// A window without messages: a frame, its picture and what draws there. Null when the display refuses.
std::unique_ptr<open_window> make_window(const frame_wish& wish, const Screen& screen);
// The title bar of a window that has none from the host.
int title_height();
void paint_title(open_window& window, const std::string& title);

// Without picking anything.
void close_menus(open_window& window);

// What a message says beside the window's own state.
struct told {
    std::uint32_t type = 0;
    std::uint16_t code = 0;
    std::uint16_t qualifier = 0;
    char32_t letter = 0;
    IntuiWheelData wheel{};
};
// Into the window's port, if the window has asked for it.
void tell(open_window& window, const told& what);

// What the user did in a window becomes messages there.
void handle(open_window& window, const decltype(happening::what)& what);

// The window's place is what the display says. True when its size has changed; the old picture
// then stands in the new one.
bool take_place(open_window& window);
// Its corner alone.
void note_corner(open_window& window);

}  // namespace host
