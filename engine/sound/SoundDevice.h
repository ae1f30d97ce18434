// The audio output device.
#pragma once

#include <memory>

#include "engine/sound/Wave.h"

namespace engine {

class Voices;

ENGINE_ENUM(SoundOutput, Speakers,
            Memory)  // nothing is heard; Record gives it

/// While it exists, the World's sources play through it; without one they play silently for the same
/// duration. The application opens it once. A missing or lost device is logged once and the game goes on.
class SoundDevice {
public:
    explicit SoundDevice(SoundOutput output = SoundOutput::Speakers);
    ~SoundDevice();

    bool IsOpen() const { return voices != nullptr; }
    /// Renders the next seconds in stereo; for SoundOutput::Memory.
    Wave Record(float seconds);

private:
    std::unique_ptr<Voices> voices;
};

}  // namespace engine
