/*
 * Decides whom a bot fights and how it answers hits, on behalf of a BotAI that it calls back.
 * Searches go through FindTarget, which differs per kind of bot, while hits arrive in OnDamage or
 * OnCritHit and can end in TakeRevenge. The map of attackers ties the parts together: OnDamage
 * fills it, CheckIfBro reads it, and ForgiveBros empties it again as game time passes.
 */
#include "game/bots/ai/BotBehaviour.h"

#include "engine/base/Random.h"
#include "game/battle/BattleController.h"
#include "game/bots/BotSettings.h"
#include "game/bots/ai/BotAI.h"
#include "game/model/GameData.h"
#include "game/vehicle/VehicleController.h"

using namespace engine;

namespace {

// In seconds: 75 gives 0.075 to 0.1. The argument may not exceed the upper end of 100.
float DrawFireDelay(int minMilliseconds) {
    return static_cast<float>(Random::Shared().Int(minMilliseconds, 100)) / 1000;
}

// The comparison is strict and the draw starts at 0, so a chance of 0 never comes true. With 30,
// the draws 0 to 29 succeed.
bool Happens(float percent) {
    return static_cast<float>(Random::Shared().Int(0, 100)) < percent;
}

}  // namespace

std::unique_ptr<BotBehaviour> BotBehaviour::Create(BotBehaviours kind, BotAI& ai) {
    switch (kind) {
        case BotBehaviours::Fighter:
            return std::make_unique<FighterBehaviour>(ai);
        case BotBehaviours::Agressor:
            return std::make_unique<AgressorBehaviour>(ai);
        case BotBehaviours::Tutorial:
            return std::make_unique<TutorialBehaviour>(ai);
        // Any kind without a case of its own becomes a target bot.
        default:
            return std::make_unique<TargetBehaviour>(ai);
    }
}

Routine BotBehaviour::Shoot() {
    return ai.Fire();
}

bool BotBehaviour::HumanTargetPreference() {
    const double now = World::Current().RealTime();
    // The draw holds for a while, so that a bot doesn't switch between players and bots with each
    // search. In team mode nothing is drawn and the last value is returned, which is false at
    // first.
    if (!GameData::IsTeamMode() && now >= nextPreferenceDraw) {
        humanTargetPreference = Happens(static_cast<float>(GameData::targetHumanChance));
        nextPreferenceDraw = now + BotSettings::Current().setTargetPreferenceDelay;
    }
    return humanTargetPreference;
}

bool BotBehaviour::CheckIfBro(const VehicleController& candidate) const {
    return !GameData::IsTeamMode() && candidate.data.country == ai.ThisVehicle().data.country &&
           !broAttackers.contains(candidate.PlayerId());
}

void BotBehaviour::ForgiveBros() {
    const double now = World::Current().Time();
    // One attacker per call, as ForgiveBro erases from the map that is searched here. Others that
    // are due wait for the next calls.
    const auto due = std::ranges::find_if(broAttackers, [&](const auto& bro) { return bro.second <= now; });
    if (due != broAttackers.end()) ForgiveBro(due->first);
}

void BotBehaviour::ForgiveBro(int playerId) {
    // The target is dropped only if he was on the list; an ordinary enemy with the same id check
    // stays the target.
    if (broAttackers.erase(playerId) && ai.Target() && ai.Target()->PlayerId() == playerId)
        ai.SetTarget(nullptr);
}

void BotBehaviour::OnDamage(int attackerId) {
    const VehicleController* attacker = BattleController::vehicles->TryGetVehicle(attackerId);
    // Each hit overwrites the time, so forgiveness counts from the last one. With a timeout of 40,
    // hits at 0 and 30 are forgiven at 70.
    if (attacker && attacker->data.country == ai.ThisVehicle().data.country)
        broAttackers[attackerId] = World::Current().Time() + BotSettings::Current().broForgivenessTimeout;
}

void BotBehaviour::OnVehicleGone(int playerId) {
    if (!ai.Target() || ai.Target()->PlayerId() != playerId) return;
    // Cleared before the search, because an agressor looks for a new target only when it has none.
    ai.SetTarget(nullptr);
    FindTarget();
    if (ai.CurrentState() == BotState::OneShotKill || ai.CurrentState() == BotState::Revenge)
        ai.SetState(BotState::Normal, false);
}

void BotBehaviour::TakeRevenge(VehicleController& attacker) {
    if (&attacker == &ai.ThisVehicle()) return;  // healing, or its own mine
    // The target comes first, since GetDirectionsToTarget plans towards it.
    ai.SetTarget(&attacker);
    ai.SetState(BotState::Revenge, false);
    ai.GetDirectionsToTarget();
}

float TargetBehaviour::FindingTargetDelay() const {
    return BotSettings::Current().findingTargetDelaysTarget.RandWithinRange();
}
float TargetBehaviour::FindingPosDelay() const {
    return BotSettings::Current().findingPosDelaysTarget.RandWithinRange();
}
float TargetBehaviour::FireDelay() const {
    return DrawFireDelay(75);
}
void TargetBehaviour::OnDamage(int attackerId) {
    BotBehaviour::OnDamage(attackerId);
    RollForRevenge(attackerId);
}
void TargetBehaviour::RollForRevenge(int attackerId) {
    VehicleController* attacker = BattleController::vehicles->TryGetVehicle(attackerId);
    // A bot that is already in Revenge isn't sent there again, which would set the target and plan
    // the path anew with each hit.
    if (Happens(BotSettings::Current().targetBotRevengeChance) && ai.CurrentState() != BotState::Revenge &&
        attacker)
        TakeRevenge(*attacker);
}

float FighterBehaviour::FindingTargetDelay() const {
    return BotSettings::Current().findingTargetDelaysFighter.RandWithinRange();
}
float FighterBehaviour::FindingPosDelay() const {
    return BotSettings::Current().findingPosDelaysFighter.RandWithinRange();
}
float FighterBehaviour::FireDelay() const {
    return DrawFireDelay(50);
}
void FighterBehaviour::FindTarget() {
    VehicleController* weakest = ai.FindWeakestEnemyVehicle();
    // With neither a weakest nor a closest enemy this sets null, and the fighter has no target.
    ai.SetTarget(weakest ? weakest : ai.GetClosestEnemyVehicle());
}

float AgressorBehaviour::FindingTargetDelay() const {
    return BotSettings::Current().findingTargetDelaysAgressor.RandWithinRange();
}
float AgressorBehaviour::FindingPosDelay() const {
    return BotSettings::Current().findingPosDelaysAgressor.RandWithinRange();
}
float AgressorBehaviour::FireDelay() const {
    return DrawFireDelay(20);
}
void AgressorBehaviour::FindTarget() {
    if (!ai.Target()) ai.SetTarget(ai.GetClosestEnemyVehicle());
}

float TutorialBehaviour::FindingPosDelay() const {
    return BotSettings::Current().findingPosDelaysTutorial.RandWithinRange();
}
void TutorialBehaviour::FindTarget() {
    if (!GameData::IsGame(Game::Skellan)) ai.SetTarget(BattleController::MyVehicle());
}
void TutorialBehaviour::OnDamage(int attackerId) {
    if (GameData::IsGame(Game::Skellan)) return;
    TargetBehaviour::OnDamage(attackerId);
    // Two rolls at 30 percent give about 51 together (1 - 0.7 * 0.7). If the first has put the bot
    // in Revenge, the second changes nothing.
    RollForRevenge(attackerId);  // a second chance
}
