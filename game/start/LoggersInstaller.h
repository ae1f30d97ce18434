#pragma once

#include "engine/services/Installer.h"
#include "game/app/LoggerStage.h"

/// Binds a log channel for each name, plus the default one. The game's own channels exist even without settings.
class LoggersInstaller : public engine::Installer {
    ENGINE_CLASS(LoggersInstaller)
public:
    void InstallBindings(engine::Container& container) override;

private:
    VQ::Logger::ChannelOptions defaultChannel;
    std::vector<VQ::Logger::ChannelOptions> channels;
};
