#pragma once

#include "engine/scene/Routine.h"
#include "game/vehicle/parts/VehicleStateBuffer.h"

namespace engine {
class StateStream;
struct MessageInfo;
}  // namespace engine
class VehicleController;

/// The owner streams a vehicle's state; its copies play it back with a delay that covers latency and packet loss.
class VehicleReplication {
public:
    explicit VehicleReplication(VehicleController& vehicle) : vehicle(vehicle) {}

    /// Writes on the owner and reads on a copy. A malformed state is dropped.
    void Serialize(engine::StateStream& stream, const engine::MessageInfo& info);

    // --- On a copy
    /// Shows it a little behind the network time, between the two received states around that moment.
    void MoveClone();
    /// The last one received.
    engine::Vector3 Velocity() const { return correctVelocity; }
    /// After a respawn that was announced at this network time: states that were sent before it no longer count.
    void Restart(double time);

    // --- When a bot gets another owner
    /// On the new one: plays to the end what the former owner has sent, and streams nothing until then. The bot can be
    /// simulated from there, and jumps on no client.
    engine::Routine TakeOver();
    /// On the former one: the copy stays where the bot is until the new owner's states arrive, and glides on to them.
    void HandOver();

private:
    void WriteState(engine::StateStream& stream) const;
    /// An engine::Error for a malformed or implausible state.
    VehicleState ReadState(engine::StateStream& stream, double timestamp) const;

    VehicleController& vehicle;
    VehicleStateBuffer receivedStates;
    engine::Vector3 correctVelocity;
    double restartedAt = 0;
    bool hasDroppedState = false, isHandedOver = false;
};
