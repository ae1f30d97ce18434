// The owner streams a vehicle's state; its copies play it back with a delay that covers latency and packet loss.
#include "engine/base/Log.h"
#include "engine/physics/RigidBody.h"
#include "engine/rooms/RoomClient.h"
#include "game/vehicle/VehicleController.h"
#include "game/vehicle/turret/ITurretController.h"

using namespace engine;

namespace {

constexpr double interpolationBackTime = 0.6;  // seconds that a copy is shown behind the network time

}  // namespace

void VehicleController::OnRealtimeSerializeView(StateStream& stream, const MessageInfo& info) {
    if (stream.IsWriting() && IsMine()) WriteState(stream);
    if (stream.IsWriting() || IsMine()) return;
    try {
        receivedStates.Add(ReadState(stream, info.time));
        correctVelocity = receivedStates.Newest().vel;
    } catch (const Error& error) {
        // Logged once: there are 20 states a second.
        if (!std::exchange(hasDroppedState, true))
            LogWarning("A state of vehicle {0} is dropped: {1}", data.playerId, error.what());
    }
}

void VehicleController::WriteState(StateStream& stream) const {
    stream.Write(GetObject().Position());
    stream.Write(GetObject().Rotation());
    stream.Write(rb->Velocity());
    stream.Write(isAvailable);
    if (turretController) stream.Write(turretController->RotationAngle());
}

VehicleController::State VehicleController::ReadState(StateStream& stream, double timestamp) const {
    State state;
    state.timestamp = timestamp;
    state.pos = stream.Read<Vector3>();
    state.rot = stream.Read<Quaternion>();
    state.vel = stream.Read<Vector3>();
    state.isAvailable = stream.Read<bool>();
    if (turretController) state.tRot = stream.Read<float>();
    if (!state.IsPlausible()) throw Error("its values are out of range");
    state.rot = Normalized(state.rot);
    return state;
}

void VehicleController::MoveClone() {
    if (receivedStates.IsEmpty()) return;
    State shown = receivedStates.Newest();
    const bool respawned = IsRespawned();
    if (!isLockedAvailability) SetIsAvailable(shown.isAvailable);
    // Else it would slide from where it died to its spawn point.
    if (respawned) receivedStates.ForgetBufferedStates();

    if (respawned || IsExploded()) {
        shown.tRot = 0;
    } else {
        shown = receivedStates.At(RoomClient::Current().NetworkTime() - interpolationBackTime);
        rb->SetVelocity(shown.vel);
    }
    GetObject().SetPose(shown.pos, shown.rot);
    if (turretController) turretController->SetRotationAngle(shown.tRot);
}
