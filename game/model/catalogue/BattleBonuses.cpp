/*
 * Finds the number that a pick-up's size is divided by: first the entry for the difference in
 * vehicle groups, then the field for the kind of bonus and for bot or player.
 */
#include "game/model/catalogue/BattleBonuses.h"

#include "engine/base/Log.h"

int BonusAmounts::Divider::GetValue(BonusType type, bool forBot, bool instant) const {
    if (type == BonusType::Silver) return forBot ? silverBot : silverPlayer;
    // Kinds other than silver and experience have no divider of their own and get 1. Only
    // experience distinguishes instant from dropped; silver ignores the flag.
    if (type != BonusType::Experience) return 1;
    if (instant) return forBot ? experienceInstantBot : experienceInstantPlayer;
    return forBot ? experienceDropBot : experienceDropPlayer;
}
BonusAmounts::Divider BonusAmounts::GetDivider(int tankGroupDelta) const {
    const Divider* known = dividers.Find(tankGroupDelta);
    if (known) return *known;
    engine::LogWarning("Suitable divider for tankGroupDelta = {0} not found! Using 1.", tankGroupDelta);
    return {};
}
float BonusAmounts::GetDividerValue(int tankGroupDelta, BonusType type, bool forBot, bool instant) const {
    return static_cast<float>(GetDivider(tankGroupDelta).GetValue(type, forBot, instant));
}
