// Sound sources and the listener.
#pragma once

#include <memory>

#include "engine/base/Curve.h"
#include "engine/scene/Component.h"
#include "engine/sound/SoundClip.h"
#include "engine/sound/SoundMixer.h"

namespace engine {

/// Distance attenuation. Logarithmic: half the gain at twice the min distance; Linear: silent at the max
/// distance; Custom: by its curve.
ENGINE_ENUM(SoundRolloff, Logarithmic = 0, Linear = 1, Custom = 2)
ENGINE_ENUM(SoundCurve, CustomRolloff = 0, SpatialBlend = 1, ReverbZoneMix = 2, Spread = 3)

struct Reverb {
    ENGINE_RECORD(Reverb)
    float gain = 0.3f;
    float decay = 1.5f;    // seconds until it has fallen by 60 dB
    float damping = 0.5f;  // how much sooner what is above 5 kHz is gone, 0..0.9
    float delay = 0.02f;   // seconds until the first reflection, up to 0.3
    friend bool operator==(const Reverb&, const Reverb&) = default;
};

/// Everything about a source but its clip: what presets keep and copy.
struct SoundSettings {
    ENGINE_RECORD(SoundSettings)
    std::shared_ptr<SoundGroup> group;
    int priority = 128;        // 0 is the highest, 256 the lowest; decides voice stealing
    float volume = 1;          // 0..1
    float pitch = 1;           // also the speed; above 0
    float pitchVariation = 0;  // each play's pitch differs by up to this share, up or down
    float pan = 0;             // -1 left..1 right, for 2D sounds
    float spatialBlend = 0;    // 0: 2D; 1: 3D, at its object's position
    SoundRolloff rolloff = SoundRolloff::Logarithmic;
    float minDistance = 1, maxDistance = 500;  // metres; full volume up to the first
    float doppler = 1;
    float spread = 0;     // degrees over which it is spread, up to 360
    float reverbMix = 1;  // how much of it the ReverbZone gets
    bool bypassReverbZones = false;
    bool bypassListenerEffects = false;  // what dulls 3D sounds: air, and the ears for those behind
    bool bypassEffects = false;          // both
    // Functions of distance / maxDistance. A curve without keys is ignored in favour of the value above.
    Curve rolloffCurve, spatialBlendCurve, reverbMixCurve, spreadCurve;

    Curve& GetCurve(SoundCurve which);
    const Curve& GetCurve(SoundCurve which) const {
        return const_cast<SoundSettings*>(this)->GetCurve(which);
    }

    /// The distance attenuation, 0..1, without the volume.
    float GainAt(float distance) const;
    float SpatialBlendAt(float distance) const;
    float SpreadAt(float distance) const;
    float ReverbMixAt(float distance) const;  // 0..1
    /// The gain of what is above 5 kHz, 0..1. `behind` is 1 for what is straight behind the listener, and 0 beside him.
    float BrightnessAt(float distance, float behind) const;
};

/// Plays one clip at a time, plus any number of one-shots. Its settings may change while it plays. Sounds run
/// in real time, also while the game is paused, and stop when the object is deactivated.
class SoundSource : public Component, public SoundSettings {
    ENGINE_CLASS(SoundSource)
public:
    ~SoundSource() override;

    std::shared_ptr<SoundClip> clip;  // takes effect at the next Play
    bool loop = false;
    bool playOnEnable = false;

    /// Starts the clip from the beginning; without a clip nothing plays. False when the source is disabled or
    /// its object inactive.
    bool Play();
    void Stop();
    bool IsPlaying() const { return playing; }
    /// Plays a one-shot on top of everything else; false as for Play.
    bool PlayOnce(std::shared_ptr<SoundClip> once, float volumeScale = 1);

    /// Takes over all settings.
    void Use(const SoundSettings& settings) { static_cast<SoundSettings&>(*this) = settings; }

private:
    friend class SoundStage;
    void OnEnable() override;
    void OnDisable() override;

    bool playing = false;
    bool isKnownToStage = false;
    std::uint32_t lastFrame = 0;  // of the stage that followed it
    Vector3 lastPosition;
    float pitchFactor = 1;  // Doppler shift
};

/// The listener, usually on the camera. Of several, the first running one is used; without any, 3D sounds are
/// silent.
class SoundListener : public Component {
    ENGINE_CLASS(SoundListener)
private:
    void OnEnable() override;
    void OnDisable() override;
};

/// How a place reverberates. The listener hears the zone that he is deepest in.
class ReverbZone : public Component {
    ENGINE_CLASS(ReverbZone)
public:
    float minDistance = 10, maxDistance = 15;  // metres; full up to the first, none beyond the second
    Reverb reverb;

private:
    void OnEnable() override;
    void OnDisable() override;
};

}  // namespace engine
