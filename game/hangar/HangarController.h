// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/content/Template.h"
#include "engine/scene/Component.h"
#include "game/app/EventId.h"
#include "game/ports/IHangarController.h"

class EventInfo;
class IHangarCamera;
class IProfile;
class ISceneLauncher;
class ISplashScreen;
class IThirdPartyAdsManager;
class UIFrame;

/// Starts the hangar: the player's vehicle, fuel for the time away, then the services that wait for AfterHangarInit.
class HangarController : public engine::Component, public IHangarController {
    ENGINE_CLASS(HangarController)
public:
    bool IsInitialized() const override { return isInitialized; }
    void RefuelByTime(double seconds) override;
    void OnBackButtonClick() override;
    void QuitGame(IMessageBox::Answer answer) override;
    void ShowAdsAndQuitGame() override;

protected:
    void OnCreate() override;
    void OnStart() override;
    void OnFrame() override;
    void OnLateFrame() override;
    void OnDestroy() override;

private:
    engine::Routine RealStart();
    void HangarTimerTick(EventId, EventInfo*);

    /// What the player meets once the hangar has come up.
    void OpenFirstWindow();

    std::shared_ptr<engine::Template> mainMenu, enterNickName, quitGame;  // windows
    IProfile* profile = nullptr;
    ISplashScreen* splashScreen = nullptr;
    ISceneLauncher* sceneLauncher = nullptr;
    IHangarCamera* hangarCamera = nullptr;
    IThirdPartyAdsManager* thirdPartyAdsManager = nullptr;
    UIFrame* uiFrame = nullptr;
    bool isInitialized = false;
    bool isBackTaken = false;  // by the message that the player had before him
    float lastTick = 0;        // by the server's clock
};
