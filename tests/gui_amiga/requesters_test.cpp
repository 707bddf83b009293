/*
 * Asks the program's questions while a script plays the user, who reads the text, presses a button
 * or goes on typing in the chat window. Each question returns only when it is answered, so the
 * script has to be loaded before the first one opens and its lines must follow the order of the
 * questions. The tests compare the number of the button, what remains in the port of the window
 * behind, and how texts too long for the screen or for their buffer are handled.
 */
#include <gtest/gtest.h>

#include <functional>
#include <string>
#include <vector>

#include "play_script.hpp"
#include "tg_gui_open_question.hpp"
#include "tg_gui_requesters.hpp"
#include "tg_gui_typing.hpp"
#include "window_libraries.hpp"

namespace {

// A question, what the user sees and does, and what the program gets.
struct asked {
    std::function<int(Window*)> ask;
    std::string script;
    // Buttons count from 1 at the left, but the last one is 0. Of "Yes|50%|No", Yes is 1, 50% is 2
    // and No is 0.
    int answer;
};

int ask_plainly(Window* window)
{
    // The text comes with no arguments for its %s. Taken as a format it would read something that
    // isn't there, so it must appear letter by letter.
    return tg_gui_amiga_easyreq_args(window, {"Link", "Open 100%25 %s?", "Yes|50%|No"});
}
int ask_with_keys(Window* window)
{
    return tg_gui_amiga_easyreq_cancel_args(window, {"Link", "Open it?", "Yes|No"});
}

}  // namespace

TEST(requesters, show_texts_as_they_are_and_give_the_button)
{
    const std::string long_name(300, 'n');
    // Names can hold characters that mean something to a requester. Line ends in one become
    // spaces, so it can't push the question apart, and a | becomes a /, since it would otherwise
    // begin another button: "50%|50%" turns up as "50 /50".
    const std::vector<asked> questions{
        {ask_plainly, "see Open 100%25 %s?\nanswer 50%", 2},
        {ask_plainly, "answer No", 0},
        {ask_with_keys, "answer Yes", 1},
        {ask_with_keys, "answer", 0},
        {[](Window* window) { return tg_gui_amiga_confirm_remove(window, "100% \x80!"); }, "see 100% :)\nanswer Remove",
         1},
        {[](Window* window) { return tg_gui_amiga_confirm_block(window, "Ada\n\nLovelace", false); },
         "see Ada  Lovelace\nanswer Block", 1},
        {[](Window* window) { return tg_gui_amiga_confirm_block(window, "Ada", true); }, "answer Cancel", 0},
        {[](Window* window) { return tg_gui_amiga_confirm_leave(window, "Choir", tg_gui_leaving::basic_group); },
         "see Leave this group?\nanswer Leave", 1},
        {[](Window* window) { return static_cast<int>(tg_gui_amiga_confirm_delete(window, "50%|50%")); },
         "answer For me and 50 /50", static_cast<int>(tg_gui_sides::both)},
        {[](Window* window) { return static_cast<int>(tg_gui_amiga_confirm_delete(window, "Ada")); },
         "answer For me only", static_cast<int>(tg_gui_sides::mine)},
        {[](Window* window) { return static_cast<int>(tg_gui_amiga_confirm_delete(window, "Ada")); }, "answer Cancel",
         static_cast<int>(tg_gui_sides::cancelled)},
    };
    // One script serves all the questions. Both loops go through the table in the same order,
    // which gives each question its own lines.
    std::string script;
    for (const asked& each : questions)
        script += each.script + '\n';
    host::add_window_libraries();
    play_script(script);
    WindowTags tags;
    tags.WA_InnerWidth = tags.WA_InnerHeight = 300;
    tags.WA_CloseGadget = true;
    Window* const window = OpenWindowTagList(tags);
    for (const asked& each : questions)
        EXPECT_EQ(each.answer, each.ask(window)) << each.script;
    CloseWindow(window);
}

// What the user does in the chat window, and how much of it is there behind the question.
TEST(requesters, leave_texts_and_clicks_beside_them_and_no_orders)
{
    struct {
        std::string script;
        // The messages that remain in the window's port after the early escape. Nine letters typed
        // leave nine, a click leaves two for press and release, and the last row keeps only its a
        // and b.
        std::size_t left;
    } const cases[]{
        {"type On my way", 9},
        {"click 10 10", 2},
        {"wheel up", 1},
        {"resize 200 200", 1},
        {"iconify", 1},
        {"close", 0},
        {"key return", 0},
        {"key shift return", 1},
        {"key escape", 0},
        {"key tab", 0},
        {"key backspace", 1},
        {"key delete", 0},
        {"key up", 0},
        {"key f3", 0},
        {"key ctrl q", 0},
        {"key amiga v", 0},
        {"key f3\ntype a\nkey return\ntype b\nclose", 2},
    };
    std::string script;
    // The escape goes to the chat window before the question opens, the line of the case while it
    // is open, and No closes it.
    for (const auto& each : cases)
        script += "window Chats\nkey escape\n" + each.script + "\nanswer No\n";
    host::add_window_libraries();
    play_script(script);
    WindowTags tags;
    tags.WA_InnerWidth = tags.WA_InnerHeight = 300;
    tags.WA_Title = "Chats";
    tags.WA_CloseGadget = tags.WA_IconifyGadget = true;
    tags.WA_IDCMP = IDCMP_VANILLAKEY | IDCMP_RAWKEY | IDCMP_MOUSEBUTTONS | IDCMP_EXTENDEDMOUSE | IDCMP_MENUPICK |
                    IDCMP_CLOSEWINDOW | IDCMP_NEWSIZE;
    Window* const window = OpenWindowTagList(tags);
    const auto state = std::make_unique<tg_gui_state>();
    // From here on a question looks after the input of this window as well. It holds plain
    // pointers, so it has to be emptied before the window and the state go.
    tg_gui_open_question::beside = {window, state.get()};
    for (const auto& each : cases) {
        // Pressed before it opens, and so it counts.
        Wait(window->UserPort->signal());
        ask_plainly(nullptr);
        std::vector<std::uint32_t> codes;
        // The port is emptied completely, or what one case leaves would be counted in the next.
        // Each message has to be replied to, as Intuition owns it.
        while (auto* const message = GetMsg<IntuiMessage>(window->UserPort)) {
            codes.push_back(message->Code);
            ReplyMsg(message);
        }
        // An assertion, because front() below needs at least one element.
        ASSERT_FALSE(codes.empty()) << each.script;
        EXPECT_EQ(vanilla_escape, codes.front()) << each.script;
        EXPECT_EQ(each.left, codes.size() - 1) << each.script;
    }
    tg_gui_open_question::beside = {};
    CloseWindow(window);
}

TEST(requesters, have_their_buttons_on_the_screen)
{
    host::add_window_libraries();
    // A click needs a button that lies on the screen of 400 by 300. A requester as wide or high as
    // its text would put it outside.
    play_script("screen 400 300\nsee WWW\nclick Cancel\nsee Open this link\nclick No\nsee ...\nclick Yes\n");
    EXPECT_FALSE(tg_gui_amiga_confirm_remove(nullptr, std::string(48, 'W')));
    // 600 letters without a space can't be wrapped between words, and 200 line ends alone are more
    // than the screen is high.
    const std::string text = "Open this link " + std::string(600, 'x') + std::string(200, '\n');
    EXPECT_EQ(0, tg_gui_amiga_easyreq_args(nullptr, {"Link", text.c_str(), "Yes|No"}));
    const auto page = tg_gui_requester_text(std::string(200, '\n'), tg_gui_requester_lines(*LockPubScreen(nullptr)));
    EXPECT_EQ(1, tg_gui_amiga_easyreq_args(nullptr, {"Link", page.c_str(), "Yes|No"}));
}

TEST(requesters, fall_back_to_english_where_a_translation_is_too_long)
{
    // With the three texts filled in, 690 letters become 698, which is too many, and the English
    // text takes over. If that one is too long as well, the result is empty rather than cut off.
    const std::string wordy(690, 'x');
    EXPECT_EQ("1 2 3", tg_gui_window_format3("%s %s %s", "English", "1", "2", "3"));
    EXPECT_EQ("Link: abcdefgh", tg_gui_window_format3(wordy + "%s%s%s", "Link: %s%s%s", "abcd", "ef", "gh"));
    EXPECT_EQ("", tg_gui_window_format3(wordy + "%s", wordy + "%s", "abcd", "ef", "gh"));
}
