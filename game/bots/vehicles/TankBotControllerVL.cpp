/*
 * Gives a bot's tank its kind's settings and random consumables, and runs its AI through a
 * BotDriver. Taking damage schedules a delayed attempt to use a consumable, limited by a cooldown;
 * super weapons go on to a routine that waits for a target in sight. Initialization has to fill
 * the kind and the stock before any of this can work.
 */
#include "game/bots/vehicles/TankBotControllerVL.h"

#include "engine/base/Random.h"
#include "game/battle/network/InstantiationData.h"
#include "game/bots/BotEquipment.h"
#include "game/bots/ai/BotAI.h"
#include "game/consumables/BattleConsumable.h"
#include "game/consumables/IConsumableInfoModel.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/ports/IConsumablesModel.h"
#include "game/vehicle/turret/ITurretController.h"

using namespace engine;

ENGINE_MEMBERS(TankBotControllerVL, TankControllerVL) {
    members.Service(&TankBotControllerVL::catalogue);
}

void TankBotControllerVL::InitializeVehicle() {
    TankControllerVL::InitializeVehicle();
    if (!IsInitialized()) return;
    // Kinds beyond Agressor share its entry, which keeps the index within the table; the AI itself
    // is still started with the unclamped kind.
    const auto kind = std::min(instantiationData->AsBot().BotBehaviour, BotBehaviours::Agressor);
    botBehaviourType = GameData::botBehaviourType.at(static_cast<std::size_t>(kind));
    consumablesDic = GetRandomConsumables(botBehaviourType, *catalogue);
    InitConsumables(consumablesDic);
    // No game time reaches infinity, so in the tutorial each attempt ends at the cooldown check.
    if (profile->IsBattleTutorial()) consumablesCoolingUntil = INFINITY;
    // Must follow the assignment of botBehaviourType, from which the bot turret copies its arc.
    if (turretController) turretController->Initialize();
}

void TankBotControllerVL::OnFrame() {
    TankControllerVL::OnFrame();
    if (IsInitialized()) driver.Update();
}

void TankBotControllerVL::OnDestroy() {
    driver.Stop();
    TankControllerVL::OnDestroy();
}

void TankBotControllerVL::ReanimateBot() {
    TankControllerVL::ReanimateBot();
    driver.Start(instantiationData->AsBot().BotBehaviour);
    effects.Reset();
}

void TankBotControllerVL::OnSwitchMasterFromMe(EventId id, EventInfo* info) {
    TankControllerVL::OnSwitchMasterFromMe(id, info);
    driver.Stop();
}

void TankBotControllerVL::OurVehicleTakeDamage(int attackerId) {
    TankControllerVL::OurVehicleTakeDamage(attackerId);
    CallLater({this, &TankBotControllerVL::TryToUseConsumable}, Random::Shared().Float(1, 3));
}

void TankBotControllerVL::TryToUseConsumable() {
    const double now = World::Current().Time();
    if (now < consumablesCoolingUntil || !IsAvailable() || !BotAI()) return;
    // Set before anything is chosen, so an attempt that finds nothing ready also costs a full
    // period. With a period of 20, a try at 100 blocks others until 120.
    consumablesCoolingUntil = now + botBehaviourType.periodOfUse;

    std::vector<int> ready;
    for (const auto& [consumableId, count] : consumablesDic.Items()) {
        const BattleConsumable* consumable = GetConsumable(consumableId);
        if (count > 0 && consumable && consumable->ReadyForUse()) ready.push_back(consumableId);
    }
    if (ready.empty()) return;
    const int chosen = ready[Random::Shared().Int(0, static_cast<int>(ready.size()))];
    if (GetConsumable(chosen)->info.IsSuperWeapon()) {
        BotAI()->SetTarget(BotAI()->GetClosestEnemyVehicle());
        StartRoutine(TryToUseSuperWeapon(chosen));
    } else if (GetConsumable(chosen)->Use()) {
        consumablesDic.Set(chosen, consumablesDic.At(chosen) - 1);
    }
}

/// A super weapon needs an enemy in the gun's sight.
Routine TankBotControllerVL::TryToUseSuperWeapon(int consumableId) {
    constexpr float kMaxAimingSeconds = 8;
    // Waits 3 to 5 seconds, then up to 8 more for a target, so the shot comes after about 13
    // seconds at the latest.
    co_await Seconds(Random::Shared().Float(3, 5));
    for (float left = kMaxAimingSeconds; left > 0 && !TargetAimed(); left -= World::Current().DeltaTime())
        co_await NextFrame();
    // Looked up and checked again, since the vehicle may have changed during the wait and the loop
    // also ends on timeout.
    BattleConsumable* weapon = GetConsumable(consumableId);
    if (weapon && IsAvailable() && TargetAimed()) weapon->Use();
}
