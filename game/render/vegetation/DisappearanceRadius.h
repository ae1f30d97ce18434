#pragma once

#include "engine/scene/Component.h"

namespace Vequor::Vegetation {

/// Hands a radius to the material of the renderer on its object, as "_Scale": the distance from the camera within
/// which the vegetation shader dissolves a crown. The renderer is then not instanced, so it is for single large plants.
class DisappearanceRadius : public engine::Component {
    ENGINE_CLASS(DisappearanceRadius)
public:
    /// `radius` times the sum of the world scale's components.
    float Radius() const;
    /// Hands over 0 while the component is disabled.
    void SetRadius();

protected:
    void OnEnable() override { SetRadius(); }

private:
    float radius = 5;
};

}  // namespace Vequor::Vegetation
