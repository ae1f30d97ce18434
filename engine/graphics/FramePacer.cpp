/*
 * Holds the game to a frame rate, leaving the timing to vertical sync where it works and sleeping
 * only as a backstop.
 */
#include "engine/graphics/FramePacer.h"

#include <SDL2/SDL.h>
#include <algorithm>
#include <cmath>
#include <thread>

#include "engine/graphics/RenderThread.h"

namespace engine {
namespace {

constexpr int kUsualRate = 60;  // frames a second

int RefreshRate(SDL_Window* window) {
    SDL_DisplayMode mode{};
    if (window) SDL_GetCurrentDisplayMode(SDL_GetWindowDisplayIndex(window), &mode);
    return mode.refresh_rate > 0 ? mode.refresh_rate : kUsualRate;
}

}  // namespace

bool FramePacer::Synchronize(int refreshes) {
    // Changing the interval stalls for the render thread, so it is done only when the count
    // differs. The initial 0 makes the first call go through.
    if (window && refreshesPerFrame != refreshes)
        RunAndWait([&] { isSynchronized = SDL_GL_SetSwapInterval(refreshes) == 0; });
    refreshesPerFrame = refreshes;
    return isSynchronized;
}

void FramePacer::Wait(int limit) {
    using namespace std::chrono;
    const int screen = RefreshRate(window);
    const int refreshes = limit > 0 ? std::max(1, static_cast<int>(std::lround(double(screen) / limit))) : 1;
    // Some drivers accept vertical sync and ignore it; a real screen is never a tenth too fast.
    const double rate = Synchronize(refreshes) ? 1.1 * screen / refreshes : limit > 0 ? limit : kUsualRate;
    const auto interval = duration_cast<steady_clock::duration>(duration<double>(1 / rate));
    // After a stall `due` is at most one interval late, which prevents a burst of catch-up frames.
    due = std::max(due + interval, steady_clock::now() - interval);
    std::this_thread::sleep_until(due);
}

}  // namespace engine
