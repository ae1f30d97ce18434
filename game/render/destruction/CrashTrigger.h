#pragma once

#include <vector>

#include "engine/scene/Component.h"

class CrashableObjectBase;

/// Breaks destructible scenery, once; then the component removes itself.
class CrashTriggerBase : public engine::Component {
    ENGINE_CLASS(CrashTriggerBase)
public:
    /// Unless `forced`, an impact slower than `minImpactVelocity` does nothing.
    void CallCrash(engine::Vector3 velocity, bool forced);

private:
    float minImpactVelocity = 0;  // m/s
    std::vector<engine::Handle<CrashableObjectBase>> crashableObjects;
    bool triggered = false;
};

/// Fires when anything enters its trigger volume, or hits its solid collider fast enough.
class CrashTriggerCollision : public CrashTriggerBase {
    ENGINE_CLASS(CrashTriggerCollision)
public:
    void OnTriggerEnter(engine::Collider& other) override;
    void OnCollisionEnter(const engine::Collision& collision) override;
};
