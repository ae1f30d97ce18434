#pragma once

#include "game/consumables/BattleConsumable.h"
#include "game/hud/controls/BattleTouchButton.h"

class Notifier;

/// The HUD button of one battle slot: icon, count and cooldown.
class BattleConsumableButton : public BattleTouchButton {
    ENGINE_CLASS(BattleConsumableButton)
public:
    /// Without a consumable the slot is hidden.
    void Init(BattleConsumable* consumable, std::shared_ptr<engine::Sprite> icon);

protected:
    void OnFrame() override;

private:
    void UpdateElements();
    /// The icon shakes, and a notice says why.
    void ShowRefusal();
    /// Leaves the dimmed frame and icon.
    void DestroyButton();

    engine::Handle<engine::SceneObject> amountWrapper;
    engine::Handle<engine::Label> lblAmount;
    engine::Handle<engine::UIImage> imgBonus;
    engine::Handle<BattleConsumable> data;
    Notifier* notifier = nullptr;
};
