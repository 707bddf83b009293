/*
 * Builds a question with its text and buttons in a window of its own, and turns what the user does
 * there into a number. BuildEasyRequestArgs splits the formats, measures and places everything
 * with a port of its own, and only then opens the window. SysReqHandler reads the window's
 * messages and passes each to answer_of, which gives an answer or requester_waits. The button that
 * is held or marked by Tab is kept in pressed, a pointer into buttons, so that vector must not
 * change once the window is open. EasyRequestArgs does all of this in one call and frees the
 * requester at the end.
 */
#include "requesters.hpp"

#include <algorithm>
#include <memory>
#include <string_view>

#include "bitmap.hpp"
#include "system_pens.hpp"

namespace {

using host::fill;
using host::look;
using host::write;

int margin()
{
    return host::sized(16);
}

// Left and right of its label.
int button_margin()
{
    return host::sized(12);
}

// Above and below.
int button_edge()
{
    return host::sized(4);
}

// One round of a format without arguments.
std::string printed(const char* format)
{
    std::string text;
    for (; *format != '\0'; ++format) {
        text += *format;
        // The second of two percent signs is skipped: "100%%" becomes "100%", and four in a row
        // become two.
        if (format[0] == '%' && format[1] == '%')
            ++format;
    }
    return text;
}

// Empty parts are kept, so "a||b" gives three and an empty text gives one. The result is never
// empty, which the buttons rely on.
std::vector<std::string> parts_of(std::string_view text, char end)
{
    std::vector<std::string> parts;
    for (;;) {
        const std::size_t length = std::min(text.find(end), text.size());
        parts.emplace_back(text.substr(0, length));
        if (length == text.size())
            return parts;
        text.remove_prefix(length + 1);
    }
}

int line_height(const RastPort& port)
{
    return port.Font->tf_YSize + 2;
}

// Characters are measured one by one. With 20 to fill and characters 8 wide, 12 and 4 are left,
// then -4, so two fit. Zero means that not even the first does.
std::size_t count_fitting(std::string_view line, RastPort& port, int width)
{
    std::size_t count = 0;
    while (count < line.size() && (width -= TextLength(&port, line.substr(count, 1))) >= 0)
        ++count;
    return count;
}

// As much text as the screen has room for, or the buttons would be beside it.
std::vector<std::string> fitting_lines(std::string_view text, RastPort& port, const Screen& screen)
{
    const int width = screen.Width - 4 * margin();
    // One row is taken off for the buttons. With a height of 256, a margin of 16 and rows of 10,
    // (256 - 96) / 10 - 1 leaves 15 lines of text.
    const int most = (screen.Height - 6 * margin()) / line_height(port) - 1;
    std::vector<std::string> lines;
    for (const std::string& line : parts_of(text, '\n')) {
        std::string_view rest = line;
        // Ends when the rest fits as a whole. An empty line fits at once and is kept as an empty
        // line.
        for (std::size_t count = 0; (count = count_fitting(rest, port, width)) < rest.size();) {
            // The blank may stand just behind what fits, as it is dropped. "open the file" with
            // room for 8 breaks after "the", with room for 7 after "open".
            const std::size_t blank = rest.rfind(' ', count);
            const bool is_between_words = blank != rest.npos && blank > 0;
            // A word that is too long is cut where the room ends. At least one character is taken,
            // or the loop would not end in a very narrow space.
            const std::size_t length = is_between_words ? blank : std::max<std::size_t>(count, 1);
            lines.emplace_back(rest.substr(0, length));
            rest.remove_prefix(length + (is_between_words ? 1 : 0));
        }
        lines.emplace_back(rest);
    }
    // Lines beyond the limit are dropped, but one is kept however low the screen is.
    lines.resize(std::min(lines.size(), static_cast<std::size_t>(std::max(most, 1))));
    return lines;
}

// Buttons share the last row. Gives the size of all.
host::area lay_out(SysRequest& requester, RastPort& port)
{
    int text_width = 0;
    for (const std::string& line : requester.lines)
        text_width = std::max(text_width, TextLength(&port, line));
    // There is one gap fewer than there are buttons, so the sum starts a margin below zero.
    int buttons_width = -margin();
    for (SysRequest::button& button : requester.buttons) {
        button.place.width = TextLength(&port, button.label) + 2 * button_margin();
        buttons_width += button.place.width + margin();
    }
    const int width = std::max(text_width, buttons_width) + 2 * margin();
    const int top = 2 * margin() + static_cast<int>(requester.lines.size()) * line_height(port);
    const int height = line_height(port) + 2 * button_edge();
    // The first at the left end, the last at the right one, a single one in the middle.
    const int count = static_cast<int>(requester.buttons.size());
    // Not negative, since width is at least that of the buttons and two margins. Three buttons
    // with 61 to share get 30 more in each gap, and the last ends one pixel short of the margin.
    const int room = width - 2 * margin() - buttons_width;
    int x = margin() + (count == 1 ? room / 2 : 0);
    for (SysRequest::button& button : requester.buttons) {
        button.place = {x, top, button.place.width, height};
        x += button.place.width + margin() + (count > 1 ? room / (count - 1) : 0);
    }
    return {0, 0, width, top + height + margin()};
}

// Each fill covers part of the one before: the first is left as a line at the top and left, the
// second as one at the bottom and right. Pressed, the two change colours and the button looks
// sunken.
void paint_button(RastPort& port, const host::system_pens& pens, const SysRequest::button& button, bool is_pressed)
{
    const host::area& place = button.place;
    fill(port, pens[is_pressed ? look::shadow : look::shine], place);
    fill(port, pens[is_pressed ? look::shine : look::shadow],
         {place.x + 1, place.y + 1, place.width - 1, place.height - 1});
    fill(port, pens[is_pressed ? look::chosen : look::ground],
         {place.x + 1, place.y + 1, place.width - 2, place.height - 2});
    write(port, pens[is_pressed ? look::chosen_text : look::text], place.x + button_margin(), place.y + button_edge(),
          button.label);
}

void paint(const SysRequest& requester)
{
    RastPort& port = *requester.window->RPort;
    const host::system_pens pens(requester.window->WScreen->ViewPort.ColorMap);
    fill(port, pens[look::ground], {0, 0, requester.window->Width, requester.window->Height});
    int top = margin();
    for (const std::string& line : requester.lines) {
        write(port, pens[look::text], margin(), top, line);
        top += line_height(port);
    }
    for (const SysRequest::button& button : requester.buttons)
        paint_button(port, pens, button, &button == requester.pressed);
}

const SysRequest::button* button_at(const SysRequest& requester, const IntuiMessage& message)
{
    const auto found = std::ranges::find_if(requester.buttons, [&message](const SysRequest::button& button) {
        return button.place.contains(message.MouseX, message.MouseY);
    });
    return found != requester.buttons.end() ? &*found : nullptr;
}

// The last one first, which changes nothing in most questions.
void mark_next(SysRequest& requester)
{
    // With three buttons the mark goes to the third, the second, the first and then the third
    // again.
    const SysRequest::button* const first = requester.buttons.data();
    const SysRequest::button* const marked = requester.pressed;
    requester.pressed = marked == nullptr || marked == first ? &requester.buttons.back() : marked - 1;
    paint(requester);
}

std::int32_t answer_of_key(SysRequest& requester, const IntuiMessage& key)
{
    // It was pressed for something else.
    if ((key.Qualifier & IEQUALIFIER_REPEAT) != 0)
        return requester_waits;
    // A raw key's code counts keys, not characters, so it is not compared with Tab, Return or
    // Escape. It can still close a requester that any key closes.
    const std::uint16_t code = key.Class == IDCMP_VANILLAKEY ? key.Code : 0;
    // Tab and a marked button's Return come before closes_by_any_key, or such a requester could
    // not be answered from the keyboard.
    if (code == vanilla_tab && requester.buttons.size() > 1) {
        mark_next(requester);
        return requester_waits;
    }
    if (code == vanilla_return && requester.pressed != nullptr)
        return requester.pressed->answer;
    if (requester.closes_by_any_key)
        return requester_told;
    // Where there is only one answer, Return gives it.
    const bool is_clear = code == vanilla_return && requester.buttons.size() == 1;
    return is_clear || code == vanilla_escape ? 0 : requester_waits;
}

std::int32_t answer_of(SysRequest& requester, const IntuiMessage& message)
{
    switch (message.Class) {
        case IDCMP_CLOSEWINDOW:
            return 0;
        case IDCMP_VANILLAKEY:
        case IDCMP_RAWKEY:
            return answer_of_key(requester, message);
        case IDCMP_MOUSEBUTTONS: {
            const SysRequest::button* const button = button_at(requester, message);
            // A click counts when the button is let go over the same place where it went down.
            // This is asked before the next line forgets where that was.
            const bool is_answer = message.Code == SELECTUP && button != nullptr && button == requester.pressed;
            requester.pressed = message.Code == SELECTDOWN ? button : nullptr;
            paint(requester);
            return is_answer ? button->answer : requester_waits;
        }
        default:
            return requester_waits;
    }
}

}  // namespace

// Null when there is no screen, no font or no window to be had. Otherwise the caller owns the
// result and gives it to FreeSysRequest.
SysRequest* BuildEasyRequestArgs(Window* window, const EasyStruct* question, std::uint32_t classes)
{
    Screen* const screen = window != nullptr ? window->WScreen : LockPubScreen(nullptr);
    if (screen == nullptr || host::screen_font() == nullptr)
        return nullptr;
    auto requester = std::make_unique<SysRequest>();
    requester->title = question->es_Title != nullptr ? question->es_Title : "";
    requester->closes_by_any_key = (classes & (IDCMP_RAWKEY | IDCMP_VANILLAKEY)) != 0;
    // Answers count from 1 at the left, and the last button then gets 0: "A|B|C" gives 1, 2 and 0,
    // a single button 0.
    for (std::string& label : parts_of(printed(question->es_GadgetFormat), '|'))
        requester->buttons.push_back({std::move(label), static_cast<std::int32_t>(requester->buttons.size()) + 1, {}});
    requester->buttons.back().answer = 0;

    RastPort port;
    InitRastPort(&port);
    requester->lines = fitting_lines(printed(question->es_TextFormat), port, *screen);
    const host::area size = lay_out(*requester, port);
    const host::area over = window != nullptr
                                ? host::area{window->LeftEdge, window->TopEdge, window->Width, window->Height}
                                : host::area{0, 0, screen->Width, screen->Height};
    WindowTags tags;
    // In the middle of the window asking, or of the screen without one. A requester 200 wide over
    // a window at 100 that is 400 wide goes to 200.
    tags.WA_Left = over.x + (over.width - size.width) / 2;
    tags.WA_Top = over.y + (over.height - size.height) / 2;
    tags.WA_InnerWidth = size.width;
    tags.WA_InnerHeight = size.height;
    // These letters belong to the requester, which FreeSysRequest deletes only after it has closed
    // the window.
    tags.WA_Title = requester->title.c_str();
    tags.WA_IDCMP = IDCMP_MOUSEBUTTONS | IDCMP_VANILLAKEY | IDCMP_RAWKEY | IDCMP_CLOSEWINDOW;
    tags.WA_CustomScreen = screen;
    tags.WA_CloseGadget = true;
    tags.WA_DragBar = true;
    tags.WA_AutoAdjust = true;
    requester->window = OpenWindowTagList(tags);
    if (requester->window == nullptr)
        return nullptr;
    paint(*requester);
    ActivateWindow(requester->window);
    return requester.release();
}

// Without wait it reads what has already come and returns. Messages behind the one that gave an
// answer stay in the port.
std::int32_t SysReqHandler(SysRequest* requester, bool wait)
{
    if (wait && (Wait(requester->window->UserPort->signal() | SIGBREAKF_CTRL_C) & SIGBREAKF_CTRL_C) != 0) {
        // Wait has cleared the break signal, so it is set again for the program to find. The
        // question itself counts as answered with 0.
        SetSignal(SIGBREAKF_CTRL_C, SIGBREAKF_CTRL_C);
        return 0;
    }
    while (auto* const message = GetMsg<IntuiMessage>(requester->window->UserPort)) {
        const std::int32_t answer = answer_of(*requester, *message);
        // The answer is worked out before the reply, as the message may not be read after it.
        ReplyMsg(message);
        if (answer != requester_waits)
            return answer;
    }
    return requester_waits;
}

void FreeSysRequest(SysRequest* requester)
{
    if (requester == nullptr)
        return;
    CloseWindow(requester->window);
    delete requester;
}

// Zero can mean the last button, Escape, a closed window, a break or a requester that could not be
// opened.
std::int32_t EasyRequestArgs(Window* window, const EasyStruct* question)
{
    SysRequest* const requester = BuildEasyRequestArgs(window, question, 0);
    if (requester == nullptr)
        return 0;
    std::int32_t answer = requester_waits;
    // One wait may bring only messages that decide nothing, such as a button going down, so it
    // goes on until there is an answer.
    while (answer < 0)
        answer = SysReqHandler(requester, true);
    FreeSysRequest(requester);
    return answer;
}
