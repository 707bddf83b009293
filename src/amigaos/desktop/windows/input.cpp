// What the user does in a window becomes messages there.
#include <algorithm>
#include <array>
#include <string_view>
#include <utility>

#include "display_charset.hpp"
#include "menu_strip.hpp"
#include "open_window.hpp"
#include "workbench.hpp"

namespace host {
namespace {

// `tell` makes it with new and the reply deletes it, so nobody may touch it after replying.
struct window_message final : IntuiMessage {
    // Set for a tick, whose reply lets the next one come.
    std::shared_ptr<bool> is_out;

    void reply() override
    {
        // The flag is shared with the window, so a late reply still writes to living memory when
        // the window has gone.
        if (is_out != nullptr)
            *is_out = false;
        delete this;
    }
};

// The last message of the port, when it is of that class and nobody has taken it yet.
IntuiMessage* waiting(const open_window& window, std::uint32_t type)
{
    // The port must exist here, so callers ask `wants` first. Looking at the last message alone
    // keeps the order: a move before a click is never changed to one after it.
    const std::deque<Message*>& all = window.UserPort->mp_MsgList;
    auto* const last = all.empty() ? nullptr : static_cast<IntuiMessage*>(all.back());
    return last != nullptr && last->IDCMPWindow == &window && last->Class == type ? last : nullptr;
}

// Also brings a MOUSEMOVE that still waits up to date, so it touches neither code nor qualifier.
void put_state(const open_window& window, IntuiMessage& message)
{
    message.MouseX = window.MouseX;
    message.MouseY = window.MouseY;
    CurrentTime(&message.Seconds, &message.Micros);
}

// Ctrl and Super give the same bits, so a program can't tell them apart: Shift with Ctrl is 0x0003
// | 0x00C0 = 0x00C3.
std::uint16_t qualifier_of(held_key held)
{
    const auto bits = [held](held_key key, std::uint16_t qualifier) { return is_held(held, key) ? qualifier : 0; };
    return static_cast<std::uint16_t>(bits(held_key::shift, IEQUALIFIER_SHIFT) | bits(held_key::alt, IEQUALIFIER_ALT) |
                                      bits(held_key::ctrl, IEQUALIFIER_AMIGA) |
                                      bits(held_key::super, IEQUALIFIER_AMIGA));
}

struct key_codes {
    key which;
    std::uint16_t raw;
    std::uint16_t vanilla;  // 0 for none
};
// The lookup for a pressed key relies on finding its row, so each key but `key::character` needs
// one here. The function keys count on from raw_f1: F10 is 0x50 + 9 = 0x59.
constexpr std::array<key_codes, 19> codes{{
    {key::enter, 0x44, vanilla_return}, {key::backspace, 0x41, vanilla_backspace},
    {key::tab, 0x42, vanilla_tab},      {key::escape, raw_escape, vanilla_escape},
    {key::del, 0x46, vanilla_delete},   {key::up, raw_up, 0},
    {key::down, raw_down, 0},           {key::left, raw_left, 0},
    {key::right, raw_right, 0},         {key::f1, raw_f1, 0},
    {key::f2, raw_f1 + 1, 0},           {key::f3, raw_f1 + 2, 0},
    {key::f4, raw_f1 + 3, 0},           {key::f5, raw_f1 + 4, 0},
    {key::f6, raw_f1 + 5, 0},           {key::f7, raw_f1 + 6, 0},
    {key::f8, raw_f1 + 7, 0},           {key::f9, raw_f1 + 8, 0},
    {key::f10, raw_f1 + 9, 0},
}};

// The first character's length in bytes.
std::size_t character_length(std::string_view utf8)
{
    // Bytes of the form 10xxxxxx continue a character: C3 A9 has length 2. Starting at 1 means
    // that even a stray continuation byte is passed over, and the caller's loop comes to an end.
    std::size_t length = 1;
    while (length < utf8.size() && (static_cast<unsigned char>(utf8[length]) & 0xC0) == 0x80)
        ++length;
    return length;
}

// What stands for it in the display charset.
std::string codes_of(std::string_view character)
{
    // A "?" that wasn't typed stands for a character that the charset lacks. The single zero byte
    // in its place lets the caller's loop run once, so that the letter itself is still told.
    const std::string text = from_utf8(character);
    return text.empty() || (text == "?" && character != "?") ? std::string(1, '\0') : text;
}

// A CLOSEWINDOW of the iconify gadget.
constexpr std::uint16_t iconify = 1;

// Has one overload for each kind of event, from which `std::visit` chooses. It lives for a single
// event: whatever must last until the next one, such as held keys, buttons or open menus, is kept
// in the window.
class listener {
public:
    explicit listener(open_window& window) : window_(window) {}

    void operator()(const typed_text& typed)
    {
        // A command's key gives no text.
        const auto qualifier = static_cast<std::uint16_t>(qualifier_of(window_.held) & ~IEQUALIFIER_AMIGA);
        std::string_view rest = typed.text;
        while (!rest.empty()) {
            const std::size_t length = character_length(rest);
            const std::string_view character = rest.substr(0, length);
            char32_t letter = first_character(character);
            // Control characters are left out here; keys like Return and Tab come as
            // `pressed_key`. Without the cast to an unsigned byte, a code such as 0xE9 could
            // become 0xFFE9 where char is signed. The exchange gives the letter to the first code
            // and 0 to those after it.
            if (letter >= ' ')
                for (const char code : codes_of(character))
                    tell(window_,
                         {IDCMP_VANILLAKEY, static_cast<std::uint8_t>(code), qualifier, std::exchange(letter, 0)});
            rest.remove_prefix(length);
        }
    }

    void operator()(const pressed_key& pressed)
    {
        // Kept before anything returns, because typed text brings no modifiers of its own and
        // reads them from here.
        window_.held = pressed.held;
        const bool is_command = (qualifier_of(pressed.held) & IEQUALIFIER_AMIGA) != 0;
        // Commands are for windows with menus. Nobody else knows what to do with them.
        if (is_command && !window_.wants(IDCMP_MENUPICK))
            return;
        if (pressed.code == key::character) {
            // Any other character comes as text.
            if (is_command && pressed.character > ' ' && pressed.character < 0x7F)
                tell_key(IDCMP_VANILLAKEY, static_cast<std::uint16_t>(pressed.character));
            return;
        }
        const auto found = std::ranges::find(codes, pressed.code, &key_codes::which);
        // Return is 13 for a window that wants VANILLAKEY, and 0x44 for one that wants just
        // RAWKEY. Arrows and function keys have no vanilla code and are raw in both.
        const bool is_vanilla = found->vanilla != 0 && window_.wants(IDCMP_VANILLAKEY);
        const unsigned qualifier = qualifier_of(pressed.held) | (pressed.repeats ? IEQUALIFIER_REPEAT : 0U);
        tell(window_, {is_vanilla ? IDCMP_VANILLAKEY : IDCMP_RAWKEY, is_vanilla ? found->vanilla : found->raw,
                       static_cast<std::uint16_t>(qualifier)});
    }

    void operator()(const moved_pointer& moved)
    {
        point_at(moved.x, moved.y);
        // While menus are open the pointer belongs to them, and the program hears of no moves.
        if (window_.menus != nullptr) {
            if (window_.menus->point_at(moved.x, moved.y))
                show_menus();
            return;
        }
        // Positions count from the window, so the distance from the grabbed point is how far to
        // move: grabbed at 10 and now at 13, it goes 3 to the right. The grabbed point stays the
        // same, since the window follows the pointer.
        if (window_.grabbed)
            MoveWindow(&window_, moved.x - window_.grabbed->x, moved.y - window_.grabbed->y);
        if (!window_.wants(IDCMP_MOUSEMOVE) || !(window_.tells_all_moves || window_.buttons_down != 0))
            return;
        // A move that nobody has taken yet gets the new position and time, so a slow program
        // doesn't find a long queue of them.
        if (IntuiMessage* const last = waiting(window_, IDCMP_MOUSEMOVE))
            put_state(window_, *last);
        else
            tell(window_, {IDCMP_MOUSEMOVE});
    }

    void operator()(const used_button& used)
    {
        point_at(used.x, used.y);
        window_.held = used.held;
        const std::uint32_t bit = 1U << static_cast<unsigned>(used.button);
        // Taken before the bit changes. If the program clears WFLG_RMBTRAP between a right press
        // and its release, the release still goes out as MENUUP to match the MENUDOWN.
        const bool was_down = (window_.buttons_down & bit) != 0;
        if (window_.menus != nullptr)
            return use_menus(used);
        if (used.button == mouse_button::right && !was_down && (window_.Flags & WFLG_RMBTRAP) == 0) {
            if (used.is_down && window_.MenuStrip != nullptr && window_.wants(IDCMP_MENUPICK))
                open_menus();
            return;
        }
        // A left press in the title bar's height starts dragging the window; any other left press,
        // and the release, ends it.
        if (used.button == mouse_button::left)
            window_.grabbed =
                used.is_down && used.y < window_.BorderTop ? std::optional(area{used.x, used.y, 1, 1}) : std::nullopt;
        window_.buttons_down = used.is_down ? window_.buttons_down | bit : window_.buttons_down & ~bit;
        if (used.button == mouse_button::left)
            tell_key(IDCMP_MOUSEBUTTONS, used.is_down ? SELECTDOWN : SELECTUP);
        else if (used.button == mouse_button::right)
            tell_key(IDCMP_MOUSEBUTTONS, used.is_down ? MENUDOWN : MENUUP);
    }

    void operator()(const turned_wheel& turned)
    {
        told what{IDCMP_EXTENDEDMOUSE, IMSGCODE_INTUIWHEELDATA};
        // The host counts up as positive, the message as negative: one step up becomes -1.
        what.wheel.WheelY = static_cast<std::int16_t>(-turned.up);
        tell(window_, what);
    }

    void operator()(const placed_frame&)
    {
        // `take_place` stands first in the condition, so that it also runs for windows that want
        // neither message.
        if (!take_place(window_) || !window_.wants(IDCMP_NEWSIZE | IDCMP_REFRESHWINDOW))
            return;
        // One pair for all sizes that come before the program looks.
        if (waiting(window_, IDCMP_REFRESHWINDOW) != nullptr || waiting(window_, IDCMP_NEWSIZE) != nullptr)
            return;
        // NEWSIZE goes first, so REFRESHWINDOW is the last in the port where both are told, and
        // NEWSIZE where the window gets no refresh. That is why the check above looks for either.
        tell(window_, {IDCMP_NEWSIZE});
        if (window_.tells_refresh)
            tell(window_, {IDCMP_REFRESHWINDOW});
    }

    void operator()(const uncovered_frame&)
    {
        window_.picture->note_uncovered();
        forget_icon();
    }
    void operator()(const closed_frame&) { tell(window_, {IDCMP_CLOSEWINDOW, 0}); }
    void operator()(const iconified_frame&)
    {
        if (window_.can_be_iconified)
            tell(window_, {IDCMP_CLOSEWINDOW, iconify});
    }
    void operator()(const dropped_files& files) { drop_files(&window_, files.paths, files.x, files.y); }
    // These are for all windows together.
    void operator()(const changed_focus&) {}
    // `desktop::route` deals with both before it gets here. The empty overloads are there because
    // `std::visit` needs one for each kind.
    void operator()(const workbench_notice&) {}

private:
    void open_menus()
    {
        window_.menus = std::make_unique<menu_strip>(window_);
        // The strip learns at once where the pointer is, not just with its next move.
        window_.menus->point_at(window_.MouseX, window_.MouseY);
        show_menus();
    }
    void use_menus(const used_button& used)
    {
        window_.menus->point_at(used.x, used.y);
        const bool lets_go = used.button == mouse_button::right && !used.is_down;
        // A left press picks an item while the right button stays down, so several can be picked
        // in one go. Letting go of the right button picks too, and ends it with one MENUPICK.
        if (lets_go || (used.button == mouse_button::left && used.is_down))
            window_.menus->pick();
        if (!lets_go)
            return;
        // Read while the strip is still there, before the menus close.
        const std::uint16_t picked = window_.menus->picked();
        close_menus(window_);
        tell_key(IDCMP_MENUPICK, picked);
    }
    // Whoever brings the window back before the program saw that it should be an icon wants to keep it.
    void forget_icon()
    {
        if (!window_.wants(IDCMP_CLOSEWINDOW))
            return;
        // Searches the whole port, not just its end, because other messages may have come after
        // the request.
        std::deque<Message*>& all = window_.UserPort->mp_MsgList;
        const auto found = std::ranges::find_if(all, [this](const Message* one) {
            const auto& message = static_cast<const IntuiMessage&>(*one);
            return message.IDCMPWindow == &window_ && message.Class == IDCMP_CLOSEWINDOW && message.Code == iconify;
        });
        if (found == all.end())
            return;
        // The pointer is copied because erasing makes the iterator invalid. The message leaves the
        // port before the reply, which deletes it; otherwise the port would keep a pointer to
        // freed memory.
        Message* const message = *found;
        all.erase(found);
        ReplyMsg(message);
    }
    // Marks the whole picture as changed, so that all of it is shown again, with the menus as they
    // are now.
    void show_menus() { window_.picture->note_uncovered(); }

    // Must come before anything is told, since each message copies its position from the window.
    void point_at(int x, int y)
    {
        window_.MouseX = x;
        window_.MouseY = y;
    }
    void tell_key(std::uint32_t type, std::uint16_t code) { tell(window_, {type, code, qualifier_of(window_.held)}); }

    open_window& window_;
};

}  // namespace

void tell(open_window& window, const told& what)
{
    // Every message to a window passes here, so callers need no check of their own unless they do
    // more than tell.
    if (!window.wants(what.type))
        return;
    auto* const message = new window_message;
    message->Class = what.type;
    message->Code = what.code;
    message->Qualifier = what.qualifier;
    message->Letter = what.letter;
    message->wheel = what.wheel;
    message->IDCMPWindow = &window;
    put_state(window, *message);
    if (what.type == IDCMP_INTUITICKS) {
        // Shares the window's own flag instead of copying its value, so that the reply clears what
        // the window looks at.
        message->is_out = window.has_tick_out;
        *message->is_out = true;
    }
    PutMsg(window.UserPort, message);
}

void handle(open_window& window, const decltype(happening::what)& what)
{
    std::visit(listener(window), what);
}

}  // namespace host
