#include "game/playtest/battle/BattleMeter.h"

#include "engine/physics/Queries.h"
#include "game/battle/BattleController.h"
#include "game/bots/ai/BotAI.h"
#include "game/vehicle/VehicleController.h"
#include "game/weapons/DamageEvent.h"

using namespace engine;

namespace playtest {
namespace {

constexpr float kSpotRadius = 3;  // metres
constexpr double kMaxSecondsOnBack = 3, kMaxSecondsStuck = 10;
constexpr double kReactionSeconds = 0.4;
constexpr float kAimedDegrees = 5;

}  // namespace

BattleMeter::BattleMeter() {
    subscriptions.Add(EventId::MainVehicleAppeared, {this, &BattleMeter::OnMainVehicleAppeared});
    subscriptions.Add(EventId::VehicleKilled, {this, &BattleMeter::OnVehicleKilled});
    subscriptions.Add(EventId::VehicleDamageApplied, {this, &BattleMeter::OnDamageApplied});
}

void BattleMeter::OnMainVehicleAppeared(EventId, EventInfo*) {
    figures = {};
    tracks.clear();
}

void BattleMeter::OnDamageApplied(EventId, EventInfo* info) {
    const auto hit = info->As<DamageReport>();
    if (hit.damage <= 0) return;
    if (figures.firstHitSeconds < 0) figures.firstHitSeconds = figures.seconds;
    if (hit.attackerId == BattleController::MyPlayerId()) ++figures.ownHits;
    const auto attacker = tracks.find(hit.attackerId);
    if (hit.victimId == BattleController::MyPlayerId() && attacker != tracks.end() &&
        figures.seconds - attacker->second.inSightSince < kReactionSeconds)
        ++figures.hitsAtFirstSight;
}

void BattleMeter::Measure(double cpuSeconds) {
    const VehicleController* own =
        BattleController::PlayerInBattle() ? BattleController::MyVehicle() : nullptr;
    if (!own) return;
    figures.seconds += World::Current().DeltaTime();
    figures.cpuSeconds += cpuSeconds;
    if (figures.seconds > 1) figures.worstFrameSeconds = std::max(figures.worstFrameSeconds, cpuSeconds);
    figures.vehicles = std::max(figures.vehicles, BattleController::vehicles->GetAllVehiclesCount());
    const bool isLoaded = own->WeaponReloadingProgress() >= 1;
    if (std::exchange(wasLoaded, isLoaded) && !isLoaded) ++figures.ownShots;
    figures.ownRank = 1;
    for (const auto& vehicle : BattleController::vehicles->GetAllVehicles()) {
        Follow(*vehicle, *own);
        if (vehicle->Statistics()->score > own->Statistics()->score) ++figures.ownRank;
    }
}

void BattleMeter::Follow(const VehicleController& vehicle, const VehicleController& own) {
    const double now = figures.seconds;
    const SceneObject& object = vehicle.GetObject();
    const auto [entry, isNew] = tracks.try_emplace(vehicle.PlayerId());
    Track& track = entry->second;
    if (isNew || !vehicle.IsAvailable()) {
        track = {.spot = object.Position(), .onSpotSince = now, .uprightAt = now};
        return;
    }

    const BotAI* ai = vehicle.BotAI();
    const bool isFiringFromThere = ai && ai->CurrentState() == BotState::Stop;
    if (isFiringFromThere || Distance(object.Position(), track.spot) > kSpotRadius)
        track.spot = object.Position(), track.onSpotSince = now;
    if (ai) figures.longestStuckSeconds = std::max(figures.longestStuckSeconds, now - track.onSpotSince);
    if (ai) WatchGun(vehicle, own, track);

    if (ai && now - track.onSpotSince > kMaxSecondsStuck && !std::exchange(track.wasStuck, true))
        LogWarning(
            "{0} is stuck at x {1:F0}, z {2:F0}, in the state {3} with steering {4:F1} and throttle {5:F1}",
            vehicle.data.playerName, object.Position().x, object.Position().z, ai->CurrentState(),
            ai->XAxisControl(), ai->YAxisControl());

    if (object.Up().y > 0.3f) track.uprightAt = now;
    const bool isAboveGround = CastRay(object.Position() + Vector3::Up() * 2, -Vector3::Up(), 200,
                                       BattleController::TerrainLayerMask())
                                   .has_value();
    if ((!isAboveGround || now - track.uprightAt > kMaxSecondsOnBack) &&
        !std::exchange(track.hasFallen, true)) {
        ++figures.falls;
        LogWarning("{0} {1} at x {2:F0}, z {3:F0}", vehicle.data.playerName,
                   isAboveGround ? "lies on its back" : "is below the ground", object.Position().x,
                   object.Position().z);
    }
}

void BattleMeter::WatchGun(const VehicleController& bot, const VehicleController& own, Track& track) {
    if (own.IsAvailable() && AreInSight(bot, own)) {
        if (track.inSightSince < 0) track.inSightSince = figures.seconds;
        return;
    }
    track.inSightSince = -1;
    if (!own.IsAvailable() || bot.BotAI()->Target() != &own) return;
    const float elapsed = World::Current().DeltaTime();
    figures.hiddenSeconds += elapsed;
    const Vector3 toOwn = bot.Turret()->PointToLocal(own.GetObject().Position());
    if (std::abs(std::atan2(toOwn.x, toOwn.z)) * kDegrees < kAimedDegrees)
        figures.aimedHiddenSeconds += elapsed;
}

}  // namespace playtest
