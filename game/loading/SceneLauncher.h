/*
 * Offers scene changes to the game through ISceneLauncher, and holds the services they use.
 */
#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Task.h"
#include "game/ports/ISceneLauncher.h"

class IBattleStatistics;
class IProfile;
class ISplashScreen;
class IThirdPartyAdsManager;
struct LoadingState;

class SceneLauncher : public engine::Component, public ISceneLauncher {
    ENGINE_CLASS(SceneLauncher)
public:
    using MapId = ::MapId;

    /// "scnh_vl2_premium"
    static std::string GetHangarSceneName(bool isVip);

    // Empty if the active scene has no name.
    std::optional<MapId> CurrentMap() const override;
    void GotoLoadingScene() override;
    void EnterBattle(MapId map, ExtraBindings extraBindings = {}) override;
    void ReturnToHangar() override;
    std::string HangarSceneName() const override;

private:
    static engine::Task<> OpenLoadingScene(engine::Handle<SceneLauncher> self);

    engine::Container* container = nullptr;
    IProfile* profile = nullptr;
    // The request is handed over here: Loading::LoadScene writes it, and the flow of the loading
    // scene takes it out.
    LoadingState* loading = nullptr;
    ISplashScreen* splashScreen = nullptr;
    IThirdPartyAdsManager* adsManager = nullptr;
    IBattleStatistics* battleStatistics = nullptr;
    // True from GotoLoadingScene until the loading scene's content has arrived or failed to load.
    // Further calls return at once meanwhile.
    bool isOpeningLoadingScene = false;
};
