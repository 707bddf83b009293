/*
 * Turns Intuition's window coordinates into those of the inner area, for mouse events and for the
 * window's size.
 */
#include "tg_gui_chat_window.hpp"

// Left of or above the inner area, x or y is negative.
tg_gui_event::tg_gui_event(const IntuiMessage& message)
    : kind(message.Class),
      code(message.Code),
      qualifier(message.Qualifier),
      x(message.MouseX - message.IDCMPWindow->BorderLeft),
      y(message.MouseY - message.IDCMPWindow->BorderTop),
      wheel(message.wheel.WheelY)
{
}

// The size is without the borders, the place is the outer corner.
tg_gui_window_geometry tg_gui_chat_window::geometry()
{
    // The backend may have let go of the window already.
    return {.width = window->Width - window->BorderLeft - window->BorderRight,
            .height = window->Height - window->BorderTop - window->BorderBottom,
            .at = tg_gui_window_geometry::place{window->LeftEdge, window->TopEdge},
            .own_screen = state.options.own_screen};
}
