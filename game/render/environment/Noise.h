#pragma once

#include "engine/content/Asset.h"

namespace Vequor::Wind {

/// Deterministic noise in -1..1. None of it touches the shared random generator.
namespace Noise {

/// White noise: one value for each seed.
float Simple(int seed);
/// Value noise in cells of size 1.
float GetNoise(engine::Vector2 pos);
/// Fractal Brownian motion: octaves of GetNoise, each at half the amplitude of the one before.
float FBM(engine::Vector2 pos, float frequency, float lacunarity, int octaves);

}  // namespace Noise

/// A value that varies over time.
class NoiseAsset : public engine::Asset {
    ENGINE_CLASS(NoiseAsset)
public:
    ENGINE_NESTED_ENUM(NoiseType, Simple = 0, Fbm = 1)

    /// At the game time.
    float GetValue() const;
    float GetValueByTime(float time) const;
    /// Maps `value` linearly from one range to another.
    static float Remap(float value, float from1, float to1, float from2, float to2);

    NoiseType noiseType = NoiseType::Fbm;
    float frequency = 1, lacunarity = 2;
    int octaves = 4;
    float scale = 1;
    engine::Vector2 remapTo = {-1, 1};
};

}  // namespace Vequor::Wind
