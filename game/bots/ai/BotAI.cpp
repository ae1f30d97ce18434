/*
 * Runs the decisions of one bot as a set of routines on its vehicle, steered by a state. The
 * routines look for enemies, bonuses and destinations, aim and shoot; what they find goes into
 * shared fields such as the target, the closest bonus and the position to move to. Entering a
 * state pauses the routines that would disturb it, resumes the others and starts a routine for the
 * state itself. The behaviour object supplies what differs between kinds of bots, such as delays
 * and target choice. Start() has to be called once after construction, and battle events then
 * correct the picks when a vehicle or bonus disappears.
 */
#include "game/bots/ai/BotAI.h"

#include "engine/base/Random.h"
#include "engine/physics/Queries.h"
#include "engine/rooms/RoomClient.h"
#include "game/battle/BattleController.h"
#include "game/battle/BattleEvents.h"
#include "game/battle/bonuses/BonusDispatcher.h"
#include "game/battle/bonuses/BonusItem.h"
#include "game/battle/connection/BattleConnectManager.h"
#include "game/battle/map/Sight.h"
#include "game/bots/BotDispatcher.h"
#include "game/bots/BotSettings.h"
#include "game/model/GameData.h"
#include "game/vehicle/VehicleController.h"
#include "game/vehicle/turret/ITurretController.h"
#include "game/weapons/DamageEvent.h"

using namespace engine;

namespace {

/// The routines, as bits in the order in which they start.
enum RoutineBit : unsigned {
    // Bit i belongs to slot i of `routines`, so a new routine needs its bit and its place in
    // StartBotAIRoutines at the same position.
    kPath = 1 << 0,
    kObstacles = 1 << 1,
    kStuckCheck = 1 << 2,
    kAiming = 1 << 3,
    kClosestEnemy = 1 << 4,
    kClosestBonus = 1 << 5,
    kOneShotEnemy = 1 << 6,
    kTarget = 1 << 7,
    kShooting = 1 << 8,
    kPosition = 1 << 9,
};

// Obstacle checks, aiming and shooting go on in every state. The other routines rest where their
// result would overwrite what the state works on: a bot that takes revenge, for instance, must not
// be given another target.
unsigned RoutinesPausedIn(BotState state) {
    switch (state) {
        case BotState::OneShotKill:
        case BotState::Revenge:
            return kClosestBonus | kClosestEnemy | kOneShotEnemy | kTarget;
        case BotState::Stop:
            return kClosestBonus | kClosestEnemy | kStuckCheck | kPosition | kPath;
        case BotState::Stuck:
            return kClosestBonus | kPosition | kPath;
        case BotState::TakingBonus:
            return kPosition;
        default:
            return 0;
    }
}

/// The first candidate with the lowest cost among those that are eligible; null when none is.
template <class T, class Eligible, class Cost>
T* Best(const std::vector<Handle<T>>& candidates, Eligible isEligible, Cost cost) {
    T* best = nullptr;
    for (const Handle<T>& candidate : candidates) {
        // The strict comparison lets the earlier candidate win a tie. Handles whose object is gone
        // are skipped.
        if (candidate && isEligible(*candidate) && (!best || cost(*candidate) < cost(*best)))
            best = candidate.Get();
    }
    return best;
}

}  // namespace

bool AreInSight(const VehicleController& a, const VehicleController& b) {
    // Both ends are raised by 1.5 m, so that low things on the ground do not block the view.
    const Vector3 turretHeight = Vector3::Up() * 1.5f;
    return !IsHidden(a.GetObject().Position() + turretHeight, b.GetObject().Position() + turretHeight);
}

// Needs loaded BotSettings. The stop distance is drawn once here, so a bot keeps its own value for
// as long as it lives.
BotAI::BotAI(VehicleController& vehicle, BotBehaviours kind, BotDispatcher& dispatcher,
             BonusDispatcher& bonuses)
    : vehicle(vehicle),
      dispatcher(dispatcher),
      bonuses(bonuses),
      behaviour(BotBehaviour::Create(kind, *this)),
      stopSqrDistanceToOtherVehicles(
          BotSettings::Current().stopSqrDistanceToOtherVehicles.RandWithinRange()) {
    TargetChanged.Add(this, &BotAI::OnTargetChanged);
}

// The routines run on the vehicle but use this object, so all of them have to end before it does.
BotAI::~BotAI() {
    StopBotAIRoutines();
    starting.Stop();
    updatingRoutine.Stop();
}

void BotAI::Start() {
    subscriptions.Add(EventId::VehicleTakesDamage, {this, &BotAI::OnBotBehaviourTakesDamage});
    subscriptions.Add(EventId::VehicleKilled, {this, &BotAI::OnBotBehaviourVehicleKilled});
    subscriptions.Add(EventId::VehicleLeftTheGame, {this, &BotAI::OnBotBehaviourVehicleLeft},
                      Dispatcher::LOW_PRIORITY);
    subscriptions.Add(EventId::BonusDestroyed, {this, &BotAI::OnBotBehaviourBonusDestroyed},
                      Dispatcher::LOW_PRIORITY);
    // The first state is requested only after a delay; the routines started next already run in
    // the meantime.
    starting = vehicle.StartRoutine(DelayAndStartBot());
    StartBotAIRoutines();
    dispatcher.RegisterBotAI(this);
}

void BotAI::StartBotAIRoutines() {
    // Makes a second call a restart instead of a second set of routines.
    StopBotAIRoutines();
    // The order must match RoutineBit: CheckingIfStuck is third, at index 2, and kStuckCheck is 1
    // << 2.
    Routine all[kRoutineCount] = {PathUpdating(),
                                  CheckObstaclesAround(),
                                  CheckingIfStuck(),
                                  Aiming(),
                                  GettingClosestVehicle(),
                                  GettingClosestBonus(),
                                  FindingOneShotEnemyVehicle(),
                                  FindingTarget(),
                                  Shooting(),
                                  FindingPosition()};
    for (std::size_t i = 0; i < kRoutineCount; ++i)
        routines[i].handle = StartRoutineEx(vehicle, std::move(all[i]), routines[i].controller);
}

void BotAI::StopBotAIRoutines() {
    // The slot is emptied before its routine is stopped, so it never offers the controller of a
    // stopped routine.
    for (RunningRoutine& routine : routines)
        std::exchange(routine, {}).handle.Stop();
}

void BotAI::MyBotUpdate() {
    if (vehicle.IsAvailable()) {
        vehicle.UpdateWeapons();
        if (vehicle.IsRequirePrimaryFire() && vehicle.PrimaryFire()) vehicle.StartBurst();
    }
    behaviour->ForgiveBros();
    CheckBotLifetime();
}

void BotAI::CheckBotLifetime() {
    if (vehicle.KickBotAt() < RoomClient::Current().NetworkTime() && BattleConnectManager::IsMasterClient() &&
        BotDispatcher::IsPlayerBot(vehicle.PlayerId()))
        dispatcher.RemoveBot(vehicle, false);
}

// --- States

void BotAI::SetState(BotState newState, bool saveCurrentState) {
    // A request can be dropped here, so callers must not count on the new state. EnterState itself
    // has no such condition.
    if (!BattleController::MyVehicle() || !BattleConnectManager::IsMasterClient()) return;
    states.Change(newState, saveCurrentState);
    EnterState();
}

void BotAI::EnterState() {
    // A change of state can fall between the press and the release in Fire, so the button is
    // released here as well.
    botFireButtonPressed = false;
    if (CurrentState() == BotState::TakingBonus) {
        // The bonus may have vanished since the state was requested or saved, and then there is
        // nowhere to drive.
        if (!closestBonus) return SetState(BotState::Normal, false);
        positionToMove = closestBonus->GetObject().Position();
    }
    const unsigned paused = RoutinesPausedIn(CurrentState());
    for (std::size_t i = 0; i < kRoutineCount; ++i) {
        // Every routine is set anew from the mask, whatever the previous state had paused. In
        // Stop, i = 2 finds the bit of kStuckCheck and pauses it; in Normal the mask is 0 and all
        // resume.
        if (RoutineController* routine = routines[i].controller.get())
            (paused >> i & 1) ? routine->Pause() : routine->Resume();
    }

    updatingRoutine.Stop();
    // Tells whether a nested entry happened. If entry 7 starts a routine that at once enters
    // another state, that becomes entry 8 and stores its own handle; back in entry 7 the numbers
    // differ, so the outdated routine is stopped and the newer handle stays.
    const int entry = ++stateEntries;
    const RoutineHandle started = vehicle.StartRoutine(StateUpdating(CurrentState()));
    // Its first step may have entered yet another state.
    if (entry == stateEntries)
        updatingRoutine = started;
    else
        started.Stop();
}

VehicleController* BotAI::Target() const {
    return target.Get();
}

void BotAI::SetTarget(VehicleController* enemy) {
    if (enemy == Target()) return;
    target = enemy;
    // A new target counts as unseen until Aiming has had it in sight, so FollowedTarget returns
    // null at first. Set before the event, so that listeners find it already reset.
    targetSeenAt = -INFINITY;
    TargetChanged(enemy);
}

VehicleController* BotAI::FollowedTarget() const {
    constexpr double kMemorySeconds = 1;
    // A target last seen at 10.0 s is still followed at 10.8 s but no longer at 11.2 s. Target()
    // keeps returning it all the while.
    return World::Current().Time() - targetSeenAt <= kMemorySeconds ? Target() : nullptr;
}

bool BotAI::BotTargetAimed() const {
    return vehicle.TargetAimed();
}

void BotAI::GetDirectionsToTarget() {
    if (!target) return;
    positionToMove = FindRandomPointNearPosition(target->GetObject().Position(), 10);
    FindPath();
}

void BotAI::AbandonBonus() {
    // Listed once at most. GetClosestBonus passes over the listed bonuses, which keeps the bot
    // from heading straight back to this one.
    if (closestBonus && std::ranges::count(inaccessibleBonuses, closestBonus) == 0)
        inaccessibleBonuses.push_back(closestBonus);
    SetState(BotState::Normal, false);
}

// --- Routines

Routine BotAI::DelayAndStartBot() {
    co_await Seconds(1);
    // A state request needs the local player's vehicle, which a new master may still be waiting for.
    while (!BattleController::MyVehicle())
        co_await NextFrame();
    SetState(BotState::Normal, false);
}

Routine BotAI::Aiming() {
    while (true) {
        // The time of sight noted in this loop is what FollowedTarget measures from. Turret and
        // aim are updated even without a target.
        co_await NextFrame();
        // The turret turns first: at a low frame rate an aim that is a frame old costs many shots.
        if (target && AreInSight(vehicle, *target)) targetSeenAt = World::Current().Time();
        if (ITurretController* turret = vehicle.TurretController()) turret->RotateTurret();
        vehicle.Aiming();
    }
}

Routine BotAI::GettingClosestVehicle() {
    co_await NextFrame();
    while (true) {
        GetClosestEnemyVehicle();
        co_await Seconds(Random::Shared().Float(5, 10));
    }
}

Routine BotAI::GettingClosestBonus() {
    co_await NextFrame();
    while (true) {
        if (CurrentState() != BotState::Revenge && CurrentState() != BotState::Stuck)
            closestBonus = GetClosestBonus();
        // The search goes on during TakingBonus, so a bonus that is closer in a later round
        // becomes the new destination.
        if (closestBonus) SetState(BotState::TakingBonus, true);
        co_await Seconds(BotSettings::Current().seekingBonusDelays.RandWithinRange());
    }
}

Routine BotAI::FindingOneShotEnemyVehicle() {
    // Waiting a frame lets StartBotAIRoutines fill all slots before this routine can change the
    // state and pause some of them.
    co_await NextFrame();
    VehicleController* victim = nullptr;
    while (!(victim = FindOneShotEnemy()))
        co_await Seconds(static_cast<float>(Random::Shared().Int(5, 10)));
    // The target comes first, because the new state pauses the other searches and its own routine
    // may start at once. Stuck is not saved, so the bot does not fall back into it after the kill.
    SetTarget(victim);
    SetState(BotState::OneShotKill, CurrentState() != BotState::Stuck);
}

Routine BotAI::FindingTarget() {
    co_await NextFrame();
    while (true) {
        behaviour->FindTarget();
        co_await Seconds(behaviour->FindingTargetDelay());
    }
}

Routine BotAI::Shooting() {
    while (true) {
        // Progress 1 means fully reloaded. After the shot the loop also waits out the reload time
        // of the usual shell.
        if (BotTargetAimed() && vehicle.WeaponReloadingProgress() >= 1) {
            co_await behaviour->Shoot();
            co_await Seconds(vehicle.GetWeapon(VehicleController::ShellType::Usual).ReloadingTimeSeconds());
        }
        // Outside the condition, since a loop that never waited would hang the game while the bot
        // is not ready to fire.
        co_await NextFrame();
    }
}

Routine BotAI::Fire() {
    co_await Seconds(behaviour->FireDelay());
    botFireButtonPressed = true;
    co_await NextFrame();  // MyBotUpdate has read it when this goes on
    botFireButtonPressed = false;
}

Routine BotAI::FindingPosition() {
    while (true) {
        FindPositionToMove();
        co_await Seconds(behaviour->FindingPosDelay());
    }
}

// --- Searches

float BotAI::SqrDistanceTo(const Component& other) const {
    // Squared, so compare it only with squared limits: an offset of (3, 0, 4) gives 25.
    const Vector3 offset = other.GetObject().Position() - vehicle.GetObject().Position();
    return Dot(offset, offset);
}

bool BotAI::IsHunted(const VehicleController& candidate) const {
    // Outside team mode the preference is strict: when it is for humans, bots are left out, and
    // the other way round. In team mode it plays no part.
    return candidate.IsAvailable() && !behaviour->CheckIfBro(candidate) &&
           (GameData::IsTeamMode() || behaviour->HumanTargetPreference() != candidate.IsBot());
}

VehicleController* BotAI::GetClosestEnemyVehicle() {
    VehicleController* const closest = Best(
        BattleController::vehicles->GetVehicleEnemies(vehicle),
        [this](const auto& enemy) { return IsHunted(enemy); },
        [this](const auto& enemy) { return SqrDistanceTo(enemy); });
    // The closest enemy is returned at any distance but becomes the target only within the bot's
    // own stop distance.
    if (closest && SqrDistanceTo(*closest) < stopSqrDistanceToOtherVehicles) SetTarget(closest);
    return closest;
}

VehicleController* BotAI::FindWeakestEnemyVehicle() const {
    return Best(
        BattleController::vehicles->GetVehicleEnemies(vehicle),
        [this](const auto& enemy) { return IsHunted(enemy); },
        [](const auto& enemy) { return enemy.Armor(); });
}

VehicleController* BotAI::FindOneShotEnemy() const {
    for (const auto& enemy : BattleController::vehicles->GetVehicleEnemies(vehicle)) {
        // Takes the first match rather than the closest, and ignores the preference for humans or
        // bots. Armor must be below the attack: 99 against 100 qualifies, 100 does not.
        if (enemy && enemy->IsAvailable() && !behaviour->CheckIfBro(*enemy) &&
            enemy->Armor() < vehicle.Attack() &&
            SqrDistanceTo(*enemy) <= BotSettings::Current().oneShotTargetCheckDistance)
            return enemy.Get();
    }
    return nullptr;
}

BonusItem* BotAI::GetClosestBonus() const {
    static const LayerMask itemsLayerMask = {"Items"};
    // Only decides whether to search at all. The choice below goes by distance among the visible
    // bonuses that have not been given up.
    if (!OverlapsSphere(vehicle.GetObject().Position(), BotSettings::Current().bonusSeekingRadius,
                        itemsLayerMask))
        return nullptr;
    return Best(
        bonuses.BonusItems(),
        [this](BonusItem& item) {
            return item.IsVisible() && std::ranges::count(inaccessibleBonuses, Handle<BonusItem>(&item)) == 0;
        },
        [this](const BonusItem& item) { return SqrDistanceTo(item); });
}

// --- Events

void BotAI::OnBotBehaviourTakesDamage(EventId, EventInfo* info) {
    const auto hit = info->As<DamageReport>();
    // Reports about other vehicles arrive here too, so the victim has to be compared.
    if (hit.victimId == vehicle.PlayerId()) behaviour->OnDamage(hit.attackerId);
}

void BotAI::OnBotBehaviourVehicleKilled(EventId, EventInfo* info) {
    behaviour->OnVehicleGone(info->As<KillEvent>().victimId);
}

void BotAI::OnBotBehaviourVehicleLeft(EventId, EventInfo* info) {
    behaviour->OnVehicleGone(info->As<PlayerEvent>().playerId);
}

void BotAI::OnBotBehaviourBonusDestroyed(EventId, EventInfo* info) {
    const int bonusId = info->As<BonusDestroyedEvent>().bonusId;
    // An expired or null handle counts as gone as well, so a bot in TakingBonus whose bonus is no
    // longer there returns to Normal on the next such event, whichever bonus it names.
    const auto isGone = [&](const Handle<BonusItem>& bonus) { return !bonus || bonus->BonusId() == bonusId; };
    std::erase_if(inaccessibleBonuses, isGone);
    if (!isGone(closestBonus)) return;
    closestBonus = nullptr;
    if (CurrentState() == BotState::TakingBonus) SetState(BotState::Normal, false);
}
