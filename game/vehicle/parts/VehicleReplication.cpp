/*
 * Sends the owner's movement through a state stream and plays it back on the copies with a delay.
 * Serialize handles both directions: it writes on the owner and fills `receivedStates` elsewhere,
 * from where MoveClone poses the vehicle. When the owner changes, TakeOver plays the buffer out on
 * the new one, and HandOver starts a buffer on the old one. Restart drops what belongs to an
 * earlier life.
 */
#include "game/vehicle/parts/VehicleReplication.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/physics/RigidBody.h"
#include "engine/rooms/RoomClient.h"
#include "game/vehicle/VehicleController.h"
#include "game/vehicle/turret/ITurretController.h"

using namespace engine;

namespace {

// At 20 states a second this spans about 12 of them, so a few late ones leave no hole. At network
// time 100 a copy shows 99.4.
constexpr double interpolationBackTime = 0.6;  // seconds that a copy is shown behind the network time

}  // namespace

void VehicleReplication::Serialize(StateStream& stream, const MessageInfo& info) {
    // A new owner stays silent until TakeOver has emptied the buffer, since until then it still
    // replays its predecessor's movement.
    if (stream.IsWriting() && vehicle.IsMine() && receivedStates.IsEmpty()) WriteState(stream);
    if (stream.IsWriting() || vehicle.IsMine() || info.time < restartedAt) return;
    // Example: handed over at 50, first new state at 53. The standing state is moved to 52.4, the
    // moment being shown, so the copy sets off from there. Left at 50, it would already be 80% of
    // the way to the new state.
    try {
        // Until now it has stood where its former owner left it.
        if (std::exchange(isHandedOver, false))
            receivedStates.SetNewestTime(RoomClient::Current().NetworkTime() - interpolationBackTime);
        // Capped at the present, so no state lies in the future and TakeOver waits no longer than
        // the delay.
        receivedStates.Add(ReadState(stream, std::min(info.time, RoomClient::Current().NetworkTime())));
        correctVelocity = receivedStates.Newest().vel;
    } catch (const Error& error) {
        // Logged once: there are 20 states a second.
        if (!std::exchange(hasDroppedState, true))
            LogWarning("A state of vehicle {0} is dropped: {1}", vehicle.PlayerId(), error.what());
    }
}

// Order and types must match ReadState, and both sides must agree on whether there is a turret, as
// the stream has no field to tell.
void VehicleReplication::WriteState(StateStream& stream) const {
    stream.Write(vehicle.GetObject().Position());
    stream.Write(vehicle.GetObject().Rotation());
    stream.Write(vehicle.Rb().Velocity());
    stream.Write(vehicle.IsAvailable());
    if (ITurretController* turret = vehicle.TurretController()) stream.Write(turret->RotationAngle());
}

VehicleState VehicleReplication::ReadState(StateStream& stream, double timestamp) const {
    VehicleState state;
    state.timestamp = timestamp;
    state.pos = stream.Read<Vector3>();
    state.rot = stream.Read<Quaternion>();
    state.vel = stream.Read<Vector3>();
    state.isAvailable = stream.Read<bool>();
    if (vehicle.TurretController()) state.tRot = stream.Read<float>();
    if (!state.IsPlausible()) throw Error("its values are out of range");
    state.rot = Normalized(state.rot);
    return state;
}

void VehicleReplication::MoveClone() {
    if (receivedStates.IsEmpty()) return;
    VehicleState shown = receivedStates.At(RoomClient::Current().NetworkTime() - interpolationBackTime);
    // Its announced death takes a copy out of play, not its stream, which can be ahead of that. But nobody is told of a
    // death just before he came.
    if (shown.isAvailable && !vehicle.IsDead()) vehicle.SetIsAvailable(true);
    // Comes after the line that makes it available, so it wins when both apply.
    if (receivedStates.IsLongUnavailable()) vehicle.SetIsAvailable(false);

    // A wreck skips the delay: it takes the newest pose at once, with its turret straight, and its
    // velocity is left alone.
    if (vehicle.IsExploded()) {
        shown = receivedStates.Newest();
        shown.tRot = 0;
    } else {
        vehicle.Rb().SetVelocity(shown.vel);
    }
    vehicle.GetObject().SetPose(shown.pos, shown.rot);
    if (ITurretController* turret = vehicle.TurretController()) turret->SetRotationAngle(shown.tRot);
}

Routine VehicleReplication::TakeOver() {
    // Checked anew each frame, because a Restart in between may empty the buffer.
    while (!receivedStates.IsEmpty() &&
           receivedStates.Newest().timestamp > RoomClient::Current().NetworkTime() - interpolationBackTime) {
        MoveClone();
        co_await NextFrame();
    }
    receivedStates.ForgetBufferedStates();
}

void VehicleReplication::HandOver() {
    const ITurretController* turret = vehicle.TurretController();
    // Must come before Add, as it clears the buffer. The 0 keeps the time check in Serialize from
    // holding back the new owner's states.
    Restart(0);
    receivedStates.Add({.timestamp = RoomClient::Current().NetworkTime(),
                        .pos = vehicle.GetObject().Position(),
                        .vel = {},
                        .rot = vehicle.GetObject().Rotation(),
                        .tRot = turret ? turret->RotationAngle() : 0,
                        .isAvailable = vehicle.IsAvailable()});
    isHandedOver = true;
}

void VehicleReplication::Restart(double time) {
    // A time ahead of the clock would make Serialize drop every state until then.
    restartedAt = std::min(time, RoomClient::Current().NetworkTime());
    receivedStates.ForgetBufferedStates();  // else it would slide from where it died to its spawn point
    isHandedOver = false;
    correctVelocity = {};
}
