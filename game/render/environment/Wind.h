// Wind for the vegetation shaders: a map sets it with a Volume, and its WindController publishes it each frame.
#pragma once

#include "engine/graphics/Properties.h"
#include "engine/graphics/Texture.h"
#include "engine/graphics/Volume.h"
#include "game/render/environment/Noise.h"

namespace Vequor::Wind {

using NoiseParameter = engine::VolumeValue<std::shared_ptr<NoiseAsset>>;

/// Angles are in degrees, periods in seconds.
class Wind : public engine::VolumeSettings {
    ENGINE_CLASS(Wind)
public:
    engine::VolumeFloat globalStrength{*this, 1, 0, 3};
    engine::VolumeFloat horizontalDirection{*this, 0, -180, 180};
    engine::VolumeFloat horizontalAmplitude{*this, 45, 0, 90};
    engine::VolumeFloat horizontalSpeed{*this, 1};
    engine::VolumeFloat verticalDirection{*this, 0, -90, 90};
    engine::VolumeFloat verticalAmplitude{*this, 15, 0, 60};
    engine::VolumeFloat verticalSpeed{*this, 2};
    engine::VolumeFloat verticalOffset{*this, 0, -180, 180};
    engine::VolumeValue<std::shared_ptr<engine::Texture>> phaseMap{*this};

    engine::VolumeFloat baseStrength{*this, 0.25f, 0, 3};
    engine::VolumeFloat baseStrengthOffset{*this, 0.2f, 0, 5};
    engine::VolumeFloat baseStrengthVariancePeriod{*this, 6, 0.01f, 20};
    NoiseParameter baseStrengthNoise{*this};
    engine::VolumeFloat basePhaseScale{*this, 1, 0};

    engine::VolumeFloat gustStrength{*this, 3, 0, 10};
    engine::VolumeFloat gustStrengthOffset{*this, 0.2f, 0, 5};
    engine::VolumeFloat gustStrengthVariancePeriod{*this, 4, 0.01f, 10};
    engine::VolumeFloat gustInnerCosScale{*this, 1, 0, 5};
    NoiseParameter gustStrengthNoise{*this};
    engine::VolumeFloat gustPhaseScale{*this, 1, 0};

    engine::VolumeFloat flutterBaseStrength{*this, 0.1f, 0, 2};
    engine::VolumeFloat flutterGustStrength{*this, 0.5f, 0, 2};
    engine::VolumeFloat flutterBaseVariancePeriod{*this, 0.1f, 0.01f, 2};
    engine::VolumeFloat flutterGustVariancePeriod{*this, 0.1f, 0.01f, 2};
};

class WindController : public engine::Component {
    ENGINE_CLASS(WindController)
public:
    /// Writes "_WindPhaseMap" and two matrices, by rows:
    ///
    ///     _BaseWindParams    static direction, time
    ///                        swinging direction, global strength
    ///     _GustWindParams    base: strength, offset, phase scale, period
    ///                        gust: strength, offset, phase scale, period
    ///                        the gust's inner cosine scale
    ///                        flutter: base strength, gust strength, base period, gust period
    static void Publish(const Wind& wind, float time, engine::Properties& globals);

protected:
    void OnFrame() override;
};

}  // namespace Vequor::Wind
