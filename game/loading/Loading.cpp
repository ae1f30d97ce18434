/*
 * Takes the game through the loading scene to the scene that was requested. LoadScene puts the
 * request into the shared LoadingState and opens the loading scene, whose OnStart launches a
 * LoadingFlow. The flow goes through its steps in order: bundles, texts, the rest of a first
 * start, the licence, then the target scene. It takes the request out of the state before loading,
 * so a request made meanwhile is noticed afterwards and begins another pass. Exceptions from the
 * steps end up in Start, which reports them.
 */
#include "game/loading/Loading.h"

#include "engine/base/Log.h"
#include "engine/content/Content.h"
#include "engine/graphics/Graphics.h"
#include "engine/services/Container.h"
#include "engine/system/Files.h"
#include "engine/system/Settings.h"
#include "game/app/bundles/AssetBundleManager.h"
#include "game/battle/matchmaking/MatchMaker.h"
#include "game/loading/AdviceManager.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/model/catalogue/VehicleInfo.h"
#include "game/model/profile/UserVehicle.h"
#include "game/ports/IBattleEntry.h"
#include "game/ports/IHangarController.h"
#include "game/ports/LoadingState.h"
#include "game/server/BattleServer.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/windows/ISplashScreen.h"
#include "game/vehicle/bodykits/PatternStorage.h"

using AssetBundles::AssetBundleManager;
using engine::NextFrame;
using engine::RealSeconds;
using engine::Task;
using engine::Until;

ENGINE_MEMBERS(Loading, engine::Component) {
    members.Service(&Loading::state);
    members.Service(&Loading::gameData);
    members.Service(&Loading::profile);
    members.Service(&Loading::battleServer);
    members.Service(&Loading::battleEntry);
    members.Service(&Loading::sceneLauncher);
    members.Service(&Loading::splashScreen);
    members.Service(&Loading::adviceManager);
    members.Service(&Loading::container);
    members.Field("eulaTemplate", &Loading::eulaTemplate);
    members.Field("updateGameTemplate", &Loading::updateGameTemplate);
}

namespace {

// A newcomer comes here from his training, which a failed save makes him repeat.
constexpr int kSaveRetries = 3;
constexpr float kRetrySeconds = 2;

}  // namespace

/// One pass through the loading scene. It copies what it needs, because it outlives the scene.
class LoadingFlow {
public:
    // Dereferences every service pointer, so they must have been injected before this runs. The
    // templates are copied as shared pointers and stay usable after the component is gone.
    explicit LoadingFlow(const Loading& scene)
        : state(*scene.state),
          gameData(*scene.gameData),
          profile(*scene.profile),
          battleServer(*scene.battleServer),
          battleEntry(*scene.battleEntry),
          sceneLauncher(*scene.sceneLauncher),
          splashScreen(*scene.splashScreen),
          adviceManager(*scene.adviceManager),
          container(*scene.container),
          eulaTemplate(scene.eulaTemplate),
          updateGameTemplate(scene.updateGameTemplate) {}

    /// Every failure is shown to the player, who would otherwise be stuck at the splash screen.
    static Task<> Start(std::shared_ptr<LoadingFlow> flow) {
        try {
            // The pointer was passed by value and lives in this coroutine's frame. That keeps the
            // flow alive until Run ends, although OnStart holds no pointer to it.
            co_await flow->Run();
        } catch (const std::exception& failure) {
            engine::LogError("The game can't be loaded: {0}", failure.what());
            GameData::CriticalError(Localizer::GetText("CantLoad"));
        }
    }

private:
    Task<> Run() {
        engine::Graphics::KeepAwake(true);
        splashScreen.SetActive(true, IHangarController::FirstEnter ? "" : adviceManager.GetRandomAdvice());
        splashScreen.ShowWaitingIndicator(true);
        // Later passes find the flag set and skip this block. It is set last, so a failed
        // initialization leaves it false and another pass would try again.
        if (!state.IsBundlesLoaded) {
            AssetBundleManager::SetSourceAssetBundleURL(engine::ContentFolder());
            AssetBundleManager::SetLogMode(AssetBundleManager::LogMode::JustErrors);
            if (!co_await AssetBundleManager::Initialize()) throw engine::Error("its content is missing");
            engine::Graphics::KeepAwake(false);
            splashScreen.ShowAssetBundlesDownloadBar(false);
            state.IsBundlesLoaded = true;
        }
        co_await Until(&Localizer::HasTexts);
        ShowProgress(0.3f, IHangarController::FirstEnter ? "lblConnecting" : "lblLoading");
        co_await TwoFrames();
        // On false the update window or the error has already been shown, and the flow ends
        // without loading a scene.
        if (IHangarController::FirstEnter && !co_await FinishStart()) co_return;

        // The licence window stays until Load has finished. The handle is tested then, because the
        // window may already be gone.
        engine::Handle<engine::SceneObject> eula;
        if (!profile.EULA()) {
            if (!eulaTemplate) throw engine::Error("there is no window with the licence agreement");
            HideSplashScreen();
            eula = container.Create(*eulaTemplate);
            // EULAController only sends the acceptance and hides the dialog. The flow goes on when
            // the profile itself says that the licence is accepted.
            co_await Until([this] { return profile.EULA(); });
            splashScreen.SetActive(true);  // until the hangar is ready
            splashScreen.ShowWaitingIndicator(true);
        }
        co_await Load();
        if (eula) eula->Destroy();
    }

    /// The rest of startup, once the server data has arrived. Returns false when startup must stop.
    Task<bool> FinishStart() {
        const std::string hangar = sceneLauncher.HangarSceneName();
        hangarAhead = AssetBundleManager::LoadObjectsAsync(HelpTools::GameBundle("scenes/" + hangar), hangar);
        co_await Until([] { return GameData::ServerDataReceived(); });
        ShowProgress(0.6f, "lblLoading");
        co_await TwoFrames();
        // The update window takes the place of the splash screen, and false keeps Run from going
        // on to a scene.
        if (gameData.ImportantUpdate()) {
            container.Create(*updateGameTemplate);
            HideSplashScreen();
            co_return false;
        }
        co_await LoadPatternEntitiesFromBundles();

        // Both the battle end's response and the profile's carry the balance, so the older one must not
        // arrive last.
        while (battleServer.IsWaitingForBattleEnd())
            co_await NextFrame();
        // One try and three retries: the counter runs 3, 2, 1, 0, and the fourth failed save stops
        // the start. The pause comes only between tries, so there are at most three pauses of two
        // seconds.
        for (int retries = kSaveRetries; !co_await SaveProfile(); --retries) {
            if (retries == 0) {
                GameData::CriticalError(Localizer::GetText("ServerDataError"));
                co_return false;
            }
            co_await RealSeconds(kRetrySeconds);
        }
        // Raised only after the save has succeeded, so a start that gave up above isn't counted.
        // The save above went out with the old count.
        profile.SetLaunchesCount(profile.LaunchesCount() + 1);
        if (const auto vehicle = profile.InstalledVehicleInfo())
            vehicleAhead = AssetBundleManager::LoadGameAssetAsync<engine::Template>(
                "vehicles/hangar", vehicle->TemplateNameHangar());
        co_return true;
    }

    // Makes the callback awaitable. The optional is empty while the answer is pending, and holds
    // false after a failed save, so the two can't be confused. The callback shares ownership of it
    // and can still write if this task has ended.
    Task<bool> SaveProfile() {
        const auto saved = std::make_shared<std::optional<bool>>();
        profile.SaveToServer([saved](Http::IResponse*, bool success) { *saved = success; });
        co_await Until([saved] { return saved->has_value(); });
        co_return **saved;
    }

    Task<> Load() {
        // This only selects the text. The tutorial's map isn't in the state yet at this point, so
        // an empty name alone wouldn't prove that the hangar comes next.
        const bool toHangar = state.sceneToLoad.empty() && !profile.IsBattleTutorial();
        ShowProgress(0.8f, toHangar ? "lblEnteringHangar" : "lblLoading");
        co_await engine::Content::Current().ReleaseUnused();
        if (!IHangarController::FirstEnter) co_await RealSeconds(0.3f);  // let the previous scene finish
        // FinishStart has the same wait but runs only on the first entry. A return from battle
        // relies on this one.
        co_await Until([this] { return !battleServer.IsWaitingForBattleEnd(); });
        if (profile.IsBattleTutorial()) co_await SwitchToBattleTutorial();

        // Taking the name out leaves the state empty, so a name found there after the load must be
        // a newer request.
        std::string scene = std::exchange(state.sceneToLoad, {});
        if (scene.empty()) scene = sceneLauncher.HangarSceneName();
        // The extra bindings are taken out in the same way. They apply to this scene alone and
        // don't leak into the next one.
        if (!co_await AssetBundleManager::LoadLevelAsync(HelpTools::GameBundle("scenes/" + scene), scene,
                                                         false, std::exchange(state.extraBindingsToPass, {})))
            throw engine::Error("the scene " + scene + " is missing");
        // GotoLoadingScene returned without effect while the loading scene was active, so a
        // request made during that time has to be picked up here.
        if (!state.sceneToLoad.empty())
            sceneLauncher.GotoLoadingScene();  // another scene was requested meanwhile
    }

    // Sends a newcomer to the tutorial battle, on the first entry and only if there is a map for
    // it. EnterBattle doesn't load the map: when the ad calls back, it stores the map's name in
    // the state. Load reads the name right after this step, or finds it after its own scene if the
    // callback came during that load.
    Task<> SwitchToBattleTutorial() {
        if (!IHangarController::FirstEnter) co_return;
        co_await Until([this] { return profile.EULA(); });
        const std::optional<MapId> map = GameData::GetTutorialMapId();
        if (!map) co_return;
        // The battle uses the tutorial's vehicle and upgrades with an empty consumable inventory.
        // This comes before EnterBattle, which saves the profile.
        profile.SetConsumableInventory({});
        battleEntry.SetMainVehicle(std::make_shared<UserVehicle>(
            GameData::CurrentTutorialVehicleId(),
            std::make_shared<VehicleUpgrades>(GameData::CurrentTutorialVehicleUpgrades())));
        sceneLauncher.EnterBattle(
            *map, [](engine::Container& battle) { battle.Bind<IMatchMaker>().To<MatchMaker>(); });
    }

    // The decals are requested after the patterns have arrived, and Fill gets both together. An
    // exception from either load leaves the storage as it was.
    Task<> LoadPatternEntitiesFromBundles() {
        engine::LogInfo("[PatternStorage] Load patterns from bundle");
        const auto patterns =
            co_await AssetBundleManager::LoadAllGameAssetsAsync<PatternOptionsAsset>("vehicles/patterns");
        const auto decals = co_await AssetBundleManager::LoadGameAssetAsync<DecalOptionsAsset>(
            "vehicles/decals", "DecalSettings");
        PatternStorage::Fill(patterns, decals);
    }

    // Called after ShowProgress, so that the new text has frames to be drawn in before the next
    // step.
    static Task<> TwoFrames() {
        co_await NextFrame();
        co_await NextFrame();
    }
    void ShowProgress(float fraction, std::string_view textKey) {
        splashScreen.SetDownloadInfo(fraction, Localizer::GetText(textKey));
    }
    void HideSplashScreen() {
        splashScreen.SetActive(false);
        splashScreen.ShowWaitingIndicator(false);
    }

    LoadingState& state;
    GameData& gameData;
    IProfile& profile;
    BattleServer& battleServer;
    IBattleEntry& battleEntry;
    ISceneLauncher& sceneLauncher;
    ISplashScreen& splashScreen;
    AdviceManager& adviceManager;
    engine::Container& container;  // of the loading scene
    const std::shared_ptr<engine::Template> eulaTemplate, updateGameTemplate;
    // The hangar loads while the start waits for the server.
    Task<engine::NewTree> hangarAhead;
    Task<std::shared_ptr<engine::Template>> vehicleAhead;
};

void Loading::OnStart() {
    LoadingFlow::Start(std::make_shared<LoadingFlow>(*this));
}

void Loading::LoadScene(ISceneLauncher& launcher, LoadingState& state, std::string scene,
                        ISceneLauncher::ExtraBindings extraBindings) {
    // A request for the hangar leaves PreviousScene alone: after a battle map and then the hangar,
    // it still holds the map's name. The copy is made before the move below, and the state is
    // filled before GotoLoadingScene, because the new flow reads it.
    if (scene != launcher.HangarSceneName()) state.PreviousScene = scene;
    state.sceneToLoad = std::move(scene);
    state.extraBindingsToPass = std::move(extraBindings);
    launcher.GotoLoadingScene();  // otherwise the running flow handles it
}

// With game "a" and version "1.2", the setting is followed by "/files/assets/a/1.2/".
void Loading::SetUrlForDevelopmentBuild(std::string_view game, std::string_view version) {
    AssetBundleManager::SetSourceAssetBundleURL(
        engine::Format("{0}/files/assets/{1}/{2}/", engine::Setting("bundle_server"), game, version));
}

void Loading::SetUrlForEditor() {
    AssetBundleManager::SetSourceAssetBundleDirectory(
        engine::Format("/AssetBundles/{0}", AssetBundles::GetPlatformForAssetBundles()));
}
