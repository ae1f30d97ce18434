#pragma once

#include "engine/scene/Component.h"
#include "game/app/EventId.h"
#include "game/hangar/IHangarController.h"

class EventInfo;
class IHangarCamera;
class IProfile;
class ISceneLauncher;
class ISplashScreen;

/// Starts the hangar: the player's vehicle, fuel for the time away, then the services that wait for AfterHangarInit.
class HangarController : public engine::Component, public IHangarController {
    ENGINE_CLASS(HangarController)
public:
    bool IsInitialized() const override { return isInitialized; }
    void RefuelByTime(double seconds) override;

protected:
    void OnCreate() override;
    void OnStart() override;
    void OnDestroy() override;

private:
    engine::Routine RealStart();
    void HangarTimerTick(EventId, EventInfo*);

    IProfile* profile = nullptr;
    ISplashScreen* splashScreen = nullptr;
    ISceneLauncher* sceneLauncher = nullptr;
    IHangarCamera* hangarCamera = nullptr;
    bool isInitialized = false;
    float lastTick = 0;  // by the server's clock
};
