/*
 * Passes one question or command on to a whole set of wheels through the IWheel interface, so that
 * callers needn't know the concrete kinds.
 */
#include "game/vehicle/physics/wheels/IWheel.h"

#include <algorithm>

ENGINE_MEMBERS(VQ::Physics::WheelsGroupSetup, engine::Component) {}

namespace VQ::Physics::WheelExtensions {

// Stops at the first wheel that touches, and returns false for no wheels.
bool AtLeastOneOnTheGround(std::span<IWheel* const> wheels) {
    return std::ranges::any_of(wheels, &IWheel::IsOnTheGround);
}

bool IsAWD(std::span<IWheel* const> wheels) {
    return std::ranges::all_of(wheels, &IWheel::IsDriving);
}

void SetTorque(std::span<IWheel* const> wheels, float distance) {
    for (IWheel* wheel : wheels)
        wheel->SetTorque(distance);
}

void Turn(std::span<IWheel* const> wheels, float value) {
    for (IWheel* wheel : wheels)
        wheel->Turn(value);
}

}  // namespace VQ::Physics::WheelExtensions
