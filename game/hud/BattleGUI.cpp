#include "game/hud/BattleGUI.h"

#include "engine/interface/Label.h"
#include "game/hud/BattleSettings.h"
#include "game/hud/aiming/ModuleGunSight.h"
#include "game/hud/score/StatTable.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/ports/ISocialSettings.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/windows/ISplashScreen.h"
#include "game/util/MiscTools.h"

using MiscTools::SetObjectsActivity;

ENGINE_MEMBERS(BattleGUI, engine::Component) {
    members.Field("hideBeforeBattleEnter", &BattleGUI::hideBeforeBattleEnter);
    members.Field("disableOnTutorial", &BattleGUI::disableOnTutorial);
    members.Required("lblStatusBar", &BattleGUI::lblStatusBar);
    members.Required("gunSight", &BattleGUI::gunSight);
    members.Field("floatingJoystick", &BattleGUI::floatingJoystick);
    members.Service(&BattleGUI::profile);
    members.Service(&BattleGUI::splashScreen);
}

void BattleGUI::OnCreate() {
    IsInitialized = false;
    Instance = this;
    subscriptions.Add(EventId::MainVehicleAppeared, {this, &BattleGUI::OnMainVehicleAppeared});
    subscriptions.Add(EventId::BeforeReconnecting, {this, &BattleGUI::OnBattleInterrupted});
    subscriptions.Add(EventId::BattleEnd, {this, &BattleGUI::OnBattleInterrupted});
}

void BattleGUI::OnStart() {
    splashScreen->SetActive(false);
    splashScreen->ShowWaitingIndicator(false);
    if (IsInitialized) return;  // offline, the vehicle can appear within the first frame
    HideGunSight();
    SetStatusText(Localizer::GetText("ConnectionTry"));
    SetObjectsActivity(hideBeforeBattleEnter, false);
}

void BattleGUI::OnMainVehicleAppeared(EventId, EventInfo*) {
    SetObjectsActivity(hideBeforeBattleEnter, true);
    if (profile->IsBattleTutorial()) SetObjectsActivity(disableOnTutorial, false);
    IsInitialized = true;
    Dispatcher::Send(EventId::BattleGUIIntialized, EventInfo_SimpleEvent());
}

void BattleGUI::SetStatusText(std::string_view text) {
    if (!Instance) return;
    Instance->lblStatusBar->GetObject().SetActive(!text.empty());
    if (!text.empty()) Instance->lblStatusBar->SetText(text);
}

bool BattleGUI::IsWindowOnScreen() {
    return StatTable::OnScreen() || BattleSettings::OnScreen();
}

bool BattleGUI::IsTargetPlatformForShowingJoysticks() {
    return GameData::IsMobilePlatform() && !ISocialSettings::IsWebPlatform();
}

void BattleGUI::HideGunSight() {
    if (Instance) Instance->gunSight->HideGunSight();
}

void BattleGUI::SetTargetGunSight(engine::Vector3 position, float sqrDistance) {
    if (Instance) Instance->gunSight->SetGunSight(position, sqrDistance);
}
