/*
 * Fires the hit-scan gun of a bot's tank and ties its BotDriver to the vehicle's life: reanimation
 * starts the AI, while destruction or loss of mastership stops it.
 */
#include "game/bots/vehicles/TankBotController.h"

#include "game/battle/network/InstantiationData.h"

using namespace engine;

ENGINE_MEMBERS(TankBotController, TankController) {}

bool TankBotController::PrimaryFire() {
    if (!BeginHitScanShot()) return false;
    // Only the simulating client with an aimed target shoots straight at it; otherwise the ray
    // follows the cannon.
    const bool isAimed = IsMine() && TargetAimed();
    const HitScan shot = CastHitScan(isAimed ? Normalized(TargetPosition() - ShotPoint()->Position())
                                             : CannonEnd()->Forward());
    if (shot.victim && shot.isCritical) shot.victim->OnCritHit(*this);
    // A miss is sent as well, with 0 damage.
    SendShot(shot, shot.victim ? shot.victim->CalcDamage(Attack(), shot.isCritical) : 0);
    return true;
}

void TankBotController::OnFrame() {
    if (IsInitialized()) driver.Update();
}

void TankBotController::OnDestroy() {
    driver.Stop();
    TankController::OnDestroy();
}

void TankBotController::ReanimateBot() {
    TankController::ReanimateBot();
    driver.Start(instantiationData->AsBot().BotBehaviour);
}

void TankBotController::OnSwitchMasterFromMe(EventId id, EventInfo* info) {
    TankController::OnSwitchMasterFromMe(id, info);
    driver.Stop();
}
