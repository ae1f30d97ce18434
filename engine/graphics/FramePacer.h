// Internal: the rhythm of frames.
#pragma once

#include <chrono>

struct SDL_Window;

namespace engine {

/// With vertical sync, showing a frame waits for the screen, and so does the game, which is at most one frame ahead. A pause
/// of its own would only repeat a picture now and then. So this one limits what the screen doesn't: a window without vertical
/// sync, a hidden one, or none.
class FramePacer {
public:
    /// `window` is null when nothing is shown.
    explicit FramePacer(SDL_Window* window) : window(window) {}
    /// Returns when the next frame is due. See Graphics::WaitForNextFrame.
    void Wait(int limit);

private:
    /// Each frame stays for so many refreshes of the screen. False without vertical sync.
    bool Synchronize(int refreshes);

    SDL_Window* const window;
    int refreshesPerFrame = 0;
    bool isSynchronized = false;
    std::chrono::steady_clock::time_point due;
};

}  // namespace engine
