/*
 * Compares an old and a new throttle or steering value, picks a discrete state from sign and
 * direction of change, and sends an event when that state differs from the last one. The overloads
 * with one argument remember the previous value and hand both to the others. Init supplies the
 * player id that the events carry.
 */
#include "game/vehicle/VehicleStateDispatcher.h"

#include <cmath>
#include <utility>

#include "game/app/Dispatcher.h"

namespace {

bool AreBothZero(float a, float b) {
    return std::abs(a) < 1e-6f && std::abs(b) < 1e-6f;
}

/// Whether a value that is not negative grows. Negate both for the other direction.
bool Grows(float from, float to) {
    // Negating zero gives -0, which still passes this test, so a start from rest is recognised in
    // both directions.
    return from >= 0 && to > from;
}

}  // namespace

void VehicleStateDispatcher::Init(int vehiclePlayerId) {
    playerId = vehiclePlayerId;
    lastEngineState = EngineState::None;
    lastRotationState = VehicleRotationState::None;
}

void VehicleStateDispatcher::RegisterMovement(float oldValue, float newValue, float step) {
    // With a step of 0.1, going from 0.5 to 1 is ForwardAcceleration, and from 0.95 to 1 it is
    // Movement. A value that no longer changes matches no branch and keeps the last state.
    const bool arrives = std::abs(newValue - oldValue) < step;
    if (AreBothZero(oldValue, newValue))
        SetEngineState(EngineState::Idle);
    else if (Grows(oldValue, newValue))
        SetEngineState(arrives ? EngineState::Movement : EngineState::ForwardAcceleration);
    else if (Grows(-oldValue, -newValue))
        SetEngineState(arrives ? EngineState::ReverseMovement : EngineState::BackwardAcceleration);
    else if (!arrives && Grows(newValue, oldValue))
        SetEngineState(EngineState::ForwardBrake);
    else if (!arrives && Grows(-newValue, -oldValue))
        SetEngineState(EngineState::BackwardBrake);
}

// A value that shrinks towards zero matches no branch, so Right lasts until both values are about
// zero or the left side grows.
void VehicleStateDispatcher::RegisterRotation(float oldValue, float newValue) {
    if (AreBothZero(oldValue, newValue))
        SetRotationState(VehicleRotationState::Idle);
    else if (Grows(oldValue, newValue))
        SetRotationState(VehicleRotationState::Right);
    else if (Grows(-oldValue, -newValue))
        SetRotationState(VehicleRotationState::Left);
}

void VehicleStateDispatcher::RegisterMovement(float speed) {
    RegisterMovement(std::exchange(lastSpeed, speed), speed, DEFAULT_THRESHOLD);
}

void VehicleStateDispatcher::RegisterRotation(float speed) {
    RegisterRotation(std::exchange(lastRotationSpeed, speed), speed);
}

void VehicleStateDispatcher::SetEngineState(EngineState state) {
    if (std::exchange(lastEngineState, state) != state)
        Dispatcher::Send(EventId::EngineStateChanged, EngineEvent{playerId, state});
}

void VehicleStateDispatcher::SetRotationState(VehicleRotationState state) {
    if (std::exchange(lastRotationState, state) != state)
        Dispatcher::Send(EventId::VehicleRotationStateChanged, RotationEvent{playerId, state});
}
