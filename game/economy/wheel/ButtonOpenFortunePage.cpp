#include "engine/interface/Label.h"
#include "game/app/Clock.h"
#include "game/economy/wheel/FortuneWheelController.h"
#include "game/model/GameData.h"
#include "game/ui/widgets/state/Indicator.h"

/// The wheel's button in the main menu: a badge when it may be spun, else the time to wait.
class ButtonOpenFortunePage : public engine::Component {
    ENGINE_CLASS(ButtonOpenFortunePage)
protected:
    void OnEnable() override;
    void OnDisable() override { subscriptions.Clear(); }

private:
    void UpdateElements(EventId = EventId::Manual, EventInfo* = nullptr);

    engine::Handle<Indicator> indicator;
    engine::Handle<engine::Label> lblTime;
    FortuneWheelController* controller = nullptr;
    Dispatcher::Subscriptions subscriptions;
};

ENGINE_MEMBERS(ButtonOpenFortunePage, engine::Component) {
    members.Required("indicator", &ButtonOpenFortunePage::indicator);
    members.Required("lblTime", &ButtonOpenFortunePage::lblTime);
    members.Service(&ButtonOpenFortunePage::controller);
}

void ButtonOpenFortunePage::OnEnable() {
    if (GameData::rouletteItems.empty()) return GetObject().Destroy();  // the server has no wheel
    for (const EventId id : {EventId::TimerTick, EventId::OnLanguageChange})
        subscriptions.Add(id, {this, &ButtonOpenFortunePage::UpdateElements});
    UpdateElements();
}

void ButtonOpenFortunePage::UpdateElements(EventId, EventInfo*) {
    // A prize is left when the player closed the window before the wheel stood still.
    const bool isPrizeLeft = !controller->IsAwardObtained();
    indicator->SetValue(isPrizeLeft || controller->CanSpinTheRoulette() ? "!" : "");
    const bool isWaiting =
        !isPrizeLeft && !controller->IsAllAttemptsUsed() && controller->IsWaitingForNextAttempt();
    lblTime->GetObject().SetActive(isWaiting);
    if (isWaiting) lblTime->SetText(Clock::GetTimerString(controller->TimeToNextAttempt(), false));
}
