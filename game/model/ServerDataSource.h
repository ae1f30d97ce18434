#pragma once

#include <vector>

#include "game/model/IServerDataSource.h"

class ServerDataProcessor : public IServerDataProcessor {
public:
    void Subscribe(const Handler& handler) override;
    void Unsubscribe(const Handler& handler) override;
    void ProcessServerData(engine::Value data) override;

private:
    std::vector<Handler> eventSubscribeHandlers;
};

class ServerDataSource : public IServerDataSource {
public:
    IServerDataProcessor& GameServerDataProcessor() override { return gameServerDataProcessor; }
    IServerDataProcessor& ProfileServerDataProcessor() override { return profileServerDataProcessor; }
    IServerDataProcessor& ProfileServerChangesProcessor() override { return profileServerChangesProcessor; }

private:
    ServerDataProcessor gameServerDataProcessor, profileServerDataProcessor, profileServerChangesProcessor;
};
