// Internal: forwards window events to the input devices and the world.
#pragma once

#include "engine/input/Devices.h"

struct SDL_Window;
union SDL_Event;

namespace engine {

class Graphics;

class WindowEvents {
public:
    WindowEvents(Graphics& graphics, SDL_Window* window);
    ~WindowEvents();

private:
    void Collect();
    void Report(const SDL_Event& event);
    void ReportLayout();
    void ReportWindow(const SDL_Event& event);
    void ApplyWindowRequests();
    /// Locks or frees the cursor as requested. Tries again in each frame while the window system refuses.
    void CaptureMouse(bool hasFocus);
    void WriteClipboard();
    void ReadClipboard();
    /// Converts from window units with their origin at the upper left.
    Vector2 ToScreen(float x, float y) const;

    Graphics& graphics;
    SDL_Window* window;
    WindowRequests shown;
};

}  // namespace engine
