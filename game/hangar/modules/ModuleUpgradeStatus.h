#pragma once

#include "engine/interface/UIImage.h"
#include "game/app/Dispatcher.h"

class IProfile;

/// The badge on the module shop's button: a module can still be upgraded, or is being delivered.
class ModuleUpgradeStatus : public engine::Component {
    ENGINE_CLASS(ModuleUpgradeStatus)
protected:
    void OnCreate() override;

private:
    void OnChanged(EventId, EventInfo*);

    engine::Handle<engine::UIImage> imgUpgrade;
    engine::Color awaitedColor, defaultColor;
    IProfile* profile = nullptr;
    Dispatcher::Subscriptions subscriptions;
};
