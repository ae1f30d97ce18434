/*
 * Drops a flare along its own down axis until it nears the ground or exceeds its range. It
 * replaces the flight of Shell but keeps its start, end and pooling, and reports both ends of the
 * flight as a state change.
 */
#include "game/weapons/IRCM.h"

#include "engine/physics/Queries.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/World.h"
#include "game/model/GameData.h"
#include "game/util/Constants.h"
#include "game/vehicle/VehicleController.h"

using namespace engine;
using Vequor::Constants::Layer;

ENGINE_MEMBERS(IRCM, Shell) {
    members.Field("accelerationRatio", &IRCM::accelerationRatio);
}

void IRCM::Activate(VehicleController& owner, int damage, LayerMask hitMask, int victimId,
                    GunShellInfo::ShellType type) {
    // OnFrame moves along the object's own axis, so the reset makes down the parent's down.
    GetObject().SetLocalRotation(Quaternion::Identity());
    BeginFlight(owner, damage, hitMask, victimId, type);
    SendStateChanged(true, victimId);
}

void IRCM::Disactivate() {
    Shell::Disactivate();
    // The fields outlast the return to the pool, as BeginFlight is what overwrites them.
    SendStateChanged(false, victim ? victim->PlayerId() : -1);
}

void IRCM::OnFrame() {
    static const LayerMask ground = {Layer::DEFAULT, Layer::TERRAIN, Layer::WATER};
    SceneObject& object = GetObject();
    if (flightDistance > maxDistance ||
        CastRay(object.Position(), -Vector3::Up(), GROUND_CHECK_RAY_LENGTH, ground))
        return Disactivate();

    // From 0 towards 1000 at a ratio of 0.25, the speed is 250, then 437.5.
    currentSpeed = Lerp(currentSpeed, speed, accelerationRatio);
    const float step = currentSpeed * World::Current().DeltaTime();
    object.SetPosition(object.Position() - object.Up() * step);
    flightDistance += step;
}

void IRCM::SendStateChanged(bool active, int victimId) const {
    if (!GameData::IsGame(Game::Rotmire)) return;
    Dispatcher::Send(EventId::ShellStateChanged,
                     EventInfo_BIIII(active, victimId, ownerId, static_cast<int>(shellType), id));
}
