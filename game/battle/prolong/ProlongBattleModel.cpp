/*
 * Offers the current cost to bindings and raises it after a purchase.
 */
#include "game/battle/prolong/ProlongBattleModel.h"

ENGINE_MEMBERS(ProlongBattleModel, ModelBase) {
    members.Property("CurrentProlongCost", &ProlongBattleModel::CurrentProlongCost);
}

// Multiplies the current cost, not the first, so raises compound: at a ratio of 1.5, 20 becomes
// 30, then 45.
void ProlongBattleModel::UpdateCurrentProlongCost() {
    SetCurrentProlongCost(engine::RoundToInt(prolongIncreaseRatio * static_cast<float>(currentProlongCost)));
}
