// Windows that open while their user is with another program.
#include <gtest/gtest.h>

#include <functional>

#include "desktop.hpp"
#include "requesters.hpp"
#include "signals.hpp"
#include "test_desktop.hpp"

namespace {

// Sooner or later.
bool comes_true(host::desktop& windows, const std::function<bool()>& holds)
{
    // With 500 tries and a pause of up to 20 milliseconds after each, a condition that stays false
    // ends the wait after roughly ten seconds instead of hanging the test.
    for (int tries = 0; tries < 500; ++tries) {
        windows.serve();
        if (holds())
            return true;
        host::wait_for(-1, 0, std::chrono::milliseconds(20));
    }
    return false;
}

}  // namespace

TEST(dialogue, is_in_front_of_the_window_that_its_user_comes_back_to_or_clicks)
{
    const test_desktop desktop;
    host::desktop& windows = *host::desktop::find();
    WindowTags tags;
    tags.WA_Left = tags.WA_Top = 10;
    tags.WA_InnerWidth = 600;
    tags.WA_InnerHeight = 400;
    tags.WA_CloseGadget = tags.WA_SizeGadget = true;
    tags.WA_Title = "Chats";
    Window* const chats = OpenWindowTagList(tags);
    // The focus is taken away anew in each try, since a window that has just opened may still get
    // the keyboard a moment later.
    const auto is_elsewhere = [&windows] {
        test_desktop::use({"windowfocus", "0"});
        return windows.active() == nullptr;
    };
    ASSERT_TRUE(comes_true(windows, is_elsewhere));
    // A photo that took its time, and what is asked about it.
    tags.WA_SizeGadget = false;
    tags.WA_Title = "Photo";
    Window* const photo = OpenWindowTagList(tags);
    ASSERT_TRUE(comes_true(windows, is_elsewhere));
    const EasyStruct question{"Question", "Replace it?", "Yes|No"};
    SysRequest* const asked = BuildEasyRequestArgs(photo, &question, 0);
    // Reads the screen itself at the requester's place, so that whatever lies over the requester
    // changes the result.
    const auto seen = [&] {
        const Window& window = *asked->window;
        return desktop.rgb(window.LeftEdge, window.TopEdge, window.Width, window.Height);
    };
    const std::vector<std::uint8_t> covered = seen();
    // The first picture was taken before the desktop was served again. Once the pixels differ from
    // it, the requester has been drawn, and that picture is the measure for the checks below.
    ASSERT_TRUE(comes_true(windows, [&] { return seen() != covered; }));
    const std::vector<std::uint8_t> whole = seen();

    test_desktop::use({"search", "--name", "Chats", "windowraise", "windowfocus"});
    EXPECT_TRUE(comes_true(windows, [&] { return windows.active() == chats && seen() == whole; }));

    // A window manager raises what is clicked, before it passes the click on.
    test_desktop::use({"search", "--name", "Photo", "windowraise"});
    // Without this wait the last check could hold at once, before the photo has covered the
    // requester at all.
    ASSERT_TRUE(comes_true(windows, [&] { return seen() != whole; }));
    test_desktop::use({"mousemove", "20", "20", "click", "1"});
    EXPECT_TRUE(comes_true(windows, [&] { return seen() == whole; }));
    // The requester goes before the photo's window, which it was built for.
    FreeSysRequest(asked);
    CloseWindow(photo);
    CloseWindow(chats);
}
