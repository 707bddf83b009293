// The functions of SDL and SDL_mixer that sounds need: `mixer.LoadMUS(...)` is Mix_LoadMUS.
#pragma once

#include <SDL.h>
#include <SDL_mixer.h>

#include "host_library.hpp"

namespace host {

// `CALL_OF_SDL(SetHint)` declares a member `SetHint` with the type of SDL_SetHint and fills it
// with what `find` gives for "SDL_SetHint". `decltype` doesn't use the function itself, so the
// program needs the header for the type but isn't linked with the library.
#define CALL_OF_SDL(name) decltype(&::SDL_##name) name = sdl_.find<decltype(&::SDL_##name)>("SDL_" #name)
#define CALL_OF_MIXER(name) decltype(&::Mix_##name) name = mixer_.find<decltype(&::Mix_##name)>("Mix_" #name)

class mixer_library {
    // Both libraries stay above the function pointers: members are initialised in the order of
    // their declaration, and each pointer's initialiser already calls `find` on one of these.
    host_library sdl_{"libSDL2-2.0.so.0"};
    host_library mixer_{"libSDL2_mixer-2.0.so.0"};

public:
    bool is_whole() const { return sdl_.is_whole() && mixer_.is_whole(); }

    CALL_OF_SDL(SetHint);
    CALL_OF_SDL(InitSubSystem);
    CALL_OF_SDL(QuitSubSystem);
    CALL_OF_SDL(TLSCleanup);
    CALL_OF_SDL(BuildAudioCVT);
    CALL_OF_SDL(ConvertAudio);

    CALL_OF_MIXER(OpenAudio);
    CALL_OF_MIXER(CloseAudio);

    CALL_OF_MIXER(LoadMUS);
    CALL_OF_MIXER(FreeMusic);
    CALL_OF_MIXER(PlayMusic);
    CALL_OF_MIXER(HaltMusic);
    CALL_OF_MIXER(PlayingMusic);
    CALL_OF_MIXER(HookMusicFinished);

    CALL_OF_MIXER(QuickLoad_RAW);
    CALL_OF_MIXER(FreeChunk);
    CALL_OF_MIXER(VolumeChunk);
    CALL_OF_MIXER(PlayChannelTimed);
    CALL_OF_MIXER(HaltChannel);
    CALL_OF_MIXER(Playing);
    CALL_OF_MIXER(ChannelFinished);
};

#undef CALL_OF_SDL
#undef CALL_OF_MIXER

}  // namespace host
