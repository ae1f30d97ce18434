/*
 * Holds what a source, a listener and a reverb zone do themselves; the playing is left to
 * SoundStage. SoundSettings turns a distance into gain, blend, spread, reverb and brightness,
 * which the stage asks for in each frame. Sources hand their clips to the stage, while listeners
 * and zones enter themselves in its lists when enabled and leave them when disabled. The stage
 * keeps plain pointers to these components, so they must sign off before they go away.
 */
#include "engine/sound/SoundSource.h"

#include <algorithm>

#include "engine/scene/World.h"
#include "engine/sound/SoundStage.h"

// A template, because the same fields are registered twice: for the SoundSettings record and for
// SoundSource, which inherits them.
template <class T>
static void AddSettings(engine::Members<T>& members) {
    using engine::SoundSettings;
    members.Field("group", &SoundSettings::group);
    members.Field("priority", &SoundSettings::priority);
    members.Field("volume", &SoundSettings::volume);
    members.Field("pitch", &SoundSettings::pitch);
    members.Field("pitchVariation", &SoundSettings::pitchVariation);
    members.Field("pan", &SoundSettings::pan);
    members.Field("spatialBlend", &SoundSettings::spatialBlend);
    members.Field("rolloff", &SoundSettings::rolloff);
    members.Field("minDistance", &SoundSettings::minDistance);
    members.Field("maxDistance", &SoundSettings::maxDistance);
    members.Field("doppler", &SoundSettings::doppler);
    members.Field("spread", &SoundSettings::spread);
    members.Field("reverbMix", &SoundSettings::reverbMix);
    members.Field("bypassEffects", &SoundSettings::bypassEffects);
    members.Field("bypassListenerEffects", &SoundSettings::bypassListenerEffects);
    members.Field("bypassReverbZones", &SoundSettings::bypassReverbZones);
    members.Field("rolloffCurve", &SoundSettings::rolloffCurve);
    members.Field("spatialBlendCurve", &SoundSettings::spatialBlendCurve);
    members.Field("reverbMixCurve", &SoundSettings::reverbMixCurve);
    members.Field("spreadCurve", &SoundSettings::spreadCurve);
}
ENGINE_MEMBERS(engine::SoundSettings) {
    AddSettings(members);
}
ENGINE_MEMBERS(engine::SoundSource, engine::Component) {
    AddSettings(members);
    members.Field("clip", &SoundSource::clip);
    members.Field("loop", &SoundSource::loop);
    members.Field("playOnEnable", &SoundSource::playOnEnable);
    members.Operation("Play", &SoundSource::Play);
    members.Operation("Stop", &SoundSource::Stop);
}
ENGINE_MEMBERS(engine::SoundListener, engine::Component) {}
ENGINE_MEMBERS(engine::Reverb) {
    members.Field("gain", &Reverb::gain);
    members.Field("decay", &Reverb::decay);
    members.Field("damping", &Reverb::damping);
    members.Field("delay", &Reverb::delay);
}
ENGINE_MEMBERS(engine::ReverbZone, engine::Component) {
    members.Field("minDistance", &ReverbZone::minDistance);
    members.Field("maxDistance", &ReverbZone::maxDistance);
    members.Field("reverb", &ReverbZone::reverb);
}

namespace engine {

// --- Settings

Curve& SoundSettings::GetCurve(SoundCurve which) {
    switch (which) {
        case SoundCurve::CustomRolloff:
            return rolloffCurve;
        case SoundCurve::SpatialBlend:
            return spatialBlendCurve;
        case SoundCurve::ReverbZoneMix:
            return reverbMixCurve;
        case SoundCurve::Spread:
            break;
    }
    return spreadCurve;
}

static float DistanceFraction(float distance, float maxDistance) {
    // Without a positive maxDistance every distance counts as the far end of the curve, which also
    // avoids dividing by zero.
    return maxDistance > 0 ? std::min(distance / maxDistance, 1.0f) : 1;
}

float SoundSettings::GainAt(float distance) const {
    switch (rolloff) {
        case SoundRolloff::Logarithmic: {
            // The floor keeps the gain from being 0 / 0 when minDistance is 0.
            const float nearest = std::max(minDistance, 0.01f);
            // With distances of 1 and 500, a source at 4 metres has a gain of 1/4. Beyond 500 it
            // stays at 1/500 and does not reach silence.
            return nearest / Clamp(distance, nearest, std::max(nearest, maxDistance));
        }
        case SoundRolloff::Linear:
            // An empty or reversed range would divide by zero or turn the slope round, so it
            // becomes a hard edge at minDistance.
            if (maxDistance <= minDistance) return distance <= minDistance ? 1 : 0;
            // From 1 to 5 metres, a source at 2 has a gain of 1 - 1/4 = 0.75.
            return 1 - Clamp((distance - minDistance) / (maxDistance - minDistance), 0, 1);
        case SoundRolloff::Custom:
            break;
    }
    // Custom without keys means full gain at any distance.
    return rolloffCurve.Keys().empty()
               ? 1
               : Clamp(rolloffCurve.At(DistanceFraction(distance, maxDistance)), 0, 1);
}
float SoundSettings::SpatialBlendAt(float distance) const {
    const float blend = spatialBlendCurve.Keys().empty()
                            ? spatialBlend
                            : spatialBlendCurve.At(DistanceFraction(distance, maxDistance));
    return Clamp(blend, 0, 1);
}
float SoundSettings::SpreadAt(float distance) const {
    // The curve gives a share of the full circle, so 0.25 is 90 degrees, while the plain value is
    // already in degrees.
    return spreadCurve.Keys().empty() ? spread
                                      : 360 * spreadCurve.At(DistanceFraction(distance, maxDistance));
}

float SoundSettings::ReverbMixAt(float distance) const {
    if (bypassEffects || bypassReverbZones) return 0;
    return Clamp(reverbMixCurve.Keys().empty() ? reverbMix
                                               : reverbMixCurve.At(DistanceFraction(distance, maxDistance)),
                 0, 1);
}
float SoundSettings::BrightnessAt(float distance, float behind) const {
    if (bypassEffects || bypassListenerEffects) return 1;
    constexpr float kFarAway = 65;  // metres that take 60 % of the treble: more than air does, as in films
    // Stereo has no rear. The outer ears muffle what is behind, and that alone tells it from what is ahead.
    constexpr float kMuffling = 0.85f;
    // At 65 metres ahead this is about 0.37; straight behind at the same distance it is 0.15 of
    // that, about 0.055.
    return std::exp(-distance / kFarAway) * (1 - kMuffling * behind);
}

// --- Source

SoundSource::~SoundSource() {
    // The stage's entries point to this source, so even one-shots must go now. The Exists check
    // comes first, since Current would create a new stage when the old one has ended with its
    // world.
    if (SoundStage::Exists() && isKnownToStage) SoundStage::Current().Stop(*this, true);
}

bool SoundSource::Play() {
    if (!IsRunning()) return false;
    // The stage only adds entries. Without this, the previous run of the clip would play on beside
    // the new one; one-shots are left alone.
    Stop();
    SoundStage::Current().Play(*this, clip, 1, false);
    return true;
}

void SoundSource::Stop() {
    if (playing) SoundStage::Current().Stop(*this, false);
}

// Leaves playing as it is, so IsPlaying does not report one-shots and Stop does not end them.
bool SoundSource::PlayOnce(std::shared_ptr<SoundClip> once, float volumeScale) {
    if (!IsRunning()) return false;
    SoundStage::Current().Play(*this, std::move(once), volumeScale, true);
    return true;
}

void SoundSource::OnEnable() {
    if (playOnEnable) Play();
}
void SoundSource::OnDisable() {
    // Here one-shots end too, unlike in Stop.
    if (isKnownToStage) SoundStage::Current().Stop(*this, true);
}

// --- Listener

void SoundListener::OnEnable() {
    // The stage uses the front of this list, so the listener that was enabled first wins until it
    // is disabled.
    SoundStage::Current().listeners.push_back(this);
}
void SoundListener::OnDisable() {
    if (SoundStage::Exists()) std::erase(SoundStage::Current().listeners, this);
}

void ReverbZone::OnEnable() {
    SoundStage::Current().zones.push_back(this);
}
void ReverbZone::OnDisable() {
    if (SoundStage::Exists()) std::erase(SoundStage::Current().zones, this);
}

}  // namespace engine
