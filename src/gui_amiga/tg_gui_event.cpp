#include "tg_gui_event.hpp"

#include <string_view>

#include "tg_charset.hpp"

tg_gui_press_time tg_gui_press_time::now()
{
    tg_gui_press_time time;
    CurrentTime(&time.seconds, &time.micros);
    return time;
}

bool tg_gui_press_time::is_too_soon_after(std::int64_t change) const
{
    constexpr std::int64_t reaction = 300'000;
    // A press may have waited for the window. Where the change is still to come, the clock was put back.
    return microseconds() - change < reaction && change <= now().microseconds();
}

tg_gui_event::tg_gui_event(const IntuiMessage& message)
    : kind(message.Class),
      code(message.Code),
      letter(message.Letter),
      qualifier(message.Qualifier),
      x(message.MouseX - message.IDCMPWindow->BorderLeft),
      y(message.MouseY - message.IDCMPWindow->BorderTop),
      time{message.Seconds, message.Micros},
      wheel(message.wheel.WheelY)
{
    // Some mice have keys for a wheel.
    if (kind == IDCMP_RAWKEY && (code == raw_wheel_up || code == raw_wheel_down)) {
        kind = IDCMP_EXTENDEDMOUSE;
        wheel = code == raw_wheel_up ? -1 : 1;
    }
    // Whoever holds such a key a little too long has given one order. Lines of a text go on.
    if (has(IEQUALIFIER_REPEAT) && (is_escape() || is_function_key() || (is_return() && !is_line_break())))
        kind = 0;
}

bool tg_gui_event::is_s() const
{
    return std::u32string_view(U"s\u044B\u0456\u03C3").find(tg_charset_lower(letter)) != std::u32string_view::npos;
}
