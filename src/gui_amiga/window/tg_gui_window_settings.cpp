/*
 * Turns keys, wheel and clicks into changes of the settings page. Moving and paging alter only
 * what is selected or shown, while Return, the space bar, left and right, and a click on a row end
 * in tg_gui_window_change_setting. Input that fits none of these is dropped.
 */
#include "tg_gui_window_settings.hpp"

// The settings page. As long as it is shown, whatever the user does is for the page.
#include "tg_gui_setting_actions.hpp"
#include "tg_gui_window_menu.hpp"

namespace {

void hide(tg_gui_chat_window& window)
{
    tg_gui_window_run_command(window, tg_gui_window_command::settings);
}

// The keys to the left and to the right are for what has more than two values.
void take_step(tg_gui_chat_window& window, std::int32_t step)
{
    const tg_gui_setting setting = tg_gui_settings_selected(window.state);
    // Settings of another kind ignore these keys; Return, the space bar or a click changes them.
    if (tg_gui_settings_kind(setting) == tg_gui_setting_kind::choice)
        tg_gui_window_change_setting(window, setting, step);
}

void take_character(tg_gui_chat_window& window, const tg_gui_event& event)
{
    if (event.code == vanilla_escape)
        hide(window);
    else if (event.is_return() || event.code == ' ')
        tg_gui_window_change_setting(window, tg_gui_settings_selected(window.state), 1);
}

void take_click(tg_gui_chat_window& window, const tg_gui_event& event)
{
    tg_gui_state& state = window.state;
    const std::int32_t hit = tg_gui_settings_hit(state, event.x, event.y);
    // The named places are tested before the rows, so a hit of 0 or more further down is the index
    // of a row. Whatever is left does nothing.
    if (hit == tg_settings_outside || hit == tg_settings_close) {
        hide(window);
    } else if (hit == tg_settings_title || hit == tg_settings_footer) {
        // The footer pages forward by 1, the title back by 1. The |= keeps a full repaint that was
        // asked for earlier, even when the page didn't move.
        window.state.unpainted.all |= tg_gui_settings_page(state, hit == tg_settings_footer ? 1 : -1);
    } else if (hit >= 0) {
        // The selection has to be stored first, since the setting to change is looked up from it
        // two steps later.
        state.settings.selected = hit;
        window.state.unpainted.all = true;
        tg_gui_window_change_setting(window, tg_gui_settings_selected(state), 1);
    }
}

}  // namespace

void tg_gui_window_settings_input(tg_gui_chat_window& window, const tg_gui_event& event)
{
    if (event.kind == IDCMP_VANILLAKEY)
        take_character(window, event);
    else if (event.kind == IDCMP_RAWKEY && (event.code == raw_up || event.code == raw_down))
        window.state.unpainted.all |= tg_gui_settings_move(window.state, event.code == raw_down ? 1 : -1);
    else if (event.kind == IDCMP_RAWKEY && (event.code == raw_left || event.code == raw_right))
        take_step(window, event.code == raw_right ? 1 : -1);
    else if (event.kind == IDCMP_EXTENDEDMOUSE)
        window.state.unpainted.all |= tg_gui_settings_move(window.state, event.wheel);
    else if (event.is_press())
        take_click(window, event);
}
