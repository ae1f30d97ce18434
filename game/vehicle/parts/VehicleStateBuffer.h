// The states that a copy of a vehicle has received from its owner, and snapshot interpolation between them.
#pragma once

#include <array>

#include "engine/base/Math.h"

/// What the owner streams of a vehicle.
struct VehicleState {
    /// False for values that no simulation produces. They would overflow in physics, sound and the bots' AI.
    bool IsPlausible() const;

    double timestamp = 0;  // network time
    engine::Vector3 pos, vel;
    engine::Quaternion rot;
    float tRot = 0;  // the turret's yaw, in degrees
    bool isAvailable = false;
};

/// Holds the last second of the stream, in order of arrival. It never allocates.
class VehicleStateBuffer {
public:
    bool IsEmpty() const { return m_TimestampCount == 0; }
    const VehicleState& Newest() const { return m_BufferedState.front(); }
    /// Interpolated between the two states around `time`. There is no extrapolation: outside of the buffered
    /// span it is the oldest or the newest state.
    VehicleState At(double time) const;

    /// It has been out of play for the whole second.
    bool IsLongUnavailable() const;

    /// The copy has stood there until then: it glides on to the next state, and doesn't jump.
    void SetNewestTime(double timestamp) { m_BufferedState.front().timestamp = timestamp; }
    /// Drops the oldest state when the buffer is full.
    void Add(const VehicleState& state);
    void ForgetBufferedStates() { m_TimestampCount = 0; }

private:
    std::array<VehicleState, 20> m_BufferedState;  // newest first
    int m_TimestampCount = 0;
};
