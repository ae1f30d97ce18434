#pragma once

#include "engine/base/Enum.h"
#include "game/app/EventInfo.h"

ENGINE_ENUM(EngineState, None = 0, Idle = 1, ForwardAcceleration = 2, BackwardAcceleration = 3, Movement = 4,
            ReverseMovement = 5, ForwardBrake = 6, BackwardBrake = 7)
ENGINE_ENUM(VehicleRotationState, None = 0, Idle = 1, Left = 2, Right = 3)

/// EngineStateChanged
struct EngineEvent {
    int playerId = 0;
    EngineState state = EngineState::None;

    using Payload = EventInfo_II;
    auto Fields() { return std::tie(playerId, state); }
};

/// VehicleRotationStateChanged
struct RotationEvent {
    int playerId = 0;
    VehicleRotationState state = VehicleRotationState::None;

    using Payload = EventInfo_II;
    auto Fields() { return std::tie(playerId, state); }
};

/// Turns a vehicle's smoothed throttle and steering into discrete states for sounds and effects, and announces each
/// change.
class VehicleStateDispatcher {
public:
    static constexpr float DEFAULT_THRESHOLD = 0.01f;

    void Init(int vehiclePlayerId);

    /// `oldValue` is the smoothed axis, `newValue` the input that it moves to by `step`.
    void RegisterMovement(float oldValue, float newValue, float step);
    void RegisterRotation(float oldValue, float newValue);
    /// The same, compared with the value of the previous call.
    void RegisterMovement(float speed);
    void RegisterRotation(float speed);

    void SetEngineState(EngineState state);
    void SetRotationState(VehicleRotationState state);

private:
    int playerId = 0;
    float lastSpeed = 0, lastRotationSpeed = 0;
    EngineState lastEngineState = EngineState::None;
    VehicleRotationState lastRotationState = VehicleRotationState::None;
};
