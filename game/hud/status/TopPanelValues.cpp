#include "game/hud/status/TopPanelValues.h"

#include "engine/interface/Label.h"
#include "engine/interface/UIImage.h"
#include "game/app/Clock.h"
#include "game/app/Events.h"
#include "game/battle/BattleController.h"
#include "game/hud/Flags.h"
#include "game/model/IProfile.h"
#include "game/ui/tweens/TweenBase.h"

ENGINE_MEMBERS(TopPanelValues, engine::Component) {
    members.Required("earnedExperience", &TopPanelValues::earnedExperience);
    members.Required("earnedGold", &TopPanelValues::earnedGold);
    members.Required("earnedSilver", &TopPanelValues::earnedSilver);
    members.Required("lblTimer", &TopPanelValues::lblTimer);
    members.Required("nickName", &TopPanelValues::nickName);
    members.Required("countryFlag", &TopPanelValues::countryFlag);
    members.Required("flagsAtlas", &TopPanelValues::flagsAtlas);
    members.Property("CriticalTime", &TopPanelValues::IsTimerPulsing, &TopPanelValues::SetTimerPulsing);
    members.Service(&TopPanelValues::gameData);
    members.Service(&TopPanelValues::profile);
}

void TopPanelValues::OnCreate() {
    Instance = this;
    if (profile->IsBattleTutorial()) {
        lblTimer->GetObject().SetActive(false);
        SetEnabled(false);
    }
    for (const auto& label : {earnedGold, earnedSilver, nickName})
        label->SetText("");
    earnedExperience->SetText("0");

    subscriptions.Add(EventId::MainVehicleAppeared, {this, &TopPanelValues::OnMainVehicleAppeared},
                      Dispatcher::LOW_PRIORITY);
    subscriptions.Add(EventId::ExperienceAcquired, {this, &TopPanelValues::OnExperienceAcquired});
    subscriptions.Add(EventId::ProfileMoneyChange, {this, &TopPanelValues::OnProfileMoneyChange});
    subscriptions.Add(EventId::FlagSettingsChanged, {this, &TopPanelValues::OnFlagSettingsChanged});
    subscriptions.Add(EventId::TimerTick, {this, &TopPanelValues::OnTimerTick});
}

void TopPanelValues::OnStart() {
    if (!hasVehicleAppeared) GetObject().SetActive(false);
}

void TopPanelValues::SetEarnedGold(int gold) {
    if (Instance) Instance->earnedGold->SetText(GameData::GetCultureSpecificFormatOfNumber(gold));
}

void TopPanelValues::SetEarnedSilver(int silver) {
    if (Instance) Instance->earnedSilver->SetText(GameData::GetCultureSpecificFormatOfNumber(silver));
}

std::string TopPanelValues::NickName() {
    return Instance ? Instance->nickName->GetText() : "";
}

void TopPanelValues::SetNickName(std::string_view name) {
    if (Instance) Instance->nickName->SetText(name);
}

void TopPanelValues::SetTimer(std::string_view text) {
    if (Instance) Instance->lblTimer->SetText(text);
}

void TopPanelValues::ShowCriticalTime(bool showCritTime, int) {
    if (Instance) Instance->SetTimerPulsing(showCritTime);
}

void TopPanelValues::SetTimerPulsing(bool isPulsing) {
    auto* tween = lblTimer->GetObject().Get<TweenBase>();
    if (std::exchange(criticalTime, isPulsing) == isPulsing || !tween) return;
    tween->Stop();
    tween->SetToInitialState();
    tween->SetEnabled(isPulsing);
}

bool TopPanelValues::CanBuyProlong() {
    return Instance &&
           Instance->profile->CanBuy(VQ::Price::Gold(BattleController::Instance->CurrentProlongPrice()));
}

void TopPanelValues::OnMainVehicleAppeared(EventId, EventInfo*) {
    hasVehicleAppeared = true;
    OnFlagSettingsChanged(EventId::Manual, nullptr);
    OnTimerTick(EventId::Manual, nullptr);
    GetObject().SetActive(true);
}

void TopPanelValues::OnExperienceAcquired(EventId, EventInfo* info) {
    earnedExperienceInt += info->As<AmountEvent>().amount;
    earnedExperience->SetText(GameData::GetCultureSpecificFormatOfNumber(earnedExperienceInt));
}

void TopPanelValues::OnProfileMoneyChange(EventId, EventInfo* info) {
    const auto money = info->As<MoneyEvent>();
    SetEarnedGold(money.gold);
    SetEarnedSilver(money.silver);
}

void TopPanelValues::OnFlagSettingsChanged(EventId, EventInfo*) {
    const bool isShown = !profile->IsHideMyFlag() && profile->AvatarOption() != AvatarOption::ShowOnlyAvatars;
    countryFlag->GetObject().SetActive(isShown);
    if (isShown) countryFlag->SetSprite(FindFlag(*flagsAtlas, gameData->FlagSprite()));
}

void TopPanelValues::OnTimerTick(EventId, EventInfo*) {
    const int remaining = BattleController::TimeRemaining();
    if (remaining < 0) return;
    SetTimer(engine::Format("{0:00}:{1:00}", remaining / Clock::MINUTE_SECONDS,
                            remaining % Clock::MINUTE_SECONDS));
}
