#include "game/hangar/HangarController.h"

#include "game/app/Dispatcher.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/ui/ISplashScreen.h"

ENGINE_MEMBERS(HangarController, engine::Component) {
    members.Service(&HangarController::profile);
    members.Service(&HangarController::splashScreen);
}

void HangarController::OnCreate() {
    Instance = this;
}
void HangarController::OnStart() {
    StartRoutine(RealStart());
}
void HangarController::OnDestroy() {
    FirstEnter = false;
}

engine::Routine HangarController::RealStart() {
    Dispatcher::Send(EventId::AfterLocalizationLoad, EventInfo_SimpleEvent());
    co_await engine::NextFrame();
    co_await engine::NextFrame();
    const double away = GameData::CurrentTimeStamp() - profile->LastVisit();
    if (profile->LastVisit() > 0 && away > 0) RefuelByTime(away);
    co_await engine::Seconds(0.4f);
    isInitialized = true;
    Dispatcher::Send(EventId::AfterHangarInit, EventInfo_SimpleEvent());
    splashScreen->SetActive(false);
    splashScreen->ShowWaitingIndicator(false);
    FirstEnter = false;
}

void HangarController::RefuelByTime(double seconds) {
    if (GameData::refuellingTime > 0) profile->SetFuel(profile->Fuel() + seconds / GameData::refuellingTime);
}
