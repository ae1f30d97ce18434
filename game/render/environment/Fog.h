// Distance fog: a map sets it with a Volume, and its FogController applies it each frame.
#pragma once

#include "engine/graphics/Environment.h"
#include "engine/graphics/Keyword.h"
#include "engine/graphics/Volume.h"

namespace Vequor::Fog {

/// What colours the fog: nothing but its colour (Native), or also a cube map sampled by view direction.
ENGINE_ENUM(FogType, None = 0, Native = 1, Cubemap = 2, ReflectionProbes = 3)

using FogTypeParameter = engine::VolumeValue<FogType>;
using FogModeParameter = engine::VolumeValue<engine::FogMode>;

class Fog : public engine::VolumeSettings {
    ENGINE_CLASS(Fog)
public:
    FogTypeParameter type{*this, FogType::Cubemap};
    engine::VolumeValue<engine::Color> color{*this};
    FogModeParameter mode{*this, engine::FogMode::ExponentialSquared};
    engine::VolumeValue<engine::Vector2> linearStartEnd{*this, {10, 100}};
    engine::VolumeFloat density{*this, 0.002f, 0, 0.1f};
    engine::VolumeValue<std::shared_ptr<engine::Texture>> cubemap{*this};  // the sky's reflection when null
    engine::VolumeFloat mipsSpreadLinear{*this, 1, 0, 5};
    engine::VolumeFloat mipsSpreadExp{*this, 0.2f, 0.01f, 2};
};

class FogController : public engine::Component {
    ENGINE_CLASS(FogController)
public:
    /// Writes the fog into the environment, the global shader values and the global keywords.
    static void SetupGPUData(const Fog& fog);
    static void SetShaderKeyword(engine::Keyword key, bool enable);

protected:
    void OnEnable() override;
    void OnFrame() override;
    void OnDisable() override;
};

}  // namespace Vequor::Fog
