#include "game/consumables/BattleConsumableButton.h"

#include "engine/interface/Label.h"
#include "engine/interface/UIImage.h"

ENGINE_MEMBERS(BattleConsumableButton, BattleTouchButton) {
    members.Required("amountWrapper", &BattleConsumableButton::amountWrapper);
    members.Required("lblAmount", &BattleConsumableButton::lblAmount);
    members.Required("imgBonus", &BattleConsumableButton::imgBonus);
}

void BattleConsumableButton::Init(BattleConsumable* consumable, std::shared_ptr<engine::Sprite> icon) {
    if (!consumable) return GetObject().Destroy();
    imgBonus->SetSprite(std::move(icon));
    SetActivity(true);
}
