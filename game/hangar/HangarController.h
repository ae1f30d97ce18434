#pragma once

#include "engine/scene/Component.h"
#include "game/hangar/IHangarController.h"

class IProfile;
class ISplashScreen;

/// Starts the hangar: fuel for the time away, then the services that wait for AfterHangarInit.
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

    IProfile* profile = nullptr;
    ISplashScreen* splashScreen = nullptr;
    bool isInitialized = false;
};
