#pragma once

#include <memory>

#include "engine/scene/SceneObject.h"

namespace engine {
class Template;
}

/// Spins its first child, the blades, around their x axis.
class FanControl : public engine::Component {
    ENGINE_CLASS(FanControl)
protected:
    void OnStart() override;
    void OnFrame() override;

private:
    float speed = 1;                                           // degrees per second
    std::shared_ptr<engine::Template> particleSystemTemplate;  // what it blows out; optional
    engine::Handle<engine::SceneObject> blades;
};
