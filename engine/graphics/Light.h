// Directional, point and spot lights.
#pragma once

#include <span>

#include "engine/scene/SceneObject.h"

namespace engine {

ENGINE_ENUM(LightKind, Sun, Point, Spot)

/// The brightest sun (directional light) is the main light and casts shadows; the eight most important other
/// lights are added to it.
class Light : public Component {
    ENGINE_CLASS(Light)
public:
    /// The main light among these; null when there is no sun.
    static const Light* BrightestSun(std::span<const Light* const> lights);

    LightKind kind = LightKind::Point;
    Color color = Color::White();
    float strength = 1;
    float range = 10;       // of point and spot lights
    float angle = 45;       // full cone angle of a spot light
    float softness = 0.3f;  // the penumbra's fraction of the cone
    bool shadows = true;

protected:
    void OnEnable() override;
    void OnDisable() override;
};

}  // namespace engine
