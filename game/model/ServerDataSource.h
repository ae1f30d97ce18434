/*
 * Gives the features three separate channels for the server's data: the game's, the profile's and
 * the profile's changes. A feature subscribes a handler to the channel it needs, and
 * ProcessServerData on that channel then calls it. Handlers of one channel don't hear of the
 * others.
 */
#pragma once

#include "game/model/IServerDataSource.h"
#include "game/util/HandlerList.h"

class ServerDataProcessor : public IServerDataProcessor {
public:
    void Subscribe(const Handler& handler) override { eventSubscribeHandlers.Add(handler); }
    void Unsubscribe(const Handler& handler) override { eventSubscribeHandlers.Remove(handler); }
    void ProcessServerData(engine::Value data) override;

private:
    HandlerList<Handler> eventSubscribeHandlers;
};

class ServerDataSource : public IServerDataSource {
public:
    /* These accessors return references to members, so they are valid only as long as the source
       itself. */
    IServerDataProcessor& GameServerDataProcessor() override { return gameServerDataProcessor; }
    IServerDataProcessor& ProfileServerDataProcessor() override { return profileServerDataProcessor; }
    IServerDataProcessor& ProfileServerChangesProcessor() override { return profileServerChangesProcessor; }

private:
    ServerDataProcessor gameServerDataProcessor, profileServerDataProcessor, profileServerChangesProcessor;
};
