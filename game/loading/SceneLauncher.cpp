/*
 * Moves the game between scenes by way of the loading scene. EnterBattle and ReturnToHangar pass
 * the target's name to Loading::LoadScene, which stores it in the shared state and calls
 * GotoLoadingScene. That call does nothing while the loading scene is active or being opened, so
 * repeated requests open it once.
 */
#include "game/loading/SceneLauncher.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/content/Content.h"
#include "engine/rooms/RoomClient.h"
#include "engine/scene/World.h"
#include "engine/services/Container.h"
#include "game/app/Dispatcher.h"
#include "game/loading/Loading.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/ports/IBattleStatistics.h"
#include "game/ports/IThirdPartyAdsManager.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/windows/ISplashScreen.h"

ENGINE_MEMBERS(SceneLauncher, engine::Component) {
    members.Service(&SceneLauncher::container);
    members.Service(&SceneLauncher::profile);
    members.Service(&SceneLauncher::splashScreen);
    members.Service(&SceneLauncher::adsManager);
    members.Service(&SceneLauncher::battleStatistics);
    members.Service(&SceneLauncher::loading);
}

std::optional<MapId> SceneLauncher::CurrentMap() const {
    const std::string& scene = engine::World::Current().ActiveScene().Name();
    return scene.empty() ? std::nullopt : engine::ParseEnum<MapId>(scene, false);
}

std::string SceneLauncher::GetHangarSceneName(bool isVip) {
    std::string title = GameData::InterfaceShortName();
    // A short name "VL2" gives "scnh_vl2_standart" without VIP. Loading builds the bundle's path
    // from this name, so the spelling has to match the content.
    std::transform(title.begin(), title.end(), title.begin(),
                   [](unsigned char letter) { return std::tolower(letter); });
    return "scnh_" + title + (isVip ? "_premium" : "_standart");
}
std::string SceneLauncher::HangarSceneName() const {
    return GetHangarSceneName(profile->IsPlayerVIP());
}

void SceneLauncher::GotoLoadingScene() {
    if (isOpeningLoadingScene || CurrentMap() == MapId::LoadingScene) return;
    // Set before the coroutine starts, since that may return here at its first wait, before the
    // scene is open.
    isOpeningLoadingScene = true;
    OpenLoadingScene(this);
}

// Static and given a handle, because the launcher can be destroyed during the wait. The handle is
// tested after it, before members are touched. Success and failure both clear the flag, so a
// failed opening can be tried again.
engine::Task<> SceneLauncher::OpenLoadingScene(engine::Handle<SceneLauncher> self) {
    const std::string name(engine::NameOf(MapId::LoadingScene));
    try {
        engine::NewTree objects = co_await engine::Content::Current().LoadScene(name);
        if (!self) co_return;
        self->isOpeningLoadingScene = false;
        self->splashScreen->SetActive(true);  // the loading scene starts a frame later, which would be black
        self->container->OpenScene(name, std::move(objects));
    } catch (const std::exception& failure) {
        engine::LogError("The loading scene can't be opened: {0}", failure.what());
        if (!self) co_return;
        self->isOpeningLoadingScene = false;
        GameData::CriticalError(Localizer::GetText("CantLoad"));
    }
}

void SceneLauncher::EnterBattle(MapId map, ExtraBindings extraBindings) {
    engine::RoomClient::Current().SetOffline(profile->IsBattleTutorial());
    Dispatcher::Send(EventId::WentToBattle);
    battleStatistics->ResetBattleStats();
    profile->SaveToServer();
    // The scene change waits for the ad's callback. The map and the bindings are captured by copy,
    // as this method may have returned by then.
    adsManager->ShowInterstitialVideo(AdsShowingMode::BeforeBattle, [this, map, extraBindings] {
        Loading::LoadScene(*this, *loading, std::string(engine::NameOf(map)), extraBindings);
    });
}

void SceneLauncher::ReturnToHangar() {
    engine::LogInfo("!!! EXIT BATTLE !!!");
    splashScreen->ShowWaitingIndicator(false);
    Loading::LoadScene(*this, *loading, HangarSceneName());
}
