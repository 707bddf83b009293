/*
 * Hands the desktop's functions to hooks that lower code calls, and shows a message in a requester
 * of its own.
 */
#include "tg_app_desktop.hpp"

#include "tg_gui_library.hpp"
#include "tg_gui_requesters.hpp"
#include "tg_gui_rexx.hpp"
#include "tg_login_wizard.hpp"
#include "tg_notify_sound.hpp"
#include "tg_qr_view.hpp"

void tg_app_use_desktop()
{
    tg_mtproto_login_qr_view = {tg_qr_view_show, tg_qr_view_close};
    tg_show_other_program = tg_gui_rexx_show_other;
    tg_notify_sound = {tg_notify_sound_play, tg_notify_sound_poll, tg_notify_sound_why, tg_notify_sound_news,
                       tg_notify_sound_shutdown};
}

void tg_app_tell(const char* text)
{
    // Opened just for this requester; without the library nothing is shown.
    const tg_gui_library intuition("intuition.library", 50);
    if (intuition)
        tg_gui_amiga_easyreq_args(nullptr, {"Sorvane", text, "OK"});
}
