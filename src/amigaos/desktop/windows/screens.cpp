/*
 * Makes, raises and closes intuition's screens on the host's display. Both kinds of screen come
 * from make_screen: the Workbench's is made once and kept, while a program's own also gets a
 * backdrop window that stands for it on the desktop. CloseScreen refuses a screen without a
 * backdrop, which keeps the Workbench's open. Windows belong to a screen through WScreen, and that
 * decides what blocks closing and what comes to the front together.
 */
#include "screens.hpp"

#include <algorithm>

#include "desktop.hpp"
#include "open_window.hpp"

namespace {

using host::open_screen;

constexpr std::uint32_t os_err_no_monitor = 1;

open_screen* of(Screen* screen)
{
    return static_cast<open_screen*>(screen);
}

// The screen holds pointers into itself and into what it owns, such as Font and ColorMap, so it
// must stay where it was allocated and is handed on by pointer.
std::unique_ptr<open_screen> make_screen(const host::screen_kind& kind)
{
    auto screen = std::make_unique<open_screen>();
    screen->Width = kind.width;
    screen->Height = kind.height;
    screen->colours = host::make_colours(kind);
    screen->kind = std::make_unique<BitMap>(0, 0, static_cast<std::uint32_t>(kind.depth), screen->colours.get(),
                                            kind.is_cybergraphics);
    screen->ViewPort.ColorMap = screen->colours.get();
    screen->ViewPort.pixel_ratio = kind.pixel_ratio;
    screen->RastPort.BitMap = screen->kind.get();
    // Comes before the font is asked for, as its height is measured below: 16 rows give a
    // BarHeight of 18.
    host::fit_screen_font(kind.dots_per_inch);
    if (TextFont* const font = host::screen_font()) {
        screen->RastPort.Font = font;
        screen->font = {font->ln_Name, font->tf_YSize};
        screen->BarHeight = font->tf_YSize + 2;
    }
    screen->Font = &screen->font;
    return screen;
}

}  // namespace

host::open_screen* host::workbench_screen()
{
    static open_screen* const only =
        the_display() != nullptr ? make_screen(the_display()->screen()).release() : nullptr;
    return only;
}

Screen* LockPubScreen(const char* name)
{
    return name == nullptr || std::string_view(name) == "Workbench" ? host::workbench_screen() : nullptr;
}

// LockPubScreen counts nothing and the Workbench's screen is never freed, so there is nothing to
// give back.
void UnlockPubScreen(const char* /*name*/, Screen* /*screen*/) {}

Screen* OpenScreenTagList(const ScreenTags& tags)
{
    host::desktop* const desktop = host::desktop::find();
    const auto fail = [&tags]() -> Screen* {
        if (tags.SA_ErrorCode != nullptr)
            *tags.SA_ErrorCode = os_err_no_monitor;
        return nullptr;
    };
    if (desktop == nullptr)
        return fail();
    std::unique_ptr<open_screen> screen = make_screen(desktop->display().screen());
    host::frame_wish wish;
    wish.kind = host::frame_kind::backdrop;
    wish.title = tags.SA_Title;
    wish.width = screen->Width;
    wish.height = screen->Height;
    // The backdrop keeps a pointer to the screen, which stays good after release() because only
    // the ownership moves.
    screen->backdrop = host::make_window(wish, *screen);
    if (screen->backdrop == nullptr)
        return fail();
    host::paint_title(*screen->backdrop, tags.SA_Title);
    desktop->add(*screen->backdrop);
    return screen.release();
}

bool CloseScreen(Screen* screen)
{
    host::desktop& desktop = *host::desktop::find();
    const host::open_window* const backdrop = of(screen)->backdrop.get();
    // The backdrop has this screen as its WScreen too, and would otherwise keep it from ever
    // closing.
    const auto stands_there = [screen, backdrop](const host::open_window* window) {
        return window != backdrop && window->WScreen == screen;
    };
    if (backdrop == nullptr || std::ranges::any_of(desktop.windows(), stands_there))
        return false;
    // The desktop must let go of the backdrop before the delete destroys it along with the screen.
    desktop.remove(*of(screen)->backdrop);
    delete of(screen);
    return true;
}

// The backdrop stays behind the windows that stand on it.
void ScreenToFront(Screen* screen)
{
    const std::vector<host::open_window*> windows = host::desktop::find()->windows();
    if (of(screen)->backdrop != nullptr)
        of(screen)->backdrop->shown->to_front();
    for (host::open_window* const window : windows)
        if (window->WScreen == screen && window != of(screen)->backdrop.get())
            window->shown->to_front();
}

DrawInfo* GetScreenDrawInfo(Screen* screen)
{
    constexpr std::uint32_t full = 0xFFFFFFFF;
    auto* const info = new DrawInfo;
    for (std::size_t i = 0; i < info->dri_Pens.size(); ++i) {
        // White for SHINEPEN, black for the others. A pen is obtained per entry even for equal
        // colours, so that FreeScreenDrawInfo can release one per entry.
        const std::uint32_t component = i == SHINEPEN ? full : 0;
        info->dri_Pens[i] = ObtainBestPen(screen->ViewPort.ColorMap, component, component, component);
    }
    return info;
}

void FreeScreenDrawInfo(Screen* screen, DrawInfo* info)
{
    for (const std::int32_t pen : info->dri_Pens)
        ReleasePen(screen->ViewPort.ColorMap, pen);
    delete info;
}
