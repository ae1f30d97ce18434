// The owner streams a vehicle's state; its copies play it back by snapshot interpolation, without extrapolation.
#include <algorithm>

#include "engine/base/Log.h"
#include "engine/physics/RigidBody.h"
#include "engine/rooms/RoomClient.h"
#include "game/vehicle/VehicleController.h"
#include "game/vehicle/turret/ITurretController.h"

using namespace engine;

void VehicleController::OnRealtimeSerializeView(StateStream& stream, const MessageInfo& info) {
    if (!stream.IsWriting()) {
        if (!IsMine()) ReadState(stream, info.time);
        return;
    }
    if (!IsMine()) return;
    stream.Write(GetObject().Position());
    stream.Write(GetObject().Rotation());
    stream.Write(rb->Velocity());
    stream.Write(isAvailable);
    if (turretController) stream.Write(turretController->RotationAngle());
}

void VehicleController::ReadState(StateStream& stream, double timestamp) {
    State state;
    state.timestamp = timestamp;
    state.pos = stream.Read<Vector3>();
    state.rot = Normalized(stream.Read<Quaternion>());
    state.vel = stream.Read<Vector3>();
    state.isAvailable = stream.Read<bool>();
    if (turretController) state.tRot = stream.Read<float>();

    if (m_TimestampCount > 0 && timestamp < m_BufferedState[0].timestamp) LogInfo("State inconsistent");
    std::shift_right(m_BufferedState.begin(), m_BufferedState.end(), 1);
    m_BufferedState[0] = state;
    m_TimestampCount = std::min(m_TimestampCount + 1, static_cast<int>(m_BufferedState.size()));
    correctVelocity = state.vel;
}

void VehicleController::MoveClone() {
    if (m_TimestampCount == 0) return;
    State shown = m_BufferedState[0];
    const bool respawned = IsRespawned();
    if (!isLockedAvailability) SetIsAvailable(shown.isAvailable);
    // Else it would slide from where it died to its spawn point.
    if (respawned) ForgetBufferedStates();

    if (respawned || IsExploded()) {
        shown.tRot = 0;
    } else {
        shown = StateAt(RoomClient::Current().NetworkTime() - interpolationBackTime);
        rb->SetVelocity(shown.vel);
    }
    GetObject().SetPose(shown.pos, shown.rot);
    if (turretController) turretController->SetRotationAngle(shown.tRot);
}

VehicleController::State VehicleController::StateAt(double time) const {
    constexpr double kMinSpan = 0.0001;
    int index = 0;
    while (index < m_TimestampCount - 1 && m_BufferedState[index].timestamp > time)
        ++index;
    const State& older = m_BufferedState[index];
    const State& newer = m_BufferedState[std::max(index - 1, 0)];
    const double span = newer.timestamp - older.timestamp;
    const float weight = span > kMinSpan ? static_cast<float>((time - older.timestamp) / span) : 0;
    return {.timestamp = time,
            .pos = Lerp(older.pos, newer.pos, weight),
            .vel = Lerp(older.vel, newer.vel, weight),
            .rot = Slerp(older.rot, newer.rot, weight),
            .tRot = LerpAngle(older.tRot, newer.tRot, weight),
            .isAvailable = older.isAvailable};
}
