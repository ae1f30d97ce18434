// The machine's loudspeakers.
#pragma once

#include <memory>

#include "engine/sound/Wave.h"

namespace engine {

class Voices;

ENGINE_ENUM(SoundOutput, Speakers,
            Memory)  // nothing is heard; Record gives it

/// While it exists, the sources of the World are heard through it; without one they play in silence and take the same
/// time. The application opens it once. When the machine has none, or loses it, one line says so and the game goes on.
class SoundDevice {
public:
    explicit SoundDevice(SoundOutput output = SoundOutput::Speakers);
    ~SoundDevice();

    bool IsOpen() const { return voices != nullptr; }
    /// What the next seconds sound like, in stereo; for an output in memory.
    Wave Record(float seconds);

private:
    std::unique_ptr<Voices> voices;
};

}  // namespace engine
