/*
 * Keeps what the hangar's bindings are given, filled in from outside before InstallBindings reads
 * it.
 */
#pragma once

#include "engine/services/Installer.h"
#include "engine/services/Pool.h"
#include "game/ui/windows/UISettings.h"

class PushNotifications;

/// The services of the hangar.
class HangarInstaller : public engine::Installer {
    ENGINE_CLASS(HangarInstaller)
public:
    void InstallBindings(engine::Container& container) override;

private:
    // Not owned, and required: InstallBindings dereferences it.
    PushNotifications* pushNotifications = nullptr;
    engine::PoolSettings mapSelectorPool;
    std::shared_ptr<UISettings> defaultUISettings;
    float screenSizeObserveRate = 3;
};
