// Internal: frame pacing.
#pragma once

#include <chrono>

struct SDL_Window;

namespace engine {

/// With vertical sync the screen sets the frame rate: showing a frame waits for it, and the game is at most one frame ahead.
/// Sleeping as well would make frames miss a refresh now and then. So this only limits what the screen doesn't: a window
/// without vertical sync, a hidden one, or none.
class FramePacer {
public:
    /// `window` is null when nothing is shown.
    explicit FramePacer(SDL_Window* window) : window(window) {}
    /// Returns when the next frame is due. See Graphics::WaitForNextFrame.
    void Wait(int limit);

private:
    /// Shows each frame for so many refreshes of the screen. False without vertical sync.
    bool Synchronize(int refreshes);

    SDL_Window* const window;
    int refreshesPerFrame = 0;
    bool isSynchronized = false;
    std::chrono::steady_clock::time_point due;
};

}  // namespace engine
