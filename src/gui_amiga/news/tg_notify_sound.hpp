// Plays the sound of a ring while the program goes on: a sound file through datatypes, or the
// chime through ahi.device, at most one of each.
#pragma once

#include "tg_notify_player.hpp"

// What the members of `tg_notify_player` say.
tg_notify_played tg_notify_sound_play(const char* path);
void tg_notify_sound_poll();
const char* tg_notify_sound_why();
const char* tg_notify_sound_news();
// Takes up to a second when the sound device keeps the chime.
void tg_notify_sound_shutdown();
