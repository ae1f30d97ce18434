// The audio output device.
#pragma once

#include <future>
#include <memory>

#include "engine/base/Object.h"
#include "engine/sound/Wave.h"

namespace engine {

class Voices;
struct OpenOutput;

ENGINE_ENUM(SoundOutput, Speakers,
            Memory)  // nothing is heard; Record gives it

/// While it exists, the World's sources play through the system's default output, also when that changes. Without
/// an output they play silently for the same duration, until there is one again. The application opens it once.
class SoundDevice : public Object {
public:
    explicit SoundDevice(SoundOutput output = SoundOutput::Speakers);
    ~SoundDevice() override;

    bool IsOpen() const { return voices != nullptr; }
    /// Renders the next seconds in stereo; for SoundOutput::Memory.
    Wave Record(float seconds);

private:
    void OnFrame();
    void OnPause(bool paused);

    std::unique_ptr<Voices> voices;
    std::future<std::unique_ptr<OpenOutput>> opening;  // on a thread of its own, since it may take a while
    double nextTry = 0;
    bool isPaused = false;
};

}  // namespace engine
