#include "game/hangar/HangarController.h"

#include "engine/graphics/Graphics.h"
#include "engine/input/InputPlayer.h"
#include "game/app/Dispatcher.h"
#include "game/app/preferences/CacheManager.h"
#include "game/hangar/HangarVehicle.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/ports/IHangarCamera.h"
#include "game/ports/ISceneLauncher.h"
#include "game/ports/IThirdPartyAdsManager.h"
#include "game/ui/windows/ISplashScreen.h"
#include "game/ui/windows/MessageBox.h"
#include "game/ui/windows/UIFrame.h"

namespace {

const engine::ActionName BACK("Back");
constexpr int BACK_SOUND = 1;  // among the hangar's

}  // namespace

ENGINE_MEMBERS(HangarController, engine::Component) {
    members.Field("mainMenu", &HangarController::mainMenu);
    members.Field("enterNickName", &HangarController::enterNickName);
    members.Field("quitGame", &HangarController::quitGame);
    members.Service(&HangarController::profile);
    members.Service(&HangarController::splashScreen);
    members.Service(&HangarController::sceneLauncher);
    members.Service(&HangarController::hangarCamera);
    members.Service(&HangarController::thirdPartyAdsManager);
    members.Service(&HangarController::uiFrame);
}

void HangarController::OnCreate() {
    if (!GameData::ServerDataReceived()) return sceneLauncher->GotoLoadingScene();
    Instance = this;
    engine::Graphics::KeepAwake(true);
    lastTick = GameData::GetCorrectedTime();
}
void HangarController::OnStart() {
    if (Instance) StartRoutine(RealStart());
}
void HangarController::OnDestroy() {
    Dispatcher::Unsubscribe(EventId::TimerTick, {this, &HangarController::HangarTimerTick});
    FirstEnter = false;
}

engine::Routine HangarController::RealStart() {
    Dispatcher::Send(EventId::AfterLocalizationLoad, EventInfo_SimpleEvent());
    Dispatcher::Send(EventId::VehicleSelected, EventInfo_I(profile->InstalledVehicle()));
    co_await engine::NextFrame();
    co_await engine::NextFrame();
    const double away = GameData::CurrentTimeStamp() - profile->LastVisit();
    if (profile->LastVisit() > 0 && away > 0) RefuelByTime(away);
    Dispatcher::Subscribe(EventId::TimerTick, {this, &HangarController::HangarTimerTick});
    isInitialized = true;
    if (!FirstEnter) profile->SaveToServer();  // what the battle has brought
    co_await engine::RealSeconds(0.4f);
    Dispatcher::Send(EventId::AfterHangarInit, EventInfo_SimpleEvent());
    const HangarVehicle* vehicle = profile->InstalledHangarVehicle();
    co_await engine::Until([&] { return !vehicle || !vehicle->IsLoading(); });
    // The first pictures take longest: they are drawn behind the cover.
    hangarCamera->SetIsOn(true);
    co_await engine::NextFrame();
    co_await engine::NextFrame();
    splashScreen->SetActive(false);
    splashScreen->ShowWaitingIndicator(false);
    CacheManager::ClearOutdatedCache();
    if (FirstEnter) OpenFirstWindow();
    FirstEnter = false;
}

void HangarController::OpenFirstWindow() {
    if (enterNickName && !profile->NickEntered() && !profile->NickRejected())
        uiFrame->OpenWindow(enterNickName, false);
}

void HangarController::OnFrame() {
    if (isInitialized && engine::InputPlayer::Get().WentDown(BACK)) OnBackButtonClick();
}
void HangarController::OnLateFrame() {
    isBackTaken = MessageBox::IsShown();
}
void HangarController::OnBackButtonClick() {
    Dispatcher::Send(EventId::HangarSoundRequired, EventInfo_IB(BACK_SOUND, false));
    if (isBackTaken || MessageBox::IsShown()) return;
    const WindowController* window = uiFrame->CurrentWindow();
    if (window && window->ScreenId() != UIFrame::IdOf(mainMenu)) {
        if (!window->DisableBackButton()) uiFrame->CloseCurrentWindow();
    } else if (quitGame) {
        uiFrame->OpenWindow(quitGame, false);
    }
}

void HangarController::QuitGame(IMessageBox::Answer answer) {
    if (answer == IMessageBox::Answer::Yes) GameData::QuitGame();
}
void HangarController::ShowAdsAndQuitGame() {
    splashScreen->ShowWaitingIndicator(true);
    thirdPartyAdsManager->ShowInterstitialVideo(AdsShowingMode::OnQuit, [splashScreen = splashScreen] {
        splashScreen->ShowWaitingIndicator(false);
        GameData::QuitGame();
    });
}

void HangarController::HangarTimerTick(EventId, EventInfo*) {
    const float now = GameData::GetCorrectedTime();
    RefuelByTime(now - lastTick);
    lastTick = now;
}
void HangarController::RefuelByTime(double seconds) {
    if (GameData::refuellingTime > 0) profile->SetFuel(profile->Fuel() + seconds / GameData::refuellingTime);
}
