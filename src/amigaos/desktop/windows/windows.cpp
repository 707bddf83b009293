/*
 * Opens, changes and closes intuition's windows as frames of the host. OpenWindowTagList turns the
 * tags into a wish, has make_window open the frame, and hands the result to the desktop. A program
 * draws through the window's RastPort into a picture in memory, and show_changes sends the changed
 * part of it to the host. The picture follows the frame's size through take_place, so this has to
 * run after anything that may resize the frame. Message ports come and go with ModifyIDCMP.
 */
#include <algorithm>
#include <utility>

#include "desktop.hpp"
#include "display_charset.hpp"
#include "menu_strip.hpp"
#include "screens.hpp"

namespace {

using host::open_window;

open_window& of(Window* window)
{
    return *static_cast<open_window*>(window);
}

host::frame_wish wish_of(const WindowTags& tags, const host::open_screen& screen)
{
    host::frame_wish wish;
    // Whatever the program shows without a close gadget only wants to be seen.
    const bool only_seen = tags.WA_Borderless || !tags.WA_CloseGadget;
    wish.kind = only_seen ? host::frame_kind::notice : host::frame_kind::window;
    wish.title = host::to_utf8(tags.WA_Title != nullptr ? tags.WA_Title : "");
    wish.left = tags.WA_Left;
    wish.top = tags.WA_Top;
    // An inner size above 0 wins over the outer one, for width and height separately.
    wish.width = tags.WA_InnerWidth > 0 ? tags.WA_InnerWidth : tags.WA_Width;
    wish.height = tags.WA_InnerHeight > 0 ? tags.WA_InnerHeight : tags.WA_Height;
    wish.least_width = tags.WA_MinWidth;
    wish.least_height = tags.WA_MinHeight;
    wish.can_be_sized = tags.WA_SizeGadget;
    // The size is cut first, so that the upper bounds for the corner can't fall below 0. On a
    // screen 1920 wide, a window 800 wide that wants to be at 1500 lands at 1120.
    if (tags.WA_AutoAdjust) {
        wish.width = std::min(wish.width, screen.Width);
        wish.height = std::min(wish.height, screen.Height);
        if (wish.left)
            wish.left = std::clamp(*wish.left, 0, screen.Width - wish.width);
        if (wish.top)
            wish.top = std::clamp(*wish.top, 0, screen.Height - wish.height);
    }
    // Nobody else gives it a title.
    if (only_seen && tags.WA_DragBar)
        wish.height += host::title_height();
    return wish;
}

// A window stays in front of its screen, a dialogue in front of the window that it belongs to.
// Pop-ups stay on the desktop.
const host::frame* parent_of(const WindowTags& tags, const host::open_screen& screen, const open_window* active)
{
    if (!tags.WA_CloseGadget)
        return nullptr;
    // With a close gadget but no size gadget it counts as a dialogue. When no window is active, it
    // falls back to the backdrop like the others, and to no parent on the Workbench.
    if (active != nullptr && !tags.WA_SizeGadget)
        return active->shown.get();
    return screen.backdrop != nullptr ? screen.backdrop->shown.get() : nullptr;
}

void drop_messages(MsgPort& port)
{
    while (!port.mp_MsgList.empty()) {
        Message* const oldest = port.mp_MsgList.front();
        // Taken off the list before the reply, since from then on the message is its sender's
        // again.
        port.mp_MsgList.pop_front();
        ReplyMsg(oldest);
    }
}

}  // namespace

std::unique_ptr<open_window> host::make_window(const frame_wish& wish, const Screen& screen)
{
    auto window = std::make_unique<open_window>();
    window->shown = the_display()->open(wish);
    if (window->shown == nullptr)
        return nullptr;
    // Notices and backdrops never take the keyboard, and ActivateWindow passes over them for that
    // reason.
    window->takes_keyboard = wish.kind == frame_kind::window;
    window->WScreen = const_cast<Screen*>(&screen);
    InitRastPort(&window->port);
    window->port.Layer = window.get();
    window->RPort = &window->port;
    // Needs the frame and WScreen set above: it asks the one for the size and the other for the
    // depth and colours of the picture.
    take_place(*window);
    return window;
}

void host::note_corner(open_window& window)
{
    const area place = window.shown->place();
    window.LeftEdge = place.x;
    window.TopEdge = place.y;
}

// Brings the window's fields and picture in line with the frame. True means that there is a new
// picture, which is also so on the first call; a mere move gives false.
bool host::take_place(open_window& window)
{
    note_corner(window);
    const area place = window.shown->place();
    if (window.picture != nullptr && window.Width == place.width && window.Height == place.height)
        return false;
    window.Width = place.width;
    window.Height = place.height;
    const BitMap& kind = *window.WScreen->RastPort.BitMap;
    auto picture = std::make_unique<BitMap>(place.width, place.height, kind.depth, kind.colours, kind.is_cybergraphics);
    RastPort empty;
    empty.BitMap = picture.get();
    // The new picture is filled with pen 0 before the old one is copied in, so that rows and
    // columns gained by growing aren't left undefined.
    SetAPen(&empty, 0);
    RectFill(&empty, 0, 0, place.width - 1, place.height - 1);
    if (window.picture != nullptr)
        BltBitMap(window.picture.get(), 0, 0, picture.get(), 0, 0, place.width, place.height, MINTERM_COPY);
    window.picture = std::move(picture);
    // The old picture is gone with the line above, so the RastPort must point to the new one
    // before anybody draws again.
    window.port.BitMap = window.picture.get();
    return true;
}

host::open_window::open_window() = default;
host::open_window::~open_window() = default;

void host::open_window::show_changes()
{
    const area changed = picture->take_change();
    if (changed.is_empty())
        return;
    if (menus == nullptr) {
        shown->show(*picture, changed);
        return;
    }
    // Menus are painted on a copy, so that the window's own picture stays free of them and can be
    // shown again as it is once they close. The whole copy is sent, as menus may lie outside the
    // changed area.
    BitMap with_menus = *picture;
    menus->paint(with_menus);
    shown->show(with_menus, with_menus.whole());
}

void host::close_menus(open_window& window)
{
    if (std::exchange(window.menus, nullptr) != nullptr)
        window.picture->note_uncovered();
}

Window* OpenWindowTagList(const WindowTags& tags)
{
    host::desktop* const desktop = host::desktop::find();
    if (desktop == nullptr)
        return nullptr;
    // A custom screen goes before a public one, and without either the window opens on the
    // Workbench.
    Screen* const wanted = tags.WA_CustomScreen != nullptr ? tags.WA_CustomScreen : tags.WA_PubScreen;
    const host::open_screen& screen =
        wanted != nullptr ? *static_cast<host::open_screen*>(wanted) : *host::workbench_screen();
    host::frame_wish wish = wish_of(tags, screen);
    wish.parent = parent_of(tags, screen, desktop->active());
    std::unique_ptr<open_window> window = host::make_window(wish, screen);
    if (window == nullptr)
        return nullptr;
    // The host draws no title bar for a notice. wish_of has already added this height, and
    // BorderTop tells the program where its own area begins.
    if (wish.kind == host::frame_kind::notice && tags.WA_DragBar) {
        window->BorderTop = host::title_height();
        host::paint_title(*window, tags.WA_Title != nullptr ? tags.WA_Title : "");
    }
    // Until the pointer has been inside, it counts as right of the window: no key is for what lies at the left.
    window->MouseX = window->Width;
    window->Title = tags.WA_Title;
    window->Flags = tags.WA_RMBTrap ? WFLG_RMBTRAP : 0;
    // Depends on takes_keyboard from make_window, so a notice is never a dialogue, even without a
    // size gadget.
    window->is_dialogue = window->takes_keyboard && !tags.WA_SizeGadget;
    window->is_late = window->is_dialogue && desktop->active() == nullptr;
    window->can_be_iconified = tags.WA_IconifyGadget;
    window->tells_all_moves = tags.WA_ReportMouse;
    window->tells_refresh = !tags.WA_NoCareRefresh;
    // The port exists before the desktop learns of the window, so no event can find it half set
    // up.
    ModifyIDCMP(window.get(), tags.WA_IDCMP);
    desktop->add(*window);
    // The window is now the caller's until CloseWindow deletes it.
    return window.release();
}

void CloseWindow(Window* window)
{
    // The desktop forgets the window first, then its waiting messages are replied to and the port
    // is deleted, and only then does the window itself go.
    host::desktop::find()->remove(of(window));
    ModifyIDCMP(window, 0);
    delete &of(window);
}

// Keeps a port just as long as some class is wanted. A change from one set of classes to another
// leaves the port and its waiting messages alone; 0 replies to them all and deletes it.
void ModifyIDCMP(Window* window, std::uint32_t classes)
{
    window->IDCMPFlags = classes;
    if (classes != 0 && window->UserPort == nullptr)
        window->UserPort = CreateMsgPort();
    if (classes == 0 && window->UserPort != nullptr) {
        drop_messages(*window->UserPort);
        DeleteMsgPort(window->UserPort);
        window->UserPort = nullptr;
    }
}

void ActivateWindow(Window* window)
{
    if (of(window).takes_keyboard)
        host::desktop::find()->activate(of(window));
}

void WindowToFront(Window* window)
{
    of(window).shown->to_front();
}

void MoveWindow(Window* window, std::int32_t to_the_right, std::int32_t down)
{
    of(window).shown->move(window->LeftEdge + to_the_right, window->TopEdge + down);
    // The host may put the window elsewhere than asked, so the edges are read back from the frame.
    host::take_place(of(window));
}

void SetWindowTitles(Window* window, const char* title, const char* /*screen_title*/)
{
    if (title == nullptr)
        return;
    // The window keeps the title in the program's charset, while the host gets it in UTF-8.
    window->Title = title;
    of(window).shown->set_title(host::to_utf8(title));
}

// The host paints its frames by itself.
void RefreshWindowFrame(Window* /*window*/) {}

void BeginRefresh(Window* /*window*/) {}

void EndRefresh(Window* window, bool /*complete*/)
{
    of(window).show_changes();
}
