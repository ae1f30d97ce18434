/*
 * Holds the two menu templates until InstallBindings hands them to the container.
 */
#pragma once

#include "engine/services/Installer.h"

/// The leaderboards of the hangar.
class ScoresInstaller : public engine::Installer {
    ENGINE_CLASS(ScoresInstaller)
public:
    void InstallBindings(engine::Container& container) override;

private:
    std::shared_ptr<engine::Template> playerMenu, clanMenu;
};
