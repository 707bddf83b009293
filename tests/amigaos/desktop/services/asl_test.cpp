/*
 * Opens file requesters on a scripted display, where each "file" line of the script answers one
 * request, in order, and a line without a path cancels it. The helper asked() carries a request
 * from its tags to its answer as one string, which the tests compare. They also check which window
 * is active afterwards, which input still reaches it, and the drawer where the next request
 * begins.
 */
#include "asl.hpp"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cstdlib>
#include <string>
#include <utility>

#include "display.hpp"
#include "dos.hpp"
#include "play_script.hpp"
#include "scripted_display.hpp"
#include "test_drawer.hpp"

namespace {

// What the user chose: the drawer, "|" and the file, or all files.
std::string asked(const FileRequestTags& tags)
{
    FileRequester* const request = AllocAslRequest(tags);
    const bool was_chosen = AslRequest(request);
    // Put together before the request is freed, as its strings go with it.
    std::string answer = request->fr_Drawer + '|' + request->fr_File;
    for (const std::string& one : request->fr_ArgList)
        answer += '|' + one;
    FreeAslRequest(request);
    return was_chosen ? answer : "nothing";
}

}  // namespace

TEST(file_requester, parts_what_was_chosen)
{
    play_script(R"(
        file /photos/sea.jpg
        file
        file /photos
        file /photos/sea.jpg /photos/spring/bees.jpg /photos/sea.png
        file /saved/
    )");
    host::the_display();
    Delay(1);
    EXPECT_EQ("/photos/|sea.jpg", asked({.ASLFR_TitleText = "Send a file"}));
    EXPECT_EQ("nothing", asked({}));
    EXPECT_EQ("/photos|", asked({.ASLFR_DrawersOnly = true}));
    // The list names each file as seen from the drawer, so one in a drawer below keeps "spring/".
    // The first file also stands in fr_File, which is why "sea.jpg" comes twice.
    EXPECT_EQ("/photos/|sea.jpg|sea.jpg|spring/bees.jpg|sea.png", asked({.ASLFR_DoMultiSelect = true}));
    // The script's answer ends in a slash and names no file, so the name from the tags stays.
    EXPECT_EQ("/saved/|lake.jpg", asked({.ASLFR_InitialFile = "lake.jpg", .ASLFR_DoSaveMode = true}));
}

TEST(file_requester, leaves_the_window_active_that_has_asked)
{
    // One request is cancelled and one is answered, and after either the window that asked has to
    // be active.
    play_script("file\nfile /photos/sea.jpg");
    host::the_display();
    Delay(1);
    WindowTags tags;
    tags.WA_Width = tags.WA_Height = 100;
    tags.WA_CloseGadget = true;
    const std::array windows{OpenWindowTagList(tags), OpenWindowTagList(tags)};
    for (Window* const window : windows) {
        asked({.ASLFR_Window = window});
        EXPECT_NE(0U, window->Flags & WFLG_WINDOWACTIVE);
    }
    std::ranges::for_each(windows, CloseWindow);
}

TEST(file_requester, has_a_quick_click_or_return_behind_its_end_to_itself)
{
    // The pointer's first move tells where it was, and that a click elsewhere is another one.
    play_script(R"(
        file /photos/sea.jpg
        wait 2
        key return
        wait 2
        press left 9 9
        type a

        file
        move 40 40
        move 70 40
        press left 41 41
        press left 70 40
    )");
    WindowTags tags;
    tags.WA_Left = 9000;  // on another monitor
    tags.WA_Width = tags.WA_Height = 100;
    tags.WA_CloseGadget = true;
    tags.WA_IDCMP = IDCMP_VANILLAKEY | IDCMP_MOUSEBUTTONS;
    Window* const window = OpenWindowTagList(tags);
    const auto first_behind = [window] {
        asked({.ASLFR_Window = window});
        Wait(window->UserPort->signal());
        auto* const message = GetMsg<IntuiMessage>(window->UserPort);
        // Without the border, the place can be compared with the numbers in the script.
        const std::pair<int, int> what{message->Code, message->MouseX - window->BorderLeft};
        ReplyMsg(message);
        return what;
    };
    // The Return and the click at 9, 9 came too soon after the requester's end, so the letter is
    // the first message to reach the window.
    EXPECT_EQ('a', first_behind().first);
    // The pointer was first seen at 40, 40. The click at 41, 41 is close to that and is swallowed,
    // while the one at 70, 40 is 30 away and gets through.
    EXPECT_EQ(std::pair(int{SELECTDOWN}, 70), first_behind());
    CloseWindow(window);
}

TEST(file_requester, begins_where_the_user_chose_a_file_last)
{
    const test_drawer drawer;
    setenv("HOME", "/home/ann", 1);
    play_script(R"(
        file
        file /photos/sea.jpg
        file /saved/
        file /music
        file
    )");
    // first_drawer() belongs to the scripted display and not to the general one.
    const auto* const desktop = dynamic_cast<scripted_display*>(host::the_display());
    Delay(1);
    struct {
        FileRequestTags tags;
        std::string begins;
    } const cases[]{
        {{}, "/home/ann"},
        {{}, "/home/ann"},
        {{.ASLFR_InitialDrawer = "downloads", .ASLFR_InitialFile = "lake.jpg", .ASLFR_DoSaveMode = true},
         (drawer.path() / "downloads").string()},
        {{.ASLFR_DrawersOnly = true}, "/photos/"},
        {{}, "/photos/"},
    };
    // The cancelled first request changes nothing, so the second still begins in HOME. It chooses
    // /photos/sea.jpg. The third begins in its own drawer, made into a full path, and neither its
    // /saved/ nor the fourth's /music is remembered: the last one begins in /photos/ again.
    for (const auto& one : cases) {
        asked(one.tags);
        EXPECT_EQ(one.begins, desktop->first_drawer());
    }
}
