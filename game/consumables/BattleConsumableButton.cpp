#include "game/consumables/BattleConsumableButton.h"

#include "engine/interface/Label.h"
#include "engine/interface/TouchControls.h"
#include "engine/interface/UIImage.h"
#include "game/ui/widgets/SimpleProgressBar.h"

ENGINE_MEMBERS(BattleConsumableButton, BattleTouchButton) {
    members.Required("amountWrapper", &BattleConsumableButton::amountWrapper);
    members.Required("lblAmount", &BattleConsumableButton::lblAmount);
    members.Required("imgBonus", &BattleConsumableButton::imgBonus);
}

void BattleConsumableButton::Init(BattleConsumable* consumable, std::shared_ptr<engine::Sprite> icon) {
    GetObject().CreateNow();
    if (!consumable) {
        DestroyButton();
        imgBonus->GetObject().Destroy();
        GetObject().SetActive(false);
        return;
    }
    if (data) data->OnUseSuccess.Remove(this, &BattleConsumableButton::UpdateElements);
    data = consumable;
    data->OnUseSuccess.Add(this, &BattleConsumableButton::UpdateElements);
    imgBonus->SetSprite(std::move(icon));
    UpdateElements();
}

void BattleConsumableButton::OnFrame() {
    if (data) progressBar->SetProgress(data->ReloadProgress());
    BattleTouchButton::OnFrame();
}

void BattleConsumableButton::UpdateElements() {
    if (data->Amount() < 1) return DestroyButton();
    lblAmount->SetText(std::to_string(data->Amount()));
    SetActivity(data->ReadyForUse());
}

void BattleConsumableButton::DestroyButton() {
    const engine::Color dimmed = touchButton->Colors().disabled;
    if (engine::Graphic* frame = touchButton->Target()) {
        frame->SetColor(frame->GetColor() * dimmed);
        frame->SetAcceptsPointer(false);
    }
    imgBonus->SetColor(dimmed * engine::Color{1, 1, 1, 0.6f});
    progressBar->SetProgress(0);
    progressBar->Destroy();
    amountWrapper->Destroy();
    touchButton->Destroy();
    SetEnabled(false);
    Destroy();
}
