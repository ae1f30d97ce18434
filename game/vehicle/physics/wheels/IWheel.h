#pragma once

#include <span>

#include "engine/base/Math.h"
#include "engine/scene/Component.h"

namespace VQ::Physics {

/// A wheel as the transmission animates it. Wheels show the vehicle's motion; they don't cause it.
class IWheel {
public:
    virtual ~IWheel() = default;
    virtual float Radius() const = 0;
    virtual bool IsOnTheGround() const = 0;
    virtual bool IsDriving() const { return false; }
    virtual bool IsTurning() const { return false; }
    /// Rolls it by the distance that the vehicle travelled in this step.
    virtual void SetTorque(float /*distance*/) {}
    /// Steers it, -1..1.
    virtual void Turn(float /*value*/) {}

protected:
    /// The degrees by which it turns over that distance.
    float RollAngle(float distance) const { return distance / Radius() * engine::kDegrees; }
};

namespace WheelExtensions {
bool AtLeastOneOnTheGround(std::span<IWheel* const> wheels);
/// All-wheel drive; true for no wheels.
bool IsAWD(std::span<IWheel* const> wheels);
void SetTorque(std::span<IWheel* const> wheels, float distance);
void Turn(std::span<IWheel* const> wheels, float value);
}  // namespace WheelExtensions

/// Marks a group of wheels in a template.
class WheelsGroupSetup : public engine::Component {
    ENGINE_CLASS(WheelsGroupSetup)
};

}  // namespace VQ::Physics
