#include "engine/graphics/Xlib.h"

#include <SDL2/SDL.h>
#include <SDL2/SDL_syswm.h>
#include <utility>
#include <vector>

namespace engine {

#ifdef SDL_VIDEO_DRIVER_X11

static bool UsesX11(SDL_Window* window, SDL_SysWMinfo& info) {
    SDL_VERSION(&info.version);
    return SDL_GetWindowWMInfo(window, &info) && info.subsystem == SDL_SYSWM_X11;
}

bool CanCaptureMouse(SDL_Window* window) {
    SDL_SysWMinfo info;
    if (!UsesX11(window, info)) return true;
    Display* const display = info.info.x11.display;
    // Only one program can grab the pointer, so trying to is the test.
    if (XGrabPointer(display, info.info.x11.window, True, 0, GrabModeAsync, GrabModeAsync, None, None,
                     CurrentTime) != GrabSuccess)
        return false;
    XUngrabPointer(display, CurrentTime);
    return true;
}

/// Makes SDL ask the input method. Until then all events wait that have come since, but for those with data of their own, which
/// can't be put back: raw motion and touches.
static void AskInputMethod(Display* display) {
    const auto canWait = [](Display*, XEvent* event, XPointer) -> Bool {
        return event->type != GenericEvent;
    };
    std::vector<XEvent> later;
    for (XEvent event; XCheckIfEvent(display, &event, canWait, nullptr);)
        later.push_back(event);
    SDL_PumpEvents();
    for (; !later.empty(); later.pop_back())
        XPutBackEvent(display, &later.back());
}

int HearInputMethodFirst(void* window, SDL_Event* event) {
    static int presses = 0;  // since the last that SDL reported; the input method keeps the others to itself
    static bool isComposing = false, isAsking = false;
    SDL_SysWMinfo info;
    if (event->type == SDL_SYSWMEVENT && event->syswm.msg->subsystem == SDL_SYSWM_X11)
        presses += event->syswm.msg->msg.x11.event.type == KeyPress;
    if (event->type == SDL_TEXTEDITING) isComposing = *event->edit.text != '\0';
    if (event->type != SDL_KEYDOWN || isAsking) return 1;
    const bool hasNews = std::exchange(presses, 0) > 1 || isComposing;
    if (hasNews && SDL_IsTextInputActive() && UsesX11(static_cast<SDL_Window*>(window), info)) {
        isAsking = true;
        AskInputMethod(info.info.x11.display);
        isAsking = false;
    }
    return 1;
}

#else

bool CanCaptureMouse(SDL_Window*) {
    return true;
}
int HearInputMethodFirst(void*, SDL_Event*) {
    return 1;
}

#endif

}  // namespace engine
