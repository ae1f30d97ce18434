/*
 * Produces repeatable noise from seeds and positions, and lets an asset turn it into a value over
 * time. NoiseAsset takes a time, gets noise from FBM or Simple, scales it and remaps it to its
 * output range.
 */
#include "game/render/environment/Noise.h"

#include "engine/base/Random.h"
#include "engine/scene/World.h"

using namespace engine;

ENGINE_MEMBERS(Vequor::Wind::NoiseAsset, engine::Asset) {
    members.Field("noiseType", &NoiseAsset::noiseType);
    members.Field("frequency", &NoiseAsset::frequency);
    members.Field("lacunarity", &NoiseAsset::lacunarity);
    members.Field("octaves", &NoiseAsset::octaves);
    members.Field("scale", &NoiseAsset::scale);
    members.Field("remapTo", &NoiseAsset::remapTo);
}

namespace Vequor::Wind {

float Noise::Simple(int seed) {
    return static_cast<float>(Random(static_cast<std::uint64_t>(seed)).Fraction()) * 2 - 1;
}

float Noise::GetNoise(Vector2 pos) {
    const auto fade = [](float coordinate) { return SmoothStep(coordinate - std::floor(coordinate)); };
    // Along x, a cell ends on the seed with which the next one begins, so the noise has no jump
    // there. With y at 0, as NoiseAsset uses it, the second pair has no weight.
    const int seed = TruncateToInt(std::floor(pos.x));
    const float u = fade(pos.x);
    return Lerp(Lerp(Simple(seed), Simple(seed + 1), u), Lerp(Simple(seed + 2), Simple(seed + 3), u),
                fade(pos.y));
}

float Noise::FBM(Vector2 pos, float frequency, float lacunarity, int octaves) {
    // The norm starts at 1, so zero octaves give 0 without dividing by zero. With 4 octaves the
    // amplitudes add up to 1.875 and the norm to 1.9375, which keeps the result inside -1..1.
    float amplitude = 1, sum = 0, norm = 1;
    for (int octave = 0; octave < octaves; ++octave) {
        sum += amplitude * GetNoise(pos * frequency);
        amplitude *= 0.5f;
        frequency *= lacunarity;
        norm += amplitude;
    }
    return sum / norm;
}

float NoiseAsset::GetValue() const {
    return GetValueByTime(static_cast<float>(World::Current().Time()));
}

float NoiseAsset::GetValueByTime(float time) const {
    // Simple noise takes a new seed every hundredth of a second: time 1.234 gives seed 123.
    const float noise = noiseType == NoiseType::Fbm ? Noise::FBM({time, 0}, frequency, lacunarity, octaves)
                                                    : Noise::Simple(RoundToInt(time * 100));
    return Remap(noise * scale, -1, 1, remapTo.x, remapTo.y);
}

// Nothing is clamped, so a scale above 1 can leave the target range. The source range must not be
// empty. Mapping 0 from -1..1 to 2..6 gives 4.
float NoiseAsset::Remap(float value, float from1, float to1, float from2, float to2) {
    return from2 + (value - from1) / (to1 - from1) * (to2 - from2);
}

}  // namespace Vequor::Wind
