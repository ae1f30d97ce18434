// Hands the server's data to the features that keep a part of it.
//
//     source.GameServerDataProcessor().Subscribe({this, &QuestsController::ProcessServerData});
#pragma once

#include "engine/base/Delegate.h"
#include "engine/base/Value.h"

/// One kind of data. Who subscribes twice is called twice.
class IServerDataProcessor {
public:
    /// The table is the same for all: what one changes, later ones see changed.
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
    /// What a response changes in the profile.
    virtual IServerDataProcessor& ProfileServerChangesProcessor() = 0;
};
