// The device's hardware voices. Internal to engine/sound.
#pragma once

#include <array>
#include <condition_variable>
#include <memory>
#include <mutex>
#include <thread>
#include <vector>

#include "engine/base/Math.h"
#include "engine/sound/SoundClip.h"
#include "engine/sound/SoundDevice.h"
#include "engine/sound/SoundSource.h"

namespace engine {

struct VoiceSettings {
    bool loop = false;
    float gain = 1, pitch = 1;
    bool isSpatial = false;
    Vector3 direction = {0, 0, 1};  // from the listener: right, up, ahead
    float pan = 0;                  // for 2D sounds
    float spread = 0;               // degrees
    float brightness = 1;           // the gain above 5 kHz
    float reverb = 0;               // the gain of its reverberation
    friend bool operator==(const VoiceSettings&, const VoiceSettings&) = default;
};

/// The system's default output, or memory. Any thread may open one.
struct OpenOutput {
    /// Null when there is none.
    static std::unique_ptr<OpenOutput> Try(SoundOutput kind);
    ~OpenOutput();

    SoundOutput kind;
    void* device;
    void* context;
};

/// Called from the main thread. Long clips are decoded on a streaming thread, so that music goes on while the
/// game loads.
class Voices {
public:
    static constexpr int kCount = 32;

    /// Throws when others are open.
    explicit Voices(std::unique_ptr<OpenOutput> output);
    ~Voices();
    /// The open ones; null for none.
    static Voices* Current();

    void Start(int voice, const std::shared_ptr<SoundClip>& clip, double seconds,
               const VoiceSettings& settings);
    void Set(int voice, const VoiceSettings& settings);
    /// Fades out quickly, since an abrupt stop clicks; the voice can start another clip immediately.
    void Stop(int voice);
    /// Whether it has played its clip to the end.
    bool HasEnded(int voice);

    void SetReverb(const Reverb& reverb);

    /// Holds everything, while the application is in the background.
    void Pause(bool paused);
    /// Call once a frame. Abandons an output that has vanished.
    void Update(double now);
    /// From now on these voices are silent, and not Current any more.
    void Abandon();
    void Record(std::span<float> stereo);

private:
    struct Stream;
    struct Voice {
        unsigned source = 0;
        VoiceSettings settings;
        std::shared_ptr<SoundClip> clip;
        std::unique_ptr<Stream> stream;
    };
    /// What was stopped and is not silent yet.
    struct Fading {
        unsigned source;
        std::shared_ptr<SoundClip> clip;  // keeps what the source reads, as does the stream
        std::unique_ptr<Stream> stream;
        double since = -1;  // the first frame that saw it
    };
    void Apply(unsigned source, const VoiceSettings& settings, const ClipData& clip) const;
    void EndOldestFading();
    unsigned BufferOf(const SoundClip& clip);
    /// The caller holds `streamsMutex`.
    void FeedStreams();
    void Feed(Voice& voice);
    void RunFeeder();

    const std::unique_ptr<OpenOutput> output;
    std::array<Voice, kCount> voices;
    std::vector<Fading> fading;                                 // the oldest first
    std::vector<unsigned> spareSources;                         // as many as voices, with those that fade
    std::shared_ptr<bool> open = std::make_shared<bool>(true);  // for the buffers that clips keep

    unsigned filter = 0;  // only passes parameters: each source copies them
    unsigned reverbEffect = 0, reverbSlot = 0;
    Reverb reverb = {.gain = -1};  // what the effect is set to; at first nothing valid

    std::mutex streamsMutex;
    std::condition_variable wake;
    bool ending = false;
    std::thread feeder;
};

}  // namespace engine
