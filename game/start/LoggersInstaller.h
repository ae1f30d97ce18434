#pragma once

#include "engine/services/Installer.h"
#include "game/app/LoggerStage.h"

/// One log channel for each name, and one without. The game's own are there without settings.
class LoggersInstaller : public engine::Installer {
    ENGINE_CLASS(LoggersInstaller)
public:
    void InstallBindings(engine::Container& container) override;

private:
    VQ::Logger::ChannelOptions defaultChannel;
    std::vector<VQ::Logger::ChannelOptions> channels;
};
