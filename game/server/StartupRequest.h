#pragma once

#include <memory>
#include <string>

#include "engine/base/Value.h"
#include "engine/scene/Component.h"
#include "engine/scene/Task.h"
#include "game/app/Dispatcher.h"

class GameData;
class IMessageBox;
class IProfile;

namespace Http {

class IResponse;
class Manager;
class Request;

/// Asks the game server for everything that the game needs, once the server is chosen: rules, catalogue, clock, who the
/// player is. Then game data is filled, and ServerDataReceived is sent. Whatever goes wrong the player reads; the
/// start goes no further then. It stands beside game data, for the whole run.
class StartupRequest : public engine::Component {
    ENGINE_CLASS(StartupRequest)
public:
    /// Once they have arrived it does nothing.
    void ReceiveServerData();
    /// What the server learns about the device.
    static engine::Value CollectSystemInfo();

protected:
    void OnCreate() override;

private:
    void StartInit(EventId, EventInfo*) { ReceiveServerData(); }
    engine::Routine Run();
    /// False when the player wants to go, or nothing could be sent.
    engine::Task<bool> RequestOptions(std::shared_ptr<Request>& request);
    engine::Task<bool> WantsRetry();
    /// Tells the player what is wrong with a response. False when it is a good one.
    static bool IsFailure(IResponse& response);
    /// Whether the start goes on.
    bool Read(IResponse& response);

    GameData* gameData = nullptr;
    IProfile* profile = nullptr;
    IMessageBox* messageBox = nullptr;
    Manager* http = nullptr;
    Dispatcher::Subscriptions subscriptions;
};

}  // namespace Http
