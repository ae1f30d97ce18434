#include "engine/graphics/MouseCapture.h"

#include <SDL2/SDL.h>
#include <SDL2/SDL_syswm.h>

namespace engine {

bool CanCaptureMouse(SDL_Window* window) {
#ifdef SDL_VIDEO_DRIVER_X11
    SDL_SysWMinfo info;
    SDL_VERSION(&info.version);
    if (SDL_GetWindowWMInfo(window, &info) && info.subsystem == SDL_SYSWM_X11) {
        Display* const display = info.info.x11.display;
        // Only one program can grab the pointer, so trying to is the test.
        if (XGrabPointer(display, info.info.x11.window, True, 0, GrabModeAsync, GrabModeAsync, None, None,
                         CurrentTime) != GrabSuccess)
            return false;
        XUngrabPointer(display, CurrentTime);
    }
#endif
    return true;
}

}  // namespace engine
