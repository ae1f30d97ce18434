#pragma once

#include "engine/services/Installer.h"
#include "game/progression/leaderboards/Leagues.h"

/// The services of the whole application. Those that are made at start are made in this order.
class ProjectInstaller : public engine::Installer {
    ENGINE_CLASS(ProjectInstaller)
public:
    void InstallBindings(engine::Container& container) override;

private:
    std::shared_ptr<engine::Template> analytics, installAttribution, inputManager, splashScreen, messageBox;
    Leagues::Settings leagues;
};
