#pragma once

#include <memory>
#include <string>

#include "engine/base/Value.h"
#include "engine/scene/Component.h"
#include "engine/scene/Task.h"
#include "game/app/Dispatcher.h"

class GameData;
class ILocalizer;
class ILocalServers;
class IMessageBox;
class IProfile;

namespace Http {

class IResponse;
class Manager;
class Request;

/// Once a server is chosen, requests the startup data: rules, catalogue, clock and the player's identity. Then it fills
/// GameData and sends ServerDataReceived. A failure is shown to the player and stops the startup. Lives as long as
/// GameData.
class StartupRequest : public engine::Component {
    ENGINE_CLASS(StartupRequest)
public:
    /// Does nothing once the data has arrived.
    void ReceiveServerData();
    /// The device information sent to the server.
    static engine::Value CollectSystemInfo();

protected:
    void OnCreate() override;

private:
    void StartInit(EventId, EventInfo*) { ReceiveServerData(); }
    engine::Routine Run();
    /// False when the player chooses to quit or the request could not be sent.
    engine::Task<bool> RequestOptions(std::shared_ptr<Request>& request);
    /// Asks the player that question.
    engine::Task<bool> WantsRetry(std::string_view question);
    /// Starts the servers of this machine again.
    engine::Task<> RestartServers();
    /// Shows the error of a failed response and returns true; false for a good one.
    static bool IsFailure(IResponse& response);
    /// Returns whether startup continues.
    bool Read(IResponse& response);

    GameData* gameData = nullptr;
    IProfile* profile = nullptr;
    ILocalizer* localizer = nullptr;
    IMessageBox* messageBox = nullptr;
    Manager* http = nullptr;
    ILocalServers* localServers = nullptr;  // null when the game server runs elsewhere
    Dispatcher::Subscriptions subscriptions;
};

}  // namespace Http
