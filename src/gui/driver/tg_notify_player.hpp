// The sound of a ring. Whoever can play sounds sets the player; without one there is only the
// display's beep.
#pragma once

enum class tg_notify_played { file, chime, beep };

struct tg_notify_player {
    // A sound file, or the chime for an empty path. What can't be played becomes the next simpler
    // thing. Doesn't wait.
    tg_notify_played (*play)(const char* path);
    // Ends what has to end: to be called often.
    void (*poll)() = [] {};
    // Why it wasn't what was asked for; empty when it was.
    const char* (*why)() = [] { return ""; };
    // Something for the log, once, or null.
    const char* (*news)() = []() -> const char* { return nullptr; };
    // Before the program ends.
    void (*shutdown)() = [] {};
};
extern tg_notify_player tg_notify_sound;
