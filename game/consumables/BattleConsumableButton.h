// UNBUILT: it shows its icon, but no count and no cooldown.
#pragma once

#include "game/hud/controls/BattleTouchButton.h"

class BattleConsumable;

/// The HUD button of one consumable slot.
class BattleConsumableButton : public BattleTouchButton {
    ENGINE_CLASS(BattleConsumableButton)
public:
    /// Without a consumable the button removes itself.
    void Init(BattleConsumable* consumable, std::shared_ptr<engine::Sprite> icon);

private:
    engine::Handle<engine::SceneObject> amountWrapper;
    engine::Handle<engine::Label> lblAmount;
    engine::Handle<engine::UIImage> imgBonus;
};
