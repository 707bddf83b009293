/*
 * Has the shared player sound a file or its chime, and logs the outcome.
 */
#include "tg_gui_ring.hpp"

#include "tg_log.hpp"
#include "tg_notify_player.hpp"

void tg_gui_notify_sound(std::string_view file)
{
    const tg_plain_text<256> path(file);
    const tg_notify_played played = tg_notify_sound.play(path.c_str());
    // Asked after `play`, so that it explains this attempt.
    const std::string_view why = tg_notify_sound.why();
    const bool is_chime = played == tg_notify_played::chime;
    // A file that was named but failed is logged with its reason, even when the chime sounded in
    // its place.
    if (played == tg_notify_played::file)
        tg_gui_log("notify: sound file %.255s", path);
    else if (!path.empty())
        tg_gui_log("notify: sound file %.255s not played (%.48s), %s", path, why,
                   is_chime ? "chime through AHI or Paula" : "no sound device, DisplayBeep");
    else if (is_chime)
        tg_gui_log("notify: chime through AHI or Paula");
    else
        tg_gui_log("notify: no chime (%.64s), DisplayBeep", why.empty() ? "no sound device" : why);
}
