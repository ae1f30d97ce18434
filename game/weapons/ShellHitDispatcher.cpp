/*
 * Collects hits in a static list and sends them out at intervals. Shells add to the list through
 * AccumulateDamage without needing the instance; the one instance in the scene runs the timer and
 * clears the list when it is destroyed. SyncShellHits then sends each batch to the client that
 * answers for the victim.
 */
#include "game/weapons/ShellHitDispatcher.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/rooms/RoomClient.h"
#include "game/battle/BattleController.h"
#include "game/battle/BattleControllerVehicles.h"
#include "game/model/GameData.h"
#include "game/vehicle/VehicleController.h"

using namespace engine;

ENGINE_MEMBERS(ShellHitDispatcher, engine::Component) {}

std::vector<DamageEvent> ShellHitDispatcher::shellHits;

void ShellHitDispatcher::AccumulateDamage(int victimId, int attackerId, int damage, Vector3 localPosition,
                                          GunShellInfo::ShellType shellType) {
    const auto batch = std::ranges::find_if(shellHits, [&](const DamageEvent& hit) {
        return hit.attackerId == attackerId && hit.victimId == victimId && hit.shellType == shellType;
    });
    // Two hits of 30 and 20 with the same attacker, victim and shell type leave one entry with
    // damage 50 and hits 2.
    if (batch == shellHits.end())
        return shellHits.push_back({victimId, damage, attackerId, shellType, 1, localPosition});
    // The sum saturates: damaged messages can give a vehicle any strength.
    batch->damage = TruncateToInt(static_cast<double>(batch->damage) + damage);
    ++batch->hits;
    batch->position = localPosition;
}

void ShellHitDispatcher::OnCreate() {
    if (instance) {
        LogError("There is more than one ShellHitDispatcher on scene. Last found deleted.");
        // The duplicate never becomes the instance, so its OnDestroy leaves the collected hits
        // alone.
        return DestroyNow();
    }
    instance = this;
}

void ShellHitDispatcher::OnStart() {
    CallEvery({this, &ShellHitDispatcher::SyncShellHits}, 0, GameData::shellHitSyncInterval);
}

void ShellHitDispatcher::OnDestroy() {
    // Player ids are used again: in the next battle these hits would strike somebody else.
    if (instance == this) shellHits.clear();
}

void ShellHitDispatcher::SyncShellHits() {
    // Outside a room the hits stay in the list and wait for a later call.
    if (shellHits.empty() || !RoomClient::Current().IsInRoom()) return;
    // Empties the list before sending, so a hit added meanwhile goes into the next batch and
    // cannot disturb this loop.
    for (const DamageEvent& hit : std::exchange(shellHits, {})) {
        const VehicleController* const victim = BattleController::vehicles->TryGetVehicle(hit.victimId);
        // The hits on a vehicle that is no longer in the battle are dropped.
        if (!victim) continue;
        Dispatcher::Send(EventId::ShellHit, hit,
                         victim->IsBot() ? Dispatcher::ToMaster : Dispatcher::ToSpecific, hit.victimId);
    }
}
