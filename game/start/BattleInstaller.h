/*
 * Declares the installer that sets up a battle's container, using the player's profile and the
 * default interface settings.
 */
#pragma once

#include "engine/services/Installer.h"
#include "game/ui/windows/UISettings.h"

class IProfile;

/// The services of a battle.
class BattleInstaller : public engine::Installer {
    ENGINE_CLASS(BattleInstaller)
public:
    void InstallBindings(engine::Container& container) override;

private:
    IProfile* profile = nullptr;
    std::shared_ptr<UISettings> defaultUISettings;
};
