// Where sounds come from, and who hears them.
#pragma once

#include <memory>

#include "engine/base/Curve.h"
#include "engine/scene/Component.h"
#include "engine/sound/SoundClip.h"
#include "engine/sound/SoundMixer.h"

namespace engine {

/// How a sound fades with the distance. Logarithmic: as in the open air, half as loud at twice the least distance;
/// Linear: silent at the greatest; Custom: by its curve.
ENGINE_ENUM(SoundRolloff, Logarithmic = 0, Linear = 1, Custom = 2)
ENGINE_ENUM(SoundCurve, CustomRolloff = 0, SpatialBlend = 1, ReverbZoneMix = 2, Spread = 3)

/// Everything about a source but its clip: what presets keep and copy.
struct SoundSettings {
    ENGINE_RECORD(SoundSettings)
    std::shared_ptr<SoundGroup> group;
    int priority = 128;      // 0 is the most important, 256 the least; when too much sounds at once
    float volume = 1;        // 0..1
    float pitch = 1;         // also the speed; above 0
    float pan = 0;           // -1 left..1 right, of what does not come from a place
    float spatialBlend = 0;  // 0: the same everywhere; 1: from the place of its object
    SoundRolloff rolloff = SoundRolloff::Logarithmic;
    float minDistance = 1, maxDistance = 500;  // metres; full volume up to the first
    float doppler = 1;
    float spread = 0;  // degrees over which it is spread, up to 360
    // No scene has zones of reverb, nor effects for all: these are kept for whoever copies them.
    float reverbMix = 1;
    bool bypassEffects = false, bypassListenerEffects = false, bypassReverbZones = false;
    // Over the distance as a part of the greatest one. One without keys does not count: the value above does.
    Curve rolloffCurve, spatialBlendCurve, reverbMixCurve, spreadCurve;

    Curve& GetCurve(SoundCurve which);
    const Curve& GetCurve(SoundCurve which) const {
        return const_cast<SoundSettings*>(this)->GetCurve(which);
    }

    /// What is heard from that far away, of 1, without the volume.
    float GainAt(float distance) const;
    float SpatialBlendAt(float distance) const;
    float SpreadAt(float distance) const;
};

/// Plays one clip at a time, and any number of others once. Its settings may change while it plays. Sounds go on in
/// real time while the game's clock stands still, and end when the object is switched off.
class SoundSource : public Component, public SoundSettings {
    ENGINE_CLASS(SoundSource)
public:
    ~SoundSource() override;

    std::shared_ptr<SoundClip> clip;  // counts from the next Play
    bool loop = false;
    bool playOnEnable = false;

    /// Starts the clip from its beginning; without one there is just silence. False when it can't: the source is
    /// switched off, or its object is.
    bool Play();
    void Stop();
    bool IsPlaying() const { return playing; }
    /// Once, beside everything else that it plays; false as for Play.
    bool PlayOnce(std::shared_ptr<SoundClip> once, float volumeScale = 1);

    /// Once, at a place in the active scene, on an object that then goes.
    static SoundSource& PlayAt(std::shared_ptr<SoundClip> clip, Vector3 position,
                               const SoundSettings& settings);

    /// Takes over all settings.
    void Use(const SoundSettings& settings) { static_cast<SoundSettings&>(*this) = settings; }

private:
    friend class SoundStage;
    void OnEnable() override;
    void OnDisable() override;

    bool playing = false;
    bool known = false;           // to the stage
    std::uint32_t lastFrame = 0;  // of the stage that followed it
    Vector3 lastPosition;
    float pitchFactor = 1;  // by its movement
};

/// The ears, usually on the camera. Of several the first one that runs hears; without any, sounds that come from a
/// place are silent.
class SoundListener : public Component {
    ENGINE_CLASS(SoundListener)
private:
    void OnEnable() override;
    void OnDisable() override;
};

}  // namespace engine
