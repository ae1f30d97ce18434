#pragma once

#include "game/render/skidmarks/ISkidmarksHittable.h"
#include "game/vehicle/physics/PhysicObject.h"
#include "game/vehicle/physics/wheels/IWheel.h"

namespace engine {
class WheelCollider;
}

namespace VQ::Physics {

/// Makes a visible wheel, and optionally a shock absorber and a joint, follow the WheelCollider on its object.
class PhysicalWheel : public PhysicObject, public IWheel, public ISkidmarksHittable {
    ENGINE_CLASS(PhysicalWheel)
public:
    float Radius() const override;
    bool IsOnTheGround() const override;
    bool IsDriving() const override { return isDriving; }
    bool IsTurning() const override { return isTurning; }
    void SetTorque(float distance) override;
    void Turn(float value) override;

    void Calculate() override;
    void ResetObject() override;

    bool HasSkidmarksPoint() const override { return hasSkidmarksPoint; }
    void SetHasSkidmarksPoint(bool value) override { hasSkidmarksPoint = value; }
    bool TryGetGroundTouchHit(engine::Vector3& hitPoint, engine::Vector3& hitNormal) override;

protected:
    void OnCreate() override;
    void OnDisable() override;

private:
    static constexpr float VISUAL_SMOOTHNESS = 0.5f;  // share of the way to the collider's height, per step

    bool SetUpDamper();
    void StretchDamper();

    engine::Handle<engine::SceneObject> visualTransform, damper, joint;
    bool isDriving = false, isTurning = false;
    float steeringRatio = 22.3f;  // degrees at full lock

    engine::Handle<engine::WheelCollider> wheelCollider;
    engine::Vector3 visualInitialLocalPos, jointInitialPos;
    float lastVisualPosY = 0;
    float angularVelocity = 0;       // degrees still to turn
    engine::Vector3 damperLocalPos;  // its far end
    float damperScalePerUnit = 0;
    bool hasSkidmarksPoint = false;
};

}  // namespace VQ::Physics
