#pragma once

#include <span>

#include "engine/scene/Component.h"

namespace VQ::Physics {

/// A moving part of a tank: a wheel, a track, a spring. The tank drives all that stand under its body and suspension.
class IPhysicObject {
public:
    virtual ~IPhysicObject() = default;
    /// In a physics step, at most once per frame.
    virtual void Calculate() = 0;
    /// Every frame.
    virtual void UpdateView(float deltaTime) = 0;
    /// When it is enabled, and at each respawn.
    virtual void ResetObject() = 0;
};

class PhysicObject : public engine::Component, public IPhysicObject {
    ENGINE_CLASS(PhysicObject)
public:
    void UpdateView(float) override {}
    void ResetObject() override {}

protected:
    void OnEnable() override { ResetObject(); }
};

namespace PhysicObjectExtensions {
void CalcAll(std::span<IPhysicObject* const> objects);
void UpdateAll(std::span<IPhysicObject* const> objects, float deltaTime);
void ResetAll(std::span<IPhysicObject* const> objects);
}  // namespace PhysicObjectExtensions

}  // namespace VQ::Physics
