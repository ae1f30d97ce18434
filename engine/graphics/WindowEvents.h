// Internal: what happens to the window, told to the devices and to the world.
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
    void ApplyWindowRequests();
    void WriteClipboard();
    void ReadClipboard();
    /// From the window's units and upper left corner.
    Vector2 ToScreen(float x, float y) const;

    Graphics& graphics;
    SDL_Window* window;
    WindowRequests shown;
    std::string clipboard;  // as the system has it from us
};

}  // namespace engine
