#include "sdl_display.hpp"

#include <algorithm>
#include <array>
#include <cstdio>
#include <cstdlib>
#include <string_view>
#include <utility>

#include "file_dialogue.hpp"
#include "sdl.hpp"
#include "x11_window.hpp"

namespace host {
namespace {

struct named_key {
    SDL_Keycode code;
    key which;
};
constexpr std::array<named_key, 20> keys{{
    {SDLK_RETURN, key::enter}, {SDLK_KP_ENTER, key::enter}, {SDLK_BACKSPACE, key::backspace},
    {SDLK_TAB, key::tab},      {SDLK_ESCAPE, key::escape},  {SDLK_DELETE, key::del},
    {SDLK_UP, key::up},        {SDLK_DOWN, key::down},      {SDLK_LEFT, key::left},
    {SDLK_RIGHT, key::right},  {SDLK_F1, key::f1},          {SDLK_F2, key::f2},
    {SDLK_F3, key::f3},        {SDLK_F4, key::f4},          {SDLK_F5, key::f5},
    {SDLK_F6, key::f6},        {SDLK_F7, key::f7},          {SDLK_F8, key::f8},
    {SDLK_F9, key::f9},        {SDLK_F10, key::f10},
}};

// The keypad's, while it doesn't give digits.
constexpr std::array<named_key, 5> keypad{{
    {SDLK_KP_8, key::up},
    {SDLK_KP_2, key::down},
    {SDLK_KP_4, key::left},
    {SDLK_KP_6, key::right},
    {SDLK_KP_PERIOD, key::del},
}};

// The right Alt is AltGr on most keyboards: whoever types a letter with it may still hold it at the next key.
held_key held_of(unsigned state)
{
    const auto held = [state](unsigned mask, held_key key) { return (state & mask) != 0 ? key : held_key::none; };
    return held(KMOD_SHIFT, held_key::shift) | held(KMOD_LALT, held_key::alt) | held(KMOD_CTRL, held_key::ctrl) |
           held(KMOD_GUI, held_key::super);
}

// On a Cyrillic or Greek keyboard, commands are on the keys that have their letters on a Latin one.
SDL_Keycode command_letter(const SDL_Keysym& pressed)
{
    constexpr SDL_Keycode first_beyond_latin = 0x370;
    const bool is_letter = pressed.scancode >= SDL_SCANCODE_A && pressed.scancode <= SDL_SCANCODE_Z;
    return is_letter && pressed.sym >= first_beyond_latin ? 'a' + (pressed.scancode - SDL_SCANCODE_A) : pressed.sym;
}

std::optional<pressed_key> key_of(const SDL_Keysym& pressed)
{
    const auto found = std::ranges::find(keys, pressed.sym, &named_key::code);
    if (found != keys.end())
        return pressed_key{found->which, 0, held_of(pressed.mod)};
    const auto moving = std::ranges::find(keypad, pressed.sym, &named_key::code);
    if (moving != keypad.end() && (pressed.mod & KMOD_NUM) == 0)
        return pressed_key{moving->which, 0, held_of(pressed.mod)};
    // Other keys without a character have numbers beyond all characters.
    if (pressed.sym <= 0 || pressed.sym > 0x10FFFF)
        return {};
    return pressed_key{key::character, static_cast<char32_t>(command_letter(pressed)), held_of(pressed.mod)};
}

std::optional<mouse_button> button_of(std::uint8_t number)
{
    switch (number) {
        case SDL_BUTTON_LEFT:
            return mouse_button::left;
        case SDL_BUTTON_MIDDLE:
            return mouse_button::middle;
        case SDL_BUTTON_RIGHT:
            return mouse_button::right;
        default:
            return {};
    }
}

std::optional<decltype(happening::what)> meaning_of(const SDL_WindowEvent& event)
{
    switch (event.event) {
        case SDL_WINDOWEVENT_SIZE_CHANGED:
        case SDL_WINDOWEVENT_MOVED:
            return placed_frame{};
        case SDL_WINDOWEVENT_EXPOSED:
            return uncovered_frame{};
        case SDL_WINDOWEVENT_FOCUS_GAINED:
            return changed_focus{true};
        case SDL_WINDOWEVENT_FOCUS_LOST:
            return changed_focus{false};
        default:
            return {};
    }
}

// SDL reaches ibus over D-Bus. SDL 3 also asks its X11 part, and where that doesn't answer, accents and Cyrillic
// letters are lost.
bool start_video(const sdl_library& sdl)
{
    constexpr const char* variable = "XMODIFIERS";
    const char* const setting = std::getenv(variable);
    const std::string users_choice = setting != nullptr ? setting : "";
    if (users_choice.find("@im=ibus") == users_choice.npos)
        return sdl.InitSubSystem(SDL_INIT_VIDEO) == 0;
    setenv(variable, "@im=none", 1);
    const bool is_started = sdl.InitSubSystem(SDL_INIT_VIDEO) == 0;
    setenv(variable, users_choice.c_str(), 1);
    return is_started;
}

}  // namespace

display* open_sdl_display()
{
    auto opened = std::make_unique<sdl_display>();
    return opened->start() ? opened.release() : nullptr;
}

bool sdl_display::start()
{
    if (!sdl_.is_whole())
        return false;
    // Without a desktop SDL would open windows that nobody sees. So it would on Wayland, where it also
    // crashes over one that doesn't belong to another; XWayland has all that is needed.
    const char* const users_choice = sdl_.GetHint(SDL_HINT_VIDEODRIVER);
    const bool is_wayland = users_choice != nullptr && std::string_view(users_choice).starts_with("wayland");
    sdl_.SetHintWithPriority(SDL_HINT_VIDEODRIVER, "x11", is_wayland ? SDL_HINT_OVERRIDE : SDL_HINT_NORMAL);
    constexpr auto hints = std::to_array<std::pair<const char*, const char*>>({
        {SDL_HINT_NO_SIGNAL_HANDLERS, "1"},
        // Without D-Bus, what SDL has once told the X server about it holds until the program ends.
        {SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1"},
        // Pictures are painted in memory: showing them through the graphics card takes longer.
        {SDL_HINT_FRAMEBUFFER_ACCELERATION, "0"},
        {SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1"},
        {SDL_HINT_WINDOW_NO_ACTIVATION_WHEN_SHOWN, "1"},
        {SDL_HINT_APP_NAME, "Sorvane"},
        {SDL_HINT_IME_SHOW_UI, "1"},
        // The window manager would take the program for a game, and all windows lose their shadows.
        {SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0"},
        // SDL 3 would hear clicks in another way, and `x11_window::note_input` not at all. SDL 2 has no name for it.
        {"SDL_VIDEO_X11_XINPUT2", "0"},
    });
    for (const auto& [name, value] : hints)
        sdl_.SetHint(name, value);
    if (!start_video(sdl_)) {
        if (const char* const name = std::getenv("DISPLAY"); name != nullptr && *name != '\0')
            std::fprintf(stderr, "The display \"%s\" doesn't answer, or doesn't let you in.\n", name);
        return false;
    }
    // They tell where a drag is.
    sdl_.EventState(SDL_SYSWMEVENT, SDL_ENABLE);
    // Whoever closes a window on the way out would wait for an answer for ever.
    x11_window::on_lost_desktop([] { sdl_frame::desktop_is_gone = true; });
    x11_window::survive_refusals();
    dots_per_inch_ = x11_window::dots_per_inch();
    // SDL itself can't show a picture in 30-bit colours, but the graphics card can. It is asked for once,
    // before the first window.
    SDL_DisplayMode mode{};
    sdl_.GetDesktopDisplayMode(0, &mode);
    if (mode.format == SDL_PIXELFORMAT_UNKNOWN)
        sdl_.SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "1");
    return true;
}

screen_kind sdl_display::screen() const
{
    SDL_DisplayMode mode{};
    sdl_.GetDesktopDisplayMode(0, &mode);
    screen_kind kind;
    kind.width = mode.w;
    kind.height = mode.h;
    kind.dots_per_inch = dots_per_inch_.value_or(kind.dots_per_inch);
    return kind;
}

// A program remembers where its window was, and the monitor may be gone or a smaller one by now.
frame_wish sdl_display::fitting(frame_wish wish) const
{
    constexpr int title = 40;  // and the lower border
    const area top{wish.left.value_or(0), wish.top.value_or(0), wish.width, title};
    const int enough = std::min(wish.width, 100);
    std::vector<area> monitors;
    for (int i = 0; i < sdl_.GetNumVideoDisplays(); ++i)
        if (SDL_Rect place{}; sdl_.GetDisplayUsableBounds(i, &place) == 0)
            monitors.push_back({place.x, place.y, place.w, place.h});
    if (monitors.empty())
        return wish;
    // When a monitor is unplugged, the one that is left moves to 0,0. SDL doesn't hear that, and finds little usable
    // room at its old place.
    const screen_kind whole = screen();
    if (monitors.size() == 1 && 2 * monitors[0].width * monitors[0].height < whole.width * whole.height)
        monitors[0] = {0, 0, whole.width, whole.height};
    const auto found =
        std::ranges::find_if(monitors, [&](const area& one) { return one.meeting(top).width >= enough; });
    const area& monitor = found != monitors.end() ? *found : monitors.front();
    const bool is_too_large = wish.can_be_sized && (wish.width > monitor.width || wish.height > monitor.height - title);
    if (is_too_large) {
        wish.width = std::min(wish.width, monitor.width);
        wish.height = std::min(wish.height, monitor.height - title);
        wish.left = monitor.x;
        wish.top = monitor.y;
    } else if (found == monitors.end() && wish.left && wish.top) {
        wish.left = std::max(monitor.x, std::min(*wish.left, monitor.x + monitor.width - wish.width));
        wish.top = std::max(monitor.y, std::min(*wish.top, monitor.y + monitor.height - wish.height - title));
    }
    return wish;
}

std::unique_ptr<frame> sdl_display::open(const frame_wish& wish)
{
    auto opened = std::make_unique<sdl_frame>(sdl_, fitting(wish));
    if (opened->window() == nullptr)
        return nullptr;
    if (const auto on_x11 = x11_window::of(sdl_, opened->window()))
        connection_ = on_x11->connection();
    return opened;
}

// An input method has a connection of its own, on which it says something only to who has the keyboard.
std::optional<std::chrono::milliseconds> sdl_display::patience() const
{
    constexpr std::chrono::milliseconds unnoticed{20};
    const bool may_compose = std::getenv("XMODIFIERS") != nullptr && sdl_.GetKeyboardFocus() != nullptr;
    return connection_ < 0 || may_compose ? std::optional(unnoticed) : std::nullopt;
}

std::optional<happening> sdl_display::next()
{
    SDL_Event event{};
    while (sdl_.PollEvent(&event) != 0)
        if (std::optional<happening> one = meaning_of(event))
            return one;
    return find_icon();
}

// Some window managers hide a window before they say that it is an icon. SDL has no event for that, but the
// connection tells that there is something.
std::optional<happening> sdl_display::find_icon()
{
    if (hidden_ == 0)
        return {};
    sdl_frame* const found = sdl_frame::find(sdl_, hidden_);
    const auto on_x11 = found != nullptr ? x11_window::of(sdl_, found->window()) : std::nullopt;
    if (on_x11 && !on_x11->is_iconified())
        return {};
    hidden_ = 0;
    if (found == nullptr || (on_x11 && on_x11->is_behind_desktop()))
        return {};
    return happening{found, iconified_frame{}};
}

SDL_Point sdl_display::place_in(std::uint32_t window, const SDL_Point& on_desktop) const
{
    SDL_Point corner{};
    if (SDL_Window* const found = sdl_.GetWindowFromID(window))
        sdl_.GetWindowPosition(found, &corner.x, &corner.y);
    return {on_desktop.x - corner.x, on_desktop.y - corner.y};
}

// Its events have no place, and on Wayland the X server doesn't know the pointer while it drags something.
dropped_files sdl_display::end_drop(std::uint32_t window)
{
    const SDL_Point place = place_in(window, drag_);
    return {std::exchange(dropped_, {}), place.x, place.y};
}

closed_frame sdl_display::close(std::uint32_t window) const
{
    SDL_Point pointer{};
    sdl_.GetGlobalMouseState(&pointer.x, &pointer.y);
    pointer = place_in(window, pointer);
    return {pointer.x, pointer.y};
}

std::optional<happening> sdl_display::meaning_of(const SDL_Event& event)
{
    const auto in = [this](std::uint32_t window, auto what) -> std::optional<happening> {
        // Null for one that is closed already.
        frame* const where = sdl_frame::find(sdl_, window);
        return where != nullptr ? std::optional(happening{where, std::move(what)}) : std::nullopt;
    };
    switch (event.type) {
        case SDL_WINDOWEVENT:
            if (event.window.event == SDL_WINDOWEVENT_MINIMIZED)
                hidden_ = event.window.windowID;
            else if (event.window.event == SDL_WINDOWEVENT_RESTORED && event.window.windowID == hidden_)
                hidden_ = 0;
            if (event.window.event == SDL_WINDOWEVENT_CLOSE)
                return in(event.window.windowID, close(event.window.windowID));
            if (auto what = host::meaning_of(event.window))
                return in(event.window.windowID, std::move(*what));
            return {};
        case SDL_TEXTINPUT:
            // Whatever a command's key would give besides isn't meant.
            if (is_held(held_, held_key::ctrl | held_key::super))
                return {};
            return in(event.text.windowID, typed_text{event.text.text});
        case SDL_KEYUP:
            held_ = held_of(event.key.keysym.mod);
            return {};
        case SDL_KEYDOWN:
            held_ = held_of(event.key.keysym.mod);
            if (std::optional<pressed_key> pressed = key_of(event.key.keysym)) {
                pressed->repeats = event.key.repeat != 0 || x11_window::was_key_held_before();
                return in(event.key.windowID, *pressed);
            }
            return {};
        case SDL_MOUSEMOTION:
            return in(event.motion.windowID, moved_pointer{event.motion.x, event.motion.y});
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP:
            if (const std::optional<mouse_button> button = button_of(event.button.button))
                return in(event.button.windowID, used_button{*button, event.type == SDL_MOUSEBUTTONDOWN, event.button.x,
                                                             event.button.y, held_});
            return {};
        case SDL_MOUSEWHEEL:
            return in(event.wheel.windowID, turned_wheel{event.wheel.y});
        case SDL_SYSWMEVENT:
            x11_window::note_input(*event.syswm.msg);
            drag_ = x11_window::drag_place(*event.syswm.msg).value_or(drag_);
            return {};
        case SDL_DROPFILE:
            dropped_.emplace_back(event.drop.file);
            sdl_.free(event.drop.file);
            return {};
        case SDL_DROPCOMPLETE:
            if (dropped_.empty())
                return {};
            return in(event.drop.windowID, end_drop(event.drop.windowID));
        default:
            return {};
    }
}

std::string sdl_display::clipboard()
{
    char* const text = sdl_.GetClipboardText();
    std::string copy = text != nullptr ? text : "";
    sdl_.free(text);
    return copy;
}

bool sdl_display::set_clipboard(const std::string& text)
{
    return sdl_.SetClipboardText(text.c_str()) == 0;
}

bool sdl_display::can_ask_for_file() const
{
    return has_file_dialogue();
}

std::vector<std::string> sdl_display::ask_for_file(const file_question& question)
{
    return ask_with_dialogue(question, [this, &question](unsigned long dialogue) {
        if (question.parent == nullptr || dialogue == 0)
            return;
        // A click on the program's window would hide the dialogue behind it, and the program seem dead.
        if (const auto on_x11 = x11_window::of(sdl_, static_cast<const sdl_frame*>(question.parent)->window()))
            on_x11->keep_in_front(dialogue);
    });
}

}  // namespace host
