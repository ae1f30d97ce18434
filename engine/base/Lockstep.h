// For reproducible runs: the frame in which background work ends doesn't depend on the machine's load.
#pragma once

#include <atomic>

namespace engine {

/// While one exists, worker jobs run on the thread that submits them, the loading of assets and the compilation of shaders
/// have no time budget, and web requests are held back until WaitForWeb, which carries them out one after the other.
class Lockstep {
public:
    Lockstep() { ++count; }
    ~Lockstep() { --count; }
    Lockstep(const Lockstep&) = delete;

    static bool IsOn() { return count > 0; }

private:
    inline static std::atomic<int> count = 0;
};

}  // namespace engine
