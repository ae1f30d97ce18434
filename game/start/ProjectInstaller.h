#pragma once

#include "engine/services/Installer.h"
#include "game/progression/leaderboards/Leagues.h"

/// Binds the application-wide services. Those marked AtStart are created in this order.
class ProjectInstaller : public engine::Installer {
    ENGINE_CLASS(ProjectInstaller)
public:
    void InstallBindings(engine::Container& container) override;

private:
    std::shared_ptr<engine::Template> analytics, installAttribution, inputManager, splashScreen, messageBox;
    Leagues::Settings leagues;
};
