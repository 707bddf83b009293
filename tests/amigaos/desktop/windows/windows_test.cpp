/*
 * Plays scripted user input to windows, menus, requesters and screens and compares what the
 * program hears of it. The whole script is handed to play_script before the first window opens, so
 * a test with a table joins the scripts of its rows first and then goes through the rows in the
 * same order. A row has to use up exactly its own part, or the later ones get the wrong input. For
 * windows a "close" line ends the part: told() gathers the messages, put into words by line_for(),
 * until that click arrives.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <string>
#include <vector>

#include "gadtools.hpp"
#include "intuition.hpp"
#include "play_script.hpp"
#include "timer.hpp"

namespace {

// Ticks would put messages between the expected ones that depend on time alone, so the one test
// that counts them asks for them itself.
constexpr std::uint32_t all_but_ticks = IDCMP_NEWSIZE | IDCMP_REFRESHWINDOW | IDCMP_MOUSEBUTTONS | IDCMP_MOUSEMOVE |
                                        IDCMP_MENUPICK | IDCMP_CLOSEWINDOW | IDCMP_RAWKEY | IDCMP_VANILLAKEY |
                                        IDCMP_EXTENDEDMOUSE;

WindowTags usual_window(std::uint32_t classes = all_but_ticks)
{
    WindowTags tags;
    tags.WA_Title = "Test";
    tags.WA_InnerWidth = 300;
    tags.WA_InnerHeight = 200;
    tags.WA_CloseGadget = true;
    tags.WA_IconifyGadget = true;
    tags.WA_SizeGadget = true;
    tags.WA_ReportMouse = true;
    tags.WA_IDCMP = classes;
    return tags;
}

std::string line_for(const IntuiMessage& message)
{
    const auto place = [&message] {
        return " at " + std::to_string(message.MouseX) + "," + std::to_string(message.MouseY);
    };
    // Only these three qualifiers are shown. Code 13 with Shift becomes "13+shift", and a key
    // event then reads "key 13+shift".
    const std::string code = std::to_string(message.Code) +
                             ((message.Qualifier & IEQUALIFIER_SHIFT) != 0 ? "+shift" : "") +
                             ((message.Qualifier & IEQUALIFIER_AMIGA) != 0 ? "+amiga" : "") +
                             ((message.Qualifier & IEQUALIFIER_REPEAT) != 0 ? "+repeat" : "");
    switch (message.Class) {
        case IDCMP_NEWSIZE:
            return "size";
        case IDCMP_REFRESHWINDOW:
            return "refresh";
        case IDCMP_MOUSEBUTTONS:
            return "button " + code + place();
        case IDCMP_MOUSEMOVE:
            return "move" + place();
        case IDCMP_CLOSEWINDOW:
            return "close " + code;
        case IDCMP_RAWKEY:
            return "raw " + code;
        case IDCMP_VANILLAKEY:
            return "key " + code;
        case IDCMP_INTUITICKS:
            return "tick";
        case IDCMP_EXTENDEDMOUSE:
            return "wheel " + std::to_string(message.wheel.WheelY);
        default:
            // A class without a word of its own shows its number, so an unexpected message spoils
            // the comparison instead of vanishing.
            return std::to_string(message.Class) + " " + code;
    }
}

// What the window tells up to the click on its close gadget.
std::string told(Window* window)
{
    std::string all;
    for (;;) {
        Wait(window->UserPort->signal());
        // One signal can stand for several messages, so the port is emptied before the next Wait.
        while (auto* const message = GetMsg<IntuiMessage>(window->UserPort)) {
            const std::string line = line_for(*message);
            ReplyMsg(message);
            // The iconify gadget comes as "close 1" and is gathered like other messages; only the
            // close gadget's 0 ends the loop.
            if (line == "close 0")
                return all;
            all += (all.empty() ? "" : ", ") + line;
        }
    }
}

}  // namespace

TEST(window, tells_what_the_user_does_there)
{
    // A row that names no classes or flags gets all_but_ticks and no flags. Characters arrive as
    // Latin-1, so the two bytes of é become 233, while keys without a character come as raw codes.
    // A "now" line follows the one before it at once: of the moves to 1,1 and 2,2 only the later
    // is told, and two resizes give one "size, refresh".
    struct {
        std::string script;
        std::string messages;
        std::uint32_t classes = all_but_ticks;
        std::uint32_t flags = 0;
    } const cases[]{
        {"type A\xC3\xA9", "key 65, key 233"},
        // No byte stands for it.
        {"type \xE2\x98\x83", "key 0"},
        {"key return\nkey shift return\nkey delete\nkey escape", "key 13, key 13+shift, key 127, key 27"},
        {"key f1\nkey f10\nkey up\nkey right", "raw 80, raw 89, raw 76, raw 78"},
        {"repeat return\nkey return\nrepeat up", "key 13+repeat, key 13, raw 76+repeat"},
        {"key amiga q\nkey ctrl q", "key 113+amiga, key 113+amiga"},
        {"key amiga q\ntype q", "key 113", IDCMP_VANILLAKEY | IDCMP_CLOSEWINDOW},
        {"press left 10 20\nrelease left 30 20", "button 1 at 10,20, button 2 at 30,20"},
        // The menu button is the window's own only when it traps it.
        {"press right 10 20\nrelease right 10 20", ""},
        {"press right 10 20\nrelease right 10 20", "button 3 at 10,20, button 4 at 10,20", all_but_ticks, WFLG_RMBTRAP},
        {"move 1 1\nnow move 2 2\nmove 3 3", "move at 2,2, move at 3,3"},
        {"wheel up\nwheel down 3", "wheel -1, wheel 3"},
        {"resize 400 300\nnow resize 500 300\nresize 500 300", "size, refresh"},
        {"iconify", "close 1"},
        {"iconify\nnow restore\ntype a", "key 97"},
    };
    std::string script;
    for (const auto& one : cases)
        script += one.script + "\nclose\n";
    play_script(script);
    for (const auto& one : cases) {
        Window* const window = OpenWindowTagList(usual_window(one.classes));
        // Set on the open window, before told() first waits and the input of this row is heard.
        window->Flags |= one.flags;
        EXPECT_EQ(one.messages, told(window)) << one.script;
        CloseWindow(window);
    }
}

TEST(window, hears_of_two_quick_clicks_or_returns_as_one_where_it_has_opened_in_between)
{
    // "first" goes to the window below and "behind" follows once the other has opened. A click up
    // to 4 pixels off, as at 54,46, counts as the same and is dropped; at 55 it is a new one.
    // Waits are in tenths of a second: after 2 or 3 the repeat is dropped, after 6 it is heard.
    // Another key in between makes the second Return count, and Escape is never dropped here.
    struct {
        std::string first;
        std::string behind;
        std::string messages;
    } const cases[]{
        {"press left 50 50", "press left 54 46", ""},
        {"press left 50 50", "press left 55 50", "button 1 at 55,50"},
        {"press left 50 50", "press right 50 50\nkey return", "key 13"},
        {"press left 50 50", "wait 6\npress left 50 50", "button 1 at 50,50"},
        // The one that nobody has heard of doesn't begin the time anew.
        {"press left 50 50", "wait 3\npress left 50 50\nwait 3\npress left 50 50", "button 1 at 50,50"},
        {"close", "press left 0 0", ""},
        {"key return", "wait 2\nkey return", ""},
        {"key return", "wait 2\ntype a\nkey return", "key 97, key 13"},
        {"key escape", "wait 2\nkey escape", "key 27"},
    };
    std::string script;
    for (const auto& each : cases)
        script += each.first + "\n" + each.behind + "\nclose\n";
    play_script(script);
    for (const auto& each : cases) {
        Window* const below = OpenWindowTagList(usual_window());
        // Waits without taking the message. This makes sure that the first click or key has gone
        // to the lower window before the upper one opens.
        Wait(below->UserPort->signal());
        Window* const opened = OpenWindowTagList(usual_window());
        EXPECT_EQ(each.messages, told(opened)) << each.first << ", " << each.behind;
        CloseWindow(opened);
        CloseWindow(below);
    }
}

TEST(window, hears_of_both_clicks_beside_a_notice_that_has_come_by_itself)
{
    const std::string click = "button 1 at 50,50";
    play_script("press left 50 50\nwait 2\npress left 50 50\nclose\npress left 50 50\nwait 2\npress left 50 50\nclose");
    // At 500 the notice lies beside the window, which is 300 wide inside, and both clicks count
    // though only 2 tenths apart. At 0 it is 100 wide and reaches over column 50, so the window
    // hears just the first.
    for (const auto& [left, messages] : {std::pair{500, click + ", " + click}, {0, click}}) {
        Window* const window = OpenWindowTagList(usual_window());
        Wait(window->UserPort->signal());
        WindowTags news;
        news.WA_Left = left;
        news.WA_Width = news.WA_Height = 100;
        news.WA_Borderless = true;
        Window* const notice = OpenWindowTagList(news);
        EXPECT_EQ(messages, told(window)) << left;
        CloseWindow(notice);
        CloseWindow(window);
    }
}

TEST(window, ticks_ten_times_a_second_while_it_is_active)
{
    play_script("wait 12\ndeactivate\nwait 30\nactivate\nwait 1\nclose");
    Window* const window = OpenWindowTagList(usual_window(IDCMP_INTUITICKS | IDCMP_CLOSEWINDOW));
    ActivateWindow(window);
    const std::string ticks = told(window);
    // 12 tenths active, 30 inactive and 1 active again give 12 + 0 + 1 ticks. The word "tick" has
    // a single t, so counting that letter counts the ticks.
    EXPECT_EQ(13, std::ranges::count(ticks, 't'));
    CloseWindow(window);
}

TEST(window, picks_several_menu_items_in_one_go)
{
    constexpr std::array<NewMenu, 7> table{{{NM_TITLE, "Project"},
                                            {NM_ITEM, "Open...", "O", 0, 1},
                                            {NM_ITEM, NM_BARLABEL},
                                            {NM_ITEM, "Quit", "Q", 0, 2},
                                            {NM_TITLE, "Edit"},
                                            {NM_ITEM, "Copy", "C", 0, 3},
                                            {NM_END}}};
    play_script("menu Edit Copy\nmenu Project Quit Open...\npress right 1 1\nrelease right 200 150\nclose");
    Window* const window = OpenWindowTagList(usual_window(IDCMP_MENUPICK | IDCMP_CLOSEWINDOW));
    Menu* const menus = CreateMenus(table);
    ASSERT_TRUE(LayoutMenus(menus, GetVisualInfo(window->WScreen)));
    SetMenuStrip(window, menus);

    std::string picked;
    for (bool is_open = true; is_open;) {
        Wait(window->UserPort->signal());
        while (auto* const message = GetMsg<IntuiMessage>(window->UserPort)) {
            is_open = message->Class != IDCMP_CLOSEWINDOW;
            // One message can carry several picks: its code names the first, and NextSelect leads
            // on until MENUNULL. The check of is_open keeps the code of a close message from being
            // looked up as a menu item.
            for (std::uint16_t code = message->Code; is_open && code != MENUNULL;) {
                const MenuItem* const item = ItemAddress(menus, code);
                picked += std::to_string(GTMENUITEM_USERDATA(item));
                code = item->NextSelect;
            }
            picked += '.';
            ReplyMsg(message);
        }
    }
    // A full stop ends a message. Copy gives "3.", Quit and Open... in one go give "21.", the menu
    // button released over nothing gives ".", and the close message adds the last one.
    EXPECT_EQ("3.21...", picked);
    // The strip is taken off the window before its menus are freed, since the window refers to
    // them until then.
    ClearMenuStrip(window);
    FreeMenus(menus);
    CloseWindow(window);
}

// Some hosts bring a window forward only with the keyboard.
TEST(dialogue, gives_the_keyboard_on_to_a_later_one_that_it_hides)
{
    // "active" lists the titles of the active windows after the row, and is empty when there are
    // none. Photo hands the keyboard to Question, which opened later and lies beneath it, but
    // keeps it once Question is moved 300 to the right. The windows stay open from row to row, so
    // a row put behind that last one would find Question still moved.
    struct {
        std::string script;
        std::string active;
    } const cases[]{
        {"window Photo\nactivate\npress left 1 1", "Question"},
        // Where the host tells of the keyboard only behind the click.
        {"window Photo\ndeactivate\npress left 1 1\nactivate\nrelease left 1 1", "Question"},
        // By now, its user types in another program.
        {"window Photo\nactivate\ndeactivate\npress left 1 1", ""},
        {"window Chats\nactivate\npress left 1 1", "Chats"},
        {"window Question\nplace 300 0\nwindow Photo\nactivate\npress left 1 1", "Photo"},
    };
    std::string script;
    for (const auto& one : cases)
        script += one.script + "\nwindow Question\nclose\n";
    play_script(script);
    WindowTags tags = usual_window();
    std::vector<Window*> windows;
    for (const char* const title : {"Chats", "Photo", "Question"}) {
        tags.WA_Title = title;
        windows.push_back(OpenWindowTagList(tags));
        // Only the first window, Chats, can be resized. It keeps the keyboard when clicked, unlike
        // Photo.
        tags.WA_SizeGadget = false;
    }
    for (const auto& one : cases) {
        told(windows.back());
        std::string active;
        for (const Window* const window : windows)
            if ((window->Flags & WFLG_WINDOWACTIVE) != 0)
                active += window->Title;
        EXPECT_EQ(one.active, active) << one.script;
    }
    for (Window* const window : windows)
        CloseWindow(window);
}

TEST(requester, answers_with_the_number_of_its_button)
{
    play_script(
        "see Delete 100% of it?\nrepeat escape\nanswer Yes\nanswer No\nkey escape\nclose\nanswer Perhaps\nanswer\nkey "
        "return");
    // The text is a format: "100%%" is shown as "100%", which the "see" line of the script looks
    // for. Buttons count from 1 on the left, but the last is 0, so Yes is 1, Perhaps 2 and No 0.
    // Escape and the close gadget answer 0 as well, and an Escape that only repeats is passed
    // over.
    const EasyStruct question{"Sure?", "Delete 100%% of it?\nReally?", "Yes|Perhaps|No"};
    EXPECT_EQ(1, EasyRequestArgs(nullptr, &question));
    EXPECT_EQ(0, EasyRequestArgs(nullptr, &question));
    EXPECT_EQ(0, EasyRequestArgs(nullptr, &question));
    EXPECT_EQ(0, EasyRequestArgs(nullptr, &question));
    EXPECT_EQ(2, EasyRequestArgs(nullptr, &question));

    SysRequest* const requester = BuildEasyRequestArgs(nullptr, &question, IDCMP_RAWKEY);
    // With IDCMP_RAWKEY asked for, the handler can end with requester_told, which stands for such
    // a message and not for a button.
    EXPECT_EQ(requester_told, SysReqHandler(requester, true));
    FreeSysRequest(requester);

    const EasyStruct notice{"Done", "It is deleted.", "OK"};
    // A single button is also the last one, hence 0.
    EXPECT_EQ(0, EasyRequestArgs(nullptr, &notice));
}

TEST(requester, gives_the_button_that_tab_has_marked)
{
    // Tab goes from right to left and round again: one press marks No (0), two Perhaps (2), three
    // Yes (1), four No again. In the first row, Return does nothing while no button is marked, and
    // the repeated Tab doesn't move the mark.
    struct {
        std::string keys;
        std::int32_t answer;
    } const cases[]{
        {"key return\nkey tab\nrepeat tab\nkey return\n", 0},
        {"key tab\nkey tab\nkey return\n", 2},
        {"key tab\nkey tab\nkey tab\nkey return\n", 1},
        {"key tab\nkey tab\nkey tab\nkey tab\nkey return\n", 0},
    };
    std::string script;
    for (const auto& one : cases)
        script += one.keys;
    play_script(script + "key tab\nkey tab\nkey return\nkey tab\n");
    const EasyStruct question{"Sure?", "Delete it?", "Yes|Perhaps|No"};
    for (const auto& one : cases)
        EXPECT_EQ(one.answer, EasyRequestArgs(nullptr, &question)) << one.keys;

    // Any other key closes these, and Tab too where there is nothing to choose.
    const EasyStruct notice{"Done", "It is deleted.", "OK"};
    for (const auto& [what, answer] : {std::pair{&question, 2}, {&notice, requester_told}}) {
        SysRequest* const requester = BuildEasyRequestArgs(nullptr, what, IDCMP_RAWKEY);
        // The handler may return requester_waits even after waiting, as when Tab only moves the
        // mark, so it is asked until something else comes.
        std::int32_t given = requester_waits;
        while (given == requester_waits)
            given = SysReqHandler(requester, true);
        EXPECT_EQ(answer, given);
        FreeSysRequest(requester);
    }
}

TEST(screen, of_its_own_closes_after_its_windows)
{
    play_script("titles");
    Screen* const screen = OpenScreenTagList({"Sorvane"});
    ASSERT_NE(nullptr, screen);
    WindowTags tags = usual_window();
    tags.WA_CustomScreen = screen;
    Window* const window = OpenWindowTagList(tags);
    ScreenToFront(screen);
    // Refused while a window is open on the screen. The screen stays valid after that, and the
    // same call succeeds once the window is closed.
    EXPECT_FALSE(CloseScreen(screen));
    CloseWindow(window);
    EXPECT_TRUE(CloseScreen(screen));
}

TEST(workbench, waits_for_the_reply_before_it_closes)
{
    play_script("workbench closes");
    MsgPort* const port = CreateMsgPort();
    ScreenNotify* const notices = StartScreenNotifyTagList({workbench_closes | workbench_opened, port});
    Wait(port->signal());
    auto* const notice = GetMsg<ScreenNotifyMessage>(port);
    EXPECT_EQ(workbench_closes, notice->snm_Class);
    // The notice has been taken from the port but not replied to, so the notification can't end
    // yet. Only after ReplyMsg does it end, and the port that it sends to is deleted last.
    EXPECT_FALSE(EndScreenNotify(notices));
    ReplyMsg(notice);
    EXPECT_TRUE(EndScreenNotify(notices));
    DeleteMsgPort(port);
}

TEST(time, passes_only_as_the_script_says)
{
    play_script("clock 2026-12-08 14:30\nwait 25\nclock fails\nclose");
    Window* const window = OpenWindowTagList(usual_window());
    MsgPort* const port = CreateMsgPort();
    timerequest timer(port);
    // The script lets 25 tenths pass, so a timer of 2 seconds runs out within that wait. The clock
    // then stands exactly 2 seconds later, however long the test really took.
    timer.tv_secs = 2;
    const std::time_t start = std::time(nullptr);
    SendIO(&timer);
    EXPECT_EQ(0, WaitIO(&timer));
    EXPECT_EQ(2, std::time(nullptr) - start);
    // Runs the rest of the script up to its close and so past "clock fails", after which the time
    // is -1.
    told(window);
    EXPECT_EQ(-1, std::time(nullptr));
    CloseWindow(window);
    DeleteMsgPort(port);
}
