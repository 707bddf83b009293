#include <optional>
#include <string>

#include "desktop.hpp"
#include "events.hpp"
#include "graphics.hpp"
#include "intuition.hpp"
#include "workbench_icons.hpp"

namespace {

struct click final : AppMessage {
    void reply() override { delete this; }
};

constexpr std::int32_t width = 180;
constexpr std::int32_t height = 56;

}  // namespace

// Its window outlives it for a moment: a program changes a label by removing the icon and adding
// it again.
struct AppIcon final : host::event_source {
    // It is served after the desktop, which fills its window's port.
    AppIcon()
    {
        host::desktop::find();
        host::add_source(*this);
    }
    ~AppIcon() { host::remove_source(*this); }
    AppIcon(const AppIcon&) = delete;
    AppIcon& operator=(const AppIcon&) = delete;

    bool open();
    void close();
    void paint();
    void serve() override;

    std::uint32_t id = 0;
    std::string label;
    MsgPort* port = nullptr;  // null once it is removed
    Window* window = nullptr;
    AppWindow* drops = nullptr;
    // Where the user wants it. At first that is the corner where it is least in the way.
    std::optional<std::int32_t> left;
    std::int32_t top = 0;
};

bool AppIcon::open()
{
    Screen* const screen = LockPubScreen(nullptr);
    if (window == nullptr && screen != nullptr) {
        constexpr std::int32_t margin = 40;
        WindowTags tags;
        tags.WA_Left = left.value_or(margin);
        tags.WA_Top = left ? top : screen->Height - height - 2 * margin;
        tags.WA_InnerWidth = width;
        tags.WA_InnerHeight = height;
        tags.WA_Title = label.c_str();
        tags.WA_IDCMP = IDCMP_MOUSEBUTTONS | IDCMP_CLOSEWINDOW;
        tags.WA_DragBar = true;
        tags.WA_CloseGadget = true;
        window = OpenWindowTagList(tags);
    }
    UnlockPubScreen(nullptr, screen);
    if (window == nullptr)
        return false;
    SetWindowTitles(window, label.c_str(), nullptr);
    drops = AddAppWindow(id, window, port);
    paint();
    return true;
}

void AppIcon::close()
{
    left = window->LeftEdge;
    top = window->TopEdge;
    CloseWindow(window);
    window = nullptr;
}

void AppIcon::paint()
{
    RastPort* const ground = window->RPort;
    SetAPen(ground, 0);
    RectFill(ground, 0, 0, window->Width - 1, window->Height - 1);
    SetAPen(ground, 1);
    SetDrMd(ground, JAM1);
    Move(ground, (window->Width - TextLength(ground, label)) / 2, window->Height / 2);
    Text(ground, label);
}

void AppIcon::serve()
{
    if (window == nullptr)
        return;
    if (port == nullptr) {
        close();
        return;
    }
    while (IntuiMessage* const message = GetMsg<IntuiMessage>(window->UserPort)) {
        // An icon can't be closed. Whoever tries wants the program back, be it to end it there.
        const bool is_click = message->Class == IDCMP_CLOSEWINDOW || message->Code == SELECTUP;
        ReplyMsg(message);
        if (!is_click)
            continue;
        auto* const told = new click;
        told->am_ID = id;
        PutMsg(port, told);
    }
}

AppIcon* AddAppIcon(std::uint32_t id, const char* label, MsgPort* port, const DiskObject* /*icon*/)
{
    // The program has one.
    static AppIcon& only = *new AppIcon;
    if (only.port != nullptr)
        return nullptr;
    only.id = id;
    only.label = label;
    only.port = port;
    if (only.open())
        return &only;
    only.port = nullptr;
    return nullptr;
}

bool RemoveAppIcon(AppIcon* icon)
{
    RemoveAppWindow(icon->drops);
    icon->port = nullptr;
    return true;
}
