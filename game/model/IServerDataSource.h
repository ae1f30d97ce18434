// Distributes server data to the features that store parts of it.
//
//     source.GameServerDataProcessor().Subscribe({this, &QuestsController::ProcessServerData});
#pragma once

#include "engine/base/Delegate.h"
#include "engine/base/Value.h"

/// The subscribers for one kind of data. A handler that subscribes twice is called twice.
class IServerDataProcessor {
public:
    /// All handlers get the same table, so later ones see the changes of earlier ones.
    using Handler = engine::Delegate<void(engine::Value& data)>;

    virtual ~IServerDataProcessor() = default;
    virtual void Subscribe(const Handler& handler) = 0;
    virtual void Unsubscribe(const Handler& handler) = 0;
    /// Calls the handlers in subscription order, including those added meanwhile. All of them run even if
    /// some throw; the first exception is rethrown at the end.
    virtual void ProcessServerData(engine::Value data) = 0;
};

class IServerDataSource {
public:
    virtual ~IServerDataSource() = default;
    /// The options of the whole game, once at start-up.
    virtual IServerDataProcessor& GameServerDataProcessor() = 0;
    /// A whole profile.
    virtual IServerDataProcessor& ProfileServerDataProcessor() = 0;
    /// The profile changes in a response.
    virtual IServerDataProcessor& ProfileServerChangesProcessor() = 0;
};
