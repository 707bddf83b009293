// The functions of SDL that the display calls: `sdl.CreateWindow(...)` is SDL_CreateWindow.
#pragma once

#include <SDL.h>
#include <SDL_syswm.h>

#include "host_library.hpp"

namespace host {

// decltype only reads the type from SDL's header, so nothing here has to be linked with SDL.
// CALL_OF_SDL(GetHint) makes a pointer GetHint of the type of &SDL_GetHint, looked up as
// "SDL_GetHint".
#define CALL_OF_SDL(name) decltype(&::SDL_##name) name = library_.find<decltype(&::SDL_##name)>("SDL_" #name)

class sdl_library {
    // Must stay the first member: members are initialised in the order they are declared, and each
    // pointer below is looked up through it.
    host_library library_{"libSDL2-2.0.so.0"};

public:
    // sdl_display::start asks this before its first call through a pointer.
    bool is_whole() const { return library_.is_whole(); }

    CALL_OF_SDL(GetHint);
    CALL_OF_SDL(SetHint);
    CALL_OF_SDL(SetHintWithPriority);
    CALL_OF_SDL(InitSubSystem);
    CALL_OF_SDL(EventState);
    CALL_OF_SDL(PollEvent);
    CALL_OF_SDL(PumpEvents);
    CALL_OF_SDL(GetDesktopDisplayMode);
    CALL_OF_SDL(GetNumVideoDisplays);
    CALL_OF_SDL(GetDisplayUsableBounds);

    CALL_OF_SDL(CreateWindow);
    CALL_OF_SDL(DestroyWindow);
    CALL_OF_SDL(GetKeyboardFocus);
    CALL_OF_SDL(GetGlobalMouseState);
    CALL_OF_SDL(GetWindowFromID);
    CALL_OF_SDL(GetWindowID);
    CALL_OF_SDL(GetWindowData);
    CALL_OF_SDL(SetWindowData);
    CALL_OF_SDL(GetWindowWMInfo);
    CALL_OF_SDL(GetWindowFlags);
    CALL_OF_SDL(GetWindowSize);
    CALL_OF_SDL(GetWindowPosition);
    CALL_OF_SDL(GetWindowBordersSize);
    CALL_OF_SDL(SetWindowPosition);
    CALL_OF_SDL(SetWindowMinimumSize);
    CALL_OF_SDL(SetWindowTitle);
    CALL_OF_SDL(ShowWindow);
    CALL_OF_SDL(RaiseWindow);
    // A resize makes the old surface invalid, so sdl_frame::show asks for it each time.
    CALL_OF_SDL(GetWindowSurface);
    CALL_OF_SDL(UpdateWindowSurfaceRects);
    CALL_OF_SDL(ConvertPixels);

    CALL_OF_SDL(GetClipboardText);
    CALL_OF_SDL(SetClipboardText);
    // For memory that SDL allocated, such as clipboard text and dropped file names.
    CALL_OF_SDL(free);
};

#undef CALL_OF_SDL

}  // namespace host
