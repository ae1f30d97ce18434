#pragma once

#include "engine/content/Template.h"
#include "engine/scene/Component.h"
#include "game/ports/ISceneLauncher.h"

class AdviceManager;
class BattleServer;
class GameData;
class IBattleEntry;
class IProfile;
class ISplashScreen;
struct LoadingState;

/// A component of the loading scene, through which every scene change goes. Its flow finishes the start-up if
/// needed, and loads the requested scene. The flow outlives the loading scene.
class Loading : public engine::Component {
    ENGINE_CLASS(Loading)
public:
    /// The entry point for every scene change. An empty name means the hangar.
    static void LoadScene(ISceneLauncher& launcher, LoadingState& state, std::string scene,
                          ISceneLauncher::ExtraBindings extraBindings = {});
    /// Other sources of bundles, for development: the server that the setting "bundle_server" names, and a folder
    /// "AssetBundles" in the content.
    static void SetUrlForDevelopmentBuild(std::string_view game, std::string_view version);
    static void SetUrlForEditor();

protected:
    void OnStart() override;

private:
    friend class LoadingFlow;

    // All but the container live as long as the application.
    LoadingState* state = nullptr;
    GameData* gameData = nullptr;
    IProfile* profile = nullptr;
    BattleServer* battleServer = nullptr;
    IBattleEntry* battleEntry = nullptr;
    ISceneLauncher* sceneLauncher = nullptr;
    ISplashScreen* splashScreen = nullptr;
    AdviceManager* adviceManager = nullptr;
    engine::Container* container = nullptr;
    std::shared_ptr<engine::Template> eulaTemplate;
    std::shared_ptr<engine::Template> updateGameTemplate;
};
