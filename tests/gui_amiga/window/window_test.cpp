// Somebody uses the chat window. What came of it stands in its state.
#include <gtest/gtest.h>

#include <algorithm>
#include <memory>
#include <string>
#include <vector>

#include "display.hpp"
#include "exec.hpp"
#include "play_script.hpp"
#include "service_libraries.hpp"
#include "test_session.hpp"
#include "test_states.hpp"
#include "tg_gui_window.hpp"
#include "tg_log.hpp"
#include "tg_net.hpp"
#include "tg_transfers.hpp"
#include "window_libraries.hpp"

namespace {

// Each call builds a fresh state, so what one use changes never reaches the next. The name has to
// be one from test_states(), because what the search finds is used at once.
std::unique_ptr<tg_gui_state> state_of(std::string_view name)
{
    auto state = std::make_unique<tg_gui_state>();
    std::ranges::find(test_states(), name, &test_state::name)->fill(*state);
    return state;
}

// A display with a user at it, in a drawer of the test's own.
class used_window {
public:
    // The drawer is a member and so exists before this body runs; files that a test writes after
    // making its used_window land there. The script is handed over once and can serve several
    // runs: each run goes on in it where the last window closed.
    explicit used_window(const std::string& script)
    {
        host::add_window_libraries();
        host::add_service_libraries();
        play_script(script);
    }

    // From its opening until it closes for good.
    void run(tg_gui_state& state) { run(state, {}); }
    // With an account's files, where there are some.
    void run(tg_gui_state& state, const tg_session_files& files)
    {
        // The session holds on to the driver, so the driver is declared first and destroyed last.
        tg_gui_chat_driver driver(state);
        const auto session = std::make_unique<tg_session>(driver, &driver);
        // The files have to be in the session before the window runs, as run_window gets nothing
        // but the state and the session.
        session->files = files;
        EXPECT_TRUE(tg_gui_run_window(state, *session));
        // The session dies at the end of this method, so no upload or download may still be using
        // it when the window has gone.
        EXPECT_FALSE(tg_gui_session_transfer_busy(*session));
    }

private:
    test_drawer drawer_;
};

// One thing to do at the window, and what must be true of the state once the window has closed.
// The check is a plain function pointer, so its lambda can't capture anything; all it knows is the
// state it is given.
struct use {
    std::string script;
    bool (*holds)(const tg_gui_state& state);
};

// Joins all uses into one script but gives each its own window and its own fresh state. Two uses A
// and B become "wait 1, A, wait 5, close, wait 1, B, wait 5, close": the first run ends at the
// first close, and the second run starts with B. A use that closed its window by itself would
// shift all that follow it.
void expect_all(std::string_view name, const std::vector<use>& uses)
{
    std::string script;
    for (const use& each : uses)
        script += "wait 1\n" + each.script + "\nwait 5\nclose\n";
    used_window window(script);
    for (const use& each : uses) {
        const auto state = state_of(name);
        window.run(*state);
        // All uses share one test, so the script is printed to tell which of them failed.
        EXPECT_TRUE(each.holds(*state)) << each.script;
    }
}

// Counts places where the text occurs, not whole lines: the search goes on one character after
// each find, so "aa" is found twice in "aaa".
std::size_t count_lines(const std::string& text, std::string_view line)
{
    std::size_t count = 0;
    for (std::size_t at = text.find(line); at != text.npos; at = text.find(line, at + 1))
        ++count;
    return count;
}

// Takes signals until AllocSignal has none left and returns a negative number, then gives all of
// them back. The count is what the task had free, and the task is left as it was.
int free_signals()
{
    std::vector<std::int8_t> taken;
    for (std::int8_t number = AllocSignal(); number >= 0; number = AllocSignal())
        taken.push_back(number);
    std::ranges::for_each(taken, FreeSignal);
    return static_cast<int>(taken.size());
}

}  // namespace

TEST(window, opens_chats_by_keys_and_clicks)
{
    // F3 gives index 2, as the keys count from F1 = 0, and shift adds ten, so shift F1 gives 10.
    // Shift F3 would be 12 and ends at 0. In the last use the pointer is over the list, which
    // makes the arrow keys move its cursor: from row 0 to 1, 2, 1 and 2 again.
    expect_all("rich", {
                           {"key f3", [](const tg_gui_state& state) { return state.chats.selected == 2; }},
                           {"key shift f1", [](const tg_gui_state& state) { return state.chats.selected == 10; }},
                           {"key shift f3", [](const tg_gui_state& state) { return state.chats.selected == 0; }},
                           {"click 100 195",
                            [](const tg_gui_state& state) {
                                return state.chats.selected == 2 && state.header.title == "Lighthouse team";
                            }},
                           {"move 100 200\nkey down\nkey down\nkey up\nkey down",
                            [](const tg_gui_state& state) { return state.chats.cursor == state.chats.rows()[2]; }},
                       });
}

TEST(window, opens_no_chat_that_is_dragged_elsewhere)
{
    // A release five pixels from the press still counts as a click and opens row 2, while one a
    // hundred pixels lower opens nothing. In the third use the button comes up while the settings
    // are shown, so the later move must not find a drag still going on.
    expect_all("demo", {
                           {"press left 100 150\nmove 100 155\nrelease left 100 155",
                            [](const tg_gui_state& state) { return state.chats.selected == 2; }},
                           {"press left 100 150\nmove 100 250\nrelease left 100 250",
                            [](const tg_gui_state& state) { return state.chats.selected == 0; }},
                           // The page that opens meanwhile takes it out of his hand.
                           {"press left 100 150\nkey amiga t\nrelease left 100 150\nkey escape\nmove 100 250",
                            [](const tg_gui_state& state) { return !state.chats.dragging; }},
                       });
}

TEST(window, scrolls_by_wheel_keys_and_bars)
{
    // The offset of the messages counts up from the newest end: 0 is the bottom, and one key up
    // makes it 54. Neither list runs past its end: nine notches up after five down stop at row 0,
    // and a key down at the bottom stays at 0.
    expect_all(
        "rich",
        {
            {"move 100 200\nwheel down", [](const tg_gui_state& state) { return state.chats.top == 3; }},
            {"move 100 200\nwheel down 5\nwheel up 9", [](const tg_gui_state& state) { return state.chats.top == 0; }},
            {"click 288 500", [](const tg_gui_state& state) { return state.chats.top == 3; }},
            // The pointer rests elsewhere on the screen.
            {"key up", [](const tg_gui_state& state) { return state.messages.scroll_offset == 54; }},
            {"move 500 300\nwheel up\nkey up\nkey down",
             [](const tg_gui_state& state) { return state.messages.scroll_offset == 54; }},
            {"move 500 300\nkey down", [](const tg_gui_state& state) { return state.messages.scroll_offset == 0; }},
            {"click 812 120",
             [](const tg_gui_state& state) {
                 // A click on the track above the knob goes up by one page, which is exactly the
                 // height of the track.
                 return state.messages.scroll_offset == state.layout.scrollbar.track.height;
             }},
            {"press left 812 460\nmove 812 90\nrelease left 812 90\nmove 812 400",
             [](const tg_gui_state& state) {
                 // At the largest offset the first message has its top inside the view. The move
                 // to 400 comes after the release, so it must not pull the knob down again.
                 return state.messages.scroll_offset == state.layout.scrollbar.largest &&
                        state.layout.placed[0].top > 0;
             }},
            // The button comes up while the menus have the pointer.
            {"press left 812 460\npress right 1 1\nrelease left 1 1\nrelease right 1 1\nmove 812 90",
             [](const tg_gui_state& state) { return state.messages.scroll_offset == 0; }},
        });
}

TEST(window, has_menus_a_picker_and_settings)
{
    // An open menu or settings page takes the keys, so F4 leaves the selection at 0. A click
    // outside the emoji closes the picker, but a click in its empty part must neither close it nor
    // reach the message below. Choosing the settings a second time closes them.
    expect_all(
        "rich",
        {
            {"move 100 195\nright-click 100 195",
             [](const tg_gui_state& state) { return state.menu.open && state.menu.row == state.chats.rows()[2]; }},
            // The key only closes it.
            {"move 100 195\nright-click 100 195\nkey f4",
             [](const tg_gui_state& state) { return !state.menu.open && state.chats.selected == 0; }},
            // Whom it is about may have moved until the window is back.
            {"move 100 195\nright-click 100 195\niconify\nwait 5\nclick 10 10",
             [](const tg_gui_state& state) { return !state.menu.open; }},
            {"click 742 520", [](const tg_gui_state& state) { return state.emoji.open; }},
            {"click 742 520\nclick 600 60", [](const tg_gui_state& state) { return !state.emoji.open; }},
            // Right of the last emoji, where a message is below.
            {"click 742 520\nclick 600 488", [](const tg_gui_state& state) { return state.emoji.open; }},
            {"key amiga t\nkey f4",
             [](const tg_gui_state& state) { return state.settings.shown && state.chats.selected == 0; }},
            {"key amiga T\nkey escape", [](const tg_gui_state& state) { return !state.settings.shown; }},
            {"key amiga t\nmove 100 195\nwait 2\nmenu Sorvane Settings...",
             [](const tg_gui_state& state) { return !state.settings.shown; }},
            {"key amiga b", [](const tg_gui_state& state) { return state.status == "Connected - DC4"; }},
        });
}

TEST(window, is_rebuilt_once_when_the_user_lets_go_of_its_border)
{
    // The single waits between the sizes are too short for a rebuild, and only the wait of 40 lets
    // the window settle. Three sizes therefore lead to one rebuild, for 900 by 500.
    used_window window("resize 700 500\nwait\nresize 600 400\nwait\nresize 900 500\nwait 40\nclose\n");
    tg_gui_log_enable();
    // The state is a temporary, but it lives until the end of the whole statement and so for the
    // entire run.
    window.run(*state_of("demo"));
    const std::string log = read_file("tg-gui-debug.log");
    EXPECT_EQ(1U, count_lines(log, "resize: rebuild begin"));
    // Position 0 means that the saved window file begins with the last size. A size found further
    // on, or not at all, fails.
    EXPECT_EQ(0U, read_file("data/telegram-gui-win.txt").find("900 500 "));
}

TEST(window, is_rebuilt_soon_while_another_one_is_in_use)
{
    // After the window is deactivated, a wait of 5 has to be enough where the test above allows
    // 40. The line that starts with "see" fails if the chat isn't drawn by then.
    used_window window("wait\ndeactivate\nwait 10\nresize 900 500\nwait 5\nsee Harbour walks\nclose\n");
    window.run(*state_of("demo"));
}

TEST(window, and_a_data_centre_live_by_the_same_script)
{
    test_datacentre datacentre;
    // Reads the data centre's own clock, whose answer is a number in its first line. It is asked
    // before and after the run, so the difference shows that the data centre's time went on while
    // the script waited.
    const auto time = [&datacentre] { return std::stol(datacentre.command("time").at(0)); };
    const long start = time();
    used_window window("tell say mira nora Ahoy\ntell help\nhear let somebody write\nwait 6000\nclose\n");
    window.run(*state_of("demo"));
    EXPECT_GE(time(), start + 600);
}

TEST(window, runs_its_startup_once_and_shows_how_far_it_is)
{
    used_window window("wait\nclose\nwait\nclose\n");
    const auto state = state_of("demo");
    // No window is open yet, so this text must not turn up anywhere; the status checked below is
    // the one set during the startup.
    tg_gui_window_startup_status("nobody starts");
    tg_gui_window_set_startup([](tg_gui_state& shown, tg_session&) {
        // Counts the calls by way of the selection. The same state goes through both runs, so a
        // startup that ran again would make it 2.
        ++shown.chats.selected;
        tg_gui_window_startup_status(std::string(60, 'x'));
    });
    for (int i = 0; i < 2; ++i) {
        window.run(*state);
        EXPECT_EQ(1, state->chats.selected);
        EXPECT_EQ(std::string(60, 'x'), state->status.view());
    }
}

// In growing pauses, also behind its icon.
TEST(window, opens_a_closed_session_as_soon_as_it_can)
{
    // Static, because the lambda below uses it without a capture.
    static std::vector<std::int64_t> tries;
    // The first close ends the first run, which spends its long wait as an open window. The second
    // run spends its wait as an icon.
    used_window window("wait 2000\nclose\niconify\nwait 2000\nwindow Sorvane\nclick 10 10\nwindow\nclose\n");
    tg_gui_window_set_reconnect([](tg_gui_state&, tg_session& session) {
        tries.push_back(tg_platform_milliseconds() / 1000);
        session.count_link(false);
        // The fifth try succeeds. From then on the session counts as open and no further try may
        // follow, so exactly five are expected.
        session.is_open = tries.size() == 5;
    });
    for (const char* const place : {"window", "icon"}) {
        // The list outlives a run. Without this the second run would start at the sixth try, its
        // size would never be 5, and the session would never open.
        tries.clear();
        window.run(*state_of("demo"));
        // Has to stop the test on failure, as the next line reads the fourth and fifth entries.
        ASSERT_EQ(5U, tries.size()) << place;
        EXPECT_GE(tries[4] - tries[3], 20) << place;
    }
}

TEST(window, lets_its_gadget_end_a_long_request)
{
    static bool was_ended = false;
    // The script doesn't wait first: the gadget is used while the startup below is still at work,
    // which stands for a long request here.
    used_window window("now close\n");
    tg_gui_window_set_startup([](tg_gui_state&, tg_session&) { was_ended = tg_net_break_requested(); });
    const auto state = state_of("demo");
    window.run(*state);
    EXPECT_TRUE(was_ended);
    // The wish to break off must be gone after the window, or the next request would end before it
    // began.
    EXPECT_FALSE(tg_net_break_requested());
}

namespace {

// The data centre of the send_long_file call that is going on. The startup lambda captures nothing
// and finds it here; the pointer is good only until that call returns.
test_datacentre* receiver;

// Gives how many messages with it arrived.
std::ptrdiff_t send_long_file(const char* script)
{
    test_datacentre datacentre;
    receiver = &datacentre;
    used_window window(script);
    // Written after the window object is made, so that it lies in the test's drawer. An upload
    // part holds at most 512 KB, so this takes at least six parts and is still going on when the
    // user acts.
    write_file("long.txt", std::string(3'000'000, 'x'));
    tg_gui_window_set_startup([](tg_gui_state&, tg_session& session) {
        // Assigns the whole target, so the peer has to be set after it and not before.
        aim_at(*receiver, session);
        session.target.peer = {{tg_peer_kind::self}};
        EXPECT_EQ(tg_upload_begun::started, tg_mtproto_upload_begin(session.transfers.upload, session.target, {},
                                                                    "long.txt", stdout, tg_upload_kind::file));
    });
    const auto state = state_of("rich");
    window.run(*state);
    // Holds for both scripts. Where the upload is cancelled, the chat is opened after the first
    // close, which shows that this close ended only the transfer and left the window in use.
    EXPECT_EQ("Lighthouse team", state->header.title);
    // The parts of the file travel in other calls. Only the message that sends the finished file
    // counts here, so a cancelled upload gives 0.
    return std::ranges::count_if(datacentre.calls(),
                                 [](const std::string& call) { return call.starts_with("messages.sendMedia"); });
}

}  // namespace

TEST(window, goes_on_with_a_transfer_beside_its_user)
{
    EXPECT_EQ(1, send_long_file("key f3\nclose\n"));
}

TEST(window, lets_its_gadget_cancel_a_transfer_before_it_closes)
{
    EXPECT_EQ(0, send_long_file("now close\nkey f3\nclose\n"));
}

namespace {

// Leaves the state as a search does: the keys go to the search box, and the sidebar shows five
// hits instead of the chats. All five are messages of the same user and differ only in their ids.
void find_messages(tg_gui_state& state)
{
    tg_gui_give_keys(state, tg_gui_keys::search_box);
    state.search.text = "boat";
    tg_gui_chat_list& list = tg_gui_show_list(state, tg_gui_list::hits);
    for (std::uint32_t id = 1; id <= 5; ++id)
        list.add({tg_row_kind::message, {tg_peer_kind::user, 2}, id});
}

}  // namespace

TEST(window, takes_no_hit_for_a_chat)
{
    // Left over from the last opening, with a session that has the chats and with one that hasn't.
    used_window window("click 100 195\nkey f3\nclose\nclick 100 195\nclose\nclick 742 520\nwait 2\nclose\n");
    const auto state = state_of("rich");
    // Has to come before the first run, while the rows are still those of the test state.
    save_chats(*state, "peers.txt");
    find_messages(*state);
    window.run(*state);
    EXPECT_EQ("Harbour walks", state->header.title);
    // Without the archive's band above them, all chats stand a row higher.
    window.run(*state, {.peer_cache = "peers.txt"});
    EXPECT_EQ("Rob Lee", state->header.title);

    // The emoji's button takes the keys from the search box.
    tg_gui_window_set_startup([](tg_gui_state& shown, tg_session&) { find_messages(shown); });
    // A startup runs only once, so it was set again just before this run. Here the search begins
    // with the window already open.
    window.run(*state, {.peer_cache = "peers.txt"});
    EXPECT_EQ(tg_gui_list::chats, state->sidebar.shows);
    // The last chat is still a chat, so none of the five hits was taken into the list of chats.
    EXPECT_EQ("Saved Messages", state->chats.rows().back().title);
    EXPECT_EQ("", state->search.text);
}

// Whatever a line wants to see has to be there.
TEST(window, comes_back_from_everywhere)
{
    used_window window(R"(
        # an icon, and a click on it
        key f2
        iconify
        wait 20
        window Sorvane
        click 10 10
        window
        see Lighthouse team

        # a screen of its own, and the Workbench again
        key amiga t
        click "Use own screen"
        see Use own screen
        click "Use own screen"
        key escape
        wait
        see Live - F1-F10 chats, Ctrl+Q quits

        # the Workbench goes for a while
        workbench closes
        workbench waits
        workbench opens
        wait 60
        see Rob Lee

        drop notes.txt
        wait
        see Open a chat first, then drop the file
        menu Sorvane Help...
        answer OK
        see Open a chat first, then drop the file
        menu Sorvane Quit
    )");
    tg_gui_log_enable();
    const auto state = state_of("demo");
    window.run(*state);
    // Set by F2 at the very start; it has to survive each time the window is closed and opened
    // again.
    EXPECT_EQ(1, state->chats.selected);
    const std::string log = read_file("tg-gui-debug.log");
    // The five openings are the first one, the return from the icon, the move to the own screen,
    // the move back to the Workbench, and the return after the Workbench was away. Each needs its
    // own closing, so the next count is five as well.
    EXPECT_EQ(5U, count_lines(log, "window: opened"));
    EXPECT_EQ(5U, count_lines(log, "window: libraries closed"));
    EXPECT_EQ(1U, count_lines(log, "window: IPrefs asks to close other windows, waiting"));
    EXPECT_EQ(1U, count_lines(log, "window: Workbench open again"));
}

TEST(window, shows_its_supporters_a_page_or_copies_where_it_is)
{
    // The first close ends the run that has a browser command, and the rest belongs to the run
    // without one. The last answer, Close, must leave the clipboard as the line before it did.
    used_window window(R"(
        menu Sorvane "Support development..."
        answer Give monthly
        wait
        see Opening URL in the browser...
        close
        menu Sorvane "Support development..."
        answer Give once
        wait
        see URL copied (no OpenURL command)
        menu Sorvane "Support development..."
        answer Close
        close
    )");
    // The search path becomes the test's drawer alone, so that no browser command of the host can
    // be found. The current directory is that drawer only because the window object was made
    // first.
    setenv("PATH", std::filesystem::current_path().c_str(), 1);
    // Writes its arguments without a line end, so the file can be compared with the plain address.
    // The shell is named by its full path and so doesn't depend on PATH.
    write_file("xdg-open", "#!/bin/sh\nprintf '%s' \"$*\" >opened\n");
    std::filesystem::permissions("xdg-open", std::filesystem::perms::owner_all);
    window.run(*state_of("demo"));
    EXPECT_EQ("http://127.0.0.1/support/monthly", read_file("opened"));

    // With the command gone, the address must go to the clipboard instead.
    std::filesystem::remove("xdg-open");
    window.run(*state_of("demo"));
    EXPECT_EQ("http://127.0.0.1/support/once", host::the_display()->clipboard());
}

TEST(window, ends_with_ctrl_c_also_as_an_icon)
{
    // There is no close in this script, so only the breaks can end the two runs: the first in a
    // window where F2 was used, the second behind the icon.
    used_window window("key f2\nbreak\niconify\nwait 5\nbreak\n");
    for (const bool was_used : {true, false}) {
        const auto state = state_of("demo");
        window.run(*state);
        EXPECT_EQ(was_used ? 1 : 0, state->chats.selected);
    }
}

TEST(window, shows_less_on_a_screen_of_few_colours_unless_the_user_wants_it)
{
    used_window window("screen 640 512 depth 4 native\nwait\nclose\n");
    std::filesystem::create_directory("data");
    // A choice that the user saved. Depth 4 means 16 colours; the avatars stay because of this
    // file, while the emoji have none and are switched off.
    write_file("data/telegram-avatars.txt", "on\n");
    const auto state = state_of("demo");
    window.run(*state);
    EXPECT_FALSE(state->options.emoji);
    EXPECT_TRUE(state->options.avatars);
    EXPECT_EQ(tg_notify_mode::title, state->notifications.mode);
}

TEST(window, names_its_chats_however_small_it_is_and_large_its_letters)
{
    used_window window(R"(
        screen 1920 1200 dpi 192
        wait 5
        resize 1 1
        wait 5
        see Harb..
        close
    )");
    const auto state = state_of("demo");
    // Clears all else that a row shows, so that the shortened text can only come from a chat's
    // name.
    for (tg_gui_chat_row& row : state->chats.rows()) {
        row.preview.clear();
        row.time.clear();
    }
    window.run(*state);
}

TEST(window, leaves_nothing_behind)
{
    std::string script;
    for (int i = 0; i < 10; ++i)
        script += "wait 5\nkey f2\nwait 5\nclose\n";
    used_window window(script);
    const auto state = state_of("rich");
    window.run(*state);
    // Measured after the first run, so that what is set up once and kept doesn't count as a loss.
    // The nine runs below must not cost one signal more; with the first they use up the ten parts
    // of the script.
    const int signals = free_signals();
    for (int i = 1; i < 10; ++i)
        window.run(*state);
    EXPECT_EQ(signals, free_signals());
}
