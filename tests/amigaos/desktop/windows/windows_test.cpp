#include <gtest/gtest.h>

#include <string>

#include "intuition.hpp"
#include "play_script.hpp"

namespace {

std::string name_of(std::uint32_t type)
{
    switch (type) {
        case IDCMP_NEWSIZE:
            return "size";
        case IDCMP_REFRESHWINDOW:
            return "refresh";
        case IDCMP_MOUSEBUTTONS:
            return "button";
        case IDCMP_MOUSEMOVE:
            return "move";
        case IDCMP_MENUPICK:
            return "menu";
        case IDCMP_CLOSEWINDOW:
            return "close";
        case IDCMP_RAWKEY:
            return "raw";
        case IDCMP_VANILLAKEY:
            return "key";
        case IDCMP_INTUITICKS:
            return "tick";
        case IDCMP_EXTENDEDMOUSE:
            return "wheel";
        default:
            return std::to_string(type);
    }
}

constexpr std::uint32_t all_classes = IDCMP_NEWSIZE | IDCMP_REFRESHWINDOW | IDCMP_MOUSEBUTTONS | IDCMP_MOUSEMOVE |
                                      IDCMP_MENUPICK | IDCMP_CLOSEWINDOW | IDCMP_RAWKEY | IDCMP_VANILLAKEY |
                                      IDCMP_EXTENDEDMOUSE;

// What a window tells while a script uses it, up to the click on the close gadget.
std::string told(const std::string& script, WindowTags tags = {})
{
    play_script(script + "\nclose\n");
    tags.WA_Title = "Test";
    tags.WA_InnerWidth = 300;
    tags.WA_InnerHeight = 200;
    tags.WA_CloseGadget = true;
    tags.WA_SizeGadget = true;
    tags.WA_ReportMouse = true;
    if (tags.WA_IDCMP == 0)
        tags.WA_IDCMP = all_classes;
    Window* const window = OpenWindowTagList(tags);
    ActivateWindow(window);
    std::string all;
    bool is_closed = false;
    while (!is_closed) {
        Wait(window->UserPort->signal());
        while (auto* const message = GetMsg<IntuiMessage>(window->UserPort)) {
            is_closed = message->Class == IDCMP_CLOSEWINDOW;
            if (!is_closed)
                all += name_of(message->Class) + ' ' + std::to_string(message->Code) + '\n';
            ReplyMsg(message);
        }
    }
    CloseWindow(window);
    return all;
}

}  // namespace

TEST(window, tells_keys_as_characters_and_others_by_their_number)
{
    EXPECT_EQ("key 65\nkey 13\nraw 80\nkey 127\n", told("type A\nkey return\nkey f1\nkey delete"));
}
