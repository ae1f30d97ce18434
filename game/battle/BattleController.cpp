#include "game/battle/BattleController.h"

#include <algorithm>

#include "engine/scene/World.h"
#include "game/model/GameData.h"

using engine::World;

ENGINE_MEMBERS(BattleController, engine::Component) {}

void BattleController::OnCreate() {
    Instance = this;
    PlayerInBattle = true;
    startTime = World::Current().Time();
}
void BattleController::OnDestroy() {
    PlayerInBattle = false;
}

double BattleController::TimeRemaining() const {
    return std::max(0.0, double{GameData::BattleDuration} - TimeInBattleStage());
}
float BattleController::TimeInBattleStage() const {
    return static_cast<float>(World::Current().Time() - startTime);
}
bool BattleController::IsTeamMode() const {
    return GameData::IsTeamMode();
}
