/*
 * Shows one consumable as a touch button. Its events drive the display: a successful use refreshes
 * the amount and activity, a refused one shakes the icon and may show the reason. Reload progress
 * is read every frame instead. With no consumable or no units left, the button takes itself apart.
 */
#include "game/consumables/BattleConsumableButton.h"

#include "engine/interface/Label.h"
#include "engine/interface/TouchControls.h"
#include "engine/interface/UIImage.h"
#include "game/hud/notices/Notifier.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/tweens/TweenShake.h"
#include "game/ui/widgets/SimpleProgressBar.h"

ENGINE_MEMBERS(BattleConsumableButton, BattleTouchButton) {
    members.Required("amountWrapper", &BattleConsumableButton::amountWrapper);
    members.Required("lblAmount", &BattleConsumableButton::lblAmount);
    members.Required("imgBonus", &BattleConsumableButton::imgBonus);
    members.Service(&BattleConsumableButton::notifier);
}

void BattleConsumableButton::Init(BattleConsumable* consumable, std::shared_ptr<engine::Sprite> icon) {
    GetObject().CreateNow();
    if (!consumable) {
        // Comes before the icon's object is destroyed, because it still dims that icon.
        DestroyButton();
        imgBonus->GetObject().Destroy();
        GetObject().SetActive(false);
        return;
    }
    // On a repeated Init the previous consumable must let go, or its uses would keep refreshing a
    // button that shows another one.
    if (data) {
        data->OnUseSuccess.Remove(this, &BattleConsumableButton::UpdateElements);
        data->OnUseFailed.Remove(this, &BattleConsumableButton::ShowRefusal);
    }
    data = consumable;
    data->OnUseSuccess.Add(this, &BattleConsumableButton::UpdateElements);
    data->OnUseFailed.Add(this, &BattleConsumableButton::ShowRefusal);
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

void BattleConsumableButton::ShowRefusal() {
    imgBonus->GetObject().Get<TweenShake>()->Play();
    // During a reload the shake is the whole answer, as the bar already shows the cause.
    const std::string_view reason = data->ReadyForUse() ? data->ReasonAgainstUse() : "";
    if (!reason.empty())
        notifier->ShowBonus("Consumable", imgBonus->GetSprite(), Localizer::GetText(reason), 0,
                            UIBattleSoundEnum::Beep);
}

// Dims the frame and icon, which stay visible, and removes the bar, the amount and the touch
// handling.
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
