// Internal: whether the window system lets the window keep the mouse to itself.
#pragma once

struct SDL_Window;

namespace engine {

/// False while another program holds the pointer: a menu of the desktop is open, or a title bar is being dragged. SDL would
/// wait for it for seconds, then steer by a mouse that may leave the window.
bool CanCaptureMouse(SDL_Window* window);

}  // namespace engine
