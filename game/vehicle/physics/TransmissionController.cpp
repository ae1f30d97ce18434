/*
 * Turns the tank's speed and steering into wheel animation. Receive reads both from the owner once
 * per step and passes them to Spin and Turn, which hand the results to all wheels found at
 * creation.
 */
#include "game/vehicle/physics/TransmissionController.h"

#include "game/vehicle/TankController.h"
#include "game/vehicle/physics/wheels/IWheel.h"

using namespace engine;
using namespace VQ::Physics;

ENGINE_MEMBERS(TransmissionController, engine::Component) {
    members.Field("inverse", &TransmissionController::inverse);
}

ENGINE_MEMBERS(TransmissionControllerVL, TransmissionController) {}

void TransmissionController::OnCreate() {
    owner = GetObject().Get<TankController>();
    wheels = GetObject().GetAllInChildren<IWheel>();
}

bool TransmissionController::IsAWD() const {
    return WheelExtensions::IsAWD(wheels);
}

void TransmissionController::Receive() {
    const float speed = owner->CurrentSpeed(), steering = owner->XAxisAcceleration();
    // At a standstill the steering value drives the spin, so the wheels still roll when the tank
    // turns on the spot.
    Spin(std::abs(speed) < 1e-6f ? steering : speed);
    Turn(steering);
}

void TransmissionController::Spin(float speed) {
    if (std::abs(speed) < 0.01f) return;
    WheelExtensions::SetTorque(wheels, World::kPhysicsStep * (inverse ? -speed : speed));
}

void TransmissionController::Turn(float value) {
    value = owner->SteeringAsShown(value);
    // From 0 towards 1 the main tank steers 0.5, then 0.75, while another one moves 0.1 per step
    // and arrives after ten.
    currentTurnValue = owner->IsMain()
                           ? Lerp(currentTurnValue, value, STEERING_SMOOTHNESS_RATIO)
                           : MoveTowards(currentTurnValue, value, STEERING_SMOOTHNESS_RATIO_CLONE);
    WheelExtensions::Turn(wheels, currentTurnValue);
}
