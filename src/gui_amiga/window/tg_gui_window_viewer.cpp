/*
 * Empties the photo viewer's message port, then acts once on what was gathered, and moves the
 * viewer on when a tick has come. The tick flag lives in window.pass, so taking messages has to
 * come before showing.
 */
#include "tg_gui_window_viewer.hpp"

#include "tg_gui_photo_saving.hpp"

void tg_gui_window_take_viewer_messages(tg_gui_chat_window& window)
{
    tg_gui_photo_viewer& viewer = window.viewer;
    if (viewer.window() == nullptr)
        return;
    bool closes = false;
    bool saves = false;
    while (auto* const message = GetMsg<IntuiMessage>(viewer.window()->UserPort)) {
        const tg_gui_event event(*message);
        // The event is built before the reply, as the message belongs to Intuition again
        // afterwards.
        ReplyMsg(message);
        if (event.kind == IDCMP_INTUITICKS) {
            window.pass.tick = true;
            // Ticks come without the user, so they skip note_input.
            continue;
        }
        window.note_input();
        if (event.kind == IDCMP_REFRESHWINDOW)
            viewer.refresh();
        closes = closes || event.kind == IDCMP_CLOSEWINDOW || event.is_escape() ||
                 (event.kind == IDCMP_RAWKEY && event.code == raw_escape);
        saves = saves || event.is_s();
    }
    // Closing waits for the end of the loop, which reads the viewer's window on each round. It
    // also wins over saving.
    if (closes) {
        viewer.close();
        if (window.state.status == decltype(window.state.status)(tg_str(tg_gui_viewer_is_open)))
            window.say_ready();
    } else if (saves) {
        tg_gui_window_save_photo(window, viewer.photo_id());
    }
}

void tg_gui_window_show_viewer(tg_gui_chat_window& window)
{
    if (window.pass.tick)
        window.viewer.step();
}
