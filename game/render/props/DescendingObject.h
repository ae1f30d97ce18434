#pragma once

#include <memory>

#include "engine/scene/SceneObject.h"

namespace engine {
class Renderer;
class Template;
}  // namespace engine

/// A part that sinks into the ground while a body is in this object's trigger. A descent that has begun is completed.
class DescendingObject : public engine::Component {
    ENGINE_CLASS(DescendingObject)
public:
    bool IsNeedHiding() const { return collisionsCount > 0 || (isHidingStarted && !isHidden); }
    bool IsNeedShowing() const { return collisionsCount <= 0 && isHidden; }

    void OnTriggerEnter(engine::Collider& other) override { collisionsCount += Counts(other); }
    void OnTriggerLeave(engine::Collider& other) override { collisionsCount -= Counts(other); }

protected:
    void OnStart() override;
    void OnFrame() override;

private:
    bool Counts(const engine::Collider& collider) const;
    /// Moves the part one step and returns whether it has arrived.
    bool MovePart(engine::Vector3 target);
    void Sink();

    engine::Handle<engine::Renderer> moveablePart;
    float hidingRatio = 0.7f;                                  // of the part's height
    float hidingSpeed = 3;                                     // m/s
    std::shared_ptr<engine::Template> particleEffectTemplate;  // played once it is down
    engine::Handle<engine::SceneObject> particleEffectPoint;

    engine::Vector3 startPosition, destination;
    engine::Vector3 position;  // kept here, since reading it back from the object would add rounding errors
    int collisionsCount = 0;
    bool isHidingStarted = false, isHidden = false, isEffectPlayed = false;
};
