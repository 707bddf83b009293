// The small window in a screen's upper right corner that tells of the latest news. It is open as long as it exists,
// and never takes the keyboard.
#pragma once

#include <memory>
#include <optional>

#include "intuition.hpp"
#include "tg_gui_event.hpp"
#include "tg_gui_library.hpp"
#include "tg_gui_notify.hpp"
#include "tg_gui_own_pen.hpp"

struct tg_gui_popup_content {
    tg_gui_popup text;
    bool is_count = false;                           // and not what was written
    std::optional<std::int32_t> avatar_colour = {};  // of the chat
};

class tg_gui_popup_window {
public:
    // On a public screen. Null when it doesn't open, which the log tells.
    static std::unique_ptr<tg_gui_popup_window> open(Screen& screen, const tg_gui_popup_content& content);
    tg_gui_popup_window(const tg_gui_popup_window&) = delete;
    tg_gui_popup_window& operator=(const tg_gui_popup_window&) = delete;
    ~tg_gui_popup_window();

    bool is_on(const Screen& screen) const { return &screen == &screen_; }
    std::uint32_t signal() const { return window_->UserPort->signal(); }
    // Later news take the place of what it says.
    void show(const tg_gui_popup_content& content);
    // Answers what has happened to it. Gives when the user has clicked it, if he has.
    [[nodiscard]] std::optional<tg_gui_press_time> take_click();

private:
    template <class object, void (*give_back)(object*)>
    struct giver {
        void operator()(object* one) const { give_back(one); }
    };
    using bitmap = std::unique_ptr<BitMap, giver<BitMap, FreeBitMap>>;
    using font = std::unique_ptr<TextFont, giver<TextFont, CloseFont>>;

    explicit tg_gui_popup_window(Screen& screen);

    font find_font() const;
    bool open_window();
    void keep_corners(const WindowTags& place);
    void obtain(std::optional<tg_gui_own_pen>& pen, std::uint32_t rgb, std::int32_t otherwise) const;
    void obtain_pens();
    void paint();
    void paint_ground();
    std::int32_t round_step() const;
    std::int32_t sized(std::int32_t pixels) const;
    void write(const tg_gui_own_pen& colour, std::int32_t baseline, std::string_view text);
    bool take(const IntuiMessage& message);

    Screen& screen_;
    tg_gui_library diskfont_;
    font own_font_;  // larger than the screen's; null where there is none
    RastPort measure_;
    Window* window_ = nullptr;
    bitmap corners_;  // what the screen shows under the round ones; null for square ones
    std::optional<tg_gui_own_pen> ground_;
    std::optional<tg_gui_own_pen> ink_;
    std::optional<tg_gui_own_pen> faint_;
    std::optional<tg_gui_own_pen> name_;
    tg_gui_popup_content content_;
};

// Where news were written, or the user is.
struct tg_gui_told_place {
    tg_peer chat = {};
    std::uint32_t topic = 0;  // where that is a forum; 0 for the one that the user was in

    bool operator==(const tg_gui_told_place&) const = default;
};

// How far the news were told. The window has one, and so has its icon.
struct tg_gui_told_news {
    explicit tg_gui_told_news(const tg_gui_state& state) : count(state.notifications.told) {}

    std::uint32_t count;
    std::unique_ptr<tg_gui_popup_window> popup;  // null when it isn't shown
    // What the pop-up is about, and since when, in milliseconds.
    tg_gui_told_place place;
    std::int64_t time = 0;
    // What it was about before, and when that changed, in microseconds of the system's clock.
    tg_gui_told_place former = {};
    std::int64_t changed_at = 0;
};
