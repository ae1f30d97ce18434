// Internal: what SDL leaves to be asked of the X server directly. On another window system these do nothing.
#pragma once

struct SDL_Window;
union SDL_Event;

namespace engine {

/// False while another program holds the pointer: a menu of the desktop is open, or a title bar is being dragged. SDL would
/// wait for it for seconds, then steer by a mouse that may leave the window.
bool CanCaptureMouse(SDL_Window* window);

/// Watches SDL's events as they are queued, which must include those of the window system: lets what the input method has
/// typed precede the key that ended it. SDL itself asks the input method only after all keys that have come.
int HearInputMethodFirst(void* window, SDL_Event* event);

}  // namespace engine
